#pragma once
#include "core/Names.h"

namespace ZQ::Common::Sound {

/// The sounds of the house, by what they are for.
class ISounds {
public:
    virtual ~ISounds() = default;
};

}  // namespace ZQ::Common::Sound
