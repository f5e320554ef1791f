#pragma once
#include "core/Names.h"
#include "ui/Waiting.h"
#include "ui/ZQVLayout.h"
#include "ui/ZQVSceneBase.h"

namespace engine {
class Text;
}

/// A page with something about a player: gifts, awards, photos.
class PlayerPage : public ZQVObject {
public:
    /// Shows what this player has, and asks the server for it. Blocks `layout` while it has to be loaded; without one
    /// the page itself says that it loads.
    virtual void setUser(std::shared_ptr<ZQMUser> user, ZQVLayout* layout) = 0;
    /// Called by a view whose data was refused. Does nothing if the view isn't part of a page.
    static void reportRefusal(const ZQVObject& part);
    /// Called when a tab is pressed. Calls setUser() again if something on this page or on a page inside it was
    /// refused, but not while the player writes something here.
    void askAgain(std::shared_ptr<ZQMUser> user);
    /// Whether the player has written something that would be lost with the page.
    virtual bool isWritten() const { return false; }

protected:
    /// Reports that the main data did not come: instead of the wait, or else at `place`.
    void fail(Waiting& waiting, engine::Text* place, std::int64_t error);

private:
    bool failed_ = false;
};

/// Makes going back skip the scene that holds this view: it would only ask and fail again.
void leaveOut(const ZQVObject& view);

/// A scene with such a page, about the player whom it was opened for, or else the own one.
class PlayerPageScene : public ZQVSceneBase {
public:
    void OnZQSceneCreate() override;

    engine::WeakRef<PlayerPage> m_page;
    /// The key of its caption.
    std::string m_title;
};

class ZQSUserGift : public PlayerPageScene {
public:
    void OnZQSceneCreate() override;
};

class ZQSUserAward : public PlayerPageScene {
public:
    void OnZQSceneCreate() override;
};
