#pragma once
#include "ui/ZQVObject.h"

namespace engine {
class Image;
}
namespace ZQ::Game::Common {
class ZQGameToggle;
}

namespace ZQ::Match3 {

class Match3Window;

/// The player's boosters as switches with their counts, in the order of Match3Model::Booster. A booster that is
/// switched on waits until the player touches a piece. Only Steps, which gives another move, acts at once.
class ZQVMatch3Boosters : public ZQVObject {
public:
    void onStart() override { init(); }
    void init();
    /// The booster that is switched on; 0 if none is.
    std::int32_t toggleOn() const;
    void boosterUse(std::int32_t id);
    void onToggleChanged();

    std::vector<engine::WeakRef<ZQ::Game::Common::ZQGameToggle>> m_toggles;
    std::vector<engine::WeakRef<engine::Image>> m_images;

private:
    void show(std::size_t at);

    engine::WeakRef<Match3Window> m_match3;
};

}  // namespace ZQ::Match3
