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
/// data folder, where the next fetch() finds it without a request.
class Bundle : public Tracked {
public:
    static std::shared_ptr<Bundle> fetch(const std::string& url, int version);
    ~Bundle() override;

    bool done() const { return done_; }
    /// Why fetching has failed; empty if it hasn't.
    const std::string& error() const { return error_; }
    double progress() const;
    /// Adds its files to the resources as a pack, and registers the templates and sprites among them. Does nothing if
    /// there is a pack of that name.
    void open(std::string_view pack);

    /// Whether the data folder has any version of the bundle that was fetched from the address `name`.
    static bool kept(std::string_view name);
    /// How many bytes all bundles in the data folder may take. When a new one needs room, those unused for the longest
    /// time are deleted.
    static inline std::uintmax_t roomForAll = 512 << 20;

private:
    Bundle() = default;
    using Part = std::function<std::optional<std::string>(std::size_t at, std::size_t size)>;
    void received(HttpRequest& request);
    void finish(std::string error);
    /// Finds the files in the archive that the data folder keeps. Returns false if it is missing or damaged.
    bool findKept();
    /// Finds the files in any archive; `part` reads their bytes later. Returns false if the archive is damaged.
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
