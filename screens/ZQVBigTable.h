#pragma once
#include "core/Names.h"
#include "engine/Sprite.h"
#include "screens/Seats.h"

class IZQNavbarSegue;
class ZQVUser;
namespace engine {
class Text;
}

/// One table with the people at it, its bet and its pace. A free seat invites to sit down, asks for the password, or is
/// closed to this player.
class ZQVBigTable : public Seated<ZQVObject> {
public:
    enum tableType { Empty, Destroyed, Places };
    friend constexpr const char* names(tableType) { return "empty destroyed places"; }

    using ZQVObject::onAwake;
    void onAwake() override;
    tableType table_type() const { return m_table_type; }
    void table_type(tableType type) {
        m_table_type = type;
        setTableType(type);
    }
    void setTableType(tableType t);
    /// Null shows no table.
    void setTableModel(std::shared_ptr<ZQMTable> table);
    void findPlaces() { places = findPlaceGroups(m_places); }

    const engine::Template<ZQVObject>& getPlacePrefab(int placeCount, int nom) const;
    ZQVUser* addUserView(engine::Object& parent, const engine::Template<ZQVObject>& prefab);
    void resetUserView(int placeCount, int nom);
    /// Returns the type of a free seat's button: 1 open, 2 with a password, 3 closed, 4 merely free, since the player
    /// is at a table already.
    int placeButtonType() const;
    engine::SpritePtr buttonSpriteNormal(int type) const;
    engine::SpritePtr buttonSpritePresed(int type) const;
    engine::SpritePtr buttonSpriteHL(int type) const;

    void onTablePlay();
    void onTablePlayPass();
    void onTablePlayLock() {}
    void onTableWatch();
    void onTableWatchPass();
    void onTableWatchLock() {}
    void onUserInfo(const std::shared_ptr<ZQMUser>& user);
    void onTableInfo();

    engine::WeakRef<engine::Object> m_empty, m_destroyed, m_places;
    /// The backdrop of tables with more than 5 seats.
    engine::WeakRef<engine::Object> m_back10;
    std::shared_ptr<ZQMTable> m_table;
    engine::WeakRef<engine::Text> m_betLabel, m_timeLabel, m_infoL, m_infoM, m_infoR;
    engine::WeakRef<engine::Object> m_buttonPlay, m_buttonPlayPass, m_buttonPlayLock, m_buttonWatch, m_buttonWatchPass,
        m_buttonWatchLock;
    engine::SpritePtr SpritePlace_up, SpritePlace_yellow_up, SpritePlace_close, SpritePlace_chair, SpritePlace_down,
        SpritePlace_yellow_down, SpritePlace_hl, SpritePlace_yellow_hl;
    engine::SpritePtr SpriteInfo_up, SpriteInfo_hl, SpriteInfo_down;
    std::vector<placeGroup> places;
    /// The most seats with which there is room for the players' names.
    int mostNames = 10;
    engine::WeakRef<IZQNavbarSegue> m_scene;
    tableType m_table_type = Empty;

protected:
    void engineEnabled() override { callLater(&ZQVBigTable::fitNames, 0); }
    void engineResized() override { callLater(&ZQVBigTable::fitNames, 0); }

private:
    engine::SpritePtr choose(int type, const engine::SpritePtr& open, const engine::SpritePtr& password) const;
    /// Gives each name the room that the view's edges and the other seats leave it.
    void fitNames();
    void onUser(ZQEvent&) { callLater(&ZQVBigTable::fitNames, 0); }
    void go(void (IZQNavbarSegue::*way)(), bool watch);
};

/// A table that nobody sits at, with as many seats as the room's game usually has.
class ZQVBigEmptyTable : public ZQVObject {
public:
    void start(const ZQMRoom& room);

    engine::WeakRef<engine::Object> m_p2, m_p3, m_p4, m_p6;

protected:
    void engineResized() override;
};
