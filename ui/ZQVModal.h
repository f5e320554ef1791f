#pragma once
#include "ui/ZQVObject.h"

/// Base of every modal.
class ZQVModal : public ZQVObject {
public:
    virtual void onHardBackButtonPress() {}
};
