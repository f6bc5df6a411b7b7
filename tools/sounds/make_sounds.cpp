// Renders every description in a folder to a sound file. It skips those that have not changed since the last run.
// Usage: make_sounds assets/sounds build/sounds [FOLDER_OF_FAMILY_TXT]
#include <atomic>
#include <cstdint>
#include <cstdio>
#include <fstream>
#include <iterator>
#include <mutex>
#include <thread>

#include "render.h"

namespace {

using namespace sounds;
using Fingerprints = std::map<std::string, std::string>;  // by file name

std::string fingerprint(const std::string& text) {  // FNV-1a
    uint64_t hash = 14695981039346656037u;
    for (unsigned char c : text) hash = (hash ^ c) * 1099511628211u;
    return std::to_string(hash);
}

std::string contentOf(const std::filesystem::path& path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

struct Job {
    const Description* description;
    int take;
    std::string name, print;
};

void makeSounds(const std::filesystem::path& program, const std::filesystem::path& descriptions,
                const std::filesystem::path& out, const std::filesystem::path& familyFolder) {
    const Family family(descriptions, familyFolder);
    std::filesystem::create_directories(out);

    Fingerprints before, after;
    const auto list = out / "rendered.txt";
    std::ifstream known(list);
    for (std::string name, print; known >> name >> print;) before[name] = print;

    // A new program may render anything differently, and so may a change in what all sounds share.
    const std::string shared = fingerprint(contentOf(program) + family.text);
    std::vector<Job> jobs;
    for (const Description& description : family.descriptions)
        for (int take = 0; take < description.takes(); take++) {
            Job job{&description, take, description.fileName(take), fingerprint(shared + description.text)};
            after[job.name] = job.print;
            if (before[job.name] == job.print && std::filesystem::exists(out / job.name)) continue;
            jobs.insert(description.isTune() ? jobs.begin() : jobs.end(), job);  // the longest first
        }
    // Removes the list as well, so that the run after an interrupted one renders everything.
    for (const std::filesystem::path& file :
         std::vector<std::filesystem::path>(std::filesystem::directory_iterator(out), {}))
        if (!after.contains(file.filename().string())) std::filesystem::remove(file);

    std::atomic<size_t> next = 0;
    std::mutex failing;
    std::string failures;
    auto worker = [&] {
        for (size_t i; (i = next++) < jobs.size();) {
            try {
                writeSound(out / jobs[i].name, render(family, *jobs[i].description, jobs[i].take));
            } catch (const std::exception& error) {
                std::lock_guard lock(failing);
                failures += std::string(failures.empty() ? "" : "\n") + error.what();
                after.erase(jobs[i].name);
            }
        }
    };
    {
        std::vector<std::jthread> threads;
        for (unsigned i = 0; i < std::max(1u, std::thread::hardware_concurrency()); i++) threads.emplace_back(worker);
    }

    std::ofstream finished(list);
    for (const auto& [name, print] : after) finished << name << " " << print << "\n";
    std::printf("%zu sounds, %zu rendered anew\n", after.size(), jobs.size());
    if (!failures.empty()) throw std::runtime_error(failures);
}

}  // namespace

int main(int count, char** arguments) try {
    if (count != 3 && count != 4) throw std::runtime_error("use: make_sounds DESCRIPTIONS OUT [FAMILY]");
    makeSounds(arguments[0], arguments[1], arguments[2], arguments[count == 4 ? 3 : 1]);
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
}
