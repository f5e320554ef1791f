/*
 * Answers requests under /xml/news/ from a fixed table of articles. The last part of the path,
 * without its extension, is either an article's number or a language. One pass over the table
 * serves both: a number returns that article's text at once, while a language gathers a line for
 * each of its articles.
 */
#include <fmt/format.h>

#include "localserver/People.h"

namespace localserver {

namespace {

struct Item {
    int id;
    const char *language, *title, *text, *day;
};

// Lists go out in the order of this table, so the newest article of a language stands first.
// Numbers must differ across languages, since a request for a text names no language; the Russian
// ones are the English ones plus 100.
constexpr Item items[] = {
    {4, "en", "Mostly computer players",
     "Most players here are run by the computer, and their profiles say so. They play with you, but they can't talk.",
     "2026-12-15"},
    {3, "en", "A bonus every day",
     "Visit the bank once a day: the bonus grows from 1,000 to 5,000 chips, then starts again.", "2026-11-30"},
    {2, "en", "Top players by winnings",
     "“Top players” now has a second page: see who has won the most chips at your favourite game.", "2026-11-12"},
    {1, "en", "Welcome to the club", "Take a seat and enjoy your evening. Tap the question mark for the rules.",
     "2026-10-01"},
    {104, "ru", "Большинство — боты",
     "Большинством игроков здесь управляет компьютер, так и написано в их профилях. Играть они умеют, а разговаривать "
     "— нет.",
     "2026-12-15"},
    {103, "ru", "Подарок каждый день",
     "Заглядывайте в банк раз в день: подарок растёт с 1000 до 5000 фишек, а потом всё начинается сначала.",
     "2026-11-30"},
    {102, "ru", "Рейтинг выигрышей",
     "В рейтингах появилась вторая страница: кто больше всех выиграл в вашей любимой игре.", "2026-11-12"},
    {101, "ru", "Добро пожаловать", "Садитесь за стол — и приятного вечера! Правила — под знаком вопроса.",
     "2026-10-01"},
};

/// Serves a list of news for each language, and the text of each article.
class News final : public Service {
public:
    explicit News(Server& server) : Service(server) {
        server.onHttp("/xml/news/", [](const HttpRequest& request) -> HttpAnswer {
            // A path that ends in /ru.xml gives ru, and one that ends in /103.txt gives 103. A
            // name without a dot is taken whole.
            const std::string file = request.path.substr(request.path.rfind('/') + 1);
            const std::string name = file.substr(0, file.find('.'));
            std::string list;
            for (const Item& item : items) {
                if (name == std::to_string(item.id)) return {200, "text/plain", wire::escape(item.text), {}};
                if (name == item.language)
                    list += fmt::format("<news id=\"{}\" name=\"{}\" time=\"{}\"/>\n", item.id,
                                        wire::escape(item.title), wire::escape(std::string(item.day) + " 12:00:00"));
            }
            // Neither a number nor a language of the table fitted.
            if (list.empty()) return {404, "text/html", "<html/>", {}};
            return {200, "text/xml", list, {}};
        });
    }
};

const Offered<News> declaration;

}  // namespace
}  // namespace localserver
