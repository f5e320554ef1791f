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

/// The stack of scenes; the player sees the top one. Scenes open and close with a short slide, at once, or silently.
/// Silently means: created or destroyed below the visible scene, without the steps of their life that nobody would see.
///
/// A scene's hooks may navigate themselves. So after calling them, every operation looks again at what is on top.
class ZQNavigatorBase : public ZQObjectUpdate {
public:
    static constexpr const char* eventInitTry = "/event/navigator/init/try";
    static constexpr const char* eventInit = "/event/navigator/init";
    /// Both carry a word as data. eventNavigation asks the navigator to go somewhere, such as "profile". eventNavbar is
    /// sent for a button of the navigation bar, such as "back".
    static constexpr const char* eventNavigation = "/event/navigator/navigation";
    static constexpr const char* eventNavbar = "/event/navigator/navbar";

    explicit ZQNavigatorBase(engine::Object* scenePlace);
    ~ZQNavigatorBase() override;
    static ZQNavigatorBase* navigator() { return g_navigator; }

    /// How a scene will be shown; SceneNomByName() gets it. With Probe, the call must change nothing.
    enum Method { Probe, Animated, Instant, Silent };
    virtual ZQVObject* SceneNomByName(const std::string& name, const engine::Value& context, int method) {
        return nullptr;
    }
    virtual ZQWindowBase* windowByName(const std::string& name, const engine::Value& context) { return nullptr; }
    /// The logged-on player, for scenes about a user.
    virtual engine::Value me() const { return {}; }
    /// Passed to a web page that hosts the client, when the client asks that page to go back.
    virtual std::string pageParameter() const { return {}; }

    /// Whether the wait screen covers the scenes while a session is created. Here it doesn't: the scenes show that
    /// themselves.
    static bool isWaitModal() { return false; }

    // All return the layout that is on top afterwards, or null after a failure.
    ZQVLayout* gotoScene(const std::string& sceneName, const engine::Value& context = {});
    ZQVLayout* gotoSceneNoAnim(const std::string& sceneName, const engine::Value& context = {});
    ZQVLayout* gotoSceneDownloading();
    /// Goes back by one scene, unless only the first screen lies below. A web page that hosts the client is then asked
    /// to show where the player came from.
    ZQVLayout* sceneBack(bool noanim);
    void UntBackSceneEvent() { sceneBack(false); }
    /// Goes back to the highest scene that `a` names. Does nothing if there is none, or if it is on top.
    void scenePopTo(const std::vector<std::string>& a);
    /// Goes back to the first scene in `a` that is on the stack, else to the root, and opens scene `b` on it. If
    /// `below` is named, that scene is put between them.
    void scenePopToAndPush(const std::vector<std::string>& a, const std::string& b, const engine::Value& c = {},
                           const std::string& below = {}, const engine::Value& belowContext = {});

    ZQVSceneBase* LastSceneInStack();
    /// The names of what the player sees: the top scene, and the modal over it.
    std::string inView() const;
    ZQVSceneBase* PrevSceneInStack() const;
    /// Whether this scene is on top. Also true while the top scene isn't open yet.
    bool isLastSceneInStack(const ZQVSceneBase* scene);
    /// Whether the scene is on the stack, so that the player can come back to it.
    bool isStacked(const ZQVSceneBase* scene) const;
    bool isLastScene() const;
    bool canDoBack() const { return !isLastScene(); }
    bool noAnimPlaying() const { return animations.empty(); }
    bool canPressBack() const;
    int sceneCount() const { return static_cast<int>(m_layouts.size()); }

    // A second stack, for windows over everything. It keeps their templates; only the top one has a window.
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

    /// Creates a layout without a scene.
    ZQVLayout* loadSceneLayout(ZQVObject& dsp);
    /// Creates a window that isn't on the stack.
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

    /// The layout that was shown last. Reset before a scene leaves, to see whether its hooks show another one.
    engine::WeakRef<ZQVLayout> m_entered;
    static inline ZQNavigatorBase* g_navigator = nullptr;
};

}  // namespace ZQ::Modules::Navigator

using ZQ::Modules::Navigator::ZQNavigatorBase;
