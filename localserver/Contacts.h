#pragma once
#include <deque>
#include <set>

#include "localserver/People.h"

namespace localserver {

/// Who knows whom, what they write to each other, and what they are told of gifts and awards.
class Contacts final : public Service {
public:
    explicit Contacts(Server& server);

    /// The owner of a gift or an award ("gift", "award") hears that he got it.
    void gave(const std::string& kind, Keepsake& item);

    void lost(Session& session) override { away(session); }
    void ended(Session& session) override { away(session); }
    void save(pugi::xml_node state) const override;
    void load(pugi::xml_node state) override;

private:
    struct Contact {
        int user;
        std::string relation;
    };
    struct Text {
        int from, to;
        std::string message, context, date;  // the first two as they came
    };

    void relations();
    void promotion();
    void commands();
    Contact* find(int owner, int user);
    void set(int owner, int user, const std::string& relation, const char* path);
    void tell(const Text& text, int user);
    void write(int from, int to, const std::string& message, const std::string& context);
    void away(Session& session);
    void look();
    const char* stateOf(int user);
    std::string guid() { return "c" + std::to_string(++lastGuid_); }

    People& people_;
    std::map<int, std::vector<Contact>> lists_;  // in the order in which they came
    std::map<int, std::deque<Text>> kept_;       // for those who are away
    std::set<int> listening_;                    // who has read his list on the line he has now
    std::map<int, bool> seen_;                   // who of those in the lists was there a moment ago
    int lastGuid_ = 0;
};

}  // namespace localserver
