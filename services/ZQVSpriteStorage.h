#pragma once
#include <memory>
#include <string>

namespace engine {
class Sprite;
}

/// Every sprite by collection and name, without regard to case.
class ZQVSpriteStorage {
public:
    static std::shared_ptr<const engine::Sprite> getSprite(const std::string& collection, const std::string& name);
};
