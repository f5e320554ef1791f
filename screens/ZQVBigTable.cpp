/*
 * Shows one table with its seats, and turns presses on it into moves to other scenes.
 * setTableModel is the way in: it clears what the last table left, shows the group of seats that
 * fits the count, fills each seat through resetUserView and then has fitNames share out the width
 * for the names. A free seat gets its type from placeButtonType, which settles both its sprites
 * and what a press does. Presses to play or watch need m_scene to be set. The second class stands
 * for an empty table and picks one of four drawings by the room's handle.
 */
#include "screens/ZQVBigTable.h"

#include "app/ZQApplication.h"
#include "app/ZQConfig.h"
#include "engine/Class.h"
#include "engine/Layout.h"
#include "engine/Parts.h"
#include "engine/Text.h"
#include "engine/World.h"
#include "models/ZQMPlace.h"
#include "models/ZQMRoom.h"
#include "models/ZQMTable.h"
#include "models/ZQMUser.h"
#include "screens/IZQNavbarSegue.h"
#include "screens/TableLook.h"
#include "screens/ZQVNavigator.h"
#include "session/ZQSession.h"
#include "social/profiles/ZQVUser.h"
#include "ui/ZQVModal.h"
#include "ui/ZQVTweens.h"

static const auto bigTable = engine::Class<ZQVBigTable>("ZQVBigTable")
                                 .base<ZQVObject>()
                                 .optional("m_empty", &ZQVBigTable::m_empty)
                                 .optional("m_destroyed", &ZQVBigTable::m_destroyed)
                                 .field("m_places", &ZQVBigTable::m_places)
                                 .optional("m_back10", &ZQVBigTable::m_back10)
                                 .field("m_betLabel", &ZQVBigTable::m_betLabel)
                                 .field("m_timeLabel", &ZQVBigTable::m_timeLabel)
                                 .field("m_infoL", &ZQVBigTable::m_infoL)
                                 .field("m_infoM", &ZQVBigTable::m_infoM)
                                 .field("m_infoR", &ZQVBigTable::m_infoR)
                                 .optional("m_buttonPlay", &ZQVBigTable::m_buttonPlay)
                                 .optional("m_buttonPlayPass", &ZQVBigTable::m_buttonPlayPass)
                                 .optional("m_buttonPlayLock", &ZQVBigTable::m_buttonPlayLock)
                                 .optional("m_buttonWatch", &ZQVBigTable::m_buttonWatch)
                                 .optional("m_buttonWatchPass", &ZQVBigTable::m_buttonWatchPass)
                                 .optional("m_buttonWatchLock", &ZQVBigTable::m_buttonWatchLock)
                                 .field("TLprefab", &ZQVBigTable::TLprefab)
                                 .field("TRprefab", &ZQVBigTable::TRprefab)
                                 .field("BLprefab", &ZQVBigTable::BLprefab)
                                 .field("BRprefab", &ZQVBigTable::BRprefab)
                                 .field("SpritePlace_up", &ZQVBigTable::SpritePlace_up)
                                 .field("SpritePlace_yellow_up", &ZQVBigTable::SpritePlace_yellow_up)
                                 .field("SpritePlace_close", &ZQVBigTable::SpritePlace_close)
                                 .field("SpritePlace_chair", &ZQVBigTable::SpritePlace_chair)
                                 .field("SpritePlace_down", &ZQVBigTable::SpritePlace_down)
                                 .field("SpritePlace_yellow_down", &ZQVBigTable::SpritePlace_yellow_down)
                                 .field("SpritePlace_hl", &ZQVBigTable::SpritePlace_hl)
                                 .field("SpritePlace_yellow_hl", &ZQVBigTable::SpritePlace_yellow_hl)
                                 .field("SpriteInfo_up", &ZQVBigTable::SpriteInfo_up)
                                 .field("SpriteInfo_hl", &ZQVBigTable::SpriteInfo_hl)
                                 .field("SpriteInfo_down", &ZQVBigTable::SpriteInfo_down)
                                 .field("mostNames", &ZQVBigTable::mostNames)
                                 .field("m_table_type", &ZQVBigTable::m_table_type)
                                 .operation("onTablePlay", &ZQVBigTable::onTablePlay)
                                 .operation("onTablePlayPass", &ZQVBigTable::onTablePlayPass)
                                 .operation("onTablePlayLock", &ZQVBigTable::onTablePlayLock)
                                 .operation("onTableWatch", &ZQVBigTable::onTableWatch)
                                 .operation("onTableWatchPass", &ZQVBigTable::onTableWatchPass)
                                 .operation("onTableWatchLock", &ZQVBigTable::onTableWatchLock)
                                 .operation("onTableInfo", &ZQVBigTable::onTableInfo);
