/*
 * Gets an image and hands it out as a texture, with one shared picker object holding the size
 * limit and the state of the request. PickImage() opens the gallery and onPicked() reads the
 * chosen file, while WriteResult() and OutputRoutine() bring in a path or a URL. These routes meet
 * in finish(), which ends in imageUploaded() or Close(). Both of those clear the choosing flag,
 * send the final event and enable the sleep that PickImage() disabled.
 */
#include "services/ZQMedia.h"

#include <filesystem>
#include <fstream>

#include "app/ZQApplication.h"
#include "app/ZQVRoot.h"
#include "core/ZQError.h"
#include "core/ZQEventManager.h"
#include "engine/Http.h"
#include "engine/Log.h"
#include "engine/Services.h"
#include "ui/ZQVModalManager.h"

namespace ZQ::Common::Media {
namespace {

void announce(const char* event, engine::Value data = {}, std::int64_t error = 0) {
    if (auto* manager = ZQEventManager::manager()) manager->eventSend(manager, event, std::move(data), error);
}

void sleeps(bool on) {
    if (auto* app = ZQApplication::app()) on ? app->sleepEnable() : app->sleepDisable();
}

void finish(const engine::TexturePtr& picture, const std::string& from) {
    if (picture) return ZQMedia::imageUploaded(picture);
    engine::logError("Couldn't load texture from {}", from);
    ZQMedia::Close(ZQError::errorUnknown);
}

}  // namespace

ZQMedia& ZQMedia::picker() {
    static ZQMedia picker;
    return picker;
}

void ZQMedia::takePhoto() {
    announce(eventCameraOpen);
    ZQApplication::app()->modalmanager()->modalShow("ZQVModalCamera", {}, true);
}

void ZQMedia::PickImage(int maxSize) {
    sleeps(false);
    // Size and flag are stored before pick(), because onPicked() reads m_maxSize when the answer
    // comes.
    picker().m_maxSize = maxSize;
    picker().m_choosing = true;
    engine::PhotoPicker& gallery = engine::PhotoPicker::get();
    gallery.permission.connect(&picker(), &ZQMedia::onPermission);
    gallery.picked.connect(&picker(), &ZQMedia::onPicked);
    gallery.pick(picker().localizable("camera.select"), "image/png");
}

void ZQMedia::onPermission(const std::string& result) {
    engine::logInfo("Permission result: {}", result);
    m_available = result != "Unavailable";
}

/// Disconnects first: somebody else may use the picker next.
void ZQMedia::onPicked(const std::optional<std::string>& file) {
    engine::PhotoPicker::get().picked.disconnect(this, &ZQMedia::onPicked);
    engine::logInfo("Image path: {}", file.value_or(""));
    // No file closes with 0, unless onPermission() was told "Unavailable", which closes with
    // noChooser.
    if (!file) return Close(m_available ? 0 : noChooser);
    std::ifstream bytes(*file, std::ios::binary);
    finish(decode(std::string(std::istreambuf_iterator<char>(bytes), {}), m_maxSize), *file);
}

void ZQMedia::WriteResult(const std::vector<std::string>& paths) {
    std::error_code none;
    auto* root = ZQApplication::root();
    if (!paths.empty() && root)
        root->run(OutputRoutine("file://" + std::filesystem::absolute(paths[0], none).string()));
}

// The URL is taken by value: the coroutine may be suspended at co_await and still needs it
// afterwards for finish().
engine::Routine ZQMedia::OutputRoutine(std::string url) {
    constexpr std::string_view file = "file://";
    if (url.starts_with(file)) {
        std::ifstream bytes(url.substr(file.size()), std::ios::binary);
        finish(decode(std::string(std::istreambuf_iterator<char>(bytes), {}), longestSide), url);
        co_return;
    }
    const auto request = engine::HttpRequest::make("GET", url);
    request->send();
    const auto& answered = *request;
    co_await engine::finished(answered);
    // Anything but a 200 whose body decodes gives a null picture, so finish() logs the URL and
    // closes with errorUnknown.
    finish(request->ok() && request->status == 200 ? decode(request->answer) : nullptr, url);
}

void ZQMedia::imageUploaded(const engine::TexturePtr& texture) {
    picker().m_choosing = false;
    announce(eventCameraTake, texture);
    sleeps(true);
}

void ZQMedia::Close(std::int64_t error) {
    engine::PhotoPicker& gallery = engine::PhotoPicker::get();
    // Disconnected before withdraw(), so that a late answer from the gallery can't reach
    // onPicked() for a request that has ended.
    gallery.picked.disconnect(&picker(), &ZQMedia::onPicked);
    gallery.withdraw();
    picker().m_choosing = false;
    announce(eventCameraClose, {}, error);
    sleeps(true);
}

engine::TexturePtr ZQMedia::decode(std::string_view file, int maxSize) {
    auto picture = engine::Bitmap::decode({reinterpret_cast<const std::uint8_t*>(file.data()), file.size()}, maxSize);
    return picture ? std::make_shared<engine::Texture>(*std::move(picture)) : nullptr;
}

engine::Bitmap ZQMedia::square(const engine::Bitmap& picture) {
    // For 640 by 480 the side is 480 and the part starts at x 80, y 0. Halves round down, so an
    // odd spare column stays on the right.
    const int side = std::min(picture.width, picture.height);
    return picture.part((picture.width - side) / 2, (picture.height - side) / 2, side, side);
}

}  // namespace ZQ::Common::Media
