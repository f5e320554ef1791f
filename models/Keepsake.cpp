/*
 * Handles the awards and gifts that users own: reading them from server data, judging whether they
 * are fresh, asking for their removal, and adding up counts for sorting. One class serves both
 * sorts, because Kind supplies the word for paths and attributes and the storage methods to call.
 * Changing either user renews the time stamp on which skipQuery() relies.
 */
#include "models/Keepsake.h"

#include "app/ZQApplication.h"
#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "core/ZQEvent.h"
#include "models/ZQMUser.h"
#include "models/ZQStorage.h"
#include "session/ZQSession.h"

namespace ZQ::Models {

bool Keepsake::isYoung(std::int64_t life) const {
    return m_lastUpdate + life >= ZQCommon::now();
}

std::string OwnedKeepsake::eventInfoName() const {
    return fmt::format("/user/info/{}_info/{}", kind_.word, m_id());
}

bool OwnedKeepsake::skipQuery() const {
    // Fresh means less than about five minutes old, in milliseconds. Both users and the catalogue
    // entry must be known as well.
    return m_lastUpdate + 300'000 >= ZQCommon::now() && userTo_ && userFrom_ && entry();
}

void OwnedKeepsake::queryInfo() {
    (m_storage()->*kind_.queryInfo)(m_id());
}

void OwnedKeepsake::queryDelete() {
    const auto data = zqData("data");
    data->attrAdd(fmt::format("{}.id", kind_.word), m_id());
    // An unknown owner is sent as 0.
    data->attrAdd(fmt::format("{}.user", kind_.word), userTo_ ? userTo_->m_id() : 0);
    ZQApplication::app()->session()->sendProxy(fmt::format("/user/{}/drop", kind_.word), data, this,
                                               &OwnedKeepsake::onDelete, true);
}

void OwnedKeepsake::onDelete(ZQEvent& e) {
    if (e.isOk()) {
        (m_storage()->*kind_.del)(m_id());
    } else if (userTo_) {
        // The item stays. Views that wait for the changed list are notified that it is as before.
        logErr(fmt::format("drop failed, error = {}", e.m_error));
        m_storage()->eventSend((userTo_.get()->*kind_.eventList)(), userTo_->shared_from_this());
    }
}

void OwnedKeepsake::m_userTo(const std::shared_ptr<ZQMUser>& user) {
    m_lastUpdate = ZQCommon::now();
    userTo_ = user;
}

void OwnedKeepsake::m_userFrom(const std::shared_ptr<ZQMUser>& user) {
    m_lastUpdate = ZQCommon::now();
    userFrom_ = user;
}

void OwnedKeepsake::m_ownFrom(std::string_view day) {
    // The days are compared as texts. The first day counts as owned, the last one no longer does.
    // A text that is no day makes the item unavailable but leaves the stored day as it was.
    const std::string today = ZQCommon::nowDateTime();
    m_avalable = readDay(ownFrom_, day) && ownFrom_ <= today && ownTill_ > today;
}

void OwnedKeepsake::m_ownTill(std::string_view day) {
    const std::string today = ZQCommon::nowDateTime();
    m_avalable = readDay(ownTill_, day) && ownFrom_ <= today && ownTill_ > today;
}

void OwnedKeepsake::read(const ZQDataPtr& data) {
    // Some attributes have two names. If both are there, the longer one counts.
    const auto number = [&](const std::string& name, const char* more) {
        return data->attrInt(data->isAttr(name + more) ? name + more : name);
    };
    // Setting the users also renews m_lastUpdate, so an item that was just read counts as fresh.
    m_userTo(m_storage()->user(data->attrInt(data->isAttr("user_id_to") ? "user_id_to" : "user_to")));
    m_userFrom(m_storage()->user(data->attrInt(data->isAttr("user_id_from") ? "user_id_from" : "user_from")));
    m_actionId = number("action", "_id");
    // Both calls work out anew whether the item is owned today. If one of the days is missing, the last call decides,
    // so that an item without "own_from" can still count.
    m_ownFrom(data->attr("own_from").value_or(""));
    m_ownTill(data->attr("own_till").value_or(""));
    m_price = data->attrInt("price");
    m_info = ZQCommon::urlDecode(data->attr("info").value_or(""));
    entry(number(kind_.word, "_id"));
}

std::int32_t KeepsakeCount::Compare(const KeepsakeCount& a, const KeepsakeCount& b) {
    // Tuples compare from left to right, so the count matters only at equal weight, and the day
    // only if both are equal. The greater one gives -1 and goes first.
    const auto values = [](const KeepsakeCount& c) { return std::tuple(c.weight(), c.m_count, c.m_lastOwnFrom()); };
    return values(a) > values(b) ? -1 : values(a) < values(b) ? 1 : 0;
}

void KeepsakeGroup::clearSum() {
    m_count = 0;
    m_weight = 0;
    // No valid day is earlier, so the first one added replaces it.
    lastOwnFrom_ = firstDay;
}

// Adding 2 items of weight 5 and 3 of weight 4 gives a count of 5 and a weight of 5. Call
// clearSum() before adding up anew, or the old sums stay in.
void KeepsakeGroup::add(const KeepsakeCount& element) {
    m_count += element.m_count;
    m_weight = std::max(m_weight, element.weight());
    lastOwnFrom_ = std::max(lastOwnFrom_, element.m_lastOwnFrom());
}

}  // namespace ZQ::Models
