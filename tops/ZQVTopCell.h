#pragma once
#include <functional>

#include "ui/ZQVScrollCell.h"

namespace engine {
class Image;
class Text;
}  // namespace engine
namespace ZQ::Models {
class ZQMRoom;
}
using ZQ::Models::ZQMRoom;

/// A top, or a game, to choose from a list. Its item is the game's first room.
class ZQVTopCell : public ZQVScrollCell {
public:
    using OnButtonPressDelegate = std::function<void(ZQVTopCell&)>;

    void setItem(engine::Value item) override;
    void update();
    void onButtonPress();
    void turnOnHighlight() { highlight(true); }
    void turnOffHighlight() { highlight(false); }
    const std::string& handle() const;

    engine::WeakRef<engine::Image> buttonIcon;
    engine::WeakRef<engine::Text> CaptionText;
    engine::WeakRef<engine::Object> Panel, HighlightSelection;
    OnButtonPressDelegate OnButtonPress;
    std::shared_ptr<ZQMRoom> m_room;

private:
    void highlight(bool on);
};

class ZQVTopCellHolder : public ZQVScrollCellHolder {
public:
    void onSetItem(const engine::Value& item) override;
    void turnOnHighlight() { highlight(true); }
    void turnOffHighlight() { highlight(false); }

    ZQVTopCell::OnButtonPressDelegate OnButtonPress;
    /// Whether to highlight the cell, even if it is yet to be made.
    bool needTurnOnHighlightSelection = false;

private:
    void highlight(bool on);
};
