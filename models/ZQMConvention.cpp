/*
 * Turns the options of a table into captioned rows for players. Options come from the attributes
 * of an element (m_xml) or from text (fromString); both replace what m_data had. toDictionary
 * picks a builder by the table's handle, and the builders pass lists of Row to add, which takes
 * each value from the table or from m_data and words it through Wording. Rows are made in the
 * order of these calls and lists, and a caption that comes up again overwrites its value.
 */
#include "models/ZQMConvention.h"

#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "models/Wording.h"
#include "models/ZQMTable.h"
#include "models/ZQMUser.h"

namespace ZQ::Models {

namespace {

/// Values that belong to the table itself, not to its options.
enum Fact { None, Bet, Places, TurnTime, GameTime };

// The bet is divided by 100 without its fraction: 2550 is shown as 25. None has no text.
std::string fact(const ZQMTable& table, Fact fact) {
    switch (fact) {
        case Bet: return ZQCommon::moneyFormatted(table.m_bet / 100);
        case Places: return std::to_string(table.m_places.size());
        case TurnTime: return ZQCommon::timeFormatted(table.m_turnTime, false);
        case GameTime: return ZQCommon::timeFormatted(table.m_gameTime, false);
        default: return {};
    }
}

// The option is first read as a flag, so whatever counts as true becomes "1" and gets `yes`.
constexpr Wording either(std::string_view yes, std::string_view no) {
    return {Wording::Flag, {{"1", yes}}, no};
}
/// Compares the option's text, not its value as a number.
constexpr Wording exactly(std::string_view value, std::string_view yes, std::string_view no) {
    return {Wording::Text, {{value, yes}}, no};
}
// Compares after conversion, so different spellings of one number fit alike; exactly would tell
// them apart.
constexpr Wording number(std::string_view value, std::string_view yes, std::string_view no) {
    return {Wording::Number, {{value, yes}}, no};
}
// Read as text, so only these exact spellings select a key. Roulette and blackjack share it, and
// the leading dots let each use its own section.
constexpr Wording speed{
    Wording::Text,
    {{"30", ".game_speed_1"}, {"60", ".game_speed_2"}, {"90", ".game_speed_3"}, {"120", ".game_speed_4"}},
    "30"};

}  // namespace

/// A caption and the source of its value. If the table lacks the option, the row shows `absent`; with `noRow` the row
/// is left out.
struct ZQMConvention::Row {
    // In the builders' lists the second item selects the constructor: a Fact reads the table, a
    // string names an option. Label, option and wording are views, so their texts must outlive the
    // row, as literals do.
    Row(std::string_view label, Fact fact) : label(label), fact(fact) {}
    Row(std::string_view label, std::string_view option, const Wording& wording, const char* absent = "")
        : label(label), option(option), wording(wording), absent(absent) {}
    // Null differs from the default "": null leaves the row out, while "" keeps the caption with a
    // blank value.
    static constexpr const char* noRow = nullptr;

