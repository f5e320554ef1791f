#pragma once
#include "ui/ZQVModal.h"

namespace ZQ::Common::Modal {

/// A table's chat and nothing else: games may name it in place of the large one. It makes room for whatever their table
/// opens.
class ZQVGameChat : public ZQVModal {
public:
    void onHardBackButtonPress() override { onCloseTouch(); }
    void onCloseTouch();
};

}  // namespace ZQ::Common::Modal

using ZQ::Common::Modal::ZQVGameChat;
