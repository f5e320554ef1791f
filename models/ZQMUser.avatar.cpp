/*
 * Manages a user's avatar: its addresses, its image and the transfers that load or upload it. A
 * change of the number rebuilds the addresses and drops an image that no longer fits. Each
 * transfer is entered in a shared list before it starts, and its callback finds it there by the
 * image. That entry tells whether the result still fits, since the avatar may have changed
 * meanwhile. Results are announced as events with their error code.
 */
#include "models/ZQMUser.h"
#include "app/ZQApplication.h"
#include "core/Secrets.h"
#include "core/ZQCommon.h"
#include "core/ZQEvent.h"
#include "services/ZQImage.h"
#include "session/ZQSession.h"

namespace ZQ::Models {

void ZQMUser::m_avatar(std::int32_t avatar) {
    stamp(dataAvatar);
    // The image survives only if the number is the same and the image is still fresh.
    if (avatar != avatar_ || !isValid(dataAvatarImage)) avatarExpire();
    avatar_ = avatar;
    logMsg(fmt::format("avatar is changing user id={}", m_id()));
    avatarUrls();
}

void ZQMUser::avatarUrls() {
    const std::string host = "https://" + ZQSession::s_urlImg;
    avatarUrlUpload_ = isMe() ? host + "/tools/avatarset.php?key=" + ZQApplication::app()->session()->key() : "";
    if (avatar_ != 0) {
        const char* device = ZQApplication::app()->isPhone() ? "iphone" : "ipad";
        avatarUrlDownloadBig_ = fmt::format("{0}/apple/avatar/{1}@2x/a{2}@2x~{1}.png?", host, device, avatar_);
        avatarUrlDownloadSmall_ = avatarUrlDownloadBig_;
        return;
    }
    const auto uploaded = [&](const char* size) {
        // User 4205 gets "05/004205.jpg": the folder is the id's last two digits.
        return fmt::format("{}/avatar_{}/{:02}/{:06}.jpg?", host, size, m_id() % 100, m_id());
    };
    // A new random word each time, so that no cache answers with the previous image.
    avatarUrlDownloadBig_ = uploaded("big") + ZQCommon::getRndWord(8);
    avatarUrlDownloadSmall_ = uploaded("small");
}

void ZQMUser::avatarSet(std::shared_ptr<ZQImage> image) {
    stamp(dataAvatarImage);
    if (avatarImage_) avatarImage_->destroy();
    avatarImage_ = std::move(image);
    if (isMe()) ZQApplication::app()->lastImageSave(avatarImage_);
}

void ZQMUser::avatarExpire() {
    if (avatarImage_) avatarImage_->destroy();
    avatarImage_ = nullptr;
    m_update[dataAvatarImage] = 0;
}

void ZQMUser::avatarDownload(bool force) {
    if (!force && avatarImage_ && isValid(dataAvatarImage)) {
        announce(eventAvatarDownloaded());
        return;
    }
    const auto image = ZQImage::imageEmpty();
    image->create();
    // Must come before the request, as the callback ignores an image that isn't in the list.
    transfers_.push_back({image, avatar_, force});
    const auto cb = zqCallback(this, &ZQMUser::onAvatarDownload);
    // A stock address contains no user id, so users with the same number can share the download.
    if (avatar_ != 0) return image->fromHttpShared(avatarUrlDownloadBig_, cb);
    image->fromHttp(force ? avatarUrlDownloadBig_ : avatarUrlDownloadSmall_, cb);
}

void ZQMUser::onAvatarDownload(ZQEvent& e) {
    const auto image = e.m_data.share<ZQImage>();
    const auto found =
        std::find_if(transfers_.begin(), transfers_.end(), [&](const Transfer& t) { return t.image == image; });
    if (found == transfers_.end()) return;
    // A copy, because erase() ends the life of the entry that `found` points to.
    const Transfer transfer = *found;
    transfers_.erase(found);
    // The result is dropped and requested again with the present addresses, and the event waits
    // for that. After an upload, an unforced request finds the uploaded image and just announces
    // it.
    if (transfer.outdated || transfer.avatar != avatar_) {
        avatarDownload(transfer.force);
        return;
    }
    // After a failure the former image stays.
    if (e.isOk()) avatarSet(image);
    announce(eventAvatarDownloaded(), e.m_error);
}

void ZQMUser::avatarUpload(const std::shared_ptr<ZQImage>& image) {
    if (!isMe()) return;
    const std::string place = secrets::hideAddress(avatarUrlUpload_);
    logMsg(fmt::format("avatar try upload '{}' user id={}", place, m_id()));
    // A refused call returns before the cancelling below, so an upload under way goes on.
    if (avatarUrlUpload_.empty() || !image || !image->image()) {
        logErr(fmt::format("avatar upload failed '{}' user id={}", place, m_id()));
        announce(eventAvatarUploaded(), 1);
        return;
    }
    // Cancels an upload under way: the older image must not arrive after this one.
    std::erase_if(transfers_, [](const Transfer& transfer) {
        const bool upload = transfer.image->m_state() == 2;
        if (upload) transfer.image->destroy();
        return upload;
    });
    // The transfer has its own ZQImage, so cancelling it doesn't destroy the caller's.
    const auto copy = ZQImage::imageEmpty();
    copy->create();
    copy->imageSet(image->image());
    transfers_.push_back({copy, avatar_, false});
    copy->toHttp(avatarUrlUpload_, zqCallback(this, &ZQMUser::onAvatarUpload), false);
}

bool ZQMUser::isAvatarUploading() const {
    return std::any_of(transfers_.begin(), transfers_.end(), [](const Transfer& t) { return t.image->m_state() == 2; });
}

void ZQMUser::onAvatarUpload(ZQEvent& e) {
    const auto image = e.m_data.share<ZQImage>();
    std::erase_if(transfers_, [&](const Transfer& t) { return t.image == image; });
    // Another player may have logged on during the upload.
    if (!isMe()) return;
    if (e.isOk()) {
        // Must precede avatarSet(), because it can expire the image and would destroy the new one.
        m_avatar(0);  // otherwise the next change of the profile would bring the old avatar back
        avatarSet(image);
        // Downloads begun earlier may still bring the old image, even if the number was 0 before.
        for (Transfer& transfer : transfers_) transfer.outdated = true;
    }
    const std::string place = secrets::hideAddress(avatarUrlUpload_);
    logMsg(fmt::format("avatar upload {} '{}' user id={}", e.isOk() ? "ok" : "failed", place, m_id()));
    announce(eventAvatarUploaded(), e.m_error);
}

}  // namespace ZQ::Models
