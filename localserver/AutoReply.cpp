#include "localserver/AutoReply.h"

#include <algorithm>

namespace localserver {

static const Offered<AutoReply> declaration;

static constexpr std::int64_t pause = 12 * 60 * 60'000;

std::string AutoReply::to(int player, const std::string& place) {
    if (!server.options().greets) return {};
    const auto [last, isFirst] = last_.try_emplace({player, place}, server.now());
    if (!isFirst && server.now() - last->second < pause) return {};
    last->second = server.now();
    // The answer has to suit a greeting as well as a cry for help.
    return people_.find(player)->interface == "ru"
               ? "Простите, я компьютер и не могу это прочесть. Если нужна помощь, обратитесь к живому человеку."
               : "Sorry, I'm a computer and can't read this. If you need help, please ask a real person.";
}

void AutoReply::save(pugi::xml_node state) const {
    for (const auto& [key, moment] : last_) {
        const auto& [player, place] = key;
        const bool isTable = place.starts_with("table");  // another table gets this number at the next start
        if (!isTable && !people_.isGuest(player) && server.now() - moment < pause)
            put(state.append_child("reply"), "to", player, "at", place, "since", server.dateOf(moment));
    }
}

void AutoReply::load(pugi::xml_node state) {
    for (const pugi::xml_node node : state.children("reply"))  // the clock may have been ahead when this was written
        last_[{node.attribute("to").as_int(), node.attribute("at").value()}] =
            std::min(server.momentOf(node.attribute("since").as_llong()), server.now());
}

}  // namespace localserver
