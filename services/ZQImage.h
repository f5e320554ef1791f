#pragma once
#include "core/Names.h"
#include "core/ZQObject.h"

namespace engine {
class Texture;
}

namespace ZQ::Common {

/// One picture.
class ZQImage : public ZQObject {
public:
    std::shared_ptr<engine::Texture> m_image;
};

}  // namespace ZQ::Common
