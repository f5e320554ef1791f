/*
 * Decides which tables pass a room's filters and names the filters' buttons. The chosen value is
 * the entry of m_content at m_currentStateOfTheContent; at index 0 isSatisfy() passes a table
 * without asking the subclass's fits(). getName() stores the text from name() in m_name, where
 * nameOf() finds it when a value has no name. The last filter also has three lists of bets to
 * switch between, and its index must be converted before the list is replaced.
 */
#include "models/ZQPMFilter.h"

#include "core/ZQCommon.h"
#include "models/ZQMTable.h"

namespace ZQ::Models {

namespace {

// Returns -1 for a missing value, because 0 is a real index, the one for all tables.
std::int32_t indexOf(const std::vector<engine::Value>& content, std::int64_t value) {
    const auto found = std::find(content.begin(), content.end(), engine::Value(value));
    return found == content.end() ? -1 : static_cast<std::int32_t>(found - content.begin());
}

}  // namespace

// The leading 0 reserves index 0 for all tables: {2, 4} becomes {0, 2, 4}, and state 1 chooses 2.
ZQPMFilter::ZQPMFilter(const std::vector<std::int32_t>& content) : m_content{0} {
    m_content.insert(m_content.end(), content.begin(), content.end());
}

ZQPMFilter::ZQPMFilter(const std::vector<std::string>& content) : m_content{0} {
    m_content.insert(m_content.end(), content.begin(), content.end());
}

std::string ZQPMFilter::getName() {
    return m_name = name();
}

bool ZQPMFilter::isSatisfy(const ZQMTable& table) const {
    return m_currentStateOfTheContent == 0 || fits(table);
}

std::string ZQPMFilter::nameOf(std::initializer_list<const char*> keys) const {
    // The cast turns a negative value into a huge one, so the single size check below catches
    // values on both sides of the list.
    const auto state = static_cast<std::size_t>(isFilter() ? value() : 0);
    return state < keys.size() ? localizable(keys.begin()[state]) : m_name;
}

bool ZQPMFilter::isCustom(const ZQMTable& table, std::size_t index, const std::string& value) {
    // The size is checked first, since a table can have fewer options than the filter asks for.
    return index < table.m_customs2.size() && table.m_customs2[index] == value;
}

std::string ZQPMFilterPlaces::name() const {
    return localizable(isFilter() ? fmt::format("filters.FilterPlaces{}", value()) : "filters.FilterPlacesAll");
}
bool ZQPMFilterPlaces::fits(const ZQMTable& table) const {
    return static_cast<std::int32_t>(table.m_places.size()) == value();
}

std::string ZQPMFilterSuitable::name() const {
    return localizable(isFilter() ? "filters.FilterSuitableSuitable" : "filters.FilterSuitableAll");
}
bool ZQPMFilterSuitable::fits(const ZQMTable& table) const {
    return table.m_placeFree > 0;
}

std::string ZQPMFilterRangeBets::name() const {
    return isFilter() ? current().as<std::string>("") : localizable("filters.FilterBetsAll");
}
bool ZQPMFilterRangeBets::fits(const ZQMTable& table) const {
    const auto range = current().as<std::string>("");
    const auto bounds = ZQCommon::stringToArray(range, "-");
    // Texts are in chips and m_bet in hundredths of them. The 64-bit factor keeps large bets from
    // overflowing.
    const auto chips = [](std::string_view text) { return ZQCommon::stringToInt(text) * std::int64_t{100}; };
    // The upper bound is excluded, so that neighbouring ranges don't share a bet: "0-200" passes 0
    // to 19999, and 20000 belongs to the next.
    if (bounds.size() == 2) return table.m_bet >= chips(bounds[0]) && table.m_bet < chips(bounds[1]);
    // An open range has no upper bound: "5000+" is cut to "5000" and passes bets from 500000.
    // Without a "+" the whole text is used.
    return table.m_bet >= chips(range.substr(0, range.find('+')));
}

std::string ZQPMFilterNardidMars::name() const {
    return nameOf({"filters.FilterNardidMarsAll", "filters.FilterNardidWithMars", "filters.FilterNardidWithoutMars"});
}
bool ZQPMFilterNardidMars::fits(const ZQMTable& table) const {
    // Value 1 asks for "M", any other chosen value for "-".
    return table.m_expandCustom == (value() == 1 ? "M" : "-");
}

std::string ZQPMFilterNardikMaxScore::name() const {
    return isFilter() ? localizable("filters.FilterNardikMaxScore") + std::to_string(value())
                      : localizable("filters.FilterNardikMaxScoreAll");
}
bool ZQPMFilterNardikMaxScore::fits(const ZQMTable& table) const {
    return isCustom(table, 0, std::to_string(value()));
}

std::string ZQPMFilterPrefGameType::name() const {
    return nameOf({"filters.FilterPrefGameTypeAll", "filters.FilterPrefGameTypeSochi",
                   "filters.FilterPrefGameTypePiter", "filters.FilterPrefGameTypeRostov"});
}
bool ZQPMFilterPrefGameType::fits(const ZQMTable& table) const {
    return isCustom(table, 0, std::to_string(value()));
}

std::string ZQPMFilterThousandGameType::name() const {
    return nameOf({"filters.FilterThousandGameTypeAll", "filters.FilterThousandGameTypeShtraf",
                   "filters.FilterThousandGameTypeZolotoy"});
}
/// Each game type has a custom field of its own.
bool ZQPMFilterThousandGameType::fits(const ZQMTable& table) const {
    // Value 1 looks at option 0, any other value at option 1; the option found there must be "1".
    return isCustom(table, value() == 1 ? 0 : 1, "1");
}

std::string ZQPMFilterShashkiTimes::name() const {
    return isFilter() ? ZQCommon::timeFormatted(value(), true) : localizable("filters.FilterShashkiTimesAll");
}
bool ZQPMFilterShashkiTimes::fits(const ZQMTable& table) const {
    return table.m_gameTime == value();
}

std::string ZQPMFilterUgolkiGameType::name() const {
    // The names follow the values and not the sizes: value 2 has the key ending in 12, value 3 the
    // one ending in 10.
    return nameOf({"filters.FilterUgolkiLayoutTypeAll", "filters.FilterUgolkiLayoutType9",
                   "filters.FilterUgolkiLayoutType12", "filters.FilterUgolkiLayoutType10"});
}
bool ZQPMFilterUgolkiGameType::fits(const ZQMTable& table) const {
    return isCustom(table, 0, std::to_string(value()));
}

std::string ZQPMFilterBets::name() const {
    // Only the text is divided by 100; fits() compares the full value, so 500 is shown as 5 but
    // matches a bet of 500.
    return isFilter() ? localizable("filters.FilterBets") + ZQCommon::moneyFormatted(value() / 100)
                      : localizable("filters.FilterBetsAll");
}
bool ZQPMFilterBets::fits(const ZQMTable& table) const {
    return table.m_bet == value();
}

// The base class has already put the 0 in front when m_content is copied. Bets {100, 200} give {0,
// 100, 200} without mars, {0, 200, 400} with it and {0, 100, 200, 400} for all, where the second
// 200 is left out.
ZQPMFilterNardidBets::ZQPMFilterNardidBets(const std::vector<std::int32_t>& content)
    : ZQPMFilterBets(content), m_contentWithoutMars(m_content), m_contentWithMars{0}, m_contentAll{0} {
    for (const std::int64_t bet : content) {
        m_contentWithMars.emplace_back(bet * 2);
        for (const std::int64_t each : {bet, bet * 2})
            if (indexOf(m_contentAll, each) < 0) m_contentAll.emplace_back(each);
    }
}

void ZQPMFilterNardidBets::changeBetContent(std::int32_t state) {
    // Only the list is replaced and the index stays, which is why the index has to be converted
    // beforehand. Another state than 0 to 2 changes nothing.
    if (state == 0) m_content = m_contentAll;
    if (state == 1) m_content = m_contentWithMars;
    if (state == 2) m_content = m_contentWithoutMars;
}

void ZQPMFilterNardidBets::changeBetStateWhenMoveFromPreviousStateToCurrentState(std::int32_t pstate,
                                                                                 std::int32_t cstate) {
    const auto isMars = [](std::int32_t state) { return state == 1 || state == 2; };
    // Both lists have a bet and its double at the same index, so the index can stay: 2 means 200
    // without mars and 400 with it.
    if (isMars(pstate) && isMars(cstate)) return;
    // Read from the list of the previous state, which must still be in m_content.
    const std::int64_t bet = value();
    std::int32_t state = 0;
    if (cstate == 0) state = indexOf(m_contentAll, bet);
    // The same bet is preferred, and only if it is missing the doubled or halved one is tried.
    // With the bets 100 and 200, going from all to with mars turns 100 into 200 at index 1; going
    // to without mars turns 400 into 200 at index 2.
    if (cstate == 1 && (state = indexOf(m_contentWithMars, bet)) < 0) state = indexOf(m_contentWithMars, bet * 2);
    if (cstate == 2 && (state = indexOf(m_contentWithoutMars, bet)) < 0) state = indexOf(m_contentWithoutMars, bet / 2);
    // A bet found in neither form gives -1, which becomes 0, all tables, because current() needs a
    // valid index.
    m_currentStateOfTheContent = std::max(state, 0);
}

}  // namespace ZQ::Models
