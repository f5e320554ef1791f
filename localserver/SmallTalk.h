#pragma once
#include <iosfwd>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace localserver {

/// A sentence in both languages. "{city}" and the like stand for facts about the speaker.
struct Saying {
    std::string english, russian;
    std::string game = {};  // the game that it is about; empty for most
};

/// Something that players write about, and what made-up people answer. `localserver/talk.txt` explains the fields.
struct Topic {
    /// A word, or several in a row. Letters of all alphabets take one byte each here.
    struct Phrase {
        std::vector<std::string> words;
        bool isWhole = false;  // only filling words may stand beside it
    };

    std::string name;
    std::vector<Phrase> phrases;
    std::vector<Saying> answers;  // if there are none, nobody answers
    bool isGame = false, quiet = false, matters = false, invites = false, meets = false, comes = false, loose = false;
    bool fills = false, easy = false, sad = false, small = false;

    /// Whether a second person may add something.
    bool isCommon() const { return !small && !matters && !meets && !comes; }
};

/// The meaning that was found in a player's letter.
struct Remark {
    enum class Language { unknown, english, russian };

    const Topic* topic = nullptr;  // the more important of two topics has the lower address
    const Topic* game = nullptr;   // that the letter names
    int bet = 0;                   // the bet that it names, in chips
    bool isLong = false;           // too long for a shout, and no topic explains it
    Language language = Language::unknown;
};

/// The topics of small talk, read from a file. A file with a mistake throws a std::runtime_error that names the line.
class SmallTalk {
public:
    SmallTalk(const std::string& file, std::istream&& lines);

    Remark read(std::string_view text) const;
    /// Whether a letter has this word, in capitals or small letters.
    bool names(std::string_view letter, std::string_view word) const {
        return wordsOf(letter).find(wordsOf(word)) != std::string::npos;
    }
    const Topic& topic(std::string_view name) const;
    const Topic* find(std::string_view name) const;  // null if there is none
    /// Returns the topic to answer instead of `topic` to a player who has written about `earlier` shortly before.
    const Topic& after(const Topic& earlier, const Topic& topic) const;
    /// The game whose rooms have this handle. Null for games that nobody plays together.
    const Topic* gameOf(std::string_view handle) const;

private:
    std::string wordsOf(std::string_view text, std::string_view marks = {}) const;
    void readLine(const std::string& line);

    std::vector<std::pair<std::string, std::string>> same_;  // a word's other form, and the form that phrases use
    std::vector<Topic> topics_;
    std::string game_;  // of the sentences that are being read
};

}  // namespace localserver
