#pragma once
#include "core/Names.h"
#include "core/ZQObject.h"
#include "engine/Routine.h"
#include "engine/Sprite.h"

namespace ZQ::Common::Media {

/// Gets a picture from the player, from the gallery or the camera. However that ends, an event tells it: "take" with
/// the picture as a texture, or "close". Who wants the picture calls Close(), which ends the waiting of whoever asked
/// before, then subscribes to both and asks, and subscribes to neither after one.
class ZQMedia : public ZQObject {
public:
    static constexpr const char* eventCameraOpen = "/event/user/camera/open";
    static constexpr const char* eventCameraTake = "/event/user/camera/take";
    static constexpr const char* eventCameraClose = "/event/user/camera/close";

    /// Of a photo that the player chose, in pixels.
    static constexpr int longestSide = 1024;

    static void takePhoto();
    static void uploadPhoto(const std::string& evnt = {}, int dimension = 0) { PickImage(longestSide); }
    /// `folder` is where the gallery begins, if it can.
    static void PickImage(int maxSize, const std::string& folder = {});
    /// The first of these files.
    static void WriteResult(const std::vector<std::string>& paths);
    static engine::Routine OutputRoutine(std::string url);
    static void imageUploaded(const engine::TexturePtr& texture);
    static void imageUploaded(const engine::SpritePtr& sprite) { imageUploaded(sprite->texture); }
    /// There is no picture; with an error when the chosen file can't be read as one, or nothing is there to choose
    /// with.
    static void Close(std::int64_t error = 0);
    static constexpr std::int64_t noChooser = 2;
    /// The player is choosing, maybe in another window.
    static bool isChoosing() { return picker().m_choosing; }
    /// The key of what a player reads about such an error.
    static const char* textOf(std::int64_t error) {
        return error == noChooser ? "camera.noChooser" : "camera.unreadable";
    }

    /// PNG or JPEG, made smaller when a side is longer than allowed; null for everything else.
    static engine::TexturePtr decode(std::string_view file, int maxSize = 0);
    /// The largest square in the middle.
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
