#pragma once
#include <deque>

#include "ui/ZQVObject.h"

namespace engine {
class CanvasGroup;
class Image;
class Text;
}  // namespace engine
namespace ZQ::Models {
class ZQMUserAward;
}

/// The medal of a tournament that the player has won, over the whole screen: gold for 5.5 s, with what it has brought,
/// silver and bronze smaller and for a shorter time. It waits until it disturbs nothing.
class TournamentWin : public ZQVObject {
public:
    using Award = std::shared_ptr<ZQ::Models::ZQMUserAward>;
    /// The place in a tournament that the award is for, 1 to 3; 0 for any other award.
    static int placeOf(const ZQ::Models::ZQMUserAward& award);
    /// Shows it as soon as the player has no chips on a table, nothing moves, and nothing is asked or typed. Calls
    /// ZQContact::awardShown() then. The end of the session drops what still waits: the server tells of it again.
    static void celebrate(const Award& award);
    /// The back key: whether a medal is on the screen. It goes, unless it has just come.
    static bool closeOnTop();
    void onPress();

    engine::WeakRef<engine::Object> m_body, m_stage, m_medal, m_rays, m_raysBack, m_chip;
    engine::WeakRef<engine::CanvasGroup> m_fade;
    engine::WeakRef<engine::Image> m_disc;
    engine::WeakRef<engine::Text> m_title, m_sum, m_words;

protected:
    void engineUpdate() override;

private:
    static bool disturbs();
    void begin(const Award& award);
    void draw();
    void rain() const;

    static inline engine::WeakRef<TournamentWin> current_;

    std::deque<Award> waiting_;
    double free_ = 0;                 // since when it would disturb nothing
    double passed_ = 0, length_ = 0;  // of what is on the screen, in seconds; no length: nothing is
    std::int64_t prize_ = 0;
    int place_ = 0;
};
