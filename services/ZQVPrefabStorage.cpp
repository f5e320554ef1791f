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
        .maybe("sceneAppLoad", &ZQVPrefabStorage::sceneAppLoad)
        .maybe("sceneNotFound", &ZQVPrefabStorage::sceneNotFound)
        .maybe("sceneDownloading", &ZQVPrefabStorage::sceneDownloading)
        .field("scenes", &ZQVPrefabStorage::scenes)
        .field("modals", &ZQVPrefabStorage::modals);

void add(ZQVPrefabStorage::Views& views, const ZQVPrefabStorage::View& view) {
    views[lowerCase(view.name())] = view;
}

}  // namespace

ZQVObject* ZQVPrefabStorage::find(Views ZQVPrefabStorage::*views, std::string_view name) {
    if (!m_instance) return nullptr;
    const Views& known = m_instance.get()->*views;
    const auto found = known.find(lowerCase(name));
    return found == known.end() ? nullptr : found->second.get();
}

void ZQVPrefabStorage::create() {
    m_scenes.clear();
    m_modals.clear();
    for (const View& view : scenes) add(m_scenes, view);
    for (const View& view : modals) add(m_modals, view);
}

void ZQVPrefabStorage::collect(const std::string& pack) {
    for (auto& [kind, views] : {std::pair{"scenes", &m_scenes}, {"modals", &m_modals}})
        for (std::string& name : engine::templates::names(engine::resources::inPack(pack, kind)))
            add(*views, View(std::move(name)));
    for (auto& [name, special] : {std::pair{"zqsappload", &sceneAppLoad},
                                  {"zqsnotfound", &sceneNotFound},
                                  {"zqsdownloading", &sceneDownloading}})
        if (const auto found = m_scenes.find(name); special->empty() && found != m_scenes.end())
            *special = found->second;
}

}  // namespace ZQ::Modules::Prefab
