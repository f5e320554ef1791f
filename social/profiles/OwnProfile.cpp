#include "social/profiles/OwnProfile.h"

#include "app/ZQApplication.h"
#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "core/ZQError.h"
#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "engine/Glyphs.h"
#include "engine/Image.h"
#include "engine/Input.h"
#include "engine/Parts.h"
#include "engine/Platform.h"
#include "engine/TextInput.h"
#include "engine/Utf8.h"
#include "models/ZQMUser.h"
#include "screens/ZQVNavigator.h"
#include "services/ZQGameCenter.h"
#include "services/ZQHttpData.h"
#include "services/ZQImage.h"
#include "services/ZQMedia.h"
#include "services/ZQVSpriteStorage.h"
#include "session/ZQSession.h"
#include "social/profiles/ZQVModalFaces.h"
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
                                   .inSomeTemplate("genderDropdown", &OwnProfile::genderDropdown)
                                   .inSomeTemplate("languageDropdown", &OwnProfile::languageDropdown)
                                   .inSomeTemplate("countryDropdown", &OwnProfile::countryDropdown)
                                   .optional("genderLabel", &OwnProfile::genderLabel)
                                   .optional("languageLabel", &OwnProfile::languageLabel)
                                   .optional("countryLabel", &OwnProfile::countryLabel)
                                   .optional("countryGeoLabel", &OwnProfile::countryGeoLabel)
                                   .optional("qrcodeLabel", &OwnProfile::qrcodeLabel)
                                   .field("soundToggle", &OwnProfile::soundToggle)
                                   .inSomeTemplate("versionLabel", &OwnProfile::versionLabel)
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
                                   .operation("onNickEnd", &OwnProfile::onNickEnd)
                                   .operation("onPasswordEnd", &OwnProfile::onPasswordEnd)
                                   .operation("onTakeTouch", &OwnProfile::onTakeTouch)
                                   .operation("onRotateTouch", &OwnProfile::onRotateTouch);
static const auto mini = engine::Class<ZQVMiniProfile>("ZQVMiniProfile").base<OwnProfile>();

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
    engine::setText(qrcodeLabel, localizable("profile.profile_qrcode"));
    const auto* sounds = ZQApplication::app()->sounds();
    soundToggle->boolValue(!sounds || sounds->isOn());
}

void OwnProfile::onSoundsChange(bool on) {
    // The form also calls this while it is filled, which must not turn the switches of the games.
    if (auto* sounds = ZQApplication::app()->sounds(); sounds && sounds->isOn() != on) sounds->soundSwitch(on);
}

void OwnProfile::onCreate() {
    listen();
    eventSign(ZQSession::eventProfileLoad, &OwnProfile::onProfileLoad);
    eventSign(ProfileSaver::eventDone, &OwnProfile::onSaved);
    eventSign("/event/session/avatar/change", &OwnProfile::onAvatarChange);      // for code that changes it elsewhere
    eventSign("/event/profile/fileopen/avatar", &OwnProfile::onFileOpenAvatar);  // for code that picks a file there
    eventSign(ZQSession::eventAvatarRefresh, &OwnProfile::onAvatarRefresh);
    eventSign(ZQSession::eventStatusUpdate, &OwnProfile::onStatus);
    eventSign(ZQSession::eventOpen, &OwnProfile::onSessionOpen);
    eventSign(m_user->eventAvatarDownloaded(), &OwnProfile::onAvatarDownloaded);
    eventSign(m_user->eventAvatarUploaded(), &OwnProfile::onAvatarUploaded);
    engine::setText(versionLabel,
                    localizable("profile.version") + " " + ZQApplication::app()->navigator()->m_versionShort);
    fill();
    showAvatar();
}

void OwnProfile::open() {
    ZQVBaseProfile::open();
    m_waiting.begin([] { session().profileLoad(); }, layout());
}

/// Also called after every sleep, since the session raises this event when it wakes.
void OwnProfile::onProfileLoad(ZQEvent& e) {
    if (e.isError()) return fail(e.m_error);
    m_waiting.end();
    fill();
    ask();
}

ProfileSaver::Values OwnProfile::form() const {
    return {{"nick", nickInput->text()},
            {"password", passwordInput->text()},
            {"birthday", m_birthday},
            {"gender", std::to_string(m_genderId)},
            {"language", std::to_string(m_languageId)},
            {"country", std::to_string(m_countryId)}};
}

/// The account's values as they will be when everything is saved.
ProfileSaver::Values OwnProfile::account() const {
    auto values = ProfileSaver::one().coming();
    values.merge(ProfileSaver::Values{{"nick", nick()},
                                      {"password", m_user->m_password()},
                                      {"birthday", m_user->m_birthday()},
                                      {"gender", std::to_string(m_user->m_gender())},
                                      {"language", std::to_string(m_user->m_language())},
                                      {"country", std::to_string(m_user->m_country())}});
    return values;
}

ProfileSaver::Values OwnProfile::changes() const {
    auto changes = form();
    std::erase_if(changes, [this](const auto& value) {
        const auto filled = filled_.find(value.first);
        return filled == filled_.end() || filled->second == value.second;
    });
    return changes;
}

