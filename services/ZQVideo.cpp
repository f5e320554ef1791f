#include "services/ZQVideo.h"

#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Resources.h"

static const engine::Class<ZQVideoHelper> helper = engine::Class<ZQVideoHelper>("ZQVideoHelper")
                                                       .field("m_image", &ZQVideoHelper::m_image)
                                                       .field("m_clip", &ZQVideoHelper::m_clip);

void ZQVideoHelper::engineStart() {
    if (!m_videoPlayer) m_videoPlayer = engine::Video::get().open(engine::resources::folder() + "/" + m_clip);
    if (m_videoPlayer) run(prepare());
}

engine::Routine ZQVideoHelper::prepare() {
    while (!m_videoPlayer->prepared()) co_await engine::nextFrame();
    m_videoPlayer->ended.connect(this, &ZQVideoHelper::endReached);
    m_videoPlayer->play();
}

void ZQVideoHelper::endReached() {
    m_videoPlayer->setTime(0);
}

void ZQVideoHelper::engineUpdate() {
    if (m_videoPlayer && m_videoPlayer->prepared() && m_image) m_image->setTexture(m_videoPlayer->picture());
}

namespace ZQ::Common::Media {

static const engine::Class<ZQVideo> declaration =
    engine::Class<ZQVideo>("ZQ::Common::Media::ZQVideo").optional("m_movieView", &ZQVideo::m_movieView);

void ZQVideo::engineStart() {
    if (!m_movieView) m_movieView = get<engine::Image>();
}

}  // namespace ZQ::Common::Media
