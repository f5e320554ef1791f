#pragma once
#include "tops/ZQVTopsList.h"

class ZQVCompetition;
namespace ZQ::Models {
class ZQMCompetition;
}

/// The games to choose from, and the competitions of the chosen one.
class ZQVTopCompetition : public ZQVTopsList, public IZQVTop {
public:
    void onAwake() override;
    void onCreate() override;
    using ZQVTopsList::topOpen;
    void topOpen(const std::string& name) override;

    engine::WeakRef<engine::Text> m_captionUsers, m_caption2;
    engine::WeakRef<engine::Image> m_image;
    engine::WeakRef<ZQVCompetition> m_competition;
    std::shared_ptr<ZQ::Models::ZQMCompetition> m_comp;
};
