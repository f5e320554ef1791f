#pragma once
#include <vector>

#include "engine/WeakRef.h"
#include "game/table/BoardFold.h"

namespace ZQ::Slot::Slots {

/// A machine's reels and its controls. In a wide window these stand in a frame beside that of the reels: as high as it,
/// and higher where they need it.
class MachineFold : public ZQ::Game::Common::BoardFold {
public:
    using Parts = std::vector<engine::WeakRef<engine::Object>>;

    void arrange(int axis) override;

    /// What only an upright window shows, and what only a wide one does.
    Parts m_upright, m_sideways;
    /// The reels' frame on the board.
    engine::WeakRef<engine::Object> m_frame;
    /// Between the controls and the edges of their place beside the reels; below them its own padding serves.
    engine::Vec4 framed{0};

protected:
    void engineResized() override;

private:
    bool sideways_ = false;
};

}  // namespace ZQ::Slot::Slots
