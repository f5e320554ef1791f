#include "social/profiles/OwnProfile.h"

#include "app/ZQApplication.h"
#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "core/ZQError.h"
#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Input.h"
#include "engine/Parts.h"
#include "engine/Platform.h"
#include "engine/TextInput.h"
#include "models/ZQMUser.h"
#include "screens/ZQVNavigator.h"
#include "services/ZQGameCenter.h"
#include "services/ZQHttpData.h"
#include "services/ZQImage.h"
#include "services/ZQMedia.h"
#include "services/ZQVSpriteStorage.h"
#include "session/ZQSession.h"
#include "ui/Errors.h"
#include "ui/ISounds.h"
#include "ui/ZQVDropdown.h"
#include "ui/ZQVFlag.h"
#include "ui/ZQVModalManager.h"
#include "ui/ZQVPickerBase.h"
#include "ui/ZQVSinglePicker.h"
#include "ui/ZQVToggle.h"

static const auto ownProfile = engine::Class<OwnProfile>("OwnProfile")
                                   .base<ZQVBaseProfile>()
                                   .field("loginLabel", &OwnProfile::loginLabel)
                                   .somewhere("genderDropdown", &OwnProfile::genderDropdown)
                                   .somewhere("languageDropdown", &OwnProfile::languageDropdown)
                                   .somewhere("countryDropdown", &OwnProfile::countryDropdown)
                                   .maybe("genderLabel", &OwnProfile::genderLabel)
                                   .maybe("languageLabel", &OwnProfile::languageLabel)
                                   .maybe("countryLabel", &OwnProfile::countryLabel)
                                   .maybe("countryGeoLabel", &OwnProfile::countryGeoLabel)
                                   .maybe("qrcodeLabel", &OwnProfile::qrcodeLabel)
                                   .field("soundToggle", &OwnProfile::soundToggle)
                                   .somewhere("versionLabel", &OwnProfile::versionLabel)
                                   .field("nickInput", &OwnProfile::nickInput)
                                   .field("passwordInput", &OwnProfile::passwordInput)
                                   .field("rotateButton", &OwnProfile::rotateButton)
                                   .operation("onGenderChange", &OwnProfile::onGenderChange)
                                   .operation("onLanguageChange", &OwnProfile::onLanguageChange)
                                   .operation("onCountryChange", &OwnProfile::onCountryChange)
                                   .operation("onGenderTouch", &OwnProfile::onGenderTouch)
                                   .operation("onLanguageTouch", &OwnProfile::onLanguageTouch)
                                   .operation("onCountryTouch", &OwnProfile::onCountryTouch)
                                   .operation("onSoundsChange", &OwnProfile::onSoundsChange)
                                   .operation("onTakeTouch", &OwnProfile::onTakeTouch)
                                   .operation("onRotateTouch", &OwnProfile::onRotateTouch);
static const auto mini =
    engine::Class<ZQVMiniProfile>("ZQVMiniProfile").base<OwnProfile>().operation("onTyped", &ZQVMiniProfile::onTyped);

static ZQSession& session() {
    return *ZQApplication::app()->session();
}

void OwnProfile::onAwake() {
    for (std::int32_t id = 1; genderDropdown && id <= 3; ++id)
        genderDropdown->addCellWithPicture(ZQCommon::genderById(id), genderSprite(id));
    if (languageDropdown)
        for (const auto& [id, name] : ZQCommon::languages()) languageDropdown->addCell(name);
    if (countryDropdown)
        for (const auto& [id, name] : ZQCommon::countries())
            countryDropdown->addCellWithPicture(name, ZQVFlag::sprite(ZQCommon::stringToInt(id)));
    engine::write(qrcodeLabel, localizable("profile.profile_qrcode"));
    const auto* sounds = ZQApplication::app()->sounds();
    soundToggle->boolValue(!sounds || sounds->isOn());
}

void OwnProfile::onSoundsChange(bool on) {
    if (auto* sounds = ZQApplication::app()->sounds()) sounds->soundSwitch(on);
}

void OwnProfile::onCreate() {
    listen();
    eventSign(ZQSession::eventProfileLoad, &OwnProfile::onProfileLoad);
    eventSign(ZQSession::eventProfileSave, &OwnProfile::onProfileSave);
    eventSign("/event/session/avatar/change", &OwnProfile::onAvatarChange);      // for whoever changes it elsewhere
    eventSign("/event/profile/fileopen/avatar", &OwnProfile::onFileOpenAvatar);  // and for who picks one there
    eventSign(ZQSession::eventAvatarRefresh, &OwnProfile::onAvatarRefresh);
    eventSign(m_user->eventAvatarDownloaded(), &OwnProfile::onAvatarDownloaded);
    eventSign(m_user->eventAvatarUploaded(), &OwnProfile::onAvatarUploaded);
    engine::write(versionLabel,
                  localizable("profile.version") + " " + ZQApplication::app()->navigator()->m_versionShort);
    fill();
    showAvatar();
}

void OwnProfile::open() {
    ZQVBaseProfile::open();
    m_waiting.begin([] { session().profileLoad(); }, layout());
}