static const auto emptyTable = engine::Class<ZQVBigEmptyTable>("ZQVBigEmptyTable")
                                   .base<ZQVObject>()
                                   .field("m_p2", &ZQVBigEmptyTable::m_p2)
                                   .field("m_p3", &ZQVBigEmptyTable::m_p3)
                                   .field("m_p4", &ZQVBigEmptyTable::m_p4)
                                   .field("m_p6", &ZQVBigEmptyTable::m_p6);

// The seat groups must be known before a table is filled in, as setTableModel and resetUserView
// index into places. Groups found earlier are kept.
void ZQVBigTable::onAwake() {
    if (places.empty()) findPlaces();
    setTableType(m_table_type);
}

// Shows one of the three parts and hides the others. It does not remember the type;
// table_type(type) does both.
void ZQVBigTable::setTableType(tableType t) {
    setActive(m_empty, t == Empty);
    setActive(m_destroyed, t == Destroyed);
    setActive(m_places, t == Places);
}

void ZQVBigTable::setTableModel(std::shared_ptr<ZQMTable> table) {
    m_table = std::move(table);
    table_type(m_table ? Places : Empty);
    if (!m_table) return;
    m_table->m_wantToPlayOnPlace = -1;
    // Lets go of the users of the table shown before. This has to come before the seats are
    // filled, since resetUserView signs on to the new users.
    eventUnsignAll();
    for (engine::Text* label : {m_infoL.get(), m_infoM.get(), m_infoR.get()}) setText(label, "");
    for (const placeGroup& group : places) setActive(group.placeGroupParent, false);

    const int seats = static_cast<int>(m_table->m_places.size());
    // Only a casino game may have a single seat. The group's index is seats - least, so 1 seat
    // gives 1 - 1 = 0 and 2 seats give 2 - 2 = 0: both use the first group, while 5 seats use the
    // one at index 3.
    const int least = ZQConfig::isCasinoGame(m_table->m_handle()) && seats == 1 ? 1 : 2;
    // A count without a group ends here, with every group still hidden. Nine groups, for instance,
    // serve up to 10 seats.
    if (seats < least || seats > static_cast<int>(places.size()) + 1) return;
    setText(m_betLabel, TableLook::bet(*m_table));
    setText(m_timeLabel, TableLook::time(*m_table));
    // One option stands in the middle, two stand left and right, and any other number is not
    // shown.
    const auto& options = m_table->m_expandCustoms2;
    if (options.size() == 1) setText(m_infoM, options[0]);
    if (options.size() == 2) {
        setText(m_infoL, options[0]);
        setText(m_infoR, options[1]);
    }
    setActive(m_back10, seats > 5);
    setActive(places[static_cast<std::size_t>(seats - least)].placeGroupParent, true);
    for (int seat = 0; seat < seats; ++seat) resetUserView(seats, seat);
    // Needs all the seats filled, because each name is measured against its neighbours.
    fitNames();
    TableLook::showButtons(
        {m_buttonWatch, m_buttonWatchPass, m_buttonWatchLock, m_buttonPlay, m_buttonPlayPass, m_buttonPlayLock},
        m_table.get());
}

// The corner decides which of the four user prefabs a seat gets. The strings below run from two
// seats to five and name one corner for each seat.
const engine::Template<ZQVObject>& ZQVBigTable::getPlacePrefab(int placeCount, int nom) const {
    // Before the backdrop of large tables, small ones have their seats on the far side.
    static constexpr SeatCorners farSide{"TL TR", "TL TL TR", "TL TL TR TR", "TL TL TL TR TR"};
    return seatAt(m_back10 && placeCount <= 5 ? farSide : seatsAround, places.size(), placeCount, nom);
}

ZQVUser* ZQVBigTable::addUserView(engine::Object& parent, const engine::Template<ZQVObject>& prefab) {
    engine::Object* view = furnish(parent, prefab);
    return view ? view->get<ZQVUser>() : nullptr;
}

