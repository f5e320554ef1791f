#pragma once
#include <cstdint>
#include <map>
#include <memory>
#include <vector>

#include "core/Names.h"

// Names that all code of a table uses, declared without their headers.

namespace ZQ::Models {
class ZQMPlace;
}
namespace ZQ::Game {
class ZQAGame;
}
namespace ZQ::Game::Common {
class IZQVGame;
class IZQVGameConvention;
class IZQVGamePlace;
class IZQVGamePlaceMy;
class IZQVGameUser;
class ZQMGame;
class ZQMGameContext;
class ZQMGameConvention;
class ZQMGamePlace;
class ZQMGameResult;
class ZQMGameRoundResult;
class ZQMGameUser;

using ZQMGameContextPtr = std::shared_ptr<ZQMGameContext>;
using ZQMGamePlacePtr = std::shared_ptr<ZQMGamePlace>;
using ZQMGamePlaces = std::vector<ZQMGamePlacePtr>;
using ZQMGameResultPtr = std::shared_ptr<ZQMGameResult>;
using ZQMGameRoundResultPtr = std::shared_ptr<ZQMGameRoundResult>;
using ZQMGameUserPtr = std::shared_ptr<ZQMGameUser>;
/// The new position of a seat, by its present number. Both count from 1.
using PlaceOrder = std::map<std::int32_t, std::int32_t>;
}  // namespace ZQ::Game::Common

using ZQ::Game::ZQAGame;
using ZQ::Game::Common::PlaceOrder;
using ZQ::Game::Common::ZQMGameContextPtr;
using ZQ::Game::Common::ZQMGamePlacePtr;
using ZQ::Game::Common::ZQMGamePlaces;
using ZQ::Game::Common::ZQMGameResultPtr;
using ZQ::Game::Common::ZQMGameRoundResultPtr;
using ZQ::Game::Common::ZQMGameUserPtr;
using ZQ::Models::ZQMPlace;
