#pragma once
#include "ui/ZQBarButtons.h"
#include "ui/ZQVObject.h"

namespace ZQ::Modules::Navigator {

class ZQVSceneBase;

/// The frame that a scene is shown in: the place of its content, and in the richer kinds the bars around it. Made for
/// one scene from the template that the scene names, and gone with it.
class ZQVLayout : public ZQVObject, public ZQBarButtons {
public:
    void onAwake() override;
    void construct(ZQVSceneBase& scene);

    /// The size in units at which the canvas is drawn while the layout is enabled. If the template leaves it at 0, the
    /// whole client's size is used.
    virtual float widthReference();
    virtual float heightReference();
    virtual void onConstruct() {}
    virtual void sceneOpen() {}
    virtual void sceneClose() {}
    virtual void sceneLeave() {}
    /// Covers the scene's content with the wait view, which shows the text of a key. Only ui/Waiting.h calls this, for
    /// all views.
    virtual void waitShow(const std::string& label) {}
    virtual void waitHide() {}
    virtual bool isWait() { return false; }
    virtual void setCaption(const std::string& text) {}
    void barButton(Button button, Change change) override {}

    engine::WeakRef<engine::Object> mainContentPlace;
    float m_widthReferenceDefault = 0, m_heightReferenceDefault = 0;
    engine::WeakRef<ZQVSceneBase> m_scene;

protected:
    void engineEnabled() override;
};

/// For scenes that have units of their own.
class ZQVLayoutClear : public ZQVLayout {
public:
    float widthReference() override { return 1; }
    float heightReference() override { return 1; }
};

}  // namespace ZQ::Modules::Navigator

using ZQ::Modules::Navigator::ZQVLayout;
using ZQ::Modules::Navigator::ZQVLayoutClear;
