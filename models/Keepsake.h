#pragma once
#include <vector>

#include "core/Names.h"
#include "engine/WeakRef.h"
#include "models/Day.h"
#include "models/Stored.h"

namespace ZQ::Models {

// The common part of awards and gifts.

/// An award or gift of the catalogue.
class Keepsake : public Stored {
public:
    std::string m_name, m_desc;
    /// The address of its image.
    std::string m_icon;
    /// Items that users own are sorted by this; see KeepsakeCount::Compare().
    double m_weight = 0;
    std::int64_t m_lastUpdate = -1;

protected:
    using Stored::Stored;
    bool isYoung(std::int64_t life) const;
};

/// An award or gift that a user owns for a time. Its id is the server's id of this ownership, not that of the item.
class OwnedKeepsake : public Stored, public std::enable_shared_from_this<OwnedKeepsake> {
public:
    /// The differences between awards and gifts.
    struct Kind {
        /// The item's name in request paths and data trees.
        const char* word;
        std::string (ZQMUser::*eventList)() const;
        void (ZQStorage::*queryInfo)(std::int32_t id);
        void (ZQStorage::*del)(std::int32_t id);
    };

    /// The event that is sent when the details have arrived.
    std::string eventInfoName() const;
    /// Whether the details are known and fresh, so that no request is needed.
    bool skipQuery() const;
    bool isInfoSet() const { return skipQuery(); }
    bool isInfoValid() const { return skipQuery(); }
    void queryInfo();
    /// Asks the server to take it away from its owner.
    void queryDelete();

    const engine::WeakRef<ZQMUser>& m_userTo() const { return userTo_; }
    void m_userTo(const std::shared_ptr<ZQMUser>& user);
    const engine::WeakRef<ZQMUser>& m_userFrom() const { return userFrom_; }
    void m_userFrom(const std::shared_ptr<ZQMUser>& user);
    // "yyyy-MM-dd"
    const std::string& m_ownFrom() const { return ownFrom_; }
    void m_ownFrom(std::string_view day);
    const std::string& m_ownTill() const { return ownTill_; }
    void m_ownTill(std::string_view day);

    /// The catalogue's entry; null before it is known.
    virtual const Keepsake* entry() const = 0;

    /// Whether the user owned it on the day when its dates were last set.
    bool m_avalable = false;
    std::int32_t m_actionId = 0, m_price = 0;
    /// The giver's note.
    std::string m_info;
    std::int64_t m_lastUpdate = 0;

protected:
    OwnedKeepsake(std::int32_t id, const Kind& kind) : Stored(id), kind_(kind) {}
    virtual void entry(std::int32_t id) = 0;
    void read(const ZQDataPtr& data);

private:
    void onDelete(ZQEvent& e);

    const Kind& kind_;
    engine::WeakRef<ZQMUser> userTo_, userFrom_;
    std::string ownFrom_ = firstDay, ownTill_ = firstDay;
};

/// How many of something a user owns, and since when they have had the latest one.
class KeepsakeCount : public Stored {
public:
    /// Negative if `a` goes before `b`. The higher weight comes first, then the higher count, then the later day.
    static std::int32_t Compare(const KeepsakeCount& a, const KeepsakeCount& b);
    virtual double weight() const = 0;

    const std::string& m_lastOwnFrom() const { return lastOwnFrom_; }
    void m_lastOwnFrom(std::string_view day) { readDay(lastOwnFrom_, day); }

    std::int32_t m_count = 0;

protected:
    using Stored::Stored;
    std::string lastOwnFrom_ = firstDay;
};

/// Sorts by Compare(). Equal ones keep their order.
template <class Count>
void arrange(std::vector<std::shared_ptr<Count>>& list) {
    std::stable_sort(list.begin(), list.end(), [](const auto& a, const auto& b) { return Count::Compare(*a, *b) < 0; });
}

/// Several counts together: their sum, the highest weight and the latest day.
class KeepsakeGroup : public KeepsakeCount {
public:
    double weight() const override { return m_weight; }

    double m_weight = 0;

protected:
    using KeepsakeCount::KeepsakeCount;
    void clearSum();
    void add(const KeepsakeCount& element);
};

}  // namespace ZQ::Models
