/*
 * Lets a player set the terms of a new table, such as players, bet, times and password, within a
 * limited time. onStart fills the controls from m_model, and each change handler writes the
 * player's choice straight back into it. checkCreate then decides whether the table can be created
 * and what the button says. A repeating event drives onTick, which counts down and leaves the
 * screen at zero, while onCreateTouch stops the count and hands the model to the game. The model
 * must be set between onCreate and onStart, or nothing is filled in.
 */
#include "game/table/ZQVGameConvention.h"

#include "core/FilledText.h"
#include "core/ZQCommon.h"
#include "engine/Button.h"
#include "engine/Class.h"
#include "engine/Dropdown.h"
#include "engine/Parts.h"
#include "engine/TextInput.h"
#include "game/adapters/ZQAGame.h"
#include "game/table/ZQMGameConvention.h"
#include "screens/IZQVGameWindow.h"
#include "services/ZQVSpriteStorage.h"
#include "ui/ZQVModalManager.h"
#include "ui/ZQVPickerBase.h"
#include "ui/ZQVSelectable.h"
#include "ui/ZQVSwitch.h"

// The parts registered with field are used without a check and have to exist. The optional ones
// are tested first or passed to helpers that are also given missing parts, so a template may leave
// them out.
static const auto declaration = engine::Class<ZQVGameConvention>("ZQ::Game::Common::ZQVGameConvention")
                                    .base<ZQVGameObject>()
                                    .field("m_gameName", &ZQVGameConvention::m_gameName)
                                    .field("m_gameIcon", &ZQVGameConvention::m_gameIcon)
                                    .optional("m_placeCountTitle", &ZQVGameConvention::m_placeCountTitle)
                                    .optional("m_placeCountSelectable", &ZQVGameConvention::m_placeCountSelectable)
                                    .optional("m_placeCountFixed", &ZQVGameConvention::m_placeCountFixed)
                                    .optional("m_betTitle", &ZQVGameConvention::m_betTitle)
                                    .optional("m_betDropdown", &ZQVGameConvention::m_betDropdown)
                                    .optional("m_timeTitle", &ZQVGameConvention::m_timeTitle)
                                    .optional("m_timeGame", &ZQVGameConvention::m_timeGame)
                                    .optional("m_timeGameDropdown", &ZQVGameConvention::m_timeGameDropdown)
                                    .optional("m_timeTurn", &ZQVGameConvention::m_timeTurn)
                                    .optional("m_timeTurnDropdown", &ZQVGameConvention::m_timeTurnDropdown)
                                    .optional("m_timeGameFixed", &ZQVGameConvention::m_timeGameFixed)
                                    .optional("m_timeTurnFixed", &ZQVGameConvention::m_timeTurnFixed)
                                    .field("m_privateLabel", &ZQVGameConvention::m_privateLabel)
                                    .field("m_changePasswordToggle", &ZQVGameConvention::m_changePasswordToggle)
                                    .field("m_passwordInputField", &ZQVGameConvention::m_passwordInputField)
                                    .optional("m_passwordStart", &ZQVGameConvention::m_passwordStart)
                                    .field("m_createButton", &ZQVGameConvention::m_createButton)
                                    .optional("m_createTimer", &ZQVGameConvention::m_createTimer)
                                    .operation("onPlacesChange", &ZQVGameConvention::onPlacesChange)
                                    .operation("onBetChange", &ZQVGameConvention::onBetChange)
                                    .operation("onTimeChange", &ZQVGameConvention::onTimeChange)
                                    .operation("onPrivateChange", &ZQVGameConvention::onPrivateChange)
                                    .operation("onPasswordBegin", &ZQVGameConvention::onPasswordBegin)
                                    .operation("onPasswordStart", &ZQVGameConvention::onPasswordStart)
                                    .operation("onPasswordChange", &ZQVGameConvention::onPasswordChange)
                                    .operation("onPasswordEnd", &ZQVGameConvention::onPasswordEnd)
                                    .operation("onCreateTouch", &ZQVGameConvention::onCreateTouch);

