#pragma once
#include "localserver/People.h"

namespace localserver {

/// Tells players who write to made-up people or to the club that nobody can read it. In 12 hours, a player gets this
/// answer once from each of them and once in each chat.
class AutoReply final : public Service {
public:
    explicit AutoReply(Server& server) : Service(server), people_(server.service<People>()) {}

    /// Returns the answer to a player's text, in the language of their client. Empty if it has been given lately, or if
    /// the server doesn't answer (`Options::greets`). `place` is the id of the person who got a letter, "hall" or
    /// "table ID".
    std::string to(int player, const std::string& place);

    void save(pugi::xml_node state) const override;
    void load(pugi::xml_node state) override;

private:
    People& people_;
    std::map<std::pair<int, std::string>, std::int64_t> last_;  // by player and place, when each was answered last
};

}  // namespace localserver
