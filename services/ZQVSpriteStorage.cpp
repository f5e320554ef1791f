#include "services/ZQVSpriteStorage.h"

#include "engine/Sprite.h"

std::shared_ptr<const engine::Sprite> ZQVSpriteStorage::getSprite(const std::string& collection,
                                                                  const std::string& name) {
    return engine::sprites::find(collection + "/" + name);
}
