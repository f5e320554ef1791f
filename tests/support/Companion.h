#pragma once
#include <string>

namespace localserver {
class Server;
}

/// A second client, which plays steps in a process and a data folder of its own. It shares the first one's server and
/// time: each does a frame in turn.
class Companion {
public:
    /// Forks the process, so it must come before anything of the first client. If `steps` is empty, there is no second
    /// client.
    explicit Companion(const std::string& steps);
    ~Companion();
    Companion(const Companion&) = delete;

    /// Lets the second client do a frame. It starts only when the first one has a session, so that both players always
    /// get the same ids.
    void frame(localserver::Server& server);
    bool done() const { return line_ < 0 || done_; }
    /// The step that failed and why; empty if none did.
    const std::string& failure() const { return failure_; }

private:
    [[noreturn]] static void live(int line, const std::string& steps);

    int line_ = -1, process_ = 0;
    bool began_ = false, done_ = false;
    std::string failure_;
};
