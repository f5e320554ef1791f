#pragma once
#include "engine/Services.h"
#include "ui/ZQVObject.h"

namespace engine {
class TextureRect;
}

namespace ZQ::Slot::Slots {

class ZQMSlotSpinResult;
class ZQWSlot;

/// Base of views that show a film on a machine. The image stays transparent until the film is ready.
class SlotFilm : public ZQVObject {
public:
    void onStart() override;
    /// Makes the image transparent again, and pauses the film.
    void clean();

    engine::WeakRef<engine::TextureRect> m_image;
    std::unique_ptr<engine::Video::Clip> m_videoPlayer;

protected:
    void open(const std::string& file);
    /// Begins to play. shown() is called when there is something to see.
    void start();
    virtual void shown() {}
    void engineUpdate() override;

private:
    bool waits_ = false;
};

/// A character from one film, whose scenes are stretches of its frames, each played a number of times.
class ZQVSlotVideoTurtle : public SlotFilm {
public:
    void onStart() override;

    void playHair(std::int32_t count) { play(0, 42, count); }
    void playLook(std::int32_t count) { play(43, 103, count); }
    void playLost(std::int32_t count) { play(104, 154, count); }
    void playHi(std::int32_t count) { play(155, 205, count); }
    void playWin(std::int32_t count) { play(206, 268, count); }
    void playHand(std::int32_t count) { play(230, 268, count); }
    void play(std::int64_t frameStart, std::int64_t frameEnd, std::int32_t count);
    void play(std::int64_t frameStart);
    void play() { play(0); }
    void playDefault();

    /// The film's file. `m_rate` is its number of frames per second.
    std::string m_clip;
    double m_rate = 25;
    std::int64_t m_frameStart = 0, m_frameEnd = 0;
    std::int32_t m_count = 0;
    std::shared_ptr<const ZQMSlotSpinResult> m_result;

protected:
    void engineUpdate() override;

private:
    void onSpinStart(ZQEvent& e) { playLook(5); }
    void onSpinStop(ZQEvent& e);
    std::int64_t frame() const;
};

/// A panel that can play a film over a reel.
class ZQVSlotVideo : public SlotFilm {
public:
    void onStart() override;
    /// Plays one of the clips; `id` counts from 1.
    void play(std::int32_t id);

    std::int32_t m_id = 0;
    engine::WeakRef<ZQVObject> m_reel;
    static inline std::vector<std::string> m_clips;

protected:
    void shown() override;

private:
    void onSpinStart(ZQEvent& e) { clean(); }
    void onSpinStop(ZQEvent& e) {}
    void again();
};

}  // namespace ZQ::Slot::Slots
