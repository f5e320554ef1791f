#include "social/profiles/KeepsakeIcon.h"

#include "engine/Class.h"
#include "models/ZQMGift.h"
#include "services/ZQFile.h"
#include "services/ZQImage.h"

static const auto declaration = engine::Class<KeepsakeIcon>("KeepsakeIcon").base<ZQVImage>();

void KeepsakeIcon::show(const ZQ::Models::Keepsake* entry) {
    if (m_image) m_image->destroy();  // what is still on its way belongs to another one
    m_image = nullptr;
    if (!entry || entry->m_icon.empty()) return setImage(nullptr);
    const bool gift = dynamic_cast<const ZQMGift*>(entry);
    file_ = fmt::format("{}{}.png", gift ? "presents/gift_" : "awards/award_", entry->m_id());
    ZQFileImage kept;
    if (kept.load(file_) && isPicture(kept.m_image))
        setImage(kept.m_image);
    else
        DownloadImageFromHttp(entry->m_icon);
}

void KeepsakeIcon::onImageDownloaded(ZQImage& image) {
    if (isPicture(image.image())) {
        ZQFileImage kept;
        kept.m_image = image.image();
        kept.save(file_);
    }
    ZQVImage::onImageDownloaded(image);
}
