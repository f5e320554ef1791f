/*
 * Lets a simulated ball run on the turning wheel and notes both step by step, until the wheel has
 * stopped or the buffers are full. record() sets up the start, and recordStep() then makes one
 * step per call. Once a detector is sure of a pocket, recorded() shows that number on the table.
 * At the end the track goes to the log and eWheelStop is sent.
 */
#include "games/roulette/Wheel.h"
#include "core/ZQEvent.h"
#include "engine/Log.h"
#include "games/roulette/Ball.h"
#include "games/roulette/ZQER.h"
#include "games/roulette/ZQVRoulette.h"
#include "games/roulette/ZQVRouletteBetSpace.h"

namespace ZQ::Game::Roulette::Content {

struct Wheel::Recording {
    // One step in four is logged, which makes 875 entries for the ball and as many for the wheel.
    static constexpr std::size_t room = 3500;  // steps

    explicit Recording(engine::Vec3 start) : ball(start) {}

    Ball ball;
    std::array<ResultDetector, Spins::pockets> detectors;  // in the order of Spins::places
    bool isKnown = false;
    std::vector<engine::Vec3> m_ballPositionForSave = std::vector<engine::Vec3>(room, engine::Vec3(0));
    std::vector<float> m_wheelAngleForSave = std::vector<float>(room);
};

void Wheel::record() {
    recording_ = std::make_shared<Recording>(m_ballPositions.front());
    recording_->ball.Fire(32.4f);
    m_state = StateSpin::Base;
    m_speedCurrent = m_speed;
    m_countSpinning = 0;
    yaw_ = 0;
}

void Wheel::recordStep() {
    Recording& made = *recording_;
    yaw_ = turned(yaw_ + m_speedCurrent * Ball::stepLength);
    made.ball.step(yaw_, m_speedCurrent);
    at_ = made.ball.position();
    made.m_ballPositionForSave[m_countSpinning] = at_;
    made.m_wheelAngleForSave[m_countSpinning] = yaw_;
    ++m_countSpinning;
    // The search ends with the first pocket that is sure, so recorded() runs at most once per
    // recording.
    for (int pocket = 0; pocket < Spins::pockets && !made.isKnown; ++pocket) {
        ResultDetector& detector = made.detectors[static_cast<std::size_t>(pocket)];
        detector.step(pocket, at_, yaw_);
        if (detector.hitTime == ResultDetector::stays) m_state = StateSpin::Stopping;
        if (detector.hitTime < ResultDetector::sure) continue;
        made.isKnown = true;
        m_number = Spins::places[static_cast<std::size_t>(pocket)];
        recorded();
    }
    // From 44.5 degrees a second, with a loss of 3, the wheel takes about 14.8 seconds to stop.
    if (m_state == StateSpin::Stopping) m_speedCurrent -= m_damping * Ball::stepLength;
    // Full buffers end the recording even while the wheel still turns, as the next step would
    // write past their end.
    if (m_speedCurrent > 0 && m_countSpinning < Recording::room) return;

    std::string ball, wheel;
    // Steps that were never reached are logged as zeros. The count logged below tells where the
    // track ends.
    for (std::size_t i = 0; i < Recording::room; i += 4) {
        const engine::Vec3 at = made.m_ballPositionForSave[i];
        ball += fmt::format("{:.2f}:{:.3f}:{:.3f};", at.x, at.y, at.z);
        wheel += fmt::format("{:.2f};", made.m_wheelAngleForSave[i]);
    }
    engine::logInfo("m_countSpinning={}", m_countSpinning);
    engine::logInfo("ballStr={}", ball);
    engine::logInfo("wheelStr={}", wheel);
    m_speedCurrent = 0;
    m_countSpinning = 0;
    m_state = StateSpin::Standby;
    eventSend(ZQER::eWheelStop, this);
}

/// The table shows the number as if it had been drawn.
void Wheel::recorded() {
    const auto* layout = ZQVRoulettePrefabs::self();
    if (!layout) return;
    // Place ids are one above the numbers: 17 lies on place 18.
    if (auto* space = layout->space(m_number + 1)) space->highlightPosition(true);
    ZQVRouletteBetSpace::m_countWinStack = 0;
    std::int64_t won = 0;
    for (const auto& [id, space] : layout->m_spaces) won += space->flightOfChips(m_number);
    if (auto* results = this->results()) results->fillResult(m_number, won > 0);
}

}  // namespace ZQ::Game::Roulette::Content
