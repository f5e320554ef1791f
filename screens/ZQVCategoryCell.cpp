/*
 * Draws the lobby's categories and rooms as cells, either tiles in a collection or rows in a
 * table. The base class owns the parts and copes with templates that lack some of them; the
 * derived classes only turn their model into a caption, an icon and a count. Tiles pass these
 * through fill, while rows set just the caption. The update methods read the model without a
 * check, so it must be set before they are called. A last small class gives the rows their
 * stripes.
 */
#include "screens/ZQVCategoryCell.h"

#include "app/ZQApplication.h"
#include "core/ZQCallback.h"
#include "core/ZQEvent.h"
#include "engine/Button.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Parts.h"
#include "engine/Text.h"
#include "models/ZQMCategory.h"
#include "models/ZQMRoom.h"
#include "services/ZQImage.h"
#include "services/ZQVSpriteStorage.h"
#include "services/ZQWebBridge.h"

static const auto cell = engine::Class<ZQVCategoryCell>("ZQVCategoryCell")
                             .base<ZQVObject>()
                             .inSomeTemplate("button", &ZQVCategoryCell::button)
                             .inSomeTemplate("buttonIcon", &ZQVCategoryCell::buttonIcon)
                             .inSomeTemplate("buttonIconMask", &ZQVCategoryCell::buttonIconMask)
                             .inSomeTemplate("CaptionText", &ZQVCategoryCell::CaptionText)
                             .inSomeTemplate("Name", &ZQVCategoryCell::Name)
                             .inSomeTemplate("Foot", &ZQVCategoryCell::Foot)
                             .inSomeTemplate("count", &ZQVCategoryCell::count)
                             .inSomeTemplate("iconCount", &ZQVCategoryCell::iconCount)
                             .inSomeTemplate("CountPlace", &ZQVCategoryCell::CountPlace)
                             .operation("onButtonPress", &ZQVCategoryCell::onButtonPress);
static const auto category =
    engine::Class<ZQVCategoryCollectionCategoryCell>("ZQVCategoryCollectionCategoryCell").base<ZQVCategoryCell>();
static const auto room =
    engine::Class<ZQVCategoryCollectionRoomCell>("ZQVCategoryCollectionRoomCell").base<ZQVCategoryCell>();
static const auto categoryRow =
    engine::Class<ZQVCategoryTableCategoryCell>("ZQVCategoryTableCategoryCell").base<ZQVCategoryCell>();
static const auto roomRow = engine::Class<ZQVCategoryTableRoomCell>("ZQVCategoryTableRoomCell").base<ZQVCategoryCell>();
static const engine::Class<ZQVCellBack> back("ZQVCellBack");

// Gives the cell a neutral state until a model fills it: a placeholder caption and, by a count of
// 0, no counter.
void ZQVCategoryCell::onAwake() {
    setCaption(localizable("lobby.unknown", "Unknown"));
    setCounter(0);
}

// Both CaptionText and Name carry the same caption, and this picks the one to be seen. On a PC, or
// where the target's name lacks "slot", Name is hidden. Otherwise Name stays, while the caption
// and the button's background turn transparent.
void ZQVCategoryCell::onStart() {
    const auto* app = ZQApplication::app();
    if (app->isPc() || app->targetName().find("slot") == std::string::npos) return engine::setActive(Name, false);
    if (CaptionText) CaptionText->setAlpha(0);
    clearBackground();
}

void ZQVCategoryCell::clearBackground() {
    if (button && button->target) button->target->setAlpha(0);
}

void ZQVCategoryCell::onButtonPress() {
    if (const auto press = OnButtonPress) press(*this);  // a copy: the press may end the scene
}

void ZQVCategoryCell::setImages(std::shared_ptr<const engine::Sprite> icon, bool mask) {
    if (buttonIcon) buttonIcon->setOverrideSprite(std::move(icon));
    if (buttonIconMask) buttonIconMask->setEnabled(mask);
}

