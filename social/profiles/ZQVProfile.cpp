/*
 * Lets players edit their own profile and the settings of this device. Typed text and the birthday
 * only update the save button, until onSaveTouch() passes the changes to save(); themes, the game
 * option and the remembered login are applied as soon as they are switched. onAwake() sets the
 * controls from the application and the theme, fill() shows the user's data, and a balance event
 * refreshes the balance alone. Leaving waits for a running save before the session is shut down.
 */
#include "social/profiles/ZQVProfile.h"

#include "app/ZQApplication.h"
#include "core/ZQCommon.h"
#include "core/ZQLocalizator.h"
#include "engine/Button.h"
#include "engine/Class.h"
#include "engine/Parts.h"
#include "engine/TextInput.h"
#include "models/ZQMUser.h"
#include "services/ZQVSpriteStorage.h"
#include "session/ZQSession.h"
#include "ui/Theme.h"
#include "ui/ZQNavigatorBase.h"
#include "ui/ZQVDatePicker.h"
#include "ui/ZQVDropdown.h"
#include "ui/ZQVModalManager.h"
#include "ui/ZQVSceneBase.h"
#include "ui/ZQVToggle.h"

static const auto declaration = engine::Class<ZQVProfile>("ZQVProfile")
                                    .base<OwnProfile>()
                                    .field("balanceLabel", &ZQVProfile::balanceLabel)
                                    .field("birthdayLabel", &ZQVProfile::birthdayLabel)
                                    .field("saveCaptionLabel", &ZQVProfile::saveCaptionLabel)
                                    .field("saveButton", &ZQVProfile::saveButton)
                                    .field("rememberToggle", &ZQVProfile::rememberToggle)
                                    .field("gameOptionToggle", &ZQVProfile::gameOptionToggle)
                                    .inSomeTemplate("colorDropdown", &ZQVProfile::colorDropdown)
                                    .inSomeTemplate("artDropdown", &ZQVProfile::artDropdown)
                                    .optional("themeBlock", &ZQVProfile::themeBlock)
                                    .operation("onBirthdayTouch", &ZQVProfile::onBirthdayTouch)
                                    .operation("onTyped", &ZQVProfile::onTyped)
                                    .operation("onSaveTouch", &ZQVProfile::onSaveTouch)
                                    .operation("onBalanceTouch", &ZQVProfile::onBalanceTouch)
                                    .operation("onBalanceColorTouch", &ZQVProfile::onBalanceColorTouch)
                                    .operation("onColorChange", &ZQVProfile::onColorChange)
                                    .operation("onArtChange", &ZQVProfile::onArtChange)
                                    .operation("onGameOptionChange", &ZQVProfile::onGameOptionChange)
                                    .operation("onRememberMeChange", &ZQVProfile::onRememberMeChange)
                                    .operation("onExitTouch", &ZQVProfile::onExitTouch);

// Keeps the order of `keys`. The choosers report a position, and onColorChange() and onArtChange()
// use it as an index into the same key lists, so sorting or filtering here would select the wrong
// theme.
static ZQCommon::Names themesNamed(const std::vector<std::string>& keys, const char* texts) {
    ZQCommon::Names names;
    for (const auto& key : keys) names.emplace_back(key, ZQLocalizator::text(fmt::format("{}.{}", texts, key)));
    return names;
}
ZQCommon::Names ZQVProfile::colors() {
    return themesNamed(Theme::g_baseColors, "color");
}
ZQCommon::Names ZQVProfile::arts() {
    return themesNamed(Theme::g_baseArts, "art");
}

static std::string nameOf(const ZQCommon::Names& names, std::int32_t id) {
    // The whole list is searched for the id before "0" is tried, so the order of the names doesn't
    // matter. With the keys "0" and "3", id 3 gives the name of "3", while id 7 finds nothing in
    // the first round and gets the name of "0".
    for (const std::string& wanted : {std::to_string(id), std::string("0")})
        for (const auto& [key, name] : names)
            if (key == wanted) return name;
    return "";
}
std::string ZQVProfile::colorById(std::int32_t id) {
    return nameOf(colors(), id);
}
std::string ZQVProfile::artById(std::int32_t id) {
    return nameOf(arts(), id);
}

static void fillThemes(ZQVDropdown* chooser, const ZQCommon::Names& themes, const std::string& current, bool pictures) {
    if (!chooser) return;
    std::vector<engine::Dropdown::Option> options;
    // Stays 0, the first option, if the current theme isn't in the list.
    int chosen = 0;
    for (const auto& [key, name] : themes) {
        // The size before the push is the position that this option is about to get: 2 for the
        // third one.
        if (key == current) chosen = static_cast<int>(options.size());
        options.push_back({name, pictures ? ZQVSpriteStorage::getSprite("theme", key) : nullptr});
    }
    // The options come first, because the value is a position among them.
    chooser->setOptions(std::move(options));
    chooser->setValue(chosen);
    chooser->showValue();
}

