/*
 * Turns colour texts into colours; the two answer colours are parsed the same way when the program
 * starts.
 */
#include "ui/ZQVColor.h"

#include "engine/Fields.h"
#include "engine/Log.h"

const engine::Color ZQVColor::RightAnswer = Parse("#B2FF59");
const engine::Color ZQVColor::WrongAnswer = Parse("#FF6E40");

engine::Color ZQVColor::Parse(std::string_view text) {
    engine::Color color;
    // Seven characters lose their first, so "#B2FF59" becomes "B2FF59"; other lengths stay whole
    // and must be six.
    const std::string_view digits = text.substr(text.size() == 7 ? 1 : 0);
    if (digits.size() == 6 && engine::readColor(fmt::format("#{}", digits), color)) return color;
    engine::logError("Color Parse Error! Use #XXXXXX format. Input string = {}", text);
    return {};
}
