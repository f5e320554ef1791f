#include <fmt/format.h>

#include <algorithm>
#include <set>
#include <utility>

#include "localserver/Contacts.h"

namespace localserver {

namespace {

struct Sold {
    const char *group, *product, *english, *russian;
    int price;           // hundredths of the currency, or of a chip for an exchange
    std::int64_t chips;  // hundredths of a chip
    std::int64_t profit = 0;
    const char* status = "";
    int statusId = 0, days = 0, pointsPerDay = 0;
};

constexpr Sold shelf[] = {
    {"points", "chips_10k", "Handful of chips", "Горсть фишек", 99, 1'000'000},
    {"points", "chips_60k", "Stack of chips", "Стопка фишек", 499, 5'000'000, 1'000'000},
    {"points", "chips_150k", "Case of chips", "Кейс фишек", 999, 12'000'000, 3'000'000},
    {"points", "chips_500k", "Vault of chips", "Сейф фишек", 1999, 35'000'000, 15'000'000},
    {"status", "vip_30", "VIP", "VIP", 99, 0, 0, "vip", 3, 30, 500},
    {"status", "gold_30", "Gold", "Золотой", 299, 0, 0, "gold", 9, 30, 1500},
    {"exchange", "swap_vip_7", "VIP for chips", "VIP за фишки", 300'000, 0, 0, "vip", 3, 7, 500},
    {"exchange", "swap_club_7", "Club for chips", "Клуб за фишки", 100'000, 0, 0, "club", 5, 7, 200},
};

/// The daily bonus in chips, from the first day on. After the last it begins again.
constexpr int presents[] = {1000, 1500, 2000, 2500, 3000, 4000, 5000};
constexpr std::int64_t minute = 60 * 1000, hour = 60 * minute, day = 24 * hour;
constexpr int aid = 1000;                     // chips for a player who owns less than aidBelow
constexpr std::int64_t aidBelow = 2500 * 10;  // hundredths of a chip
/// How long the player waits after each help since the last daily bonus. The last time repeats.
constexpr std::int64_t aidWaits[] = {2 * minute, 4 * minute, 6 * minute, 8 * minute, 10 * minute};

/// An offer that a player can take once, and that not everybody sees.
struct Present {
    const char *group, *english, *russian;
};
constexpr Present rarePresents[] = {{"free.registration", "Welcome", "Добро пожаловать"},
                                    {"free.video", "For a video", "За видео"},
                                    {"social.rate", "For rating us", "За вашу оценку"},
                                    {"social.wall", "Tell your friends", "Расскажите друзьям"}};
constexpr std::int64_t rareChips = 50'000;  // hundredths of a chip

/// The cashier: what is on offer, what players take, and which receipts of the stores were credited.
class Bank final : public Service {
public:
    explicit Bank(Server& server) : Service(server), people_(server.service<People>()) {
        server.onScript("/v3_payment.php", [this](Call& call) {
            if (!call.session) return void(call.error = 1);
            Person& person = *people_.find(call.session->user);
            const pugi::xml_node user = call.data.child("user");
            const std::string command = user.attribute("cm").value();
            if (command == "list")
                list(call.answer, person, user.attribute("interface").value() == std::string("ru"));
            else if (command != "create" || !create(call, person, user.attribute("product_id").value()))
                call.error = 2;
        });
        server.onScript("/cgi-bin/payment.cgi", [this](Call& call) {
            const std::string command = wire::parameter(call.http->query, "cm");
            if (command == "get_list") return listOlder(call.answer);
            if (!call.session) return void(call.error = 1);
            if (command == "add_free_points") return addFreePoints(call);
            if (call.data.child("info").attribute("cm").value() != std::string("check_receipt"))
                return void(call.error = 1);
            receipt(call, wire::unescape(call.data.child("item").attribute("receipt").value()));
        });
        server.onHttp("/tools/pay_in.php", [this](const HttpRequest& request) {
            return HttpAnswer{200, "text/plain", payIn(request) ? "ok" : "refused", {}};
        });
        server.onHttp("/pay/", [this](const HttpRequest& request) {
            const auto bill = bills_.extract(request.path);
            const bool paid = bill && give(*people_.find(bill.mapped().first), bill.mapped().second, true);
            return HttpAnswer{200, "text/plain; charset=utf-8", paid ? "Thank you!" : "There is nothing to pay.", {}};
        });
        server.onCommand("store", "on | off: chips and statuses are sold by the app store",
                         [this](const Command& command) { store_ = command.word(0) == "on"; });
        server.onCommand("page", "on | off: they are paid on a page of their own",
                         [this](const Command& command) { page_ = command.word(0) == "on"; });
        server.onCommand("rare", "on | off: offers that not every player gets: a rating, a wall, a video, a bonus",
                         [this](const Command& command) { rare_ = command.word(0) == "on"; });
        server.onCommand("receipts", "how often chips were credited for receipts",
                         [this](const Command&) { return std::to_string(receipts_.size()); });
        server.every(60'000, [this] { goOn(); });
    }

    void save(pugi::xml_node state) const override {
        for (const auto& [text, id] : receipts_) put(state.append_child("receipt"), "text", text, "id", id);
        for (const auto& [user, visit] : visits_)
            if (!people_.isGuest(user))
                put(state.append_child("visit"), "user", user, "next", server.dateOf(visit.next), "days", visit.days,
                    "aid", server.dateOf(visit.aid), "aids", visit.aids);
        for (const auto& [user, group] : taken_)
            if (!people_.isGuest(user)) put(state.append_child("taken"), "user", user, "group", group);
        for (const auto& [user, list] : worn_)
            for (const Status& status : list)
                if (!people_.isGuest(user))
                    put(state.append_child("status"), "user", user, "id", status.id, "chips", status.chips, "left",
                        status.days, "next", server.dateOf(status.next));
    }
    void load(pugi::xml_node state) override {
        // The clock may have been ahead when this was written. So nobody waits longer than a whole period from now.
        const auto due = [this](pugi::xml_attribute date, std::int64_t longest) {
            return std::min(server.momentOf(date.as_llong()), server.now() + longest);
        };
        for (const pugi::xml_node node : state.children("receipt"))
            receipts_[node.attribute("text").value()] = node.attribute("id").as_int();
        for (const pugi::xml_node node : state.children("visit"))
            visits_[node.attribute("user").as_int()] = {
                due(node.attribute("next"), day), node.attribute("days").as_int(),
                due(node.attribute("aid"), *std::rbegin(aidWaits)), node.attribute("aids").as_int()};
        for (const pugi::xml_node node : state.children("taken"))
            taken_.emplace(node.attribute("user").as_int(), node.attribute("group").value());
        for (const pugi::xml_node node : state.children("status"))
            worn_[node.attribute("user").as_int()].push_back(
                {node.attribute("id").as_int(), node.attribute("chips").as_int(),
                 // In older files each day is paid at its end, the last one too.
                 node.attribute("left").as_int(node.attribute("days").as_int() + 1), due(node.attribute("next"), day)});
        goOn();
    }

private:
    struct Visit {
        std::int64_t next = 0;  // when the next daily bonus is due
        int days = 0;           // daily bonuses taken so far
        std::int64_t aid = 0;   // when help is due again
        int aids = 0;           // helps taken since the last daily bonus
    };
    /// A status that was bought. It brings chips at the beginning of each of its days.
    struct Status {
        int id = 0, chips = 0, days = 0;  // the days that are left, the current one included
        std::int64_t next = 0;            // when the current day ends
    };

    /// Shows the status that brings the most chips. A player who bought several gets the chips of all.
    void wear(Person& person) {
        constexpr int ordinary = 1;
        const auto& list = worn_[person.id];
        const auto best = std::max_element(list.begin(), list.end(),
                                           [](const Status& a, const Status& b) { return a.chips < b.chips; });
        const int id = best == list.end() ? ordinary : best->id;
        if (std::exchange(person.status, id) == id) return;
        server.push(server.sessionsOf(person.id), "/lobby/status",
                    [&](pugi::xml_node node) { put(node.append_child("status"), "id", id); });
    }

    /// Ends the days of bought statuses that are over, and pays the chips for each day that begins. Days also end while
    /// the player, or the server, is away.
    void goOn() {
        for (auto& [user, list] : worn_) {
            Person* person = people_.find(user);
            if (!person || list.empty()) continue;
            for (Status& status : list)
                for (; status.days && status.next <= server.now(); status.next += day)
                    if (--status.days) people_.pay(*person, status.chips * 100);
            if (std::erase_if(list, [](const Status& status) { return !status.days; })) wear(*person);
        }
    }

    /// Chips on a table count, since the player may take them back.
    bool isPoor(const Person& person) const { return person.balance + server.inPlay(person.id) < aidBelow; }

    std::int64_t left(std::int64_t due) const { return due > server.now() ? (due - server.now() + 999) / 1000 : 0; }

    pugi::xml_node offer(pugi::xml_node list, const char* group, int id, const std::string& product,
                         const std::string& title, std::int64_t chips) {
        pugi::xml_node node = list.append_child("item");
        put(node, "group", group, "id", id, "order", id, "icon", "", "product_id", product, "title",
            wire::escape(title), "amount", chips, "available", 1, "date_begin", 0, "date_end", 0);
        node.append_child("systems");
        return node;
    }

    void list(pugi::xml_node answer, const Person& person, bool russian) {
        const Visit& visit = visits_[person.id];
        const int today = visit.days % static_cast<int>(std::size(presents));
        auto daily = offer(answer, "free.progress", 1, "free_day", russian ? "Подарок дня" : "Daily bonus",
                           presents[today] * 100);
        put(daily, "price", 0, "currency", "", "profit", 0);
        put(daily.append_child("info"), "next_buy", left(visit.next));
        auto track = daily.append_child("progress");
        put(track, "order", 1, "total", std::size(presents), "current", today);
        auto steps = track.append_child("steps");
        for (std::size_t i = 0; i < std::size(presents); ++i)
            put(steps.append_child("step"), "id", i + 1, "label",
                presents[i] < 1000 ? std::to_string(presents[i]) : fmt::format("{:g}K", presents[i] / 1000.0));

        auto help = offer(answer, "free.timer", 2, "free_aid", russian ? "Помощь фишками" : "Helping hand", aid * 100);
        put(help, "price", 0, "currency", "", "profit", 0);
        put(help.append_child("info"), "next_buy", left(visit.aid), "min_balance", aidBelow);
        // Clients know nothing of chips on a table, and would offer help to players who only look poor. If both offers
        // are still to come, clients show the larger one, but a player without chips looks for the next one.
        if (!isPoor(person) && person.balance < aidBelow)
            answer.remove_child(help);
        else if (left(visit.next) && left(visit.aid) && isPoor(person))
            answer.remove_child(visit.next > visit.aid ? daily : help);

        if (rare_) listRare(answer, person, russian);
        int id = 10;
        for (const Sold& sold : shelf) {
            auto node = offer(answer, sold.group, ++id, sold.product, russian ? sold.russian : sold.english,
                              sold.chips + sold.profit);
            put(node, "price", sold.price, "currency", sold.days && sold.group[0] == 'e' ? "" : "EUR", "profit",
                sold.profit);
            if (sold.days) put(node, "status", sold.status, "period", sold.days, "period_points", sold.pointsPerDay);
            const auto& statuses = worn_[person.id];
            if (const auto own = std::ranges::find(statuses, sold.statusId, &Status::id); own != statuses.end())
                put(node.append_child("info"), "days_left", own->days);
            if (rare_ && sold.chips)
                put(node.append_child("info"), "progress", 1, "bonus", 1, "bonus_label",
                    russian ? "+1 шаг" : "+1 step");
            const bool byStore = store_ && sold.group[0] != 'e';
            put(node.child("systems").append_child("system"), "id", byStore ? "google_u" : "card", "bonus", "");
        }
    }

    /// The list of older clients: free chips, and those of the shelf, sold by the app store or elsewhere.
    void listOlder(pugi::xml_node answer) {
        auto help = offer(answer, "", 2, "free_aid", "Helping hand", aid * 100);
        put(help, "type", 1, "price", 0, "currency", "", "profit", 0);
        put(help.append_child("info"), "next_buy", 0, "min_balance", aidBelow);
        int id = 10;
        for (const Sold& sold : shelf) {
            if (sold.group != std::string_view("points")) continue;
            auto node = offer(answer, "", ++id, sold.product, sold.english, sold.chips + sold.profit);
            put(node, "type", store_ ? 12 : 22, "price", sold.price, "currency", "EUR", "profit", sold.profit);
            auto info = node.append_child("info");
            if (sold.profit) put(info, id % 2 ? "discount" : "bonus", sold.profit / 100);
        }
    }

    void addFreePoints(Call& call) {
        const std::string product = wire::parameter(call.http->query, "free_product_id");
        constexpr int unknown = 1, notYet = 4;
        if (product != "free_aid") return void(call.error = unknown);
        if (!give(*people_.find(call.session->user), product, false)) call.error = notYet;
    }

    /// Handles a payment by a phone or a card. Returns false if it is refused.
    bool payIn(const HttpRequest& request) {
        const auto said = [&](const char* name) { return wire::parameter(request.query, name); };
        if (said("forsearch").empty() || said("forsearch") != wire::parameter(request.body, "forsearch")) return false;
        for (const Session* session : server.sessions())
            if (session->keys.key == said("key")) return give(*people_.find(session->user), said("service"), true);
        return false;
    }

    void listRare(pugi::xml_node answer, const Person& person, bool russian) {
        for (const Present& present : rarePresents) {
            if (taken_.contains({person.id, present.group})) continue;
            auto node =
                offer(answer, present.group, 3, present.group, russian ? present.russian : present.english, rareChips);
            put(node, "price", 0, "currency", "", "profit", 0);
            put(node.append_child("info"), "url", "");
        }
        auto bonus = answer.append_child("progress");
        put(bonus, "bonus_id", 57, "total", 5, "current", 2, "lifetime_left", 3600);
        put(bonus.append_child("info"), "title", wire::escape(russian ? "Пять покупок" : "Five purchases"), "desc",
            wire::escape(russian ? "Каждая покупка приближает вас к большому бонусу."
                                 : "Every purchase brings you closer to a big bonus."));
        auto steps = bonus.append_child("steps");
        for (int i = 1; i <= 5; ++i) put(steps.append_child("step"), "id", i, "label", i * 1000);
    }

    /// Buys a product. What costs money may have to be paid on a page first. Returns false if the purchase is refused.
    bool create(Call& call, Person& person, const std::string& product) {
        const auto* sold =
            std::find_if(std::begin(shelf), std::end(shelf), [&](const Sold& sold) { return product == sold.product; });
        const bool known = sold != std::end(shelf);
        // The price must be the one that the buyer has read.
        if (known && call.data.child("user").attribute("price").as_int(sold->price) != sold->price) return false;
        if (!page_ || !known || sold->group[0] == 'e') return give(person, product, false);
        const std::string page = "/pay/" + server.drawWord(12);
        bills_[page] = {person.id, product};
        put(call.answer.append_child("url"), "link", server.address(true) + page);
        return true;
    }

    /// Gives a player what they take or have bought. Returns false if that is refused.
    bool give(Person& person, const std::string& product, bool paid) {
        Visit& visit = visits_[person.id];
        if (product == "free_day") {
            if (left(visit.next)) return false;
            const int chips = presents[visit.days % static_cast<int>(std::size(presents))];
            ++visit.days;
            visit.next = server.now() + day;
            visit.aids = 0;
            people_.pay(person, chips * 100);
            return true;
        }
        if (product == "free_aid") {
            if (left(visit.aid) || !isPoor(person)) return false;
            visit.aid = server.now() + aidWaits[std::min(visit.aids++, static_cast<int>(std::size(aidWaits)) - 1)];
            people_.pay(person, aid * 100);
            return true;
        }
        for (const Present& present : rarePresents) {
            if (product != present.group) continue;
            if (!rare_ || !taken_.emplace(person.id, product).second) return false;
            people_.pay(person, rareChips);
            return true;
        }
        for (const Sold& sold : shelf) {
            if (product != sold.product) continue;
            const bool exchange = sold.group[0] == 'e';
            if (exchange && person.balance < sold.price) return false;
            if (!exchange && store_ && !paid) return false;
            people_.pay(person, exchange ? -sold.price : sold.chips + sold.profit);
            if (sold.statusId) giveStatus(person, sold);
            return true;
        }
        return false;
    }

    /// Gives a status and pays its first day at once. A status that the player has already lasts longer instead.
    void giveStatus(Person& person, const Sold& sold) {
        goOn();  // a day may have ended within the last minute
        auto& list = worn_[person.id];
        auto status = std::ranges::find(list, sold.statusId, &Status::id);
        const bool isNew = status == list.end();
        if (isNew) {
            status = list.insert(status, {sold.statusId, sold.pointsPerDay, 0, server.now() + day});
            people_.pay(person, status->chips * 100);
        }
        status->days += sold.days;
        const std::int64_t hours = (status->next - server.now() + hour - 1) / hour;
        const bool russian = person.interface == "ru";
        const char* letter = isNew ? (russian ? "Ваш статус принёс {0} фишек. Ещё {0} — через {1} ч."
                                              : "Your status brought {0} chips. The next {0} come in {1} h.")
                                   : (russian ? "Вашему статусу осталось дней: {2}. Ещё {0} фишек — через {1} ч."
                                              : "Your status lasts {2} more days. The next {0} chips come in {1} h.");
        server.service<Contacts>().answer(People::house, person.id,
                                          fmt::format(fmt::runtime(letter), status->chips, hours, status->days), 0);
        wear(person);
    }

    /// Credits a receipt, "NUMBER:PRODUCT". A store may hand out the same one again, to anybody who asks: it is
    /// credited once.
    void receipt(Call& call, const std::string& text) {
        int& id = receipts_[text];
        if (!id) {
            const auto colon = text.find(':');
            if (colon == std::string::npos || !give(*people_.find(call.session->user), text.substr(colon + 1), true)) {
                receipts_.erase(text);
                call.error = 3;
                return;
            }
            id = static_cast<int>(receipts_.size());
        }
        put(call.answer, "transaction_id", id);
    }

    People& people_;
    std::map<std::string, int> receipts_;
    std::map<int, Visit> visits_;
    std::set<std::pair<int, std::string>> taken_;
    std::map<int, std::vector<Status>> worn_;
    std::map<std::string, std::pair<int, std::string>> bills_;  // player and product, by the page that takes the money
    bool store_ = false, page_ = false, rare_ = false;
};

const Offered<Bank> declaration;

}  // namespace
}  // namespace localserver
