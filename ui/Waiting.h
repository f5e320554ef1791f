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

/// A view's wait for an answer. It covers everything, or the content of one layout, until the view calls end(). Nobody
/// else ends it but the end of the view or of the session, and it shows only while the view can be seen. One at a time:
/// what begins takes the place of what was waited for before. Who waits for two things has two.
class Waiting : public ZQObject {
public:
    using Call = std::function<void()>;
    static constexpr const char* oneMoment = "wait.Waiting";

    /// A member of its view: `Waiting m_waiting{*this};`
    explicit Waiting(engine::Tracked& view) : view_(&view) {}
    ~Waiting() override;
    Waiting(const Waiting&) = delete;
    Waiting& operator=(const Waiting&) = delete;

    /// Asks, and asks again when the answer was lost because the line broke or the client slept. Null waits for what no
    /// line can lose.
    void begin(Call ask, ZQVLayout* in = nullptr, std::string label = oneMoment);
    /// For what must not happen twice, like a present: it leaves once. When the answer was lost the wait ends, and
    /// `findOut` asks what became of it.
    void beginOnce(Call send, Call findOut, ZQVLayout* in = nullptr, std::string label = oneMoment);
    /// Said after one of these: the player may sit at a table, and goes on after 10 s, whatever comes later. Then
    /// `late` is called, or what finds out about an order.
    void allowTimeout(Call late = {});
    void end();
    /// Ends it, and tells a player who still sees the view what went wrong: a text's key or an error's code.
    void fail(const engine::Value& why = {});
    bool isWait() const;

private:
    friend ZQ::Modules::Modal::ZQVModalManager;

    /// The latest of those that cover everything and whose view can be seen.
    static const Waiting* latest();
    /// What was asked before this is lost, if it is still unanswered when the session opens again.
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
