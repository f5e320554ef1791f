#pragma once
#include <map>

#include "engine/Component.h"
#include "engine/Template.h"

class ZQVObject;

namespace ZQ::Modules::Prefab {

/// The templates of scenes and modals by their names in lower case. The client has one storage. Every module has its
/// own too, and copies its templates into the client's.
class ZQVPrefabStorage : public engine::Component {
public:
    using View = engine::Template<ZQVObject>;
    using Views = std::map<std::string, View, std::less<>>;

    static void setInstance(ZQVPrefabStorage* storage) { m_instance = storage; }
    static ZQVPrefabStorage* getInstance() { return m_instance; }

    // The client's template with that name, whether in upper or lower case; null if there is none.
    static ZQVObject* scene(std::string_view name);
    static ZQVObject* modal(std::string_view name) { return find(&ZQVPrefabStorage::m_modals, name); }

    void create();
    /// Adds what lies in the folders "scenes" and "modals" of a pack's templates.
    void collect(const std::string& pack);

    /// The scenes that the navigator opens by itself. Unless a template says otherwise, they are ZQSAppLoad,
    /// ZQSNotFound and ZQSDownloading.
    View sceneAppLoad, sceneNotFound, sceneDownloading;
    std::vector<View> scenes, modals;
    Views m_scenes, m_modals;
    static inline engine::WeakRef<ZQVPrefabStorage> m_instance;

private:
    static ZQVObject* find(Views ZQVPrefabStorage::*views, std::string_view name);
};

}  // namespace ZQ::Modules::Prefab

using ZQ::Modules::Prefab::ZQVPrefabStorage;
