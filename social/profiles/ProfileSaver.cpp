/*
 * Saves profile changes through a queue with one request on its way at a time. save() appends a
 * change, send() sends the first, and its answer comes through onSave() to end(), which removes
 * it, raises eventDone and sends the next. A change stays first until it is answered, so
 * onSessionOpen() can send it once more; closing the session drops the queue. Pictures bypass the
 * queue, and each photo is kept with its owner until its own answer comes.
 */
#include "social/profiles/ProfileSaver.h"

#include "app/ZQApplication.h"
#include "core/ZQCommon.h"
#include "core/ZQError.h"
#include "core/ZQEvent.h"
#include "models/ZQMUser.h"
#include "models/ZQMUserPhoto.h"
#include "services/ZQImage.h"
#include "session/ZQSession.h"
#include "social/profiles/ProfilePages.h"
#include "social/profiles/ZQVUserPhoto.h"
#include "ui/ZQNavigatorBase.h"

ProfileSaver& ProfileSaver::one() {
    static auto& one = *new ProfileSaver;
    return one;
}

void ProfileSaver::save(Values changed) {
    eventSign(ZQSession::eventProfileSave, &ProfileSaver::onSave);
    eventSign(ZQSession::eventOpen, &ProfileSaver::onSessionOpen);
    eventSign(ZQSession::eventClose, &ProfileSaver::onSessionClose);
    changes_.push_back(std::move(changed));
    if (changes_.size() == 1) send();
}

// Goes from the newest change to the oldest, and insert() keeps what is already there, so the
// newest value wins. With nick A waiting, and after it nick B and gender 2, the result is nick B
// and gender 2.
ProfileSaver::Values ProfileSaver::coming() const {
    Values all;
    for (auto change = changes_.rbegin(); change != changes_.rend(); ++change)
        all.insert(change->begin(), change->end());
    return all;
}

/// Sends the first change. Without a connection, onSessionOpen() sends it later.
void ProfileSaver::send() {
    auto& session = *ZQApplication::app()->session();
    if (changes_.empty() || !session.isActive()) return;
    const auto text = [&change = changes_.front()](const char* name) {
        const auto found = change.find(name);
        return found == change.end() ? std::nullopt : std::optional(found->second);
    };
    const auto number = [&](const char* name) { return ZQCommon::stringToInt(text(name).value_or("0")); };
    // A request that can't be sent ends like a refused one. end() then calls send() again for the
    // next change, which comes to an end because each round shortens the queue.
    if (!session.profileSave(ZQMUser::zqMe()->m_login(), text("password"), text("nick"), number("gender"),
                             text("birthday"), number("language"), number("country"), -1))
        end(1);
}

void ProfileSaver::end(std::int64_t error) {
    done_ = std::move(changes_.front());
    changes_.pop_front();
    // Has to be read before the event: a listener may call save(), which sends by itself if the
    // queue was empty. Read afterwards, it would send the same change twice.
    const bool more = isBusy();
    eventSend(eventDone, {}, error);
    // Only the name's refusal has a reason that the player can do something about.
    if (error) reportError(error == ZQError::errorUserNick ? error : std::int64_t{ZQError::errorUserProfileSave});
    if (more) send();
}

void ProfileSaver::onSave(ZQEvent& e) {
    // An answer may still come after onSessionClose() has emptied the queue, and end() needs a
    // first change to take out.
    if (isBusy()) end(e.m_error);
}

/// Answers to earlier requests are lost, so the change is sent again.
void ProfileSaver::onSessionOpen(ZQEvent& e) {
    if (e.isOk()) send();
}

/// Nobody knows whether the last change has arrived, so the player is told that.
void ProfileSaver::onSessionClose(ZQEvent&) {
    if (!std::exchange(changes_, {}).empty()) reportError(std::string("profile.profile_save_doubt"));
}

static std::shared_ptr<ZQImage> imageOf(const engine::TexturePtr& picture) {
    const auto image = ZQImage::imageEmpty();
    image->create();
    image->imageSet(picture);
    return image;
}

void ProfileSaver::saveAvatar(const engine::TexturePtr& picture) {
    const auto me = ZQMUser::zqMe();
    eventSign(me->eventAvatarUploaded(), &ProfileSaver::onAvatar);
    me->avatarUpload(imageOf(picture));
}

void ProfileSaver::onAvatar(ZQEvent& e) {
    if (e.isError()) reportError(ZQError::errorUserAvatarChange);
}

bool ProfileSaver::addPhoto(const engine::TexturePtr& picture) {
    const auto address = ZQApplication::app()->session()->photoUrlUpload();
    if (!address) return false;
    const auto photo = imageOf(picture);
    // Entered before the upload starts, because onPhoto() needs the entry. Another player may be
    // logged on when the answer comes: the photo still goes to its owner's album, but a failure is
    // reported only if the owner is the own player then.
    photos_.emplace(photo, ZQMUser::zqMe());
    photo->toHttp(*address, zqCallback(this, &ProfileSaver::onPhoto), false);
    return true;
}

void ProfileSaver::onPhoto(ZQEvent& e) {
    const auto sent = photos_.extract(e.m_data.share<ZQImage>());
    const auto& user = sent.mapped();
    if (e.isOk())
        user->photoAdd(ZQMUserPhoto::zqPhoto(sent.key()->id(), sent.key()->url()), 0);
    else if (user->isMe())
        reportError(ZQError::errorUserPhotoUpload);
    eventSend(eventPhoto, {}, e.m_error);
}

bool ProfileSaver::isAwaited() const {
    const auto* scene = ZQNavigatorBase::navigator()->LastSceneInStack();
    return dynamic_cast<const ZQSProfile*>(scene) || dynamic_cast<const ZQSUserPhoto*>(scene);
}
