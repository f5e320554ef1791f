#pragma once
#include "core/ZQMObject.h"

namespace ZQ::Models {

/// A topic of the help, known by its key.
class ZQMHelp : public ZQMObject {
public:
    using ZQMObject::ZQMObject;
};

}  // namespace ZQ::Models
