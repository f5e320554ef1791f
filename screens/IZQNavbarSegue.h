#pragma once
#include <memory>

#include "core/Names.h"

/// A screen that opens the tables it shows. Its views first tell in which way a table will be opened, then have it
/// opened, so that the screen knows when the player comes back whether the room has been left meanwhile.
class IZQNavbarSegue {
public:
    virtual ~IZQNavbarSegue() = default;

    virtual void updateLocationCreate() = 0;
    virtual void updateLocationPlay() = 0;
    virtual void updateLocationPlayPass() = 0;
    virtual void updateLocationWatch() = 0;
    virtual void updateLocationWatchPass() = 0;
    virtual void updateLocationInfo() = 0;
    /// The table says what is wanted there: to watch, to play.
    virtual void open(const std::shared_ptr<ZQMTable>& table) = 0;

    // With the table that the screen itself has chosen or shows.
    virtual void onWatch() = 0;
    virtual void onJoin() = 0;
    virtual void onTableInfo() = 0;
};
