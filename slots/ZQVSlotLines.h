#pragma once
#include "ui/ZQVObject.h"

namespace ZQ::Slot::Slots {

class ZQMSlotLines;
class ZQMSlotModel;
class ZQWSlot;

/// Draws a machine's lines over its reels, one or several at a time, and a numbered cap where each played line begins
/// and ends. Other views decide when a line is shown.
class ZQVSlotLines : public ZQVObject {
public:
    void onCreate() override;
    void onRetire() override;

    /// Shows the numbered caps of all lines that are played now.
    void showCaps();
    void deleteCaps();

    void showLineNormal(std::int32_t id);
    void showLineActive(std::int32_t id);
    void showLinePassive(std::int32_t id);
    void deleteLinesNormal() { remove(m_parentNormal); }
    void deleteLinesActive() { remove(m_parentActive); }
    void deleteLinesPassive() { remove(m_parentPassive); }
    void clear();
    void setActiveLines(bool b);

    /// Lets a rectangle keep its relative place when its parent's size changes.
    static void AnchorsToCorners(engine::Object* rect);

    engine::WeakRef<engine::Object> m_capLeft, m_capRight;
    engine::WeakRef<ZQWSlot> m_slot;
    std::shared_ptr<ZQMSlotModel> m_model;
    engine::WeakRef<engine::Object> m_parentCaps, m_parentNormal, m_parentActive, m_parentPassive;

private:
    using Group = engine::WeakRef<engine::Object>;
    void onMatch3InitEnd(ZQEvent& e) { clear(); }
    void remove(Group& group);
    /// Returns the group, which is made when it is first needed. Its units are cells.
    engine::Object& made(Group& group, const char* name);
    void showLine(engine::Object& group, std::int32_t id, const engine::Color& glow, std::int32_t thickness);
    void addCap(const engine::Object* cap, std::int32_t id, engine::Vec3 place);
    engine::Vec2 cell() const;
};

}  // namespace ZQ::Slot::Slots

using ZQ::Slot::Slots::ZQVSlotLines;
