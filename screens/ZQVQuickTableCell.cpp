/*
 * Shows one table in a cell that can be given another table at any time. `setItem` takes the table
 * and picks the state, `setState` hides the cell or fills it through `setTableParam`, and that one
 * makes the seats before it puts people into them. Later changes of the same table come through
 * `update`. The glow in `BackShine` serves both as the frame of the selected cell and as a short
 * flash, so the two must not overlap. Touches are passed to the collection, which does the real
 * work.
 */
#include "screens/ZQVQuickTableCell.h"

#include "core/ZQCommon.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Parts.h"
#include "engine/Text.h"
#include "models/ZQMTable.h"
#include "models/ZQMUser.h"
#include "screens/TableLook.h"
#include "screens/ZQVQuickCollection.h"
#include "screens/ZQVQuickUserPlace.h"
#include "social/profiles/StatusLook.h"
#include "social/profiles/ZQVUser.h"
#include "ui/ZQVTweens.h"

static const auto declaration = engine::Class<ZQVQuickTableCell>("ZQVQuickTableCell")
                                    .base<ZQVScrollCell>()
                                    .optional("placePlus", &ZQVQuickTableCell::placePlus)
                                    .optional("placePlusFree", &ZQVQuickTableCell::placePlusFree)
                                    .inSomeTemplate("m_placesTemplates", &ZQVQuickTableCell::m_placesTemplates)
                                    .field("TLprefab", &ZQVQuickTableCell::TLprefab)
                                    .field("TRprefab", &ZQVQuickTableCell::TRprefab)
                                    .field("BLprefab", &ZQVQuickTableCell::BLprefab)
                                    .field("BRprefab", &ZQVQuickTableCell::BRprefab)
                                    .inSomeTemplate("m_betLabel", &ZQVQuickTableCell::m_betLabel)
                                    .inSomeTemplate("m_timeLabel", &ZQVQuickTableCell::m_timeLabel)
                                    .inSomeTemplate("m_customLabel", &ZQVQuickTableCell::m_customLabel)
                                    .inSomeTemplate("m_watchersLabel", &ZQVQuickTableCell::m_watchersLabel)
                                    .inSomeTemplate("m_watchersImage", &ZQVQuickTableCell::m_watchersImage)
                                    .optional("m_watchersImage2", &ZQVQuickTableCell::m_watchersImage2)
                                    .inSomeTemplate("m_status", &ZQVQuickTableCell::m_status)
                                    .inSomeTemplate("BackShine", &ZQVQuickTableCell::BackShine)
                                    .inSomeTemplate("Key", &ZQVQuickTableCell::Key)
                                    .inSomeTemplate("m_ButtonPlay", &ZQVQuickTableCell::m_ButtonPlay)
                                    .inSomeTemplate("m_ButtonPlayPass", &ZQVQuickTableCell::m_ButtonPlayPass)
                                    .inSomeTemplate("m_ButtonWatch", &ZQVQuickTableCell::m_ButtonWatch)
                                    .inSomeTemplate("m_ButtonWatchPass", &ZQVQuickTableCell::m_ButtonWatchPass)
                                    .inSomeTemplate("m_ButtonLock", &ZQVQuickTableCell::m_ButtonLock)
                                    .operation("onCellTouch", &ZQVQuickTableCell::onCellTouch)
                                    .operation("onCellDoubleTouch", &ZQVQuickTableCell::onCellDoubleTouch)
                                    .operation("onPlayTouch", &ZQVQuickTableCell::onPlayTouch)
                                    .operation("onPlayPassTouch", &ZQVQuickTableCell::onPlayPassTouch)
                                    .operation("onWatchTouch", &ZQVQuickTableCell::onWatchTouch)
                                    .operation("onWatchPassTouch", &ZQVQuickTableCell::onWatchPassTouch)
                                    .operation("onLockTouch", &ZQVQuickTableCell::onLockTouch);

void ZQVQuickTableCell::onStart() {
    // Applies the state already held: a cell that has no table yet is hidden, and one that got its
    // table earlier is filled again.
    setState(m_state);
}

void ZQVQuickTableCell::setList(engine::Component* list) {
    ZQVScrollCell::setList(list);
    m_collection = dynamic_cast<ZQVQuickCollection*>(list);
    // Called here and in `setItem`, since the selection can be told only when both the list and
    // the table are known, whichever comes first.
    mark();
}

