// The program of tools/fuzz. libFuzzer brings its main function.
#include <cstdlib>
#include <string_view>

#include "support/untrusted_inputs.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* bytes, size_t size) {
    static const char* const wanted = std::getenv("FUZZ_KIND");
    for (const UntrustedInput& input : untrustedInputs())
        if (wanted && std::string_view(input.kind) == wanted) input.read({reinterpret_cast<const char*>(bytes), size});
    return 0;
}
