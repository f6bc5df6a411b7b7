/*
 * Plays effects, loops and one tune by name, and keeps its own account of what is playing. A
 * request picks a file or take, finds a free channel, loads the recording on first use and hands
 * it to the Mixer. The time given to step, not the device, decides when a channel is free again
 * and when a waiting tune may start after the former one has faded. So step has to be called
 * regularly, or finished sounds keep their channels.
 */
#include "engine/sound/sounds.h"

#include <algorithm>
#include <array>
#include <map>
#include <optional>
#include <random>
#include <set>
#include <utility>

#include "engine/base/guard.h"
#include "engine/sound/mixer.h"

namespace engine {
namespace {

// Both are seconds. The second is the length assumed for a sound without a file when no device is
// open.
constexpr double repeatWithin = .1, lengthWithoutFile = .5;
constexpr float changeOfTune = .2f;
constexpr size_t mostPlayed = 1000;

// One slot of the mixer, at the same index. It frees itself once `left` runs out, and a default
// value is free because its voice is 0.
struct Channel {
    Sounds::Voice voice = 0;
    std::string name;
    float volume = 1;
    double left = 0;  // seconds until it ends
    bool forever = false, held = false;
    Recording recording = {};  // keeps the samples alive while they play

    bool busy() const { return voice && (forever || left > 0); }
};

/// Returns the sound files by their names without extension.
std::map<std::string, std::filesystem::path> soundsIn(const std::filesystem::path& folder, std::error_code& error) {
    // A folder that can't be opened sets the error and gives an empty map, without an exception.
    std::map<std::string, std::filesystem::path> files;
    for (const auto& file : std::filesystem::directory_iterator(folder, error))
        if (file.path().extension() == ".wav" || file.path().extension() == ".ogg")
            files[file.path().stem().string()] = file.path();
    return files;
}

}  // namespace

// Tracks the remaining time of every channel itself, so that it behaves the same with and without a device.
struct Sounds::Impl {
    // Declared first and so destroyed last: the recordings and channels below release their
    // samples while the device is still open.
    Mixer mixer;
    std::map<std::string, std::filesystem::path> files;  // by name without extension
    std::set<std::string> extraFiles;                    // those that are not in the main folder
    // Keyed by the file's name, so takes are cached separately. A failed load stays here with 0
    // seconds, and is neither tried nor logged again.
    std::map<std::string, Recording> recordings;
    std::map<std::string, std::string> lastTake;
    std::map<std::string, double> lastTime;
    std::set<std::string> missed;
    std::minstd_rand random;  // the same seed picks the same takes

    std::array<Channel, Mixer::channels> channels;
    Voice lastVoice = 0;
    float effects = 1;

    std::string tune;
    // A tune without a file also counts as started, or step would look for it in every frame.
    bool tuneStarted = false;  // false while the tune before it still fades
    float fadeIn = 0;
    double fadingOut = 0;
    bool paused = false;

    std::optional<double> now;
    std::vector<Played> played;

    explicit Impl(bool silent) : mixer(silent) {}

    void missing(const std::string& name) {
        // Without any files, as in a silent instance without a folder, nothing is logged.
        // Otherwise a name is logged once.
        if (!files.empty() && missed.insert(name).second) log("There is no sound " + name);
    }

    // An exact name wins over takes. Takes are counted from _1 up to the first gap, and the last
    // one played is left out: with three takes and _2 played last, the choice is between _1 and
    // _3. Returns an empty text if there is no file.
    std::string chooseTake(const std::string& name) {
        if (files.contains(name)) return name;
        std::string& last = lastTake[name];
        std::vector<std::string> takes;
        int count = 0;
        for (std::string take; files.contains(take = name + "_" + std::to_string(count + 1)); count++)
            if (take != last) takes.push_back(take);
        if (takes.empty()) return last;  // the only take, or none
        return last = takes[random() % takes.size()];
    }

