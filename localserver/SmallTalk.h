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
        invitation,  // one that nobody has asked for may follow
        company,     // he asks for an invitation: it is the answer, if somebody can wait for him at a table
        quiet        // nobody invites him for a while
    };

    /// In small letters, without apostrophes, with a comma between two. "hey*" begins a word, "=ok" is the whole
    /// letter. Empty for what nobody has understood.
    const char* words;
    std::span<const Saying> answers;  // none: they keep silent
    Then then = Then::nothing;
    bool matters = false;  // nothing else will do once all answers have been given
};

/// What a letter is about; there is a topic for any letter. The weightier of two topics has the lower address.
const Topic& topicOf(std::string_view letter);
/// For somebody who comes in, and for any letter whose own answers have all been given.
std::span<const Saying> greetings();
std::span<const Saying> neutral();

}  // namespace localserver
