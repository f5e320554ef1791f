#include "services/ZQVSpriteStorage.h"

#include "engine/Class.h"
#include "engine/Resources.h"
#include "engine/Utf8.h"

namespace ZQ::Modules::Prefab {
using engine::lowerCase;
namespace {

const engine::Class<ZQVSpriteCollection> collection =
    engine::Class<ZQVSpriteCollection>("ZQ::Modules::Prefab::ZQVSpriteCollection")
        .field("m_sprites", &ZQVSpriteCollection::m_sprites)
        .field("m_name", &ZQVSpriteCollection::m_name)
        .field("m_tags", &ZQVSpriteCollection::m_tags);
const engine::Class<ZQVSpriteStorage> declaration =
    engine::Class<ZQVSpriteStorage>("ZQ::Modules::Prefab::ZQVSpriteStorage")
        .field("m_collections", &ZQVSpriteStorage::m_collections);

/// The part of "collection/name" after the slash, in lower case.
std::string keyOf(const engine::Sprite& sprite) {
    return lowerCase(std::string_view(sprite.name).substr(sprite.name.find('/') + 1));
}

}  // namespace

engine::SpritePtr ZQVSpriteStorage::getSprite(const std::string& collection, const std::string& name) {
    if (m_instance) {
        const auto registered = m_instance->m_sprites.find(lowerCase(collection));
        if (registered != m_instance->m_sprites.end()) {
            const auto sprite = registered->second.find(lowerCase(name));
            return sprite == registered->second.end() ? nullptr : sprite->second;
        }
    }
    return engine::sprites::find(collection + "/" + name);
}

bool ZQVSpriteStorage::isCollection(const std::string& name) {
    return (m_instance && m_instance->m_sprites.contains(lowerCase(name))) || !engine::sprites::names(name).empty();
}

void ZQVSpriteStorage::create() {
    m_sprites.clear();
    for (ZQVSpriteCollection* collection : m_collections) {
        if (!collection) continue;
        Collection& sprites = m_sprites[lowerCase(collection->m_name)];
        for (const auto& sprite : collection->m_sprites)
            if (sprite) sprites[keyOf(*sprite)] = sprite;
    }
}

void ZQVSpriteStorage::collect(const std::string& pack) {
    for (const std::string& collection : engine::sprites::collections(pack))
        for (const std::string& name : engine::sprites::names(engine::resources::inPack(pack, collection)))
            if (auto sprite = engine::sprites::find(engine::resources::inPack(pack, name)))
                m_sprites[collection][keyOf(*sprite)] = std::move(sprite);
}

}  // namespace ZQ::Modules::Prefab
