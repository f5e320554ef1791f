/*
 * Picks the template or sprite that suits the device, anew on each call. The simpler classes test
 * the application's device, screen or orientation and return the matching member; the derived ones
 * handle their special case and leave the rest to their base class. ZQSpecific instead compares
 * names: ZQSpecificItem turns the marks in a template's name into a full name and a weight, and
 * the heaviest item whose full name equals the device's wins. The constants at the top describe
 * the classes and their fields to the engine.
 */
#include "services/ZQSpecific.h"

#include "app/ZQApplication.h"
#include "engine/Class.h"

namespace ZQ::Modules::Prefab {
namespace {

using engine::Class;
// Constants in one source file are initialized from top to bottom, so keep each class below the
// one it names in base(). The compiler doesn't compare the texts with the members, so renaming a
// member leaves its text unchanged.
const Class<DeviceSpecificPrefabBase> base = Class<DeviceSpecificPrefabBase>("DeviceSpecificPrefabBase")
                                                 .base<ZQVObject>()
                                                 .optional("defaultPrefab", &DeviceSpecificPrefabBase::defaultPrefab);
const Class<DeviceSpecificPrefabPT> pt = Class<DeviceSpecificPrefabPT>("DeviceSpecificPrefabPT")
                                             .base<DeviceSpecificPrefabBase>()
                                             .optional("tabPrefab", &DeviceSpecificPrefabPT::tabPrefab);
const Class<DeviceSpecificPrefabPTwl> ptwl = Class<DeviceSpecificPrefabPTwl>("DeviceSpecificPrefabPTwl")
                                                 .base<DeviceSpecificPrefabPT>()
                                                 .optional("tabLongPrefab", &DeviceSpecificPrefabPTwl::tabLongPrefab);
const Class<DeviceSpecificPrefabPwlT> pwlt =
    Class<DeviceSpecificPrefabPwlT>("DeviceSpecificPrefabPwlT")
        .base<DeviceSpecificPrefabPT>()
        .optional("phoneLongPrefab", &DeviceSpecificPrefabPwlT::phoneLongPrefab);
// This tabLongPrefab is a separate member from the one in DeviceSpecificPrefabPTwl, which isn't a
// base of this class.
const Class<DeviceSpecificPrefabPwlTwl> pwltwl =
    Class<DeviceSpecificPrefabPwlTwl>("DeviceSpecificPrefabPwlTwl")
        .base<DeviceSpecificPrefabPwlT>()
        .optional("tabLongPrefab", &DeviceSpecificPrefabPwlTwl::tabLongPrefab);
const Class<ZQDeviceSpecific> device = Class<ZQDeviceSpecific>("ZQDeviceSpecific")
                                           .base<DeviceSpecificPrefabBase>()
                                           .optional("m_phonePrefab", &ZQDeviceSpecific::m_phonePrefab)
                                           .optional("m_tabPrefab", &ZQDeviceSpecific::m_tabPrefab)
                                           .optional("m_pcPrefab", &ZQDeviceSpecific::m_pcPrefab);
const Class<ZQOrientationSpecific> orientation =
    Class<ZQOrientationSpecific>("ZQOrientationSpecific")
        .base<DeviceSpecificPrefabBase>()
        .optional("m_portraitPrefab", &ZQOrientationSpecific::m_portraitPrefab)
        .optional("m_landscapePrefab", &ZQOrientationSpecific::m_landscapePrefab);
const Class<ZQOsSpecific> os = Class<ZQOsSpecific>("ZQOsSpecific")
                                   .base<DeviceSpecificPrefabBase>()
                                   .optional("m_androidPrefab", &ZQOsSpecific::m_androidPrefab)
                                   .optional("m_iosPrefab", &ZQOsSpecific::m_iosPrefab)
                                   .optional("m_wpPrefab", &ZQOsSpecific::m_wpPrefab)
                                   .optional("m_pcPrefab", &ZQOsSpecific::m_pcPrefab);
const Class<ZQSpecific> specific =
    Class<ZQSpecific>("ZQSpecific").base<ZQVObject>().field("m_prefabs", &ZQSpecific::m_prefabs);
const Class<DeviceSpecificSpriteBase> sprite = Class<DeviceSpecificSpriteBase>("DeviceSpecificSpriteBase")
                                                   .field("defaultSprite", &DeviceSpecificSpriteBase::defaultSprite);
const Class<DeviceSpecificSpritePT> spritePt = Class<DeviceSpecificSpritePT>("DeviceSpecificSpritePT")
                                                   .base<DeviceSpecificSpriteBase>()
                                                   .field("tabSprite", &DeviceSpecificSpritePT::tabSprite);

// The application must exist before a template or sprite is chosen, as the pointer is used
// unchecked.
const ZQApplication& app() {
    return *ZQApplication::app();
}

using Words = std::initializer_list<std::pair<const char*, const char*>>;

// The order of the words decides, not their place in the name: with "Phone" listed before "Pad", a
// name that has both gives "phone".
std::string firstOf(const std::string& name, Words words) {
    for (const auto& [word, mark] : words)
        if (name.find(word) != std::string::npos) return mark;
    return {};
}

}  // namespace

engine::Object* DeviceSpecificPrefabPT::getPrefab() {
    return (app().isPad() ? tabPrefab : defaultPrefab).object();
}

engine::Object* DeviceSpecificPrefabPTwl::getPrefab() {
    return app().isPad() && app().isLong() ? tabLongPrefab.object() : DeviceSpecificPrefabPT::getPrefab();
}

// Anything that isn't a pad counts as a phone here, so a PC with a long screen gets
// phoneLongPrefab too.
engine::Object* DeviceSpecificPrefabPwlT::getPrefab() {
    return !app().isPad() && app().isLong() ? phoneLongPrefab.object() : DeviceSpecificPrefabPT::getPrefab();
}

// A long pad is settled here. A long device of another kind gets phoneLongPrefab one class up, and
// the rest fall through to tabPrefab or defaultPrefab two classes up.
engine::Object* DeviceSpecificPrefabPwlTwl::getPrefab() {
    return app().isPad() && app().isLong() ? tabLongPrefab.object() : DeviceSpecificPrefabPwlT::getPrefab();
}

engine::Object* ZQDeviceSpecific::getPrefab() {
    // The default serves only a device that is none of the three. An empty template for a known
    // kind isn't replaced by it.
    const Variant& chosen = app().isPhone() ? m_phonePrefab
                            : app().isPad() ? m_tabPrefab
                            : app().isPc()  ? m_pcPrefab
                                            : defaultPrefab;
    return chosen.object();
}

engine::Object* ZQOrientationSpecific::getPrefab() {
    const Variant& chosen = app().isPortrait()    ? m_portraitPrefab
                            : app().isLandscape() ? m_landscapePrefab
                                                  : defaultPrefab;
    return chosen.object();
}

engine::Object* ZQOsSpecific::getPrefab() {
    return (m_androidPrefab.empty() ? defaultPrefab : m_androidPrefab).object();
}

// "Tab" and "Pad" share one mark, which must be the same text that currentDeviceSpecifier()
// returns. Parts of words count as well: "Table" contains "Tab".
std::string ZQSpecificItem::deviceSpecifier() const {
    return firstOf(m_name, {{"Phone", "phone"}, {"Tab", "pad"}, {"Pad", "pad"}, {"PC", "pc"}});
}

std::string ZQSpecificItem::orientationSpecifier() const {
    return firstOf(m_name, {{"Land", "land"}, {"Port", "port"}});
}

std::string ZQSpecificItem::screenSpecifier() const {
    return firstOf(m_name, {{"Ord", "ord"}, {"Long", "long"}, {"Wide", "wide"}});
}

// The search heeds case, so the "and" inside "Land" isn't taken for "And".
std::string ZQSpecificItem::platformSpecifier() const {
    return firstOf(m_name,
                   {{"And", "and"}, {"Ios", "ios"}, {"Win", "win"}, {"Mac", "mac"}, {"Lnx", "lnx"}, {"Web", "web"}});
}

std::string ZQSpecificItem::currentDeviceSpecifier() {
    return app().isPhone() ? "phone" : app().isPad() ? "pad" : app().isPc() ? "pc" : "";
}

std::string ZQSpecificItem::currentOrientationSpecifier() {
    return app().isLandscape() ? "land" : app().isPortrait() ? "port" : "";
}

std::string ZQSpecificItem::currentScreenSpecifier() {
    return app().isOrdinary() ? "ord" : app().isLong() ? "long" : app().isWide() ? "wide" : "";
}

// The base name is cut off by its length, without comparing it. With the base "ZQSLobby" (8
// letters), "ZQSLobbyPadLand" is cut at 7 and leaves "yPadLand". The inner max keeps an empty base
// from wrapping below zero, and the min keeps substr() from throwing when the name is shorter.
// Call this once per item, since it appends to m_fullName.
void ZQSpecificItem::calculateFullName() {
    const std::string name = m_prefab.name();
    // Keeps the last letter of the base name. So an item that has just the base name gets a name without marks, not an
    // empty one.
    m_name = name.substr(std::min(name.size(), std::max<std::size_t>(m_fullName.size(), 1) - 1));
    const auto either = [](std::string own, std::string current) { return own.empty() ? current : own; };
    // On a device with a long screen the example becomes "ZQSLobbypadlandlongand". Gaps are filled
    // from the device, so the result equals the device's own full name only if all marks of the
    // item fit.
    m_fullName += either(deviceSpecifier(), currentDeviceSpecifier()) +
                  either(orientationSpecifier(), currentOrientationSpecifier()) +
                  either(screenSpecifier(), currentScreenSpecifier()) +
                  either(platformSpecifier(), currentPlatformSpecifier());
}

// Counts only the item's own marks, from 0 to 4; "ZQSLobbyPadLand" weighs 2. It reads m_name, so
// calculateFullName() has to run first.
void ZQSpecificItem::calculateWeight() {
    m_weight = !deviceSpecifier().empty() + !orientationSpecifier().empty() + !screenSpecifier().empty() +
               !platformSpecifier().empty();
}

engine::Object* ZQSpecific::getPrefab() {
    if (m_prefabs.size() == 1) return m_prefabs.front().object();
    const auto itemOf = [this](const Variant& prefab) {
        ZQSpecificItem item;
        item.m_fullName = object().name();
        item.m_prefab = prefab;
        item.calculateFullName();
        item.calculateWeight();
        return item;
    };
    // This object's own name carries no marks beyond the base, so all four come from the device.
    const std::string wanted = itemOf(Variant(this)).m_fullName;
    const Variant* best = nullptr;
    int weight = 0;
    for (const Variant& prefab : m_prefabs) {
        const ZQSpecificItem item = itemOf(prefab);
        // On a pad in landscape, "ZQSLobby", "ZQSLobbyPad" and "ZQSLobbyPadLand" all fit with
        // weights 0, 1 and 2, so the last is taken; "ZQSLobbyPhone" is skipped. Only a lower
        // weight is rejected, which lets a later equal replace an earlier one.
        if (item.m_fullName != wanted || item.m_weight < weight) continue;
        best = &prefab;
        weight = item.m_weight;
    }
    // Null if no item fits or the list is empty.
    return best ? best->object() : nullptr;
}

engine::SpritePtr DeviceSpecificSpritePT::getSprite() const {
    return app().isPad() ? tabSprite : defaultSprite;
}

}  // namespace ZQ::Modules::Prefab
