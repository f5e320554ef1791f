#include "engine/Class.h"
#include "games/common/ZQVCarpet.h"

namespace ZQ::Game::Blackjack {

/// The module that all blackjack tables share.
class ZQBlackjackCommonModule : public TableModule {};

static const auto declaration =
    engine::Class<ZQBlackjackCommonModule>("ZQ::Game::Blackjack::ZQBlackjackCommonModule").base<TableModule>();

}  // namespace ZQ::Game::Blackjack
