#pragma once
#include "engine/Sprite.h"
#include "game/table/Names.h"
#include "ui/ZQVObject.h"

namespace engine {
class Button;
class Image;
class Text;
}  // namespace engine

// The parts of a seat's view, each with a template of its own.

/// A coloured glow with its lamp: the lamp alone, a quiet shine, or the bright one of the seat whose turn it is.
class ZQVGamePlaceShine : public ZQVObject {
public:
    void setShineRed() { show(ShineRed, LampRed); }
    void setShineGreen() { show(ShineGreen, LampGreen); }
    void setShineBlue() { show(ShineBlue, LampBlue); }
    void setShineYellow() { show(ShineYellow, LampYellow); }
    void setShineWhite() { show(ShineWhite, LampWhite); }
    void setStateLight() { setState(false, false); }
    void setStateShine() { setState(true, false); }
    void setStateActive() { setState(false, true); }

    engine::WeakRef<engine::Image> m_shine, m_shineActive, m_active, m_activeActive, m_lamp;
    engine::SpritePtr ShineGreen, ShineRed, ShineYellow, ShineBlue, ShineWhite;
    engine::SpritePtr LampGreen, LampRed, LampYellow, LampBlue, LampWhite;

private:
    using ZQVObject::show;
    void show(const engine::SpritePtr& shine, const engine::SpritePtr& lamp);
    void setState(bool shine, bool active);
};

/// Shows the time that is left, as a shrinking bar and in minutes and seconds.
class ZQVGamePlaceTimer : public ZQVObject {
public:
    void updateView();
    void setCurrentTime(std::int32_t time);
    void setTime(std::int32_t time) { m_initialTime = time; }
    void reset() { setCurrentTime(m_initialTime); }

    engine::WeakRef<engine::Object> m_back, m_color;
    engine::WeakRef<engine::Image> m_colorImage;
    engine::WeakRef<engine::Text> m_label;
    std::int32_t m_initialTime = 0, m_currentTime = 0;
};

class ZQVGamePlaceScore : public ZQVObject {
public:
    engine::WeakRef<engine::Object> m_back, m_color1, m_color2, m_color3;
    /// The game's score, the round's score, and the place in the order.
    engine::WeakRef<engine::Text> m_label1, m_label2, m_label3;
};

/// Marks the seats of casino tables.
class ZQVCasinoGamePlace : public engine::Component {};

namespace ZQ::Game::Common::Place {

class ZQVGameUser;

/// Shows a seat's player and the offer to sit down. Every seat has one.
class ZQVGamePlaceBase : public engine::Component {
public:
    engine::WeakRef<ZQVGameUser> m_user;
    engine::WeakRef<engine::Button> m_joinButton, m_joinNoButton;
    engine::WeakRef<engine::Object> m_avatarFrame;
    /// Lies below the player's own name.
    engine::WeakRef<engine::Object> m_own;
};

/// The base of the player's own seat, with the buttons that a game uses.
class ZQVGamePlaceBaseMy : public ZQVGamePlaceBase {
public:
    engine::WeakRef<engine::Button> m_buttonEmpty, m_buttonRocket, m_buttonWhite, m_buttonRed, m_buttonYellow,
        m_buttonGreen, m_buttonBlue;
    engine::WeakRef<engine::Image> m_buttonBack;
    engine::WeakRef<engine::Text> m_buttonEmptyLabel, m_buttonRocketLabel, m_buttonWhiteLabel, m_buttonRedLabel,
        m_buttonYellowLabel, m_buttonGreenLabel, m_buttonBlueLabel;
};

}  // namespace ZQ::Game::Common::Place

using ZQ::Game::Common::Place::ZQVGamePlaceBase;
using ZQ::Game::Common::Place::ZQVGamePlaceBaseMy;
