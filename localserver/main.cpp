/*
 * Starts the local game server from the command line and runs it until a signal asks it to stop.
 * main() fills the options, settles what depends on several of them after the loop, and prints the
 * server's address. Then it alternates between reporting new protocol errors and letting the
 * server work.
 */
#include <fcntl.h>
#include <unistd.h>
#include <algorithm>
#include <csignal>
#include <cstdio>
#include <exception>

#include "localserver/Server.h"

namespace {

// The signal handlers do nothing but clear this flag, and the main loop reads it. Its type is one
// that a handler may write.
volatile std::sig_atomic_t running = 1;

constexpr const char* usage =
    R"(gameserver [--port N] [--control] [--seed N] [--state FILE] [--certificate FILE] [--assets DIR]
           [--marker TEXT] [--match3-key DIGITS] [--resources DIR] [--clock FILE]

  --port N            the port, any free one if left out; the address is printed
  --control           commands may come as POST "/control" ("help" lists them)
  --seed N            people, tables, cards and dice come out the same for the same number; without it cards and dice
                      are new each time, unless there is a --clock
  --state FILE        keeps the players between two runs
  --certificate FILE  writes the certificate that clients must trust
  --assets DIR        the bundles to serve
  --resources DIR     what the client ships, for the rules that both know; beside the program if left out
  --match3-key DIGITS scrambles what a match-3 game sends; clients know the same number
  --marker TEXT       what requests of clients carry as "X-Meps"
  --clock FILE        they go by those of a headless client with the same option, however slow its machine is
)";

std::function<std::int64_t()> clockIn(const std::string& file) {
    // The file is opened once, and the descriptor stays open for as long as the program runs.
    // Every call reads the eight bytes at the start anew. A file that is empty, too short or
    // couldn't be opened gives 0.
    return [shared = open(file.c_str(), O_RDONLY | O_CREAT | O_CLOEXEC, 0600)] {
        std::int64_t now = 0;
        return pread(shared, &now, sizeof now, 0) == sizeof now ? now : 0;
    };
}

}  // namespace

int main(int count, char** arguments) {
    localserver::Options options;
    // A random seed to begin with; --seed replaces it in the loop, and --clock after it.
    options.gameSeed = std::random_device()();
    for (int i = 1; i < count; ++i) {
        const std::string name = arguments[i];
        // Takes the next argument and moves `i` past it, so it may be called just once per option.
        // At the end of the line it gives an empty string, which makes a number 0.
        const auto value = [&]() -> std::string { return i + 1 < count ? arguments[++i] : ""; };
        if (name == "--port")
            options.port = std::atoi(value().c_str());
        else if (name == "--control")
            options.control = true;
        else if (name == "--seed")
            options.gameSeed = options.seed = static_cast<unsigned>(std::atoi(value().c_str()));
        else if (name == "--state")
            options.state = value();
        else if (name == "--certificate")
            options.certificate = value();
        else if (name == "--assets")
            options.assets = value();
        else if (name == "--resources")
            options.resources = value();
        else if (name == "--marker")
            options.marker = value();
        else if (name == "--clock")
            options.clock = clockIn(value());
        else if (name == "--match3-key")
            options.match3Key = value();
        else {
            std::fputs(usage, stdout);
            // Asking for help is a success, while an unknown option ends the program with 2.
            return name == "--help" ? 0 : 2;
        }
    }
    // Decided after the loop, so that the order of --clock and --seed makes no difference.
    if (options.clock) {
        options.gameSeed = options.seed;  // the steps of a script expect the same cards each time, as in tests
    } else {
        options.greets = true;
        options.firstChips = 9000;  // enough for an evening
    }
    std::signal(SIGINT, [](int) { running = 0; });
    std::signal(SIGTERM, [](int) { running = 0; });
    std::signal(SIGPIPE, SIG_IGN);  // the server goes on when nobody reads its output any more
    try {
        localserver::Server server(options);
        std::puts(server.address().c_str());
        // A program that reads the address through a pipe would otherwise wait for it, as such
        // output is buffered.
        std::fflush(stdout);
        // `told` counts the errors already printed, so each one appears once. After a signal the
        // loop ends and the server is destroyed in the normal way.
        for (std::size_t told = 0; running; server.wait(20))
            for (; told < server.protocolErrors().size(); ++told)
                std::fputs((server.protocolErrors()[told] + "\n").c_str(), stderr);
    } catch (const std::exception& error) {
        std::fputs((error.what() + std::string("\n")).c_str(), stderr);
        return 1;
    }
}
