#pragma once
#include "core/Names.h"
#include "ui/ZQVObject.h"

namespace engine {
class Button;
class Image;
class SoftMask;
class Sprite;
class Text;
}  // namespace engine
namespace ZQ::Models {
class ZQMCategory;
}
using ZQ::Models::ZQMCategory;

/// A tile of the lobby: an icon, its name, how many play there, and a press that its scene handles. A build for slot
/// machines shows Name, as part of the picture; on a PC and in other builds, CaptionText stands in its place.
class ZQVCategoryCell : public ZQVObject {
public:
    void onAwake() override;
    void onStart() override;
    /// Fills the tile from what it stands for.
    virtual void update() {}

    void onButtonPress();
    void setImages(std::shared_ptr<const engine::Sprite> icon, bool mask);
    void setCaption(const std::string& text);
    void showCounter(bool show);
    /// Shows how many people are there. The number is hidden for 0, and on masked tiles.
    void setCounter(std::int32_t value);
    /// Loads the icon from the page that hosts the client.
    void download(const std::string& image, bool mask);

    engine::WeakRef<engine::Button> button;
    engine::WeakRef<engine::Image> buttonIcon;
    engine::WeakRef<engine::SoftMask> buttonIconMask;
    engine::WeakRef<engine::Text> CaptionText, Name, count;
    engine::WeakRef<engine::Object> iconCount, Foot;
    /// Stays visible where people may come, so that the name doesn't move with them.
    engine::WeakRef<engine::Object> CountPlace;
    std::function<void(ZQVCategoryCell&)> OnButtonPress;

protected:
    /// `icon` is a path; one that the client lacks leaves the template's icon. A masked tile shows its icon alone.
    void fill(const std::string& caption, const std::string& icon, std::int32_t users, bool mask);

private:
    void clearBackground();
    void onImage(ZQEvent& e);
    bool masked_ = false;
    std::shared_ptr<ZQImage> image_;
};

/// A category among the lobby's tiles.
class ZQVCategoryCollectionCategoryCell : public ZQVCategoryCell {
public:
    void onStart() override;
    void update() override;

    std::shared_ptr<ZQMCategory> m_category;
};

/// A room among the lobby's tiles.
class ZQVCategoryCollectionRoomCell : public ZQVCategoryCell {
public:
    void update() override;

    std::shared_ptr<ZQMRoom> m_room;
};

/// A category as a row that has only a caption.
class ZQVCategoryTableCategoryCell : public ZQVCategoryCell {
public:
    void update() override;

    std::shared_ptr<ZQMCategory> m_category;
};

/// A room as a row that has only a caption.
class ZQVCategoryTableRoomCell : public ZQVCategoryCell {
public:
    void update() override;

    std::shared_ptr<ZQMRoom> m_room;
};

/// Lies behind every second row of a list.
class ZQVCellBack : public engine::Component {
protected:
    void engineStart() override;
};
