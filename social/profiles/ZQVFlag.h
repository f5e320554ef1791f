#pragma once
#include "ui/ZQVObject.h"

namespace engine {
class Image;
}

/// The flag of a country.
class ZQVFlag : public ZQVObject {
public:
    /// The template's own sprite stands for a country without a flag.
    void setFlag(std::int32_t number);

    engine::Ref<engine::Image> m_mainFlag;
};
