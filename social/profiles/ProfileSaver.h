#pragma once
#include <deque>
#include <map>

#include "core/Names.h"
#include "engine/Sprite.h"
#include "ui/BackgroundTask.h"

/// Saves what the player changes in his profile: one change after the other, and again when the line broke before the
/// answer. Pictures go to a server of their own, and once. It outlives the forms, so that he hears of a failure
/// wherever he is by then.
class ProfileSaver : public BackgroundTask {
public:
    /// Of the account, by their names on the line.
    using Values = std::map<std::string, std::string>;
    static ProfileSaver& one();

    /// All others are saved as the account has them by then.
    void save(Values changed);
    bool isBusy() const { return !changes_.empty(); }
    /// What is not saved yet.
    Values coming() const;

    /// A change is saved, or refused.
    static constexpr const char* eventDone = "/event/profile/done";
    /// Which one.
    const Values& done() const { return done_; }

    /// The picture that others see beside his name, in place of one that is still on its way.
    void saveAvatar(const engine::TexturePtr& picture);
    /// One more for his album; false while nobody is logged on.
    bool addPhoto(const engine::TexturePtr& picture);
    /// A photo has come to the album, or was refused.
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
    std::map<std::shared_ptr<ZQImage>, std::shared_ptr<ZQMUser>> photos_;  // on their way, and whose they are
};
