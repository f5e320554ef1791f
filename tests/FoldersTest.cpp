/*
 * Reads the project's own sources and documents as plain text and compares them by regular
 * expressions; nothing of the client runs here. Rules turns a table of folders into row numbers
 * and also lists the sources that the later tests search. The helper all gives the first group of
 * each match. Since the search is textual, a call inside a comment counts like real code. Lower
 * bounds on counts catch a pattern that has stopped matching, which would otherwise compare
 * nothing and pass.
 */
#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>
#include <map>
#include <regex>
#include <set>

// Checks every #include against the table in docs/architecture.md, which says which folder may include which.
namespace {

namespace fs = std::filesystem;
const fs::path house = HOUSE;

// A file that can't be opened gives an empty text and no error, so a wrong path shows only later,
// as something not found.
std::string read(const fs::path& file) {
    std::ifstream bytes(file);
    return {std::istreambuf_iterator<char>(bytes), {}};
}

// The pattern needs a group, since the group and not the whole match is returned. Matches come in
// the order of the text, with duplicates: on "x=1 x=2", the pattern "x=(\\d)" gives 1 and 2.
std::vector<std::string> all(const std::string& text, const char* pattern) {
    std::vector<std::string> found;
    const std::regex expression(pattern);
    for (std::sregex_iterator at(text.begin(), text.end(), expression), end; at != end; ++at) found.push_back((*at)[1]);
    return found;
}

// The table's order is the rule: a folder may include those of its own row and of rows above it. A
// row's number is its line in the document, so gaps between numbers mean nothing.
struct Rules {
    std::map<std::string, int> rows;
    std::set<std::string> forEverybody;

    Rules() {
        std::istringstream lines(read(house / "docs/architecture.md"));
        int row = 0;
        for (std::string line; std::getline(lines, line);) {
            // Looking for the second bar from position 1 skips the one that opens the line, so
            // folders named in later cells don't count. Folders in one first cell share a number
            // and may include each other.
            if (line.starts_with("| `"))
                for (const std::string& folder : all(line.substr(0, line.find('|', 1)), "`([a-z0-9]+)/`"))
                    rows[folder] = row;
            if (line.starts_with("These headers"))
                for (const std::string& header : all(line, "`([^`]+\\.h)`")) forEverybody.insert(header);
            ++row;
        }
    }
    /// Every source of these folders.
    std::vector<fs::path> files() const {
        std::vector<fs::path> found;
        for (const auto& [folder, row] : rows) {
            // A recursive iterator throws on a folder that doesn't exist, so a row without its
            // folder is passed over.
            if (!fs::exists(house / folder)) continue;
            for (const auto& file : fs::recursive_directory_iterator(house / folder))
                if (file.path().extension() == ".h" || file.path().extension() == ".cpp") found.push_back(file.path());
        }
        return found;
    }
    // With from in row 12 and the header's folder in row 10, 10 <= 12 allows it; the other way
    // round only forEverybody can. A header whose first part has no row is allowed. from itself
    // must have a row, or at() throws.
    bool allows(const std::string& from, const std::string& header) const {
        const auto to = rows.find(header.substr(0, header.find('/')));
        return to == rows.end() || to->second <= rows.at(from) || forEverybody.contains(header);
    }
};

}  // namespace

