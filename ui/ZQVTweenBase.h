#pragma once
#include <functional>
#include <string>
#include <type_traits>
#include <vector>

#include "engine/Class.h"

enum class ZQVTweenMethod : int { Linear, EaseIn, EaseOut, EaseInOut, BounceIn, BounceOut };
constexpr const char* names(ZQVTweenMethod) {
    return "linear easeIn easeOut easeInOut bounceIn bounceOut";
}

/// Moves one property of its object over time. After a delay, its factor runs from 0 to 1 (or back) over the duration.
/// The factor is eased and given to the derived class, which applies it. Works while it is enabled.
class ZQVTweenBase : public engine::Component {
public:
    using Method = ZQVTweenMethod;
    using enum ZQVTweenMethod;
    enum Style { Once, Loop, PingPong };
    friend constexpr const char* names(Style) { return "once loop pingPong"; }

    /// Returns the object's tween of this kind that is in no group, and adds one if there is none. It is set back to
    /// play once, forwards. Its easing, delay and listeners stay as they were.
    template <class T>
    static T* Begin(engine::Object& go, float duration) {
        T* tween = nullptr;
        for (auto* component : go.components())
            if (auto* found = dynamic_cast<T*>(component); found && found->tweenGroup == 0 && !tween) tween = found;
        if (!tween) tween = go.add<T>();
        tween->restart(duration);
        return tween;
    }

    float amountPerDelta();
    float tweenFactor() const { return mFactor; }
    void tweenFactor(float factor);
    int direction() { return amountPerDelta() < 0 ? -1 : 1; }

    /// Applies the eased value of a factor now.
    void Sample(float factor, bool isFinished);
    /// The eased value of a factor.
    float eased(float factor) const;
    static float BounceLogic(float val);
    void Play(bool forward = true);
    void PlayForward() { Play(true); }
    void PlayReverse() { Play(false); }
    void ResetToBeginning();
    void Toggle();
    /// Ends the tween of an object that isn't active: sets the end value and calls the listeners.
    void arriveUnseen();

    // Listeners for the end of a tween that plays once. They may destroy, restart or change anything.
    template <class T>
    void SetOnFinished(std::type_identity_t<T>* receiver, void (T::*handler)(), bool once = false) {
        onFinished.clear();
        AddOnFinished(receiver, handler, once);
    }
    template <class T>
    void AddOnFinished(std::type_identity_t<T>* receiver, void (T::*handler)(), bool once = false) {
        add({receiver, static_cast<Finish::Handler>(handler), once});
    }
    template <class T>
    void RemoveOnFinished(std::type_identity_t<T>* receiver, void (T::*handler)()) {
        const Finish finish{receiver, static_cast<Finish::Handler>(handler)};
        std::erase(onFinished, finish);
        std::erase(mTemp, finish);
    }
    void RemoveOnFinished();

    virtual void OnUpdate(float factor, bool isFinished) = 0;
    virtual void SetStartToCurrentValue() {}
    virtual void SetEndToCurrentValue() {}

    struct Finish {
        using Handler = void (engine::Tracked::*)();
        engine::WeakRef<engine::Tracked> receiver;
        Handler handler;
        bool once = false;
        friend bool operator==(const Finish& a, const Finish& b) {
            return a.receiver.get() == b.receiver.get() && a.handler == b.handler;
        }
    };

    /// The tween whose listeners are being called. Another one that ends meanwhile doesn't call its own.
    static inline const ZQVTweenBase* current = nullptr;

    Method method = Linear;
    Style style = Once;
    /// Shapes the eased factor once more, when set.
    std::function<float(float)> animationCurve;
    bool ignoreTimeScale = true;
    float delay = 0, duration = 1;
    bool steeperCurves = false;
    int tweenGroup = 0;
    std::vector<Finish> onFinished, mTemp;
    bool destroyOnFinished = false;
    /// When the tween ends, it calls the operation `callWhenFinished` of the components of `eventReceiver`, with itself
    /// if the operation takes a tween.
    engine::WeakRef<engine::Object> eventReceiver;
    std::string callWhenFinished;

    bool mStarted = false;
    double mStartTime = 0;
    float mDuration = 0, mAmountPerDelta = 1000, mFactor = 0;

protected:
    void engineUpdate() override { update(); }
    void engineDisabled() override { mStarted = false; }
    /// If the duration is 0, sets the end value at once and calls no listener.
    void applyWithoutDuration();

private:
    void add(const Finish& finish);
    void restart(float duration);
    void update();
    void finish();
};
