#pragma once
#include <map>
#include <vector>

#include "core/Names.h"
#include "core/ZQObjectUpdate.h"

namespace engine {
class Bundle;
class Object;
class Routine;
class Texture;
}  // namespace engine

namespace ZQ::Common::Asset {

class ZQAssetPack;

/// Downloads bundles with scenes, modals, games and sprites that the client doesn't have itself. Knows which bundle has
/// what, which version of it this client uses, and whether it is on the device already. The module in a bundle
/// registers its contents.
class ZQAssetStorage : public ZQObjectUpdate {
public:
    static constexpr const char* eventInitTry = "event/assetstorage/init/try";
    static constexpr const char* eventInit = "event/assetstorage/init";
    /// A bundle was downloaded and registered, or that failed. The info is the bundle's name. The data is the name too,
    /// or the reason of the failure. A module that was downloaded for a game isn't reported itself: its game is.
    static constexpr const char* eventLoad = "event/assetstorage/load";
    /// The data is the size in bytes as a text, empty when it could not be found out; the info names the bundle.
    static constexpr const char* eventSize = "event/assetstorage/size";

    bool onStart() override;
    void onUpdate(std::int64_t now) override;
    void onDestroy() override;

    /// Reads the catalogue, then the list of versions. eventInit reports the result.
    bool init();
    bool isDlc() const { return m_dlc; }
    const std::optional<std::string>& progress() const { return m_progress; }
    virtual bool hasAvailableAsset(const std::string& name, const std::string& kind) const;

    engine::Value getAsset(const std::string& name) const;
    std::shared_ptr<engine::Texture> getImage(const std::string& name) const;
    engine::Object* getPrefab(const std::string& name) const;
    engine::Object* getGameObject(const std::string& name) const;

    /// The bundle that has this asset; empty if there is none.
    std::string bundleOf(const std::string& name, const std::string& kind) const;
    std::int32_t bundleVersion(const std::string& bundle) const;
    bool cachedModule(const std::string& bundle) const;
    bool hasCachedScene(const std::string& name) const { return cachedModule(bundleOf(name, "scene")); }
    bool hasCachedModule(const std::string& name) const { return cachedModule(bundleOf(name, "module")); }
    bool hasCachedGame(const std::string& name) const { return cachedModule(bundleOf(name, "game")); }
    bool hasCachedSpritePack(const std::string& bundle) const { return cachedModule(bundle); }
    void getSizeScene(const std::string& name) { getSizeSpritePack(bundleOf(name, "scene")); }
    void getSizeModule(const std::string& name) { getSizeSpritePack(bundleOf(name, "module")); }
    void getSizeGame(const std::string& name) { getSizeSpritePack(bundleOf(name, "game")); }
    void getSizeSpritePack(const std::string& bundle);

    void downloadScene(const std::string& name) { downloadListed(bundleOf(name, "scene"), name); }
    void downloadModule(const std::string& name) { downloadListed(bundleOf(name, "module"), name); }
    /// First downloads the modules that the game needs and the client doesn't have yet.
    void downloadGame(const std::string& handle);
    void downloadSpritePack(const std::string& bundle);
    /// For a bundle without a module: its assets are registered one by one.
    void downloadAssetBundle(const std::string& bundle);
    /// Opens an address outside of the client.
    void text(const std::string& text);

    engine::Routine GetSizeOfModule(std::string bundle);
    engine::Routine DownloadAndCacheModule(std::string bundle, std::vector<std::string> names,
                                           std::vector<std::string> kinds);
    engine::Routine DownloadAndCacheAsset(std::string bundle, std::vector<std::string> names);

    /// One download, for a view that shows several side by side.
    struct ZQAssetDownload {
        std::string m_type, m_url, m_name;
        engine::WeakRef<engine::Bundle> m_request;
        std::string m_progress;
    };
    /// A game that waits for the module of a bundle.
    struct Waiting {
        std::string game, bundle;
    };

    /// The latest download's progress in whole percent.
    std::optional<std::string> m_progress;
    bool m_dlc = false;
    engine::WeakRef<engine::Bundle> m_request;
    std::optional<std::string> m_bundlesUrl, m_bundlesXMLUrl;
    ZQDataPtr m_bundles;
    std::map<std::string, engine::Value> m_assets;
    ZQDataPtr m_assetDictionary;
    std::vector<Waiting> m_downloadQueue;

private:
    bool finishInit(std::int64_t error);
    void onLoadAssets(ZQEvent& e);
    void loadData(const ZQDataPtr& catalogue);
    bool loadBundles();
    void onLoadBundles(ZQEvent& e);
    static void run(engine::Routine routine);

    std::string urlOf(const std::string& bundle) const;
    std::shared_ptr<engine::Bundle> fetch(const std::string& bundle, const char* who, const char* gap);
    /// Opens a downloaded bundle. If the download failed, reports that and returns false.
    bool open(const std::string& bundle, engine::Bundle& fetched);
    void downloadListed(const std::string& bundle, const std::string& asked);
    /// The module in an opened bundle, loaded and ready; null if there is none.
    ZQAssetPack* moduleOf(const std::string& bundle);
    void notify(const char* event, const std::string& bundle, const std::string& data, std::int64_t error, bool later);
    /// Reports that `bundle` couldn't be loaded. If games wait for it, reports each of them as failed instead. With
    /// `later`, the event is sent only after the present call, in which the caller couldn't receive it yet.
    void fail(const std::string& bundle, const std::string& why, bool later);
};

}  // namespace ZQ::Common::Asset
