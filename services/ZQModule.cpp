/*
 * Collects the assets of the client and of its bundles, and answers which bundle holds an asset
 * that isn't loaded yet. The default module publishes its own storages as the shared ones in
 * awake(), so that has to happen before another module unpacks. create() then loads a module into
 * its own storages, and for a bundle's module copies the result into the shared ones. Separately,
 * config() fills the catalogue maps that hasAvailableAsset() and assetName() search.
 */
#include "services/ZQModule.h"

#include "app/ZQApplication.h"
#include "core/ZQData.h"
#include "engine/Class.h"
#include "engine/Resources.h"
#include "engine/Utf8.h"
#include "engine/World.h"
#include "services/ZQVGameStorage.h"
#include "services/ZQVPrefabStorage.h"
#include "services/ZQVSpriteStorage.h"
#include "ui/ZQVObject.h"

using engine::lowerCase;

namespace ZQ::Common::Asset {
namespace {

// A constant at namespace scope, so the class is declared to the engine during static
// initialization, without a call from elsewhere.
const engine::Class<ZQAssetPack> declaration = engine::Class<ZQAssetPack>("ZQ::Common::Asset::ZQAssetPack")
                                                   .field("m_isDefaultPack", &ZQAssetPack::m_isDefaultPack)
                                                   .field("m_specific", &ZQAssetPack::m_specific);

}  // namespace

void ZQAssetPack::create() {
    const auto* app = ZQApplication::app();
    const auto isFor = [&](const char* kind, bool device) {
        // A kind that m_specific doesn't mention passes on every device. With "pad" on a phone the
        // pad test fails and create() stops; an empty m_specific passes all three tests, even
        // without an app.
        return device || m_specific.find(kind) == std::string::npos;
    };
    if (!isFor("phone", app && app->isPhone()) || !isFor("pad", app && app->isPad()) ||
        !isFor("pc", app && app->isPc()))
        return;
    // load() has to come first, since unpackAllAssets() copies what it gathered. The default pack
    // skips the copy: its storages already are the shared ones.
    load();
    if (!m_isDefaultPack) unpackAllAssets();
}

void ZQAssetPack::config(const ZQDataPtr& catalogue) {
    // Maps each asset to the name of its bundle. If two bundles list the same asset, the later one
    // wins.
    for (const ZQDataPtr& bundle : catalogue->m_nodes)
        for (const auto& asset : bundle->m_attrs) m_availableAssets[asset.key] = bundle->name();
}

bool ZQAssetPack::hasAvailableAsset(const std::string& name, const std::string&) const {
    return m_availableAssets.contains(name);
}

std::string ZQAssetPack::assetName(const std::string& name, const std::string&) const {
    const auto found = m_availableAssets.find(name);
    return found == m_availableAssets.end() ? "" : found->second;
}

}  // namespace ZQ::Common::Asset