namespace ZQ::Game::Common {

namespace {
constexpr std::int32_t secondsToFill = 60;

// An index outside the list gives a default value, which is 0 for bets and times, instead of
// reading past the end.
template <class T>
T entry(const std::vector<T>& list, int index) {
    return index >= 0 && static_cast<std::size_t>(index) < list.size() ? list[static_cast<std::size_t>(index)] : T();
}
// 75 seconds give 1:15 and 65 give 1:05.
std::string minutes(std::int32_t seconds) {
    return fmt::format("{}:{:02}", seconds / 60, seconds % 60);
}
}  // namespace

void ZQVGameConvention::onCreate() {
    ZQVGameObject::onCreate();
    game_ = context().as<ZQAGame>();
    // The handlers test for this null, so they do nothing until a model is assigned.
    m_model = nullptr;
}

// Needs a model, which onStart has checked before it calls this.
std::int32_t ZQVGameConvention::chosenBet() const {
    return m_model->m_bet;
}

/// A table with an empty password would be open to everybody. The button says what is missing.
void ZQVGameConvention::checkCreate() {
    // Without a model there is no bet to name, so the caption stays as it is.
    if (!m_model) return m_createButton->setInteractable(false);
    // A bet the player cannot pay is reported before a missing password when both apply. A bet of
    // 2500 is passed on for the caption as 25.
    const bool poor = !m_model->checkBalance(), open = m_model->m_private && m_model->m_password.empty();
    m_createButton->setInteractable(!poor && !open);
    engine::setText(m_createButton->object().find<engine::Text>(),
                    filledText(poor   ? "game.game_convention_poor"
                               : open ? "game.game_convention_open"
                                      : "game.game_convention_create",
                               {{"#chips#", ZQCommon::moneyFormatted(m_model->m_bet / 100)}}));
}

// Captions and values belong together by position, and the change handlers later look up the
// chosen index in the same values. For values 30, 60, 120 and the value 60 the index is 1. A value
// that is not in the list selects the first entry, and the model is not changed here.
void ZQVGameConvention::offer(engine::Dropdown* dropdown, const std::vector<std::string>& captions,
                              const std::vector<std::int32_t>& values, std::int32_t value) {
    if (!dropdown) return;
    std::vector<engine::Dropdown::Option> options;
    for (const std::string& caption : captions) options.push_back({caption, {}});
    dropdown->setOptions(std::move(options));
    const auto found = std::find(values.begin(), values.end(), value);
    dropdown->setValue(found == values.end() ? 0 : static_cast<int>(found - values.begin()));
    dropdown->showValue();
}

void ZQVGameConvention::onStart() {
    ZQVGameObject::onStart();
    if (!game_ || !m_model) return;
    const std::string name = localizable("games." + game_->gameHandle());
    if (game_->m_window) game_->m_window->setNavBarCaption(name);
    m_gameName->setText(name);
    m_gameIcon->setSprite(ZQ::Modules::Prefab::ZQVSpriteStorage::getSprite(
        "gameicon", fmt::format("ui_game_icon_small_{}", game_->gameId())));
    showPlaces();
    engine::setText(m_betTitle, localizable("game.game_convention_bet"));
    // Cleared first, so that a second start does not list the bets twice.
    m_betsList.clear();
    for (const std::int32_t bet : m_model->m_betsList) m_betsList.push_back(std::to_string(shownBet(bet) / 100));
    // The captions come from shownBet, but the selection is found among the model's own bets.
    offer(m_betDropdown, m_betsList, m_model->m_betsList, chosenBet());
    showTimes();

    m_privateLabel->setText(localizable("game.game_convention_private"));
    engine::setText(dynamic_cast<engine::Text*>(m_passwordInputField->placeholder.get()),
                    localizable("game.game_convention_password"));
    // Copied before the controls are touched, because their handlers can clear the field and
    // overwrite m_password.
    const std::string password = m_model->m_password;
    m_changePasswordToggle->boolValue(m_model->m_private);
    // Called directly, so the field is right even if setting the toggle raised no change.
    allowPassword(m_model->m_private);
    m_passwordInputField->setText(m_model->m_private ? password : "");
    checkCreate();
    showConvention();
    // Comes last, when everything is filled in. The early return above skips it too.
    game_->finishReplace();
}

// A template offers either a choice or a fixed text, and the choice wins if it has both. The count
// is selected by its decimal text, which onPlacesChange turns back into a number.
void ZQVGameConvention::showPlaces() {
    if (m_placeCountSelectable) {
        engine::setText(m_placeCountTitle, localizable("game.game_convention_players"));
        m_placeCountSelectable->setSelected(std::to_string(m_model->m_placeCount));
    } else if (m_placeCountFixed) {
        engine::setText(m_placeCountTitle, localizable("game.game_convention_players_fixed"));
        m_placeCountFixed->setText(
            fmt::format("{} {}", m_model->m_placeCount, localizable("game.game_convention_players_fixed2")));
    }
}

void ZQVGameConvention::showTimes() {
    m_timesList = m_model->m_timesList;
    // Game time and turn time go in pairs. One dropdown or one label alone does not count, and
    // with neither pair complete the title is not set either.
    const bool chosen = m_timeGameDropdown && m_timeTurnDropdown, fixed = m_timeGameFixed && m_timeTurnFixed;
    if (!chosen && !fixed) return;
    engine::setText(m_timeTitle, localizable("game.game_convention_time"));
    const std::int32_t game = m_model->m_timeGame, turn = m_model->m_timeTurn;
    if (chosen) {
        // Both dropdowns share the captions, so m_timesList, m_timeGameList and m_timeTurnList
        // must match entry by entry.
        offer(m_timeGameDropdown, m_timesList, m_model->m_timeGameList, game);
        offer(m_timeTurnDropdown, m_timesList, m_model->m_timeTurnList, turn);
    }
    engine::setText(chosen ? m_timeGame : m_timeGameFixed, minutes(game));
    engine::setText(chosen ? m_timeTurn : m_timeTurnFixed, minutes(turn));
}

void ZQVGameConvention::showConvention() {
    // Removes an earlier tick first, as two of them would make the time run twice as fast.
    stop();
    m_shows = true;
    m_period = secondsToFill;
    showPeriod();
    // The object's name is part of the event's name, so conventions on objects with different
    // names do not receive each other's ticks.
    const std::string tick = "ZQVGameConventionUpdate" + object().name();
    eventSign(tick, &ZQVGameConvention::onTick);
    eventSchedule(tick, 0, 1000, 1000);
}

void ZQVGameConvention::keepRules() {
    if (m_model) m_model->storeConvention(m_model->saveConvention());
}

// At 59 seconds left the text ends in 0:59.
void ZQVGameConvention::showPeriod() {
    engine::setText(m_createTimer, localizable("game.game_will_exit") + minutes(m_period));
}

// The count pauses while the object is inactive, because the return comes before m_period changes.
// From 60 it takes 60 active ticks to reach 0.
void ZQVGameConvention::onTick(ZQEvent&) {
    if (!object().activeInTree()) return;  // for example while the player is at the bank
    // Repeated at each tick because the balance may have changed since, for example at the bank.
    checkCreate();
    --m_period;
    showPeriod();
    if (m_period >= 1) return;
    // Stopped before leaving, so that onTimer cannot run a second time.
    stop();
    onTimer();
}

void ZQVGameConvention::onTimer() {
    // An open picker would otherwise remain over the screen to which the player returns.
    if (auto* modals = ZQVModalManager::manager()) modals->modalHide<ZQVPickerBase>(true);
    if (game_ && game_->m_window) game_->m_window->goBack();
}

// Drops every event this object has signed for, not just the tick, so a handler added elsewhere
// has to be signed again afterwards.
void ZQVGameConvention::stop() {
    eventUnsignAll();
    eventUnscheduleAll();
}

void ZQVGameConvention::hide() {
    ZQVGameObject::hide();
    if (game_ && game_->m_window) game_->m_window->SetActiveConvention(false);
}

void ZQVGameConvention::destroy() {
    onDestroy();
    // Ends the ticks before the object goes, so none of them reaches a destroyed convention.
    stop();
    object().destroy();
}

void ZQVGameConvention::onPlacesChange(bool) {
    if (m_model && m_placeCountSelectable)
        m_model->m_placeCount = ZQCommon::stringToInt(m_placeCountSelectable->selectedValue());
}

void ZQVGameConvention::onBetChange(int index) {
    if (!m_model) return;
    m_model->m_bet = entry(m_model->m_betsList, index);
    // The price of a chip follows the bet: 2500 over 100 chips gives 25. A count below 1 gives 0
    // and avoids a division by zero.
    m_model->m_chipPrice = m_model->m_chipCount < 1 ? 0 : m_model->m_bet / m_model->m_chipCount;
    checkCreate();
}

// One index sets both times, whichever dropdown was used, so the two lists have to be in matching
// order.
void ZQVGameConvention::onTimeChange(int index) {
    if (!m_model) return;
    m_model->m_timeTurn = entry(m_model->m_timeTurnList, index);
    m_model->m_timeGame = entry(m_model->m_timeGameList, index);
    const auto text = [](std::int32_t seconds) { return fmt::format("{:02}:{:02}", seconds / 60, seconds % 60); };
    engine::setText(m_timeTurn, text(m_model->m_timeTurn));
    engine::setText(m_timeGame, text(m_model->m_timeGame));
    // The comparison keeps the dropdowns from calling each other without end. If entry 2 is picked
    // in one, the other is set to 2, and a further call with 2 finds both equal and changes
    // nothing.
    for (engine::Dropdown* speed : {m_timeGameDropdown.get(), m_timeTurnDropdown.get()})
        if (speed && speed->value() != index) speed->setValue(index);
}

// Turning this on with an empty password disables the create button until something is typed.
void ZQVGameConvention::onPrivateChange(bool value) {
    if (!m_model) return;
    m_model->m_private = value;
    allowPassword(value);
    if (!value) m_passwordInputField->setText("");
    checkCreate();
}

// m_passwordStart is active just while the field is locked. onPasswordStart then unlocks the field
// by way of the toggle.
void ZQVGameConvention::allowPassword(bool allowed) {
    m_passwordInputField->setInteractable(allowed);
    engine::setActive(m_passwordStart, !allowed);
}

void ZQVGameConvention::onPasswordStart() {
    // The toggle goes first, since the field accepts no input while the table is not private.
    m_changePasswordToggle->boolValue(true);
    m_passwordInputField->beginEditing();
}

void ZQVGameConvention::onPasswordChange(const std::string&) {
    if (!m_model) return;
    // The text is read from the field itself, and the argument is not used.
    m_model->m_password = m_passwordInputField->text();
    checkCreate();
}

// After this the countdown starts again only through showConvention.
void ZQVGameConvention::onCreateTouch() {
    if (!game_ || !m_model) return;
    stop();  // the time must not run out while the server answers
    game_->gameApplyConvention(m_model);
}

}  // namespace ZQ::Game::Common
