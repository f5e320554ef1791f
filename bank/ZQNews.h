#pragma once
#include "core/Names.h"
#include "core/ZQObject.h"

namespace ZQ::Modules::News {

/// The house's news.
class ZQNews : public ZQObject {};

}  // namespace ZQ::Modules::News