// Fills one seat, either with its user or with a button to sit down. The index agrees with the one
// in setTableModel: a single seat would give -1, which is raised to 0.
void ZQVBigTable::resetUserView(int placeCount, int nom) {
    const auto& group = places[static_cast<std::size_t>(std::max(placeCount - 2, 0))];
    engine::Object* seat = group.place[static_cast<std::size_t>(nom)];
    ZQVUser* view = seat ? addUserView(*seat, getPlacePrefab(placeCount, nom)) : nullptr;
    if (!view) return;
    // In a crowd the names are given up: fitNames passes over views that have no name label.
    if (placeCount > mostNames) view->linkNick(nullptr);
    const auto place = m_table->place(nom);
    if (place && place->m_user) {
        view->m_gameId = m_table->gameId();
        // A change to the user may alter the length of the name, so onUser has the names fitted
        // anew.
        eventSign(place->m_user->eventPostUpdate(), &ZQVBigTable::onUser);
        view->setUser(place->m_user, true);
        view->setTouchButtonSprites(SpriteInfo_up, SpriteInfo_hl, SpriteInfo_down, SpriteInfo_up);
        view->setUserButtonLongPressDelegate(
            [self = engine::WeakRef(this)](const auto& user) { self ? self->onUserInfo(user) : void(); });
        return;
    }
    view->setUser(nullptr, true);
    view->reset();
    // The type is worked out once, when the seat is filled, and the press below uses that same
    // value. Sprites and action therefore agree, but both stay as they are until the seat is
    // filled again.
    const int type = placeButtonType();
    view->setTouchButtonSprites(buttonSpriteNormal(type), buttonSpriteHL(type), buttonSpritePresed(type),
                                buttonSpriteNormal(type));
    // The weak reference makes a press harmless after this view has ended. Types 3 and 4 do
    // nothing.
    view->setUserButtonShortPressDelegate([self = engine::WeakRef(this), type](const auto&) {
        if (!self) return;
        if (type == 1) self->onTablePlay();
        if (type == 2) self->onTablePlayPass();
    });
}

// Works on each name in turn, in the coordinates of its own seat. It starts with the whole width
// of the view, narrows that by the chairs and names at the same height, then sets the width and
// moves the name off centre only as far as it must. Neighbours count by their chairs and heights,
// not by the width of their names, so the order of the loop does not matter.
void ZQVBigTable::fitNames() {
    constexpr float between = 16;
    // Brings the layout up to date first; the bounds read below would otherwise be those from
    // before the seats were filled.
    engine::world().updateLayouts();
    std::vector<ZQVUser*> seated;
    for (ZQVUser* view : finds<ZQVUser>())
        if (view->nick() && view->object().activeInTree()) seated.push_back(view);
    for (const ZQVUser* view : seated) {
        // Positions are relative to the seat, whose middle is at 0.
        engine::Transform& nick = view->nick()->transform();
        const engine::Transform& seat = view->nick()->object().parent()->transform();
        const engine::Rect own = nick.boundsIn(seat), room = transform().boundsIn(seat);
        float left = room.x, right = room.right();
        // An edge left of the seat's middle can only raise the left limit, and one to the right
        // can only lower the right limit, so the tightest neighbour wins on each side.
        const auto leave = [&](float edge) { edge < 0 ? left = std::max(left, edge) : right = std::min(right, edge); };
        for (const ZQVUser* other : seated) {
            // Whether two rectangles overlap in height; merely touching does not count.
            const auto beside = [&](const engine::Rect& r) { return r.y < own.top() && own.y < r.top(); };
            const engine::Rect chair = other->transform().boundsIn(seat);
            const float middle = chair.center().x;
            if (other == view) continue;
            if (beside(chair)) leave(middle < 0 ? chair.right() : chair.x);
            // Two names side by side meet halfway between their chairs, with 16 units between
            // them. A neighbour whose middle is at 120 sets the limit to 60 - 8 = 52; seen from
            // there this seat is at -120 and the limit is -52, which leaves 120 - 104 = 16.
            if (other->nick()->object().active() && beside(other->nick()->transform().boundsIn(seat)))
                leave(middle / 2 - std::copysign(between / 2, middle));
        }
        // The limits are in the seat's units but a width is set in the label's own, so the scale
        // is multiplied in here and divided out below. With a scale of 0.5, a preferred 200 takes
        // up 100, and the width set is 200 again.
        const float scale = nick.scale().x, wish = engine::sizeHintOf(view->nick()->object(), 0).preferred * scale;
        const float width = std::max(0.f, std::min(wish, right - left));
        // With limits of -200 and 52, a name 100 wide stays at 0, as it ends at 50. One 120 wide
        // would end at 60, so it moves to 52 - 60 = -8.
        nick.setWidth(width / scale);
        // Where there is no room at all, left lies beyond right.
        nick.setPosition({std::min(std::max(0.f, left + width / 2), right - width / 2), nick.position().y, 0});
    }
}

