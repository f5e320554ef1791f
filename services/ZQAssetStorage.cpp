/*
 * Finds, downloads and registers asset bundles. init() loads a catalogue and, if that names the
 * addresses, a list of bundle versions; the catalogue tells which bundle holds an asset, and the
 * version becomes part of the bundle's address. The download routines run on the application's
 * root: they fetch a bundle, open it, register its contents in m_assets or through its module, and
 * report with eventLoad. m_downloadQueue ties a game to the module it waits for, so a finished
 * module leads back to downloadGame() until no dependency is missing and the game's own bundle can
 * follow.
 */
#include "services/ZQAssetStorage.h"

#include "app/StartOptions.h"
#include "app/ZQApplication.h"
#include "app/ZQVRoot.h"
#include "core/ZQCallback.h"
#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "core/ZQEvent.h"
#include "core/ZQEventManager.h"
#include "core/ZQLocalizator.h"
#include "engine/Bundles.h"
#include "engine/Http.h"
#include "engine/Platform.h"
#include "engine/Sprite.h"
#include "engine/Template.h"
#include "services/ZQHttpData.h"
#include "services/ZQModule.h"
#include "session/ZQSession.h"

namespace ZQ::Common::Asset {
namespace {

// The common name of the routines started here, by which onDestroy() stops them together.
constexpr const char* routines = "ZQAssetStorage";

// Names both the module's template in the bundle and its key in m_assets: "chess" gives
// "chessModule".
std::string moduleName(const std::string& bundle) {
    return bundle + "Module";
}

}  // namespace

bool ZQAssetStorage::onStart() {
    auto* root = ZQApplication::root();
    auto* pack = root ? root->object().find<ZQAssetPack>() : nullptr;
    if (pack) pack->awake();
    m_assets.clear();
    m_downloadQueue.clear();
    if (auto* own = ZQAssetPack::defaultPack()) own->create();
    return true;
}

void ZQAssetStorage::onDestroy() {
    // The routines go on using this object after their waits, so they have to stop before it goes
    // away.
    if (auto* root = ZQApplication::root()) root->stopRoutine(routines);
    ZQObjectUpdate::onDestroy();
}

void ZQAssetStorage::run(engine::Routine routine) {
    if (auto* root = ZQApplication::root()) root->run(std::move(routine), routines);
}

bool ZQAssetStorage::finishInit(std::int64_t error) {
    eventSend(eventInit, this, error);
    return error == 0;
}

bool ZQAssetStorage::init() {
    logMsg("ZQAssetStorage init try...");
    eventSend(eventInitTry, this);
    if (m_dlc) {
        logMsg("fromWebResource...");
        // onLoadAssets() sends eventInit, also after a failure.
        return zqData()->fromWebResource("xml/assets.xml", zqCallback(this, &ZQAssetStorage::onLoadAssets));
    }
    logMsg("fromResource...");
    const ZQDataPtr catalogue = zqDataFromResource("xml/assets");
    if (!catalogue) {
        logMsg("init failed but it's ok");
        // Without m_dlc a missing catalogue is allowed and reported as success. In onLoadAssets()
        // the same lack is an error.
        return finishInit(0);
    }
    loadData(catalogue);
    if (m_bundlesUrl && m_bundlesXMLUrl) return loadBundles();
    logMsg("ZQAssetStorage init ok, no bundle-urls found");
    return finishInit(0);
}

void ZQAssetStorage::onLoadAssets(ZQEvent& e) {
    const ZQDataPtr catalogue = e.isOk() ? e.m_data.share<ZQData>() : nullptr;
    if (!catalogue) {
        logMsg("init failed");
        // An answer that is ok but holds no catalogue has no error code to pass on, so 1 stands
        // for it; 0 would be reported as success.
        finishInit(e.isOk() ? 1 : e.m_error);
        return;
    }
    loadData(catalogue);
    if (m_bundlesUrl && m_bundlesXMLUrl) {
        loadBundles();
        return;
    }
    logMsg("ZQAssetStorage init ok, no bundle-urls found");
    finishInit(0);
}

void ZQAssetStorage::loadData(const ZQDataPtr& catalogue) {
    m_assetDictionary = catalogue;
    if (auto* pack = ZQAssetPack::defaultPack()) pack->config(catalogue);
    // A missing attribute leaves the address as it was, so one that was set earlier stays in use.
    if (auto url = catalogue->attr("bundles_url")) m_bundlesUrl = std::move(url);
    if (auto url = catalogue->attr("bundles_xml_url")) m_bundlesXMLUrl = std::move(url);
    logMsg("data loaded");
}

bool ZQAssetStorage::loadBundles() {
    // The random word keeps caches on the way from answering with an old list.
    const std::string url = m_bundlesXMLUrl->empty() ? "" : *m_bundlesXMLUrl + "?" + ZQCommon::getRndWord(8);
    auto* session = ZQApplication::app()->session();
    // If the request can't be sent, eventInit goes out from here with error 1. The return value is
    // true even then, because the event alone tells the outcome.
    if (!session || !session->httpSend(url, zqCallback(this, &ZQAssetStorage::onLoadBundles))) finishInit(1);
    return true;
}

void ZQAssetStorage::onLoadBundles(ZQEvent& e) {
    if (e.isError()) {
        logMsg("load bundles is not ok");
        finishInit(e.m_error);
        return;
    }
    auto* exchange = e.m_data.as<Http::ZQHttpData>();
    // While the list is null, bundleVersion() answers 0 for every bundle.
    m_bundles = exchange ? exchange->responseData() : nullptr;
    logMsg(m_bundles ? "ZQAssetStorage init ok, bundles xml loaded" : "load bundles.xml failed");
    finishInit(m_bundles ? 0 : 1);
}

bool ZQAssetStorage::hasAvailableAsset(const std::string& name, const std::string& kind) const {
    const auto* pack = ZQAssetPack::defaultPack();
    return pack && pack->hasAvailableAsset(name, kind);
}

engine::Value ZQAssetStorage::getAsset(const std::string& name) const {
    const auto found = m_assets.find(name);
    return found == m_assets.end() ? engine::Value() : found->second;
}

std::shared_ptr<engine::Texture> ZQAssetStorage::getImage(const std::string& name) const {
    return getAsset(name).share<engine::Texture>();
}

engine::Object* ZQAssetStorage::getPrefab(const std::string& name) const {
    return getAsset(name).as<engine::Object>();
}

engine::Object* ZQAssetStorage::getGameObject(const std::string& name) const {
    const engine::Object* prefab = getPrefab(name);
    return prefab ? prefab->clone() : nullptr;
}

std::string ZQAssetStorage::bundleOf(const std::string& name, const std::string& kind) const {
    const auto* pack = ZQAssetPack::defaultPack();
    return pack ? pack->assetName(name, kind) : "";
}

// A row whose version text equals the client's wins at once; otherwise the closest lower version
// counts. For client 1.5 and rows 1.2, 1.4 and 1.6 that all list the bundle, the distances are
// 0.3, 0.1 and -0.1, so the row of 1.4 decides. With no match the version is 0.
std::int32_t ZQAssetStorage::bundleVersion(const std::string& bundle) const {
    const ZQDataPtr rows = m_bundles ? m_bundles->node("android") : nullptr;
    if (!rows) return 0;
    const std::string& version = ZQApplication::app()->version();
    const double own = ZQCommon::stringToDouble(version);
    // Starting with the client's own number leaves out rows whose version is 0 or less, as their
    // distance isn't smaller than this.
    double nearest = own;
    std::int32_t result = 0;
    for (const ZQDataPtr& row : rows->m_nodes) {
        const std::string text = row->attr("v").value_or("");
        const double below = own - ZQCommon::stringToDouble(text);
        if (below > 0 && below < nearest) {
            if (row->isAttr(bundle)) result = row->attrInt(bundle);
            nearest = below;
        }
        if (text == version && row->isAttr(bundle)) return row->attrInt(bundle);
    }
    return result;
}

// Bundle "chess" in version 7 ends in "/android/chess_7". Since the version is part of the
// address, a new version doesn't match a copy kept under the old address. Without an address from
// the catalogue, the server of the start options is used.
std::string ZQAssetStorage::urlOf(const std::string& bundle) const {
    return fmt::format("{}/android/{}_{}", m_bundlesUrl.value_or(startOptions().server), bundle, bundleVersion(bundle));
}

bool ZQAssetStorage::cachedModule(const std::string& bundle) const {
    using engine::Bundle;
    // A copy may be kept under its full address, its plain name or its name with the version, such
    // as "chess_7". The empty name that bundleOf() gives for an unknown asset never counts as
    // kept.
    return !bundle.empty() && (Bundle::kept(urlOf(bundle)) || Bundle::kept(bundle) ||
                               Bundle::kept(fmt::format("{}_{}", bundle, bundleVersion(bundle))));
}

void ZQAssetStorage::getSizeSpritePack(const std::string& bundle) {
    run(GetSizeOfModule(bundle));
}

// Asks for the headers alone, so the size is known without downloading the bundle. The name is
// taken by value because the routine may outlive the caller's string; the download routines do the
// same.
engine::Routine ZQAssetStorage::GetSizeOfModule(std::string bundle) {
    const auto request = engine::HttpRequest::make("HEAD", urlOf(bundle));
    request->send();
    const auto& answered = *request;
    co_await engine::finished(answered);
    // An error page has a length too, so a status of 400 or more must not pass for the bundle's
    // size.
    const bool good = request->ok() && request->status < 400;
    notify(eventSize, bundle, good ? request->answerHeaders["content-length"] : "", 0, true);
}

void ZQAssetStorage::notify(const char* event, const std::string& bundle, const std::string& data, std::int64_t error,
                            bool later) {
    const auto e = zqEvent(event, error, this, data, bundle);
    e->m_delay = later;
    if (auto* manager = ZQEventManager::manager()) manager->eventSend(e);
}

void ZQAssetStorage::fail(const std::string& bundle, const std::string& why, bool later) {
    logErr(fmt::format("'{}' cannot be loaded: {}", bundle, why));
    // The queue is emptied of these games before any event goes out, because a listener that is
    // called at once may start new downloads and change it. If two games wait for one module, two
    // events follow, each with the bundle of its game.
    std::vector<std::string> failed;
    std::erase_if(m_downloadQueue, [&](const Waiting& waiting) {
        if (waiting.bundle != bundle) return false;
        failed.push_back(bundleOf(waiting.game, "game"));
        return true;
    });
    if (failed.empty()) failed.push_back(bundle);
    for (const std::string& name : failed) notify(eventLoad, name, why, 1, later);
}

void ZQAssetStorage::downloadListed(const std::string& bundle, const std::string& asked) {
    const ZQDataPtr listed = m_assetDictionary && !bundle.empty() ? m_assetDictionary->node(bundle) : nullptr;
    if (!listed) return fail(bundle, fmt::format("no bundle has '{}'", asked), true);
    std::vector<std::string> names, kinds;
    // Each attribute of the bundle's node describes one asset: the attribute's name is the
    // asset's, and its value is the kind that unpackAsset() gets.
    for (const auto& [name, kind] : listed->m_attrs) {
        names.push_back(name);
        kinds.push_back(kind);
    }
    run(DownloadAndCacheModule(bundle, std::move(names), std::move(kinds)));
}

// Starts at most one download per call. For a game that needs modules A and B, the first call
// fetches A, the call after A's arrival fetches B, and the one after that finds nothing missing
// and fetches the game's bundle.
void ZQAssetStorage::downloadGame(const std::string& handle) {
    const std::string bundle = bundleOf(handle, "game");
    const ZQDataPtr listed = m_assetDictionary && !bundle.empty() ? m_assetDictionary->node(bundle) : nullptr;
    const ZQDataPtr dependencies = listed ? listed->node("dependencies") : nullptr;
    for (std::int32_t i = 0; dependencies && i < dependencies->attrCount(); ++i) {
        const std::string& module = dependencies->attrName(i);
        const std::string needed = bundleOf(module, "module");
        // moduleOf() adds this key only once the module is loaded, so a download still under way
        // doesn't count as present.
        if (m_assets.contains(moduleName(needed))) continue;
        // Asking again for a game that already waits for this module must not start a second
        // download.
        for (const Waiting& waiting : m_downloadQueue)
            if (waiting.game == handle && waiting.bundle == needed) return;  // on its way
        std::erase_if(m_downloadQueue, [&](const Waiting& waiting) { return waiting.game == handle; });
        // The entry has to be in the queue before the download starts: if the catalogue doesn't
        // list the module, fail() runs at once and needs the entry to report the game instead of
        // the module.
        m_downloadQueue.push_back({handle, needed});
        return downloadModule(module);
    }
    downloadListed(bundle, handle);
}

void ZQAssetStorage::downloadSpritePack(const std::string& bundle) {
    // Needs no entry in the catalogue: the pack is asked for one asset of its own name.
    run(DownloadAndCacheModule(bundle, {bundle}, {"Sprite"}));
}

std::shared_ptr<engine::Bundle> ZQAssetStorage::fetch(const std::string& bundle, const char* who, const char* gap) {
    m_progress = "0";
    const std::int32_t version = bundleVersion(bundle);
    logMsg(fmt::format("{} path={}{}version={}", who, urlOf(bundle), gap, version));
    auto request = engine::Bundle::fetch(urlOf(bundle), version);
    // This reference is weak and serves onUpdate(). The routine itself must hold the returned
    // pointer across its wait.
    m_request = request;
    return request;
}

bool ZQAssetStorage::open(const std::string& bundle, engine::Bundle& fetched) {
    m_request = nullptr;
    if (!fetched.error().empty()) {
        fail(bundle, fetched.error(), false);
        return false;
    }
    fetched.open(bundle);
    return true;
}

ZQAssetPack* ZQAssetStorage::moduleOf(const std::string& bundle) {
    const std::string name = moduleName(bundle);
    // A known module is returned as it is, so its languages aren't added and load() isn't called a
    // second time.
    if (auto* known = getAsset(name).as<ZQAssetPack>()) return known;
    const engine::Object* object = engine::templates::find(engine::resources::inPack(bundle, name));
    auto* module = object ? object->get<ZQAssetPack>() : nullptr;
    if (!module) return nullptr;
    if (auto* localizator = ZQLocalizator::localizator())
        localizator->addData(zqDataFromResource(engine::resources::inPack(bundle, "xml/localizator/languages")));
    module->load();
    // From here on downloadGame() treats a dependency on this module as met.
    m_assets[name] = module;
    return module;
}

engine::Routine ZQAssetStorage::DownloadAndCacheModule(std::string bundle, std::vector<std::string> names,
                                                       std::vector<std::string> kinds) {
    const auto request = fetch(bundle, "DownloadAndCacheModule", " ");
    const engine::Bundle& fetched = *request;
    co_await engine::finished(fetched);
    if (!open(bundle, *request)) co_return;
    ZQAssetPack* module = moduleOf(bundle);
    if (!module) {
        fail(bundle, "it has no module", true);
        co_return;
    }
    // The two lists run in parallel: kinds[i] belongs to names[i], so kinds must not be shorter.
    for (std::size_t i = 0; i < names.size(); ++i) module->unpackAsset(names[i], kinds[i]);
    // Resumes one game per finished download. That suffices when two games wait for the same
    // module, since downloadGame() started a download for each of them.
    const auto waiting = std::find_if(m_downloadQueue.begin(), m_downloadQueue.end(),
                                      [&](const Waiting& waiting) { return waiting.bundle == bundle; });
    if (waiting == m_downloadQueue.end()) {
        notify(eventLoad, bundle, bundle, 0, true);
        co_return;
    }
    // Copied first, because erasing the entry invalidates the iterator.
    const std::string game = waiting->game;
    m_downloadQueue.erase(waiting);
    downloadGame(game);
}

void ZQAssetStorage::downloadAssetBundle(const std::string& bundle) {
    const ZQDataPtr listed = m_assetDictionary ? m_assetDictionary->node(bundle) : nullptr;
    if (!listed) return;
    std::vector<std::string> names;
    for (const auto& asset : listed->m_attrs) names.push_back(asset.key);
    run(DownloadAndCacheAsset(bundle, std::move(names)));
}

engine::Routine ZQAssetStorage::DownloadAndCacheAsset(std::string bundle, std::vector<std::string> names) {
    const auto request = fetch(bundle, "DownloadAndCacheAsset", "  ");
    const engine::Bundle& fetched = *request;
    co_await engine::finished(fetched);
    if (!open(bundle, *request)) co_return;
    // Each name is tried as a template first, then as a picture in the bundle's "images/" folder.
    // A name that is neither, or a picture that can't be decoded, is skipped.
    for (const std::string& name : names) {
        if (auto* object = engine::templates::find(engine::resources::inPack(bundle, name))) {
            m_assets[name] = object;
        } else if (const auto file = engine::resources::read(engine::resources::inPack(bundle, "images/" + name))) {
            auto bitmap = engine::Bitmap::decode({reinterpret_cast<const std::uint8_t*>(file->data()), file->size()});
            if (bitmap) m_assets[name] = std::make_shared<engine::Texture>(*std::move(bitmap));
        }
    }
    notify(eventLoad, bundle, bundle, 0, false);
}

void ZQAssetStorage::onUpdate(std::int64_t) {
    if (!m_request) return;
    const std::string now = std::to_string(static_cast<int>(m_request->progress() * 100));
    // Stores the new percentage and takes the previous one in the same step, so that the two can
    // be compared.
    const std::string before = std::exchange(m_progress, now).value_or("0");
    // Logs when the first digit changes, which keeps the log short: 19 to 20 is logged, 20 to 21
    // isn't. An update that follows a 0 is logged too.
    if (now[0] != before[0] || before == "0") logMsg("download " + now + "%", "green");
}

void ZQAssetStorage::text(const std::string& text) {
    engine::openAddress(text);
}

}  // namespace ZQ::Common::Asset
