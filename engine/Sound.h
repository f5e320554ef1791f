#pragma once
#include <memory>
#include <string_view>

#include "engine/Component.h"

namespace engine {

/// A sound the client ships: "slots/spin" is resources/sounds/slots/spin. None is silent.
class SoundClip;
using SoundClipPtr = std::shared_ptr<const SoundClip>;
SoundClipPtr soundClip(std::string_view name);
float lengthOf(const SoundClipPtr& clip);
bool readField(SoundClipPtr& field, std::string_view text, Component& owner);

/// Plays a clip. Silent while its object is inactive, and where there is no sound device.
class SoundSource : public Component {
public:
    ~SoundSource() override;
    void play(float delay = 0);
    void stop();
    void pause();
    bool playing() const;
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
    int channel_ = -1;
};

}  // namespace engine
