#include "localserver/BotChat.h"

#include <algorithm>

#include "localserver/Contacts.h"

namespace localserver {

namespace {

const Offered<BotChat> declaration;

constexpr std::int64_t waiting = 10 * 60'000;  // for a player, at a table
constexpr std::int64_t evening = 12 * 60 * 60'000;
constexpr std::int64_t solitude = 30 * 60'000;  // after bad news
constexpr int redRose = 1;

Saying titleOf(const std::string& handle) {
    if (handle.starts_with("blackjack")) return {"blackjack", "блэкджека"};
    if (handle.starts_with("roulette")) return {"roulette", "рулетки"};
    return {"gaming", "для игры"};
}

// Invitations to one player.
constexpr Saying invitationSayings[] = {
    {"I'm at a {} table right now, and there's a free seat next to me.",
     "Я сейчас за столом {}, и рядом со мной есть свободное место."},
    {"There's a free seat at my {} table, if you feel like company.",
     "За моим столом {} есть свободное место, если хочется компании."},
    {"Come and sit with me for a while: I'm at a {} table, and there's room.",
     "Посидите со мной немного: я за столом {}, и место есть."},
    {"I'm keeping a seat free for you at my {} table.", "Держу для вас место за своим столом {}."},
    {"You'll find me at a {} table. There's a seat for you, too.",
     "Меня можно найти за столом {}. Для вас там тоже есть место."},
    {"If you'd like some company, I'm at a {} table with room for you.",
     "Если хочется компании: я за столом {}, и место для вас найдётся."},
    {"I'll be at my {} table for a while, and there's room. You're welcome to join me.",
     "Я ещё побуду за столом {}, и место есть. Присоединяйтесь, если захочется."},
    {"My {} table has a free seat. It would be nice to see you there.",
     "За моим столом {} есть место. Приятно будет вас там увидеть."},
    {"There's room for you at my {} table. Do come over if you like.",
     "За моим столом {} хватит места и для вас. Заглядывайте."},
    {"It would be nice to sit together. I'm at a {} table with a free seat.",
     "Хорошо бы посидеть рядом с вами. Я за столом {}, и есть свободное место."},
    {"I'm at a {} table with a free seat, and I'd enjoy your company.",
     "Сижу за столом {}, и ваша компания будет мне приятна. Место есть."},
    {"There's a free seat at my {} table, and it's yours if you like.",
     "За моим столом {} свободно место. Пусть оно будет вашим."},
    {"We could sit together for a bit: there's a free seat at my {} table.",
     "Можно посидеть вместе: за моим столом {} есть свободное место."},
    {"I'm at a {} table right now, and the next seat isn't taken. Join me?",
     "Я сейчас за столом {}, и место рядом не занято. Составите компанию?"},
    {"The seat next to mine at a {} table is free. Join me if you like.",
     "Место рядом со мной за столом {} свободно. Садитесь, если хочется."},
    {"There's a place for you here at my {} table.", "Здесь, за моим столом {}, для вас есть место."},
};
// Invitations that everybody in the lobby's chat reads. One may follow a sad message, so they must suit that too.
constexpr Saying callSayings[] = {
    {"There's a free seat at my {} table, if anybody feels like it.",
     "За моим столом {} есть свободное место, если кому-то захочется."},
    {"I'm at a {} table, and the seat next to me is free.", "Я за столом {}, и место рядом со мной свободно."},
    {"Nobody has to sit alone: there's room at my {} table.",
     "Сидеть одному не обязательно: за моим столом {} есть место."},
    {"My {} table has a free seat. Everybody is welcome.", "За моим столом {} есть место. Рады всем."},
    {"I'm keeping a seat free at my {} table.", "Держу свободное место за своим столом {}."},
    {"If you're looking for company: there's room at my {} table.",
     "Если кто-то ищет компанию: за моим столом {} есть место."},
    {"Who'd like to sit with me? I'm at a {} table.", "Кто посидит со мной? Я за столом {}."},
    {"It's better together: my {} table has a free seat.", "Вместе лучше: за моим столом {} есть место."},
    {"I'll be at a {} table for a while, and there's room.", "Я ещё побуду за столом {}, и место там есть."},
    {"You're welcome to sit with me: there's a free seat at my {} table.",
     "Можно посидеть со мной: за столом {} есть свободное место."},
    {"There's a place for one more at my {} table.", "За моим столом {} есть место ещё для одного."},
    {"I'd love some company: I'm at a {} table with a free seat.",
     "Хочется компании: я за столом {}, и есть свободное место."},
};
// For a player who sits at the same table already.
constexpr Saying companionSayings[] = {
    {"It's good to sit here with you.", "Хорошо сидеть здесь с вами."},
    {"It's good to have you here.", "Хорошо, что вы рядом."},
    {"I'm right here next to you.", "Я тут, рядом с вами."},
    {"I'll stay at this table with you for a while.", "Я ещё побуду с вами за этим столом."},
    {"I'm not leaving yet: let's sit here together.", "Я пока не ухожу, посидим вместе."},
    {"You have company here: I'm staying for now.", "Здесь вы в компании: я пока остаюсь."},
    {"I'm here at the table, too.", "Я тоже здесь, за столом."},
    {"I like sitting at the same table as you.", "Мне нравится сидеть с вами за одним столом."},
    {"Let's keep each other company for a bit.", "Побудем немного вместе."},
    {"I'll keep you company for a while.", "Я ещё посижу рядом с вами."},
};
constexpr Saying thanksSayings[] = {
    {"Thank you for the gift!", "Спасибо за подарок!"},
    {"What a lovely gift, thank you!", "Какой чудесный подарок, спасибо!"},
    {"Thank you, that's very kind of you!", "Спасибо, вы очень добры!"},
    {"A gift for me? Thank you so much!", "Подарок мне? Большое спасибо!"},
    {"How thoughtful of you, thank you!", "Как мило с вашей стороны, спасибо!"},
    {"Thanks a lot, I really like your gift!", "Огромное спасибо, ваш подарок мне очень нравится!"},
    {"Thanks for the lovely surprise!", "Спасибо за приятный сюрприз!"},
    {"Your gift made me smile. Thank you!", "Смотрю на ваш подарок и улыбаюсь. Спасибо!"},
    {"Thank you! Your gift makes me happy.", "Спасибо! Ваш подарок меня очень радует."},
    {"Thank you, it means a lot!", "Спасибо от всего сердца!"},
    {"That's so nice of you. Thank you!", "Это так приятно. Спасибо вам!"},
    {"Your gift is beautiful, thank you!", "Ваш подарок прекрасен, спасибо!"},
};
// For a player who has just won much at the same table.
constexpr Saying praiseSayings[] = {
    {"Congratulations!", "Поздравляю!"},
    {"What a win!", "Вот это выигрыш!"},
    {"Wow, that was a big one!", "Ого, вот это да!"},
    {"Nice win!", "Отличный выигрыш!"},
    {"That was lovely to watch!", "Приятно было посмотреть!"},
    {"Now that's what I call luck!", "Вот это я понимаю, удача!"},
    {"I'm happy for you!", "Радуюсь вместе с вами!"},
    {"Bravo!", "Браво!"},
    {"You made that look easy!", "Как легко у вас это вышло!"},
    {"That deserves a toast!", "За такое стоит поднять бокал!"},
};

}  // namespace

const std::span<const Saying> BotChat::invitations = invitationSayings, BotChat::calls = callSayings,
                              BotChat::companions = companionSayings, BotChat::thanks = thanksSayings,
                              BotChat::praises = praiseSayings;

BotChat::BotChat(Server& server)
    : Service(server),
      people_(server.service<People>()),
      lobby_(server.service<Lobby>()),
      dice_(server.options().gameSeed.value_or(server.options().seed)) {
    if (server.options().greets) server.every(1000, [this] { keepPromises(); });
}

/// Whether `to` answers the player: only made-up people who are here do, and none where the server doesn't greet.
bool BotChat::hears(int player, int to) {
    const Person* person = people_.find(to);
    return server.options().greets && person && person->isBot && person->present && !people_.isBot(player);
}

const Topic& BotChat::read(int player, const std::string& text) {
    const Topic& topic = topicOf(text);
    if (topic.then == Topic::Then::quiet) alone_[player] = server.now() + solitude;
    const auto isLatin = [](unsigned char c) { return std::isalpha(c); };
    if (text.find_first_of("\xD0\xD1") != text.npos)  // the first bytes of Cyrillic letters
        russian_.insert(player);
    else if (std::ranges::any_of(text, isLatin))
        russian_.erase(player);
    return topic;
}

std::string BotChat::answer(int speaker, int player, const Topic& topic) {
    if (topic.answers.empty()) return {};
    std::string text = topic.then == Topic::Then::company ? invite({speaker, player}, invitations) : "";
    const Person& reader = *people_.find(player);
    if (topic.matters && fresh(reader, topic.answers).empty())
        for (const Saying& one : topic.answers) said_[player].erase(one.english);
    for (const auto sayings : {topic.answers, neutral()})
        if (text.empty()) text = pickSaying(reader, sayings);
    return text;
}

/// All letters that come before the answer get one answer together, to the most important topic.
void BotChat::wrote(int player, int to, const std::string& letter) {
    if (!hears(player, to)) return;
    const Pair pair{to, player};
    const Topic* topic = &read(player, letter);
    Answer& next = answers_[pair];
    server.cancel(next.timer);
    next = {next.topic ? std::min(next.topic, topic) : topic,
            server.after(draw(3000, 9000), [this, pair] { answerLetter(pair); })};
}

void BotChat::answerLetter(Pair pair) {
    const Topic& topic = *answers_.extract(pair).mapped().topic;
    send(pair, answer(pair.first, pair.second, topic));
    if (topic.then != Topic::Then::invitation) return;
    server.after(draw(4000, 8000), [this, pair] {
        const bool isHeard = server.service<Contacts>().hears(pair.second, pair.first);
        if (isHeard && !answers_.contains(pair)) send(pair, offer(pair, invitations));
    });
}

void BotChat::send(Pair pair, const std::string& text) {
    if (text.empty()) return;
    const auto promise = promises_.find(pair);
    const bool invites = promise != promises_.end() && promise->second.text == text;
    server.service<Contacts>().answer(pair.first, pair.second, text, invites ? promise->second.till : 0);
}

void BotChat::gave(int player, int to) {
    if (!hears(player, to)) return;
    server.after(draw(5000, 10'000), [this, player, to] {
        Person& giver = *people_.find(player);
        Contacts& contacts = server.service<Contacts>();
        if (const std::string text = pickSaying(giver, thanks); !text.empty()) contacts.answer(to, player, text);
        if (draw(0, 3)) return;
        giver.gifts.insert(giver.gifts.begin(),
                           {people_.nextItem(), redRose, player, to, 0, 0, server.dateTime(), server.dateTime(-7), ""});
        contacts.gave("gift", giver.gifts.front());
    });
}

/// An invitation that the player hasn't asked for. Empty if this speaker has invited them this evening already, or if
/// they are at a table or want to be left alone.
std::string BotChat::offer(Pair pair, std::span<const Saying> sayings) {
    const auto last = invited_.find(pair);
    const bool isKnown = last != invited_.end() && server.now() - last->second < evening;
    const bool isBusy = alone_[pair.second] > server.now() || !people_.find(pair.second)->table.empty();
    return isKnown || isBusy ? "" : invite(pair, sayings);
}

std::string BotChat::invite(Pair pair, std::span<const Saying> sayings) {
    Person &speaker = *people_.find(pair.first), &guest = *people_.find(pair.second);
    if (fresh(guest, sayings).empty()) return {};  // nobody waits for a player who isn't told of it
    Promise& promise = promises_[pair];
    promise.till = server.now() + waiting;
    const Table* table = lobby_.receive(speaker, guest);
    const Table* place = lobby_.table(static_cast<int>(wire::number(speaker.table)));
    const bool isBeside = place && std::count(place->places.begin(), place->places.end(), guest.id);
    if (!isBeside && !table) return {};
    invited_[pair] = server.now();
    if (!isBeside) promise.handle = table->room->handle;
    return promise.text = isBeside ? pickSaying(guest, companions) : pickSaying(guest, sayings, promise.handle);
}

int BotChat::hostOf(const Table& table, int player) {
    for (auto& [pair, promise] : promises_) {
        const Person* host = people_.find(pair.first);
        if (pair.second == player && host && host->table == std::to_string(table.id) &&
            !std::exchange(promise.met, true))
            return host->id;
    }
    return 0;
}

/// The sayings that the player hasn't read this evening.
std::vector<Saying> BotChat::fresh(const Person& player, std::span<const Saying> sayings) {
    auto& said = said_[player.id];
    std::erase_if(said, [this](const auto& one) { return one.second + evening < server.now(); });
    std::vector<Saying> left;
    for (const Saying& one : sayings)
        if (!said.count(one.english)) left.push_back(one);
    return left;
}

std::string BotChat::pickSaying(const Person& player, std::span<const Saying> sayings, const std::string& handle) {
    const std::vector<Saying> left = fresh(player, sayings);
    if (left.empty()) return {};
    const Saying one = left[static_cast<std::size_t>(draw(0, static_cast<int>(left.size()) - 1))];
    said_[player.id][one.english] = server.now();
    const bool russian = player.interface == "ru" || russian_.contains(player.id);
    const Saying game = titleOf(handle);
    return fmt::format(fmt::runtime(russian ? one.russian : one.english), russian ? game.russian : game.english);
}

/// Hosts keep waiting while their promise lasts: their table may have been closed since, or filled by other players.
void BotChat::keepPromises() {
    std::erase_if(promises_, [this](const auto& entry) {
        const auto& [pair, promise] = entry;
        Person *host = people_.find(pair.first), *player = people_.find(pair.second);
        const bool holds = host && player && server.now() < promise.till;
        if (holds && !promise.handle.empty()) lobby_.receive(*host, *player, promise.handle);
        if (!holds && host && player) lobby_.release(*host, *player);
        return !holds;
    });
}

void BotChat::save(pugi::xml_node state) const {
    for (const auto& [pair, promise] : promises_)
        put(state.append_child("promise"), "by", pair.first, "to", pair.second, "till", server.dateOf(promise.till),
            "game", promise.handle);
    for (const auto& [pair, moment] : invited_)
        if (server.now() - moment < evening)
            put(state.append_child("invitation"), "by", pair.first, "to", pair.second, "since", server.dateOf(moment));
    for (const auto& [player, said] : said_)
        for (const auto& [text, moment] : said)
            if (!people_.find(player)->guest)
                put(state.append_child("said"), "to", player, "text", text, "since", server.dateOf(moment));
}

void BotChat::load(pugi::xml_node state) {
    if (!server.options().greets) return;
    // The clock may have been ahead when this was written.
    for (const pugi::xml_node node : state.children("promise"))
        promises_[{node.attribute("by").as_int(), node.attribute("to").as_int()}] = {
            std::min(server.momentOf(node.attribute("till").as_llong()), server.now() + waiting),
            node.attribute("game").value(),
            {}};
    for (const pugi::xml_node node : state.children("invitation"))
        invited_[{node.attribute("by").as_int(), node.attribute("to").as_int()}] =
            std::min(server.momentOf(node.attribute("since").as_llong()), server.now());
    for (const pugi::xml_node node : state.children("said"))
        said_[node.attribute("to").as_int()][node.attribute("text").value()] =
            std::min(server.momentOf(node.attribute("since").as_llong()), server.now());
}

}  // namespace localserver
