/*
 * Takes the language mark off chat texts and builds the attributes and marked lines for the log.
 */
#include "social/chat/ChatLine.h"

#include <fmt/format.h>

#include "core/Identity.h"
#include "models/ZQMUser.h"

namespace ZQ::Modules::Chat::line {

std::string withoutLanguage(std::string text) {
    constexpr std::string_view mark = "_lang=";
    // A text that is nothing but the mark is returned unchanged.
    if (text.size() <= mark.size() || !text.starts_with(mark)) return text;
    const auto end = text.find('_', mark.size());
    // In "_lang=en_hello" the next underscore is at 8, so the text starts at 9. Without one, as in
    // "_lang=hello", only the mark is cut.
    return text.substr(end == std::string::npos ? mark.size() : end + 1);
}

std::string attribute(const char* name, std::string_view value) {
    return fmt::format("{}=\"{}\" ", name, value);
}
std::string attribute(const char* name, std::int64_t value) {
    return fmt::format("{}=\"{}\" ", name, value);
}
std::string attribute(const char* name, const std::shared_ptr<ZQMUser>& user) {
    return attribute(name, std::int64_t{user ? user->m_id() : 0});
}

void log(const Common::Identity& who, const std::string& element) {
    who.logMsg("#MESSAGE_TAG_BEGIN#" + element + "#MESSAGE_TAG_END#");
}

}  // namespace ZQ::Modules::Chat::line
