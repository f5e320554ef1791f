/*
 * Builds the state machine that follows a player into a space, then a room, then a table, and back
 * out. Conditions are bound to the virtual ct methods, so a derived class takes part by overriding
 * them. Paths then join lists of conditions to moves between states, which is why states and
 * conditions are registered first. The machine is there from a successful onCreate until
 * onDestroy.
 */
#include "models/ZQMSpace.h"

#include "core/ZQStateMachine2.h"

namespace ZQ::Models {

bool ZQMSpace::onCreate() {
    if (!ZQMObject::onCreate()) return false;
    m_state = std::make_shared<ZQStateMachine2>("");
    return true;
}

// The machine goes before the base class is torn down, because its conditions are bound to this
// object. The check allows for an object that has no machine.
void ZQMSpace::onDestroy() {
    if (m_state) m_state->destroy();
    m_state = nullptr;
    ZQMObject::onDestroy();
}

bool ZQMSpaceSlot::onCreate() {
    if (!ZQMSpace::onCreate()) return false;
    // The base class has already made an unnamed machine, which is destroyed before the slot's own
    // one takes its place.
    m_state->destroy();
    m_state = std::make_shared<ZQStateMachine2>("ZQMSpaceSlot.machine");

    // The only path out of this state is ptSpaceEnter. None of the paths below starts from
    // stSpaceLeaved.
    m_state->stateDefault(m_stNone);
    for (const char* state : {m_stSpaceEntered, m_stSpaceUpdating, m_stSpaceLeaved, m_stRoomEntered, m_stRoomUpdating,
                              m_stTableEntered, m_stTableUpdating})
        m_state->stateNew(state);

    using Handler = void (ZQMSpaceSlot::*)(ZQEvent&);
    // The names must match the words in the path lists below. A call through a pointer to a
    // virtual method reaches the override of the derived class.
    static constexpr std::pair<const char*, Handler> conditions[] = {
        {m_ctSpaceEnter, &ZQMSpaceSlot::ctSpaceEnter},   {m_ctSpaceExpire, &ZQMSpaceSlot::ctSpaceExpire},
        {m_ctSpaceUpdate, &ZQMSpaceSlot::ctSpaceUpdate}, {m_ctSpaceLeave, &ZQMSpaceSlot::ctSpaceLeave},
        {m_ctRoomEnter, &ZQMSpaceSlot::ctRoomEnter},     {m_ctRoomExpire, &ZQMSpaceSlot::ctRoomExpire},
        {m_ctRoomUpdate, &ZQMSpaceSlot::ctRoomUpdate},   {m_ctRoomLeave, &ZQMSpaceSlot::ctRoomLeave},
        {m_ctTableEnter, &ZQMSpaceSlot::ctTableEnter},   {m_ctTableExpire, &ZQMSpaceSlot::ctTableExpire},
        {m_ctTableUpdate, &ZQMSpaceSlot::ctTableUpdate}, {m_ctTableLeave, &ZQMSpaceSlot::ctTableLeave}};
    for (const auto& [condition, handler] : conditions) m_state->conditionNew(condition, this, handler);

    // Paths of an outer level also run the conditions of the levels within it. Leaving begins with the innermost level,
    // expiring and updating with the outermost.
    struct Path {
        const char *name, *conditions;
        std::vector<const char*> from;
        const char* to;
    };
    // From stTableEntered, ptRoomLeave runs ctTableLeave and ctRoomLeave and ends in
    // stSpaceEntered. The same list runs from stRoomEntered, so a ctTableLeave handler must cope
    // with there being no table. Expiring leads to an updating state, and the matching update
    // leads back.
    const Path paths[] = {
        {m_ptSpaceEnter, m_rtSpaceEnter, {m_stNone}, m_stSpaceEntered},
        {m_ptSpaceExpire, "ctSpaceExpire;ctRoomExpire;ctTableExpire;", {m_stSpaceEntered}, m_stSpaceUpdating},
        {m_ptSpaceUpdate, "ctSpaceUpdate;ctRoomUpdate;ctTableUpdate;", {m_stSpaceUpdating}, m_stSpaceEntered},
        {m_ptSpaceLeave,
         "ctTableLeave;ctRoomLeave;ctSpaceLeave;",
         {m_stSpaceEntered, m_stSpaceUpdating, m_stRoomEntered, m_stRoomUpdating, m_stTableEntered, m_stTableUpdating},
         m_stSpaceLeaved},
        {m_ptRoomEnter, m_rtRoomEnter, {m_stSpaceEntered}, m_stRoomEntered},
        {m_ptRoomExpire, "ctRoomExpire;ctTableExpire;", {m_stRoomEntered}, m_stRoomUpdating},
        {m_ptRoomUpdate, "ctRoomUpdate;ctTableUpdate;", {m_stRoomUpdating}, m_stRoomEntered},
        {m_ptRoomLeave,
         "ctTableLeave;ctRoomLeave;",
         {m_stRoomEntered, m_stRoomUpdating, m_stTableEntered, m_stTableUpdating},
         m_stSpaceEntered},
        {m_ptTableEnter, m_rtTableEnter, {m_stRoomEntered}, m_stTableEntered},
        {m_ptTableExpire, m_rtTableExpire, {m_stTableEntered}, m_stTableUpdating},
        {m_ptTableUpdate, m_rtTableUpdate, {m_stTableUpdating}, m_stTableEntered},
        {m_ptTableLeave, m_rtTableLeave, {m_stTableEntered, m_stTableUpdating}, m_stRoomEntered},
    };
    for (const Path& path : paths) {
        // The machine refuses a list that ends with a semicolon.
        std::string_view conditions = path.conditions;
        // Cuts the last character without looking at it, so each list must end with a semicolon:
        // "ctRoomEnter;" becomes "ctRoomEnter".
        conditions.remove_suffix(1);
        m_state->pathNew(path.name, conditions);
        // A path has one list of conditions and one target, but is added once for each state it
        // can start from.
        for (const char* from : path.from) m_state->pathAdd(path.name, from, path.to);
    }
    return true;
}

}  // namespace ZQ::Models
