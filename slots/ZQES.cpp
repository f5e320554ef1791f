/*
 * Logs four lines about the program: two are fixed, NDEBUG decides the kind of build at compile
 * time, and the application names its platform.
 */
#include "slots/ZQES.h"

#include "app/ZQApplication.h"
#include "core/ZQCommon.h"

namespace ZQ::Slot::Slots {

void ZQES::LogTest() {
#ifdef NDEBUG
    constexpr const char* debug = "False";
#else
    constexpr const char* debug = "True";
#endif
    ZQCommon::log("ZQES", "editor: False");
    ZQCommon::log("ZQES", std::string("debug build: ") + debug);
    ZQCommon::log("ZQES", "platform: " + ZQApplication::app()->platform());
    ZQCommon::log("ZQES", "web build: False");
}

}  // namespace ZQ::Slot::Slots