/// Also after every sleep, when what is being saved is not there yet.
void OwnProfile::onProfileLoad(ZQEvent& e) {
    if (e.isError()) return fail(e.m_error);
    m_waiting.end();
    if (!m_saving.isWait() && !isChanged()) fill();
    ask();
}

void OwnProfile::fill() {
    showMarks();
    loginLabel->setText(localizable("profile.profile_login") + " " + m_user->m_login());
    passwordInput->setText(m_user->m_password());
    nickInput->setText(nick());
    m_birthday = m_user->m_birthday();
    m_avatarId = m_user->m_avatar();
    m_genderId = m_user->m_gender();
    m_languageId = m_user->m_language();
    m_countryId = m_user->m_country();
    showChoices();
}

void OwnProfile::showChoices() {
    if (genderDropdown) genderDropdown->setValue(m_genderId - 1);
    if (languageDropdown) languageDropdown->setValue(m_languageId);
    if (countryDropdown) countryDropdown->setValue(ZQCommon::countryPlace(m_countryId));
    engine::write(genderLabel, ZQCommon::genderById(m_genderId));
    engine::write(languageLabel, ZQCommon::languageById(m_languageId));
    engine::write(countryLabel, ZQCommon::countryById(m_countryId));
    engine::write(countryGeoLabel, ZQCommon::countryById(m_user->m_countryGeo()));
    if (genderIcon) genderIcon->setSprite(genderSprite(m_genderId));
}

void OwnProfile::choose(std::int32_t& id, std::int32_t chosen) {
    if (std::exchange(id, chosen) == chosen) return;
    showChoices();
    changed();
}

void OwnProfile::onCountryChange(std::int32_t option) {
    choose(m_countryId, ZQCommon::countryAt(option));
}

void OwnProfile::onGenderTouch() {
    auto genders = ZQCommon::genders();
    std::erase_if(genders, [](const auto& gender) { return gender.first == "0"; });  // for who searches
    auto* picker = ZQVModalManager::StringPickerShow("ZQVPickerString", genders);
    if (!picker) return;
    picker->selectedItem(std::to_string(m_genderId));
    picker->onSelectItem.connect(this, &OwnProfile::onGenderPicked);
}
void OwnProfile::onLanguageTouch() {
    auto* picker = ZQVModalManager::languagesPickerShow();
    if (!picker) return;
    picker->selectedItem(std::to_string(m_languageId));
    picker->onSelectItem.connect(this, &OwnProfile::onLanguagePicked);
}
void OwnProfile::onCountryTouch() {
    auto* picker = ZQVModalManager::countryPickerShow();
    if (!picker) return;
    picker->selectedItem(std::to_string(m_countryId));
    picker->onSelectItem.connect(this, &OwnProfile::onCountryPicked);
}

void OwnProfile::onGenderPicked(const std::string&, const std::string& id) {
    choose(m_genderId, ZQCommon::stringToInt(id));
}
void OwnProfile::onLanguagePicked(const std::string&, const std::string& id) {
    choose(m_languageId, ZQCommon::stringToInt(id));
}
void OwnProfile::onCountryPicked(const std::string&, const std::string& id) {
    choose(m_countryId, ZQCommon::stringToInt(id));
}

bool OwnProfile::differs() const {
    return nickInput->text() != nick() || passwordInput->text() != m_user->m_password() ||
           m_birthday != m_user->m_birthday() || m_genderId != m_user->m_gender() ||
           m_languageId != m_user->m_language() || m_countryId != m_user->m_country();
}

/// All at once. When the line breaks before the answer it goes out again, as it was when the player saved it. A name
/// that nobody touched goes as it is, with the signs that are not shown.
void OwnProfile::save() {
    const std::string name = nickInput->text() == nick() ? m_user->m_nick() : nickInput->text();
    m_saving.begin([=, this, nick = name, password = passwordInput->text(), birthday = m_birthday, gender = m_genderId,
                    language = m_languageId, country = m_countryId, avatar = m_avatarId] {
        if (!session().profileSave(m_user->m_login(), password, nick, gender, birthday, language, country, avatar))
            m_saving.fail(ZQError::errorUserProfileSave);
    });
}

void OwnProfile::onProfileSave(ZQEvent& e) {
    if (!m_saving.isWait()) return;
    if (e.isError()) return m_saving.fail(ZQError::errorUserProfileSave);
    m_saving.end();
    saved();
    fill();  // what cannot be saved stays as it was
}

void OwnProfile::onTakeTouch() {
    const auto* app = ZQApplication::app();
    if (app->isWeb() || app->platformIsMac()) return buildAvatar();
    auto* sheet = ZQVModalManager::Button2PickerShow([this] { take(); }, [this] { upload(); });
    if (!sheet) return;
    sheet->setButton1Label(localizable("profile.profile_album_take"));
    sheet->setButton2Label(localizable("profile.profile_album_add"));
}

void OwnProfile::take() {
    pick([] { ZQMedia::takePhoto(); });
}
void OwnProfile::upload() {
    pick([] { ZQMedia::uploadPhoto(); });
}

