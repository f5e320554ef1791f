#pragma once
#include <functional>

#include "core/Identity.h"
#include "engine/Component.h"

class ZQVAlphaTween;
class ZQVPositionTween;
class ZQVRotationTween;
class ZQVScaleTween;
enum class ZQVTweenMethod : int;

/// Base of all views. Has an identity for events and the log, like a plain object; a life, of which every step happens
/// once; the context it was made for; look-ups below and around it; and tweens.
///
/// The owner clones a template and then calls create(context); onAwake() has run by then (inside the clone call, when
/// that is active), onStart() comes with the next frame.
class ZQVObject : public engine::Component, public ZQ::Common::Identity {
public:
    // Called at the steps of its life. Those that take the view are called second.
    virtual void onAwake() {}
    virtual void onAwake(ZQVObject& o) {}
    virtual void onStart() {}
    virtual void create();
    virtual void create(engine::Value context);
    virtual void onCreate() {}
    virtual void onCreate(ZQVObject& o) {}
    /// Ends its life, once: calls onRetire(), and drops subscriptions and timers. With `destroy`, its object is
    /// destroyed too.
    virtual void retire(bool destroy);
    virtual void onRetire() {}

    bool isAwake() const { return m_awake; }
    bool isStarted() const { return m_start; }
    bool isCreate() const { return m_create; }
    bool isRetire() const { return m_retire; }
    bool isShow() const { return m_show; }
    const engine::Value& context() const { return m_context; }
    void context(engine::Value context) { m_context = std::move(context); }

    virtual float x() const { return transform().position().x; }
    virtual float y() const { return transform().position().y; }
    /// The angle about the z axis in the world, in degrees.
    float rotation() const;
    void bringToFront() { object().toFront(); }
    virtual void bringSubviewToFront(ZQVObject* v);
    virtual void bringSubviewToFront(engine::Object* v);

    virtual void _setShow(bool b);
    virtual void show();
    virtual void hide();

    /// The template that instantiate() copies.
    virtual engine::Object* getPrefab() { return &object(); }
    /// Null when there is no template for this device.
    engine::Object* instantiate() {
        const engine::Object* prefab = getPrefab();
        return prefab ? prefab->clone() : nullptr;
    }
    void removeChild(ZQVObject* child);
    static engine::Object* CreateChildrenGameObject(engine::Object* parent);

    // Components below the view (the view's own object first), by type and by their object's name without regard to
    // case. finds() without a name returns the active ones only.
    template <class T>
    T* find() const {
        return object().find<T>();
    }
    template <class T>
    T* find(std::string_view name) const {
        const auto found = named<T>(object(), name);
        return found.empty() ? nullptr : found.front();
    }
    template <class T>
    T* findInParent(std::string_view name) const {
        const auto* parent = object().parent();
        const auto found = named<T>(parent ? *parent : object(), name);
        return found.empty() ? nullptr : found.front();
    }
    template <class T>
    std::vector<T*> finds() const {
        return object().findAll<T>(false);
    }
    template <class T>
    std::vector<T*> finds(std::string_view name) const {
        return named<T>(object(), name);
    }
    /// A copy of the template under a parent; null when it has no such component.
    template <class T>
    T* instantiate(engine::Object* parent) {
        const engine::Object* prefab = getPrefab();
        return prefab ? prefab->clone(parent)->template get<T>() : nullptr;
    }

    // Tweens. One of each kind runs at a time, and only the latest reports its end. Times are in seconds, angles in
    // degrees, positions and scales are local. A tween that takes no time is done at once and reports no end.
    using Listener = std::function<void(ZQVObject&)>;
    Listener onAlphaBegin, onAlphaEnd, onMoveBegin, onMoveEnd, onRotateBegin, onRotateEnd, onScaleBegin, onScaleEnd;
    void alphaTo(float alpha, float duration, float delay);
    void moveTo(float x, float y);
    void moveTo(float x, float y, float duration, float delay, ZQVTweenMethod method);
    void move(float x, float y);
    void move(float x, float y, float duration, float delay);
    void rotateTo(float a);
    void rotateTo(float a, float duration, float delay, ZQVTweenMethod method);
    void rotate(float a);
    void rotate(float a, float duration, float delay);
    void rotate2(float a, float duration, float delay);
    void scaleTo(float w, float h);
    void scaleTo(float w, float h, float duration, float delay, ZQVTweenMethod method);
    void scale(float w, float h);
    void scale(float w, float h, float duration, float delay);

    // These first make sure that a running tween of their kind doesn't report its end, and then call the listener.
    void alphaBegin();
    void alphaEnd();
    void moveBegin();
    void moveEnd();
    void rotateBegin();
    void rotateBegin(float delay);
    void rotateBegin(ZQEvent& e);
    void rotateEnd();
    void scaleBegin();
    void scaleEnd();

    std::int32_t m_ctr = 0;
    engine::Value m_context;
    bool m_awake = false, m_start = false, m_create = false, m_retire = false, m_show = true;
    engine::WeakRef<ZQVAlphaTween> m_ta;
    engine::WeakRef<ZQVPositionTween> m_tp;
    engine::WeakRef<ZQVRotationTween> m_tr;
    engine::WeakRef<ZQVScaleTween> m_ts;

protected:
    engine::Tracked& tracked() override { return *this; }
    void engineAwake() override;
    void engineStart() override;
    void engineDestroyed() override;

private:
    void rotateBy(float a, float duration, float delay, ZQVTweenMethod method);
    static bool sameName(std::string_view a, std::string_view b);
    template <class T>
    static std::vector<T*> named(const engine::Object& root, std::string_view name) {
        auto found = root.findAll<T>();
        std::erase_if(found,
                      [&](T* c) { return !sameName(dynamic_cast<engine::Component*>(c)->object().name(), name); });
        return found;
    }
};
