/*
 * Passes each log line to one replaceable sink; until another is set, errors go to stderr and the
 * rest to stdout.
 */
#include "engine/Log.h"

#include <cstdio>

namespace engine {
namespace {
void console(const std::string& line, bool error) {
    std::fprintf(error ? stderr : stdout, "%s\n", line.c_str());
}
void (*sink)(const std::string&, bool) = console;
}  // namespace

void setLog(void (*place)(const std::string& line, bool error)) {
    sink = place ? place : console;
}

void logLine(const std::string& line, bool error) {
    sink(line, error);
}

}  // namespace engine
