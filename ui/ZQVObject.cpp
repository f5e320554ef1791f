/*
 * Takes a view through its life and switches its object on and off. Awaking, starting, creating
 * and retiring each test a flag and set it before their hooks run, so a hook that calls back in
 * can't run them twice. retire() clears the flags of the earlier steps, which lets those run
 * again.
 */
#include "ui/ZQVObject.h"

#include <cctype>

#include "engine/Class.h"
#include "engine/Utf8.h"

static const engine::Class<ZQVObject> declaration("ZQVObject");

void ZQVObject::engineAwake() {
    if (m_awake) return;
    m_awake = true;
    onAwake();
    onAwake(*this);
}

void ZQVObject::engineStart() {
    if (!m_start) {
        m_start = true;
        onStart();
    }
    _setShow(m_show);  // the last show() or hide() wins over setActive() on the object itself
}

void ZQVObject::engineDestroyed() {
    retire(false);
    // A view that was created again after it had retired has new ones.
    eventUnsignAll();
    eventUnscheduleAll();
}

void ZQVObject::create() {
    create(engine::Value());
}

void ZQVObject::create(engine::Value context) {
    // A second call is ignored and its context dropped; context() can still replace the first one.
    if (m_create) return;
    m_context = std::move(context);
    m_create = true;
    onCreate();
    onCreate(*this);
}

void ZQVObject::retire(bool destroy) {
    if (!m_retire) {
        m_awake = m_start = m_create = false;
        // Nothing here resets this flag, so onRetire() runs once even for a view that is created
        // again.
        m_retire = true;
        onRetire();
        eventUnsignAll();
        eventUnscheduleAll();
    }
    // Stands outside the check, so retire(true) still destroys the object after an earlier
    // retire(false).
    if (destroy) object().destroy();
}

float ZQVObject::rotation() const {
    return engine::toAngles(transform().worldRotation()).z;
}

void ZQVObject::bringSubviewToFront(ZQVObject* v) {
    if (v) v->object().toFront();
}

void ZQVObject::bringSubviewToFront(engine::Object* v) {
    if (v) v->toFront();
}

void ZQVObject::_setShow(bool b) {
    object().setActive(b);
}

void ZQVObject::show() {
    m_show = true;
    _setShow(true);
}

void ZQVObject::hide() {
    m_show = false;
    _setShow(false);
}

void ZQVObject::removeChild(ZQVObject* child) {
    if (!child) return;
    child->eventUnsignAll();
    child->object().destroy();
}

engine::Object* ZQVObject::CreateChildrenGameObject(engine::Object* parent) {
    return engine::Object::make("object", parent);
}

bool ZQVObject::sameName(std::string_view a, std::string_view b) {
    return engine::sameName(a, b);
}
