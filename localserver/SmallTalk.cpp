/*
 * Turns a player's free text into a Remark: a topic, a game, a bet and a language. The constructor
 * feeds the topics' file to readLine and refuses one that lacks a topic which read or after wants
 * by name. Phrases and letters both pass through wordsOf, so they are compared in the same
 * one-byte spelling. read then takes the topic whose phrases cover the most words, and falls back
 * on how the letter begins if none fits. Remarks point into topics_, so the SmallTalk has to
 * outlive them.
 */
#include "localserver/SmallTalk.h"

#include <fmt/format.h>
#include <algorithm>
#include <cctype>
#include <istream>
#include <span>
#include <stdexcept>

#include "localserver/Wire.h"

namespace localserver {

namespace {

constexpr std::size_t longestGap = 3;   // words that "~" stands for
constexpr std::size_t briefLetter = 5;  // words
// wordsOf puts the 32 Russian letters at 0xC0 to 0xDF. So 0xE0 is both the end of that range and
// the one letter that stands for those of other alphabets.
constexpr char cyrillic = '\xC0', foreign = '\xE0';

constexpr std::pair<std::string_view, bool Topic::*> flags[] = {
    {"game", &Topic::isGame}, {"quiet", &Topic::quiet}, {"matters", &Topic::matters}, {"invites", &Topic::invites},
    {"meets", &Topic::meets}, {"comes", &Topic::comes}, {"loose", &Topic::loose},     {"fills", &Topic::fills},
    {"easy", &Topic::easy},   {"sad", &Topic::sad},     {"small", &Topic::small}};

constexpr std::string_view facts[] = {"{city}", "{since}", "{name}", "{time}", "{game}", "{bet}"};

[[noreturn]] void refuse(const std::string& what) {
    throw std::runtime_error(what);
}

std::string trimmed(std::string_view text) {
    const auto first = text.find_first_not_of(' ');
    return first == text.npos ? "" : std::string(text.substr(first, text.find_last_not_of(' ') + 1 - first));
}

std::vector<std::string> split(std::string_view words) {
    std::vector<std::string> list = wire::split(words, ' ');
    // The outer spaces that wordsOf adds give empty words. isSame and isRussian look at a word's
    // last or first letter, so none may remain.
    std::erase(list, "");
    return list;
}

bool isNumber(std::string_view word) {
    return std::ranges::all_of(word, [](unsigned char c) { return std::isdigit(c); });
}

bool isRussian(const std::string& word) {
    return word[0] >= cyrillic && word[0] < foreign;
}

bool isSame(std::string_view word, std::string_view wanted) {
    // "play*" fits "playing" and also "play" itself. `wanted` must not be empty, or back() has
    // nothing to read.
    return wanted.back() == '*' ? word.starts_with(wanted.substr(0, wanted.size() - 1)) : word == wanted;
}

bool isNegation(std::string_view word) {
    // wordsOf drops apostrophes, so "don't" arrives here as "dont".
    constexpr std::string_view words[] = {"not", "no", "never", "dont", "doesnt", "didnt", "isnt", "arent", "\xCD\xC5"};
    return std::ranges::find(words, word) != std::end(words);
}

/// Whether the phrase, or what is left of it, stands at the beginning of `words`, the end of a letter. `isClear` has a
/// place for each word of the letter, and gets true for those of the phrase.
bool begins(std::span<const std::string> words, std::span<const std::string> phrase, std::vector<bool>& isClear) {
    // Each step of the recursion uses up one word of the phrase, so an empty rest means that all
    // of it has matched.
    if (phrase.empty()) return true;
    if (phrase[0] != "~") {
        if (words.empty() || !isSame(words[0], phrase[0]) || !begins(words.subspan(1), phrase.subspan(1), isClear))
            return false;
        // `words` is a tail of the letter, so the difference of sizes is the place of its first
        // word: with three of five words left it is 2. The mark is set after the rest has matched,
        // so a failed attempt leaves none.
        return isClear[isClear.size() - words.size()] = true;
    }
    for (std::size_t gap = 0; gap <= std::min(longestGap, words.size()); ++gap) {
        // "like ~ poker" fits "like to play poker" with a gap of two, but not "like not poker",
        // because a gap may not swallow a negation. Skipped words get no mark.
        if (gap && isNegation(words[gap - 1])) break;
        if (begins(words.subspan(gap), phrase.subspan(1), isClear)) return true;
    }
    return false;
}

/// Whether a phrase of the topic begins within the first `count` words.
bool mentions(std::span<const std::string> words, const Topic& topic, std::size_t count = std::string::npos) {
    std::vector<bool> isClear(words.size());
    // `count` limits where a phrase begins, not where it ends.
    for (std::size_t i = 0; i < std::min(count, words.size()); ++i)
        for (const Topic::Phrase& phrase : topic.phrases)
            if (begins(words.subspan(i), phrase.words, isClear)) return true;
    return false;
}

/// How many words of a letter the topic explains. 0 if it isn't surely about the topic.
std::size_t explained(std::span<const std::string> words, const std::vector<bool>& isFilling, const Topic& topic) {
    std::vector<bool> isClear(words.size());
    // All phrases share isClear, so several of them can explain a letter together. A loose topic
    // takes the whole letter as soon as one phrase occurs in it, unless that phrase is whole.
    for (const Topic::Phrase& phrase : topic.phrases)
        for (std::size_t i = 0; i < words.size(); ++i)
            if (begins(words.subspan(i), phrase.words, isClear) && topic.loose && !phrase.isWhole) return words.size();
    const auto clear = static_cast<std::size_t>(std::ranges::count(isClear, true));
    // If a topic covers one of three filling words, clear is 1 and nothing below makes it sure, so
    // the result is 0. If the covered word isn't a filling one, the loop makes it sure and the
    // result is 1.
    bool isSure = clear > 1 || clear == words.size();  // one filling word isn't enough
    for (std::size_t i = 0; i < words.size(); ++i) {
        if (!isClear[i] && !isFilling[i]) return 0;
        isSure |= !isFilling[i];
    }
    return isSure ? clear : 0;
}

/// The word for a letter of signs alone: "sad", "what" if it has a "?", or none for all others, such as the client's
/// smileys ":-P" and "~br".
std::string wordOfSigns(std::string_view letter) {
    for (const char* sad : {"😢", "😭", "😞", "😔", "😟", "😥", "😿", "🙁", "☹", "💔"})
        if (letter.find(sad) != letter.npos) return "sad";
    // ":(" has one "(" too many, while a remark in brackets is balanced. Sadness is tested before
    // "?", so "?(" is "sad".
    if (std::ranges::count(letter, '(') > std::ranges::count(letter, ')')) return "sad";
    return letter.find('?') == letter.npos ? "" : "what";
}

}  // namespace

SmallTalk::SmallTalk(const std::string& file, std::istream&& lines) {
    std::string line;
    int number = 0;
    try {
        // The number goes up before the line is read, so an error names the line at hand. A topic
        // found lacking below is reported one past the last line.
        while (++number, std::getline(lines, line))
            if (!line.empty() && line[0] != '#') readLine(line);
        for (const char* name : {"greeting", "sorry", "question", "thanks", "opening", "neutral", "comfort"})
            topic(name);
    } catch (const std::runtime_error& error) {
        refuse(fmt::format("{}:{}: {}", file, number, error.what()));
    }
}

void SmallTalk::readLine(const std::string& line) {
    const std::string text = trimmed(line.substr(1));
    if (line[0] == '[') {
        const auto end = line.find(']');
        if (end == line.npos) refuse("no ]");
        Topic& topic = topics_.emplace_back();
        topic.name = line.substr(1, end - 1);
        game_.clear();
        // topic() returns the first of a name, so another address than the new one's means that an
        // earlier topic has the name.
        if (&this->topic(topic.name) != &topic) refuse("a second topic of this name");
        for (const std::string& word : split(line.substr(end + 1))) {
            const auto* flag = std::ranges::find(flags, word, &std::pair<std::string_view, bool Topic::*>::first);
            if (flag == std::end(flags)) refuse("no such flag: " + word);
            topic.*flag->second = true;
        }
    } else if (topics_.empty()) {
        // Lines above the first topic give other forms of words. wordsOf already applies the pairs
        // read so far, so the order of these lines matters.
        const auto sign = line.find(" = ");
        if (sign == line.npos) refuse("no =");
        const std::string form = wordsOf(line.substr(0, sign));
        for (const std::string& other : wire::split(line.substr(sign + 3), ',')) {
            const std::string words = wordsOf(other);
            // Text without a letter becomes " ", and a single letter " r ", so fewer than three
            // characters hold no word.
            if (words.size() < 3 || form.find(words) != form.npos) refuse("no other form of the word: " + other);
            same_.emplace_back(words, form);
        }
    } else if (line[0] == '?') {
        for (const std::string& part : wire::split(text, ',')) {
            const std::string phrase = trimmed(part);
            const bool isWhole = phrase.starts_with('=');
            // isWhole counts as 1 here and cuts off the "=". "*" and "~" have to be kept as marks,
            // or wordsOf would turn them into spaces.
            std::vector<std::string> words = split(wordsOf(phrase.substr(isWhole), "*~"));
            if (words.empty()) refuse("an empty phrase");
            topics_.back().phrases.push_back({std::move(words), isWhole});
        }
    } else if (line[0] == '@') {
        // gameOf sees the topics read so far, so a game's topic has to stand above the lines that
        // name it. The game then holds for the answers up to the next "@" or "[".
        if (!gameOf(text)) refuse("no such game: " + text);
        game_ = text;
    } else {
        const auto sign = line.find(" | ");
        if (sign == line.npos) refuse("no |");
        const Saying saying{trimmed(line.substr(0, sign)), trimmed(line.substr(sign + 3)), game_};
        std::ptrdiff_t known = 0;
        for (const std::string_view fact : facts) {
            const bool isUsed = saying.english.find(fact) != line.npos;
            if (isUsed != (saying.russian.find(fact) != line.npos))
                refuse("only one language has " + std::string(fact));
            known += isUsed;
        }
        // `known` counts a fact once, so "{name} and {name}" has two braces against one known fact
        // and is refused too.
        if (known != std::ranges::count(saying.english, '{')) refuse("an unknown fact");
        // A sentence may be repeated with the same translation, but neither half may be paired
        // with something else.
        for (const Topic& topic : topics_)
            for (const Saying& other : topic.answers)
                if ((other.english == saying.english) != (other.russian == saying.russian))
                    refuse("two translations: " + other.english);
        topics_.back().answers.push_back(saying);
    }
}

const Topic* SmallTalk::find(std::string_view name) const {
    const auto found = std::ranges::find(topics_, name, &Topic::name);
    return found == topics_.end() ? nullptr : &*found;
}

const Topic& SmallTalk::topic(std::string_view name) const {
    const Topic* found = find(name);
    if (!found) refuse("no topic " + std::string(name));
    return *found;
}

const Topic& SmallTalk::after(const Topic& earlier, const Topic& topic) const {
    // A plea after a sad topic stays with that topic. The result refers to an argument or to a
    // stored topic, never to a copy.
    if (earlier.sad && topic.name == "plea") return earlier;
    return earlier.sad && (topic.small || (topic.easy && earlier.matters)) ? this->topic("comfort") : topic;
}

const Topic* SmallTalk::gameOf(std::string_view handle) const {
    // The first game in the file's order wins, so a game whose name begins with another game's
    // name has to stand above that one.
    const auto found = std::ranges::find_if(
        topics_, [handle](const Topic& topic) { return topic.isGame && handle.starts_with(topic.name); });
    return found == topics_.end() ? nullptr : &*found;
}

/// The text in small letters of one byte each, with a space around each word: "Hiiii!" is " hi " and "r u" is
/// " are you ". `marks` are kept.
std::string SmallTalk::wordsOf(std::string_view text, std::string_view marks) const {
    const std::string small = wire::lowerCase(text);
    std::string words = " ";
    int times = 1;
    for (std::size_t i = 0, size = 1; i < small.size(); i += size) {
        const auto first = static_cast<unsigned char>(small[i]);
        // The first byte tells the length of a UTF-8 sign. If the text ends inside a sign, `sign`
        // is shorter than `size`, and the test of sign.size() below keeps sign[1] in range.
        size = first < 0x80 ? 1 : first < 0xE0 ? 2 : first < 0xF0 ? 3 : 4;
        const std::string_view sign = std::string_view(small).substr(i, size);
        if (sign == "'" || sign == "’" || sign == "`") continue;
        char letter = ' ';
        if (size == 1 && (std::isalnum(first) || marks.find(small[i]) != marks.npos)) letter = small[i];
        if (size == 2 && sign.size() == 2 && first >= 0xC3) {
            // "п" is D0 BF: 0x10 << 6 | 0x3F is 0x43F, 15 after "а", so it becomes 0xCF. "ё" gets
            // the letter of "е".
            const int code = (first & 0x1F) << 6 | (sign[1] & 0x3F);
            constexpr int a = 0x430, ya = 0x44F, e = 0x435, yo = 0x451;
            letter = code == yo ? cyrillic + (e - a) : code >= a && code <= ya ? cyrillic + (code - a) : foreign;
        }
        times = letter == words.back() ? times + 1 : 1;
        // `words` starts with a space, so signs at the beginning and runs of them add nothing.
        if (letter == ' ' && times > 1) continue;
        // Digits may repeat, or 1000 would shrink to 10.
        if (times > 2 && !std::isdigit(first)) {
            if (times == 3) words.pop_back();  // "hiiii" is "hi", but "hello" keeps both
            continue;
        }
        words += letter;
    }
    if (words.back() != ' ') words += ' ';
    // Neighbours share a space, so the search goes on from the last space of the new form. In " r
    // r " the second " r " would be missed otherwise.
    for (const auto& [other, form] : same_)
        for (std::size_t at = 0; (at = words.find(other, at)) != words.npos; at += form.size() - 1)
            words.replace(at, other.size(), form);
    return words;
}

// "_lang=en_Hi" has its second "_" at 8, so nine characters go and "Hi" is left. Without a second
// "_" nothing is left.
Remark SmallTalk::read(std::string_view text) const {
    // Clients put the language before a letter, and a quotation of another one.
    if (text.starts_with("_lang=")) text.remove_prefix(std::min(text.find('_', 6), text.size() - 1) + 1);
    // Without a line break rfind gives npos, and npos + 1 is 0, so the text stays whole.
    if (text.starts_with('[')) text.remove_prefix(text.rfind('\n') + 1);
    std::vector<std::string> words = split(wordsOf(text));
    if (words.empty() || (text.size() <= 3 && std::ispunct(static_cast<unsigned char>(text[0]))))
        words = split(wordOfSigns(text));
    std::vector<bool> isFilling;
    for (const std::string& word : words)
        isFilling.push_back(isNumber(word) || std::ranges::any_of(topics_, [&word](const Topic& topic) {
                                return topic.fills && mentions({&word, 1}, topic);
                            }));

    Remark remark;
    std::size_t most = 0;
    // Only a higher count replaces the topic, so of equals the earlier in the file wins. A loose
    // topic is tried only while no other has been found.
    for (const Topic& topic : topics_) {
        if (topic.isGame && !remark.game && mentions(words, topic)) remark.game = &topic;
        if (topic.isGame || topic.fills || (topic.loose && remark.topic)) continue;
        const std::size_t clear = explained(words, isFilling, topic);
        if (clear > most) remark.topic = &topic;
        most = std::max(most, clear);
    }
    if (!remark.topic) {
        const Topic &neutral = topic("neutral"), &question = topic("question");
        remark.isLong = words.size() > briefLetter;
        // Russian questions may end with their "how" or "why".
        const bool asksLast = !words.empty() && isRussian(words.back()) && mentions({&words.back(), 1}, question);
        remark.topic = asksLast || text.find('?') != text.npos ? &question : &neutral;
        // The last name that fits wins, so thanks go before a question and a question before a
        // greeting. A long letter that merely begins with a greeting turns from neutral to
        // comfort, but one with a "?" stays a question.
        for (const char* name : {"greeting", "sorry", "question", "thanks"}) {
            const Topic& opened = topic(name);
            if (!mentions(words, opened, 2)) continue;
            // "Hi, they have given up on me" is more than a greeting.
            if (!remark.isLong || &opened == &question)
                remark.topic = &opened;
            else if (remark.topic == &neutral)
                remark.topic = &topic("comfort");
        }
        const Topic& opening = topic("opening");
        // No word counts as filling here, so the phrases of the opening have to account for each
        // word themselves.
        if (words.empty() || explained(words, std::vector<bool>(words.size()), opening)) remark.topic = &opening;
    }

    // Seven digits at most fit an int. The last number wins, and one that is itself a phrase of
    // the named game is no bet.
    for (const std::string& word : words)
        if (isNumber(word) && word.size() < 8 && !(remark.game && mentions({&word, 1}, *remark.game)))
            remark.bet = static_cast<int>(wire::number(word));
    const auto russian = std::ranges::count_if(words, isRussian);
    const auto english = std::ranges::count_if(
        words, [](unsigned char first) { return std::isalpha(first); },
        [](const std::string& word) { return word[0]; });
    // Words are counted by their first letter, and a tie goes to Russian. An opening with no more
    // than English words leaves the language unknown.
    if (russian && russian >= english)
        remark.language = Remark::Language::russian;
    else if (english && remark.topic != &topic("opening"))
        remark.language = Remark::Language::english;
    return remark;
}

}  // namespace localserver
