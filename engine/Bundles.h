#pragma once
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "engine/Resources.h"
#include "engine/Tracked.h"

namespace engine {

class HttpRequest;

/// An archive of templates, sprites, sounds, texts and other files, fetched by address and version. It is kept in the
/// data folder and the next time found there without a request.
class Bundle : public Tracked {
public:
    static std::shared_ptr<Bundle> fetch(const std::string& url, int version);
    ~Bundle() override;

    bool done() const { return done_; }
    /// Why it could not be had; empty when it could.
    const std::string& error() const { return error_; }
    double progress() const;
    /// Makes its files known as a pack, with the templates and sprites among them.
    void open(std::string_view pack);

    /// Whether any version is kept under a name.
    static bool kept(std::string_view name);
    /// Never has the data folder more than this in bundles; the longest unused go first.
    static inline std::uintmax_t roomForAll = 512 << 20;

private:
    Bundle() = default;
    using Part = std::function<std::optional<std::string>(std::size_t at, std::size_t size)>;
    void received(HttpRequest& request);
    void finish(std::string error);
    /// Finds its files in the data folder, or in any archive of which parts can be had later; false when it is not
    /// whole.
    bool findKept();
    bool findIn(std::string_view archive, const Part& part);

    std::string file_;
    std::shared_ptr<HttpRequest> request_;
    resources::Files files_;
    std::string error_;
    bool done_ = false;
};

/// The files of an archive (the plain "ustar" kind) by their paths without extension; none when a size or a checksum in
/// it is wrong or its end is missing.
std::optional<std::map<std::string, std::string_view>> readArchive(std::string_view archive);

}  // namespace engine