void ZQVCategoryCell::setCaption(const std::string& text) {
    engine::setText(CaptionText, text);
    engine::setText(Name, text);
}

void ZQVCategoryCell::showCounter(bool show) {
    if (iconCount) iconCount->setActive(show);
}

// The counter shows only above zero and never on a masked cell. The text is written even while
// hidden.
void ZQVCategoryCell::setCounter(std::int32_t value) {
    const bool shown = value > 0 && !masked_;
    showCounter(shown);
    if (!count) return;
    count->object().setActive(shown);
    count->setText(std::to_string(value));
}

// masked_ has to be set before setCounter, which reads it.
void ZQVCategoryCell::fill(const std::string& caption, const std::string& icon, std::int32_t users, bool mask) {
    masked_ = mask;
    setCaption(caption);
    // Reduces a path to the sprite's name: "a/b/cards.png" becomes "cards.png", then "cards".
    // Without a slash rfind gives npos, and adding 1 wraps to 0, so the whole string is kept.
    const std::string file = icon.substr(icon.rfind('/') + 1);
    // If the storage has no such sprite, the icon and its mask stay as they were.
    if (auto sprite = ZQVSpriteStorage::getSprite("icons", file.substr(0, file.find('.'))))
        setImages(std::move(sprite), mask);
    setCounter(users);
    if (!mask) return;
    engine::setActive(CaptionText, false);
    engine::setActive(Foot, false);
    clearBackground();
}

// The image is kept in a member because onImage reads it when the answer comes. The mask is set at
// once, without waiting for the picture.
void ZQVCategoryCell::download(const std::string& image, bool mask) {
    if (buttonIconMask) buttonIconMask->setEnabled(mask);
    image_ = std::make_shared<ZQImage>();
    image_->fromHttp(ZQWebBridge::m_targetPath + "Resources/img/" + image, zqCallback(this, &ZQVCategoryCell::onImage));
}

// After a failed load the cell keeps the picture it has.
void ZQVCategoryCell::onImage(ZQEvent& e) {
    if (e.isOk() && buttonIcon) buttonIcon->setOverrideSprite(engine::Sprite::make(image_->image()));
}

// Sets the count again, since onAwake puts it at 0. The category may still be null at this point.
void ZQVCategoryCollectionCategoryCell::onStart() {
    ZQVCategoryCell::onStart();
    if (m_category) setCounter(m_category->allUsers());
}

void ZQVCategoryCollectionCategoryCell::update() {
    fill(localizable("lobby." + m_category->m_title, m_category->m_title), m_category->m_icon, m_category->allUsers(),
         m_category->m_mask);
    engine::setActive(CountPlace, !m_category->allRooms().empty());
}

// Rooms of type "contact" have their captions among the lobby's texts and fall back on the handle;
// other rooms use the games' texts and fall back on their name.
void ZQVCategoryCollectionRoomCell::update() {
    const std::string& handle = m_room->m_handle;
    fill(m_room->m_type == "contact" ? localizable("lobby." + handle, handle)
                                     : localizable("games." + handle, m_room->m_name),
         m_room->m_icon, m_room->m_userCount, m_room->m_mask);
}

void ZQVCategoryTableCategoryCell::update() {
    setCaption(localizable("lobby." + m_category->m_name, m_category->m_name));
}

// Only the part of the path before the first dot goes into the key, so "a.b" looks up "games.a". A
// path without a dot is used whole.
void ZQVCategoryTableRoomCell::update() {
    const std::string path = m_room->path(".");
    setCaption(localizable("games." + path.substr(0, path.find('.')), m_room->m_name));
}

// Hides the backs of rows 0, 2, 4 and so on, which leaves every second row striped. The index is
// read at the start, so rows moved later keep the back they had.
void ZQVCellBack::engineStart() {
    const engine::Object* row = object().parent();
    if (row && row->siblingIndex() % 2 == 0) object().setActive(false);
}
