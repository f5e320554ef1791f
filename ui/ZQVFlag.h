#pragma once
#include "ui/ZQVObject.h"

namespace engine {
class Image;
class Sprite;
}  // namespace engine

/// The flag of a country.
class ZQVFlag : public ZQVObject {
public:
    /// Null for a country without one.
    static std::shared_ptr<const engine::Sprite> sprite(std::int32_t number);
    /// The template's own sprite stands for a country without a flag.
    void setFlag(std::int32_t number);

    engine::WeakRef<engine::Image> m_mainFlag;
};
