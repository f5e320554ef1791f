#pragma once
#include <vector>

#include "engine/WeakRef.h"
#include "game/table/BoardFold.h"

namespace ZQ::Slot::Slots {

/// Lays out a machine's reels and its controls. In a wide window the controls stand beside the reels, in a frame as
/// high as that of the reels, or higher if they need it.
class MachineFold : public ZQ::Game::Common::BoardFold {
public:
    using Parts = std::vector<engine::WeakRef<engine::Object>>;

    void arrange(int axis) override;

    /// `m_upright` are shown only in an upright window, `m_sideways` only in a wide one.
    Parts m_upright, m_sideways;
    /// The reels' frame on the board.
    engine::WeakRef<engine::Object> m_frame;
    /// The padding of the controls beside the reels. In an upright window, they have the padding of their own layout.
    engine::Vec4 framed{0};

protected:
    void engineResized() override;

private:
    bool sideways_ = false;
};

}  // namespace ZQ::Slot::Slots
