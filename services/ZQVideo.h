#pragma once
#include "engine/Component.h"
#include "engine/Services.h"

namespace engine {
class Image;
class TextureRect;
}  // namespace engine

/// Plays a clip from the data that the client ships, again and again.
class ZQVideoHelper : public engine::Component {
public:
    engine::Routine prepare();
    void endReached();

    engine::WeakRef<engine::TextureRect> m_image;
    std::string m_clip;
    std::unique_ptr<engine::Video::Clip> m_videoPlayer;

protected:
    void engineStart() override;
    void engineUpdate() override;
};

namespace ZQ::Common::Media {

/// Stands for the system's own video player, which no desktop has. It does nothing: ZQVideoHelper plays videos here.
class ZQVideo : public engine::Component {
public:
    void Play() {}
    void Pause() {}
    void Stop() {}
    bool isPlaying() const { return false; }
    double playPosition() const { return 0; }
    void playPositionSet(double position) {}
    double duration() const { return 0; }

    engine::WeakRef<engine::Image> m_movieView;

protected:
    void engineStart() override;
};

}  // namespace ZQ::Common::Media
