#pragma once
#include "core/ZQObject.h"

/// Who asked for something and goes on by himself, whatever the player does meanwhile: a failure is told where he is by
/// then.
class BackgroundTask : public ZQObject {
protected:
    /// `why` as in showError().
    void reportError(engine::Value why);
    /// Whether he is still where he asked.
    virtual bool isAwaited() const { return false; }

private:
    void onTell(ZQEvent& e);
};
