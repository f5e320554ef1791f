#pragma once
#include <memory>
#include <string_view>

#include "engine/Component.h"

namespace engine {

/// A sound that the client ships. soundClip("slots/spin") is the WAV or OGG file resources/sounds/slots/spin, and null
/// if there is none. Null can be played, too, and is silent.
class SoundClip;
using SoundClipPtr = std::shared_ptr<const SoundClip>;
SoundClipPtr soundClip(std::string_view name);
/// The last part of its name: "spin" for "slots/spin".
std::string_view nameOf(const SoundClipPtr& clip);
/// In seconds.
float lengthOf(const SoundClipPtr& clip);
/// loadSound() decodes a clip within the next frames, so that its first play need not. unloadSound() frees its memory
/// until it is played again.
void loadSound(const SoundClipPtr& clip);
void unloadSound(const SoundClipPtr& clip);
bool readField(SoundClipPtr& field, std::string_view text, Component& owner);

/// Plays a clip. It stops when its object is deactivated. Where there is no sound device nothing is heard, but
/// playing() and position() answer as if there were one.
class SoundSource : public Component {
public:
    /// Plays the clip after `delay` seconds: from its beginning, or on from where it was paused.
    void play(float delay = 0);
    void stop();
    void pause();
    bool playing() const;
    /// Seconds into the clip; 0 when nothing plays.
    float position() const;
    void setPosition(float seconds);
    void setVolume(float volume);
    /// Plays another clip over the current one. stop() and pause() don't end it.
    void playOnce(const SoundClipPtr& clip, float volume = 1);

    SoundClipPtr clip;
    float volume = 1;
    bool loop = false, playOnStart = false;

protected:
    void engineStart() override;
    void engineDisabled() override;

private:
    void begin();
    bool ended() const;

    SoundClipPtr current_;
    bool looped_ = false, paused_ = false;
    bool heard_ = false;  // whether it has played anything since it was last enabled
    double since_ = 0;    // World::realTime() when its position was 0; while it is paused, the position itself
};

}  // namespace engine
