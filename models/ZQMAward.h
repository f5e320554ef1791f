#pragma once
#include "models/Keepsake.h"

namespace ZQ::Models {

/// An award of the catalogue.
class ZQMAward : public Keepsake {
public:
    explicit ZQMAward(std::int32_t id = 0);
    /// A new object that the store doesn't know.
    static std::shared_ptr<ZQMAward> award() { return std::make_shared<ZQMAward>(); }
    /// The shared entry of an id.
    static std::shared_ptr<ZQMAward> zqAward(std::int32_t aid);

    std::string eventInfoName() const;
    bool skipQuery() const { return isYoung(30'000); }
};

}  // namespace ZQ::Models

using ZQ::Models::ZQMAward;
