#pragma once
#include "core/Names.h"
#include "core/ZQMObject.h"

namespace ZQ::Models {

/// Base of what the user store keeps one of for each id, and of the records below it.
class Stored : public ZQMObject {
public:
    using ZQMObject::ZQMObject;
    /// The application's.
    static ZQStorage* m_storage();
};

}  // namespace ZQ::Models
