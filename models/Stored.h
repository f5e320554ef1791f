#pragma once
#include "core/Names.h"
#include "core/ZQMObject.h"

namespace ZQ::Models {

/// Base of the models of which the user store keeps one for each id, and of the records within them.
class Stored : public ZQMObject {
public:
    using ZQMObject::ZQMObject;
    /// The application's user store.
    static ZQStorage* m_storage();
};

}  // namespace ZQ::Models
