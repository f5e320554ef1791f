#pragma once
#include "game/table/IZQVGame.h"
#include "game/table/ZQVGameObject.h"

class ZQVDropdown;
class ZQVSelectableGroup;
class ZQVSwitch;

namespace engine {
class Button;
class Dropdown;
class Image;
class Text;
class TextInput;
}  // namespace engine

namespace ZQ::Game::Common {

class ZQMGameConvention;

/// The form in which a player chooses the rules of a new table, within a minute. It begins with the rules that they
/// used last. Each game derives its own class, whose onCreate() creates the rules. Its template leaves out what the
/// game offers no choice of.
class ZQVGameConvention : public ZQVGameObject, public IZQVGameConvention {
public:
    void onCreate() override;
    void onStart() override;
    void create() override { ZQVGameObject::create(); }
    void create(engine::Value context) override { ZQVGameObject::create(std::move(context)); }
    void hide() override;
    void destroy() override;
    virtual void onDestroy() {}

    ZQAGame* m_adapter() const override { return game_; }
    void m_adapter(ZQAGame* game) override { game_ = game; }
    void showConvention() override;
    void keepRules() override;
    bool isShowConvention() const { return m_shows; }
    void stop();
    /// Called when the minute is over.
    virtual void onTimer();

    void onPlacesChange(bool chosen);
    void onBetChange(int index);
    void onTimeChange(int index);
    void onPrivateChange(bool value);
    virtual void onPasswordBegin(const std::string& text) {}
    /// Typing a password makes the table private.
    void onPasswordStart();
    void onPasswordChange(const std::string& text);
    void onPasswordEnd(const std::string& text) { onPasswordChange(text); }
    void onCreateTouch();

    /// The captions of the choices.
    std::vector<std::string> m_betsList, m_timesList;
    /// Seconds left.
    std::int32_t m_period = 0;
    bool m_shows = false;
    std::shared_ptr<ZQMGameConvention> m_model;

    engine::WeakRef<engine::Text> m_gameName;
    engine::WeakRef<engine::Image> m_gameIcon;
    engine::WeakRef<engine::Text> m_placeCountTitle, m_placeCountFixed;
    engine::WeakRef<ZQVSelectableGroup> m_placeCountSelectable;
    engine::WeakRef<engine::Text> m_betTitle;
    engine::WeakRef<engine::Dropdown> m_betDropdown;
    engine::WeakRef<engine::Text> m_timeTitle, m_timeGame, m_timeTurn, m_timeGameFixed, m_timeTurnFixed;
    engine::WeakRef<engine::Dropdown> m_timeGameDropdown, m_timeTurnDropdown;
    engine::WeakRef<engine::Text> m_privateLabel;
    engine::WeakRef<ZQVSwitch> m_changePasswordToggle;
    engine::WeakRef<engine::TextInput> m_passwordInputField;
    /// Lies over the password's input field while the table is open to all.
    engine::WeakRef<engine::Object> m_passwordStart;
    engine::WeakRef<engine::Button> m_createButton;
    engine::WeakRef<engine::Text> m_createTimer;

protected:
    /// The value that the rules have among the offered bets.
    virtual std::int32_t chosenBet() const;
    /// The amount that a player reads for an offered bet.
    virtual std::int32_t shownBet(std::int32_t offered) const { return offered; }
    /// Enables the button that opens the table: the player must be able to pay the bet, and a private table needs a
    /// password.
    void checkCreate();
    /// Offers the choices and selects the one with `value`.
    static void offer(engine::Dropdown* dropdown, const std::vector<std::string>& captions,
                      const std::vector<std::int32_t>& values, std::int32_t value);

private:
    void showPlaces();
    void showTimes();
    void showPeriod();
    void allowPassword(bool allowed);
    void onTick(ZQEvent& e);

    engine::WeakRef<ZQAGame> game_;
};

}  // namespace ZQ::Game::Common

using ZQ::Game::Common::ZQVGameConvention;
