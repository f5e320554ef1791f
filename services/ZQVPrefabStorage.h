#pragma once
#include <map>

#include "engine/Component.h"
#include "engine/Template.h"

class ZQVObject;

namespace ZQ::Modules::Prefab {

/// The templates of scenes and modals by their names in lower case. One storage is the client's; every module has its
/// own, whose templates it copies into that one.
class ZQVPrefabStorage : public engine::Component {
public:
    using View = engine::Template<ZQVObject>;
    using Views = std::map<std::string, View, std::less<>>;

    static void setInstance(ZQVPrefabStorage* storage) { m_instance = storage; }
    static ZQVPrefabStorage* getInstance() { return m_instance; }

    // What the client has under that name, without regard to case; null when there is none.
    static ZQVObject* scene(std::string_view name);
    static ZQVObject* modal(std::string_view name) { return find(&ZQVPrefabStorage::m_modals, name); }

    void create();
    /// Adds what lies in the folders "scenes" and "modals" of a pack's templates.
    void collect(const std::string& pack);

    /// What the navigator opens by itself: unless a template says otherwise, the scenes ZQSAppLoad, ZQSNotFound and
    /// ZQSDownloading.
    View sceneAppLoad, sceneNotFound, sceneDownloading;
    std::vector<View> scenes, modals;
    Views m_scenes, m_modals;
    static inline engine::WeakRef<ZQVPrefabStorage> m_instance;

private:
    static ZQVObject* find(Views ZQVPrefabStorage::*views, std::string_view name);
};

}  // namespace ZQ::Modules::Prefab

using ZQ::Modules::Prefab::ZQVPrefabStorage;
