/*
 * Keeps game rules by handle; constructing a Hosted enters them.
 */
#include "localserver/Hosted.h"

namespace localserver {

namespace {

// Created at first use, so static Hosted objects can register before main() whatever their order.
std::map<std::string, GameRules>& hosted() {
    static std::map<std::string, GameRules> games;
    return games;
}

}  // namespace

Hosted::Hosted(const char* handle, GameRules rules) {
    hosted()[handle] = std::move(rules);
}

const std::map<std::string, GameRules>& Hosted::games() {
    return hosted();
}

const GameRules* Hosted::find(const std::string& handle) {
    const auto found = hosted().find(handle);
    return found == hosted().end() ? nullptr : &found->second;
}

}  // namespace localserver
