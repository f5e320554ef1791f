#pragma once
#include <memory>

#include "core/Names.h"

/// A screen that opens the tables it shows. A view first calls the updateLocation…() for the way in which a table will
/// be opened, and then open(). So the screen knows when the player comes back whether they have left the room
/// meanwhile.
class IZQNavbarSegue {
public:
    virtual ~IZQNavbarSegue() = default;

    virtual void updateLocationCreate() = 0;
    virtual void updateLocationPlay() = 0;
    virtual void updateLocationPlayPass() = 0;
    virtual void updateLocationWatch() = 0;
    virtual void updateLocationWatchPass() = 0;
    virtual void updateLocationInfo() = 0;
    /// Opens the table. Its fields say what the player wants there: to watch or to play.
    virtual void open(const std::shared_ptr<ZQMTable>& table) = 0;

    // These are about the table that is selected on the screen, or that the screen shows.
    virtual void onWatch() = 0;
    virtual void onJoin() = 0;
    virtual void onTableInfo() = 0;
};
