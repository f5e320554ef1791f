#include "localserver/Keep.h"

#include <sys/stat.h>
#include <unistd.h>
#include <cstdio>

namespace localserver {

bool keepFile(const std::string& path, const std::string& content) {
    const std::string fresh = path + ".new";
    std::FILE* file = std::fopen(fresh.c_str(), "we");
    if (!file) return false;
    bool good = ::fchmod(fileno(file), S_IRUSR | S_IWUSR) == 0 &&
                std::fwrite(content.data(), 1, content.size(), file) == content.size() && std::fflush(file) == 0 &&
                ::fsync(fileno(file)) == 0;
    good = std::fclose(file) == 0 && good && std::rename(fresh.c_str(), path.c_str()) == 0;
    if (!good) std::remove(fresh.c_str());
    return good;
}

}  // namespace localserver
