#include "services/ZQAssetStorage.h"

namespace ZQ::Common::Asset {

bool ZQAssetStorage::init() {
    eventSend("event/assetstorage/init/try");
    eventSend("event/assetstorage/init");
    return true;
}

}  // namespace ZQ::Common::Asset
