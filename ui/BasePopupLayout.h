#pragma once
#include "engine/Component.h"

/// Keeps its object at the desired size, but at most as large as the screen with these margins added on each side.
class BasePopupLayout : public engine::Component {
public:
    float desiredWithd = 0, desiredHeight = 0, xMargins = 0, yMargins = 0;

protected:
    void engineUpdate() override;
};

class NotificationLayout : public BasePopupLayout {};
