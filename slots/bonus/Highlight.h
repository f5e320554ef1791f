#pragma once
#include <vector>

#include "engine/WeakRef.h"

namespace ZQ::Slot::Common {
class ZQGameButton;
}

namespace ZQ::Slot::Bonus {

using Buttons = std::vector<engine::WeakRef<Common::ZQGameButton>>;

/// The outlines that show where one can press: one walks over the buttons that can be used, and stays away while the
/// pointer is on one of them. A button has a "Frame" for it, or a picture with an outline.
class Highlight {
public:
    Buttons buttons;

    /// Nothing, or only the first.
    void reset(bool first);
    void step();
    static void outline(const Common::ZQGameButton& button, bool on);
    static bool isOutlined(const Common::ZQGameButton& button);

private:
    void only(const Common::ZQGameButton* button);
};

}  // namespace ZQ::Slot::Bonus