void OwnProfile::pick(void (*from)()) {
    ZQVModalManager::manager()->modalHide<ZQVPicker2Buttons>(true);
    eventSign(ZQMedia::eventCameraTake, &OwnProfile::onImagePicked);
    eventSign(ZQMedia::eventCameraClose, &OwnProfile::onImageNotPicked);
    ZQApplication::app()->gameCenter()->m_skip = true;  // back from there nobody needs to sign in to it again
    from();
}

void OwnProfile::forgetPick() {
    eventUnsign(ZQMedia::eventCameraTake, &OwnProfile::onImagePicked);
    eventUnsign(ZQMedia::eventCameraClose, &OwnProfile::onImageNotPicked);
}

void OwnProfile::onImagePicked(ZQEvent& e) {
    forgetPick();
    if (const auto picture = e.m_data.share<engine::Texture>()) send(picture);
}

void OwnProfile::onFileOpenAvatar(ZQEvent& e) {
    const bool any = e.m_data.as<engine::Texture>();
    logMsg(any ? "ZQVProfile - onFileOpenAvatar avatar update" : "ZQVProfile - onFileOpenAvatar failed");
    onImagePicked(e);
}

void OwnProfile::onImageNotPicked(ZQEvent& e) {
    forgetPick();
    if (e.isError()) showError(ZQMedia::textOf(e.m_error));
}

void OwnProfile::send(const engine::TexturePtr& picture) {
    const auto image = ZQImage::imageEmpty();
    image->imageSet(picture);
    m_picture.begin(nullptr);
    m_user->avatarUpload(image);
}

/// What the client holds may be the small one, or none by now.
void OwnProfile::onRotateTouch() {
    turns_ = true;
    m_picture.begin(nullptr);
    m_user->avatarDownload(true);
}

void OwnProfile::onAvatarDownloaded(ZQEvent& e) {
    logMsg("ZQVProfile, onAvatarDownloaded received");
    const auto& image = m_user->m_avatarImage();
    const bool any = e.isOk() && image && image->image();
    rotateButton->setActive(any && m_user->m_avatar() == 0);
    if (!std::exchange(turns_, false)) return;
    any ? send(ZQImage::rotateTexture(image->image())) : m_picture.fail(ZQError::errorUserAvatarChange);
}

void OwnProfile::onAvatarUploaded(ZQEvent& e) {
    logMsg(fmt::format("ZQVProfile, onAvatarUploaded received {}", e.m_error));
    if (e.isOk()) {
        m_picture.end();
        m_avatarId = 0;  // else the next change would bring the old one back
    } else {
        m_picture.fail(ZQError::errorUserAvatarChange);
    }
    showAvatar();
}

void OwnProfile::onAvatarChange(ZQEvent& e) {
    logMsg("ZQVProfile, onAvatarChange received", "green");
    e.isError() ? m_picture.fail(e.m_error) : m_picture.end();
    if (e.isOk()) m_avatarId = m_user->m_avatar();
}

void OwnProfile::onAvatarRefresh(ZQEvent& e) {
    logMsg("ZQVProfile, onAvatarRefresh received", "green");
    if (e.isError()) return;
    m_avatarId = m_user->m_avatar();
    showAvatar();
}

/// Where no camera can be had, a page of the house draws the picture.
void OwnProfile::buildAvatar() {
    const auto data = zqData("data");
    data->attrAdd("user.cm", "create");
    data->attrAdd("user.recipient", "img");
    data->attrAdd("user.key", session().key());
    session().httpSend("https://" + ZQSession::getUrlCgi() + "/v3_token.php", data,
                       zqCallback(this, &OwnProfile::onBuildAvatarToken));
}

void OwnProfile::onBuildAvatarToken(ZQEvent& e) {
    auto* exchange = e.m_data.as<ZQHttpData>();
    const auto answer = e.isOk() && exchange ? exchange->responseData() : nullptr;
    const std::string token = answer && answer->isName("ok") ? answer->attr("token").value_or("") : "";
    if (token.empty()) return logErr("create build-avatar token failed");
    logMsg("build-avatar token created");
    engine::openAddress(fmt::format("https://{}/avatar.php?token={}&lang={}&nologo=1", ZQSession::getUrlImg(),
                                    ZQCommon::urlEncode(token), ZQApplication::app()->language()));
}

void OwnProfile::engineUpdate() {
    if (engine::input().wentDown(engine::Key::Tab) && nickInput->editing()) passwordInput->select();
}

/// While something is pressed nothing is saved: the wait would take the press away, and who has typed a name and goes
/// would have to press X twice.
void ZQVMiniProfile::changed() {
    cancelCalls(&ZQVMiniProfile::saveChange);
    callLater(&ZQVMiniProfile::saveChange, 0);
}

/// Neither name nor password can be nothing: then it stays what it was.
void ZQVMiniProfile::saveChange() {
    if (!m_user || !differs()) return;
    if (const auto* press = engine::input().pointer(); press && press->pressed) return changed();
    nickInput->text().empty() || passwordInput->text().empty() ? fill() : save();
}
