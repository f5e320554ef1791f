#pragma once
#include "games/common/CameraRig.h"

namespace ZQ::Game::Blackjack::Content {

class CameraManager : public CameraRig<CameraManager> {};

/// For developers who try a table out.
class DebugManager : public SceneOnly<DebugManager> {
public:
    bool forceMobile = false;
};

}  // namespace ZQ::Game::Blackjack::Content
