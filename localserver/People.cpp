/*
 * Keeps the accounts of players, of the made-up people and of the club itself, all in people_
 * under their ids. The constructor first draws the made-up people with their past games and gifts;
 * load() then adds the saved players and puts back the gifts that made-up people had from players.
 * During a run, played() feeds finished rounds into count(), which updates a person's records and
 * recent days, and pay() changes balances and tells the clients. save() writes what load() reads,
 * and eachField() names the plain fields for both.
 */
#include "localserver/People.h"

#include <fmt/format.h>
#include <algorithm>
#include <cmath>

#include "localserver/Hosted.h"
#include "localserver/Names.h"
#include "localserver/Password.h"
#include "localserver/Picture.h"

namespace localserver {

const std::map<std::string, int>& playedGames() {
    // Built at the first call and kept, so the reference stays valid.
    static const std::map<std::string, int> games = [] {
        std::map<std::string, int> all;
        for (const auto& [handle, rules] : Hosted::games()) all[handle] = rules.game;
        return all;
    }();
    return games;
}

namespace {

static const Offered<People> declaration;

constexpr int howMany = 300;
// The made-up people have the ids 1001 to 1300. load() passes over a saved player whose id is
// among them.
constexpr int firstMadeUp = 1001;
constexpr std::int64_t houseOpened = 1790845200;  // 1 October 2026: made-up people have been here since before

struct Words {
    const char* english;
    const char* russian;
};

// The numbers of countries and languages are those of the client's texts.
const City cities[] = {
    {101, 142, 1, "Moscow", "Москва"},     {102, 142, 1, "Kazan", "Казань"},
    {103, 142, 1, "Samara", "Самара"},     {104, 142, 1, "Novosibirsk", "Новосибирск"},
    {201, 16, 1, "Minsk", "Минск"},        {301, 87, 1, "Almaty", "Алматы"},
    {401, 65, 4, "Hamburg", "Гамбург"},    {402, 65, 4, "Leipzig", "Лейпциг"},
    {501, 184, 2, "Bristol", "Бристоль"},  {502, 184, 2, "Leeds", "Лидс"},
    {601, 185, 2, "Portland", "Портленд"}, {602, 185, 2, "Denver", "Денвер"},
    {701, 61, 4, "Lyon", "Лион"},          {801, 138, 4, "Krakow", "Краков"},
    {901, 163, 4, "Seville", "Севилья"},
};

const char* const russianWomen[] = {"Алиса", "Вера", "Дарья",  "Злата", "Кира",  "Лада",
                                    "Майя",  "Нина", "Полина", "Рада",  "Софья", "Ульяна"};
const char* const russianMen[] = {"Артём", "Богдан", "Глеб",  "Демид", "Егор",  "Захар",
                                  "Клим",  "Матвей", "Назар", "Роман", "Савва", "Тимур"};
const char* const otherWomen[] = {"Ada",   "Bella", "Clara", "Daisy", "Edith", "Fiona",
                                  "Greta", "Hazel", "Ivy",   "June",  "Lena",  "Mira"};
const char* const otherMen[] = {"Adam", "Basil", "Caleb", "Dexter", "Emil", "Felix",
                                "Gus",  "Hugo",  "Ivor",  "Jonas",  "Leo",  "Milo"};
const Words nicknames[] = {
    {"Night Owl", "Ночная сова"},   {"Lucky Seven", "Счастливая семёрка"}, {"Sea Breeze", "Морской бриз"},
    {"Red Panda", "Красная панда"}, {"Quiet Rain", "Тихий дождь"},         {"Silver Fern", "Серебряный папоротник"},
    {"Big Spoon", "Большая ложка"}, {"Late Train", "Поздний поезд"},       {"Warm Mitten", "Тёплая варежка"},
    {"Ace of Tea", "Чайный туз"},   {"Blue Kettle", "Синий чайник"},       {"Paper Boat", "Бумажный кораблик"},
};
const Words hobbies[] = {
    {"Cards, of course, and long walks with the dog", "Карты, конечно, и долгие прогулки с собакой"},
    {"I repair old radios and sometimes they even play", "Чиню старые радиоприёмники, и иногда они даже играют"},
    {"Baking bread, growing tomatoes, losing at chess", "Пеку хлеб, ращу помидоры, проигрываю в шахматы"},
    {"Mountains in summer, the sofa in winter", "Летом горы, зимой диван"},
};
const Words credos[] = {
    {"Never double on a full stomach", "Никогда не удваивай на сытый желудок"},
    {"Zero comes when nobody waits for it", "Зеро приходит, когда его никто не ждёт"},
    {"Play for joy, stop for dinner", "Играй для радости, прерывайся на ужин"},
    {"A smile costs no chips", "Улыбка не стоит фишек"},
};
const Words meetings[] = {
    {"Calm players who laugh at their own mistakes", "Спокойных игроков, которые смеются над своими ошибками"},
    {"Anyone who stays for one more round", "Всех, кто остаётся ещё на один раунд"},
    {"People from my town", "Земляков"},
};
const Words titles[] = {
    {"The sun over the hills", "Солнце над холмами"},
    {"Not a cloud in the sky", "На небе ни облачка"},
    {"A walk in the hills", "Прогулка по холмам"},
    {"The view from my window", "Вид из моего окна"},
    {"On the road", "В дороге"},
};
const Words notes[] = {{"Good luck tonight!", "Удачи сегодня вечером!"},
                       {"For a lovely game", "За прекрасную игру"},
                       {"Happy birthday!", "С днём рождения!"},
                       {"Thanks for the company", "Спасибо за компанию"},
                       {"Keep smiling!", "Улыбайтесь чаще!"},
                       {"You brought me luck", "С вами мне везёт"},
                       {"To a good neighbour", "Хорошему соседу по столу"}};

const char* translated(const Words& words, bool russian) {
    return russian ? words.russian : words.english;
}

}  // namespace

void fillKeepsake(pugi::xml_node list, const char* kind, const Keepsake& item) {
    pugi::xml_node node = list.append_child(kind);
    // The last attribute has the name of the element itself, so a gift element carries its kind in
    // an attribute called gift. loadThing() relies on this to read the kind back.
    put(node, "id", item.id, "user_to", item.owner, "user_from", item.from, "action", 0, "own_from", item.since,
        "own_till", item.till, "price", item.price, "info", wire::escape(item.note), kind, item.kind);
}

void fillKeepsakes(pugi::xml_node list, const char* kind, const std::vector<Keepsake>& items) {
    for (const Keepsake& item : items) fillKeepsake(list, kind, item);
}

People::People(Server& server) : Service(server) {
    makeUp();
    commands();
    server.every(60'000, [this] { removeExpired(); });
}

void People::seen(const Session& session) {
    find(session.user)->lastSeen = server.dateTime();
}

/// Removes gifts and awards whose time is over.
void People::removeExpired() {
    // Dates are compared as text. That works because they begin with the year and have the same
    // form throughout.
    const std::string now = server.dateTime();
    for (auto& [id, person] : people_)
        for (auto* list : {&person.awards, &person.gifts})
            std::erase_if(*list, [&now](const Keepsake& item) { return item.till <= now; });
}

Person& People::add(const std::string& login) {
    Person person;
    person.login = login;
    // A chosen login may look like one made for a device. If somebody picks player17 and the next
    // id is 17, isOfDevice() would take the account for a device's own, so the id becomes 18.
    do person.id = ++lastPlayer_;
    while (isOfDevice(person));
    person.city = &cities[0];
    // Options count whole chips, balances hundredths of a chip.
    person.balance = std::int64_t{server.options().firstChips} * 100;
    person.registered = person.lastSeen = server.dateTime();
    return people_[person.id] = std::move(person);
}

void People::chooseCity(Person& person) {
    // Persons hold a pointer to their city, so a city made up on the spot has to outlive this
    // call. The map keeps one for each such country, and its elements don't move.
    static std::map<int, City> others;  // countries that have no city here
    const bool english = person.interface == "en";
    const auto found = std::ranges::find_if(cities, [&](const City& city) {
        // Without a country the interface decides: en leads to the first city whose language is 2,
        // Bristol, and anything else to Moscow. Both languages occur in the table, so the search
        // fails only for a country that isn't listed.
        return person.country ? city.country == person.country : city.language == (english ? 2 : 1);
    });
    person.city = found != std::end(cities)
                      ? found
                      : &others.try_emplace(person.country, City{0, person.country, 0, "", ""}).first->second;
}

Person* People::find(int id) {
    const auto found = people_.find(id);
    return found == people_.end() ? nullptr : &found->second;
}

Person* People::having(std::string Person::*mark, const std::string& value) {
    const auto found =
        std::find_if(people_.begin(), people_.end(), [&](const auto& entry) { return entry.second.*mark == value; });
    // An empty value finds nobody. Otherwise it would find the first account where this field
    // isn't filled in.
    return value.empty() || found == people_.end() ? nullptr : &found->second;
}

Person* People::withLogin(const std::string& login) {
    // The exact spelling goes first, so of two logins that differ only in case each still opens
    // its own account.
    if (Person* person = having(&Person::login, login)) return person;
    const std::string small = wire::lowerCase(login);
    const auto found = std::find_if(people_.begin(), people_.end(),
                                    [&](const auto& entry) { return wire::lowerCase(entry.second.login) == small; });
    return login.empty() || found == people_.end() ? nullptr : &found->second;
}

Person& People::newcomer(const std::string& kind, const std::string& device) {
    while (withLogin(kind + std::to_string(lastPlayer_ + 1))) ++lastPlayer_;  // a player chose this login
    // The loop above stops where the next number is free as a login, and add() without a login
    // takes exactly that number. So the login and the id agree, which isOfDevice() depends on.
    Person& person = add();
    person.login = person.nick = kind + std::to_string(person.id);
    person.password = server.drawWord(10);
    // A device opens one account. If another has it already, the newcomer is left without.
    if (!having(&Person::quick, device)) person.quick = device;
    return person;
}

bool People::isOfDevice(const Person& person) {
    const std::string number = std::to_string(person.id);
    // Holds for an account that still has the login from newcomer() and has no secret.
    return person.secret.empty() && (person.login == "player" + number || person.login == "guest" + number);
}

void People::closeToDevices(Person& person) {
    // Once the account has a login or secret of its own, the device marks must no longer open it.
    if (!isOfDevice(person)) person.quick = person.gcid = {};
}

void People::setPassword(Person& person, const std::string& typed) {
    person.typed = password::hide(typed);
    // isPassword() also accepts the drawn password, so it is replaced here and the one before
    // stops working.
    person.password = password::make();
}

bool People::isPassword(const Person& person, const std::string& password) {
    // The drawn password is compared first, which spares the slow scrypt hash when it fits. An
    // empty password is refused before either test.
    return !password.empty() && (password == person.password || password::matches(person.typed, password));
}

Person& People::findOrAdd(std::string Person::*mark, const std::string& value, const std::string& device) {
    // An empty value matches nobody, so it leads to a new account each time.
    if (Person* person = having(mark, value)) return *person;
    Person& person = newcomer("player", device);
    person.*mark = value;
    return person;
}

int People::portraitOf(const Person& person) const {
    // Only the years count: born in 1980 and seen in 2026 makes 46, whatever the month. Without a
    // birthday the age is given as 0.
    const auto born = wire::number(person.birthday.substr(0, 4));
    return picture::portraitOf(person.id, person.gender,
                               born ? static_cast<int>(wire::number(server.dateTime().substr(0, 4)) - born) : 0);
}

bool People::isOnline(const Person& person) const {
    // Made-up people have no session; present stands in for it.
    return person.present || server.isOnline(person.id);
}

bool People::isGuest(int id) const {
    const auto found = people_.find(id);
    return found != people_.end() && found->second.guest;
}

bool People::isBot(int id) const {
    const auto found = people_.find(id);
    return found != people_.end() && found->second.isBot;
}

// Looks through everybody's awards or gifts, whichever list is named. The pointer leads into a
// vector, so it is good only until that list gains or loses an item, as in removeExpired().
Keepsake* People::keepsake(std::vector<Keepsake> Person::*list, int id) {
    for (auto& [number, person] : people_)
        for (Keepsake& item : person.*list)
            if (item.id == id) return &item;
    return nullptr;
}

Photo* People::photo(int id) {
    for (auto& [number, person] : people_)
        for (Photo& photo : person.photos)
            if (photo.id == id) return &photo;
    return nullptr;
}

void People::pay(Person& person, std::int64_t hundredths) {
    // A negative amount takes money away. Nothing here stops the balance at 0, so callers have to
    // check that first.
    person.balance += hundredths;
    for (Session* session : server.sessionsOf(person.id)) {
        server.pushFirst(*session, "/bankerfun/balance_update", [&](pugi::xml_node command) {
            // The balance is written with the session's own key, so the message is made anew for
            // each session.
            put(command.append_child("user"), "balance", wire::balance(person.balance, session->keys.key));
        });
    }
}

bool GameDay::isLike(const GameDay& other) const {
    // Only the part before the space counts, which is the date without the time.
    const auto date = [](const GameDay& day) { return std::string_view(day.last).substr(0, day.last.find(' ')); };
    return game == other.game && table == other.table && date(*this) == date(other) &&
           std::equal(players.begin(), players.end(), other.players.begin(), other.players.end(),
                      [](const auto& a, const auto& b) { return a.first == b.first; });
}

/// Counts rounds that a person has played with the same people.
void People::count(Person& person, const GameDay& played) {
    constexpr std::size_t remembered = 200;  // entries; one hour among people who come and go makes up to thirty
    // The person must be among the players of this entry, or at() throws.
    const Tally& own = played.players.at(person.id);
    const int losses = played.rounds - own.wins - own.draws;
    GameRecord& record = person.games.try_emplace(played.game, GameRecord{1000}).first->second;
    const double before = record.rate;
    record.wins += own.wins;
    record.draws += own.draws;
    record.losses += losses;
    // A win brings 1.5 and a loss costs 0.5, but the rate stops at 0. From 1000, ten rounds with 4
    // wins and 1 draw leave 5 losses: 1000 + 6 - 2.5 = 1003.5.
    record.rate = std::max(0.0, before + own.wins * 1.5 - losses * 0.5);
    record.experience += played.rounds;
    // Bets and wins are in hundredths, the profit is in chips.
    record.profit += static_cast<double>(own.win - own.bet) / 100;
    person.rating += played.rounds + own.wins;
    // Rounds may be counted for an evening long ago, which must not set the last visit back.
    person.lastSeen = std::max(person.lastSeen, played.last);

    auto& days = person.days;
    // An entry without rounds is left as it is and nothing is added to it.
    auto day = std::find_if(days.begin(), days.end(),
                            [&played](const GameDay& one) { return one.rounds && one.isLike(played); });
    if (day == days.end()) {
        // Both rates begin at the value before this round, so the correction below adds nothing
        // for a new entry.
        days.insert(days.begin(), {played.game, played.last, before, before, {}, 0, played.table});
        // The list runs from the latest entry to the oldest, so the one dropped is the oldest.
        if (days.size() > remembered) days.pop_back();
    } else {
        // Brings the entry to the front and moves those before it back by one, without changing
        // their order.
        std::rotate(days.begin(), day, std::next(day));
    }
    // Inserting may have moved the list's elements and rotating has changed their places, so the
    // entry is looked up again at the front.
    day = days.begin();
    day->last = played.last;
    // Rounds with other people may lie between. The difference of the two rates stays what was won with these.
    day->rateBefore += before - day->rateAfter;
    // Say an entry went from 1000 to 1006 and other games then raised the rate to 1010. A win to
    // 1011.5 moves the entry's start to 1004, and the difference is 7.5: the earlier 6 plus 1.5.
    day->rateAfter = record.rate;
    day->rounds += played.rounds;
    // The entry keeps sums for all who played, not just for its owner.
    for (const auto& [player, tally] : played.players) {
        Tally& sum = day->players[player];
        sum.bet += tally.bet;
        sum.win += tally.win;
        sum.wins += tally.wins;
        sum.draws += tally.draws;
    }
}

void People::played(const std::string& handle, const std::map<int, Outcome>& round, int table) {
    // One round is one entry that count() merges into the day. A handle that isn't among the games
    // makes at() throw.
    GameDay now{playedGames().at(handle), server.dateTime(), 0, 0, {}, 1, table};
    for (const auto& [id, outcome] : round)
        if (outcome.bet || outcome.win || outcome.isFree) now.players[id].add(outcome);  // the others only sat there
    for (const auto& [id, own] : now.players) {
        Person* person = find(id);
        if (!person) continue;
        count(*person, now);
        // Runs after count(), so the clients get the new rate.
        for (Session* session : server.sessionsOf(id))
            tellRecord(*session, std::to_string(now.game), std::to_string(own.result()),
                       fmt::format("{}", person->games[now.game].rate));
    }
    // Other services get the whole round, with those who only sat at the table.
    server.notifyServices(&Service::scored, handle, round);
}

void People::tellRecord(Session& session, const std::string& game, const std::string& result, const std::string& rate) {
    server.push(session, "/gamer/stat_rating_update", [&](pugi::xml_node node) {
        put(node.append_child("user"), "game_id", game, "result", result, "rating_user", rate);
    });
}

/// Draws what made-up people have played, alone or together. `evenings` says who came when, in seconds since 1970.
void People::makePast(const std::multimap<std::int64_t, int>& evenings) {
    // Slot machines outnumber the games with company, but people play both about equally often.
    std::vector<const GameRules*> games;
    // A game with company goes in four times and a slot machine once, which makes up for their
    // numbers in the draw.
    for (const auto& [handle, rules] : Hosted::games()) games.insert(games.end(), rules.seats > 1 ? 4 : 1, &rules);
    // The evenings come sorted by time, the oldest first. count() puts what it gets at the front,
    // so this order leaves the latest day on top.
    for (const auto& [time, host] : evenings) {
        const GameRules& rules = *server.drawOf(games);
        const std::int64_t lines = rules.seats > 1 ? 1 : 20;  // on which people bet at a slot machine
        const std::int64_t bet = lines * server.drawOf(rules.bets);
        GameDay day;
        day.game = rules.game;
        day.last = dateTime(time);
        // The exponent runs from 0.5 to 2.5, which gives 3 to 316 rounds, with short evenings more
        // common than long ones.
        day.rounds = static_cast<int>(std::pow(10, server.draw(5, 25) / 10.0));
        int id = host;
        for (int seats = server.draw(1, rules.seats); seats > 0; --seats) {
            // The first seat goes to the host. exchange() hands out the current id and draws the
            // next guest in the same step.
            const Person& person = people_[std::exchange(id, firstMadeUp + server.draw(0, howMany - 1))];
            // People take part only between their registration and their last visit. This also
            // keeps count() from moving the last visit.
            if (day.last <= person.registered || day.last >= person.lastSeen) continue;
            Tally& tally = day.players[person.id];
            // The values are set, not added, so somebody drawn for two seats counts once.
            tally.wins = day.rounds * server.draw(40, 60) / 100;
            tally.bet = bet * day.rounds;
            // A won round returns twice the bet, the stake included.
            tally.win = bet * tally.wins * 2;
        }
        // Runs after all seats are filled, because each person's entry must name the whole
        // company.
        for (const auto& [player, tally] : day.players) count(people_[player], day);
    }
}

void People::makeUp() {
    constexpr int fullDay = 24 * 60 * 60;
    const std::int64_t now = server.dateOf(server.now()) / 1000;
    // Gathered for everybody first: makePast() draws company from all the made-up people, so they
    // must all exist with their dates.
    std::multimap<std::int64_t, int> past;  // who came when
    for (int i = 0; i < howMany; ++i) {
        Person& person = people_[firstMadeUp + i];
        person.id = firstMadeUp + i;
        person.isBot = true;
        person.city = &server.drawOf(cities);
        person.country = person.city->country;
        person.language = person.city->language;
        const bool russian = person.language == 1;
        person.gender = server.draw(1, 2);
        const bool woman = person.gender == 2;
        const std::string given =
            russian ? server.drawOf(woman ? russianWomen : russianMen) : server.drawOf(woman ? otherWomen : otherMen);
        switch (server.draw(0, 3)) {
            case 0: person.nick = translated(server.drawOf(nicknames), russian); break;
            case 1: person.nick = given + " " + std::to_string(server.draw(50, 99)); break;
            case 2:
                person.nick = given + (russian ? ", " + std::string(person.city->russian)
                                               : " of " + std::string(person.city->english));
                break;
            default: person.nick = given;
        }
        person.login = "house" + std::to_string(person.id);
        person.password = server.drawWord(16);
        person.birthday =
            fmt::format("{}-{:02}-{:02}", server.draw(1955, 2004), server.draw(1, 12), server.draw(1, 28));
        // A name that is taken gets the year of birth, or the next year that nobody has.
        const std::string called = person.nick;
        // The person is in people_ already, so a free name finds this very person and ends the
        // loop. If Ada is taken, an Ada born in 1998 tries Ada 98, then Ada 99 and Ada 00.
        for (auto year = wire::number(person.birthday.substr(2, 2)); having(&Person::nick, person.nick) != &person;
             ++year)
            person.nick = fmt::format("{} {:02}", called, static_cast<int>(year) % 100);
        static constexpr const char* colors[] = {"FFFFFF", "FFFFFF", "FFE08A", "A8E6CF", "9AD1FF", "FFB3C7"};
        person.color = server.drawOf(colors);
        // One in ten has no avatar, the others one of 24.
        person.avatar = server.draw(0, 9) ? server.draw(1, 24) : 0;
        // Numbers that stand here several times are drawn more often: status 1 has seven of the
        // twelve places.
        static constexpr int statuses[] = {1, 1, 1, 1, 1, 1, 1, 2, 3, 5, 9, 10};
        person.status = server.drawOf(statuses);
        static constexpr int projects[] = {43, 44, 45, 50};
        person.project = server.drawOf(projects);
        const int evenings = static_cast<int>(std::pow(10, server.draw(10, 60) / 40.0 - 0.2));  // 1 to 19
        // The number keeps two rich people from owning the same.
        person.balance = static_cast<std::int64_t>(std::pow(10, (server.draw(40, 85) + person.id % 100 / 100.0) / 10));
        const int age = server.draw(30, 3000);
        // Counted back from the opening day, or from now if the clock stands before it, so nobody
        // has registered in the future.
        const std::int64_t registered = std::min(houseOpened, now) - std::int64_t{age} * fullDay;
        // Never longer than the account's age, so the last visit can't lie before the
        // registration.
        int away = server.draw(1, std::min(age, 40));
        person.present = server.draw(0, 2) > 0;
        // Who is present was last seen right now, so the days of absence drawn above are dropped.
        if (person.present) away = 0;
        person.registered = dateTime(registered);
        // Adds part of a day, so absent people weren't all last seen at the same hour. The sum
        // stays before now, as away is at least one full day here.
        const std::int64_t lastSeen = now - away * fullDay + (away ? server.draw(0, fullDay - 1) : 0);
        person.lastSeen = dateTime(lastSeen);
        // Evenings reach back 60 days at most, and not beyond the registration.
        const auto longestAgo = static_cast<int>(std::min<std::int64_t>(60 * fullDay, lastSeen - registered));
        for (int evening = 0; evening < evenings; ++evening)
            past.emplace(lastSeen - server.draw(0, longestAgo), person.id);
        person.name = given;
        person.address = russian ? person.city->russian : person.city->english;
        person.hobby = translated(server.drawOf(hobbies), russian);
        person.credo = translated(server.drawOf(credos), russian);
        person.meet = translated(server.drawOf(meetings), russian);
    }
    // The order counts: giveThings() dates awards by the evenings that makePast() enters. The club
    // joins people_ after both, so it gets no games, medals or gifts.
    makePast(past);
    for (auto& [id, person] : people_) giveThings(person);
    Person& self = people_[house];
    self.id = house;
    self.nick = "The club";
    self.avatar = 0;
    // Static because the person keeps only a pointer to it.
    static constexpr City everywhere{0, 0, 0, "Everywhere", "Повсюду"};
    self.city = &everywhere;
    self.registered = dateTime(houseOpened);
    self.lastSeen = server.dateTime();
    self.present = true;
}

/// Whether a medal of this kind can be won in this game. Kinds that aren't named here are for every game.
static bool isFor(int kind, int game) {
    // Handles are compared by their beginning, so one word covers all games whose handles start
    // with it. The empty word fits every handle.
    const char* const only = kind <= 2 || kind == 20   ? "blackjack"
                             : kind >= 6 && kind <= 8  ? "roulette"
                             : kind >= 9 && kind <= 12 ? "slots"
                                                       : "";
    return std::ranges::any_of(playedGames(),
                               [&](const auto& one) { return one.second == game && one.first.starts_with(only); });
}

void People::giveThings(Person& person) {
    const bool russian = person.language == 1;
    const auto keepsake = [&](bool won) {
        Keepsake item;
        item.id = nextItem();
        item.kind = server.draw(1, 24);
        item.owner = person.id;
        item.from = firstMadeUp + server.draw(0, howMany - 1);
        // The person needs at least one day to draw from. Both loops below make no keepsakes for
        // somebody without days.
        const GameDay& evening = server.drawOf(person.days);
        item.game = evening.game;
        item.price = server.draw(1, 50) * 10000;
        const std::string day = server.dateTime(server.draw(1, 300));
        // A medal dates from the evening it was won. A gift gets a random day, but none before the
        // registration.
        item.since = won ? evening.last : std::max(day, person.registered);
        // dateTime() counts days back, so a negative number gives a date ahead, here 20 to 300
        // days from now.
        item.till = server.dateTime(-server.draw(20, 300));
        item.note = translated(server.drawOf(notes), russian);
        return item;
    };
    constexpr int forAYear = 15;  // a medal
    // Raises the year by one and keeps the rest: 2019-03-05 becomes 2020-03-05, with the same time
    // behind it.
    const std::string anniversary =
        std::to_string(wire::number(person.registered.substr(0, 4)) + 1) + person.registered.substr(4);
    for (int i = person.days.empty() ? 0 : server.draw(1, 6); i > 0; --i) {
        Keepsake award = keepsake(true);
        // A medal for another game becomes one of the kinds 13 to 19, which fit every game. Kind 9
        // turns into 13 + 2 = 15, the medal for a year, so the test for the anniversary has to
        // come after this line.
        if (!isFor(award.kind, award.game)) award.kind = 13 + award.kind % 7;
        const bool isEarly = award.kind == forAYear && award.since < anniversary;
        // Such a draw is dropped without another try, so there may be fewer medals than drawn, and
        // no kind twice.
        if (isEarly || std::ranges::count(person.awards, award.kind, &Keepsake::kind)) continue;
        award.from = house;
        award.till = server.dateTime(-centuryOfDays);
        award.note = {};  // clients say what it is for
        person.awards.push_back(std::move(award));
    }
    for (int i = person.days.empty() ? 0 : server.draw(1, 8); i > 0; --i) person.gifts.push_back(keepsake(false));
    for (int i = server.draw(1, 4); i > 0; --i) {
        const int id = nextItem();
        // For person 1001 and photo 57 the file is 001001_57.png.
        person.photos.push_back(
            {id, person.id, translated(server.drawOf(titles), russian), fmt::format("{:06}_{}.png", person.id, id)});
    }
}

void People::commands() {
    server.onCommand("block", "blocks the account: it cannot log on until \"unblock\"",
                     [this](Session& session, const Command&) {
                         find(session.user)->blocked = true;
                         server.push(session, "/lobby/user_block");
                     });
    server.onCommand("unblock", "every blocked account may log on again", [this](const Command&) {
        // Reaches all accounts, since a blocked player can't log on to give the command.
        for (auto& [id, person] : people_) person.blocked = false;
    });
    server.onCommand("nick", "ID NAME: what somebody is called from now on", [this](const Command& command) {
        if (auto* person = find(static_cast<int>(command.number(0))))
            person->nick = command.text.substr(command.text.find(' ') + 1);
    });
    server.onCommand("balance", "HUNDREDTHS: the player's money", [this](Session& session, const Command& command) {
        Person& person = *find(session.user);
        // Pays the difference instead of setting the balance, so that the clients hear of it
        // through pay().
        pay(person, command.number(0) - person.balance);
    });
    server.onCommand("status", "ID: the player's status (1 ordinary, 3 vip, 5 club, 9 gold, 10 platinum)",
                     [this](Session& session, const Command& command) {
                         find(session.user)->status = static_cast<int>(command.number(0));
                         server.push(session, "/lobby/status", [&](pugi::xml_node node) {
                             put(node.append_child("status"), "id", command.word(0));
                         });
                     });
    server.onCommand("rating", "GAME RESULT RATE: a game changed the player's record (1 win, 2 draw, 3 loss)",
                     [this](Session& session, const Command& command) {
                         // Only tells the client; the stored record doesn't change. Words that are
                         // left out get these values.
                         tellRecord(session, command.word(0, "54"), command.word(1, "1"), command.word(2, "1500"));
                     });
}

// The facts about a player that are kept between two runs.
template <class SomePerson, class Field>
void eachField(SomePerson& person, Field field) {
    // save() and load() both run through this list, so a field added here is kept without further
    // code. The names are the attributes in the file: a changed name loses what was saved under
    // the old one.
    field("login", person.login);
    field("password", person.password);
    field("typed", person.typed);
    field("nick", person.nick);
    field("birthday", person.birthday);
    field("color", person.color);
    field("gender", person.gender);
    field("language", person.language);
    field("country", person.country);
    field("avatar", person.avatar);
    field("status", person.status);
    field("project", person.project);
    field("rating", person.rating);
    field("registered", person.registered);
    field("seen", person.lastSeen);
    field("blocked", person.blocked);
    field("quick", person.quick);
    field("gcid", person.gcid);
    field("secret", person.secret);
    field("interface", person.interface);
}

static void saveThings(const People& people, pugi::xml_node node, const char* kind,
                       const std::vector<Keepsake>& items) {
    // Works on a copy, so the giver is cleared in the file only and not in the running game.
    for (Keepsake item : items) {
        if (people.isGuest(item.from)) item.from = 0;  // a giver who is forgotten would have no name
        fillKeepsake(node, kind, item);
        // Written only if set; loadThing() reads a missing attribute as 0 or false.
        if (item.game) put(node.last_child(), "game", item.game);
        if (item.unseen) put(node.last_child(), "unseen", 1);
    }
}

void People::save(pugi::xml_node state) const {
    // No number is given twice, not even that of a guest or of a photo that is gone.
    put(state.append_child("numbers"), "player", lastPlayer_, "item", lastItem_);
    for (const auto& [id, person] : people_) {
        if (person.guest) continue;
        if (person.isBot || id == house) {  // they begin anew with each run, but keep what players gave them
            std::vector<Keepsake> given(person.gifts.rbegin(), person.gifts.rend());  // load() puts each in front
            // Gifts from made-up people are drawn anew by makeUp(), so saving them would add more
            // with each run.
            std::erase_if(given, [this](const Keepsake& gift) { return isBot(gift.from); });
            saveThings(*this, state, "present", given);
            continue;
        }
        pugi::xml_node node = state.append_child("player");
        // Money that lies on a table counts as the player's, or it would be lost if the server
        // stopped in the middle of a round.
        put(node, "id", id, "balance", person.balance + server.atStake(id));
        saveThings(*this, node, "award", person.awards);
        saveThings(*this, node, "gift", person.gifts);
        for (const int kind : person.thrownAway) put(node.append_child("thrown"), "award", kind);
        for (const Photo& photo : person.photos)
            put(node.append_child("photo"), "title", wire::escape(photo.title), "file", photo.file);
        for (const auto& [game, record] : person.games) {
            pugi::xml_node kept = node.append_child("record");
            put(kept, "game", game);
            GameRecord::each(record,
                             [&](const char*, const char* name, const auto& number) { put(kept, name, number); });
        }
        for (const GameDay& day : person.days) {
            pugi::xml_node played = node.append_child("day");
            put(played, "game", day.game, "since", day.last, "before", day.rateBefore, "after", day.rateAfter, "rounds",
                day.rounds);
            // Guests aren't saved, so an entry for them would point to nobody after the next
            // start.
            for (const auto& [player, tally] : day.players)
                if (!isGuest(player))
                    put(played.append_child("player"), "id", player, "bet", tally.bet, "win", tally.win, "wins",
                        tally.wins, "draws", tally.draws);
        }
        eachField(person, [&node](const char* name, const auto& value) {
            if constexpr (std::is_convertible_v<decltype(value), std::string>)
                node.append_attribute(name) = wire::escape(value).c_str();
            else
                node.append_attribute(name) = fmt::format("{}", value).c_str();
        });
    }
}

void People::load(pugi::xml_node state) {
    lastPlayer_ = state.child("numbers").attribute("player").as_int(lastPlayer_);
    // makeUp() has given out numbers in this run already, so the higher count wins. This must come
    // before loadThings(), which draws new ids from it.
    lastItem_ = std::max(lastItem_, state.child("numbers").attribute("item").as_int());
    for (const pugi::xml_node node : state.children("player")) {
        const int id = node.attribute("id").as_int();
        if (people_.contains(id)) continue;  // one of the made-up people
        Person& person = people_[id];
        // loadThings() and loadRecords() below use the id for the owner of things and for the
        // player's own tally.
        person.id = id;
        person.balance = node.attribute("balance").as_llong();
        loadThings(node, person);
        loadRecords(node, person);
        eachField(person, [&node](const char* name, auto& value) {
            using Value = std::remove_reference_t<decltype(value)>;
            // An attribute that an older file lacks reads as empty, 0 or false, and this replaces
            // the default of the field.
            const pugi::xml_attribute kept = node.attribute(name);
            if constexpr (std::is_same_v<Value, std::string>)
                value = wire::unescape(kept.value());
            else if constexpr (std::is_same_v<Value, bool>)
                value = kept.as_bool();
            else if constexpr (std::is_same_v<Value, double>)
                value = kept.as_double();
            else
                value = static_cast<Value>(kept.as_llong());
        });
        // In older files names may have line breaks, or be the club's.
        person.nick = names::inOneLine(person.nick);
        // Tested after the name is put in one line, since the shortened form is what others see.
        if (names::isClubs(person.nick)) person.nick = fmt::format("player{}", id);
        // Needs the country and the interface, so it follows eachField().
        chooseCity(person);
        if (person.lastSeen.empty()) person.lastSeen = person.registered;
        closeToDevices(person);  // in older files all accounts have devices
    }
    for (const pugi::xml_node node : state.children("present"))
        if (Person* owner = find(node.attribute("user_to").as_int()))
            owner->gifts.insert(owner->gifts.begin(), loadThing(node, *owner));
    // Things may have run out while the server was down.
    removeExpired();
}

void People::loadRecords(pugi::xml_node player, Person& person) {
    for (const pugi::xml_node node : player.children("record"))
        GameRecord::each(
            person.games[node.attribute("game").as_int()], [&](const char*, const char* name, auto& number) {
                // Each number is read as a double and then brought to the type that its field has.
                number = static_cast<std::remove_reference_t<decltype(number)>>(node.attribute(name).as_double());
            });
    for (const pugi::xml_node node : player.children("day")) {
        // Appends, as the file already has the latest day first.
        GameDay& day = person.days.emplace_back(GameDay{node.attribute("game").as_int(),
                                                        node.attribute("since").value(),
                                                        node.attribute("before").as_double(),
                                                        node.attribute("after").as_double(),
                                                        {},
                                                        node.attribute("rounds").as_int()});
        for (const pugi::xml_node other : node.children("player"))
            day.players[other.attribute("id").as_int()] = {
                {other.attribute("bet").as_llong(), other.attribute("win").as_llong()},
                other.attribute("wins").as_int(),
                other.attribute("draws").as_int()};
        if (const pugi::xml_attribute won = node.attribute("won")) {  // older files count for their player only
            // A value of 12.5 gives 12 wins. If won() comes to less than 12.5 for these, the
            // remainder is kept as one draw.
            Tally& own = day.players[person.id];
            own.wins = static_cast<int>(won.as_double());
            own.draws = own.won() < won.as_double();
        }
    }
}

// Gives the thing a new id: the made-up people's things may have taken the old one.
Keepsake People::loadThing(pugi::xml_node node, const Person& owner) {
    const auto number = [&node](const char* name) { return node.attribute(name).as_int(); };
    return {nextItem(),
            number(node.name()),
            owner.id,
            number("user_from"),
            number("game"),
            number("price"),
            node.attribute("own_from").value(),
            node.attribute("own_till").value(),
            wire::unescape(node.attribute("info").value()),
            node.attribute("unseen").as_bool()};
}

void People::loadThings(pugi::xml_node player, Person& person) {
    for (const pugi::xml_node node : player.children("award")) {
        person.awards.push_back(loadThing(node, person));
        person.awards.back().till = server.dateTime(-centuryOfDays);  // in older files they end
    }
    for (const pugi::xml_node node : player.children("gift")) person.gifts.push_back(loadThing(node, person));
    for (const pugi::xml_node node : player.children("thrown"))
        person.thrownAway.insert(node.attribute("award").as_int());
    // A photo gets a new id but keeps its file name, so the number in the name may differ from the
    // id.
    for (const pugi::xml_node node : player.children("photo"))
        person.photos.push_back(
            {nextItem(), person.id, wire::unescape(node.attribute("title").value()), node.attribute("file").value()});
}

}  // namespace localserver
