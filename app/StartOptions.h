#pragma once
#include <optional>
#include <string>

/// What the client was told at its start, beside what engine::machine() holds.
struct StartOptions {
    std::string server;  // the address asked first; the build target's own when empty
    std::string target;  // the build target; the usual one when empty
    std::string logon;   // the kind of account to log on with at once
    std::string script;
    bool gallery = false;
    bool sized = false;  // told how large the screen is

    /// Whether the window opens as its player left it, in his layout.
    bool keepsWindow() const;
};
StartOptions& startOptions();

/// Takes the command line over into startOptions(), engine::machine() and engine::loop(). With a status the program
/// ends at once: help was asked for or an option is wrong.
std::optional<int> readStartOptions(int argc, char** argv);
