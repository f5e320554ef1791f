#pragma once
#include "core/Names.h"
#include "core/ZQMObject.h"

namespace ZQ::Models {

/// The player's place in a space of the service, as a state machine. Names with ct are conditions, with st states, and
/// with pt paths. Names with rt are the condition lists of paths that have only one condition.
class ZQMSpace : public ZQMObject {
public:
    static constexpr const char *m_ctSpaceEnter = "ctSpaceEnter", *m_ctSpaceExpire = "ctSpaceExpire",
                                *m_ctSpaceUpdate = "ctSpaceUpdate", *m_ctSpaceLeave = "ctSpaceLeave";
    static constexpr const char *m_stNone = "stNone", *m_stSpaceEntered = "stSpaceEntered",
                                *m_stSpaceUpdating = "stSpaceUpdating", *m_stSpaceLeaved = "stSpaceLeaved";
    static constexpr const char *m_ptSpaceEnter = "ptSpaceEnter", *m_ptSpaceExpire = "ptSpaceExpire",
                                *m_ptSpaceUpdate = "ptSpaceUpdate", *m_ptSpaceLeave = "ptSpaceLeave";
    static constexpr const char* m_rtSpaceEnter = "ctSpaceEnter;";

    bool onCreate() override;
    void onDestroy() override;

    std::shared_ptr<ZQStateMachine2> m_state;
};

/// The same down to a room of the space and a table of the room. Derived classes fill in what happens at each step.
class ZQMSpaceSlot : public ZQMSpace {
public:
    static constexpr const char *m_ctRoomEnter = "ctRoomEnter", *m_ctRoomExpire = "ctRoomExpire",
                                *m_ctRoomUpdate = "ctRoomUpdate", *m_ctRoomLeave = "ctRoomLeave",
                                *m_ctTableEnter = "ctTableEnter", *m_ctTableExpire = "ctTableExpire",
                                *m_ctTableUpdate = "ctTableUpdate", *m_ctTableLeave = "ctTableLeave";
    static constexpr const char *m_stRoomEntered = "stRoomEntered", *m_stRoomUpdating = "stRoomUpdating",
                                *m_stTableEntered = "stTableEntered", *m_stTableUpdating = "stTableUpdating";
    static constexpr const char *m_ptRoomEnter = "ptRoomEnter", *m_ptRoomExpire = "ptRoomExpire",
                                *m_ptRoomUpdate = "ptRoomUpdate", *m_ptRoomLeave = "ptRoomLeave",
                                *m_ptTableEnter = "ptTableEnter", *m_ptTableExpire = "ptTableExpire",
                                *m_ptTableUpdate = "ptTableUpdate", *m_ptTableLeave = "ptTableLeave";
    static constexpr const char *m_rtRoomEnter = "ctRoomEnter;", *m_rtTableEnter = "ctTableEnter;",
                                *m_rtTableExpire = "ctTableExpire;", *m_rtTableUpdate = "ctTableUpdate;",
                                *m_rtTableLeave = "ctTableLeave;";

    bool onCreate() override;

    virtual void ctSpaceEnter(ZQEvent&) {}
    virtual void ctSpaceExpire(ZQEvent&) {}
    virtual void ctSpaceUpdate(ZQEvent&) {}
    virtual void ctSpaceLeave(ZQEvent&) {}
    virtual void ctRoomEnter(ZQEvent&) {}
    virtual void ctRoomExpire(ZQEvent&) {}
    virtual void ctRoomUpdate(ZQEvent&) {}
    virtual void ctRoomLeave(ZQEvent&) {}
    virtual void ctTableEnter(ZQEvent&) {}
    virtual void ctTableExpire(ZQEvent&) {}
    virtual void ctTableUpdate(ZQEvent&) {}
    virtual void ctTableLeave(ZQEvent&) {}
};

}  // namespace ZQ::Models

using ZQ::Models::ZQMSpace;
using ZQ::Models::ZQMSpaceSlot;
