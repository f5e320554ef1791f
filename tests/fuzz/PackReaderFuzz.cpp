// The bytes of a connection give the same packs however they are split. Whole packs are found, and a broken one ends
// the stream.
#include "app/ZQApplication.h"
#include "core/ZQData.h"
#include "session/PackReader.h"

using namespace ZQ::Modules::Session;

namespace {

/// The packs, each on a line, and at the end whether the stream is broken.
std::string read(std::string_view stream, std::size_t piece) {
    std::string held, found;
    while (!stream.empty()) {
        held += stream.substr(0, piece);
        stream.remove_prefix(std::min(piece, stream.size()));
        std::string_view rest = held, pack;
        PackCut cut;
        while ((cut = cutPack(rest, pack)) == PackCut::Pack) {
            found.append(pack).append("\n");
            if (!zqDataFromString(pack)) return found + "no tree";
        }
        if (cut == PackCut::Broken) return found + "broken";
        held = std::string(rest);
    }
    return found;
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* bytes, std::size_t size) {
    ZQApplication::setLogs(false);
    if (size < 2) return 0;
    const std::size_t piece = bytes[0] % 40 + 1;
    const std::string_view text(reinterpret_cast<const char*>(bytes) + 1, size - 1);
    if (read(text, piece) != read(text, text.size())) std::abort();

    // The input inside a pack with the right length, and behind it the same pack with one byte changed.
    const std::string pack = fmt::format("<pack len=\"{:08}\">{}</pack>", text.size() + 28, text);
    std::string stream = pack + '\0' + pack + '\0';
    stream[pack.size() + 1 + bytes[0] % pack.size()] ^= static_cast<char>(bytes[1]);
    const std::string found = read(stream, piece);
    if (!found.starts_with(pack) || found != read(stream, stream.size())) std::abort();
    return 0;
}
