/*
 * Fills one section of the table panel and passes its button touches on to the screen that opened
 * it. begin must come first: it stores the table and the screen, sets the caption and removes the
 * old rows. Then showUsers or showRules adds new rows under CellPlace. A user's row finds its way
 * back to the section through its holder, to learn which game's rating to show.
 */
#include "screens/ZQVTableInfoSectionCell.h"

#include "engine/Class.h"
#include "engine/Parts.h"
#include "engine/Text.h"
#include "models/ZQMTable.h"
#include "models/ZQMUser.h"
#include "screens/IZQNavbarSegue.h"
#include "ui/ZQVButton.h"

static const auto infoCell = engine::Class<ZQVTableInfoCell>("ZQVTableInfoCell")
                                 .base<ZQVObject>()
                                 .field("Caption", &ZQVTableInfoCell::Caption)
                                 .field("Value", &ZQVTableInfoCell::Value);
static const auto infoUser = engine::Class<ZQVTableUserCell>("ZQVTableUserCell").base<ZQVUserCell>();
// The three operations are bound by name, so that buttons in a template can call them.
static const auto infoSection = engine::Class<ZQVTableInfoSectionCell>("ZQVTableInfoSectionCell")
                                    .base<ZQVObject>()
                                    .optional("Button", &ZQVTableInfoSectionCell::Button)
                                    .inSomeTemplate("Caption", &ZQVTableInfoSectionCell::Caption)
                                    .optional("CaptionAdd", &ZQVTableInfoSectionCell::CaptionAdd)
                                    .field("CellPlace", &ZQVTableInfoSectionCell::CellPlace)
                                    .operation("onJoinTouch", &ZQVTableInfoSectionCell::onJoinTouch)
                                    .operation("onWatchTouch", &ZQVTableInfoSectionCell::onWatchTouch)
                                    .operation("onTableInfoTouch", &ZQVTableInfoSectionCell::onTableInfoTouch);

void ZQVTableInfoCell::setCaption(const std::string& cap) {
    setText(Caption, cap);
}
void ZQVTableInfoCell::setValue(const std::string& val) {
    setText(Value, val);
}

void ZQVTableInfoSectionCell::begin(std::shared_ptr<ZQMTable> table, IZQNavbarSegue* scene,
                                    const std::string& caption) {
    m_table = std::move(table);
    m_scene = scene;
    setCaption(caption);
    // clear also hides the section, so it has to be shown again afterwards.
    clear();
    object().setActive(true);
}
void ZQVTableInfoSectionCell::setCaption(const std::string& cap) {
    setText(Caption, cap);
}
void ZQVTableInfoSectionCell::setCaptionAdd(const std::string& cap) {
    setText(CaptionAdd, cap);
}

// Takes the game id from the section that owns the row, before the base class receives the user.
// In a list of another kind the view keeps the game id it has.
void ZQVTableUserCell::setItem(engine::Value item) {
    const auto* section = m_holder ? dynamic_cast<ZQVTableInfoSectionCell*>(m_holder->m_list.get()) : nullptr;
    if (section && UserView) UserView->m_gameId = section->m_gameId;
    ZQVUserCell::setItem(std::move(item));
}

void ZQVTableInfoSectionCell::showUsers(const std::vector<std::shared_ptr<ZQMUser>>& users, ZQVObject* row,
                                        std::int32_t gameId) {
    // Stored before the rows are added, because they read it from here in setItem.
    m_gameId = gameId;
    // With a button the section stays visible even when nobody is listed, so that the button can
    // still be reached; without one an empty section is hidden.
    object().setActive(Button || !users.empty());
    if (!row || !CellPlace) return;
    for (const auto& user : users)
        if (auto* holder = ZQVScrollCellHolder::add(*row, nullptr, *CellPlace, user)) holder->setList(this);
}

// Unlike users, the rules get their views at once, without holders. If the prefab or the place is
// missing, no rows appear. A value of "abc, " has five characters and is cut to the first three,
// "abc".
void ZQVTableInfoSectionCell::showRules(const ZQMConvention::Rows& rules, ZQVObject* row) {
    for (const auto& [caption, value] : rules) {
        auto* view = row && CellPlace ? row->instantiate<ZQVTableInfoCell>(CellPlace) : nullptr;
        if (!view) continue;
        view->setCaption(caption);
        // The text of a status without a bonus ends with a comma.
        view->setValue(value.ends_with(", ") ? value.substr(0, value.size() - 2) : value);
    }
}

// Changes only whether the button reacts, not whether it is visible.
void ZQVTableInfoSectionCell::enableButton(bool enabled) {
    if (Button) Button->setInteractable(enabled);
}

// begin calls this after storing the table and the screen, so they must not be reset here. The
// loop relies on destroyNow taking the child out of the list at once; a delayed removal would make
// it run forever.
void ZQVTableInfoSectionCell::clear() {
    object().setActive(false);
    while (CellPlace && !CellPlace->children().empty()) CellPlace->children().back()->destroyNow();
}

// The screen is held weakly and may be null, in which case this touch and the two below do
// nothing.
void ZQVTableInfoSectionCell::onJoinTouch() {
    if (m_scene) m_scene->onJoin();
}
void ZQVTableInfoSectionCell::onWatchTouch() {
    if (m_scene) m_scene->onWatch();
}
void ZQVTableInfoSectionCell::onTableInfoTouch() {
    if (m_scene) m_scene->onTableInfo();
}