void ZQVQuickTableCell::setItem(engine::Value item) {
    ZQVScrollCell::setItem(std::move(item));
    m_table = m_context.share<ZQMTable>();
    // An item without a table leaves `m_table` null, which hides the cell but keeps it ready for
    // the next table.
    setState(m_table ? QuickTableCellState::Places : QuickTableCellState::Destroyed);
    // The cell may have been framed for its former table, so the frame is set or removed for the
    // new one.
    mark();
}

void ZQVQuickTableCell::mark() {
    if (m_collection && m_collection->isSelected(m_table))
        selectCell();
    else
        deSelectCell();
}

void ZQVQuickTableCell::setState(QuickTableCellState state) {
    m_state = state;
    if (state != QuickTableCellState::Places) return hide();
    show();
    setTableParam();
}

void ZQVQuickTableCell::update(bool placesFreeChanged) {
    setTableParam();
    const bool selected = m_collection && m_collection->isSelected(m_table);
    // A flash ends with the glow at 0, which would wipe out the frame of a selected cell; that is
    // why such a cell doesn't flash.
    if (placesFreeChanged && m_state == QuickTableCellState::Places && !selected) shineCell();
}

void ZQVQuickTableCell::shine(float alpha, float seconds) {
    if (BackShine) ZQVAlphaTween::Begin(*BackShine, seconds, alpha);
}

void ZQVQuickTableCell::shineCell() {
    // The first call takes no time and sets full glow at once, so that the second has something to
    // fade from over 0.3 seconds.
    shine(1, 0);
    shine(0, 0.3f);
}

void ZQVQuickTableCell::setTableParam() {
    if (!m_table) return;
    setStatus();
    // The seats must exist before people are put into them, as `seatPeople` looks for them in the
    // cell.
    makeSeats();
    seatPeople();

    const ZQMTable& table = *m_table;
    setText(m_betLabel, TableLook::bet(table));
    setText(m_timeLabel, TableLook::time(table));
    // Keeps the part before the first comma: "a,b" gives "a". With no comma `find` returns `npos`,
    // and the whole text is kept.
    const std::string custom = table.m_expandCustom.substr(0, table.m_expandCustom.find(','));
    setText(m_customLabel, custom);
    setActive(m_customLabel, !custom.empty());
    const std::size_t watchers = table.m_watchers.size();
    // Keeps the label to two characters: 9 watchers give "9", and 10 or more give "9+".
    setText(m_watchersLabel, watchers < 10 ? std::to_string(watchers) : "9+");
    const bool open = TableLook::level(table) == "1";
    setActive(m_watchersLabel, open);
    setActive(m_watchersImage, open);
    setActive(m_watchersImage2, table.m_private);
    setActive(Key, table.m_private);

    // Playing comes first, then closed, then watching. A private table where the player can't play
    // but may observe gets button 4, or none at all if its level is "1".
    if (TableLook::canPlay(table))
        setPlayButton(table.m_private ? 2 : 1);
    else if (!table.m_observe)
        setPlayButton(5);
    else
        setPlayButton(open ? 0 : table.m_private ? 4 : 3);
}

void ZQVQuickTableCell::setStatus() {
    if (!m_status) return;
    const auto* look = StatusLook::ofTable(m_table->m_status);
    m_status->setSprite(look ? look->icon() : nullptr);
    // A table whose status has no look gets no icon, and the object is switched off so that an
    // earlier table's icon doesn't remain.
    m_status->object().setActive(look != nullptr);
}

void ZQVQuickTableCell::setPlayButton(int i) {
    engine::Object* const buttons[] = {m_ButtonPlay, m_ButtonPlayPass, m_ButtonWatch, m_ButtonWatchPass, m_ButtonLock};
    // Numbers start at 1 and the array at 0, so 3 turns on `m_ButtonWatch` at index 2. With 0 no
    // index matches, and all five go off.
    for (int button = 0; button < 5; ++button) setActive(buttons[button], button == i - 1);
}

const engine::Template<ZQVObject>& ZQVQuickTableCell::getPlacePrefab(int placeCount, int nom) const {
    // Built once, at compile time, from the shared table. Rows start at two seats, hence the - 2,
    // and this cell replaces the rows for 5 and 10 with its own, one corner for each seat.
    static constexpr SeatCorners around = [] {
        SeatCorners corners = seatsAround;
        corners[5 - 2] = "TL TL BR BR BL";
        corners[10 - 2] = "TL TL TL TR TR BR BR BL BL BL";
        return corners;
    }();
    return seatAt(around, placesTemplates.size(), placeCount, nom);
}

ZQVUser* ZQVQuickTableCell::addUserView(engine::Object& parent, const engine::Template<ZQVObject>& prefab) {
    engine::Object* view = furnish(parent, prefab);
    return view ? view->find<ZQVUser>() : nullptr;
}

