#pragma once
#include "ui/ZQVImage.h"

namespace ZQ::Models {
class Keepsake;
}

/// The picture of a gift or an award. Once it has come the device keeps it.
class KeepsakeIcon : public ZQVImage {
public:
    KeepsakeIcon() { shared_ = true; }
    /// Null, or an entry without a picture, shows the placeholder.
    void show(const ZQ::Models::Keepsake* entry);
    void onImageDownloaded(ZQImage& image) override;

private:
    std::string file_;
};
