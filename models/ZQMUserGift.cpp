/*
 * Manages the gifts that a user owns and the counts of gifts by giver. An owned gift goes through
 * the store, so that one id leads to one record, which giftFromData() then fills. A count is made
 * by zqGift() for a gift of the catalogue, filled by its own giftFromData() and handed to a group
 * with giftAdd(). The group must be sorted with giftsAdded() once the last count is in.
 */
#include "models/ZQMUserGift.h"

#include "core/ZQData.h"
#include "models/ZQMGift.h"
#include "models/ZQMUser.h"
#include "models/ZQStorage.h"

namespace ZQ::Models {
namespace {
// Gives the shared base class the user's and the store's functions that apply to gifts.
constexpr OwnedKeepsake::Kind gifts{"gift", &ZQMUser::eventGiftList, &ZQStorage::userGiftInfo, &ZQStorage::userGiftDel};
}  // namespace

ZQMUserGift::ZQMUserGift(std::int32_t id) : OwnedKeepsake(id, gifts) {}

std::shared_ptr<ZQMUserGift> ZQMUserGift::zqGift(std::int32_t id, const std::shared_ptr<ZQMUser>& user) {
    // A known record is returned as it is; `user` is applied only to a new one.
    if (auto known = m_storage()->userGiftFind(id)) return known;
    const auto record = m_storage()->userGiftAdd(std::make_shared<ZQMUserGift>(id));
    if (user) record->m_userTo(user);
    return record;
}

std::shared_ptr<ZQMUserGift> ZQMUserGift::gift(std::int32_t gid) {
    return zqGift(gid, nullptr);
}

std::shared_ptr<ZQMUserGift> ZQMUserGift::giftFromData(const ZQDataPtr& gift) {
    auto record = ZQMUserGift::gift(gift->attrInt("id"));
    record->read(gift);
    return record;
}

const Keepsake* ZQMUserGift::entry() const {
    return m_gift.get();
}
void ZQMUserGift::entry(std::int32_t id) {
    m_gift = ZQMGift::zqGift(id);
}

std::shared_ptr<ZQMUserGiftStatElement> ZQMUserGiftStatElement::zqGift(std::int32_t id,
                                                                       const std::shared_ptr<ZQMUser>& user) {
    auto element = std::make_shared<ZQMUserGiftStatElement>(id);
    element->m_gift = ZQMGift::zqGift(id);
    element->m_userTo = user;
    return element;
}

void ZQMUserGiftStatElement::giftFromData(const ZQDataPtr& gift) {
    m_userFrom = m_storage()->user(gift->attrInt("user_id"));
    // The weight is kept on the gift and not in the count; weight() reads it back from there, or
    // gives 0 without a gift.
    if (m_gift) m_gift->m_weight = gift->attrDouble("weight");
    m_count = gift->attrInt("count");
    m_lastOwnFrom(gift->attr("last").value_or(""));
}

std::int32_t ZQMUserGiftStatElement::from() const {
    // 0 stands for a giver that is not set.
    return m_userFrom ? m_userFrom->m_id() : 0;
}

double ZQMUserGiftStatElement::weight() const {
    return m_gift ? m_gift->m_weight : 0;
}

std::shared_ptr<ZQMUserGiftStat> ZQMUserGiftStat::zqGift(const std::shared_ptr<ZQMUser>& userTo,
                                                         std::int32_t userFrom) {
    // `userTo` must not be null, as it is asked for its group first.
    if (auto known = userTo->userGiftFind(userFrom)) return known;
    auto group = std::make_shared<ZQMUserGiftStat>(userFrom);
    group->m_userTo = userTo;
    group->m_userFrom = m_storage()->user(userFrom);
    return group;
}

void ZQMUserGiftStat::clear() {
    m_gifts.clear();
    clearSum();
}

void ZQMUserGiftStat::giftAdd(const std::shared_ptr<ZQMUserGiftStatElement>& g) {
    // Fill the element before this call, because add() gets it with the values that it has now.
    m_gifts.push_back(g);
    add(*g);
}

}  // namespace ZQ::Models
