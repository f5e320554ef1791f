// Reads the input as a data tree and writes it. Reading that again gives the same tree.
#include "app/ZQApplication.h"
#include "core/ZQData.h"

static bool isName(const std::string& name) {
    const unsigned char first = name.empty() ? '0' : name[0];
    return std::isalpha(first) || first == '_' || first == ':' || first >= 0x80;
}

/// Whether all names are valid in XML. Attributes with dots in their names can leave names that begin with a digit, or
/// empty ones.
static bool isWritable(const ZQData& data) {
    return isName(data.name()) &&
           std::all_of(data.m_attrs.begin(), data.m_attrs.end(), [](const auto& a) { return isName(a.key); }) &&
           std::all_of(data.m_nodes.begin(), data.m_nodes.end(), [](const auto& node) { return isWritable(*node); });
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* bytes, std::size_t size) {
    ZQApplication::setLogs(false);
    const auto data = zqDataFromString({reinterpret_cast<const char*>(bytes), size});
    if (!data || !isWritable(*data)) return 0;
    // The first reading loses texts that are blank, and nothing else.
    const auto settled = zqDataFromString(data->toString());
    if (!settled) std::abort();
    const std::string text = settled->toString();
    const auto again = zqDataFromString(text);
    if (!again || again->toString() != text || again->toPrettyString().size() < text.size()) std::abort();
    if (again->clone()->nodeCount() != data->nodeCount()) std::abort();
    return 0;
}
