#include "services/ZQGameCenter.h"

namespace ZQ::Common {

bool ZQGameCenter::initGameCenter() {
    eventSend("/event/gamecenter/auth", {}, 1);
    return false;
}

}  // namespace ZQ::Common
