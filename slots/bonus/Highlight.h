#pragma once
#include <vector>

#include "engine/WeakRef.h"

namespace ZQ::Slot::Common {
class ZQGameButton;
}

namespace ZQ::Slot::Bonus {

using Buttons = std::vector<engine::WeakRef<Common::ZQGameButton>>;

/// The outlines that show where the player can press. One outline moves over the buttons that can be used. While the
/// pointer is on a button, all others have none. A button needs a "Frame" for it, or an image with an outline.
class Highlight {
public:
    Buttons buttons;

    /// Outlines the first button, or none.
    void reset(bool first);
    void step();
    static void outline(const Common::ZQGameButton& button, bool on);
    static bool isOutlined(const Common::ZQGameButton& button);

private:
    void only(const Common::ZQGameButton* button);
};

}  // namespace ZQ::Slot::Bonus
