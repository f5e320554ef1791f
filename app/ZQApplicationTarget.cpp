#include <algorithm>
#include <array>

#include "app/ZQApplicationBase.h"

namespace ZQ::Modules {
namespace {

constexpr std::string_view names[] = {"Bura",     "Club",    "Debertz", "Devatka", "Domino", "Durak",
                                      "Joker",    "Nardi",   "Poker",   "Pool",    "Pref",   "Pyramid",
                                      "Shahmati", "Shashki", "Slots",   "Snooker", "Test",   "Tysacha"};

/// The application object of one build target. They differ by name only, and say in the log what they are at.
class ZQApplicationTarget : public ZQApplicationBase {
public:
    explicit ZQApplicationTarget(std::string className) : className_(std::move(className)) {}
    std::string className() const override { return className_; }

    bool onCreate() override {
        logMsg("create...");
        return report("create", ZQApplicationBase::onCreate());
    }
    bool onStart() override {
        logMsg("start...");
        return report("start", ZQApplicationBase::onStart());
    }
    void onStop() override {
        logMsg("stop...");
        ZQApplicationBase::onStop();
        logMsg("stop ok");
    }
    void onDestroy() override {
        logMsg("destroy...");
        ZQApplicationBase::onDestroy();
        logMsg("destroy ok");
    }

private:
    bool report(const char* step, bool ok) {
        logMsg(fmt::format("{} {}", step, ok ? "ok" : "failed"));
        return ok;
    }
    std::string className_;
};

}  // namespace
}  // namespace ZQ::Modules

namespace ZQ::Common {

ZQApplication* ZQApplication::make(const std::string& className) {
    constexpr std::string_view prefix = "ZQ.Modules.ZQApplication";
    if (!className.starts_with(prefix)) return nullptr;
    const std::string_view target = std::string_view(className).substr(prefix.size());
    if (std::find(std::begin(Modules::names), std::end(Modules::names), target) == std::end(Modules::names))
        return nullptr;
    return new Modules::ZQApplicationTarget(fmt::format("ZQApplication{}", target));
}

}  // namespace ZQ::Common
