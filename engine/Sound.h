#pragma once
#include <memory>
#include <string_view>

#include "engine/Component.h"

namespace engine {

/// A sound the client ships: "slots/spin" is resources/sounds/slots/spin (WAV or OGG). None is silent.
class SoundClip;
using SoundClipPtr = std::shared_ptr<const SoundClip>;
SoundClipPtr soundClip(std::string_view name);
/// "spin".
std::string_view nameOf(const SoundClipPtr& clip);
float lengthOf(const SoundClipPtr& clip);
/// Decodes it within the next frames, so that its first play need not; or gives its memory back until it is played
/// again.
void loadSound(const SoundClipPtr& clip);
void unloadSound(const SoundClipPtr& clip);
bool readField(SoundClipPtr& field, std::string_view text, Component& owner);

/// Plays a clip. Silent while its object is inactive, and where there is no sound device; it then still says what would
/// be playing.
class SoundSource : public Component {
public:
    /// From its beginning, or on from where it was paused.
    void play(float delay = 0);
    void stop();
    void pause();
    bool playing() const;
    /// Seconds into the clip; 0 when nothing plays.
    float position() const;
    void setPosition(float seconds);
    void setVolume(float volume);
    /// Another clip over what plays.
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
    bool heard_ = false;  // since it was last enabled
    double since_ = 0;    // when its position was 0; the position itself while paused
};

}  // namespace engine
