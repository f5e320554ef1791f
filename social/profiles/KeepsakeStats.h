#pragma once
#include <vector>

#include "core/Names.h"
#include "engine/Template.h"
#include "ui/ZQVObject.h"

class RecordRows;
class ZQVAchievesCell;
class ZQVGiftStatsCell;
namespace engine {
class Text;
}

/// A player's gifts or awards, summed up: a row for each giver or game, and the total.
class KeepsakeStats : public ZQVObject {
public:
    void setUser(std::shared_ptr<ZQMUser> user);

    engine::WeakRef<engine::Object> place_;
    engine::WeakRef<engine::Text> totalLabel, emptyLabel;

protected:
    virtual std::string event() const = 0;
    virtual std::string eventList() const = 0;
    virtual void query() = 0;
    /// Returns how many gifts or awards the rows count.
    virtual std::int32_t addRows(RecordRows& rows) = 0;
    virtual std::string word() const = 0;
    virtual std::string emptyText() const = 0;

    std::shared_ptr<ZQMUser> m_user;

private:
    void onStat(ZQEvent& e);
    void onList(ZQEvent& e);
};

/// Awards, game by game.
class AchievesList : public KeepsakeStats {
public:
    std::vector<engine::Template<ZQVAchievesCell>> achievesPrefab;

protected:
    std::string event() const override;
    std::string eventList() const override;
    void query() override;
    std::int32_t addRows(RecordRows& rows) override;
    std::string word() const override { return "award"; }
    std::string emptyText() const override { return "awards.titleNoAwards"; }
};

/// Gifts, by their givers.
class GiversList : public KeepsakeStats {
public:
    std::vector<engine::Template<ZQVGiftStatsCell>> giftStatsPrefab;

protected:
    std::string event() const override;
    std::string eventList() const override;
    void query() override;
    std::int32_t addRows(RecordRows& rows) override;
    std::string word() const override { return "gift"; }
    std::string emptyText() const override { return "gifts.titleNoPresents"; }
};
