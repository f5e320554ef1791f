#pragma once
#include "social/profiles/ZQVUser.h"

/// A player among the best: the place, the name and a number. The own name is golden, that of a player who is offline
/// is paler. A ring of gold, silver or bronze marks the first three.
class PlayerRow : public ZQVUserCell {
public:
    engine::WeakRef<engine::Text> m_topPlace, m_rate;
    engine::WeakRef<engine::Image> ring;

protected:
    void showPlayer(const std::shared_ptr<ZQMUser>& user, std::int32_t place, std::string value);
    void engineUpdate() override;
};