    std::string_view label;
    Fact fact = None;
    std::string_view option;
    Wording wording;
    const char* absent = "";
};

ZQMConvention::ZQMConvention(ZQMTable* table) : m_table(table) {}

ZQMConvention::ZQMConvention(const ZQDataPtr& convention) {
    m_xml(convention);
}

// Clears first, so no option of an earlier element survives. A null element just leaves the
// convention empty.
void ZQMConvention::m_xml(const ZQDataPtr& convention) {
    m_data.clear();
    xml_ = convention;
    if (!xml_) return;
    for (const auto& option : xml_->m_attrs) m_data[option.key] = option.value;
}

// "deck=2:priority=1" gives two options. An item without a value is dropped, and if a name
// repeats, the last one counts.
void ZQMConvention::fromString(std::string_view convention) {
    m_data.clear();
    for (const auto& item : ZQCommon::stringToArray(convention, ":"))
        if (const auto pieces = ZQCommon::stringToArray(item, "="); pieces.size() > 1) m_data[pieces[0]] = pieces[1];
}

// Goes through m_xml so that the element and the options read from it are dropped together.
void ZQMConvention::clean() {
    m_xml(nullptr);
}

// Always writes `value`, with "" for a missing option. Only the result tells a missing option from
// one that is empty.
bool ZQMConvention::dataStr(std::string_view name, std::string& value) const {
    const std::string* found = m_data.find(name);
    value = found ? *found : "";
    return found;
}

// For a missing option `value` is whatever the empty text converts to, so callers who care must
// check the result.
bool ZQMConvention::dataBool(std::string_view name, bool& value) const {
    std::string text;
    const bool found = dataStr(name, text);
    value = ZQCommon::stringToBool(text);
    return found;
}

// As in dataBool, `value` is written even if the option is missing; prefFilter relies on the
// result to tell that from a real 0.
bool ZQMConvention::dataInt(std::string_view name, std::int32_t& value) const {
    std::string text;
    const bool found = dataStr(name, text);
    value = ZQCommon::stringToInt(text);
    return found;
}

// No result at all without a table. With one, the status row comes first, and a game that isn't
// listed gets just that row.
std::optional<ZQMConvention::Rows> ZQMConvention::toDictionary(std::string_view) const {
    using Builder = void (ZQMConvention::*)(Rows&) const;
    // Handles are compared as a whole, so each variant of a game needs its own line, even if it
    // shares a builder.
    static constexpr std::pair<std::string_view, Builder> families[] = {
        {"bkozel2", &ZQMConvention::buraFilter},
        {"bura", &ZQMConvention::buraFilter},
        {"domino", &ZQMConvention::dominoFilter},
        {"domino_kozel", &ZQMConvention::dominoFilter},
        {"domino_osel", &ZQMConvention::dominoFilter},
        {"domino_classical", &ZQMConvention::dominoFilter},
        {"debertz", &ZQMConvention::debertzFilter},
        {"devatka", &ZQMConvention::devatkaFilter},
        {"durak2_teams", &ZQMConvention::durakFilter},
        {"durak2_teams_p", &ZQMConvention::durakFilter},
        {"durak2_podkidnoy", &ZQMConvention::durakFilter},
        {"durak2_perevodnoy", &ZQMConvention::durakFilter},
        {"durak2_dozavala", &ZQMConvention::durakFilter},
        {"durak2_teams_offline", &ZQMConvention::durakFilter},
        {"durak2_teams_p_offline", &ZQMConvention::durakFilter},
        {"durak2_offline", &ZQMConvention::durakFilter},
        {"durak2_perevodnoy_offline", &ZQMConvention::durakFilter},
        {"durak2_dozavala_offline", &ZQMConvention::durakFilter},
        {"joker", &ZQMConvention::jokerFilter},
        {"nardid", &ZQMConvention::nardidFilter},
        {"nardik", &ZQMConvention::nardikFilter},
        {"pokers_texas", &ZQMConvention::pokersFilter},
        {"preference", &ZQMConvention::prefFilter},
        {"roulette_europe", &ZQMConvention::rouletteFilter},
        {"blackjack_sixdeck", &ZQMConvention::blackjackFilter},
        {"thousand", &ZQMConvention::tysachaFilter},
        {"shahmati", &ZQMConvention::shahmatiFilter},
        {"shashki", &ZQMConvention::shashkiFilter},
        {"poddavki", &ZQMConvention::poddavkiFilter},
        {"ugolki", &ZQMConvention::ugolkiFilter},
        {"pool_8", &ZQMConvention::poolFilter},
        {"pool_9", &ZQMConvention::poolFilter},
        {"snooker", &ZQMConvention::snookerFilter},
    };
    if (!m_table) return {};
    Rows rows;
    rows[localizable("user.status.status")] = statusRow();
    for (const auto& [game, builder] : families)
        if (game == m_table->m_handle()) (this->*builder)(rows);
    return rows;
}

/// The table's tier, and the bonus that its tables give the logged-on player: "Club, +20%".
std::string ZQMConvention::statusRow() const {
    // With the status "5:0;3:10,5:20", the tier is "5", worded by "user.status.club". The second
    // field lists bonuses by player status, so a player of status 5 gets "+20%" after it.
    static constexpr Wording tiers{
        Wording::Text, {{"3", ".vip"}, {"5", ".club"}, {"9", ".gold"}, {"10", ".platinum"}}, ".ordinary"};
    const std::string& status = m_table->m_status;
    const std::string tier = status.substr(0, status.find(':'));
    std::string text = tiers.of(tier, "user.status");

    const auto me = ZQMUser::zqMe();
    // These are the four tiers named above, and the two lists must stay in step. A table outside
    // them shows a bonus only to players whose own status isn't ordinary.
    const bool privileged = tier == "3" || tier == "5" || tier == "9" || tier == "10";
    const auto fields = ZQCommon::stringToArray(status, ";");
    if ((!privileged && me->isStatusOrdinary()) || fields.size() < 2) return text;
    text += ", ";
    // The colon belongs to the prefix, so status 1 doesn't match the entry "10:20".
    const std::string mine = std::to_string(me->m_status()) + ":";
    for (const auto& bonus : ZQCommon::stringToArray(fields[1], ","))
        if (bonus.starts_with(mine)) text += "+" + bonus.substr(mine.size()) + "%";
    return text;
}

// Takes each value from the first source that applies: a fact of the table, the option, then the
// text for a missing option. `section` completes keys that begin with a dot, in captions and
// wordings alike.
void ZQMConvention::add(Rows& rows, std::string_view section, std::initializer_list<Row> list) const {
    for (const Row& row : list) {
        std::string value;
        // Without a table the row still appears, with a blank value.
        if (row.fact != None) {
            if (m_table) value = fact(*m_table, row.fact);
        } else if (dataStr(row.option, value) || row.option.empty()) {
            // An empty option name marks a row with fixed words: `value` is then "", and a wording
            // without cases gives its `other`. The lookup runs first because it also sets `value`.
            value = row.wording.of(value, section);
        } else if (row.absent) {
            // Shown as it stands. Unlike a wording, this text is never looked up as a key.
            value = row.absent;
        } else {
            continue;
        }
        // The caption is the key of the row, so two labels that are worded alike would share one
        // row.
        rows[Wording::say(row.label, section)] = value;
    }
}

// A maxscore of "501,3" shows "501", and "?" stands for a missing one. For facedown, numbers other
// than 1 and 2 give a blank value.
void ZQMConvention::buraFilter(Rows& rows) const {
    add(rows, "bura",
        {{".bura_full_info_bet", Bet},
         {".bura_full_info_places", Places},
         {".bura_full_info_turn_time", TurnTime},
         {".bura_full_info_game_time", GameTime},
         {".bura_full_info_maxscore", "maxscore", {Wording::First, {}, "="}, "?"},
         {".bura_full_info_facedown",
          "facedown",
          {Wording::Number, {{"2", ".bura_info_yes"}, {"1", ".bura_info_no"}}, ""}}});
}

// The number becomes part of the key: 101 looks up "domino.info.maxscore_101", so each possible
// score needs a text. Count turns negative numbers into 0, which has its own wording.
void ZQMConvention::dominoFilter(Rows& rows) const {
    add(rows, "domino.info",
        {{".full_info_dobor", "dobor", either(".table_list_cell_dobor_yes", ".table_list_cell_dobor_no")},
         {".full_info_maxscore", "max_score", {Wording::Count, {{"0", ".maxscore_none"}}, ".maxscore_="}}});
}

// A score of 0 or less is left blank. Other scores are shown as plain numbers, since "=" alone is
// not a key.
void ZQMConvention::debertzFilter(Rows& rows) const {
    constexpr Wording yes = either(".info_yes", ".info_no");
    add(rows, "debertz.info",
        {{".gredy", "gredy", yes},
         {".multi_hang", "multi_hang", yes},
         {".responsibility", "responsibility", yes},
         {".replace", "replace", yes},
         {".score", "score_party", {Wording::Count, {{"0", ""}}, "="}},
         {".kharkov", "kharkov", either(".kharkov_kharkov", ".kharkov_moscow")}});
}

// Borrows the captions of the "durak" section. The deck's label has no leading dot, so it is a
// complete key and ignores the section. Deck 2 is 40 cards and 1 is 52, other than in durakFilter.
void ZQMConvention::devatkaFilter(Rows& rows) const {
    add(rows, "durak",
        {{".durak_full_info_bet", Bet},
         {".durak_full_info_places", Places},
         {".durak_full_info_turn_time", TurnTime},
         {".durak_full_info_game_time", GameTime},
         {"devatka.info.deck_size", "deck", {Wording::Number, {{"2", "40"}, {"1", "52"}}, "36"}}});
}

// Serves all the durak2 variants. Rows without an option name hold for each of them and show fixed
// words. Deck sizes are plain words: "2" shows 24, "3" shows 52 and other values 36.
void ZQMConvention::durakFilter(Rows& rows) const {
    // For priority and addnearonly below, "2" is the value that means yes, so they can't use a
    // flag reading.
    constexpr std::string_view yes = ".durak_info_yes", no = ".durak_info_no";
    constexpr Wording always{Wording::Text, {}, yes};
    add(rows, "durak",
        {{".durak_full_info_bet", Bet},
         {".durak_full_info_places", Places},
         {".durak_full_info_turn_time", TurnTime},
         {".durak_full_info_game_time", GameTime},
         {".durak_full_info_deck", "deck", {Wording::Text, {{"2", "24"}, {"3", "52"}}, "36"}},
         {".durak_full_info_team", "teamplay", exactly("1", yes, no)},
         {".durak_full_info_throwin", "", always},
         {".durak_full_info_pass", "gametype", {Wording::Text, {{"2", yes}, {"3", yes}}, no}},
         {".durak_full_info_priority", "priority", exactly("2", yes, no)},
         {".durak_full_info_neighbours", "addnearonly", exactly("2", yes, no)},
         {".durak_full_info_first_beat", "", {Wording::Text, {}, ".durak_full_info_first_beat_card"}},
         {".durak_full_info_no_pass_on_first_turn", "", always}});
}

// Only the number 7 means the mini game; any other type that is given is shown as classic.
void ZQMConvention::jokerFilter(Rows& rows) const {
    add(rows, "durak",
        {{".durak_full_info_bet", Bet},
         {".durak_full_info_places", Places},
         {".durak_full_info_turn_time", TurnTime},
         {".durak_full_info_game_time", GameTime},
         {"joker.info.type_game", "type_game", number("7", "joker.info.mini", "joker.info.classic")}});
}

// The shared rows go first, so this game's own row ends up below them.
void ZQMConvention::nardidFilter(Rows& rows) const {
    nardiFilter(rows);
    add(rows, "nardi", {{".nardid_full_info_mars", "mars", exactly("1", ".nardi_info_yes", ".nardi_info_no")}});
}

// A maxscore of 0 or less is left blank instead of being shown as a number.
void ZQMConvention::nardikFilter(Rows& rows) const {
    nardiFilter(rows);
    add(rows, "nardi",
        {{".nardik_full_info_wins", "maxscore", {Wording::Count, {{"0", ""}}, "="}},
         {".nardik_full_info_dave", "upstake", either(".nardi_info_yes", ".nardi_info_no")}});
}

// The rows that both nardi games share. Color and swapsides are compared as text, so only the
// exact "1" gives white or yes.
void ZQMConvention::nardiFilter(Rows& rows) const {
    add(rows, "nardi",
        {{".nardi_full_info_bet", Bet},
         {".nardi_full_info_places", Places},
         {".nardi_full_info_turn_time", TurnTime},
         {".nardi_full_info_game_time", GameTime},
         {".nardi_full_info_color", "color",
          exactly("1", ".nardi_convention_color_white", ".nardi_convention_color_black")},
         {".nardi_full_info_swap", "swapsides", exactly("1", ".nardi_info_yes", ".nardi_info_no")}});
}

// The type's text completes the key: "2" looks up "poker.poker_info_type_2".
void ZQMConvention::pokersFilter(Rows& rows) const {
    add(rows, "poker",
        {{".poker_info_buyin", Bet},
         {".poker_info_places", Places},
         {".poker_info_type", "typebet", {Wording::Text, {}, ".poker_info_type_="}},
         {".poker_info_time", TurnTime}});
}

void ZQMConvention::prefFilter(Rows& rows) const {
    const std::int32_t price = m_table ? m_table->m_chipPrice : 0;
    // Whole chips would show small prices as 0, so a price below 100 keeps its fraction: 50 gives
    // "0.50". From 100 on only whole chips are shown, so 250 is formatted as 2.
    rows[localizable("pref.info.whist_price")] =
        price < 100 ? fmt::format("{:.2f}", price / 100.0) : ZQCommon::moneyFormatted(price / 100);
    add(rows, "pref.info", {{".max_loss", Bet}, {".dlina_puli", "maxbullet", asItIs}});
    std::int32_t game = 0;
    // Game type 0 ends the list here. A missing type doesn't: the rows below then appear, with
    // blanks for the options that are missing.
    if (dataInt("typegame", game) && game == 0) return;
    // Texts such as "1,2,3" have no dot or underscore, so they are shown as words. The five cases
    // for the progress fill Wording's array; a sixth would need a larger one.
    add(rows, "pref.info",
        {{".game_type", "typegame", {Wording::Number, {{"1", ".sochi"}, {"2", ".piter"}, {"3", ".rostov"}}, ""}},
         {".raspasy_progress",
          "progress",
          {Wording::Number,
           {{"0", ".raspasy_progress_no"}, {"1", "1,2,3"}, {"2", "2,4,6"}, {"3", "2,4,8"}, {"4", "2,2,2"}},
           ""}},
         {".raspasy_exit", "exitpass", {Wording::Number, {{"1", "6,6,6"}, {"2", "6,7,7"}, {"3", "6,7,8"}}, ""}},
         {".whist10", "vist10", either(".whist10_yes", ".whist10_no")},
         {".stalingrad", "stalingrad", either(".stalingrad_yes", ".stalingrad_no")},
         {".exit_without3", "exitnot3", either(".exit_without3_yes", ".exit_without3_no")},
         {".no_whist_raspasy_exit", "novistexitpass",
          either(".no_whist_raspasy_exit_yes", ".no_whist_raspasy_exit_no")},
         {".bonus_for_prikup", "bonuswidow", either(".bonus_for_prikup_yes", ".bonus_for_prikup_no")},
         {".raspasy_skolzyachie", "slidepass", either(".raspasy_skolzyachie_yes", ".raspasy_skolzyachie_no")},
         {".pass_pass_whist", "passpassvist", either(".pass_pass_whist_yes", ".pass_pass_whist_no")},
         {".first_turn_in_light", "firstlucid", either(".first_turn_in_light_yes", ".first_turn_in_light_no")}});
}

// Options that the table lacks leave no row here, unlike in most builders, where the caption stays
// with a blank value. A oneplay of "1" looks up "roulette.convention.game_type_1".
void ZQMConvention::rouletteFilter(Rows& rows) const {
    add(rows, "roulette.convention",
        {{".bet_size", Bet},
         {".places", Places},
         {".game_type", "oneplay", {Wording::Text, {}, ".game_type_="}, Row::noRow},
         {".hidebet", "hidebet", {Wording::Text, {}, ".hidebet_="}, Row::noRow},
         {".time_bet", "timebet", speed, Row::noRow}});
}

// The times for the bet and for the round use the same wording, so both need one of its exact
// values to get a key.
void ZQMConvention::blackjackFilter(Rows& rows) const {
    add(rows, "blackjack.convention",
        {{".bet_size", Bet},
         {".places", Places},
         {".hidebet", "hidebet", {Wording::Text, {}, ".hidebet_="}, Row::noRow},
         {".time_bet", "timebet", speed, Row::noRow},
         {".time_round", "roundtime", speed, Row::noRow}});
}

// A missing option gives a blank value, not the "no" text. For bidding_minus just the sign counts:
// "-120" gives the "yes" text, while 0 and 120 both read as "+" and give "no".
void ZQMConvention::tysachaFilter(Rows& rows) const {
    add(rows, "tysacha.info",
        {{".tusovy_title", "ace_marriage", either(".tusovy_yes", ".tusovy_no")},
         {".raspisat_title", "raspisat", either(".raspisat_yes", ".raspisat_no")},
         {".shtraf_title", "raspisat_forfeit", either(".shtraf_yes", ".shtraf_no")},
         {".peresdacha_title", "redeal", either(".peresdacha_yes", ".peresdacha_no")},
         {".prikup_title", "sotnya_public_talon", either(".prikup_yes", ".prikup_no")},
         {".zolotoy_title", "golden_kon", either(".zolotoy_yes", ".zolotoy_no")},
         {".bochka_title", "bochka_bidding", either(".bochka_yes", ".bochka_no")},
         {".minus_title", "bidding_minus", {Wording::Sign, {{"-", ".minus_yes"}}, ".minus_no"}},
         {".samosval_title", "triple_five_nullify", either(".samosval_yes", ".samosval_no")}});
}

// The board games have the same rows and differ only in the section: ".title_bet" becomes
// "shahmati.info.title_bet" here. Each section therefore needs the full set of texts.
void ZQMConvention::shahmatiFilter(Rows& rows) const {
    boardFilter(rows, "shahmati.info");
}
void ZQMConvention::shashkiFilter(Rows& rows) const {
    boardFilter(rows, "shashki.info");
}
void ZQMConvention::poddavkiFilter(Rows& rows) const {
    boardFilter(rows, "poddavki.info");
}

// Calls the two halves of boardFilter separately to get its own rows between the sides and the
// stakes. Config 1, 2 and 3 stand for the layouts 9, 12 and 10, so the code is not the number in
// the key.
void ZQMConvention::ugolkiFilter(Rows& rows) const {
    sidesFilter(rows, "ugolki.info");
    add(rows, "ugolki.info",
        {{".layout", "config", {Wording::Number, {{"1", ".layout_9"}, {"2", ".layout_12"}, {"3", ".layout_10"}}, ""}},
         {".limitation", "house", number("0", ".limitation_none", ".limitation_leave_house")}});
    stakesFilter(rows, "ugolki.info");
}

void ZQMConvention::boardFilter(Rows& rows, std::string_view section) const {
    sidesFilter(rows, section);
    stakesFilter(rows, section);
}

// Read as numbers, so 1 means white, and every other number black.
void ZQMConvention::sidesFilter(Rows& rows, std::string_view section) const {
    add(rows, section,
        {{".title_color", "color", number("1", ".white", ".black")},
         {".title_swapsides", "swapsides", number("1", ".change_color_on", ".change_color_off")}});
}

void ZQMConvention::stakesFilter(Rows& rows, std::string_view section) const {
    add(rows, section, {{".title_bet", Bet}, {".title_turn_time", TurnTime}, {".title_game_time", GameTime}});
}

// The first three labels are complete keys from the "durak" section; only the last row uses the
// section given here.
void ZQMConvention::poolFilter(Rows& rows) const {
    add(rows, "billiards.convention",
        {{"durak.durak_full_info_bet", Bet},
         {"durak.durak_full_info_turn_time", TurnTime},
         {"durak.durak_full_info_game_time", GameTime},
         {".swapsides", "swapsides", exactly("1", ".yes", ".no"), Row::noRow}});
}

void ZQMConvention::snookerFilter(Rows& rows) const {
    poolFilter(rows);
    add(rows, "billiards.convention", {{".safety", "safety", exactly("1", ".yes", ".no"), Row::noRow}});
    // The limits come from the table's m_expandCustom, not from the options: "2,8" gives 2 as the
    // minimum and 8 as the maximum. Fewer than two pieces, or an empty first one, means no
    // strength rows.
    const auto strength = ZQCommon::stringToArray(m_table ? m_table->m_expandCustom : "", ",");
    if (strength.size() < 2 || strength[0].empty()) return;
    // Each caption joins two localized texts, which a Row label can't express, so these rows
    // bypass add.
    const std::string caption = localizable("billiards.convention.strength") + ", ";
    rows[caption + localizable("billiards.convention.min")] = strength[0];
    rows[caption + localizable("billiards.convention.max")] = strength[1];
}

}  // namespace ZQ::Models
