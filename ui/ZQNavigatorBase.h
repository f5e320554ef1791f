#pragma once
#include <unordered_map>
#include <vector>

#include "core/ZQObjectUpdate.h"
#include "engine/WeakRef.h"

class ZQVObject;

namespace engine {
class Object;
}

namespace ZQ::Modules::Navigator {

class ZQVAnimBase;
class ZQVLayout;
class ZQVSceneBase;
class ZQWindowBase;

/// The stack of scenes; the top one is what the player sees. Scenes open and go back with a short slide, at once, or
/// silently: made or destroyed below the visible one, without the steps of their life that nobody would see.
///
/// A scene's hooks may navigate themselves. So every operation changes the stack first, calls hooks then, and goes on
/// only with what is still where it was.
class ZQNavigatorBase : public ZQObjectUpdate {
public:
    static constexpr const char* eventInitTry = "/event/navigator/init/try";
    static constexpr const char* eventInit = "/event/navigator/init";
    /// With a navigation word of the bars as data, and with one of their buttons.
    static constexpr const char* eventNavigation = "/event/navigator/navigation";
    static constexpr const char* eventNavbar = "/event/navigator/navbar";

    explicit ZQNavigatorBase(engine::Object* scenePlace);
    ~ZQNavigatorBase() override;
    static ZQNavigatorBase* navigator() { return g_navigator; }

    /// How a scene's template is asked for; a probe must change nothing.
    enum Method { Probe, Animated, Instant, Silent };
    virtual ZQVObject* SceneNomByName(const std::string& name, const engine::Value& context, int method) {
        return nullptr;
    }
    virtual ZQWindowBase* windowByName(const std::string& name, const engine::Value& context) { return nullptr; }
    /// The player, for scenes that are about somebody.
    virtual engine::Value me() const { return {}; }
    /// What a hosting page is told when it is asked to go back.
    virtual std::string pageParameter() const { return {}; }

    /// Whether the making of a session is waited for in front of the scenes; here the scenes show it themselves.
    static bool isWaitModal() { return false; }

    // All answer the layout that is on top afterwards, or null when that failed.
    ZQVLayout* gotoScene(const std::string& sceneName, const engine::Value& context = {});
    ZQVLayout* gotoSceneNoAnim(const std::string& sceneName, const engine::Value& context = {});
    ZQVLayout* gotoSceneDownloading();
    /// Refused while only the first screen lies below; a page that hosts the client then shows what it came from.
    ZQVLayout* sceneBack(bool noanim);
    void UntBackSceneEvent() { sceneBack(false); }
    /// Back to the highest scene that is listed; nothing when there is none, or when it is the top.
    void scenePopTo(const std::vector<std::string>& a);
    /// Back to the first listed scene that is stacked, else to the root, with scene b opened on it; who leaves that
    /// finds `below` first, if it is named.
    void scenePopToAndPush(const std::vector<std::string>& a, const std::string& b, const engine::Value& c = {},
                           const std::string& below = {}, const engine::Value& belowContext = {});

    ZQVSceneBase* LastSceneInStack();
    /// What the player has before them, in words.
    std::string inView() const;
    ZQVSceneBase* PrevSceneInStack() const;
    /// Also while the top scene is not open yet.
    bool isLastSceneInStack(const ZQVSceneBase* scene);
    /// One can come back to it: it doesn't slide out for good.
    bool isStacked(const ZQVSceneBase* scene) const;
    bool isLastScene() const;
    bool canDoBack() const { return !isLastScene(); }
    bool noAnimPlaying() const { return animations.empty(); }
    bool canPressBack() const;
    int sceneCount() const { return static_cast<int>(m_layouts.size()); }

    // A second stack, for windows over everything. Its templates are kept, only the top one has a window.
    void windowPush(const std::string& name, const engine::Value& context = {});
    void windowPush(ZQWindowBase* prefab, const engine::Value& context);
    void windowPop();
    void windowPopTo(const std::string& name, const engine::Value& context);
    ZQWindowBase* lastWindow() const { return m_currentWindow; }

