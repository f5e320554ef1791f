#pragma once
#include "models/Keepsake.h"

namespace ZQ::Models {

class ZQMGift;

/// A gift that a user owns.
class ZQMUserGift : public OwnedKeepsake {
public:
    explicit ZQMUserGift(std::int32_t id = 0);
    /// A new object that the store doesn't know.
    static std::shared_ptr<ZQMUserGift> gift() { return std::make_shared<ZQMUserGift>(); }
    /// The shared record of an id. A new one is in no list yet.
    static std::shared_ptr<ZQMUserGift> zqGift(std::int32_t id, const std::shared_ptr<ZQMUser>& user);
    static std::shared_ptr<ZQMUserGift> gift(std::int32_t gid);
    /// The shared record that the data is about, filled from it.
    static std::shared_ptr<ZQMUserGift> giftFromData(const ZQDataPtr& gift);

    std::shared_ptr<ZQMGift> m_gift;

    const Keepsake* entry() const override;

protected:
    void entry(std::int32_t id) override;
};

/// How often a user got one gift of the catalogue from somebody.
class ZQMUserGiftStatElement : public KeepsakeCount {
public:
    using KeepsakeCount::KeepsakeCount;
    static std::shared_ptr<ZQMUserGiftStatElement> gift() { return std::make_shared<ZQMUserGiftStatElement>(); }
    static std::shared_ptr<ZQMUserGiftStatElement> zqGift(std::int32_t id, const std::shared_ptr<ZQMUser>& user);
    void giftFromData(const ZQDataPtr& gift);
    /// The giver's id.
    std::int32_t from() const;
    double weight() const override;

    std::shared_ptr<ZQMGift> m_gift;
    engine::WeakRef<ZQMUser> m_userTo, m_userFrom;
};

/// The gifts of one giver to a user. Its id is the giver's.
class ZQMUserGiftStat : public KeepsakeGroup {
public:
    using KeepsakeGroup::KeepsakeGroup;
    static std::shared_ptr<ZQMUserGiftStat> gift() { return std::make_shared<ZQMUserGiftStat>(); }
    /// The group that the owner already has, else a new one that is not stored.
    static std::shared_ptr<ZQMUserGiftStat> zqGift(const std::shared_ptr<ZQMUser>& userTo, std::int32_t userFrom);
    void clear();
    void giftAdd(const std::shared_ptr<ZQMUserGiftStatElement>& g);
    /// Sorts the gifts. Call it after the last giftAdd().
    void giftsAdded() { arrange(m_gifts); }

    engine::WeakRef<ZQMUser> m_userTo, m_userFrom;
    std::vector<std::shared_ptr<ZQMUserGiftStatElement>> m_gifts;
};

}  // namespace ZQ::Models

using ZQ::Models::ZQMUserGift;
using ZQ::Models::ZQMUserGiftStat;
using ZQ::Models::ZQMUserGiftStatElement;
