/*
 * Collects log lines in a list shared by the whole class and shows them on one panel, which is
 * created from the "DebugLog" template when first needed. Each update reads the pointer first, as
 * a swipe may switch the panel on or off, and then lays out the text if the panel is on. Lines
 * that arrive while it is hidden are kept and appear later.
 */
#include "ui/ZQVDebug.h"

#include <fmt/ranges.h>

#include "core/ZQCommon.h"
#include "engine/Class.h"
#include "engine/Input.h"
#include "engine/Platform.h"
#include "engine/Template.h"
#include "engine/Text.h"

static const auto declaration = engine::Class<ZQVDebug>("ZQVDebug")
                                    .field("panel", &ZQVDebug::panel)
                                    .field("lines", &ZQVDebug::lines)
                                    .field("box", &ZQVDebug::box);
// The variable exists for its initializer, which hooks LogString() into ZQCommon when the program
// starts.
[[maybe_unused]] static const bool logged = (ZQCommon::m_logPanel = &ZQVDebug::LogString);

void ZQVDebug::Log(std::initializer_list<std::string_view> texts) {
    LogString(fmt::format("{}", fmt::join(texts, ", ")));
}

void ZQVDebug::LogString(const std::string& text) {
    // Dropped before the new line is added, so the list holds at most 201.
    if (mLines.size() > 200) mLines.pop_front();
    mLines.push_back(text);
    changed_ = true;
    CreateInstance();
}

void ZQVDebug::Clear() {
    mLines.clear();
    changed_ = true;
}

void ZQVDebug::CreateInstance() {
    if (!mInstance) mInstance = engine::templates::find("DebugLog")->clone()->get<ZQVDebug>();
}

void ZQVDebug::debugRaycast(bool on) {
    mRayDebug = on;
    if (on) CreateInstance();
}

void ZQVDebug::DrawBounds(const engine::Rect& bounds) {
    CreateInstance();
    engine::Object* drawn = mInstance->box->clone(&mInstance->object());
    const engine::Transform& canvas = mInstance->transform();
    // Both corners are converted and then subtracted, so the frame's size is in the canvas's own
    // units as well.
    const engine::Vec3 from = canvas.localPoint({bounds.x, bounds.y, 0});
    drawn->transform().setSize(engine::Vec2(canvas.localPoint({bounds.right(), bounds.top(), 0}) - from));
    drawn->transform().setPosition(from);
    drawn->setActive(true);
    mInstance->run(mInstance->showOnce(drawn));
}

engine::Routine ZQVDebug::showOnce(engine::WeakRef<engine::Object> drawn) {
    co_await engine::nextFrame();
    // The frame may have been destroyed during the wait, hence the weak reference.
    if (drawn) drawn->destroy();
}

void ZQVDebug::engineUpdate() {
    gesture();
    panel->setActive(dolog);
    if (dolog) show();
}

void ZQVDebug::gesture() {
    const engine::PointerEvent* touch = engine::input().pointer();
    const bool began = touch && !touched_;
    touched_ = touch != nullptr;
    if (!touch) return;
    // A new touch counts as unmoved; otherwise the distance from the previous touch would scroll
    // the list.
    const engine::Vec2 moved = began ? engine::Vec2(0) : touch->at - at_, way = touch->at - touch->press;
    at_ = touch->at;
    if (moved == engine::Vec2(0)) return;
    if (std::abs(way.x) < std::abs(way.y)) {
        // Mostly vertical drags scroll, but only in a strip at the left: 180 wide on a screen of
        // 1080, and 80 on one of 300.
        if (touch->at.x < static_cast<float>(std::max(engine::deviceInfo().width / 6, 80))) scrollPosition += moved.y;
    } else if (touch->press.x < 20 && way.x > 100) {
        dolog = true;
    } else if (touch->at.x < 20 && way.x < -100) {
        dolog = false;
    }
}

void ZQVDebug::show() {
    // Joining the lines is needed only after a change; scrolling goes on without it.
    if (std::exchange(changed_, false)) {
        std::string text;
        // Newest first. Line breaks at the end are cut; for a line of nothing else, npos + 1 is 0
        // and no text is taken.
        for (auto line = mLines.rbegin(); line != mLines.rend(); ++line)
            text.append(*line, 0, line->find_last_not_of('\n') + 1) += "\n\n";
        lines->setText(std::move(text));
    }
    engine::Transform& list = lines->transform();
    const float scale = list.worldScale().y;
    const float most = std::max(0.f, list.height() - panel->transform().height());
    // The scroll position is in scaled units, the heights in the list's own. A list of 1000 in a
    // panel of 400 at scale 2 scrolls up to 600 * 2 = 1200, which the next line turns back into
    // 600.
    scrollPosition = std::clamp(scrollPosition, 0.f, most * scale);
    list.setAnchoredPosition({0, scrollPosition / scale});
}