void ZQVProfile::onAwake() {
    OwnProfile::onAwake();
    auto* app = ZQApplication::app();
    // An empty name means that no theme is set, so the default is marked as the current one.
    const auto current = [](const std::string& theme, const char* otherwise) {
        return theme.empty() ? otherwise : theme;
    };
    fillThemes(colorDropdown, colors(), current(Theme::g_baseColor, Theme::uiThemeColorDefault), true);
    // Patterns are too faint for so small a picture.
    fillThemes(artDropdown, arts(), current(Theme::g_baseArt, Theme::uiThemeArtDefault), false);
    gameOptionToggle->boolValue(app->option());
    rememberToggle->boolValue(app->remember());
    showSave();
}

void ZQVProfile::onCreate() {
    OwnProfile::onCreate();
    eventSign(ZQSession::eventBalanceUpdate, &ZQVProfile::onBalance);
}

void ZQVProfile::showBalance() {
    balanceLabel->setText(ZQCommon::moneyFormatted3(ZQApplication::app()->session()->balance()));
}

void ZQVProfile::fill() {
    OwnProfile::fill();
    // Comes after the base class has filled in the user's data, so the button is judged by the new
    // contents of the fields.
    showSave();
    birthdayLabel->setText(birthday(m_birthday));
    showBalance();
    engine::setActive(themeBlock, m_user->isStatusOrdinary());
}

void ZQVProfile::onSaveTouch() {
    save(changes());
    showSave();
}

void ZQVProfile::showSave() {
    // All three must hold: an emptied name or password blocks saving even if only the birthday was
    // meant to change.
    const bool can = !changes().empty() && !nickInput->text().empty() && !passwordInput->text().empty();
    saveButton->setInteractable(can);
    saveCaptionLabel->object().setActive(can);
}

/// The day that the date wheels begin with, while no birthday is known.
static constexpr const char* firstDay = "1990-01-01";

void ZQVProfile::onBirthdayTouch() {
    auto* picker = ZQVModalManager::DataPickerShow();
    if (!picker) return;
    // The wheels need some date to stand on, so an unknown or malformed birthday is replaced here,
    // without touching m_birthday.
    const std::string day = isDay(m_birthday) ? m_birthday : firstDay;
    picker->selectedMonth(ZQCommon::getMonthFromDate(day));
    picker->selectedDay(ZQCommon::getDayFromDate(day));
    picker->selectedYear(ZQCommon::getYearFromDate(day));
    // Connected only after the wheels are set, so anything those three calls raise at once doesn't
    // count as the player's choice. A later report of the starting day is handled in
    // onBirthdayChange().
    picker->onSelectItem.connect(this, &ZQVProfile::onBirthdayChange);
}

void ZQVProfile::onBirthdayChange(const std::string& text, const std::string& month, const std::string& day,
                                  const std::string& year) {
    const std::string date = ZQCommon::getDate(year, month, day);
    // With no birthday known, 1990-01-01 is dropped and 1990-01-02 is taken, so merely opening the
    // wheels doesn't enable saving. The comparison relies on getDate() writing dates in the same
    // form as firstDay.
    if (!isDay(m_birthday) && date == firstDay) return;  // the wheels report it as they open
    m_birthday = date;
    birthdayLabel->setText(text);
    changed();
}

void ZQVProfile::onBalanceTouch() {
    ZQNavigatorBase::navigator()->gotoScene("ZQSBank");
}
void ZQVProfile::onBalanceColorTouch() {
    ZQNavigatorBase::navigator()->gotoScene("ZQSBalanceStatus");
}

void ZQVProfile::onColorChange(std::int32_t color) {
    // `color` is a position in g_baseColors, not a key; at() throws if it is out of range. Without
    // a user there is nobody to store the theme for, and the change is dropped.
    if (m_user) Theme::setThemeColorForUser(Theme::g_baseColors.at(static_cast<std::size_t>(color)), m_user->m_id());
}
void ZQVProfile::onArtChange(std::int32_t art) {
    if (m_user) Theme::setThemeArtForUser(Theme::g_baseArts.at(static_cast<std::size_t>(art)), m_user->m_id());
}
void ZQVProfile::onGameOptionChange(bool on) {
    ZQApplication::app()->setOption(on);
}
void ZQVProfile::onRememberMeChange(bool on) {
    if (m_user) rememberMe(on);
}

void ZQVProfile::rememberMe(bool remember) {
    if (remember) return ZQSession::keepLast(*m_user);
    auto* app = ZQApplication::app();
    app->setRemember(false);
    app->lastClear();
    // Saving comes last, so that it covers the cleared login.
    app->lastSave();
}

void ZQVProfile::onExitTouch() {
    // While a save is running, the method calls itself again every 0.1 seconds instead of going
    // on, so shutdown() doesn't cut the save off.
    if (ProfileSaver::one().isBusy()) {
        m_saving.begin(nullptr);
        return callLater(&ZQVProfile::onExitTouch, 0.1f);
    }
    // The toggle is read once more here, so the stored login matches what it shows at the moment
    // of leaving.
    rememberMe(rememberToggle->boolValue());
    ZQApplication::app()->session()->shutdown();
    ZQNavigatorBase::navigator()->LastSceneInStack()->disableBackButton();
}
