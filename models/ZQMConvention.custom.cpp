// Puts a table's custom field into words.
#include "models/ZQMConvention.h"
#include "core/ZQCommon.h"
#include "models/Wording.h"
#include "models/ZQMTable.h"

namespace ZQ::Models {

namespace {

/// A field of the custom text and the wording for it. Field 0 is the whole text. A missing field has no words, unless
/// it is the first.
struct Part {
    // Stays at -1 in array places that a game leaves unfilled; say returns no words for those.
    int field = -1;
    Wording wording = asItIs;
};
struct Line {
    std::string_view caption;
    Part value;
};

constexpr Wording ifNumber(std::string_view value, std::string_view yes, std::string_view no) {
    return {Wording::Number, {{value, yes}}, no};
}
constexpr Wording numbers(std::string_view one, std::string_view two, std::string_view three, std::string_view other) {
    return {Wording::Number, {{"1", one}, {"2", two}, {"3", three}}, other};
}

/// The words for some games, whose handles are in one text: `list` for lists of tables, `lines` for the large view of a
/// table.
struct Game {
    // Handles are separated by single spaces, because find cuts them there and compares whole
    // handles.
    std::string_view handles, section;
    // Fill both arrays from the front. Places left over keep field -1 or an empty caption and are
    // passed over, and the table list looks at list[1] to tell whether a game has more than one
    // part.
    Part list[3];
    Line lines[2];
};

constexpr Part boardList[] = {{1, ifNumber("2", ".quick_list_white", ".quick_list_black")},
                              {2, ifNumber("1", "shahmati.info.quick_list_change_color_on", "")}};
constexpr Line boardLines[] = {{".big_table_color", {1, ifNumber("2", ".big_table_white", ".big_table_black")}},
                               {".big_table_swap", {2, ifNumber("1", ".big_table_yes", ".big_table_no")}}};
constexpr Game board(std::string_view handle, std::string_view section) {
    return {handle, section, {boardList[0], boardList[1]}, {boardLines[0], boardLines[1]}};
}

// The first entry that holds a handle wins, so a handle belongs in one entry only. Games with the
// same fields and words share an entry, as the dominoes do.
constexpr Game games[] = {
    {"debertz",
     "debertz.info",
     {{1}},
     {{".big_table_upto", {1}}, {".big_table_trumps", {2, ifNumber("0", ".kharkov_moscow", ".kharkov_kharkov")}}}},
    {"devatka", "devatka.info", {{1}}, {{".big_table_deck", {1}}}},
    {"domino_kozel domino_osel domino_classical", "domino.info", {{2}}, {{".table_list_cell_upto", {2}}}},
    {"durak2_podkidnoy durak2_teams durak2_perevodnoy durak2_teams_p durak2_dozavala",
     "durak",
     {{0}},
     {{".durak_info", {1}}}},
    {"joker",
     "joker.info",
     {{1, {Wording::Number, {{"M", "joker_quick_list_mini"}, {"7", ".quick_list_mini"}}, ".quick_list_classic"}}},
     {{".big_table_info", {1, ifNumber("7", ".mini", ".classic")}}}},
    {"nardid",
     "nardi",
     {{1, ifNumber("0", "-", "M")}},
     {{".nardid_info_right", {1, ifNumber("1", ".nardi_info_yes", ".nardi_info_no")}},
      {".nardi_info_left", {2, ifNumber("1", ".nardi_info_white", ".nardi_info_black")}}}},
    {"nardik",
     "nardi",
     {{1}},
     {{".nardik_info_right", {1}}, {".nardi_info_left", {2, ifNumber("2", ".nardi_info_white", ".nardi_info_black")}}}},
    {"pokers_texas",
     "poker",
     {{1, {Wording::Text, {}, ".poker_info_quick_list_type_="}}},
     {{},
      {".poker_big_table_limits",
       {0, numbers(".poker_big_table_limit", ".poker_big_table_pot_limit", ".poker_big_table_no_limit", "")}}}},
    {"preference",
     "pref.info",
     {{1, numbers(".quick_list_sochi", ".quick_list_piter", ".quick_list_rostov", "-")}},
     {{".big_table_type", {1, numbers(".sochi", ".piter", ".rostov", "=")}}, {".big_table_pool", {2}}}},
    {"thousand",
     "tysacha.info",
     {{1, {Wording::Number, {{"1", ".quick_list_shtraf"}, {"0", ".quick_list_rospis"}}, ""}},
      {2, ifNumber("1", ".quick_list_zolotoy", "")},
      {3, ifNumber("1", ".quick_list_ace_marriage", "")}},
     {{".big_table_rospis",
       {1, {Wording::Number, {{"1", ".big_table_shtraf"}, {"0", ".big_table_yes"}}, ".big_table_no"}}},
      {".big_table_golden", {2, ifNumber("1", ".big_table_yes", ".big_table_no")}}}},
    board("shahmati", "shahmati.info"),
    board("shashki", "shashki.info"),
    board("poddavki", "poddavki.info"),
    {"ugolki",
     "ugolki.info",
     {{1, numbers("3x3", "4x3", ".quick_list_corner", "-")}},
     {{".big_table_type", {1, numbers(".big_table_layout_9", ".big_table_layout_12", ".big_table_layout_10", "=")}},
      {".big_table_leave_house",
       {2, {Wording::Count, {{"0", ".big_table_limitation_none"}}, ".big_table_limitation_leave_house"}}}}},
};

// Returns a pointer into the constant table, so nobody has to free it, or null for a handle that
// no entry holds. Comparing whole handles keeps "durak2_teams" apart from "durak2_teams_p", which
// a search for part of the text would mix up.
const Game* find(std::string_view handle) {
    const auto* found = std::find_if(std::begin(games), std::end(games), [&](const Game& game) {
        const auto handles = ZQCommon::stringToArray(game.handles, " ");
        return std::find(handles.begin(), handles.end(), handle) != handles.end();
    });
    return found == std::end(games) ? nullptr : found;
}

// These games aren't in the table, because their score can come from an option of the convention
// and not just from the custom text.
bool isBura(std::string_view handle) {
    return handle == "bura" || handle == "bkozel2";
}

/// A custom text, cut into its fields; the first is always there.
struct Custom {
    // An empty text may give no fields at all. Adding an empty one lets callers read fields[0]
    // without a check.
    explicit Custom(std::string_view text) : text(text), fields(ZQCommon::stringToArray(text, ",")) {
        if (fields.empty()) fields.emplace_back();
    }
    // Fields count from 1, so "31,2" has fields 1 and 2 but not 3. It is also true for 0 and for
    // -1, which is why say tests for a negative field itself.
    bool has(int field) const { return field <= static_cast<int>(fields.size()); }
    // With "31,2", field 1 takes "31", field 2 takes "2" and field 0 takes the uncut "31,2". A
    // field past the end gives an empty text instead of reading outside the vector.
    std::string say(const Part& part, std::string_view section) const {
        if (part.field < 0 || !has(part.field)) return {};
        return part.wording.of(part.field ? fields[part.field - 1] : text, section);
    }

