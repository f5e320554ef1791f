#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Geometry.h"

namespace engine {

class HttpRequest;
class Object;

/// Drives the client as a person would, by a text with a step a line:
///
///     wait NAME [SECONDS]   gone NAME [SECONDS]   expect NAME "TEXT"   ready NAME
///     tap NAME   hold NAME SECONDS   drag NAME DX DY   type NAME "TEXT"   submit   key back|pause|resume
///     server "COMMAND"   shot FILE.png   dump FILE   quit
///
/// NAME may be a path of names, each a descendant of the one before; Cell[3] is the third active object of that name.
class Steps {
public:
    /// `source` names the text in messages; `server` is where "server" steps go.
    Steps(std::string_view text, std::string source, std::string server = {});
    ~Steps();

    /// Goes on as far as the scene allows; called after every frame.
    void update();
    /// Whether it came to the end or to "quit", or failed. If it failed, failure() tells the line and what is wrong
    /// with it.
    bool done() const { return failed() || next_ == steps_.size(); }
    bool failed() const { return !failure_.empty(); }
    const std::string& failure() const { return failure_; }
    bool quits() const { return quits_; }

    /// The active objects that a NAME means, in the tree's order.
    static std::vector<Object*> find(std::string_view name);

private:
    enum class Progress { Waits, Acts, Done };
    struct Step {
        int line;
        std::string text;
        std::vector<std::string> words;
        Progress (Steps::*go)();
        double limit;
    };
    struct Command;
    struct Act {
        double at;  // seconds since the step began to act
        std::function<void()> act;
    };
    static const Command commands[];

    void read(int line, std::string_view text);
    void fail(int line, std::string_view step, std::string_view reason);
    const std::string& word(std::size_t i) const { return steps_[next_].words[i]; }
    double number(std::size_t i) const;

    Progress wait();
    Progress gone();
    Progress ready();
    Progress expect();
    Progress tap();
    Progress hold();
    Progress drag();
    Progress type();
    Progress submit();
    Progress key();
    Progress server();
    Progress shot();
    Progress dump();
    Progress quit();

    /// Plans a press in the middle of the object that the step names, or a drag from there by `by` pixels. Returns
    /// false as long as a press there wouldn't reach it.
    bool press(double seconds, Vec2 by = Vec2(0));
    void then(double pause, std::function<void()> act);
    void write(const std::string& file, std::string_view bytes);

    const std::string source_, server_;
    std::vector<Step> steps_;
    std::size_t next_ = 0;
    double began_ = -1;
    std::vector<Act> acts_;  // what the current step does, at most one of them a frame
    std::size_t acted_ = 0;
    std::shared_ptr<HttpRequest> request_;
    std::string reason_, failure_;
    bool quits_ = false;
};

}  // namespace engine
