#include <filesystem>
#include <fstream>
#include <sstream>

#include "engine/Platform.h"
#include "engine/Template.h"
#include "localserver/Server.h"
#include "tests/support/House.h"

namespace {

/// The steps files beside this one, each played from the client's start against a server of its own.
std::vector<std::string> roads() {
    std::vector<std::string> names;
    for (const auto& entry : std::filesystem::directory_iterator(ROADS))
        if (entry.path().extension() == ".steps") names.push_back(entry.path().stem().string());
    std::sort(names.begin(), names.end());
    return names;
}

class Roads : public testing::TestWithParam<std::string> {};

TEST_P(Roads, LeadWhereTheyShould) {
    House house;
    house.server();
    engine::machine().kind = engine::Machine::Kind::Phone;
    engine::templates::find("Canvas")->clone();
    std::ostringstream text;
    text << std::ifstream(std::filesystem::path(ROADS) / (GetParam() + ".steps")).rdbuf();
    EXPECT_EQ(house.steps(text.str()), "");
    EXPECT_THAT(house.server().complaints(), testing::IsEmpty());
}

INSTANTIATE_TEST_SUITE_P(Steps, Roads, testing::ValuesIn(roads()), [](const auto& road) { return road.param; });

}  // namespace
