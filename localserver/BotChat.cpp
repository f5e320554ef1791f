/*
 * Makes made-up people answer letters and gifts, and wait at tables as they have said. wrote()
 * sorts a letter with read(), may move a person at once with meet(), and keeps the outcome in
 * answers_ until a timer lets answerLetter() pick the words and send them. What meet() arranges
 * lies in promises_, which keepPromises() renews or ends. The maps invited_, moods_ and said_ hold
 * back repeated invitations and sentences, and save() and load() carry them over together with the
 * promises. In each Pair the speaker comes first.
 */
#include "localserver/BotChat.h"

#include <algorithm>
#include <limits>
#include <sstream>

#include "localserver/Contacts.h"

// Must end with a zero byte, as the string stream in the constructor takes it as a C string.
extern "C" const char talkText[];  // localserver/talk.txt

namespace localserver {

namespace {

const Offered<BotChat> declaration;

constexpr std::int64_t waiting = 10 * 60'000;  // for a player, at a table
// Twelve hours in milliseconds. For so long a sentence counts as read, and an invitation as made.
constexpr std::int64_t evening = 12 * 60 * 60'000;
constexpr std::int64_t solitude = 30 * 60'000;  // after bad news
constexpr int redRose = 1;

}  // namespace

BotChat::BotChat(Server& server)
    : Service(server),
      people_(server.service<People>()),
      lobby_(server.service<Lobby>()),
      talk_("talk.txt", std::istringstream(talkText)),
      dice_(server.options().gameSeed.value_or(server.options().seed)) {
    // Throws now if one is missing, and not in the middle of a talk.
    for (const char* name :
         {"beside", "call", "coming", "company", "full", "gift", "greeting", "here", "invitation", "praise", "yes"})
        talk_.topic(name);
    // Without `greets` no promise is ever renewed or ended by the clock.
    if (server.options().greets) server.every(1000, [this] { keepPromises(); });
}

/// Whether `to` answers the player: only made-up people who are here do, and none where the server doesn't greet.
bool BotChat::hears(int player, int to) {
    const Person* person = people_.find(to);
    return server.options().greets && person && person->isBot && person->present && !people_.isBot(player);
}

// Everybody in `names` must be known to people_, as the result of find() is used without a test.
Remark BotChat::read(int player, std::string text, const std::vector<int>& names) {
    for (const int name : names) {
        const std::string& nick = people_.find(name)->nick;
        // An empty nick would be found at the same place forever. After an erasure the search goes
        // on at the same `at`, where the rest of the text has moved up.
        for (std::size_t at = 0; !nick.empty() && (at = text.find(nick, at)) != text.npos;) text.erase(at, nick.size());
    }
    Remark remark = talk_.read(text);
    Mood& mood = moods_[player];
    // Has to be worked out before `till` is set below, or each bit of bad news would seem to
    // follow an earlier one.
    const bool isQuiet = mood.till > server.now();
    if (remark.topic->quiet) {
        mood.till = server.now() + solitude;
        // Each quiet letter starts the half hour again, but the topic changes only if the old mood
        // is over, its topic doesn't matter, or the new one stands earlier in memory, which counts
        // as more important. `isQuiet` is tested first because a new Mood has no topic yet.
        if (!isQuiet || !mood.topic->matters || remark.topic < mood.topic) mood.topic = remark.topic;
    } else if (isQuiet) {
        remark.topic = &talk_.after(*mood.topic, *remark.topic);
    }
    // A letter in an unknown language leaves the earlier finding as it is.
    if (remark.language != Remark::Language::unknown) russian_[player] = remark.language == Remark::Language::russian;
    return remark;
}

int BotChat::namedIn(const std::string& text, const std::vector<int>& people) {
    int named = 0;
    for (const int id : people) {
        const Person& person = *people_.find(id);
        if (text.find(person.nick) != text.npos) return id;
        // A given name is weaker than a full nick, so the search goes on: a later person whose
        // nick is in the text still wins. Among given names the last match counts.
        if (person.nick.starts_with(person.name) && talk_.names(text, person.name)) named = id;
    }
    return named;
}

// Besides finding the words, this moves the speaker and records a promise and an invitation, so it
// should be called only if the player will be told.
const Topic* BotChat::meet(Pair pair, const Remark& wish) {
    if (!wish.topic->meets && !wish.topic->comes) return nullptr;
    Person &speaker = *people_.find(pair.first), &guest = *people_.find(pair.second);
    const Table *place = tableOf(speaker), *own = tableOf(guest);
    // A wish is in chips, a table's bet in hundredths: 5 becomes 500, and 0 means that any bet
    // will do.
    const int bet = wish.bet * 100;
    // A bet that the table's room doesn't offer at all can't be met there, so it doesn't count
    // against the table.
    const auto suits = [&](const Table& table) {
        return talk_.gameOf(table.room->handle) && (!wish.game || talk_.gameOf(table.room->handle) == wish.game) &&
               (!bet || table.bet == bet || !std::ranges::count(table.room->rules.bets, bet));
    };
    const bool isSeated = own && std::ranges::count(own->places, guest.id);
    Promise promise{server.now() + waiting};
    const char* words = wish.topic->name == "where" ? "here" : "yes";
    // The cases go from near to far: both are at one table already, the speaker comes to the
    // player's table, or both meet at another one. In the first two the promise has no handle, so
    // keepPromises() seeks no other table for it.
    if (own && own == place && (isSeated || wish.topic->comes)) {
        if (!suits(*own)) return nullptr;
        lobby_.receive(speaker, guest);
        words = "beside";
    } else if (own && own != place && suits(*own) && lobby_.visit(speaker, guest)) {
        words = "coming";
    } else if (own && own != place && wish.topic->comes) {
        // The player asked the speaker to come, so another table is no answer. The speaker either
        // says that all places are taken or has no words about it.
        return own->seated() == std::ssize(own->places) ? &talk_.topic("full") : nullptr;
    } else {
        // A host of an unsuitable table has to be released before receive() can look for one with
        // the wished game and bet, unless isPromised() holds them there.
        if (place && place->hosts.contains(speaker.id) && !suits(*place)) {
            if (lobby_.isPromised(speaker, guest)) return nullptr;
            lobby_.release(speaker, guest);
        }
        const Table* table = lobby_.receive(speaker, guest, wish.game ? wish.game->name : "", bet);
        if (!table) return nullptr;
        // The game and bet of the table that was found, not those of the wish, which may have
        // named neither. keepPromises() asks for the same again.
        promise.handle = table->room->handle;
        promise.bet = table->bet;
    }
    // Replaces an older promise to the same player as a whole, so `met` is false again and
    // hostOf() can report the host once more.
    promises_[pair] = std::move(promise);
    invited_[pair] = server.now();
    return &talk_.topic(words);
}

std::string BotChat::answer(Pair pair, const Remark& remark, const Topic* meeting) {
    if (remark.topic->answers.empty()) return {};
    std::string text = meeting ? pickSaying(pair, *meeting, remark.game) : "";
    if (!text.empty() && !remark.topic->meets && !remark.topic->comes)  // the player has asked something else, too
        text += " " + pickSaying(pair, *remark.topic, remark.game);
    // send() knows an invitation by comparing its text with this one. It is stored before the
    // substitutes below are tried, as those invite nobody.
    if (const auto promise = promises_.find(pair); meeting && promise != promises_.end()) promise->second.text = text;
    if (text.empty()) text = pickSaying(pair, *remark.topic, remark.game);
    // Sad news gets some words of comfort even if those on its own topic have all been used.
    if (text.empty() && remark.topic->sad) text = pickSaying(pair, talk_.topic("comfort"));
    return text;
}

/// All letters that come before the answer get one answer together, to the most important topic and to a wish to play
/// together. Whoever will play with the player goes to the table at once, so that the player finds them there while the
/// answer is still being typed.
void BotChat::wrote(int player, int to, const std::string& letter) {
    if (!hears(player, to)) return;
    const Pair pair{to, player};
    Remark remark = read(player, letter, {to});
    // A long letter to one person may be serious, even if no topic fits it, and so may what follows it.
    const Topic*& last = last_[pair];
    const Topic& comfort = talk_.topic("comfort");
    if (remark.topic == &talk_.topic("neutral") && (remark.isLong || last == &comfort)) remark.topic = &comfort;
    last = remark.topic;
    Answer& next = answers_[pair];
    // The topic with the lower address wins, and of two letters on the same topic the later one.
    if (!next.remark.topic || remark.topic <= next.remark.topic) next.remark = remark;
    if (!next.remark.topic->quiet) {
        // Only until one letter has led to a meeting: later ones neither move the speaker again
        // nor change what was agreed.
        if (!next.meeting) next.meeting = meet(pair, remark);
    } else if (std::exchange(next.meeting, nullptr)) {
        // The next run of keepPromises() finds the promise expired, releases the host and erases
        // it.
        promises_[pair].till = 0;  // a wish to play, and then bad news
    }
    // Each further letter starts the wait again, so the answer comes 3 to 9 seconds after the last
    // one.
    server.cancel(next.timer);
    next.timer = server.after(draw(3000, 9000), [this, pair] { answerLetter(pair); });
}

void BotChat::answerLetter(Pair pair) {
    // Taking the entry out first lets a letter that comes from now on start a new answer. The
    // entry surely exists: wrote() makes it together with the timer, and nothing else removes it.
    const Answer answered = answers_.extract(pair).mapped();
    const std::string text = answer(pair, answered.remark, answered.meeting);
    send(pair, text);
    if (text.empty() || !answered.remark.topic->invites) return;
    server.after(draw(4000, 8000), [this, pair] {
        const bool isHeard = server.service<Contacts>().hears(pair.second, pair.first);
        // An entry in answers_ means that the player has written again meanwhile, and that letter
        // gets its answer without an invitation in between.
        if (isHeard && !answers_.contains(pair)) send(pair, offer(pair, "invitation"));
    });
}

void BotChat::send(Pair pair, const std::string& text) {
    if (text.empty()) return;
    const auto promise = promises_.find(pair);
    // Only the words of the promise itself carry its end. Other sentences to the same player go
    // out with 0.
    const bool invites = promise != promises_.end() && promise->second.text == text;
    server.service<Contacts>().answer(pair.first, pair.second, text, invites ? promise->second.till : 0);
}

void BotChat::gave(int player, int to) {
    if (!hears(player, to)) return;
    server.after(draw(5000, 10'000), [this, player, to] {
        Person& giver = *people_.find(player);
        Contacts& contacts = server.service<Contacts>();
        if (const std::string text = say("gift", to, player); !text.empty()) contacts.answer(to, player, text);
        // draw() gives 0 in one case of four, and only then a rose comes back.
        if (draw(0, 3)) return;
        // The new gift goes to the front of the list, which is where the next line takes it from.
        giver.gifts.insert(giver.gifts.begin(),
                           {people_.nextItem(), redRose, player, to, 0, 0, server.dateTime(), server.dateTime(-7), ""});
        contacts.gave("gift", giver.gifts.front());
    });
}

/// An invitation that the player hasn't asked for. Empty if this speaker has invited them this evening already, or if
/// they are at a table or want to be left alone.
std::string BotChat::offer(Pair pair, const char* invitation) {
    const auto last = invited_.find(pair);
    const bool isKnown = last != invited_.end() && server.now() - last->second < evening;
    const bool isBusy = moods_[pair.second].till > server.now() || !people_.find(pair.second)->table.empty();
    const Topic& topic = talk_.topic(invitation);
    // Nobody waits for a player who isn't told of it.
    if (isKnown || isBusy ||
        !std::ranges::any_of(topic.answers, [&](const Saying& one) { return !hasRead(pair.second, one); }))
        return {};
    // Acts as if the player had wished for company, with no game or bet named, so that meet() is
    // free to choose.
    Remark wish;
    wish.topic = &talk_.topic("company");
    // The sentence is picked after meet(), since its facts about game and bet come from the table
    // where the speaker is by then.
    return meet(pair, wish) ? promises_[pair].text = pickSaying(pair, topic) : "";
}

int BotChat::hostOf(const Table& table, int player) {
    for (auto& [pair, promise] : promises_) {
        const Person* host = people_.find(pair.first);
        // `met` is exchanged last, so it is set only for the host who is returned, and each
        // promise reports its host once.
        if (pair.second == player && host && host->table == std::to_string(table.id) &&
            !std::exchange(promise.met, true))
            return host->id;
    }
    return 0;
}

const Table* BotChat::tableOf(const Person& person) {
    return lobby_.table(static_cast<int>(wire::number(person.table)));
}

/// When the player read this sentence last.
std::int64_t BotChat::lastRead(int player, const Saying& saying) const {
    // Earlier than any real moment, so unread sentences come first in pickSaying(). Don't subtract
    // it from the clock, which would overflow; hasRead() compares it instead.
    constexpr std::int64_t never = std::numeric_limits<std::int64_t>::min();
    const auto said = said_.find(player);
    if (said == said_.end()) return never;
    // The English text is the key, even if the player was shown the Russian one.
    const auto last = said->second.find(saying.english);
    return last == said->second.end() ? never : last->second;
}

bool BotChat::hasRead(int player, const Saying& saying) const {
    return lastRead(player, saying) > server.now() - evening;
}

/// Returns facts about the speaker as they are now, by their names in sentences, such as "{since}".
std::map<std::string, Saying> BotChat::factsOf(const Person& speaker) {
    std::map<std::string, Saying> facts;
    // Cuts by position: the year is the first four characters, and from "YYYY-MM-DD hh:mm:ss" the
    // second cut takes "hh:mm". A date shorter than 11 characters would make substr() throw.
    const std::string since = speaker.registered.substr(0, 4), time = server.dateTime().substr(11, 5);
    facts["{since}"] = {since, since, {}};
    facts["{time}"] = {time, time, {}};
    facts["{name}"] = {speaker.name, speaker.name, {}};
    // Facts that don't exist now are left out, and pickSaying() then drops the sentences that need
    // them.
    if (speaker.city) facts["{city}"] = {speaker.city->english, speaker.city->russian, {}};
    const Table* table = tableOf(speaker);
    if (const Topic* game = table ? talk_.gameOf(table->room->handle) : nullptr; game && !game->answers.empty()) {
        // A table's bet of 500 is 5 chips in a sentence.
        const std::string bet = fmt::format("{}", table->bet / 100);
        facts["{game}"] = game->answers[0];
        facts["{bet}"] = {bet, bet, {}};
    }
    return facts;
}

/// Picks a sentence that the player hasn't read this evening. If there is none left, a topic that matters gives the one
/// that they read first. Others give nothing.
std::string BotChat::pickSaying(Pair pair, const Topic& topic, const Topic* game) {
    const Person &speaker = *people_.find(pair.first), &player = *people_.find(pair.second);
    // The player's table decides which game is meant, and the speaker's only if the player has
    // none. A game named by the caller goes before both.
    const Table* place = tableOf(player);
    if (!place) place = tableOf(speaker);
    if (place && !game) game = talk_.gameOf(place->room->handle);
    const auto facts = factsOf(speaker);
    // Sentences about the game come first, then those with facts.
    std::map<int, std::vector<const Saying*>> fitting;
    for (const Saying& one : topic.answers) {
        std::size_t known = 0;
        for (const auto& [name, fact] : facts) known += one.english.find(name) != one.english.npos;
        // Each opening brace needs a known fact. A fact is counted once, so a sentence that names
        // the same one twice doesn't pass.
        const bool isTrue = known == static_cast<std::size_t>(std::ranges::count(one.english, '{'));
        if (isTrue && (one.game.empty() || (game && game->name == one.game)))
            fitting[one.game.empty() ? known > 0 : 2].push_back(&one);
    }
    if (fitting.empty()) return {};
    // Takes only the highest rank that has sentences: 2 for the game, 1 for facts, 0 for plain
    // ones.
    std::vector<const Saying*> left = fitting.rbegin()->second;
    // Must be found before the sentences already read are erased. It keeps the pointer itself, so
    // the erasure doesn't harm it.
    const Saying* first =
        *std::ranges::min_element(left, {}, [&](const Saying* one) { return lastRead(player.id, *one); });
    std::erase_if(left, [&](const Saying* one) { return hasRead(player.id, *one); });
    if (left.empty() && !topic.matters) return {};
    const Saying& one =
        left.empty() ? *first : *left[static_cast<std::size_t>(draw(0, static_cast<int>(left.size()) - 1))];
    // The sentence counts as read from the moment it is picked, even if the caller then doesn't
    // send it.
    said_[player.id][one.english] = server.now();
    const auto own = russian_.find(player.id);
    const bool isRussian = own == russian_.end() ? player.interface == "ru" : own->second;
    std::string text = isRussian ? one.russian : one.english;
    for (const auto& [name, fact] : facts)
        if (const auto at = text.find(name); at != text.npos)
            text.replace(at, name.size(), isRussian ? fact.russian : fact.english);
    return text;
}

/// Hosts keep waiting while their promise lasts: their table may have been closed since, or filled by other players.
void BotChat::keepPromises() {
    // The predicate also acts: it renews the host's place while the promise holds, and releases
    // the host when it ends. If either person is gone, the entry is just dropped.
    std::erase_if(promises_, [this](const auto& entry) {
        const auto& [pair, promise] = entry;
        Person *host = people_.find(pair.first), *player = people_.find(pair.second);
        const bool holds = host && player && server.now() < promise.till;
        if (holds && !promise.handle.empty()) lobby_.receive(*host, *player, promise.handle, promise.bet);
        if (!holds && host && player) lobby_.release(*host, *player);
        return !holds;
    });
}

void BotChat::left(Table&, Person& person) {
    // Pairs are sorted by speaker first, so this finds the person's first promise, if there is
    // one. The timer keeps promises_ from being changed within this call.
    const auto first = promises_.lower_bound({person.id, 0});
    if (first != promises_.end() && first->first.first == person.id) server.after(0, [this] { keepPromises(); });
}

void BotChat::save(pugi::xml_node state) const {
    for (const auto& [pair, promise] : promises_)
        if (!people_.isGuest(pair.second))
            put(state.append_child("promise"), "by", pair.first, "to", pair.second, "till", server.dateOf(promise.till),
                "game", promise.handle, "bet", promise.bet);
    // Invitations older than an evening have no more effect in offer(), so they aren't written.
    for (const auto& [pair, moment] : invited_)
        if (server.now() - moment < evening && !people_.isGuest(pair.second))
            put(state.append_child("invitation"), "by", pair.first, "to", pair.second, "since", server.dateOf(moment));
    for (const auto& [player, mood] : moods_)
        if (mood.till > server.now() && !people_.isGuest(player))
            put(state.append_child("mood"), "of", player, "about", mood.topic->name, "till", server.dateOf(mood.till));
    // Old entries are kept, too, since a topic that matters repeats the sentence that was read
    // first.
    for (const auto& [player, said] : said_)
        for (const auto& [text, moment] : said)
            if (!people_.isGuest(player))
                put(state.append_child("said"), "to", player, "text", text, "since", server.dateOf(moment));
}

void BotChat::load(pugi::xml_node state) {
    if (!server.options().greets) return;
    // The clock may have been ahead when this was written.
    for (const pugi::xml_node node : state.children("promise"))
        promises_[{node.attribute("by").as_int(), node.attribute("to").as_int()}] = {
            std::min(server.momentOf(node.attribute("till").as_llong()), server.now() + waiting),
            node.attribute("game").value(), node.attribute("bet").as_int()};
    // Without the limit, a moment in the future would hold back invitations for longer than an
    // evening.
    for (const pugi::xml_node node : state.children("invitation"))
        invited_[{node.attribute("by").as_int(), node.attribute("to").as_int()}] =
            std::min(server.momentOf(node.attribute("since").as_llong()), server.now());
    // A mood whose topic no longer exists is skipped, as read() uses the topic of each lasting
    // mood without a test.
    for (const pugi::xml_node node : state.children("mood"))
        if (const Topic* topic = talk_.find(node.attribute("about").value()))
            moods_[node.attribute("of").as_int()] = {
                std::min(server.momentOf(node.attribute("till").as_llong()), server.now() + solitude), topic};
    for (const pugi::xml_node node : state.children("said"))
        said_[node.attribute("to").as_int()][node.attribute("text").value()] =
            std::min(server.momentOf(node.attribute("since").as_llong()), server.now());
}

}  // namespace localserver
