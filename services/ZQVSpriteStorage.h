#pragma once
#include <map>

#include "engine/Component.h"
#include "engine/Sprite.h"

namespace ZQ::Modules::Prefab {

class ZQVSpriteCollection : public engine::Component {
public:
    std::vector<engine::SpritePtr> m_sprites;
    std::string m_name, m_tags;
};

/// Sprites by collection and name, whether in upper or lower case. The client has one storage, for sprites that it
/// doesn't ship itself. Every module has its own too, and copies its collections into the client's.
class ZQVSpriteStorage : public engine::Component {
public:
    using Collection = std::map<std::string, engine::SpritePtr>;

    static void setInstance(ZQVSpriteStorage* storage) { m_instance = storage; }
    static ZQVSpriteStorage* getInstance() { return m_instance; }
    /// A collection that a module registered hides the client's own of that name.
    static engine::SpritePtr getSprite(const std::string& collection, const std::string& name);
    static bool isCollection(const std::string& name);

    void create();
    /// Adds the sprites of a pack.
    void collect(const std::string& pack);

    std::vector<engine::WeakRef<ZQVSpriteCollection>> m_collections;
    std::map<std::string, Collection> m_sprites;
    static inline engine::WeakRef<ZQVSpriteStorage> m_instance;
};

}  // namespace ZQ::Modules::Prefab

using ZQ::Modules::Prefab::ZQVSpriteCollection;
using ZQ::Modules::Prefab::ZQVSpriteStorage;
