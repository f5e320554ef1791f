#pragma once
#include "core/Names.h"
#include "screens/Seats.h"
#include "ui/ZQVScrollCell.h"

class ZQVQuickCollection;
class ZQVQuickUserPlace;
class ZQVUser;
namespace engine {
class Image;
class Text;
}  // namespace engine

enum class QuickTableCellState { Empty, Destroyed, Places };

/// One table in a room's list: who sits there, what it is played for, and a button for what this player can do there.
class ZQVQuickTableCell : public Seated<ZQVScrollCell> {
public:
    void onStart() override;
    void setList(engine::Component* list) override;
    void setItem(engine::Value item) override;
    void setState(QuickTableCellState state);
    void update(bool placesFreeChanged);

    void selectCell() { shine(1, 0); }
    void deSelectCell() { shine(0, 0); }
    /// Lights up for a moment.
    void shineCell();

    void setTableParam();
    void setStatus();
    /// 1 play, 2 play with a password, 3 watch, 4 watch with a password, 5 closed, else none.
    void setPlayButton(int i);
    void findPlaces() { placesTemplates = findPlaceGroups(m_placesTemplates); }
    const engine::Template<ZQVObject>& getPlacePrefab(int placeCount, int nom) const;
    /// Puts a copy of `prefab` into the seat `parent`, and returns the view of a player in it; null if it has none.
    ZQVUser* addUserView(engine::Object& parent, const engine::Template<ZQVObject>& prefab);

    void onCellTouch();
    void onCellDoubleTouch();
    void onPlayTouch();
    void onPlayPassTouch();
    void onWatchTouch();
    void onWatchPassTouch();
    void onLockTouch() {}

    /// In cells too small for all seats, these two say that there are more people, and that there is a free seat.
    engine::WeakRef<ZQVQuickUserPlace> placePlus, placePlusFree;
    engine::WeakRef<engine::Object> m_placesTemplates;
    std::vector<placeGroup> placesTemplates;
    engine::WeakRef<engine::Text> m_betLabel, m_timeLabel, m_customLabel, m_watchersLabel;
    engine::WeakRef<engine::Object> m_watchersImage, m_watchersImage2;
    engine::WeakRef<engine::Image> m_status;
    engine::WeakRef<engine::Object> BackShine;
    engine::WeakRef<engine::Image> Key;
    engine::WeakRef<engine::Object> m_ButtonPlay, m_ButtonPlayPass, m_ButtonWatch, m_ButtonWatchPass, m_ButtonLock;
    QuickTableCellState m_state = QuickTableCellState::Empty;
    std::shared_ptr<ZQMTable> m_table;
    engine::WeakRef<ZQVQuickCollection> m_collection;

private:
    std::vector<ZQVQuickUserPlace*> seats() const;
    void makeSeats();
    void seatPeople();
    void shine(float alpha, float seconds);
    void mark();
};
