#pragma once
#include "ui/ZQVObject.h"

namespace engine {
class Graphic;
}

class ZQVScrollCellHolder;

/// Base of the rows of long lists. What it shows is its context.
class ZQVScrollCell : public ZQVObject {
public:
    virtual void setHolder(ZQVScrollCellHolder* holder) { m_holder = holder; }
    virtual void setList(engine::Component* list) { m_list = list; }
    /// Overridden to show the item; call the base's.
    virtual void setItem(engine::Value item) { m_context = std::move(item); }
    virtual engine::Value getItem() const { return m_context; }
    void onRetire() override;

    engine::WeakRef<engine::Component> m_list;
    engine::WeakRef<ZQVScrollCellHolder> m_holder;
};

/// Keeps a row's place in a long list, and creates the row only when it is first seen. A row out of sight is inactive,
/// and gets its item again when it comes back.
class ZQVScrollCellHolder : public ZQVObject {
public:
    /// Adds a copy of `holder` below `place`, for an item. Null if it is no holder on this device.
    static ZQVScrollCellHolder* add(ZQVObject& holder, ZQVObject* cell, engine::Object& place, engine::Value item);

    virtual void setList(engine::Component* list) { m_list = list; }
    virtual void setScroll(engine::Object* area);
    /// Hands the item to the cell; overridden to hand over more.
    virtual void onSetItem(const engine::Value& item);
    virtual void setItem(engine::Value item);
    virtual void doSetItem(engine::Value item);
    virtual engine::Value getItem() const { return m_context; }
    ZQVScrollCell* getCell() const { return m_cell; }
    /// Returns the row, and creates it if there is none yet.
    ZQVScrollCell* createCell();
    /// Whether it overlaps the scroll area.
    bool isVisible() const;

    void onAwake() override;
    void onRetire() override;

    /// The row counts as seen while this graphic isn't clipped away.
    engine::WeakRef<engine::Graphic> CullListner;
    engine::WeakRef<ZQVObject> Prefab;
    engine::WeakRef<ZQVScrollCell> m_cell;
    bool m_wasSet = false;
    engine::WeakRef<engine::Component> m_list;
    engine::WeakRef<engine::Object> m_scroll;
    engine::Rect m_scrollRect;

protected:
    void engineEnabled() override;

private:
    void onCullStateChanged(bool notVisible);
    engine::Routine follow(bool visible);
    engine::Routine settle();
};
