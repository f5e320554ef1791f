#pragma once
#include "models/Keepsake.h"

namespace ZQ::Models {

class ZQMAward;

/// An award that a user owns.
class ZQMUserAward : public OwnedKeepsake {
public:
    explicit ZQMUserAward(std::int32_t id = 0);
    /// A new object that the store doesn't know.
    static std::shared_ptr<ZQMUserAward> award() { return std::make_shared<ZQMUserAward>(); }
    /// The shared record of an id. A new one is added at the front of the user's list. That sends an event, unless
    /// `list` says that a whole list is being read.
    static std::shared_ptr<ZQMUserAward> zqAward(std::int32_t id, const std::shared_ptr<ZQMUser>& user,
                                                 bool list = false);
    /// The same without an owner yet.
    static std::shared_ptr<ZQMUserAward> award(std::int32_t aid);
    /// The shared record that the data is about, filled from it.
    static std::shared_ptr<ZQMUserAward> awardFromData(const ZQDataPtr& award);

    std::shared_ptr<ZQMAward> m_award;

    const Keepsake* entry() const override;

protected:
    void entry(std::int32_t id) override;
};

/// How often a user owns one award of the catalogue.
class ZQMUserAwardStatElement : public KeepsakeCount {
public:
    using KeepsakeCount::KeepsakeCount;
    static std::shared_ptr<ZQMUserAwardStatElement> award() { return std::make_shared<ZQMUserAwardStatElement>(); }
    static std::shared_ptr<ZQMUserAwardStatElement> zqAward(std::int32_t id, const std::shared_ptr<ZQMUser>& user);
    void awardFromData(const ZQDataPtr& award);
    std::int32_t game() const { return m_gameId; }
    double weight() const override;

    std::shared_ptr<ZQMAward> m_award;
    engine::WeakRef<ZQMUser> m_userTo;
    std::int32_t m_gameId = 0;
};

/// A user's awards of one game; its id is the game's.
class ZQMUserAwardStat : public KeepsakeGroup {
public:
    using KeepsakeGroup::KeepsakeGroup;
    static std::shared_ptr<ZQMUserAwardStat> gift() { return std::make_shared<ZQMUserAwardStat>(); }
    /// The group that the owner already has, else a new one that is not stored.
    static std::shared_ptr<ZQMUserAwardStat> zqAward(const std::shared_ptr<ZQMUser>& userTo, std::int32_t gameId);
    void clear();
    void awardAdd(const std::shared_ptr<ZQMUserAwardStatElement>& a);
    /// Sorts the awards. Call it after the last awardAdd().
    void awardsAdded() { arrange(m_awards); }

    engine::WeakRef<ZQMUser> m_userTo;
    std::int32_t m_gameId = 0;
    std::vector<std::shared_ptr<ZQMUserAwardStatElement>> m_awards;
};

}  // namespace ZQ::Models

using ZQ::Models::ZQMUserAward;
using ZQ::Models::ZQMUserAwardStat;
using ZQ::Models::ZQMUserAwardStatElement;