engine::TextInput* OwnProfile::line(const std::string& value) const {
    return value == "nick" ? nickInput.get() : value == "password" ? passwordInput.get() : nullptr;
}

/// Players who came in without an account never chose a login, and would try their name: it says where to use the given
/// one.
std::string OwnProfile::loginLine() const {
    const std::string login = m_user->m_login(), number = std::to_string(m_user->m_id());
    const bool given = login == "player" + number || login == "guest" + number;
    return localizable(given ? "profile.profile_login_elsewhere" : "profile.profile_login") + " " + login;
}

void OwnProfile::fill() {
    showMarks();
    loginLabel->setText(loginLine());
    auto values = form();
    const auto changed = changes();
    for (const auto& [name, value] : account()) {
        const auto* line = this->line(name);
        if (!changed.contains(name) && !(line && line->editing())) values[name] = filled_[name] = value;
    }
    nickInput->setText(values["nick"]);
    passwordInput->setText(values["password"]);
    m_birthday = values["birthday"];
    m_genderId = ZQCommon::stringToInt(values["gender"]);
    m_languageId = ZQCommon::stringToInt(values["language"]);
    m_countryId = ZQCommon::stringToInt(values["country"]);
    showChoices();
}

/// A language or country that is saved can be changed, but not removed: the server keeps it. So "Not given" is offered
/// only until one is saved.
void OwnProfile::showChoices() {
    const auto show = [account = account()](ZQVDropdown* list, const char* value, std::int32_t option) {
        if (!list) return;
        list->offer(0, account.at(value) == "0");
        list->setValue(option);
    };
    show(languageDropdown, "language", m_languageId);
    show(countryDropdown, "country", ZQCommon::countryPlace(m_countryId));
    if (countryDropdown) countryDropdown->likely = ZQCommon::countryPlace(m_user->m_countryGeo());
    if (genderDropdown) genderDropdown->setValue(m_genderId - 1);
    engine::setText(genderLabel, ZQCommon::genderById(m_genderId));
    engine::setText(languageLabel, ZQCommon::languageById(m_languageId));
    engine::setText(countryLabel, ZQCommon::countryById(m_countryId));
    engine::setText(countryGeoLabel, ZQCommon::countryById(m_user->m_countryGeo()));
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
    std::erase_if(genders, [](const auto& gender) { return gender.first == "0"; });  // that is for searches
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

/// Shows the wait late, since it blocks touches and most changes are saved before anybody would notice. It never covers
/// a player who is typing.
void OwnProfile::save(const ProfileSaver::Values& changes) {
    for (const auto& [name, value] : changes) filled_[name] = value;
    cancelCalls(&OwnProfile::waitForSaving);
    callLater(&OwnProfile::waitForSaving, 1);
    ProfileSaver::one().save(changes);
    showChoices();
}

void OwnProfile::waitForSaving() {
    if (ProfileSaver::one().isBusy() && !nickInput->editing() && !passwordInput->editing()) m_saving.begin(nullptr);
}

/// Refused values stay in the form, to be saved again, but for a name that nobody may have.
void OwnProfile::onSaved(ZQEvent& e) {
    if (!ProfileSaver::one().isBusy()) m_saving.end();
    if (e.isError()) {
        cancelCalls();  // a player about to leave may want to try again
        const auto account = this->account();
        for (const auto& [name, value] : ProfileSaver::one().done())
            if (filled_[name] == value && !(name == "nick" && e.m_error == ZQError::errorUserNick))
                filled_[name] = account.at(name);
    }
    fill();
}

void OwnProfile::onTakeTouch() {
    const auto* app = ZQApplication::app();
    if (app->isWeb() || app->platformIsMac()) return buildAvatar();
    auto* sheet = ZQVModalManager::Button2PickerShow([this] { take(); }, [this] { upload(); });
    if (!sheet) return;
    sheet->setButton1Label(localizable("profile.profile_album_take"));
    sheet->setButton2Label(localizable("profile.profile_face"));
}

void OwnProfile::take() {
    pick([] { ZQMedia::takePhoto(); });
}
void OwnProfile::upload() {
    pick([] { ZQVModalManager::manager()->modalShow<ZQVModalFaces>(); });
}

void OwnProfile::pick(void (*from)()) {
    ZQVModalManager::manager()->modalHide<ZQVPicker2Buttons>(true);
    ZQMedia::Close();
    eventSign(ZQMedia::eventCameraTake, &OwnProfile::onImagePicked);
    eventSign(ZQMedia::eventCameraClose, &OwnProfile::onImageNotPicked);
    ZQApplication::app()->gameCenter()->skip();
    from();
}

void OwnProfile::forgetPick() {
    eventUnsign(ZQMedia::eventCameraTake, &OwnProfile::onImagePicked);
    eventUnsign(ZQMedia::eventCameraClose, &OwnProfile::onImageNotPicked);
}

void OwnProfile::onImagePicked(ZQEvent& e) {
    forgetPick();
    const auto picture = e.m_data.share<engine::Texture>();
    if (!picture) return;
    turns_ = false;  // else the old picture would be turned, and sent after the new one
    waitForPicture();
    send(picture);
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

void OwnProfile::waitForPicture() {
    m_picture.begin(nullptr);
    m_picture.allowTimeout([this] {
        if (std::exchange(turns_, false)) return m_picture.fail(ZQError::errorUserAvatarChange);
        showRotate();
    });
}

/// Hides the button while a new picture is on its way: the old one would be turned, and sent in its place.
void OwnProfile::showRotate() {
    const auto& image = m_user->m_avatarImage();
    rotateButton->setActive(image && image->image() && m_user->m_avatar() == 0 && !m_user->isAvatarUploading());
}

/// Avatars are shown from their lower left corner on: a picture that is no square would lose the face.
void OwnProfile::send(const engine::TexturePtr& picture) {
    ProfileSaver::one().saveAvatar(std::make_shared<engine::Texture>(ZQMedia::square(picture->bitmap())));
}

/// Loads the picture first: the client may hold the small one only, or none by now.
void OwnProfile::onRotateTouch() {
    turns_ = true;
    waitForPicture();
    m_user->avatarDownload(true);
}

void OwnProfile::onAvatarDownloaded(ZQEvent& e) {
    logMsg("ZQVProfile, onAvatarDownloaded received");
    showRotate();
    if (!std::exchange(turns_, false)) return;
    const auto& image = m_user->m_avatarImage();
    if (e.isError() || !image || !image->image()) return m_picture.fail(ZQError::errorUserAvatarChange);
    send(ZQImage::rotateTexture(image->image()));
}

void OwnProfile::onAvatarUploaded(ZQEvent& e) {
    logMsg(fmt::format("ZQVProfile, onAvatarUploaded received {}", e.m_error));
    if (!turns_) m_picture.end();  // while turning, this may be an earlier upload
    showAvatar();
}

void OwnProfile::onAvatarChange(ZQEvent& e) {
    logMsg("ZQVProfile, onAvatarChange received", "green");
    e.isError() ? m_picture.fail(e.m_error) : m_picture.end();
}

void OwnProfile::onAvatarRefresh(ZQEvent& e) {
    logMsg("ZQVProfile, onAvatarRefresh received", "green");
    if (e.isOk()) showAvatar();
}

/// A picture that was on its way when the connection broke may never come.
void OwnProfile::onSessionOpen(ZQEvent& e) {
    if (e.isOk()) m_user->avatarDownload(true);
}

/// Where no camera can be had, a web page of the club makes the picture.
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

static bool isComputer() {
    return engine::deviceInfo().kind == engine::DeviceInfo::Kind::Desktop;
}

/// On a computer, Escape gives up what was written, and the saved value comes back. On a phone, the back key only
/// closes the keyboard. The saved password also replaces an empty one: players who came in without an account don't
/// know theirs.
void OwnProfile::end(const char* value) {
    auto& line = *this->line(value);
    const bool givenUp = isComputer() && engine::input().wentDown(engine::Key::Back);
    if (givenUp || (&line == passwordInput && line.text().empty())) return line.setText(filled_[value]);
    changed();
}

/// On a computer, Return in a form leads on to the password, as Tab does. Otherwise a password typed next would stand
/// behind the name, for all to read.
void OwnProfile::onNickEnd(const std::string&) {
    end("nick");
    if (isComputer() && engine::input().focused() == &nickInput->object()) passwordInput->select();
}

void OwnProfile::engineUpdate() {
    const engine::Input& input = engine::input();
    if (input.wentDown(engine::Key::Tab) && input.focused() == &nickInput->object()) passwordInput->select();
}

/// Whether the text is one letter, as a single key press leaves it. Accents and invisible characters only change how
/// the letter before them looks, so they don't count.
static bool isOneLetter(const std::string& text) {
    const auto all = engine::toCharacters(text);
    return std::count_if(all.begin(), all.end(),
                         [](char32_t c) { return !engine::glyphs::isUnseen(c) && !(c >= 0x300 && c <= 0x36f); }) == 1;
}

/// On a computer, Return has saved the value, and the input loses the focus. So a refusal is shown at once, and what
/// the player types next changes neither name nor password.
void ZQVMiniProfile::leave(const char* value) {
    end(value);
    if (isComputer() && engine::input().focused() == &line(value)->object()) engine::input().focus(nullptr);
}

/// Neither name nor password can be empty: then the saved value comes back. It also replaces a password of one letter:
/// a touch selects the whole password, and a stray key would lock its owner out. Each change is saved by itself, so
/// that a refused one takes no other along.
void ZQVMiniProfile::changed() {
    if (!m_user) return;
    for (const auto& [name, value] : changes()) {
        auto* line = this->line(name);
        if (line && line->editing()) continue;
        if (line && (value.empty() || (line == passwordInput && isOneLetter(value))))
            line->setText(filled_[name]);
        else
            save({{name, value}});
    }
}
