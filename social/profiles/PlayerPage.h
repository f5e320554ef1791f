#pragma once
#include "core/Names.h"
#include "ui/Waiting.h"
#include "ui/ZQVLayout.h"
#include "ui/ZQVSceneBase.h"

namespace engine {
class Text;
}

/// Something about a player that fills a page: gifts, awards, photos.
class PlayerPage : public ZQVObject {
public:
    /// Waits for what it has to ask for in the layout; without one its place says so.
    virtual void setUser(std::shared_ptr<ZQMUser> user, ZQVLayout* layout) = 0;
    /// There is nothing to see, and it has to be asked for again.
    bool isFailed() const { return failed_; }
    /// Something is written there that would be lost with it.
    virtual bool isWritten() const { return false; }

protected:
    /// The main data did not come: says so, where the wait was or on the page.
    void fail(Waiting& waiting, engine::Text* place, std::int64_t error);

private:
    bool failed_ = false;
};

/// Going back leads past the scene that a view stands in: it would only ask and fail again.
void leaveOut(const ZQVObject& view);

/// Such a page as a scene, about the player it was opened for, else the own one.
class PlayerPageScene : public ZQVSceneBase {
public:
    void OnZQSceneCreate() override;

    engine::WeakRef<PlayerPage> m_page;
    /// Of its caption.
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
