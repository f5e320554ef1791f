/*
 * Measures how long a server message takes to be read into ZQData and written back, and how long
 * an event takes to reach eight receivers. A bare boost signal with eight slots serves as the
 * yardstick for the events.
 */
#include <benchmark/benchmark.h>

#include <boost/signals2.hpp>

#include "core/ZQData.h"
#include "core/ZQEvent.h"
#include "core/ZQEventManager.h"

namespace {

/// A message of the server for a lobby with many tables: 40 KB.
std::string pack() {
    std::string text = "<pack>";
    // The size is checked before a table is added, so the text passes 40,000 bytes by less than
    // one table, plus the closing tag.
    for (int i = 0; text.size() < 40'000; ++i)
        text += fmt::format(
            "<table id=\"{}\" name=\"Table &amp; {}\" free=\"2\" bet=\"{}\"><user id=\"{}\" nick=\"player\"/></table>",
            i, i, i * 100, i + 7000);
    return text + "</pack>";
}

void readAPack(benchmark::State& state) {
    const std::string text = pack();
    for (auto _ : state) {
        ZQData data;
        if (!data.fromString(text)) state.SkipWithError("unreadable");
    }
}
BENCHMARK(readAPack)->Unit(benchmark::kMicrosecond);

void writeAPack(benchmark::State& state) {
    ZQData data;
    data.fromString(pack());
    for (auto _ : state) benchmark::DoNotOptimize(data.toString());
}
BENCHMARK(writeAPack)->Unit(benchmark::kMicrosecond);

int calls = 0;

struct Receiver : ZQObject {
    void on(ZQEvent&) { ++calls; }
};

void sendToEight(benchmark::State& state) {
    ZQEventManager manager;
    manager.create();
    manager.start(15);
    // Declared after the manager, so they are destroyed before it.
    Receiver receivers[8], sender;
    for (Receiver& receiver : receivers) receiver.eventSign("/event/bench", &Receiver::on);
    for (auto _ : state) sender.eventSend("/event/bench", 5);
}
BENCHMARK(sendToEight);

void callEightSlots(benchmark::State& state) {
    boost::signals2::signal<void(int)> signal;
    // The slots do the same work as Receiver::on, so the two results differ by the delivery alone.
    for (int i = 0; i < 8; ++i) signal.connect([](int) { ++calls; });
    for (auto _ : state) signal(5);
}
BENCHMARK(callEightSlots);

}  // namespace
