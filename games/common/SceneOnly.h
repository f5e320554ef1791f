#pragma once
#include "engine/Component.h"

/// A component that a table's scene has once. getInstance() returns the one that started last.
template <class Own>
class SceneOnly : public engine::Component {
public:
    static Own* getInstance() { return instance_; }

protected:
    void engineStart() override { instance_ = static_cast<Own*>(this); }

private:
    static inline engine::WeakRef<Own> instance_;
};
