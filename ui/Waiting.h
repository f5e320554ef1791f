#pragma once
#include <functional>

#include "core/ZQObject.h"

namespace ZQ::Modules::Modal {
class ZQVModalManager;
}
namespace ZQ::Modules::Navigator {
class ZQVLayout;
}
using ZQ::Modules::Navigator::ZQVLayout;

/// A view's wait for an answer. It covers everything, or the content of one layout, until the view calls end(). It also
/// ends with the view or the session, and as beginOnce() and allowTimeout() say. It is shown only while the view can be
/// seen. Each new wait replaces the last one: a view that waits for two things needs two objects.
class Waiting : public ZQObject {
public:
    using Call = std::function<void()>;
    static constexpr const char* oneMoment = "wait.Waiting";

    /// A member of its view: `Waiting m_waiting{*this};`
    explicit Waiting(engine::Tracked& view) : view_(&view) {}
    ~Waiting() override;
    Waiting(const Waiting&) = delete;
    Waiting& operator=(const Waiting&) = delete;

    /// Calls `ask`, and calls it again if the answer was lost because the connection broke or the client slept. Null is
    /// for a wait that doesn't depend on the connection.
    void begin(Call ask, ZQVLayout* in = nullptr, std::string label = oneMoment);
    /// For requests that must not be sent twice, like that of a gift: `send` is called once. If the answer was lost,
    /// the wait ends, and `findOut` asks what became of it.
    void beginOnce(Call send, Call findOut, ZQVLayout* in = nullptr, std::string label = oneMoment);
    /// Call it after one of these if the player may sit at a table. After 10 s the wait ends, whatever comes later.
    /// Then `late` is called, or if there is none, `findOut`.
    void allowTimeout(Call late = {});
    void end();
    /// Ends the wait. If the player still sees the view, they are told what went wrong: `why` is a text's key or an
    /// error's code.
    void fail(const engine::Value& why = {});
    bool isWait() const;

private:
    friend ZQ::Modules::Modal::ZQVModalManager;

    /// The latest wait that covers everything and whose view can be seen; null if there is none.
    static const Waiting* latest();
    /// Called when the connection is lost or comes back. What was asked before counts as lost if it is still unanswered
    /// when the session opens again.
    static void connectionChanged();

    void start(Call ask, bool once, Call findOut, ZQVLayout* in, std::string label);
    void ask();
    bool isSeen() const;
    void onSessionOpen(ZQEvent& e);
    void onSessionClose(ZQEvent& e);
    void onLate(ZQEvent&) { goOn(); }
    void goOn();

    const engine::WeakRef<engine::Tracked> view_;
    Call ask_, findOut_;
    bool once_ = false, everything_ = false;
    engine::WeakRef<ZQVLayout> layout_;
    std::string label_;
    std::int64_t line_ = 0;
};
