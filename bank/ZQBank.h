#pragma once
#include "core/Names.h"
#include "core/ZQObject.h"

namespace ZQ::Modules::Bank {

/// Sells chips and hands out free ones.
class ZQBank : public ZQObject {};

}  // namespace ZQ::Modules::Bank
