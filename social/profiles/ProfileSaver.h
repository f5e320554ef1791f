#pragma once
#include <deque>
#include <map>

#include "core/Names.h"
#include "engine/Sprite.h"
#include "ui/BackgroundTask.h"

/// Saves what the player changes in the profile, one change after the other. If the connection breaks before the
/// answer, the change is sent again. Pictures go to a server of their own, and only once. It outlives the forms, so
/// that the player hears of a failure wherever they are by then.
class ProfileSaver : public BackgroundTask {
public:
    /// Values of the account, by their names in the form.
    using Values = std::map<std::string, std::string>;
    static ProfileSaver& one();

    /// Saves these values. All others are sent as the account has them by then.
    void save(Values changed);
    bool isBusy() const { return !changes_.empty(); }
    /// The values that are not saved yet.
    Values coming() const;

    /// Raised when a change was saved or refused.
    static constexpr const char* eventDone = "/event/profile/done";
    /// The values of that change.
    const Values& done() const { return done_; }

    /// Uploads the picture that others see beside the player's name. It replaces one that is still on its way.
    void saveAvatar(const engine::TexturePtr& picture);
    /// Adds a photo to the player's album. Returns false while nobody is logged on.
    bool addPhoto(const engine::TexturePtr& picture);
    /// Raised when a photo has come to the album, or was refused.
    static constexpr const char* eventPhoto = "/event/profile/photo";

private:
    void send();
    void end(std::int64_t error);
    void onSave(ZQEvent& e);
    void onSessionOpen(ZQEvent& e);
    void onSessionClose(ZQEvent& e);
    void onAvatar(ZQEvent& e);
    void onPhoto(ZQEvent& e);
    bool isAwaited() const override;

    std::deque<Values> changes_;  // the first is on its way
    Values done_;
    std::map<std::shared_ptr<ZQImage>, std::shared_ptr<ZQMUser>> photos_;  // on their way, with their owners
};
