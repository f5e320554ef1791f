/*
 * Supplies the concrete application class and the factory that makes it. Each life cycle step is
 * passed to ZQApplicationBase between two log lines, and the result of create and start goes back
 * to the caller unchanged.
 */
#include "app/ZQApplicationBase.h"

namespace ZQ::Modules {
namespace {

/// The application object of one build target. Targets differ only in the class name. Each step is logged.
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
    // Keeps what follows the last dot: "a.b.Game" gives "Game". Without a dot rfind returns npos,
    // and npos + 1 wraps to 0, so the whole name is kept.
    return new Modules::ZQApplicationTarget(className.substr(className.rfind('.') + 1));
}

}  // namespace ZQ::Common
