#pragma once
#include "ui/ZQVSceneBase.h"

namespace engine {
class Text;
}

/// Says that something did not work. Its context may be a text's key or an error code.
class ZQSError : public ZQVSceneBase {
public:
    void OnZQSceneCreate() override;

    engine::WeakRef<engine::Text> errorText;
};

/// Says that what a button leads to is not there.
class ZQSNotAvailable : public ZQVSceneBase {
public:
    void OnZQSceneCreate() override;

    engine::WeakRef<engine::Text> errorText;
};
