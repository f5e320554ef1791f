#pragma once
#include "ui/ZQVObject.h"

namespace engine {
class Text;
}

namespace ZQ::Match3 {

class Match3Window;

/// Shows what each kind of match is worth at the present price, from three in a row to a lightning.
class ZQVMatch3PayTable : public ZQVObject {
public:
    void initScores(const Match3Window& window);

    std::vector<engine::WeakRef<engine::Text>> m_combs;
};

}  // namespace ZQ::Match3
