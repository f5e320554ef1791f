/*
 * Maintains the awards, gifts and photos that a user owns, and the groups that count awards and
 * gifts. Lists arrive either whole, through setAwards(), setGifts() and the list setters, or one
 * thing at a time through the add methods; both ways end by bringing the matching count up to
 * date. Awards and gifts sit in optionals, which stay empty until something is received, while
 * photos use a plain vector. The groups are separate from these lists: they are found or created
 * by id, emptied by the clean methods and returned sorted by awardStats() and giftStats().
 */
#include "models/ZQMUser.h"
#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "models/Records.h"
#include "models/ZQMUserAward.h"
#include "models/ZQMUserGift.h"
#include "models/ZQMUserPhoto.h"

namespace ZQ::Models {
namespace {

template <class List, class Thing>
bool contains(const List& list, const Thing& thing) {
    // For shared pointers this compares identity, not ids: two objects with the same id count as
    // different things.
    return std::find(list.begin(), list.end(), thing) != list.end();
}

/// Inserts a thing, unless the list has it. Returns whether it was inserted.
template <class Thing>
bool insert(std::vector<std::shared_ptr<Thing>>& list, const std::shared_ptr<Thing>& thing, std::int32_t at) {
    if (contains(list, thing)) return false;
    // The position is clamped to the list, so -5 inserts at the front and the largest int32
    // appends. The clamp is done in ptrdiff_t, the type of the iterator offset.
    list.insert(list.begin() + std::clamp<std::ptrdiff_t>(at, 0, std::ssize(list)), thing);
    return true;
}

/// Returns a whole list that replaces things received one by one. Those that it lacks are kept in front.
template <class Thing>
std::vector<std::shared_ptr<Thing>> merged(std::vector<std::shared_ptr<Thing>> list,
                                           const std::optional<std::vector<std::shared_ptr<Thing>>>& before) {
    // Ids are compared here, so a thing present in both lists appears once, as the object from the
    // new list. With 5 and 7 received before and a list of 5 and 6, only 7 is added.
    for (const auto& old : before.value_or(std::vector<std::shared_ptr<Thing>>()))
        if (!recordOf(list, old->m_id())) list.insert(list.begin(), old);
    return list;
}

template <class Thing>
std::string ids(const std::optional<std::vector<std::shared_ptr<Thing>>>& list) {
    std::vector<std::int32_t> numbers;
    // A list that was never received gives the same text as an empty one.
    if (list)
        for (const auto& thing : *list) numbers.push_back(thing->m_id());
    return ZQCommon::listIntToString(numbers, ",");
}

template <class Thing>
std::vector<std::shared_ptr<Thing>> readAll(const ZQDataPtr& data, std::shared_ptr<Thing> (*read)(const ZQDataPtr&)) {
    std::vector<std::shared_ptr<Thing>> list;
    // Null data gives an empty list. The conditional yields a temporary copy of the nodes, which
    // the range-for keeps alive for the whole loop.
    for (const auto& node : data ? data->m_nodes : std::vector<ZQDataPtr>()) list.push_back(read(node));
    return list;
}

template <class Group>
std::vector<std::shared_ptr<Group>> arranged(std::vector<std::shared_ptr<Group>> groups,
                                             void (Group::*arrangeInside)()) {
    // The vector is a copy, so empty groups vanish from the result but stay with the user. The
    // groups are shared, though, so the next step reorders the contents of the user's own objects.
    std::erase_if(groups, [](const auto& group) { return group->m_count == 0; });
    // shared_ptr has no ->* operator, hence the raw pointer from get().
    for (const auto& group : groups) (group.get()->*arrangeInside)();
    arrange(groups);
    return groups;
}

}  // namespace

void ZQMUser::m_awardList(Awards list) {
    // Awards added singly before the first whole list would be lost when it is written, so they
    // are merged in while awardList_ still holds them. Later lists replace the old one outright.
    if (isFirst(dataAwardList)) list = merged(std::move(list), awardList_);
    write(dataAwardList, awardList_, std::move(list));
    m_awardCount(static_cast<std::int32_t>(awardList_->size()));
}

void ZQMUser::m_giftList(Gifts list) {
    if (isFirst(dataGiftList)) list = merged(std::move(list), giftList_);
    write(dataGiftList, giftList_, std::move(list));
    m_giftCount(static_cast<std::int32_t>(giftList_->size()));
}

void ZQMUser::awardAdd(const std::shared_ptr<ZQMUserAward>& award, std::int32_t i, bool list) {
    // The owner is set even if the award turns out to be listed already; in that case the count
    // stays as it is and no event is sent.
    award->m_userTo(shared_from_this());
    if (!awardList_) awardList_.emplace();
    if (!insert(*awardList_, award, i)) return;
    // The count is updated before the event, so handlers of the event see the new number. With
    // `list` set, the count still changes but the event is left out.
    m_awardCount(static_cast<std::int32_t>(awardList_->size()));
    if (!list) announce(eventAwardList());
}

void ZQMUser::awardAdd(const std::shared_ptr<ZQMUserAward>& award, bool list) {
    // insert() clamps this maximum to the list's size, which means the end of the list.
    awardAdd(award, std::numeric_limits<std::int32_t>::max(), list);
}

void ZQMUser::giftAdd(const std::shared_ptr<ZQMUserGift>& g, std::int32_t at, bool list) {
    g->m_userTo(shared_from_this());
    if (!giftList_) giftList_.emplace();
    if (!insert(*giftList_, g, at)) return;
    m_giftCount(static_cast<std::int32_t>(giftList_->size()));
    if (!list) announce(eventGiftList());
}

void ZQMUser::awardDel(const std::shared_ptr<ZQMUserAward>& award) {
    // std::erase() returns how many entries it removed, so the count is touched only if the award
    // was listed. No event is announced here.
    if (awardList_ && std::erase(*awardList_, award)) m_awardCount(static_cast<std::int32_t>(awardList_->size()));
}

void ZQMUser::giftDel(const std::shared_ptr<ZQMUserGift>& g) {
    if (giftList_ && std::erase(*giftList_, g)) m_giftCount(static_cast<std::int32_t>(giftList_->size()));
}

std::string ZQMUser::awards() const {
    return ids(awardList_);
}
std::string ZQMUser::gifts() const {
    return ids(giftList_);
}
void ZQMUser::setAwards(const ZQDataPtr& asn) {
    // awardFromData() names no owner when it looks up a record, so reading doesn't go through
    // awardAdd(); the finished list is set in one step.
    m_awardList(readAll(asn, &ZQMUserAward::awardFromData));
}
void ZQMUser::setGifts(const ZQDataPtr& gsn) {
    m_giftList(readAll(gsn, &ZQMUserGift::giftFromData));
}

std::shared_ptr<ZQMUserAwardStat> ZQMUser::userAwardFind(std::int32_t id) const {
    return recordOf(awardStat_, id);
}
std::shared_ptr<ZQMUserGiftStat> ZQMUser::userGiftFind(std::int32_t id) const {
    return recordOf(giftStat_, id);
}

std::shared_ptr<ZQMUserAwardStat> ZQMUser::userAwardAdd(const std::shared_ptr<ZQMUserAwardStat>& a) {
    return addRecord(awardStat_, a);
}
std::shared_ptr<ZQMUserGiftStat> ZQMUser::userGiftAdd(const std::shared_ptr<ZQMUserGiftStat>& a) {
    return addRecord(giftStat_, a);
}

std::shared_ptr<ZQMUserAwardStat> ZQMUser::userAward(std::int32_t id) {
    // Finds or creates: zqAward() returns the group the user has or a new unstored one, and
    // userAwardAdd() stores it. Id 0 is accepted here, while userGift() starts at 1.
    // shared_from_this() needs the user to be owned by a shared_ptr.
    return id < 0 ? nullptr : userAwardAdd(ZQMUserAwardStat::zqAward(shared_from_this(), id));
}
std::shared_ptr<ZQMUserGiftStat> ZQMUser::userGift(std::int32_t id) {
    return id < 1 ? nullptr : userGiftAdd(ZQMUserGiftStat::zqGift(shared_from_this(), id));
}

void ZQMUser::awardsClean() {
    // The groups are emptied but stay listed, so userAwardFind() keeps returning the same objects.
    for (const auto& group : awardStat_) group->clear();
}
void ZQMUser::giftsClean() {
    for (const auto& group : giftStat_) group->clear();
}

ZQMUser::AwardStats ZQMUser::awardStats() const {
    return arranged(awardStat_, &ZQMUserAwardStat::awardsAdded);
}
ZQMUser::GiftStats ZQMUser::giftStats() const {
    return arranged(giftStat_, &ZQMUserGiftStat::giftsAdded);
}

void ZQMUser::m_photoList(Photos list) {
    write(dataPhotoList, photoList_, std::move(list));
    m_photoCount(static_cast<std::int32_t>(photoList_.size()));
}

// The type of the second argument picks the overload: photoAdd(p, 0) inserts at the front,
// photoAdd(p, false) appends. This one doesn't stamp dataPhotoList.
std::shared_ptr<ZQMUserPhoto> ZQMUser::photoAdd(const std::shared_ptr<ZQMUserPhoto>& photo, bool list) {
    photo->m_user(shared_from_this());
    if (!insert(photoList_, photo, std::numeric_limits<std::int32_t>::max())) return photo;
    m_photoCount(static_cast<std::int32_t>(photoList_.size()));
    if (!list) announce(eventAlbumName());
    return photo;
}

std::shared_ptr<ZQMUserPhoto> ZQMUser::photoAdd(const std::shared_ptr<ZQMUserPhoto>& photo, std::int32_t i) {
    photo->m_user(shared_from_this());
    if (!insert(photoList_, photo, i)) return photo;
    albumChanged();
    return photo;
}

std::shared_ptr<ZQMUserPhoto> ZQMUser::photoDel(const std::shared_ptr<ZQMUserPhoto>& photo) {
    const auto found = std::find(photoList_.begin(), photoList_.end(), photo);
    if (found != photoList_.end()) photoDel(static_cast<std::int32_t>(found - photoList_.begin()));
    return photo;
}

std::shared_ptr<ZQMUserPhoto> ZQMUser::photoDel(std::int32_t i) {
    if (i < 0 || i >= std::ssize(photoList_)) return nullptr;
    // This copy keeps the photo alive after erase() drops the list's pointer, so it can be
    // returned.
    const auto photo = photoList_[i];
    photoList_.erase(photoList_.begin() + i);
    albumChanged();
    return photo;
}

void ZQMUser::albumChanged() {
    // The count and the stamp come first so that event handlers find both already updated.
    m_photoCount(static_cast<std::int32_t>(photoList_.size()));
    stamp(dataPhotoList);
    announce(eventAlbumName());
}

}  // namespace ZQ::Models