std::vector<ZQVQuickUserPlace*> ZQVQuickTableCell::seats() const {
    auto found = object().findAll<ZQVQuickUserPlace>();
    // The two extra signs are of the same type as the seats, but they must not be counted or given
    // a player.
    std::erase_if(found, [this](const ZQVQuickUserPlace* seat) { return seat == placePlus || seat == placePlusFree; });
    return found;
}

void ZQVQuickTableCell::makeSeats() {
    const std::size_t count = m_table->m_places.size();
    auto made = seats();
    // A cell with `placePlus` has a fixed set of seats and may hold fewer than the table. Others
    // are rebuilt when the number differs, and at once, so that `seatPeople` doesn't find the old
    // ones.
    if (made.size() != count && !placePlus) {
        for (auto* seat : made) seat->object().destroyNow();
        made.clear();
    }
    if (!made.empty() || !m_placesTemplates) return;
    if (placesTemplates.empty()) findPlaces();
    for (const placeGroup& group : placesTemplates) setActive(group.placeGroupParent, false);
    // Group 0 is for two seats, so 6 seats use group 4; a single seat also uses group 0. With no
    // seats, or more than there are groups for, all groups stay hidden.
    const std::size_t index = count < 2 ? 0 : count - 2;
    if (!count || index >= placesTemplates.size()) return;
    setActive(placesTemplates[index].placeGroupParent, true);
    for (std::size_t seat = 0; seat < count; ++seat)
        if (engine::Object* at = placesTemplates[index].place[seat])
            addUserView(*at, getPlacePrefab(static_cast<int>(count), static_cast<int>(seat)));
}

void ZQVQuickTableCell::seatPeople() {
    const auto views = seats();
    const std::size_t count = m_table->m_places.size();
    const std::int32_t game = m_table->gameId();
    auto players = m_table->m_players;
    // When not all fit, the people who matter most to this player come first: by relation, then by
    // rating in this game. The sort works on a copy, so the table keeps its own order.
    if (views.size() < count)
        std::stable_sort(players.begin(), players.end(), [game](const auto& a, const auto& b) {
            return std::pair(a->m_relationWeighted(), a->rate(game)) >
                   std::pair(b->m_relationWeighted(), b->rate(game));
        });
    const std::size_t leaving = players.size() + m_table->m_exiters.size();
    // Views are filled in the order players, those leaving, free seats. With 4 seats, 6 views, 2
    // players and 1 leaving, views 0 and 1 show players, 2 the one leaving, 3 is free, and 4 and 5
    // are empty.
    for (std::size_t i = 0; i < views.size(); ++i) {
        if (i >= count)
            views[i]->setEmpty();
        else if (i < players.size())
            views[i]->setUser(players[i], game);
        else if (i < leaving)
            views[i]->setExiter();
        else
            views[i]->setFree();
    }
    if (views.size() >= count || !placePlus) return;
    placePlus->setPlus();
    // Here `count` is the number of the table's seats, not of views, so the sign tells of a free
    // seat anywhere at the table.
    if (placePlusFree) players.size() < count ? placePlusFree->setFree() : placePlusFree->setEmpty();
}

void ZQVQuickTableCell::onCellTouch() {
    // A cell without a table can't be selected.
    if (m_collection && m_state != QuickTableCellState::Destroyed) m_collection->onCellTouch(m_table, this);
}

void ZQVQuickTableCell::onCellDoubleTouch() {
    if (!m_table) return;
    if (m_table->m_private) {
        // A double touch picks an action by itself: playing if possible, else watching if the
        // table allows it, else nothing.
        if (TableLook::canPlay(*m_table)) return onPlayPassTouch();
        if (m_table->m_observe) onWatchPassTouch();
    } else {
        // Opening the table checks whether there is money for it.
        if (m_table->m_placeFree > 0 || TableLook::hasSeat(*m_table)) return onPlayTouch();
        if (m_table->m_observe) onWatchTouch();
    }
}

void ZQVQuickTableCell::onPlayTouch() {
    if (m_collection && m_table) m_collection->onCellPlayTouch(m_table);
}
void ZQVQuickTableCell::onPlayPassTouch() {
    if (m_collection && m_table) m_collection->onCellPlayPassTouch(m_table);
}
void ZQVQuickTableCell::onWatchTouch() {
    if (m_collection && m_table) m_collection->onCellWatchTouch(m_table);
}
void ZQVQuickTableCell::onWatchPassTouch() {
    if (m_collection && m_table) m_collection->onCellWatchPassTouch(m_table);
}
