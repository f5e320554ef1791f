#pragma once
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine::resources {

/// The folder that holds what the client ships; at first the one that the build made for this program.
void setFolder(std::string path);
const std::string& folder();

/// Reads the whole file `path`, which is named without its extension, be it text or bytes. None if there is no such
/// file or the path leads out of the folder.
std::optional<std::string> read(std::string_view path);
/// The paths (without extension, seen from the resources' folder) of all files below a folder, sorted.
std::vector<std::string> list(std::string_view path);
bool has(std::string_view path);

/// Packs are further sets of files, such as a bundle's: "PACK:path" reads one of them, and so does "path" where the
/// client itself has no such file. A pack added twice stays as it was. Its files are named without extension, and each
/// is read when it is asked for.
using Files = std::map<std::string, std::function<std::optional<std::string>()>, std::less<>>;
void add(std::string_view pack, Files files);
/// Adds a pack whose files stay in memory.
void add(std::string_view pack, const std::map<std::string, std::string>& files);
bool hasPack(std::string_view pack);
std::vector<std::string> packs();
/// "PACK:name", or the bare name for what belongs to the client itself.
std::string inPack(std::string_view pack, std::string_view name);

/// While one lives, templates, sprites and animations are looked for in its pack first, then among the client's own,
/// then in other packs.
class Within {
public:
    explicit Within(std::string pack) : before_(std::exchange(current, std::move(pack))) {}
    ~Within() { current = std::move(before_); }
    Within(const Within&) = delete;
    static inline std::string current;

    /// Calls `find` with the full names in that order, and returns the first result that isn't empty.
    template <class Find>
    static auto firstOf(std::string_view name, Find&& find) {
        auto found = find(current.empty() ? std::string(name) : inPack(current, name));
        if (!found && !current.empty()) found = find(std::string(name));
        if (!found)
            for (const std::string& pack : packs())
                if ((found = find(inPack(pack, name)))) break;
        return found;
    }

private:
    std::string before_;
};

}  // namespace engine::resources
