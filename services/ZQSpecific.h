#pragma once
#include <vector>

#include "engine/Sprite.h"
#include "engine/Template.h"
#include "ui/ZQVObject.h"

// Each of these templates stands for several others. The device decides which of them is used when a view is made. They
// can be used wherever a template can.

namespace ZQ::Modules::Prefab {

using Variant = engine::Template<ZQVObject>;

class DeviceSpecificPrefabBase : public ZQVObject {
public:
    engine::Object* getPrefab() override { return defaultPrefab.object(); }
    Variant defaultPrefab;
};

/// One template for pads, one for all others.
class DeviceSpecificPrefabPT : public DeviceSpecificPrefabBase {
public:
    engine::Object* getPrefab() override;
    Variant tabPrefab;
};

/// The same, with another template for pads with a long screen.
class DeviceSpecificPrefabPTwl : public DeviceSpecificPrefabPT {
public:
    engine::Object* getPrefab() override;
    Variant tabLongPrefab;
};

/// One template each for phones, phones with a long screen, and pads.
class DeviceSpecificPrefabPwlT : public DeviceSpecificPrefabPT {
public:
    engine::Object* getPrefab() override;
    Variant phoneLongPrefab;
};

/// One template each for phones and pads, with and without a long screen.
class DeviceSpecificPrefabPwlTwl : public DeviceSpecificPrefabPwlT {
public:
    engine::Object* getPrefab() override;
    Variant tabLongPrefab;
};

class ZQDeviceSpecific : public DeviceSpecificPrefabBase {
public:
    engine::Object* getPrefab() override;
    Variant m_phonePrefab, m_tabPrefab, m_pcPrefab;
};

class ZQOrientationSpecific : public DeviceSpecificPrefabBase {
public:
    engine::Object* getPrefab() override;
    Variant m_portraitPrefab, m_landscapePrefab;
};

/// Uses m_androidPrefab on every device, or the default template if that is missing.
class ZQOsSpecific : public DeviceSpecificPrefabBase {
public:
    engine::Object* getPrefab() override;
    Variant m_androidPrefab, m_iosPrefab, m_wpPrefab, m_pcPrefab;
};

/// One of the templates of a ZQSpecific, with the marks in its name: "ZQSLobbyPadLand" in a ZQSpecific named "ZQSLobby"
/// is for pads in landscape.
class ZQSpecificItem {
public:
    /// Each returns a mark such as "pad" or "land", or an empty text. Functions without "current" look for it in the
    /// template's name, the others return the one that fits the device now.
    std::string deviceSpecifier() const;
    std::string orientationSpecifier() const;
    std::string screenSpecifier() const;
    std::string platformSpecifier() const;
    static std::string currentDeviceSpecifier();
    static std::string currentOrientationSpecifier();
    static std::string currentScreenSpecifier();
    static std::string currentPlatformSpecifier() { return "and"; }

    /// Expects the base name in m_fullName, and completes it with the item's marks. Marks that the item doesn't have
    /// are taken from the device.
    void calculateFullName();
    void calculateWeight();

    std::string m_name, m_fullName;
    Variant m_prefab;
    int m_weight = 0;
};

/// Chooses by the marks in the templates' names: of those that fit the device, the one with the most marks, and the
/// last one of equals. If there is only one template, every device uses it.
class ZQSpecific : public ZQVObject {
public:
    engine::Object* getPrefab() override;
    std::vector<Variant> m_prefabs;
};

/// A sprite that depends on the device. Code that shows it has to call getSprite().
class DeviceSpecificSpriteBase : public engine::Component {
public:
    virtual engine::SpritePtr getSprite() const { return defaultSprite; }
    engine::SpritePtr defaultSprite;
};

class DeviceSpecificSpritePT : public DeviceSpecificSpriteBase {
public:
    engine::SpritePtr getSprite() const override;
    engine::SpritePtr tabSprite;
};

}  // namespace ZQ::Modules::Prefab

using ZQ::Modules::Prefab::ZQDeviceSpecific;
using ZQ::Modules::Prefab::ZQOrientationSpecific;
using ZQ::Modules::Prefab::ZQOsSpecific;
using ZQ::Modules::Prefab::ZQSpecific;
