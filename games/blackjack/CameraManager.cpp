/*
 * Registers the blackjack table's cameras and the developers' switch with the engine, by class and
 * field name; the cameras' behaviour comes from CameraRig, and forceMobile is false unless
 * something sets it.
 */
#include "games/blackjack/CameraManager.h"

#include "engine/Class.h"

namespace ZQ::Game::Blackjack::Content {

static const auto cameras = engine::Class<CameraManager>("ZQ::Game::Blackjack::Content::CameraManager")
                                .field("desktopCameras", &CameraManager::desktopCameras)
                                .field("mobileCameras", &CameraManager::mobileCameras);
static const auto debug = engine::Class<DebugManager>("ZQ::Game::Blackjack::Content::DebugManager")
                              .field("forceMobile", &DebugManager::forceMobile);

}  // namespace ZQ::Game::Blackjack::Content
