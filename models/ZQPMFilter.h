#pragma once
#include <vector>

#include "core/Names.h"
#include "core/ZQObject.h"
#include "engine/Value.h"

namespace ZQ::Models {

/// A button that narrows a room's list of tables: each press goes on to the next value, and state 0 lets all pass.
class ZQPMFilter : public ZQObject {
public:
    ZQPMFilter() : ZQPMFilter(std::vector<std::int32_t>{1}) {}
    explicit ZQPMFilter(const std::vector<std::int32_t>& content);
    explicit ZQPMFilter(const std::vector<std::string>& content);

    virtual std::string getName();
    virtual bool isSatisfy(const ZQMTable& table) const;
    virtual bool isFilter() const { return m_currentStateOfTheContent > 0; }

    std::string m_name;
    /// Whole numbers or texts; the first stands for all tables.
    std::vector<engine::Value> m_content;
    std::int32_t m_currentStateOfTheContent = 0;

protected:
    /// name() returns the button's text, fits() whether a table passes. fits() is called only while a value is chosen;
    /// name() also while all tables pass.
    virtual std::string name() const { return m_name; }
    virtual bool fits(const ZQMTable&) const { return true; }

    const engine::Value& current() const { return m_content.at(m_currentStateOfTheContent); }
    std::int32_t value() const { return static_cast<std::int32_t>(current().as<std::int64_t>(0)); }
    /// The names for the values 0, 1, 2… A value without one keeps the previous name.
    std::string nameOf(std::initializer_list<const char*> keys) const;
    /// Whether the table's own option at `index` has this value.
    static bool isCustom(const ZQMTable& table, std::size_t index, const std::string& value);
};

class ZQPMFilterPlaces : public ZQPMFilter {
public:
    using ZQPMFilter::ZQPMFilter;

protected:
    std::string name() const override;
    bool fits(const ZQMTable& table) const override;
};

/// Tables with a free seat.
class ZQPMFilterSuitable : public ZQPMFilter {
public:
    using ZQPMFilter::ZQPMFilter;

protected:
    std::string name() const override;
    bool fits(const ZQMTable& table) const override;
};

/// Ranges of bets in chips, as texts like "0-200" and "5000+".
class ZQPMFilterRangeBets : public ZQPMFilter {
public:
    explicit ZQPMFilterRangeBets(const std::vector<std::string>& content) : ZQPMFilter(content) {}

protected:
    std::string name() const override;
    bool fits(const ZQMTable& table) const override;
};

class ZQPMFilterNardidMars : public ZQPMFilter {
public:
    using ZQPMFilter::ZQPMFilter;

protected:
    std::string name() const override;
    bool fits(const ZQMTable& table) const override;
};

class ZQPMFilterNardikMaxScore : public ZQPMFilter {
public:
    using ZQPMFilter::ZQPMFilter;

protected:
    std::string name() const override;
    bool fits(const ZQMTable& table) const override;
};

class ZQPMFilterPrefGameType : public ZQPMFilter {
public:
    using ZQPMFilter::ZQPMFilter;

protected:
    std::string name() const override;
    bool fits(const ZQMTable& table) const override;
};

class ZQPMFilterThousandGameType : public ZQPMFilter {
public:
    using ZQPMFilter::ZQPMFilter;

protected:
    std::string name() const override;
    bool fits(const ZQMTable& table) const override;
};

class ZQPMFilterShashkiTimes : public ZQPMFilter {
public:
    using ZQPMFilter::ZQPMFilter;

protected:
    std::string name() const override;
    bool fits(const ZQMTable& table) const override;
};

class ZQPMFilterUgolkiGameType : public ZQPMFilter {
public:
    using ZQPMFilter::ZQPMFilter;

protected:
    std::string name() const override;
    bool fits(const ZQMTable& table) const override;
};

class ZQPMFilterBets : public ZQPMFilter {
public:
    using ZQPMFilter::ZQPMFilter;

protected:
    std::string name() const override;
    bool fits(const ZQMTable& table) const override;
};

/// For a game whose bets are doubled by the mars rule: which bets can be chosen depends on the state of the mars
/// filter.
class ZQPMFilterNardidBets : public ZQPMFilterBets {
public:
    ZQPMFilterNardidBets() : ZQPMFilterNardidBets(std::vector<std::int32_t>{1}) {}
    explicit ZQPMFilterNardidBets(const std::vector<std::int32_t>& content);

    /// Sets the bets for a state of the mars filter: 1 with mars, 2 without, 0 all.
    void changeBetContent(std::int32_t state);
    /// Keeps the chosen bet, or chooses the doubled or halved one that stands for it in the other list. Call it before
    /// changeBetContent().
    void changeBetStateWhenMoveFromPreviousStateToCurrentState(std::int32_t pstate, std::int32_t cstate);

    std::vector<engine::Value> m_contentWithoutMars, m_contentWithMars, m_contentAll;
};

}  // namespace ZQ::Models

using ZQ::Models::ZQPMFilter;
using ZQ::Models::ZQPMFilterBets;
using ZQ::Models::ZQPMFilterNardidBets;
using ZQ::Models::ZQPMFilterNardidMars;
using ZQ::Models::ZQPMFilterNardikMaxScore;
using ZQ::Models::ZQPMFilterPlaces;
using ZQ::Models::ZQPMFilterPrefGameType;
using ZQ::Models::ZQPMFilterRangeBets;
using ZQ::Models::ZQPMFilterShashkiTimes;
using ZQ::Models::ZQPMFilterSuitable;
using ZQ::Models::ZQPMFilterThousandGameType;
using ZQ::Models::ZQPMFilterUgolkiGameType;