    bool onCreate() override { return true; }
    void onDestroy() override;
    bool onStart() override;
    void onStop() override;
    void onUpdate(std::int64_t now) override;

    /// A layout of its own, that no scene stands in.
    ZQVLayout* loadSceneLayout(ZQVObject& dsp);
    /// A window that is not on the stack.
    ZQWindowBase* loadWindow(ZQWindowBase* prefab, const engine::Value& context);

    engine::WeakRef<engine::Object> m_scenePlace;
    float AnimDuration = 0.3f;
    std::vector<engine::WeakRef<ZQVLayout>> m_layouts;
    std::vector<std::shared_ptr<ZQVAnimBase>> animations;
    std::string pendingScene;
    engine::Value pendingContext;
    int pendingMethod = 0;
    std::vector<engine::WeakRef<ZQWindowBase>> m_windows;
    std::unordered_map<std::string, engine::Value> m_windowContexts;
    engine::WeakRef<ZQWindowBase> m_currentWindow;
    bool m_disableAnimations = false;

protected:
    using AnimPtr = std::shared_ptr<ZQVAnimBase>;
    /// A kind of transition: &ZQNavigatorBase::anim<ZQVAnimNoAnim>.
    using AnimKind = AnimPtr (*)();
    template <class T>
    static AnimPtr anim() {
        return std::make_shared<T>();
    }

    ZQVLayout* gotoSceneInternal(ZQVObject* prefab, AnimKind showAnim, AnimKind hideAnim, float AnimLength,
                                 const engine::Value& context) {
        return open(prefab, context, {Animated, showAnim, hideAnim, AnimLength});
    }
    ZQVLayout* gotoSceneNoAnimInternal(ZQVObject* prefab, const engine::Value& context) {
        return open(prefab, context, {Instant});
    }
    ZQVLayout* gotoSceneSilentInternal(ZQVObject* prefab, const engine::Value& context) {
        return open(prefab, context, {Silent});
    }
    ZQVLayout* backSceneInternal(AnimKind showAnim, AnimKind hideAnim, float AnimLength) {
        return back({Animated, showAnim, hideAnim, AnimLength});
    }
    ZQVLayout* backSceneNoAnimInternal() { return back({Instant}); }
    ZQVLayout* backSceneSilentInternal() { return back({Silent}); }
    /// The stacked layout of that name that is highest, without regard to case.
    ZQVLayout* findLayout(std::string_view name) const;
    ZQVLayout* top() const { return m_layouts.empty() ? nullptr : m_layouts.back().get(); }

private:
    /// How one scene takes another one's place.
    struct Change {
        Method how;
        AnimKind show = nullptr, hide = nullptr;
        float length = 0;
    };
    using AnimEnd = void (ZQNavigatorBase::*)(ZQVAnimBase&);

    Method way() const { return m_disableAnimations ? Instant : Animated; }
    ZQVSceneBase* loadScene(ZQVObject& prefab, const engine::Value& context);
    ZQVLayout* backToPage();
    ZQVLayout* open(ZQVObject* prefab, const engine::Value& context, const Change& change);
    ZQVLayout* back(const Change& change);
    void backTo(const ZQVLayout* target);
    void leave(ZQVLayout& layout, const Change& change, bool forever);
    void left(ZQVLayout& layout, bool forever);
    void enter(ZQVLayout& layout, const Change& change);
    ZQVLayout* invalidStack() const;

    void animate(ZQVLayout& layout, const AnimPtr& anim, float length, AnimEnd end);
    void clearSceneFromAnim(const ZQVLayout& os);
    bool remove(const ZQVAnimBase& anim);
    void onAnimShowEnd(ZQVAnimBase& anim);
    void onAnimHideEnd(ZQVAnimBase& anim);
    void onAnimHideAndDestroyEnd(ZQVAnimBase& anim);

    void windowOpen();
    void windowClose();

    /// The one that came into view last, while a scene leaves.
    engine::WeakRef<ZQVLayout> m_entered;
    static inline ZQNavigatorBase* g_navigator = nullptr;
};

}  // namespace ZQ::Modules::Navigator

using ZQ::Modules::Navigator::ZQNavigatorBase;
