#pragma once
#include <random>

namespace platform {

// Random numbers; the same seed gives the same ones on every machine.
class Random {
public:
    Random() : fEngine(std::random_device{}()) {}
    explicit Random(unsigned seed) : fEngine(seed) {}

    int Below(int limit) { return int(Uniform() * limit); }  // 0 to limit - 1
    double Uniform() { return fEngine() / 4294967296.0; }    // from 0, below 1

private:
    std::mt19937 fEngine;
};

}  // namespace platform