namespace ZQ::Modules::Prefab {
namespace {

const engine::Class<ZQModule> declaration = engine::Class<ZQModule>("ZQ::Modules::Prefab::ZQModule")
                                                .base<ZQAssetPack>()
                                                .optional("m_prefabStorage", &ZQModule::m_prefabStorage)
                                                .optional("m_gameStorage", &ZQModule::m_gameStorage)
                                                .optional("m_spriteStorage", &ZQModule::m_spriteStorage)
                                                .field("modules", &ZQModule::modules);

constexpr std::string_view ending = "Module";

/// The name under which bundles may list the description of a game: "zqslotsgusardescription" for "slots_gusar".
std::string descriptionKey(const std::string& handle) {
    std::string key = lowerCase(handle);
    std::erase(key, '_');
    return "zq" + key + "description";
}

// Searches the values, which are bundle names here, so it has to walk the whole map instead of
// using the key.
bool hasValue(const std::map<std::string, std::string>& map, const std::string& value) {
    return std::any_of(map.begin(), map.end(), [&](const auto& entry) { return entry.second == value; });
}

template <class Map>
void addAll(const Map& from, Map& to) {
    // Replaces entries of the same name and leaves the others in `to` alone.
    for (const auto& [name, held] : from) to[name] = held;
}

}  // namespace

void ZQModule::ownStorages() {
    const auto own = [this]<class T>(engine::WeakRef<T>& storage) {
        // A storage that is already set is kept, then one on the same object is used, and only
        // then is a new one added. That makes repeated calls harmless: load() calls this again
        // after awake().
        if (!storage) storage = get<T>();
        if (!storage) storage = object().add<T>();
    };
    own(m_gameStorage);
    own(m_prefabStorage);
    own(m_spriteStorage);
}

std::string ZQModule::pack() const {
    const std::string& name = object().name();
    // "GusarModule" gives "Gusar". A name without the ending, or the bare "Module", gives an empty
    // string, which load() takes as having no bundle folder.
    return name.ends_with(ending) ? name.substr(0, name.size() - ending.size()) : "";
}

void ZQModule::awake() {
    if (!m_isDefaultPack) return;
    // config() only adds to these maps, so entries from an earlier catalogue would stay if they
    // weren't cleared here.
    for (auto* available :
         {&m_availableGames, &m_availableScenes, &m_availableModals, &m_availableSprites, &m_availableModules})
        available->clear();
    ownStorages();
    // Needs ownStorages() before it, or the shared references could be set from empty ones. From
    // here on, what other modules unpack lands in this module's storages.
    ZQVPrefabStorage::m_instance = m_prefabStorage;
    ZQVSpriteStorage::m_instance = m_spriteStorage;
    ZQVGameStorage::m_instance = m_gameStorage;
    g_defaultPack = this;
}

void ZQModule::config(const ZQDataPtr& catalogue) {
    for (const ZQDataPtr& bundle : catalogue->m_nodes)
        for (const auto& [asset, kind] : bundle->m_attrs) {
            // The value of the attribute is the kind, compared with its case. Only games get a
            // lower-case key, because assetName() and descriptionKey() look them up in lower case;
            // the other kinds must be asked for exactly as listed.
            if (kind == "Sprite") m_availableSprites[asset] = bundle->name();
            if (kind == "Game") m_availableGames[lowerCase(asset)] = bundle->name();
            if (kind == "Scene") m_availableScenes[asset] = bundle->name();
            if (kind == "Modal") m_availableModals[asset] = bundle->name();
            if (kind == "Module") m_availableModules[asset] = bundle->name();
        }
}

const std::map<std::string, std::string>* ZQModule::catalogueOf(const std::string& kind) const {
    const std::string lower = lowerCase(kind);
    if (lower == "sprite") return &m_availableSprites;
    if (lower == "scene") return &m_availableScenes;
    if (lower == "modal") return &m_availableModals;
    if (lower == "module") return &m_availableModules;
    // Also the result for "game", whose names follow other rules and are handled by the callers
    // before they come here.
    return nullptr;
}

bool ZQModule::hasAvailableGame(const std::string& name) const {
    // `name` may be the name of a bundle, or a handle whose description some bundle lists.
    return hasValue(m_availableGames, name) || m_availableGames.contains(descriptionKey(name));
}

bool ZQModule::hasAvailableAsset(const std::string& name, const std::string& kind) const {
    if (lowerCase(kind) == "game") return hasAvailableGame(name);
    const auto* available = catalogueOf(kind);
    return available && available->contains(name);
}

std::string ZQModule::assetName(const std::string& name, const std::string& kind) const {
    if (lowerCase(kind) == "game") {
        if (hasValue(m_availableGames, name)) return name;
        // If a bundle "gusar" lists the game "ZQSlotsGusarDescription", then "slots_gusar" misses
        // as a plain key, but its description key "zqslotsgusardescription" finds "gusar".
        for (const std::string& key : {lowerCase(name), descriptionKey(name)})
            if (const auto found = m_availableGames.find(key); found != m_availableGames.end()) return found->second;
        return {};
    }
    const auto* available = catalogueOf(kind);
    if (!available) return {};
    const auto found = available->find(name);
    return found == available->end() ? "" : found->second;
}

void ZQModule::load() {
    ownStorages();
    m_gameStorage->create();
    m_prefabStorage->create();
    m_spriteStorage->create();
    // Works on a copy, so the names found in the folder below aren't appended to `modules` again
    // with each load.
    std::vector<engine::Template<ZQModule>> all = modules;
    // A module that is neither the default one nor named after a bundle has no folder to collect
    // from. The modules listed in its field are still created.
    if (const std::string own = pack(); m_isDefaultPack || !own.empty()) {
        const std::string lying = m_isDefaultPack ? "" : own;
        m_gameStorage->collect(lying);
        m_prefabStorage->collect(lying);
        if (!m_isDefaultPack) m_spriteStorage->collect(lying);  // the client's own sprites are found without a storage
        for (std::string& name : engine::templates::names(engine::resources::inPack(lying, "modules")))
            all.emplace_back(std::move(name));
    }
    m_modules.clear();
    for (ZQModule* module : all) {
        // Skips templates that don't resolve, and this module itself, which would otherwise create
        // itself without end.
        if (!module || module == this) continue;
        module->create();
        // A bundle's module keeps a copy of each submodule among the templates, under its
        // lower-case name, where unpackAsset() finds it when the module is asked for.
        if (!m_isDefaultPack)
            m_modules[lowerCase(module->object().name())] =
                module->object().clone(&engine::world().templates())->get<ZQModule>();
    }
}

void ZQModule::unpackAsset(const std::string& asset, const std::string& kind) {
    const std::string name = lowerCase(asset);
    const auto copy = [&](const auto& from, auto& to) {
        // Copies nothing if this module lacks the name, so an entry that is already shared
        // survives.
        if (const auto found = from.find(name); found != from.end()) to[name] = found->second;
    };
    auto* prefabs = ZQVPrefabStorage::m_instance.get();
    auto* games = ZQVGameStorage::m_instance.get();
    auto* sprites = ZQVSpriteStorage::m_instance.get();
    // The shared storages exist only after the default module's awake(); until then there is
    // nothing to unpack into.
    if (!prefabs || !games || !sprites) return;
    if (kind == "Scene") {
        copy(m_prefabStorage->m_scenes, prefabs->m_scenes);
    } else if (kind == "Modal") {
        copy(m_prefabStorage->m_modals, prefabs->m_modals);
    } else if (kind == "Game") {
        // Games are keyed by handle but asked for by their own name, so all are compared, with
        // their case. Each handle whose game matches is registered.
        for (const auto& [handle, game] : m_gameStorage->m_games)
            if (game.name() == asset) games->m_games[handle] = game;
    } else if (kind == "Module") {
        const auto found = m_modules.find(name);
        ZQModule* module = found == m_modules.end() ? nullptr : found->second.get();
        if (!module) return;
        // The copy is moved from the templates into the world before it is created. Without an
        // object "Modules" it is created where it is.
        if (auto* place = engine::world().find("Modules", false)) module->object().setParent(place);
        module->create();
    } else if (kind == "Sprite") {
        // Collections that are already known are passed over, unlike in unpackAllAssets(), which
        // replaces them.
        for (const auto& [collection, held] : m_spriteStorage->m_sprites)
            if (!ZQVSpriteStorage::isCollection(collection)) sprites->m_sprites[collection] = held;
    }
}

void ZQModule::unpackAllAssets() {
    auto* prefabs = ZQVPrefabStorage::m_instance.get();
    auto* games = ZQVGameStorage::m_instance.get();
    auto* sprites = ZQVSpriteStorage::m_instance.get();
    if (!prefabs || !games || !sprites) return;
    // The names of the special scenes are replaced only where this module sets one; an empty name
    // keeps the client's scene.
    for (const auto special :
         {&ZQVPrefabStorage::sceneAppLoad, &ZQVPrefabStorage::sceneNotFound, &ZQVPrefabStorage::sceneDownloading})
        if (!(m_prefabStorage->*special).empty()) prefabs->*special = m_prefabStorage->*special;
    addAll(m_prefabStorage->m_scenes, prefabs->m_scenes);
    addAll(m_prefabStorage->m_modals, prefabs->m_modals);
    addAll(m_gameStorage->m_games, games->m_games);
    addAll(m_spriteStorage->m_sprites, sprites->m_sprites);
}

}  // namespace ZQ::Modules::Prefab
