#pragma once
#include <deque>

#include "ui/ZQVObject.h"

class Celebration;
namespace engine {
class CanvasGroup;
class Image;
class Text;
}  // namespace engine
namespace ZQ::Models {
class ZQMUserAward;
}

/// Shows the medal of a tournament that the player has won, and the prize, over the whole screen. Silver and bronze are
/// smaller than gold, and shown for a shorter time. The medal waits until it disturbs nothing.
class TournamentWin : public ZQVObject {
public:
    using Award = std::shared_ptr<ZQ::Models::ZQMUserAward>;
    /// The place in a tournament that the award is for, 1 to 3; 0 for any other award.
    static int placeOf(const ZQ::Models::ZQMUserAward& award);
    /// Shows the medal as soon as the player is at no table, nothing moves, and nothing is asked or typed. Then calls
    /// ZQContact::awardShown(). The end of the session drops the medals that still wait: the server sends them again.
    static void celebrate(const Award& award);
    /// Whether the next medal is about to be shown. Other news wait for it.
    static bool isDue() { return current_ && current_->isDue_; }
    /// For the back key: closes the medal, unless it has just come. Returns false if none is on the screen.
    static bool closeOnTop();
    void onPress();

    engine::WeakRef<engine::Object> m_body, m_stage, m_medal;
    engine::WeakRef<Celebration> m_celebration;
    engine::WeakRef<engine::CanvasGroup> m_fade;
    engine::WeakRef<engine::Image> m_disc;
    engine::WeakRef<engine::Text> m_title, m_sum, m_words;

protected:
    void engineUpdate() override;

private:
    bool isTyping();
    static bool disturbs();
    void begin(const Award& award);
    void draw();

    static inline engine::WeakRef<TournamentWin> current_;

    std::deque<Award> waiting_;
    bool isDue_ = false;
    double free_ = 0;                 // since when a medal would disturb nothing
    double emptySince_ = 0;           // since when the input in which the player edits has been empty
    double passed_ = 0, length_ = 0;  // seconds of the medal on the screen: passed, in all. No length: there is none
    std::int64_t prize_ = 0;
    int place_ = 0;
};
