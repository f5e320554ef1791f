// Server::control() and its commands: faults of the connection, and messages that a server sends on its own.
#include <fmt/format.h>
#include <algorithm>

#include "localserver/Server.h"

namespace localserver {

namespace {

// A ";" or a line break inside an XML tag separates nothing.
std::vector<std::string> splitCommands(const std::string& text) {
    // Starts with one empty command, so back() is valid from the first character. Empty ones, as
    // from a trailing ";", are skipped by control().
    std::vector<std::string> commands(1);
    bool inElement = false;
    for (const char c : text) {
        // In `push /x <a t="1;2"/>;drop` the first ";" is inside the tag and stays, the second one
        // separates. Text between two tags counts as outside.
        if (c == '<' || c == '>') inElement = c == '<';
        if (!inElement && (c == ';' || c == '\n'))
            commands.emplace_back();
        else
            commands.back() += c;
    }
    return commands;
}

}  // namespace

// Runs the commands in order and joins their answers. An unknown one adds a line to the answer but
// doesn't stop those after it.
std::string Server::control(const std::string& commands) {
    std::string answer;
    for (const std::string& line : splitCommands(commands)) {
        Command command;
        for (const std::string& word : wire::split(line, ' ')) {
            if (command.name.empty()) {
                command.name = word;
                // The rest of the line as typed, for commands that take free text or XML: "write
                // 12 Good luck" has the text "12 Good luck" besides its separate words.
                command.text = line.substr(line.find(word) + word.size());
                command.text.erase(0, command.text.find_first_not_of(' '));
            } else if (const auto equals = word.find('='); equals != std::string::npos && word.front() != '<') {
                // Cut at the first "=", so a value may contain more of them. Unescaping comes
                // after the splitting, so "%20" and "%3B" can put a blank or a ";" into a value.
                command.named[word.substr(0, equals)] = wire::unescape(word.substr(equals + 1));
            } else {
                command.words.push_back(word);
            }
        }
        if (command.name.empty()) continue;
        const auto found = commands_.find(command.name);
        answer += found == commands_.end() ? "unknown command: " + command.name + "\n" : found->second.second(command);
    }
    // Commands that have nothing to say leave the answer empty, which is reported as "ok".
    return answer.empty() ? "ok\n" : answer;
}

// Registers the commands. Those for faults only append to `faults_`; takeFault() later picks the
// one for a request.
void Server::addFaults() {
    onCommand("help", "this list", [this](const Command&) {
        std::string text;
        for (const auto& [name, command] : commands_) text += fmt::format("{:<14} {}\n", name, command.first);
        return text +
               "Commands are separated by \";\" or line breaks; in a value, \"%3B\" is a \";\" and \"%20\" a blank. "
               "\"user=ID\" picks one player, else all are meant.\n";
    });

    // "late 500 path=/contact times=2" stores kind "late", number 500, path "/contact" and 2
    // times. Without "times" it is 0, which takeFault() treats as no limit. `kind` is copied
    // because the handler outlives this function.
    const auto fault = [this](const std::string& kind, const std::string& help) {
        onCommand(kind, help, [this, kind](const Command& command) {
            faults_.push_back({kind, command.number(0), command.get("path"), wire::number(command.get("times", "0"))});
        });
    };
    fault("silent",
          "[path=P] [times=N]: requests whose path begins with P (all) get no answer, N times or until \"clear\"");
    fault("late", "MS [path=P] [times=N]: their answers come MS milliseconds late");
    fault("error", "CODE [path=P] [times=N]: they are answered with an error");
    fault("twice", "[path=P] [times=N]: each answer comes twice");
    fault("unknown", "[path=P] [times=N]: each answer carries an id that nobody asked with");
    fault("http", "STATUS [path=P] [times=N]: plain HTTP requests and sockets that open get this status");
    fault("cut",
          "BYTES [path=P] [times=N]: the line breaks after so many bytes of an HTTP answer, or before another one");
    // Also resets what "line", "split" and "join" have set, though these aren't in `faults_`.
    onCommand("clear", "ends all faults", [this](const Command&) {
        faults_.clear();
        splitAt_ = 0;
        join_ = false;
        slow_ = 0;
    });
    onCommand("line", "MS: all that the server says takes so long (0: no more)",
              [this](const Command& command) { slow_ = command.number(0); });
    onCommand("split", "BYTES: messages are cut into pieces of this size (0: no more)",
              [this](const Command& command) { splitAt_ = static_cast<std::size_t>(command.number(0)); });
    onCommand("join", "on|off: what is sent in one turn comes as one message",
              [this](const Command& command) { join_ = command.word(0) == "on"; });

    onCommand("drop", "cuts the socket without a word",
              [this](Session& session, const Command&) { dropSocket(session.socket); });
    onCommand("close", "[CODE]: closes the socket, with code 1000 if none is given",
              [this](Session& session, const Command& command) {
                  closeSocket(session.socket, static_cast<int>(command.number(0, 1000)));
              });
    onCommand("forget", "ends the session, so that nobody can come back to it",
              [this](Session& session, const Command&) { end(session); });
    onCommand("push", "PATH [XML] [id=N|pending]: sends any command; \"pending\" takes the id of an unanswered request",
              [this](Session& session, const Command& command) {
                  const std::string id =
                      command.get("id") == "pending" ? unanswered(session.socket) : command.get("id");
                  // The XML reaches from the first "<" to the last ">" of the raw text, so it may
                  // contain blanks and several elements side by side. Without it the command is
                  // pushed with an empty node.
                  const auto begin = command.text.find('<');
                  const auto end = command.text.rfind('>');
                  push(
                      session, command.word(0),
                      [&](pugi::xml_node node) {
                          if (begin != std::string::npos && end != std::string::npos)
                              node.append_buffer(command.text.data() + begin, end - begin + 1);
                      },
                      id);
              });

    onCommand("raw", "TEXT: sends a message that need not be a pack", [this](Session& session, const Command& command) {
        flush();
        // Goes straight to the transport instead of through push(), so nothing is wrapped around
        // the text. The zero byte is part of the message: adding it as a char counts it in the
        // string's length.
        transport_->send(session.socket, command.text + '\0');
    });

    // Hides the member function of the same name, hence `this->push` inside this function. The
    // path is copied into the handler, which is called long after the argument is gone.
    const auto push = [this](const std::string& name, const std::string& path, const std::string& help) {
        onCommand(name, help, [this, path](Session& session, const Command&) { this->push(session, path); });
    };
    push("ban", "/lobby/user_ban", "the player may no longer chat");
    push("kill", "/lobby/user_kill", "an administrator ends the player's session");
    push("lobby_drop", "/lobby/lobby_drop", "the player came in through another door");
    push("lobby_timeout", "/lobby/lobby_timeout", "the player did nothing for too long");
    push("top", "/gamer/top_update", "the top lists changed");
    // Takes the whole rest of the line, blanks included, and escapes it before it goes into the
    // attribute.
    onCommand("message", "TEXT: a message to everybody", [this](Session& session, const Command& command) {
        this->push(session, "/chat/global_message",
                   [&](pugi::xml_node node) { put(node.append_child("message"), "text", wire::escape(command.text)); });
    });
    onCommand("tracklog", "the client is asked for its log", [this](Session& session, const Command&) {
        this->push(session, "/lobby/tracklog",
                   [](pugi::xml_node node) { put(node.append_child("track").append_child("log"), "lines", "all"); });
    });
}

// Picks the first fault, in the order in which they were entered, whose path begins the request's
// path. An empty path fits every request. Without a match the result is a default Fault.
Server::Fault Server::takeFault(const std::string& path) {
    const auto found = std::find_if(faults_.begin(), faults_.end(),
                                    [&path](const Fault& fault) { return path.starts_with(fault.path); });
    if (found == faults_.end()) return {};
    // A copy, because the erase below may destroy the stored one.
    const Fault fault = *found;
    // 0 stays 0 and the fault remains. With times=2 the first call leaves 1, and the second
    // reaches 0 and removes the fault, but still returns it.
    if (found->times && !--found->times) faults_.erase(found);
    return fault;
}

}  // namespace localserver
