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

/// The boosters that the player has, as switches with their counts, in the order of Match3Model::Booster. One that is
/// on waits for the touch of a piece; a further move comes at once.
class ZQVMatch3Boosters : public ZQVObject {
public:
    void onStart() override { init(); }
    void init();
    /// The number of the one that is on, 0 for none.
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
