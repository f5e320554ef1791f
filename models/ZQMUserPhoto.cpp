/*
 * Keeps one record per photo id in the store and tracks how fresh it is. photoFromData() finds or
 * adds the record, sets its address from the file name, then its title and owner. Each of these
 * setters stamps m_lastUpdate, on which skipQuery() relies.
 */
#include "models/ZQMUserPhoto.h"

#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "models/ZQMUser.h"
#include "models/ZQStorage.h"
#include "session/ZQSession.h"

namespace ZQ::Models {
namespace {

/// Photos lie in folders named after the two digits in front of the first "_".
std::string address(const std::string& file) {
    // Without a "_", find() returns the largest size_t, which std::min cuts to the end of the
    // name.
    const std::size_t mark = std::min(file.find('_'), file.size());
    // "4217_a.jpg" has its mark at 4, so the folder is "17". With a mark below 2 the folder starts
    // at 0, which avoids wrapping below zero: "7_a.jpg" gives "7".
    const std::size_t folder = mark < 2 ? 0 : mark - 2;
    return fmt::format("https://{}/userpic/{}/{}", ZQSession::s_urlImg, file.substr(folder, mark - folder), file);
}

}  // namespace

std::shared_ptr<ZQMUserPhoto> ZQMUserPhoto::zqPhoto(std::int32_t id, const std::shared_ptr<ZQMUser>& user) {
    if (auto known = m_storage()->userPhotoFind(id)) return known;
    const auto photo = m_storage()->userPhotoAdd(std::make_shared<ZQMUserPhoto>(id));
    if (user) photo->m_user(user);
    return photo;
}

std::shared_ptr<ZQMUserPhoto> ZQMUserPhoto::zqPhoto(std::int32_t id, const std::string& url) {
    auto photo = zqPhoto(id);
    photo->m_url(address(url));
    return photo;
}

std::shared_ptr<ZQMUserPhoto> ZQMUserPhoto::photoFromData(const ZQDataPtr& photo) {
    auto record = zqPhoto(photo->attrInt("id"), photo->attr("file").value_or(""));
    record->m_title(ZQCommon::urlDecode(photo->attr("title").value_or("")));
    record->m_user(ZQMUser::zqUser(photo->attrInt("user")));
    return record;
}

std::string ZQMUserPhoto::eventInfoName() const {
    return fmt::format("/user/info/photo_info/{}", m_id());
}

bool ZQMUserPhoto::skipQuery() const {
    // The time alone isn't enough: a record made with just an id and a user is stamped as well but
    // has no address yet.
    return m_lastUpdate + 30'000 >= ZQCommon::now() && user_ && !url_.empty();
}

void ZQMUserPhoto::m_title(std::string title) {
    m_lastUpdate = ZQCommon::now();
    title_ = std::move(title);
}

void ZQMUserPhoto::m_url(std::string url) {
    m_lastUpdate = ZQCommon::now();
    url_ = std::move(url);
}

void ZQMUserPhoto::m_user(const std::shared_ptr<ZQMUser>& user) {
    m_lastUpdate = ZQCommon::now();
    user_ = user;
}

}  // namespace ZQ::Models
