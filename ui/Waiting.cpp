#include "ui/Waiting.h"

#include <algorithm>
#include <vector>

#include "core/ZQEvent.h"
#include "engine/Component.h"
#include "session/ZQSession.h"
#include "ui/Errors.h"
#include "ui/ZQVLayout.h"
#include "ui/ZQVModalManager.h"
#include "ui/ZQVSceneBase.h"

namespace {

/// All waits under way, the latest last.
std::vector<Waiting*> all;
/// How often the connection was lost or came back.
std::int64_t lines = 0;

}  // namespace

Waiting::~Waiting() {
    end();
}

void Waiting::begin(Call ask, ZQVLayout* in, std::string label) {
    start(std::move(ask), false, nullptr, in, std::move(label));
}

void Waiting::beginOnce(Call send, Call findOut, ZQVLayout* in, std::string label) {
    start(std::move(send), true, std::move(findOut), in, std::move(label));
}

void Waiting::allowTimeout(Call late) {
    if (!isWait()) return;  // answered at once
    if (late) findOut_ = std::move(late);
    const std::string event = uniqueEvent("late");
    eventSign(event, &Waiting::onLate);
    eventSchedule(event, 1, 10'000, 10'000);
}

/// The wait is registered before `ask` is called, since some answers come at once.
void Waiting::start(Call ask, bool once, Call findOut, ZQVLayout* in, std::string label) {
    if (layout_.get() != in) end();  // for the same layout, end() would show the content for a moment
    eventUnschedule(uniqueEvent("late"));
    ask_ = std::move(ask);
    once_ = once;
    findOut_ = std::move(findOut);
    everything_ = !in;
    layout_ = in;
    label_ = std::move(label);
    std::erase(all, this);
    all.push_back(this);
    eventSign(ZQSession::eventOpen, &Waiting::onSessionOpen);
    eventSign(ZQSession::eventClose, &Waiting::onSessionClose);
    if (in)
        in->waitShow(label_);
    else if (auto* manager = ZQVModalManager::manager())
        manager->showWait(true);
    this->ask();
}

/// Calls a copy of `ask_`, since the call may end this wait or begin the next one.
void Waiting::ask() {
    line_ = lines;
    if (const Call ask = ask_) ask();
}

void Waiting::end() {
    if (std::erase(all, this) == 0) return;
    eventUnsign(ZQSession::eventOpen, &Waiting::onSessionOpen);
    eventUnsign(ZQSession::eventClose, &Waiting::onSessionClose);
    eventUnschedule(uniqueEvent("late"));
    ask_ = findOut_ = nullptr;
    auto* layout = std::exchange(layout_, nullptr).get();
    if (!layout) return;
    const auto other =
        std::find_if(all.rbegin(), all.rend(), [&](auto* wait) { return wait->layout_.get() == layout; });
    other == all.rend() ? layout->waitHide() : layout->waitShow((*other)->label_);
}

void Waiting::fail(const engine::Value& why) {
    const bool seen = isSeen();
    end();
    if (seen) showError(why);
}

bool Waiting::isWait() const {
    return std::find(all.begin(), all.end(), this) != all.end();
}

/// A view outside of any scene, such as a modal, is seen as long as it exists.
bool Waiting::isSeen() const {
    const auto* view = dynamic_cast<const engine::Component*>(view_.get());
    const auto* layout = view ? view->object().findAbove<ZQVLayout>() : nullptr;
    return view_ && (!layout || (layout->m_scene && layout->m_scene->isInView()));
}

const Waiting* Waiting::latest() {
    const auto found =
        std::find_if(all.rbegin(), all.rend(), [](auto* wait) { return wait->everything_ && wait->isSeen(); });
    return found == all.rend() ? nullptr : *found;
}

void Waiting::connectionChanged() {
    ++lines;
}

void Waiting::onSessionOpen(ZQEvent& e) {
    if (e.isError() || line_ == lines || !view_) return;
    once_ ? goOn() : ask();
}

void Waiting::goOn() {
    const Call findOut = findOut_;
    end();
    if (findOut) findOut();
}

void Waiting::onSessionClose(ZQEvent&) {
    end();
}