TEST(Folders, IncludeThemselvesAndWhatStandsAboveThem) {
    const Rules rules;
    const auto built = all(read(house / "CMakeLists.txt"), "set\\(HOUSE_CLIENT ([^)]*)\\)");
    ASSERT_THAT(built, testing::SizeIs(1));
    // A folder without a row would be left out of files(), and its includes would go unchecked.
    for (const std::string& folder : all(built[0], "([a-z0-9]+)"))
        EXPECT_TRUE(rules.rows.contains(folder)) << "docs/architecture.md has no row for " << folder;
    std::vector<std::string> broken;
    for (const fs::path& file : rules.files()) {
        const std::string name = fs::relative(file, house).string();
        for (const std::string& header : all(read(file), "#include \"([^\"]+)\""))
            if (!rules.allows(name.substr(0, name.find('/')), header)) broken.push_back(name + " includes " + header);
    }
    // Headers for everybody are held to the row of core, so that including one doesn't bring in a
    // folder from further down.
    for (const std::string& header : rules.forEverybody)
        for (const std::string& other : all(read(house / header), "#include \"([^\"]+)\""))
            if (!rules.allows("core", other)) broken.push_back(header + " is for everybody and includes " + other);
    EXPECT_THAT(broken, testing::IsEmpty());
}

TEST(Folders, HoldTheTimeLimitsThatTheDocumentNames) {
    const std::string text = read(house / "docs/connection.md");
    const auto begin = text.find("## Time limits");
    ASSERT_NE(begin, std::string::npos);
    int limits = 0;
    std::string file;
    for (const std::string& quoted : all(text.substr(begin, text.find("\n## ", begin) - begin), "`([^`]+)`")) {
        // A quoted file name holds for the quotes after it, until the next file name; each of
        // those must stand in that file letter for letter.
        if (quoted.ends_with(".cpp") || quoted.ends_with(".h")) {
            file = quoted;
        } else {
            EXPECT_THAT(read(house / file), testing::HasSubstr(quoted)) << file;
            ++limits;
        }
    }
    EXPECT_GE(limits, 12);
}

TEST(Folders, AskTheServersForNothingThatTheDocumentLacks) {
    const std::string document = read(house / "docs/requests.md");
    std::set<std::string> asked, unknown;
    // The document must have the name between backquotes, so a longer path there doesn't vouch for
    // a shorter one that it begins with.
    const auto look = [&](const std::string& text, const char* pattern) {
        for (const std::string& path : all(text, pattern)) {
            asked.insert(path);
            if (document.find('`' + path + '`') == std::string::npos) unknown.insert(path);
        }
    };
    for (const fs::path& file : Rules().files()) {
        const std::string text = read(file);
        // The closing quote is part of the pattern: a path that ends in a slash or goes on with a
        // query isn't collected.
        look(text,
             R"re("(/(?:session|bankerfun|gamer|lobby|user|award|gift|top|chat|contact)/[a-z0-9_/]*[a-z0-9])")re");
        look(text, R"re((/[a-z0-9_/-]+\.(?:php|cgi))\b)re");
        if (file.string().find("/game/adapters/") != std::string::npos)
            look(text, R"re(\b(?:ask|askForSeat|send|sendInTurn|listen|on)\("([a-z0-9_]+)")re");
    }
    EXPECT_THAT(unknown, testing::IsEmpty());
    EXPECT_GE(asked.size(), 120u);
}

/// Names of elements and attributes that only other servers know, or that stand in the client's resources.
static constexpr const char* namesElsewhere = R"(
    absl alpha app booster bundles bundles_url bundles_xml_url buy cap cash comb combination complaint
    complete coordinates ct custom custom2 defaultScene dependencies firstModulus game_version images
    invite js jsonData languages logOffset logPart mask mobile_id opponent p_system pad partner passwords
    personal phone problem project_id purchase purchaseToken range reason recipient RecoverData ref_url
    registration_velmaro reqv return right scales secondModulus server size space surrender swapsides table_data
    target targetPath targets team_size teams thickness top_rich uid universal user_id_from user_id_to userPart
    view virt visits votes win_round)";

/// The words in what a pattern's group matches.
static std::set<std::string> wordsOf(const std::string& text, const std::string& pattern) {
    // The blank keeps the last word of one match apart from the first of the next.
    std::string matches;
    for (const std::string& match : all(text, pattern.c_str())) matches += match + ' ';
    const auto words = all(matches, "(\\w+)");
    return {words.begin(), words.end()};
}

