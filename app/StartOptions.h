#pragma once
#include <optional>
#include <string>

/// The start options that engine::deviceInfo() doesn't hold.
struct StartOptions {
    std::string server;  // the address asked first; the build target's own when empty
    std::string target;  // the build target; the usual one when empty
    std::string logon;   // the kind of account to log on with at once
    std::string script;
    bool gallery = false;
    bool sized = false;  // whether --size was given

    /// Whether the window opens as the player left it, in the layout they chose.
    bool keepsWindow() const;
};
StartOptions& startOptions();

/// Reads the command line into startOptions(), engine::deviceInfo() and engine::loop(). If it returns a status, the
/// program ends with that at once: help was asked for, or an option is wrong.
std::optional<int> readStartOptions(int argc, char** argv);
