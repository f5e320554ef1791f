#pragma once
#include <string>

namespace localserver {
class Server;
}

/// A second client, which plays steps in a process and a data folder of its own. It shares the first one's server and
/// time: each does a frame in turn.
class Companion {
public:
    /// Begins the process, and so comes before anything of the first client. Without steps there is nobody.
    explicit Companion(const std::string& steps);
    ~Companion();
    Companion(const Companion&) = delete;

    /// Lets him do a frame. He starts his client once somebody else is on the line, so that both keep their numbers.
    void frame(localserver::Server& server);
    bool done() const { return line_ < 0 || done_; }
    /// The step that did not come true.
    const std::string& failure() const { return failure_; }

private:
    [[noreturn]] static void live(int line, const std::string& steps);

    int line_ = -1, process_ = 0;
    bool began_ = false, done_ = false;
    std::string failure_;
};
