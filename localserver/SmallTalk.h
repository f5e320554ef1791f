#pragma once
#include <span>
#include <string_view>

namespace localserver {

/// A sentence in both languages. "{}" stands for what is played.
struct Saying {
    const char* english;
    const char* russian;
};

/// Something that players write about, and what made-up people answer.
struct Topic {
    enum class Then {
        nothing,
        invitation,  // an invitation that nobody has asked for may follow
        company,     // the player asks for company: the answer is an invitation, if the speaker can wait at a table
        quiet        // nobody invites the player for a while
    };

    /// Words and phrases that belong to the topic, in small letters, without apostrophes, separated by commas. "hey*"
    /// begins a word, "=ok" is the whole letter. Empty for letters that no topic fits.
    const char* words;
    std::span<const Saying> answers;  // if there are none, nobody answers
    Then then = Then::nothing;
    bool matters = false;  // its answers are given again once all have been used; other topics go on with neutral()
};

/// The topic of a letter; there is one for any letter. The more important of two topics has the lower address.
const Topic& topicOf(std::string_view letter);
/// For players who come in.
std::span<const Saying> greetings();
/// For any letter whose own answers have all been given.
std::span<const Saying> neutral();

}  // namespace localserver
