// Reads what strangers and downloads send, in the way in which the game does. The fuzzer makes up such inputs
// (docs/endurance.md), and a test repeats those that once did harm.
#pragma once
#include <span>
#include <string>

struct UntrustedInput {
    const char* kind;  // the name of its folder in tests/untrusted_inputs
    void (*read)(const std::string& bytes);
};

std::span<const UntrustedInput> untrustedInputs();
