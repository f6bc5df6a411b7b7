// The random number generator. All game code uses game().random, so that a seed reproduces a whole run.
#pragma once
#include <cstddef>
#include <cstdint>
#include <utility>
#include <vector>

namespace engine {

class Random {
public:
    explicit Random(uint64_t seed = 1) : state_(seed * 0x9E3779B97F4A7C15 + 1) {}

    uint64_t bits() {  // splitmix64
        uint64_t z = state_ += 0x9E3779B97F4A7C15;
        z = (z ^ z >> 30) * 0xBF58476D1CE4E5B9;
        z = (z ^ z >> 27) * 0x94D049BB133111EB;
        return z ^ z >> 31;
    }
    /// Returns a number in [low, high), or `low` if that range is empty.
    int range(int low, int high) { return high > low ? low + int(bits() % uint64_t(int64_t(high) - low)) : low; }
    float range(float low, float high) { return low + float(double(bits() >> 11) * 0x1p-53) * (high - low); }
    bool chance(float probability) { return range(0.f, 1.f) < probability; }

    template <class T>
    T& pick(std::vector<T>& list) {
        return list.at(std::size_t(range(0, int(list.size()))));
    }
    template <class T>
    const T& pick(const std::vector<T>& list) {
        return list.at(std::size_t(range(0, int(list.size()))));
    }
    template <class T>
    void shuffle(std::vector<T>& list) {
        for (std::size_t i = list.size(); i > 1; i--) std::swap(list[i - 1], list[std::size_t(range(0, int(i)))]);
    }

private:
    uint64_t state_;
};

}  // namespace engine
