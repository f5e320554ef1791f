#pragma once
#include <map>
#include <set>

#include "engine/Geometry.h"
#include "engine/Graphic.h"
#include "engine/Sprite.h"
#include "ui/ZQVObject.h"

namespace ZQ::Game::Common {

class ZQVActiveObject;

/// Base of what is drawn at a table: a view with named states, each of which shows its own layers ("skins"). It
/// receives the touches that the table passes on. Points are screen pixels divided by the application's scale, origin
/// bottom left.
class ZQVGameObject : public ZQVObject {
public:
    using Point = engine::Vec2;

    virtual void clear();
    /// An unknown state is remembered and changes no layer.
    virtual void stateChange(const std::string& name);
    virtual bool hitTest(engine::Vec3 point) const { return false; }
    virtual bool hitTestAux(engine::Vec3 point) const { return false; }
    virtual void touchesBegan(Point point) {}
    virtual void touchesMoved(Point point) {}
    virtual void touchesEnded(Point point) {}
    virtual void touchesCancelled(Point point) {}
    virtual void touchesBegan(ZQVActiveObject& obj, Point point) {}
    virtual void touchesMoved(ZQVActiveObject& obj, Point point) {}
    virtual void touchesEnded(ZQVActiveObject& obj, Point point) {}
    virtual void touchesCancelled(ZQVActiveObject& obj, Point point) {}

    void stateAdd(const std::string& name) { m_states.try_emplace(name); }
    void stateDel(const std::string& name) { m_states.erase(name); }
    const std::string& stateCurrent() const { return m_state; }
    void hideAllSkins();

    // Add a layer called `name`: skinAdd() from a texture, skinFind() from an existing child, skinCreate() from an
    // image among the resources. skinDel() removes it.
    void skinAdd(const std::string& name, const engine::TexturePtr& image);
    void skinFind(const std::string& name, const std::string& image);
    void skinCreate(const std::string& name, const std::string& image);
    void skinDel(const std::string& name);
    /// Adds the layer to those that a state shows.
    void skinAdd(const std::string& name, const std::string& state);
    /// Removes the layer from those that a state shows.
    void skinDel(const std::string& name, const std::string& state);
    bool isSkin(const std::string& name) const { return m_skins.contains(name); }
    bool isSkinShow(const std::string& name) const;
    void fitSkin(const std::string& name, engine::Vec3 place);

    void activeAdd(ZQVGameObject* obj);
    void activeDel(const ZQVGameObject* obj);

    std::string m_state;
    /// The layers that each state shows.
    std::map<std::string, std::set<std::string>> m_states;
    std::map<std::string, engine::WeakRef<engine::Graphic>> m_skins;
    std::vector<engine::WeakRef<ZQVGameObject>> m_activeObjects;

protected:
    /// Calls `touch` for each touchable object. Objects that leave the list meanwhile are skipped.
    void eachActive(const std::function<void(ZQVGameObject&)>& touch) const;

private:
    void showSkin(const std::string& name, bool shown);
};

}  // namespace ZQ::Game::Common

using ZQ::Game::Common::ZQVGameObject;
