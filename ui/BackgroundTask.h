#pragma once
#include "core/ZQObject.h"

/// Base of a task that goes on by itself, whatever the player does meanwhile. If it fails, that is shown wherever the
/// player is by then.
class BackgroundTask : public ZQObject {
protected:
    /// Shows the error once the player isn't typing. `why` is as in showError().
    void reportError(engine::Value why);
    /// Whether the player is still where they started the task.
    virtual bool isAwaited() const { return false; }

private:
    void onTell(ZQEvent& e);
};
