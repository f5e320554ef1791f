/*
 * Moves wheel and ball through a spin, then shows the number and the history. State events set
 * m_state, and engineUpdate() advances it in fixed steps. The wheel first turns evenly; when it
 * reaches the angle that suits the drawn number, replay() plays a prepared track from there. At
 * its end, timed calls show the result through WinSequence and send eShowWinEnd, on which the chip
 * stacks redraw. finish() cuts all this short when the next round is already open. With isFatal
 * off, the steps go to recordStep() instead.
 */
#include "games/roulette/Wheel.h"

#include "core/ZQCommon.h"
#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "engine/Parts.h"
#include "engine/World.h"
#include "games/roulette/AudioManager.h"
#include "games/roulette/CameraManager.h"
#include "games/roulette/ZQER.h"
#include "games/roulette/ZQMRoulette.h"
#include "games/roulette/ZQVRoulette.h"
#include "games/roulette/ZQVRouletteBetSpace.h"
#include "ui/EntranceAnimation.h"

namespace ZQ::Game::Roulette::Content {

static const auto wheel = engine::Class<Wheel>("ZQ::Game::Roulette::Content::Wheel")
                              .base<ZQVObject>()
                              .field("m_ball", &Wheel::m_ball)
                              .field("m_rotor", &Wheel::m_rotor);
static const auto sequence = engine::Class<WinSequence>("ZQ::Game::Roulette::Content::WinSequence").base<ZQVObject>();

/// In seconds of the table's time.
constexpr float stepLength = 0.02f;

// Null if there is no table above the view, or if its model is of another type.
static ZQMRoulette* modelOf(const ZQVObject& view) {
    const auto* table = view.object().findAbove<ZQVRoulette>();
    return table ? dynamic_cast<ZQMRoulette*>(table->m_model().get()) : nullptr;
}

void Wheel::onStart() {
    m_state = StateSpin::Standby;
    m_spinIndex = ZQCommon::getRnd(0, Spins::count - 1);
    // Has to come before putBall() here and idleSpeed() later, which read the first entries.
    arraysFill();
    engineResized();
    turn(0);
    putBall(m_ballPositions.front());
    eventSign(ZQER::eChangeState, &Wheel::onChangeState);
    // The table was entered before the wheel started, so its event was missed.
    model_ = modelOf(*this);
    ZQEvent entered;
    onChangeState(entered);
    // Set after the call above, which would otherwise already try to catch up.
    late_ = true;
    // A spin may have ended before the wheel started.
    if (model_ && model_->isOnShow() && model_->m_state != ZQMRoulette::ZQRouletteStateBetStop) showWinEnd();
}

void Wheel::engineResized() {
    constexpr float above = 57;  // units of the height, which the wheel leaves free
    // The share of its full height at which the bowl is seen is the cosine of its tilt: 257 high
    // and 400 wide gives 0.5, so 60 degrees. The clamp keeps acos() in its range for very flat or
    // very high areas.
    const float seen = (transform().height() - above) / transform().width();
    const float angle = glm::degrees(std::acos(std::clamp(seen, 0.f, 1.f)));
    m_ball->parent()->transform().setAngles({-angle, 0, 0});
    m_ball->transform().setAngles({angle, 0, 0});  // keeps the ball round
}

void Wheel::onChangeState(ZQEvent& e) {
    if (auto* told = e.m_data.as<ZQMRoulette>()) model_ = told;
    if (!model_) return;
    if (late_ && object().activeInTree()) catchUp();  // the player may have left again
    if (model_->m_state == ZQMRoulette::ZQRouletteStateBetStop)
        betStop(model_->m_numberLastOnRoulette);
    else if (model_->m_state == ZQMRoulette::ZQRouletteStateSpinStart)
        spinStart();
}

void Wheel::arraysFill() {
    const auto& track = Spins::track(m_spinIndex);
    m_ballPositions.clear();
    m_wheelAngles.clear();
    // Puts a middle step between each two entries, since a step takes half as long as a track
    // entry: 644 entries become 1286.
    for (std::size_t i = 0; i + 1 < track.wheel.size(); ++i) {
        m_ballPositions.push_back(track.ball[i]);
        m_ballPositions.push_back((track.ball[i] + track.ball[i + 1]) / 2.f);
        // Half of the shorter way: from 359 to 2 over 0.
        const float way = turned(track.wheel[i + 1] - track.wheel[i] + 180) - 180;
        m_wheelAngles.push_back(track.wheel[i]);
        // Brought back into the range: 359 + 1.5 is stored as 0.5.
        m_wheelAngles.push_back(turned(track.wheel[i] + way / 2));
    }
}

void Wheel::idleSpeed() {
    const float first = m_wheelAngles.front(), speed = first * engine::world().timeScale() / stepLength;
    // Degrees per second. A first angle of 0.9 at time scale 2 gives 90, which is kept; at scale 1
    // it gives 45, which is too slow, so 0.9 * 100 = 90 is used.
    m_speedStart = speed < 70 || speed > 150 ? first * 100 : speed;
}

void Wheel::spinStart() {
    if (!isFatal) return;
    m_state = StateSpin::SpinStart;
    eventSend(ZQER::eWheelSpin, this);
    // The felt must not move under a finger that goes on betting. So the view changes after a second of real time, and
    // only if the player's last press was "Spin", or they only watch.
    callLater(&Wheel::showSpin, engine::world().timeScale());
    // The tracks take turns; after the last comes the first.
    m_spinIndex = std::exchange(nextTrack, (nextTrack + 1) % Spins::count);
    arraysFill();
    idleSpeed();
    m_countSpinning = 0;
    putBall(m_ballPositions.front());
}

void Wheel::showSpin() {
    // The betting may have stopped during the delay, and betStop() changes the view itself.
    if (m_state == StateSpin::SpinStart && (!model_ || model_->wantsWheel())) CameraManager::Spin();
}

void Wheel::betStop(std::int32_t number) {
    if (!isFatal && !rests()) return;  // a recording may outlast the round
    late_ = false;
    m_number = number == -1 ? 1 : number;
    if (auto* results = this->results()) results->clearResult();
    CameraManager::Spin();
    if (!isFatal) return record();
    m_countSpinning = 0;
    putBall(m_ballPositions.front());
    m_state = StateSpin::BetStop;
    idleSpeed();
    // The wheel keeps turning evenly until step() sees it pass this angle.
    m_plusAngle = plusAngle(m_spinIndex, m_number);
    AudioManager::BallRolling();
}

void Wheel::engineUpdate() {
    if (rests()) {
        // Time spent at rest must not be made up for in steps later.
        time_ = 0;
        return;
    }
    // A frame of 0.05 makes two steps and leaves 0.01 for the next one. Only the last position is
    // drawn.
    for (time_ += engine::world().gameDelta(); time_ >= stepLength && !rests(); time_ -= stepLength) step();
    putBall(at_);
    turn(yaw_);
}

void Wheel::step() {
    if (!isFatal) return recordStep();
    if (isBaseOrStopping()) return replay();
    const float before = yaw_;
    yaw_ = turned(yaw_ + m_speedStart * stepLength);
    if (m_state != StateSpin::BetStop) return;
    // Whether this step passed the target. Zero lies where the angle wraps, so it needs its own
    // test; the other targets run from 9.73 to 350.27, and steps of at most 3 degrees can't jump
    // over them while wrapping.
    const bool reached = m_plusAngle == 0 ? yaw_ < 20 && before > 350 : before < m_plusAngle && m_plusAngle < yaw_;
    if (!reached) return;
    yaw_ = m_plusAngle;
    m_state = StateSpin::Base;
}

void Wheel::replay() {
    constexpr float slow = 0.14f;
    const std::size_t frame = m_countSpinning++, length = m_wheelAngles.size();
    if (frame < length) {
        // The whole track is shifted by the angle at which the even turning ended, so the wheel
        // goes on without a jump.
        yaw_ = turned(m_wheelAngles[frame] + m_plusAngle);
        at_ = m_ballPositions[frame];
        // The ball counts as stopping once it moves less than this in a step. The change of state
        // makes the sound start only once.
        if (frame >= 2 && m_state == StateSpin::Base && glm::distance(at_, m_ballPositions[frame - 1]) < slow) {
            m_state = StateSpin::Stopping;
            AudioManager::BallStopping();
        }
        // 198 steps of 0.02 are 3.96 seconds before the end.
        if (m_countSpinning + 198 == length) AudioManager::soundStop(0.9f);
    }
    if (m_countSpinning + 2 < length) return;
    m_countSpinning = 0;
    m_state = StateSpin::Standby;
    ZQVRouletteBetSpace::m_countWinStack = 0;
    eventSend(ZQER::eWheelStop, this);
    callLater(&Wheel::showResult, 0.2f);
    // finish() takes this pending call as the sign that a result is still being shown.
    callLater(&Wheel::showWinEnd, 3.8f);
}

void Wheel::catchUp() {
    const bool open = model_ && (model_->m_state == ZQMRoulette::ZQRouletteStateBetStart ||
                                 (model_->m_state == ZQMRoulette::ZQRouletteStateSpinStart && model_->isOnShow()));
    // If the round isn't open yet, the next state event tries again.
    late_ = !open;
    if (open) finish();
}

void Wheel::finish() {
    if (rests() && !isCallPending(&Wheel::showWinEnd)) return;
    // Otherwise the delayed result and eShowWinEnd would come a second time, after those sent
    // here.
    cancelCalls();
    m_state = StateSpin::Standby;
    m_countSpinning = 0;
    if (model_) model_->m_isWheelSpin = false;
    AudioManager::soundStop(0);
    CameraManager::Bet();
    if (auto* results = this->results()) results->showResult(false);
    showWinEnd();
}

WinSequence* Wheel::results() const {
    const auto* table = object().findAbove<ZQVRoulette>();
    return table ? table->find<WinSequence>() : nullptr;
}

void Wheel::showResult() {
    if (auto* results = this->results()) results->showResult(true);
}

void Wheel::showWinEnd() {
    eventSend(ZQER::eShowWinEnd, this);
}

/// The image turns counter-clockwise with growing angles, the wheel clockwise.
void Wheel::turn(float yaw) {
    yaw_ = yaw;
    m_rotor->transform().setAngles({0, 0, -yaw});
}

/// The bowl is drawn flat: the ball's height would lift it over the far edge.
void Wheel::putBall(engine::Vec3 position) {
    at_ = position;
    constexpr float radius = 5.5f;  // up to the outer edge of the image
    // Track units to view units: a width of 440 makes 40 per unit, so the pockets lie 100.8 from
    // the centre.
    const float unit = m_ball->parent()->transform().width() / 2 / radius;
    m_ball->transform().setPosition(engine::Vec3(position.x - Spins::axis.x, position.z - Spins::axis.y, 0) * unit);
}

float Wheel::plusAngle(int track, std::int32_t number) {
    const int landing = Spins::indexOf(Spins::numbers[static_cast<std::size_t>(track)], Spins::placesReverse);
    const int drawn = Spins::indexOf(number, Spins::placesReverse);
    // Further clockwise turning brings the next number counter-clockwise under the ball. Track 0
    // ends on 20, at index 13; for 1, at index 14, it is one pocket or 9.73 degrees. For 14, at
    // index 12, adding 37 gives 36 pockets instead of -1.
    return Spins::pocketAngle * static_cast<float>((drawn - landing + Spins::pockets) % Spins::pockets);
}

std::int32_t Wheel::numberAt(engine::Vec3 ball, float yaw) {
    const float angle = glm::degrees(std::atan2(ball.x - Spins::axis.x, ball.z - Spins::axis.y));
    // Counts pockets clockwise from the zero: at yaw 0 a ball at 181 degrees is 19.5 past it, so 2
    // pockets, which is 15. Just before the zero the rounding gives 37, which the remainder turns
    // into 0.
    const float pocket = turned(angle - yaw - Spins::zeroAngle) / Spins::pocketAngle;
    return Spins::places[static_cast<std::size_t>(std::lround(pocket)) % Spins::pockets];
}

// The results.

void WinSequence::onStart() {
    eventSign(ZQER::eChangeState, &WinSequence::onChangeState);
    model_ = modelOf(*this);
    clearResult();
    if (model_ && !model_->m_history.empty()) fillHistory();
}

void WinSequence::onChangeState(ZQEvent& e) {
    model_ = e.m_data.as<ZQMRoulette>();
    // Only fills the history the first time. Later numbers wait for showResult(), so that they
    // don't appear while the wheel still turns.
    if (model_ && !m_isFillHistory && !model_->m_history.empty()) fillHistory();
}

// Zero counts as not red, so callers test for it first.
bool WinSequence::checkRed(std::int32_t num) {
    static constexpr std::int32_t redNumbers[] = {1, 3, 5, 7, 9, 12, 14, 16, 18, 19, 21, 23, 25, 27, 30, 32, 34, 36};
    return std::find(std::begin(redNumbers), std::end(redNumbers), num) != std::end(redNumbers);
}

void WinSequence::showResult(bool seen) {
    if (!model_) return;
    fillHistory();
    fillResult(-1, true, seen);
}

void WinSequence::clearResult() {
    if (const auto* layout = ZQVRoulettePrefabs::self()) engine::setText(layout->m_resultText, "");
}

void WinSequence::fillResult(std::int32_t result, bool isWin, bool seen) {
    // With -1, number and win both come from the model, and the isWin passed in is ignored.
    if (result == -1) {
        if (!model_) return;
        result = model_->m_numberLastOnRoulette;
        isWin = model_->lastWin() > 0;
    }
    CameraManager::Bet();
    if (isWin) AudioManager::PlayWin();
    auto* layout = ZQVRoulettePrefabs::self();
    if (!layout || !layout->m_resultText) return;
    layout->m_resultText->setText(std::to_string(result));
    if (seen) EntranceAnimation::popIn(layout->m_resultText->object(), 0.4f, isWin ? 3 : 1.7f);
    constexpr engine::Color green{0.48f, 0.88f, 0.66f, 1}, red{1, 0.6f, 0.54f, 1}, white;
    layout->m_resultText->setColor(result == 0 ? green : checkRed(result) ? red : white);
}

void WinSequence::fillHistory() {
    auto* layout = ZQVRoulettePrefabs::self();
    const auto& history = model_->m_history;
    if (!layout || history.empty()) return;
    // The number of a spin that isn't over isn't shown yet.
    const std::size_t last = model_->m_state == ZQMRoulette::ZQRouletteStateBetStop ? 1 : 0;
    std::string red, black, zero;
    // Runs from the oldest of at most nine numbers to the newest, at index 0. With a single entry
    // that is still held back, the texts become empty.
    for (std::size_t i = std::min<std::size_t>(history.size(), 9); i-- > last;) {
        // Zero is 37 in the history.
        const bool isZero = history[i] == 37, isRed = !isZero && checkRed(history[i]);
        const std::string number = std::to_string(history[i]), end = i > last ? "\n" : "";
        // Each number adds a row to all three columns, blank in two of them, so that the rows stay
        // level: 12, 37, 8 puts 12, 0 and 8 on three successive rows.
        red += (isRed ? number : " ") + end;
        black += (isZero || isRed ? " " : number) + end;
        zero += (isZero ? "0" : " ") + end;
    }
    engine::setText(layout->m_redHistoryText, red);
    engine::setText(layout->m_blackHistoryText, black);
    engine::setText(layout->m_zeroHistoryText, zero);
    m_isFillHistory = true;
}

}  // namespace ZQ::Game::Roulette::Content
