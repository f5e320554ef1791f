/*
 * Shows films on a machine by handing the player's current picture to an image while the film
 * plays. A film is opened and started, and the image stays transparent until the player has
 * prepared it; then shown() runs once. The character plays stretches of one film and, when a
 * stretch has run its count, picks the next by chance and by the last win. The panel plays one of
 * several clips in place of a reel, which it switches off when the film appears.
 */
#include "slots/ZQVSlotVideo.h"

#include "core/ZQCommon.h"
#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Resources.h"
#include "slots/ZQES.h"
#include "slots/ZQMSlotModel.h"
#include "slots/ZQMSlotSpinResult.h"
#include "slots/ZQWSlot.h"

namespace ZQ::Slot::Slots {

static const auto film = engine::Class<SlotFilm>("ZQ::Slot::Slots::SlotFilm")
                             .base<ZQVObject>()
                             .optional("m_image", &SlotFilm::m_image)
                             .operation("clean", &SlotFilm::clean);
static const auto turtle =
    engine::Class<ZQVSlotVideoTurtle>("ZQ::Slot::Slots::ZQVSlotVideoTurtle")
        .base<SlotFilm>()
        .field("m_clip", &ZQVSlotVideoTurtle::m_clip)
        .field("m_rate", &ZQVSlotVideoTurtle::m_rate)
        .operation("playHair", &ZQVSlotVideoTurtle::playHair)
        .operation("playLook", &ZQVSlotVideoTurtle::playLook)
        .operation("playLost", &ZQVSlotVideoTurtle::playLost)
        .operation("playHi", &ZQVSlotVideoTurtle::playHi)
        .operation("playWin", &ZQVSlotVideoTurtle::playWin)
        .operation("playHand", &ZQVSlotVideoTurtle::playHand)
        .operation("play", static_cast<void (ZQVSlotVideoTurtle::*)()>(&ZQVSlotVideoTurtle::play));
static const auto videoPanel = engine::Class<ZQVSlotVideo>("ZQ::Slot::Slots::ZQVSlotVideo")
                                   .base<SlotFilm>()
                                   .field("m_id", &ZQVSlotVideo::m_id)
                                   .optional("m_reel", &ZQVSlotVideo::m_reel)
                                   .operation("play", &ZQVSlotVideo::play);

void SlotFilm::onStart() {
    if (!m_image) m_image = get<engine::TextureRect>();
    if (m_image) m_image->setAlpha(0);
}

void SlotFilm::open(const std::string& file) {
    m_videoPlayer = engine::Video::get().open(engine::resources::folder() + "/" + file);
}

void SlotFilm::start() {
    if (!m_videoPlayer) return;
    m_videoPlayer->play();
    waits_ = true;
}

// Clearing `waits_` also covers a film that isn't prepared yet: it stays transparent when it
// becomes ready.
void SlotFilm::clean() {
    waits_ = false;
    if (m_image) m_image->setAlpha(0);
    if (m_videoPlayer) m_videoPlayer->pause();
}

void SlotFilm::engineUpdate() {
    if (!m_videoPlayer || !m_videoPlayer->prepared()) return;
    if (std::exchange(waits_, false)) {
        if (m_image) m_image->setColor({});
        shown();
    }
    if (m_videoPlayer->playing() && m_image) m_image->setTexture(m_videoPlayer->picture());
}

void ZQVSlotVideoTurtle::onStart() {
    SlotFilm::onStart();
    open(m_clip);
    eventSign(ZQES::eSpinStart, &ZQVSlotVideoTurtle::onSpinStart);
    eventSign(ZQES::eSpinStop, &ZQVSlotVideoTurtle::onSpinStop);
    playHi(1);
}

void ZQVSlotVideoTurtle::play(std::int64_t frameStart, std::int64_t frameEnd, std::int32_t count) {
    m_frameStart = frameStart;
    m_frameEnd = frameEnd;
    m_count = count;
    // Frames become seconds here. At 25 a second, the scene from 43 to 103 starts at 1.72 and ends
    // when frame() reaches 103, at 4.12.
    if (m_videoPlayer) m_videoPlayer->setTime(static_cast<double>(frameStart) / m_rate);
    start();
}

void ZQVSlotVideoTurtle::play(std::int64_t frameStart) {
    if (m_videoPlayer) play(frameStart, std::llround(m_videoPlayer->length() * m_rate) - 1, 1);
}

std::int64_t ZQVSlotVideoTurtle::frame() const {
    // The small addition keeps a time that lies a hair below a frame's start, through rounding,
    // from being counted as the frame before.
    return static_cast<std::int64_t>(m_videoPlayer->time() * m_rate + 0.001);
}

void ZQVSlotVideoTurtle::engineUpdate() {
    SlotFilm::engineUpdate();
    if (!m_videoPlayer || !m_videoPlayer->playing() || frame() < m_frameEnd) return;
    // With a count of 2, the first end leaves 1 and goes back to the start, and the second leaves
    // 0 and hands over to playDefault().
    if (--m_count > 0)
        m_videoPlayer->setTime(static_cast<double>(m_frameStart) / m_rate);
    else
        playDefault();
}

void ZQVSlotVideoTurtle::playDefault() {
    const std::int32_t mood = ZQCommon::getRnd(1, 9);
    const bool won = m_result && m_result->win() >= 1;
    if (mood <= 3) return playHair(1);
    if (mood <= 6) return playLook(1);
    // Before the first spin has stopped there is no result, so a draw of 7 greets. Later it plays
    // the lost scene if that spin won nothing.
    if (mood == 7) return m_result && !won ? playLost(1) : playHi(1);
    mood == 8 && won ? playWin(1) : playHand(1);
}

void ZQVSlotVideoTurtle::onSpinStop(ZQEvent& e) {
    m_result = e.m_data.share<ZQMSlotSpinResult>();
    const auto* slot = object().findAbove<ZQWSlot>();
    if (!m_result || !slot) return;
    const std::int64_t win = m_result->win(), bet = slot->m_modelSlot->bet();
    if (win == 0) return playLost(2);
    // With a bet of 100, a win of 301 plays the scene three times, 300 twice, and 200 once.
    playWin(win > 3 * bet ? 3 : win > 2 * bet ? 2 : 1);
}

void ZQVSlotVideo::onStart() {
    SlotFilm::onStart();
    logMsg("VSlotVideo start m_id=" + std::to_string(m_id));
    eventSign(ZQES::eSpinStart, &ZQVSlotVideo::onSpinStart);
    eventSign(ZQES::eSpinStop, &ZQVSlotVideo::onSpinStop);
}

void ZQVSlotVideo::play(std::int32_t id) {
    if (id < 1 || id > std::ssize(m_clips)) return;
    open(m_clips[static_cast<std::size_t>(id - 1)]);
    // open() replaces the player, so the link to again() has to be made anew for each film.
    if (m_videoPlayer) m_videoPlayer->ended.connect(this, &ZQVSlotVideo::again);
    start();
}

void ZQVSlotVideo::again() {
    m_videoPlayer->setTime(0);
}

void ZQVSlotVideo::shown() {
    if (m_reel) m_reel->object().setActive(false);
}

}  // namespace ZQ::Slot::Slots
