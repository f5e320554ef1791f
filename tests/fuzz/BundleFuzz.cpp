// Reads the input as a bundle: its files come out whole or not at all.
#include "engine/Bundles.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* bytes, std::size_t size) {
    const std::string_view archive(reinterpret_cast<const char*>(bytes), size);
    const auto files = engine::readArchive(archive);
    if (!files) return 0;
    for (const auto& [name, file] : *files)
        if (archive.find(file) == std::string_view::npos) std::abort();
    return 0;
}
