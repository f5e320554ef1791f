#pragma once
#include <map>

#include "core/Names.h"
#include "engine/Component.h"
#include "engine/Template.h"

class ZQVObject;

namespace ZQ::Common::Asset {

/// Brings assets to the client. The pack on the root view is the default pack: it holds what the client ships, and
/// knows from the catalogue which bundle has which other asset.
class ZQAssetPack : public engine::Component {
public:
    static ZQAssetPack* defaultPack() { return g_defaultPack; }

    /// Loads the pack and registers all its assets, if it is for this kind of device.
    virtual void create();
    virtual void config(const ZQDataPtr& catalogue);
    virtual bool hasAvailableAsset(const std::string& name, const std::string& kind) const;
    /// The bundle that has this asset; empty if there is none.
    virtual std::string assetName(const std::string& name, const std::string& kind) const;
    virtual void awake() {}
    virtual void load() {}
    virtual void unpackAsset(const std::string& asset, const std::string& kind) {}
    virtual void unpackAllAssets() {}

    static inline engine::WeakRef<ZQAssetPack> g_defaultPack;
    bool m_isDefaultPack = false;
    std::string m_specific;  // the kinds of device that it is for: "phone", "pad" or "pc"; all if empty
    std::map<std::string, std::string> m_availableAssets;
};

}  // namespace ZQ::Common::Asset

namespace ZQ::Modules::Prefab {

class ZQVGameStorage;
class ZQVPrefabStorage;
class ZQVSpriteStorage;

/// A set of scenes, modals, games and sprites, in storages of its own, and of further modules. It includes every
/// template in the folders "scenes", "modals", "games" and "modules": the default module those of the client, a
/// bundle's module those of the bundle. The module of a bundle B is named B followed by "Module".
class ZQModule : public Common::Asset::ZQAssetPack {
public:
    void awake() override;
    void config(const std::shared_ptr<Common::ZQData>& catalogue) override;
    bool hasAvailableAsset(const std::string& name, const std::string& kind) const override;
    std::string assetName(const std::string& name, const std::string& kind) const override;
    void load() override;
    /// `kind` is "Scene", "Modal", "Game", "Module" or "Sprite". "Sprite" registers all collections that are new,
    /// whatever `asset` is.
    void unpackAsset(const std::string& asset, const std::string& kind) override;
    void unpackAllAssets() override;

    bool hasAvailableScene(const std::string& name) const { return m_availableScenes.contains(name); }
    bool hasAvailableGame(const std::string& name) const;
    bool hasAvailableModal(const std::string& name) const { return m_availableModals.contains(name); }
    bool hasAvailableModule(const std::string& name) const { return m_availableModules.contains(name); }
    bool hasAvailableSprite(const std::string& name) const { return m_availableSprites.contains(name); }

    engine::WeakRef<ZQVPrefabStorage> m_prefabStorage;
    engine::WeakRef<ZQVGameStorage> m_gameStorage;
    engine::WeakRef<ZQVSpriteStorage> m_spriteStorage;
    std::vector<engine::Template<ZQModule>> modules;
    std::map<std::string, engine::WeakRef<ZQModule>> m_modules;
    std::map<std::string, std::string> m_availableGames, m_availableScenes, m_availableModals, m_availableSprites,
        m_availableModules;

private:
    void ownStorages();
    std::string pack() const;
    const std::map<std::string, std::string>* catalogueOf(const std::string& kind) const;
};

}  // namespace ZQ::Modules::Prefab

using ZQ::Common::Asset::ZQAssetPack;
using ZQ::Modules::Prefab::ZQModule;
