/*
 * Answers two kinds of HTTP requests from one folder: a list of the newest bundle versions as XML,
 * and the bytes of a single bundle. Both read the folder again through files() for each request,
 * so a changed folder shows without a restart.
 */
#include <fmt/format.h>
#include <filesystem>
#include <fstream>
#include <sstream>

#include "localserver/Server.h"

namespace localserver {

namespace {

/// Serves the asset bundles of a folder. A file NAME_VERSION is a bundle; the version list is made from what lies
/// there.
class Bundles final : public Service {
public:
    explicit Bundles(Server& server) : Service(server) {
        server.onHttp("/bundles.xml", [this](const HttpRequest&) {
            std::map<std::string, std::int64_t> newest;
            for (const std::string& file : files()) {
                // The last underscore separates the version, so "big_cards_3" is version 3 of
                // "big_cards". Files without one aren't listed.
                const auto mark = file.rfind('_');
                if (mark == std::string::npos) continue;
                // A new name starts at 0, and versions are compared as numbers: of 2 and 10 the
                // list gets 10.
                std::int64_t& version = newest[file.substr(0, mark)];
                version = std::max(version, wire::number(std::string_view(file).substr(mark + 1)));
            }
            pugi::xml_document document;
            pugi::xml_node row = document.append_child("bundles").append_child("android").append_child("row");
            put(row, "v", "0.1");
            for (const auto& [name, version] : newest)
                row.append_attribute(name.c_str()) = static_cast<long long>(version);
            return HttpAnswer{.body = textOf(document.document_element())};
        });
        server.onHttp("/android/", [this](const HttpRequest& request) {
            // Drops the nine characters of "/android/".
            const std::string asked = request.path.substr(9);
            for (const std::string& file : files()) {
                // Only a name that files() has found is opened, so a path into a subfolder ends in
                // the 404 below.
                if (file != asked) continue;
                std::ostringstream bytes;
                bytes << std::ifstream(std::filesystem::path(this->server.options().assets) / file, std::ios::binary)
                             .rdbuf();
                return HttpAnswer{200, "application/octet-stream", bytes.str(), {}};
            }
            return HttpAnswer{404, "text/plain; charset=utf-8", "no such bundle", {}};
        });
    }

private:
    std::vector<std::string> files() const {
        std::vector<std::string> names;
        // With an error code, a folder that can't be opened gives an empty list instead of an
        // exception.
        std::error_code missing;
        for (const auto& entry : std::filesystem::directory_iterator(server.options().assets, missing))
            if (entry.is_regular_file()) names.push_back(entry.path().filename());
        return names;
    }
};

const Offered<Bundles> declaration;

}  // namespace
}  // namespace localserver
