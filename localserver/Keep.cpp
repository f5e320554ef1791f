/*
 * Replaces a file in one step: the content goes to a neighbour ending in .new, is forced to disk,
 * and only then takes the final name, so a reader finds either the old content or the new.
 */
#include "localserver/Keep.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>
#include <cstdio>
#include <filesystem>

namespace localserver {

bool keepFile(const std::string& path, const std::string& content) {
    const std::string fresh = path + ".new";
    std::FILE* file = std::fopen(fresh.c_str(), "we");
    if (!file) return false;
    bool good = ::fchmod(fileno(file), S_IRUSR | S_IWUSR) == 0 &&
                std::fwrite(content.data(), 1, content.size(), file) == content.size() && std::fflush(file) == 0 &&
                ::fsync(fileno(file)) == 0;
    // The file is closed even when an earlier step failed, because fclose() stands first in the
    // chain.
    good = std::fclose(file) == 0 && good && std::rename(fresh.c_str(), path.c_str()) == 0;
    if (!good) std::remove(fresh.c_str());
    // A new file outlasts a power cut only if its folder has been written, too.
    const std::string folder = std::filesystem::path(path).parent_path() / ".";
    if (const int entries = good ? ::open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC) : -1; entries >= 0) {
        ::fsync(entries);
        ::close(entries);
    }
    return good;
}

}  // namespace localserver