// The order matters: during a game a free seat is type 4 whatever the table allows, and the
// password is considered only if the player can play.
int ZQVBigTable::placeButtonType() const {
    if (ZQApplication::app()->navigator()->isGame()) return 4;
    if (!m_table || !TableLook::canPlay(*m_table)) return 3;
    return m_table->m_private ? 2 : 1;
}

// The type is the index into the list. Types 3 and 4 have one sprite for all states of the button,
// and a type outside 1 to 4 gives null.
engine::SpritePtr ZQVBigTable::choose(int type, const engine::SpritePtr& open,
                                      const engine::SpritePtr& password) const {
    const engine::SpritePtr sprites[] = {nullptr, open, password, SpritePlace_close, SpritePlace_chair};
    return type > 0 && type < std::ssize(sprites) ? sprites[type] : nullptr;
}
engine::SpritePtr ZQVBigTable::buttonSpriteNormal(int type) const {
    return choose(type, SpritePlace_up, SpritePlace_yellow_up);
}
engine::SpritePtr ZQVBigTable::buttonSpritePresed(int type) const {
    return choose(type, SpritePlace_down, SpritePlace_yellow_down);
}
engine::SpritePtr ZQVBigTable::buttonSpriteHL(int type) const {
    return choose(type, SpritePlace_hl, SpritePlace_yellow_hl);
}

// Tells the scene which way is taken, then opens the table there. The mark for watching is written
// on both ways, so playing clears what an earlier watch left on the shared table.
void ZQVBigTable::go(void (IZQNavbarSegue::*way)(), bool watch) {
    if (!m_scene || !m_table) return;
    const auto table = m_table;  // opening it may end this view
    (m_scene.get()->*way)();
    table->m_wantToWatch = watch;
    m_scene->open(table);
}
void ZQVBigTable::onTablePlay() {
    go(&IZQNavbarSegue::updateLocationPlay, false);
}
void ZQVBigTable::onTablePlayPass() {
    go(&IZQNavbarSegue::updateLocationPlayPass, false);
}
void ZQVBigTable::onTableWatch() {
    go(&IZQNavbarSegue::updateLocationWatch, true);
}
void ZQVBigTable::onTableWatchPass() {
    go(&IZQNavbarSegue::updateLocationWatchPass, true);
}

// Inside a modal the profile is shown directly; elsewhere the navigator goes to the user's scene.
// That scene's name is read from the top left prefab alone, and if it holds no ZQVUser, nothing
// happens.
void ZQVBigTable::onUserInfo(const std::shared_ptr<ZQMUser>& user) {
    if (object().findAbove<ZQVModal>()) return ZQVUser::showProfile(user);
    const auto* look = dynamic_cast<ZQVUser*>(TLprefab.get());
    if (look) ZQApplication::app()->navigator()->gotoScene(look->m_userInfoScreen, user);
}

void ZQVBigTable::onTableInfo() {
    if (!m_table) return;
    ZQApplication::app()->navigator()->gotoScene("ZQSTableInfo", m_table);
}

/// Hides a table for which there is hardly room: it would be a speck.
void ZQVBigEmptyTable::engineResized() {
    // Decided afresh at every resize, so the table comes back once it is 120 or higher.
    ZQVRectTransformAlphaExtension::setAlpha(object(), transform().height() < 120 ? 0.f : 1.f);
}

// The games are looked for anywhere in the handle and the lists are tried in order. A handle with
// "durak2" gets m_p4, while plain "durak" matches nothing and falls to m_p3.
void ZQVBigEmptyTable::start(const ZQMRoom& room) {
    const auto plays = [&room](std::initializer_list<const char*> games) {
        return std::any_of(games.begin(), games.end(),
                           [&room](const char* game) { return room.m_handle.find(game) != std::string::npos; });
    };
    const engine::Object* usual =
        plays({"bkozel2", "bura", "nardid", "nardik", "shahmati", "shashki", "poddavki", "ugolki"}) ? m_p2
        : plays({"durak2", "joker"})                                                                ? m_p4
        : plays({"pokers_texas"})                                                                   ? m_p6
                                                                                                    : m_p3;
    for (engine::Object* drawing : {m_p2.get(), m_p3.get(), m_p4.get(), m_p6.get()})
        setActive(drawing, drawing == usual);
}
