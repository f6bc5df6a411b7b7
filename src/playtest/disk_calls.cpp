/*
 * Reads the kernel's counters for the calling thread before and after the work, and subtracts the
 * cost of reading them.
 */
#include "playtest/disk_calls.h"

#include <fstream>
#include <stdexcept>
#include <string>

namespace vantorel {
namespace {

int64_t callsSoFar() {
    std::ifstream counts("/proc/thread-self/io");
    if (!counts) throw std::runtime_error("the kernel doesn't count the reads and writes of a thread");
    int64_t calls = 0;
    std::string name;
    for (int64_t count = 0; counts >> name >> count;)
        if (name == "syscr:" || name == "syscw:") calls += count;
    return calls;
}

}  // namespace

int64_t countDiskCalls(const std::function<void()>& work) {
    const int64_t first = callsSoFar();
    // Two readings in a row show what one costs. With 100, 103 and then 110 after the work, the
    // result is 110 - 103 - 3 = 4.
    const int64_t before = callsSoFar();
    work();
    return callsSoFar() - before - (before - first);  // reading the counts also takes calls
}

}  // namespace vantorel
