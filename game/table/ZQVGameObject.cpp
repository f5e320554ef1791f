/*
 * Keeps named layers and the sets of them that each state shows, and switches layers by their
 * alpha. States and layers are registered first, then joined by the skinAdd() that takes a state,
 * and stateChange() picks the set to show. Layers are held by weak reference, so one whose object
 * has gone is passed over. A separate list holds the objects that eachActive() visits.
 */
#include "game/table/ZQVGameObject.h"

#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Log.h"
#include "services/ZQImage.h"
#include "ui/ZQVTweens.h"

static const auto declaration = engine::Class<ZQVGameObject>("ZQ::Game::Common::ZQVGameObject").base<ZQVObject>();

namespace ZQ::Game::Common {

// Destroys the layers' objects, including children that skinFind() adopted. The list of active
// objects is left alone.
void ZQVGameObject::clear() {
    m_state.clear();
    m_states.clear();
    for (const auto& [name, skin] : m_skins)
        if (skin) skin->object().destroy();
    m_skins.clear();
}

void ZQVGameObject::showSkin(const std::string& name, bool shown) {
    const auto skin = m_skins.find(name);
    if (skin != m_skins.end() && skin->second) ZQVRectTransformAlphaExtension::setAlpha(*skin->second, shown ? 1 : 0);
}

void ZQVGameObject::hideAllSkins() {
    for (const auto& [name, skin] : m_skins) showSkin(name, false);
}

// Hides every layer before showing the state's own. Going from {a, b} to {b, c} sets a, b and c to
// 0, then b and c to 1, so a shared layer ends up visible.
void ZQVGameObject::stateChange(const std::string& name) {
    m_state = name;
    const auto state = m_states.find(name);
    if (state == m_states.end()) return;
    hideAllSkins();
    for (const std::string& skin : state->second) showSkin(skin, true);
}

// A layer of the same name is replaced and loses its place in every state, so it must be added to
// its states again. The new one starts hidden.
void ZQVGameObject::skinAdd(const std::string& name, const engine::TexturePtr& image) {
    skinDel(name);
    engine::Object* object = engine::Object::make("skin");
    object->setParent(&this->object(), true);
    auto* skin = object->add<engine::Image>();
    skin->setSprite(engine::Sprite::make(image, engine::Vec2(0.5f)));
    m_skins[name] = skin;
    showSkin(name, false);
}

// Here `image` names an existing graphic to look for, not a picture to load. The old layer called
// `name` is removed before the search, so it is gone even if nothing is found.
void ZQVGameObject::skinFind(const std::string& name, const std::string& image) {
    skinDel(name);
    auto* skin = find<engine::Graphic>(image);
    if (!skin)
        return engine::logError("{} not found in {} on skinFind(string name, string image) in ZQVGameObject method",
                                image, object().name());
    m_skins[name] = skin;
    showSkin(name, false);
}

void ZQVGameObject::skinCreate(const std::string& name, const std::string& image) {
    ZQImage picture;
    picture.fromResource(image);
    // A picture that fails to load leaves an existing layer of that name in place, because only
    // skinAdd() removes it.
    if (picture.image()) skinAdd(name, picture.image());
}

void ZQVGameObject::skinDel(const std::string& name) {
    // The name leaves the states even when no such layer is registered.
    for (auto& [state, skins] : m_states) skins.erase(name);
    const auto skin = m_skins.find(name);
    if (skin == m_skins.end()) return;
    if (skin->second) skin->second->object().destroy();
    m_skins.erase(skin);
}

// Does nothing unless stateAdd() has made the state and the layer exists, so both must come first.
// A layer added to the current state appears without another stateChange().
void ZQVGameObject::skinAdd(const std::string& name, const std::string& state) {
    const auto found = m_states.find(state);
    if (found == m_states.end() || !isSkin(name)) return;
    found->second.insert(name);
    showSkin(name, state == m_state);
}

// The layer stays registered and keeps its place in other states. It is hidden at once only if
// this state is the current one.
void ZQVGameObject::skinDel(const std::string& name, const std::string& state) {
    const auto found = m_states.find(state);
    if (found == m_states.end() || !isSkin(name)) return;
    found->second.erase(name);
    if (state == m_state) showSkin(name, false);
}

bool ZQVGameObject::isSkinShow(const std::string& name) const {
    const auto skin = m_skins.find(name);
    return skin != m_skins.end() && skin->second && skin->second->object().active();
}

void ZQVGameObject::fitSkin(const std::string& name, engine::Vec3 place) {
    const auto skin = m_skins.find(name);
    if (skin != m_skins.end() && skin->second) skin->second->transform().setPosition(place);
}

// Duplicates aren't filtered: an object added twice is visited twice by eachActive(), and one
// activeDel() removes both entries.
void ZQVGameObject::activeAdd(ZQVGameObject* obj) {
    m_activeObjects.emplace_back(obj);
}

void ZQVGameObject::activeDel(const ZQVGameObject* obj) {
    std::erase_if(m_activeObjects, [&](const auto& listed) { return listed.get() == obj; });
}

void ZQVGameObject::eachActive(const std::function<void(ZQVGameObject&)>& touch) const {
    // Iterates over a copy, because `touch` may add or remove objects and so invalidate iterators
    // of the real list. An object added meanwhile waits for the next pass.
    const auto listed = m_activeObjects;
    for (const auto& object : listed) {
        const bool stays = object && std::any_of(m_activeObjects.begin(), m_activeObjects.end(),
                                                 [&](const auto& now) { return now.get() == object.get(); });
        if (stays) touch(*object);
    }
}

}  // namespace ZQ::Game::Common