    Voice start(const std::string& name, const std::string& file, float volume, bool forever) {
        if (file.empty()) missing(name);
        // With a device, a missing file plays nothing. Without one it goes on, so that the request
        // is still recorded.
        if (file.empty() && mixer.open()) return 0;
        auto free = std::find_if(channels.begin(), channels.end(), [](const Channel& c) { return !c.busy(); });
        // When all channels are busy, the new sound is dropped and the running ones go on.
        if (free == channels.end()) return 0;

        Recording recording{lengthWithoutFile, {}};
        if (!file.empty()) {
            auto [known, fresh] = recordings.try_emplace(file);
            if (fresh) known->second = mixer.load(files[file]);
            recording = known->second;
            if (recording.seconds == 0) return 0;
        }
        *free = {++lastVoice, name, volume, recording.seconds, forever, false, recording};
        // The channel keeps the sound's own volume, and the device gets the product: .5 with
        // effects at .4 plays at .2.
        mixer.play(int(free - channels.begin()), recording, forever, volume * effects);
        if (played.size() == mostPlayed) played.erase(played.begin());  // limits the memory used
        played.push_back({name, file.empty() ? name : file, volume, now.value_or(0)});
        return free->voice;
    }

    template <class Which>
    void stopEach(Which which) {
        for (size_t i = 0; i < channels.size(); i++)
            if (channels[i].busy() && which(channels[i])) {
                // The slot is free at once, even while the device still fades it out. Mixer::play
                // ends such a fade before it reuses the channel.
                channels[i] = {};
                mixer.stop(int(i));
            }
    }

    void startTune() {
        tuneStarted = true;
        if (auto file = files.find(tune); file != files.end())
            mixer.playMusic(file->second, fadeIn);
        else
            missing(tune);
        // A tune that starts during a pause is loaded now but stays paused until resume.
        if (paused) mixer.pauseMusic();
    }

