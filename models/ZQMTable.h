#pragma once
#include <map>
#include <vector>

#include "core/Names.h"
#include "core/ZQMObject.h"

namespace ZQ::Models {

class ZQMConvention;
class ZQMPlace;

/// A table of a room: its place, the users who sit, wait and watch there, its bet, and what the server last sent about
/// it. Its path "/game/room/table" identifies it everywhere.
class ZQMTable : public ZQMObject {
public:
    using Users = std::vector<std::shared_ptr<ZQMUser>>;
    using Places = std::vector<std::shared_ptr<ZQMPlace>>;

    ZQMTable();
    explicit ZQMTable(std::string_view path);
    ZQMTable(std::string handle, std::int32_t room, std::int32_t id);
    /// The copy has seats and lists of its own with the same users, but no options yet.
    ZQMTable(const ZQMTable& table);
    ~ZQMTable() override;

    const std::string& m_path() const { return path_; }
    /// A text that is no table path changes nothing.
    void m_path(std::string_view path);
    const std::string& m_handle() const { return handle_; }
    void m_handle(std::string handle);
    std::int32_t m_room() const { return room_; }
    void m_room(std::int32_t room);
    void updatePath();
    void onIndexChange() override { updatePath(); }
    std::int32_t gameId() const;
    std::shared_ptr<ZQMRoom> room() const;

    // Read what the server sends about a table: the first a full description, the next two the short forms of a room's
    // list, and the last two the users at the table.
    void updateTableModelByXmlData(const ZQDataPtr& info);
    void updateTableModelByStringData(std::string_view desc, std::string_view status);
    void updateTableModelByStringData2(std::string_view desc2, std::string_view status);
    void updateUserDataByXmlDataWithTimeUpdate(const ZQDataPtr& user, bool time);
    void updateUsersDataByXmlDataWithTimeUpdate(const ZQDataPtr& users, bool time);
    /// Reads the children of a "table_update": users who have begun or stopped waiting, watching or playing.
    void updateTableModelByUsers(const ZQDataPtr& update);
    /// The users at the seats, as the server described them. These are the seats' own elements, not copies.
    ZQDataPtr toXml() const;
    ZQDataPtr toXmlFull() const;
    // Store and read the settings of the table that was last created in this room. They are kept on the device.
    void saveTableToFile() const;
    void readTableFromFile();
    void clean();

    // Null where there is nobody or no such seat.
    std::shared_ptr<ZQMUser> waiter(std::int32_t index) const;
    std::shared_ptr<ZQMUser> player(std::int32_t index) const;
    std::shared_ptr<ZQMUser> exiter(std::int32_t index) const;
    std::shared_ptr<ZQMUser> watcher(std::int32_t index) const;
    std::shared_ptr<ZQMPlace> place(std::int32_t index) const;
    std::shared_ptr<ZQMUser> waiterById(std::int32_t uid) const;
    std::shared_ptr<ZQMUser> playerById(std::int32_t uid) const;
    std::shared_ptr<ZQMUser> exiterById(std::int32_t uid) const;
    std::shared_ptr<ZQMUser> watcherById(std::int32_t uid) const;
    /// The user with this id, if they are at this table in any role.
    std::shared_ptr<ZQMUser> user(std::int32_t uid) const;
    std::shared_ptr<ZQMPlace> placeById(std::int32_t pid) const { return pid < 1 ? nullptr : place(pid - 1); }
    std::shared_ptr<ZQMUser> playerByPlaceId(std::int32_t pid) const;
    Places placesForPlayerWithId(std::int32_t uid) const;
    std::shared_ptr<ZQMPlace> lastPlaceForPlayerWithId(std::int32_t uid) const;

    // A user who is in the list already isn't added again.
    std::shared_ptr<ZQMUser> waiterAdd(std::int32_t uid);
    std::shared_ptr<ZQMUser> watcherAdd(std::int32_t uid);
    std::shared_ptr<ZQMUser> playerAdd(std::int32_t uid);
    /// Null, and no change, when the seat is taken or missing.
    std::shared_ptr<ZQMUser> playerAdd(std::int32_t uid, std::int32_t pid);
    /// Adds an entry. Each entry keeps one seat from counting as free.
    std::shared_ptr<ZQMUser> exiterAdd(std::int32_t uid);
    std::shared_ptr<ZQMUser> waiterDel(std::int32_t uid);
    std::shared_ptr<ZQMUser> watcherDel(std::int32_t uid);
    std::shared_ptr<ZQMUser> exiterDel(std::int32_t uid);
    std::shared_ptr<ZQMUser> playerDel(std::int32_t uid);
    std::shared_ptr<ZQMUser> playerDelFromPlace(std::int32_t uid, const std::shared_ptr<ZQMPlace>& place);
    std::shared_ptr<ZQMUser> playerDelFromPlaceId(std::int32_t uid, std::int32_t pid);

    /// Exchange two seats with their users, clocks and data. The seats' numbers stay in order.
    bool swapPlace(const std::shared_ptr<ZQMPlace>& oldPlace, const std::shared_ptr<ZQMPlace>& newPlace);
    void doSwapPlace(const std::shared_ptr<ZQMPlace>& oldPlace, const std::shared_ptr<ZQMPlace>& newPlace);
    /// `order` has the new number of every seat by its present one.
    void changeOrder(const std::map<std::int32_t, std::int32_t>& order);
    /// Counts the free seats. The result is below zero if more players have left a running game than there are empty
    /// seats.
    void updatePlaceFree();

    const std::shared_ptr<ZQMConvention>& m_convention() const { return convention_; }

    // The lobby's requests to the game scene.
    bool m_wantToQuickPlay = false, m_wantToWatch = false;
    std::int32_t m_wantToPlayOnPlace = -1;

    Places m_places;
    Users m_waiters, m_players, m_watchers;
    /// Players who have left a running game. Their seats are not free yet.
    Users m_exiters;
    std::int32_t m_placeOccupied = 0, m_placeFree = 0;

    // Money in hundredths of a chip, times in seconds.
    std::int32_t m_bet = 0, m_chipPrice = 0, m_chipCount = 0, m_fee = 0;
    bool m_private = false, m_observe = true;
    std::int32_t m_turnTime = 0, m_gameTime = 0;

    /// The game's own options: m_expandCustom in words for lists of tables, m_customs2 as received, and
    /// m_expandCustoms2 in words for the large view of a table.
    std::string m_expandCustom;
    /// The same options: as the server sent them, and in words for the large view of a table.
    std::vector<std::string> m_customs2, m_expandCustoms2;
    std::string m_password;
    /// The table's tier, and the bonus in percent for players of each tier: "tier:name;tier:bonus,…"
    std::string m_status;
    ZQDataPtr m_data, m_gameNode;

private:
    void readText(std::string_view text, std::string_view status, bool withSeats);
    void readSeats(std::string_view text);
    void makePlaces(std::int32_t count);
    void emptyPlaces();
    void countFree(std::int64_t taken);
    bool isMine(const std::shared_ptr<ZQMPlace>& place) const;

    std::string path_, handle_;
    std::int32_t room_ = 0;
    std::shared_ptr<ZQMConvention> convention_;
};

}  // namespace ZQ::Models

using ZQ::Models::ZQMTable;
