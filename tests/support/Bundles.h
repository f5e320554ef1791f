#pragma once
#include <fstream>
#include <iterator>

#include "core/ZQData.h"
#include "engine/Resources.h"
#include "localserver/Server.h"
#include "tests/support/House.h"

/// A file of the bundles that the build made.
inline std::string readBundleFile(const char* name) {
    const auto folder = std::filesystem::path(engine::resources::folder()).parent_path() / "bundles";
    std::ifstream file(folder / name, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

/// Tells the client that starts next which bundles there are, and that the server of `house` has them.
inline void offerBundles(House& house) {
    const auto assets = zqDataFromString(readBundleFile("assets.xml"));
    assets->attrAdd("bundles_url", house.server().address());
    assets->attrAdd("bundles_xml_url", house.server().address() + "/bundles.xml");
    engine::resources::add("catalogue", {{"xml/assets", assets->toString()}});
}
