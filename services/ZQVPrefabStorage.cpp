/*
 * Finds scenes and modals by name, regardless of case, in the storage set as the instance.
 * create() fills the maps from the declared lists, collect() adds the templates of a pack, and
 * scene() lets the special scenes go before the ordinary ones.
 */
#include "services/ZQVPrefabStorage.h"

#include "engine/Class.h"
#include "engine/Resources.h"
#include "engine/Utf8.h"
#include "ui/ZQVObject.h"

namespace ZQ::Modules::Prefab {
using engine::lowerCase;
namespace {

const engine::Class<ZQVPrefabStorage> declaration =
    engine::Class<ZQVPrefabStorage>("ZQ::Modules::Prefab::ZQVPrefabStorage")
        .optional("sceneAppLoad", &ZQVPrefabStorage::sceneAppLoad)
        .optional("sceneNotFound", &ZQVPrefabStorage::sceneNotFound)
        .optional("sceneDownloading", &ZQVPrefabStorage::sceneDownloading)
        .field("scenes", &ZQVPrefabStorage::scenes)
        .field("modals", &ZQVPrefabStorage::modals);

/// The names that the client knows its special scenes by.
constexpr std::pair<std::string_view, ZQVPrefabStorage::View ZQVPrefabStorage::*> specials[] = {
    {"zqsappload", &ZQVPrefabStorage::sceneAppLoad},
    {"zqsnotfound", &ZQVPrefabStorage::sceneNotFound},
    {"zqsdownloading", &ZQVPrefabStorage::sceneDownloading}};

// A later view with the same name replaces the earlier one.
void add(ZQVPrefabStorage::Views& views, const ZQVPrefabStorage::View& view) {
    views[lowerCase(view.name())] = view;
}

}  // namespace

// The member pointer selects the map to search. Null if there is no storage or the name is
// unknown.
ZQVObject* ZQVPrefabStorage::find(Views ZQVPrefabStorage::*views, std::string_view name) {
    if (!m_instance) return nullptr;
    const Views& known = m_instance.get()->*views;
    const auto found = known.find(lowerCase(name));
    return found == known.end() ? nullptr : found->second.get();
}

/// Looks at the special scenes first: a module may have brought its own, whatever their names.
ZQVObject* ZQVPrefabStorage::scene(std::string_view name) {
    const std::string wanted = lowerCase(name);
    for (const auto& [known, special] : specials) {
        const View view = m_instance ? m_instance.get()->*special : View();
        // A special scene answers to the client's name for it and to its own: one set as
        // sceneNotFound is found as "zqsnotfound" too.
        if (!view.empty() && (wanted == known || wanted == lowerCase(view.name()))) return view.get();
    }
    return find(&ZQVPrefabStorage::m_scenes, name);
}

void ZQVPrefabStorage::create() {
    // Clears collected views as well, so collect() has to follow create(). The special scenes are
    // not reset.
    m_scenes.clear();
    m_modals.clear();
    for (const View& view : scenes) add(m_scenes, view);
    for (const View& view : modals) add(m_modals, view);
}

void ZQVPrefabStorage::collect(const std::string& pack) {
    for (auto& [kind, views] : {std::pair{"scenes", &m_scenes}, {"modals", &m_modals}})
        for (std::string& name : engine::templates::names(engine::resources::inPack(pack, kind)))
            add(*views, View(std::move(name)));
    // A pack fills a special scene only if it is still empty, so the first one found stays. The
    // names in specials are lower case like the keys of the map, so they can be looked up
    // directly.
    for (const auto& [name, special] : specials)
        if (const auto found = m_scenes.find(name); (this->*special).empty() && found != m_scenes.end())
            this->*special = found->second;
}

}  // namespace ZQ::Modules::Prefab
