#pragma once
#include "ui/ZQVModal.h"

namespace ZQ::Common::Modal {

/// A table's chat and nothing else, which games may use instead of ZQVGameChatModal. It closes when the table opens
/// another modal.
class ZQVGameChat : public ZQVModal {
public:
    void onHardBackButtonPress() override { onCloseTouch(); }
    void onCloseTouch();
};

}  // namespace ZQ::Common::Modal

using ZQ::Common::Modal::ZQVGameChat;
