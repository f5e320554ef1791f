#pragma once
#include "core/ZQMObject.h"

namespace ZQ::Game::Common {

/// Base of every model at a table in play.
class ZQMGameObject : public ZQMObject {
public:
    using ZQMObject::ZQMObject;
};

/// Base of models that the player touches or that move: cards, pieces, the table itself.
class ZQMActiveObject : public ZQMGameObject {
public:
    using ZQMGameObject::ZQMGameObject;
};

}  // namespace ZQ::Game::Common

using ZQ::Game::Common::ZQMActiveObject;
using ZQ::Game::Common::ZQMGameObject;
