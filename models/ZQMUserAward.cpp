/*
 * Implements awards as shared records and the per-game groups that count them. A ZQMUserAward is
 * looked up in the storage by id and created there if unknown, so data read twice fills the same
 * object. The statistics classes work differently: each element is a new object, and groups belong
 * to the user, to whom they point back weakly, which avoids an ownership cycle.
 */
#include "models/ZQMUserAward.h"

#include "core/ZQData.h"
#include "models/ZQMAward.h"
#include "models/ZQMUser.h"
#include "models/ZQStorage.h"

namespace ZQ::Models {
namespace {
constexpr OwnedKeepsake::Kind awards{"award", &ZQMUser::eventAwardList, &ZQStorage::userAwardInfo,
                                     &ZQStorage::userAwardDel};
}  // namespace

ZQMUserAward::ZQMUserAward(std::int32_t id) : OwnedKeepsake(id, awards) {}

std::shared_ptr<ZQMUserAward> ZQMUserAward::zqAward(std::int32_t id, const std::shared_ptr<ZQMUser>& user, bool list) {
    // For a known id, `user` and `list` have no effect: the record is neither added to that user's
    // list nor given a new owner.
    if (auto known = m_storage()->userAwardFind(id)) return known;
    // It is added to the store first: handlers of the list's event may look for it there.
    const auto record = m_storage()->userAwardAdd(std::make_shared<ZQMUserAward>(id));
    if (user) user->awardAdd(record, 0, list);
    return record;
}

std::shared_ptr<ZQMUserAward> ZQMUserAward::award(std::int32_t aid) {
    return zqAward(aid, nullptr);
}

std::shared_ptr<ZQMUserAward> ZQMUserAward::awardFromData(const ZQDataPtr& award) {
    // The data must not be null. An unknown id is stored without an owner.
    auto record = ZQMUserAward::award(award->attrInt("id"));
    record->read(award);
    return record;
}

const Keepsake* ZQMUserAward::entry() const {
    return m_award.get();
}
void ZQMUserAward::entry(std::int32_t id) {
    m_award = ZQMAward::zqAward(id);
}

std::shared_ptr<ZQMUserAwardStatElement> ZQMUserAwardStatElement::zqAward(std::int32_t id,
                                                                          const std::shared_ptr<ZQMUser>& user) {
    auto element = std::make_shared<ZQMUserAwardStatElement>(id);
    element->m_award = ZQMAward::zqAward(id);
    element->m_userTo = user;
    return element;
}

void ZQMUserAwardStatElement::awardFromData(const ZQDataPtr& award) {
    // The weight is kept in the catalogue entry, not in this element; without an entry it is
    // dropped and weight() returns 0.
    if (m_award) m_award->m_weight = award->attrDouble("weight");
    m_gameId = award->attrInt("game_id");
    m_count = award->attrInt("count");
    m_lastOwnFrom(award->attr("last").value_or(""));
}

double ZQMUserAwardStatElement::weight() const {
    return m_award ? m_award->m_weight : 0;
}

std::shared_ptr<ZQMUserAwardStat> ZQMUserAwardStat::zqAward(const std::shared_ptr<ZQMUser>& userTo,
                                                            std::int32_t gameId) {
    // Until a new group is stored with userAwardAdd(), another call creates a second one.
    if (auto known = userTo->userAwardFind(gameId)) return known;
    auto group = std::make_shared<ZQMUserAwardStat>(gameId);
    group->m_userTo = userTo;
    group->m_gameId = gameId;
    return group;
}

void ZQMUserAwardStat::clear() {
    m_awards.clear();
    // The sum is cleared along with the list because awardAdd() feeds both.
    clearSum();
}

void ZQMUserAwardStat::awardAdd(const std::shared_ptr<ZQMUserAwardStatElement>& a) {
    m_awards.push_back(a);
    add(*a);
}

}  // namespace ZQ::Models
