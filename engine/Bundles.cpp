/*
 * Downloads archives of resources, keeps them on the device and hands their files to the engine.
 * fetch() takes a kept copy if its digest still fits; otherwise it sends a request, and received()
 * checks the answer, writes it with a digest behind it and reads it back. Either way findIn()
 * fills files_ with functions that each read one file by its place in the archive, from disk or,
 * if keeping failed, from memory. open() then passes them on as a pack.
 */
#include "engine/Bundles.h"

#include <fcntl.h>
#include <openssl/sha.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <charconv>
#include <filesystem>

#include "engine/Http.h"
#include "engine/Log.h"
#include "engine/Platform.h"
#include "engine/Sprite.h"
#include "engine/Template.h"

namespace engine {
namespace fs = std::filesystem;
namespace {

constexpr std::size_t block = 512;

std::string digest(std::string_view bytes) {
    unsigned char digest[SHA256_DIGEST_LENGTH];
    SHA256(reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size(), digest);
    std::string text;
    for (const unsigned char byte : digest) text += fmt::format("{:02x}", byte);
    return text;
}

/// The folder with all kept versions of a bundle. Each is a file named by its version number: the archive, then its
/// digest.
fs::path folderOf(std::string_view name) {
    // The digest turns any URL into a valid folder name. kept() and fetch() reach the same folder
    // only with exactly the same text.
    return fs::path(deviceInfo().dataFolder) / "bundles" / digest(name);
}

bool isUnfinished(const fs::path& file) {
    return file.has_extension();  // writeFile() gives a file its name only when it is complete
}

/// A file that stays readable while this object lives, even if it is deleted meanwhile.
class OpenFile {
public:
    explicit OpenFile(const std::string& path) : file_(::open(path.c_str(), O_RDONLY | O_CLOEXEC)) {}
    ~OpenFile() {
        if (file_ >= 0) ::close(file_);
    }
    OpenFile(const OpenFile&) = delete;

