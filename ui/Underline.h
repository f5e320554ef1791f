#pragma once
#include "engine/Component.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

/// Draws a line under the end of the text on the same object, from one of its characters on.
class Underline : public engine::Component {
public:
    int underlineStart = 0, underlineEnd = 0;
    engine::WeakRef<engine::Text> text;
    engine::WeakRef<engine::Object> lineGameObject;
    engine::WeakRef<engine::Image> lineImage;

protected:
    void engineStart() override;
    void engineLateUpdate() override;
};