    // A copy of its own, so that the object doesn't depend on the caller's view.
    std::string text;
    std::vector<std::string> fields;
};

}  // namespace

// The option "maxscore" goes before the custom text, whose first field is passed in as the
// fallback. Only what stands before the first comma counts: "31,2" gives "31", and a score without
// a comma is taken whole.
std::string ZQMConvention::maxScore(std::string_view first) const {
    std::string score;
    return dataStr("maxscore", score) ? score.substr(0, score.find(',')) : std::string(first);
}

std::string ZQMConvention::expandCustomFieldTableList(std::string_view text) const {
    // Without a table the handle is empty and matches no game, so the text comes back unchanged.
    const std::string handle = m_table ? m_table->m_handle() : "";
    const Custom custom(text);
    if (isBura(handle)) {
        constexpr Wording faces{
            Wording::Number, {{"1", ".bura_quick_list_face_up"}, {"2", ".bura_quick_list_face_down"}}, "-"};
        const std::string score = maxScore(custom.fields[0]);
        return custom.has(3) ? score + " " + custom.say({2, faces}, "bura") : score;
    }
    const Game* game = find(handle);
    if (!game) return custom.text;
    std::string words;
    // The words are joined without a separator, so any spacing has to come from the words
    // themselves.
    for (const Part& part : game->list) words += custom.say(part, game->section);
    // Games with more than one field show "-" if no field has words.
    return words.empty() && game->list[1].field > 0 ? "-" : words;
}

std::vector<std::string> ZQMConvention::expandCustomFieldBigTable(std::string_view text) const {
    const std::string handle = m_table ? m_table->m_handle() : "";
    const Custom custom(text);
    if (isBura(handle)) {
        std::vector<std::string> lines{localizable("bura.bura_big_table_upto") + maxScore(custom.fields[0])};
        std::string face;
        // The second line's words come from this option; the custom text only decides, by having a
        // second field, whether the line is shown.
        dataStr("facedown", face);
        constexpr Wording faces{
            Wording::Number, {{"1", ".bura_big_table_face_up"}, {"2", ".bura_big_table_face_down"}}, "-"};
        if (custom.has(2)) lines.push_back(faces.of(face, "bura"));
        return lines;
    }
    const Game* game = find(handle);
    if (!game) return {};
    std::vector<std::string> lines;
    // The first line with a caption is shown even if its field is missing, and then has the
    // caption alone. A later one needs its field: for ugolki, "2" gives just the type, while "2,0"
    // adds the line about leaving the house.
    for (const Line& line : game->lines)
        if (!line.caption.empty() && (lines.empty() || custom.has(line.value.field)))
            lines.push_back(Wording::say(line.caption, game->section) + custom.say(line.value, game->section));
    // m_table needs no check here: the handle can only be this one if it was read from a table.
    // The limits line is already in the list, so the blinds are put in front of it. A chip price
    // of 10000 gives the amounts 100 and 200.
    if (handle == "pokers_texas")
        lines.insert(lines.begin(), localizable("poker.poker_big_table_blind") +
                                        ZQCommon::moneyFormatted(m_table->m_chipPrice / 100) + "/" +
                                        ZQCommon::moneyFormatted(m_table->m_chipPrice / 50));
    // Backgammon names the colour first, and only when nothing but the colour follows the first field.
    if (game->section == "nardi") {
        // Two fields guarantee two lines, as both nardi entries have two captions; the swap relies
        // on that, so a new entry in this section needs both as well. With one field, or three and
        // more, only the line for the first field stays.
        if (custom.fields.size() == 2)
            std::swap(lines[0], lines[1]);
        else
            lines.resize(1);
    }
    return lines;
}

}  // namespace ZQ::Models
