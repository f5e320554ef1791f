#pragma once
#include "engine/Template.h"
#include "ui/ZQVModal.h"

class ZQVFaceButton;
namespace engine {
class Image;
}  // namespace engine

/// The drawn faces that the client ships, to choose the own picture from. Another button leads to the device's gallery.
/// The result comes with the events of ZQMedia.
class ZQVModalFaces : public ZQVModal {
public:
    void onAwake() override;
    /// `face` is the path of its resource.
    void choose(const std::string& face);
    void onOtherPress();
    void onClosePress();
    void onHardBackButtonPress() override { onClosePress(); }

    engine::WeakRef<engine::Object> m_place;
    engine::Template<ZQVFaceButton> m_button;

private:
    void leave();
};

class ZQVFaceButton : public ZQVObject {
public:
    void show(const std::string& face);
    void onClick();

    engine::WeakRef<engine::Image> m_image;

private:
    std::string face_;
};
