#pragma once
#include "engine/Component.h"

/// Keeps its object at the wanted size, or at the screen's with so much added on each side where that is smaller.
class BasePopupLayout : public engine::Component {
public:
    float desiredWithd = 0, desiredHeight = 0, xMargins = 0, yMargins = 0;

protected:
    void engineUpdate() override;
};

class NotificationLayout : public BasePopupLayout {};