    void endTune(float fadeOut) {
        // A tune that still waits has nothing to fade. Returning here also leaves the countdown of
        // the tune before it untouched.
        if (!tuneStarted) return;
        tuneStarted = false;
        fadingOut = paused ? 0 : fadeOut;  // paused music cannot fade
        if (fadingOut > 0)
            mixer.fadeMusic(fadeOut);
        else
            mixer.stopMusic();
    }
};

Sounds::Sounds(const std::filesystem::path& folder, bool silent) : impl_(std::make_unique<Impl>(silent)) {
    std::error_code error;
    impl_->files = soundsIn(folder, error);
    if (error && !silent) log("No sounds in " + folder.string() + ": " + error.message());
}

Sounds::~Sounds() = default;

void Sounds::setExtraFolders(const std::vector<std::filesystem::path>& folders) {
    // Recordings go along with their files, since a new folder may hold another file of the same
    // name. Channels still playing one keep its samples alive.
    for (const std::string& name : std::exchange(impl_->extraFiles, {})) {
        impl_->files.erase(name);
        impl_->recordings.erase(name);
    }
    // A remembered take may be gone now, and chooseTake would return it when it finds no other.
    impl_->lastTake.clear();
    std::error_code ignored;  // a pack need not have sounds
    // Names already present are not replaced, so the main folder wins over extra ones, and an
    // earlier extra folder over a later one.
    for (const std::filesystem::path& folder : folders)
        for (const auto& [name, file] : soundsIn(folder, ignored))
            if (impl_->files.emplace(name, file).second) impl_->extraFiles.insert(name);
}

bool Sounds::has(const std::string& name) const {
    return impl_->files.contains(name) || impl_->files.contains(name + "_1");
}

Sounds::Voice Sounds::play(const std::string& name, float volume, Repeat repeat) {
    auto [last, first] = impl_->lastTime.try_emplace(name, impl_->now.value_or(0));
    if (!first) {
        // A dropped request doesn't move the remembered time. Requests at 0, .06 and .12 s play,
        // drop and play.
        if (repeat == Repeat::dropped && impl_->now.value_or(0) - last->second < repeatWithin) return 0;
        last->second = impl_->now.value_or(0);
    }
    return impl_->start(name, impl_->chooseTake(name), volume, false);
}

Sounds::Voice Sounds::loop(const std::string& name, float volume, float speed) {
    bool fast = speed > 1 && has(name + "_fast");
    // The channel keeps the requested name, so stopping or asking by that name also finds the fast
    // version.
    return impl_->start(name, impl_->chooseTake(fast ? name + "_fast" : name), volume, true);
}

void Sounds::stop(Voice voice) {
    impl_->stopEach([&](const Channel& c) { return c.voice == voice; });
}

void Sounds::stop(const std::string& name) {
    impl_->stopEach([&](const Channel& c) { return c.name == name; });
}

void Sounds::stopAll() {
    impl_->stopEach([](const Channel&) { return true; });
}

bool Sounds::playing(const std::string& name) const {
    return std::any_of(impl_->channels.begin(), impl_->channels.end(),
                       [&](const Channel& c) { return c.busy() && c.name == name; });
}

bool Sounds::playing(Voice voice) const {
    return std::any_of(impl_->channels.begin(), impl_->channels.end(),
                       [&](const Channel& c) { return c.busy() && c.voice == voice; });
}

void Sounds::music(const std::string& name, float fadeIn) {
    // This also holds for a tune that still waits for its turn.
    if (name == impl_->tune) return;
    impl_->endTune(changeOfTune);
    impl_->tune = name;
    impl_->fadeIn = fadeIn;
    // If the former tune still fades, step starts this one later. An empty name just ends the
    // music.
    if (!name.empty() && impl_->fadingOut <= 0) impl_->startTune();
}

void Sounds::stopMusic(float fadeOut) {
    impl_->endTune(fadeOut);
    impl_->tune.clear();
}

std::string Sounds::currentMusic() const { return impl_->tune; }

void Sounds::pause() {
    impl_->paused = true;
    impl_->mixer.pauseMusic();
    for (size_t i = 0; i < impl_->channels.size(); i++)
        if (impl_->channels[i].busy()) {
            // Only channels that are busy now are held. Effects that start later in the pause run
            // and end as usual.
            impl_->channels[i].held = true;
            impl_->mixer.pause(int(i));
        }
}

void Sounds::resume() {
    impl_->paused = false;
    impl_->mixer.resumeMusic();
    for (size_t i = 0; i < impl_->channels.size(); i++)
        if (impl_->channels[i].held) {
            impl_->channels[i].held = false;
            impl_->mixer.resume(int(i));
        }
}

bool Sounds::paused() const { return impl_->paused; }

void Sounds::effectsVolume(float volume) {
    // Kept for sounds that start later; the loop adjusts the channels at once.
    impl_->effects = volume;
    for (size_t i = 0; i < impl_->channels.size(); i++) impl_->mixer.volume(int(i), impl_->channels[i].volume * volume);
}

void Sounds::musicVolume(float volume) { impl_->mixer.musicVolume(volume); }

void Sounds::step(double time) {
    // The first call passes no time, and neither does a clock that goes back.
    double passed = std::max(0., time - impl_->now.value_or(time));
    impl_->now = time;
    for (Channel& channel : impl_->channels)
        if (!channel.held) channel.left -= passed;
    // Effects started in a pause have aged above, but the countdown to the next tune stands still.
    if (impl_->paused) return;
    // With a fade of .2 s and steps of .08 s, the third step starts the waiting tune. The value
    // may go on below 0.
    impl_->fadingOut -= passed;
    if (!impl_->tune.empty() && !impl_->tuneStarted && impl_->fadingOut <= 0) impl_->startTune();
}

const std::vector<Sounds::Played>& Sounds::played() const { return impl_->played; }

void Sounds::forget() { impl_->played.clear(); }

}  // namespace engine
