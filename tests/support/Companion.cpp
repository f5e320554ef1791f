/*
 * Runs a second client in a forked process and keeps it in step with the first over a pair of
 * sockets. The parent sends one message per frame and waits for one answer, and the child plays
 * one frame in between. The first message carries the server's address and certificate, later ones
 * only say to go on. An answer is "-" while steps remain, "+" when they are done, or the text of a
 * failure.
 */
#include "tests/support/Companion.h"

#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>
#include <array>

#include "app/StartOptions.h"
#include "engine/Http.h"
#include "engine/Platform.h"
#include "engine/Steps.h"
#include "engine/Template.h"
#include "localserver/Server.h"
#include "tests/support/House.h"

namespace {

using Message = std::array<char, 4096>;

// Longer text is cut to 4096 bytes, which the receiving buffer holds whole. MSG_NOSIGNAL turns a
// write to a closed end into an error instead of a signal that would kill the process.
void say(int line, const std::string& text) {
    (void)!send(line, text.data(), std::min(text.size(), Message().size()), MSG_NOSIGNAL);
}

}  // namespace

Companion::Companion(const std::string& steps) {
    if (steps.empty()) return;
    int ends[2];
    // SOCK_SEQPACKET keeps the bounds of messages, so one read returns exactly one of them.
    if (socketpair(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0, ends)) std::abort();
    process_ = fork();
    if (process_ < 0) std::abort();
    // The parent closes `ends[1]` and the child `ends[0]`. If the child kept a copy of the
    // parent's end, its read would never see the line close, and the destructor would wait
    // forever.
    close(ends[process_ ? 1 : 0]);
    if (!process_) live(ends[1], steps);
    line_ = ends[0];
}

Companion::~Companion() {
    if (line_ < 0) return;
    // Closing comes first: it ends the child's loop, for whose exit the next call waits.
    close(line_);
    waitpid(process_, nullptr, 0);
}

void Companion::live(int line, const std::string& steps) {
    Message message;
    const auto hear = [&] {
        return std::string(message.data(), std::max<ssize_t>(0, read(line, message.data(), message.size())));
    };
    if (const std::string server = hear(); !server.empty()) {
        House house;
        const std::string address = server.substr(0, server.find('\n'));
        engine::Network::trust(server.substr(address.size() + 1));
        startOptions().server = address;
        engine::deviceInfo().kind = engine::DeviceInfo::Kind::Phone;
        engine::templates::find("Canvas")->clone();
        engine::Steps played(steps, "companion", address);
        // The first message also stands for a turn, so a frame is played and answered before the
        // next one is heard.
        do {
            house.frame();
            if (!played.done()) played.update();
            say(line, played.failed() ? played.failure() : played.done() ? "+" : "-");
        } while (!hear().empty());
    }
    _exit(0);  // the remaining tests run in the parent process
}

void Companion::frame(localserver::Server& server) {
    if (line_ < 0 || (!began_ && server.sessions().empty())) return;
    say(line_, std::exchange(began_, true) ? "go on" : server.address() + '\n' + server.options().certificate);
    Message message;
    // The child may be waiting for the server, which runs in this process. A blocking read would
    // stop both, so the server gets a turn between attempts.
    ssize_t size;
    while ((size = recv(line_, message.data(), message.size(), MSG_DONTWAIT)) < 0) server.wait(1);
    // A size of 0 means that the child closed its end. The text for it is longer than one
    // character, so it counts as done and as a failure.
    const std::string answer = size ? std::string(message.data(), static_cast<std::size_t>(size)) : "he is gone";
    done_ = answer != "-";
    if (answer.size() > 1) failure_ = answer;
}
