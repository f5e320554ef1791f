#include "social/profiles/KeepsakeIcon.h"

#include "engine/Class.h"
#include "models/ZQMGift.h"
#include "services/ZQFile.h"
#include "services/ZQImage.h"

static const auto declaration = engine::Class<KeepsakeIcon>("KeepsakeIcon").base<ZQVImage>();

/// The pictures on the screen, by file: a popular player has hundreds of gifts, of a few kinds.
static std::weak_ptr<engine::Texture>& shownAs(const std::string& file) {
    static auto& shown = *new std::map<std::string, std::weak_ptr<engine::Texture>>;
    return shown[file];
}

void KeepsakeIcon::show(const ZQ::Models::Keepsake* entry) {
    if (m_image) m_image->destroy();  // a picture that is still on its way belongs to another entry
    m_image = nullptr;
    if (!entry || entry->m_icon.empty()) return setImage(nullptr);
    const bool gift = dynamic_cast<const ZQMGift*>(entry);
    file_ = fmt::format("{}{}.png", gift ? "presents/gift_" : "awards/award_", entry->m_id());
    if (const auto shown = shownAs(file_).lock()) return setImage(shown);
    ZQFileImage kept;
    if (!kept.load(file_) || !isPicture(kept.m_image)) return DownloadImageFromHttp(entry->m_icon);
    shownAs(file_) = kept.m_image;
    setImage(kept.m_image);
}

void KeepsakeIcon::onImageDownloaded(ZQImage& image) {
    if (isPicture(image.image()) && shownAs(file_).expired()) {
        ZQFileImage kept;
        kept.m_image = image.image();
        kept.save(file_);
        shownAs(file_) = image.image();
    }
    ZQVImage::onImageDownloaded(image);
}