    std::optional<std::string> whole() const {
        struct stat about {};
        if (file_ < 0 || fstat(file_, &about) != 0) return std::nullopt;
        return part(0, static_cast<std::size_t>(about.st_size));
    }
    std::optional<std::string> part(std::size_t at, std::size_t size) const {
        std::string text(size, '\0');
        // pread() may return fewer bytes than asked for, so it is repeated; an error or the end of
        // the file before `size` gives nothing.
        for (std::size_t done = 0; done < size;) {
            const ssize_t read = ::pread(file_, &text[done], size - done, static_cast<off_t>(at + done));
            if (read <= 0) return std::nullopt;
            done += static_cast<std::size_t>(read);
        }
        return text;
    }

private:
    int file_;
};

// Deletes the bundles unused for longest until the rest and `wanted` fit. If there were room for
// 100, a new 30 beside kept 50 and 40 would make 120; deleting the older, 50, leaves 70, and it
// stops. The time of writing counts as the last use, since fetch() renews it.
void makeRoom(std::uintmax_t wanted) {
    struct Old {
        fs::file_time_type used;
        fs::path path;
        std::uintmax_t size;
    };
    std::vector<Old> all;
    std::error_code none;
    for (const auto& entry : fs::recursive_directory_iterator(fs::path(deviceInfo().dataFolder) / "bundles", none)) {
        if (!entry.is_regular_file(none) || (isUnfinished(entry) && fs::remove(entry, none))) continue;
        all.push_back({entry.last_write_time(none), entry.path(), entry.file_size(none)});
        wanted += all.back().size;
    }
    std::sort(all.begin(), all.end(), [](const Old& a, const Old& b) { return a.used < b.used; });
    for (const Old& old : all) {
        if (wanted <= Bundle::roomForAll) return;
        wanted -= old.size;
        fs::remove(old.path, none);
        fs::remove(old.path.parent_path(), none);  // fails if other versions are in it
    }
}

std::string field(std::string_view header, std::size_t from, std::size_t length) {
    const std::string_view whole = header.substr(from, length);
    return std::string(whole.substr(0, whole.find('\0')));
}

// Reads octal digits with blanks around them: "00000001750" is 1000. An empty field or a character
// left over gives nothing.
std::optional<std::size_t> octal(std::string_view header, std::size_t from, std::size_t length) {
    const std::string text = field(header, from, length);
    const char* end = text.data() + std::min(text.find_last_not_of(' ') + 1, text.size());
    std::size_t value = 0;
    const auto read = std::from_chars(text.data() + std::min(text.find_first_not_of(' '), text.size()), end, value, 8);
    return read.ec == std::errc() && read.ptr == end ? std::optional(value) : std::nullopt;
}

// The checksum's own eight bytes count as blanks, because the tar format sums the header that way.
std::size_t checksum(std::string_view header) {
    std::size_t sum = 0;
    for (std::size_t i = 0; i < header.size(); ++i)
        sum += i >= 148 && i < 156 ? ' ' : static_cast<unsigned char>(header[i]);
    return sum;
}

}  // namespace

// The views point into `archive`, which has to outlive them. Only a block of zeros ends an archive
// properly; one that breaks off earlier gives nothing.
std::optional<std::map<std::string, std::string_view>> readArchive(std::string_view archive) {
    std::map<std::string, std::string_view> files;
    while (archive.size() >= block) {
        const std::string_view header = archive.substr(0, block);
        if (header.find_first_not_of('\0') == std::string_view::npos) return files;
        const auto size = octal(header, 124, 12);
        if (header.substr(257, 5) != "ustar" || octal(header, 148, 8) != checksum(header) || !size) return std::nullopt;
        archive.remove_prefix(block);
        if (*size > archive.size()) return std::nullopt;
        const std::string folder = field(header, 345, 155);
        const std::string path = (folder.empty() ? "" : folder + "/") + field(header, 0, 100);
        // If two files differ only in extension, the first wins: "a/b.png" and "a/b.xml" are both
        // "a/b". Entries that aren't plain files are passed over.
        if (header[156] == '0' || header[156] == '\0')
            files.try_emplace(fs::path(path).replace_extension().string(), archive.substr(0, *size));
        // Contents are padded to whole blocks: 700 bytes take up 1024.
        archive.remove_prefix(std::min(archive.size(), (*size + block - 1) / block * block));
    }
    return std::nullopt;
}

bool Bundle::kept(std::string_view name) {
    std::error_code none;
    const fs::directory_iterator versions(folderOf(name), none);
    return std::any_of(begin(versions), end(versions), [](const auto& entry) { return !isUnfinished(entry); });
}

std::shared_ptr<Bundle> Bundle::fetch(const std::string& url, int version) {
    std::shared_ptr<Bundle> bundle(new Bundle);
    bundle->file_ = folderOf(url) / std::to_string(version);
    std::error_code none;
    if (fs::exists(bundle->file_, none)) {
        if (bundle->findKept()) {
            fs::last_write_time(bundle->file_, fs::file_time_type::clock::now(), none);
            bundle->done_ = true;
            return bundle;
        }
        logError("a kept bundle is damaged and fetched anew");
    }
    bundle->request_ = HttpRequest::make("GET", url);
    bundle->request_->timeout = 0;
    bundle->request_->idleTimeout = 30;
    bundle->request_->largestAnswer = 256 << 20;
    bundle->request_->send(bundle.get(), &Bundle::received);
    return bundle;
}

Bundle::~Bundle() {
    // The request was given a plain pointer to this bundle, on which it would still call
    // received().
    if (request_) request_->abort();
}

double Bundle::progress() const {
    return request_ ? request_->progress() : done_;
}

void Bundle::received(HttpRequest& request) {
    if (!request.ok()) return finish(request.error);
    if (request.status != 200) return finish(fmt::format("the server answered with status {}", request.status));
    const auto archive = std::make_shared<std::string>(std::move(request.answer));
    if (!readArchive(*archive)) return finish("what came is no whole bundle");
    // Done before the write, so that the new file isn't among those that may be deleted.
    makeRoom(archive->size());
    *archive += digest(*archive);
    if (!writeFile(file_, *archive) || !findKept()) {
        logError("a bundle could not be kept");
        // The function shares the text and so keeps it in memory. The digest at its end doesn't
        // matter, since readArchive() stops at the block of zeros.
        findIn(*archive, [archive](std::size_t at, std::size_t size) { return archive->substr(at, size); });
    }
    finish({});
}

bool Bundle::findKept() {
    // The functions in files_ share this open file, so the bundle stays readable if makeRoom()
    // deletes it for another.
    const auto file = std::make_shared<OpenFile>(file_);
    const std::string whole = file->whole().value_or("");
    // The last 64 characters are the digest, so a file of 2112 bytes holds an archive of 2048. A
    // missing or shorter file leaves an empty archive, whose digest doesn't match.
    const std::size_t size = whole.size() - std::min(whole.size(), digest({}).size());
    const std::string_view archive = std::string_view(whole).substr(0, size);
    return digest(archive) == whole.substr(size) &&
           findIn(archive, [file](std::size_t at, std::size_t size) { return file->part(at, size); });
}

bool Bundle::findIn(std::string_view archive, const Part& part) {
    const auto found = readArchive(archive);
    if (!found) return false;
    // Stores positions instead of the views, since the text they point into may be gone when a
    // file is read.
    for (const auto& [name, text] : *found)
        files_[name] = [part, at = static_cast<std::size_t>(text.data() - archive.data()), size = text.size()] {
            return part(at, size);
        };
    return true;
}

void Bundle::finish(std::string error) {
    error_ = std::move(error);
    done_ = true;
}

void Bundle::open(std::string_view pack) {
    if (resources::hasPack(pack)) return;
    // files_ is moved away here, so a bundle can fill only one pack.
    resources::add(pack, std::move(files_));
    templates::scan(pack);
    sprites::scan(pack);
}

}  // namespace engine
