/*
 * Asks the application for its user store on every call.
 */
#include "models/Stored.h"

#include "app/ZQApplication.h"

namespace ZQ::Models {

ZQStorage* Stored::m_storage() {
    return ZQApplication::app()->storage();
}

}  // namespace ZQ::Models
