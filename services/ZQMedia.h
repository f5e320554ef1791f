#pragma once
#include "core/Names.h"
#include "core/ZQObject.h"
#include "engine/Routine.h"
#include "engine/Sprite.h"

namespace ZQ::Common::Media {

/// Gets an image from the player, from the gallery or the camera. It ends with one of two events: eventCameraTake, with
/// the image's texture as data, or eventCameraClose. To ask for an image, first call Close(), which ends the request of
/// anybody else. Then subscribe to both events and ask. After either event, unsubscribe from both.
class ZQMedia : public ZQObject {
public:
    static constexpr const char* eventCameraOpen = "/event/user/camera/open";
    static constexpr const char* eventCameraTake = "/event/user/camera/take";
    static constexpr const char* eventCameraClose = "/event/user/camera/close";

    /// The longest side of a photo that the player chose, in pixels.
    static constexpr int longestSide = 1024;

    static void takePhoto();
    static void uploadPhoto(const std::string& evnt = {}, int dimension = 0) { PickImage(longestSide); }
    static void PickImage(int maxSize);
    /// Takes the first of these files as the player's choice.
    static void WriteResult(const std::vector<std::string>& paths);
    static engine::Routine OutputRoutine(std::string url);
    static void imageUploaded(const engine::TexturePtr& texture);
    static void imageUploaded(const engine::SpritePtr& sprite) { imageUploaded(sprite->texture); }
    /// Ends the choice without an image. `error` isn't 0 if the chosen file can't be read as an image, or if the device
    /// has nothing to choose with (noChooser).
    static void Close(std::int64_t error = 0);
    static constexpr std::int64_t noChooser = 2;
    /// Whether the player is choosing, maybe in another window.
    static bool isChoosing() { return picker().m_choosing; }
    /// Returns the key of the text that explains an error of Close() to the player.
    static const char* textOf(std::int64_t error) {
        return error == noChooser ? "camera.noChooser" : "camera.unreadable";
    }

    /// Decodes a PNG or JPEG, and makes it smaller if a side is longer than `maxSize` allows. Null for everything else.
    static engine::TexturePtr decode(std::string_view file, int maxSize = 0);
    /// The largest square in the middle of the image.
    static engine::Bitmap square(const engine::Bitmap& picture);

private:
    static ZQMedia& picker();
    void onPermission(const std::string& result);
    void onPicked(const std::optional<std::string>& file);

    int m_maxSize = 0;
    bool m_available = true, m_choosing = false;
};

}  // namespace ZQ::Common::Media

using ZQ::Common::Media::ZQMedia;