/// Compares the names of elements and attributes in the client with those in localserver/. A misspelt one would read as
/// 0 or "".
TEST(Folders, SpellWhatTheySendAndReceiveAlike) {
    const auto elsewhere = wordsOf(namesElsewhere, "(.+)");
    std::string client, server, puts;
    for (const fs::path& file : Rules().files())
        if (!file.lexically_relative(house).string().starts_with("engine/")) client += read(file);
    for (const auto& file : fs::directory_iterator(house / "localserver"))
        if (file.is_regular_file()) server += read(file);
    for (const std::string& call : all(server, "\\bput(\\([^;]*);")) puts += call;

    // A side may also read what it has written itself, into a file.
    const auto compare = [&](const char* side, const std::set<std::string>& reads, const std::set<std::string>& writes,
                             const std::string& other) {
        EXPECT_GE(std::min(reads.size(), writes.size()), 100u) << side;
        const auto words = wordsOf(other, R"re(["< ]([\w.]+)["=>])re");
        for (const auto& [names, own] : {std::pair(&reads, &writes), {&writes, &reads}})
            for (const std::string& name : *names)
                if (!words.contains(name) && !own->contains(name) && !elsewhere.contains(name))
                    ADD_FAILURE() << "Only " << side << " has \"" << name
                                  << "\": correct it, or add it to namesElsewhere in this file";
    };
    // An argument made of word characters and dots may stand before the name: attrInt(node, "uid"
    // and attr("uid" both give uid.
    const std::string name = R"re(\((?:[\w.]+, )?"([\w.]+)")re";
    compare(
        "the client",
        wordsOf(client, "\\b(?:attr|attrInt|attrLong|attrStr|attrDouble|attrBool|isAttr|node|isNode|isName)" + name),
        wordsOf(client, "\\b(?:attrAdd\\w*|nodeAdd|zqData)" + name), server);
    auto written = wordsOf(server, "\\bappend_child" + name);
    // In a put call, a quoted argument is taken as a name only if a comma follows. From put(node,
    // "uid", "x") this takes uid and leaves x, the value.
    written.merge(wordsOf(puts, R"re([,(]\s*"([\w.]+)",)re"));
    compare("localserver/", wordsOf(server, "\\b(?:attribute|child|children|parameter)" + name), written, client);
}

/// A key without a text shows nothing. Another test checks the keys in templates.
TEST(Folders, HaveATextForEachKeyInTheCode) {
    std::string texts, code;
    // The line break before each file lets its first line be found by the search below, which
    // wants one before the key.
    for (const char* folder : {"resources", "match3", "slots", "games", "game", "social", "tops", "bank"})
        for (const auto& file : fs::recursive_directory_iterator(house / folder))
            if (file.path().parent_path().filename() == "texts") texts += '\n' + read(file);
    for (const fs::path& file : Rules().files()) code += read(file);
    const auto keys = all(
        code,
        R"re(\b(?:localizable|ZQLocalizator::text|filledText|ask|tip|showNotice|showError)\(\s*"(\w+\.[\w.]+)"[,)])re");
    EXPECT_GE(keys.size(), 250u);
    for (const std::string& key : keys) EXPECT_TRUE(texts.find('\n' + key + " = ") != std::string::npos) << key;
}

TEST(Folders, UseNoPackageWithoutItsLicence) {
    const std::string packages = read(house / "packages.txt");
    const std::size_t from = packages.find("# Libraries"), to = packages.find("# For ./test --checked");
    ASSERT_LT(from, to);
    const auto used = all(packages.substr(from, to - from), "\n([a-z][^\n]+)");
    // Names need a hyphen here, which keeps other quoted words out of the comparison; libegl1 has
    // none and is named outright.
    EXPECT_THAT(all(read(house / "docs/licences.md"), "`([a-z0-9.+-]+-[a-z0-9.+-]+|libegl1)`"),
                testing::UnorderedElementsAreArray(used));
}
