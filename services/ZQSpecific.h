#pragma once
#include <vector>

#include "engine/Sprite.h"
#include "engine/Template.h"
#include "ui/ZQVObject.h"

// Templates that stand for one of several, chosen by the device when a view is made from them. Wherever a template can
// stand, one of these can.

namespace ZQ::Modules::Prefab {

using Variant = engine::Template<ZQVObject>;

class DeviceSpecificPrefabBase : public ZQVObject {
public:
    engine::Object* getPrefab() override { return defaultPrefab.object(); }
    Variant defaultPrefab;
};

/// Phones and pads.
class DeviceSpecificPrefabPT : public DeviceSpecificPrefabBase {
public:
    engine::Object* getPrefab() override;
    Variant tabPrefab;
};

/// Phones, pads and pads with a long screen.
class DeviceSpecificPrefabPTwl : public DeviceSpecificPrefabPT {
public:
    engine::Object* getPrefab() override;
    Variant tabLongPrefab;
};

/// Phones, phones with a long screen and pads.
class DeviceSpecificPrefabPwlT : public DeviceSpecificPrefabPT {
public:
    engine::Object* getPrefab() override;
    Variant phoneLongPrefab;
};

/// Each with and without a long screen.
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

/// The client counts as the first platform everywhere.
class ZQOsSpecific : public DeviceSpecificPrefabBase {
public:
    engine::Object* getPrefab() override;
    Variant m_androidPrefab, m_iosPrefab, m_wpPrefab, m_pcPrefab;
};

/// A template of ZQSpecific with the marks in its name: "ZQSLobbyPadLand" below a ZQSLobby is for pads held across.
class ZQSpecificItem {
public:
    /// What the name says, and what is true now; empty for neither.
    std::string deviceSpecifier() const;
    std::string orientationSpecifier() const;
    std::string screenSpecifier() const;
    std::string platformSpecifier() const;
    static std::string currentDeviceSpecifier();
    static std::string currentOrientationSpecifier();
    static std::string currentScreenSpecifier();
    static std::string currentPlatformSpecifier() { return "and"; }

    /// Takes the base name from m_fullName, and leaves there the name with what it doesn't say filled in from the
    /// device.
    void calculateFullName();
    void calculateWeight();

    std::string m_name, m_fullName;
    Variant m_prefab;
    int m_weight = 0;
};

/// Chooses by the marks in the templates' names: the one that fits with the most marks, the later of equal ones. One
/// alone is for every device.
class ZQSpecific : public ZQVObject {
public:
    engine::Object* getPrefab() override;
    std::vector<Variant> m_prefabs;
};

/// The same for sprites; for whoever asks them.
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
