#pragma once
#include "ui/ZQVModal.h"

/// Base of the modals that lead a guest to an account. They never lie on each other: each gives way to the next.
class EntryModal : public ZQVModal {
public:
    void onHardBackButtonPress() override { onBackPress(); }
    virtual void onBackPress() { goOn("ZQVModalEnter"); }
    void onInfoButtonPress() {}

protected:
    void close();
    void goOn(const char* modal, engine::Value context = {});
};
