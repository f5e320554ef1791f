#pragma once
#include "core/Names.h"
#include "core/ZQObjectUpdate.h"

namespace ZQ::Common::Asset {

/// Knows every module of the client, built in or downloadable, and fetches what is missing.
class ZQAssetStorage : public ZQObjectUpdate {
public:
    /// Answers with "event/assetstorage/init".
    bool init();
    /// Data files come as downloadable content rather than from the client itself.
    bool isDlc() const { return false; }
};

}  // namespace ZQ::Common::Asset
