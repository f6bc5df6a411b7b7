/*
 * Reads animations from XML and tells what value an animated property has at a given moment.
 * animation() asks the cache for a file; its loader parses the XML into plain records, from which
 * the Animation constructor builds clips. addTracks splits each part of a clip into tracks, one
 * for each property that has keys. During play, Track::value and Track::text both use keyAt to
 * find the current key, and value also blends towards the next one.
 */
#include "engine/motion/animation.h"

#include <map>

#include "engine/assets/asset_search.h"
#include "engine/assets/scene_file.h"
#include "engine/scene/game.h"

namespace engine {

namespace {

// One animated object as the file describes it. Each list holds the keys of one property, and an
// empty list leaves that property alone. All lists with more than one key share `times`.
struct Part {
    std::string id;
    std::vector<float> x, y, turn, scale, scaleX, scaleY, alpha;
    std::vector<Colour> colour;  // multiplies the rest colour
    std::vector<bool> shown;
    std::vector<std::string> child, picture;
    std::vector<float> times;
    Ease ease = Ease::InOutSine;
    RECORD(Part, id, x, y, turn, scale, scaleX, scaleY, alpha, colour, shown, child, picture, times, ease)
};

struct ClipRecord {
    std::string name;
    float length = 0;
    bool loop = false;
    // Empty if no clip follows.
    std::string next;
    std::vector<Part> parts;
    std::vector<AnimationClip::Event> events;
    RECORD(ClipRecord, name, length, loop, next, parts, events)
};

struct AnimationFile {
    bool asDrawn = false;  // in the SVG's units: in pixels, y down and turning clockwise
    std::vector<ClipRecord> clips;
    RECORD(AnimationFile, asDrawn, clips)
};

void addTracks(std::vector<Track>& tracks, const Part& part, bool asDrawn) {
    // Strictly rising times let keyAt search them by halves and divide by the gap between two
    // keys, which is never zero.
    for (size_t i = 1; i < part.times.size(); i++)
        if (part.times[i] <= part.times[i - 1]) throw DataError("the times of '" + part.id + "' are not in order");
    auto add = [&](Animated property, std::vector<float> values, std::vector<std::string> texts = {}) {
        size_t keys = std::max(values.size(), texts.size());
        if (keys == 0) return;
        // With times 0, 1 and 3, a property may have three keys, or a single one that holds
        // throughout, but not two.
        if (keys > 1 && !part.times.empty() && part.times.size() != keys)
            throw DataError("'" + part.id + "' has " + std::to_string(part.times.size()) + " times for " +
                            std::to_string(keys) + " keys");
        auto times = keys > 1 ? part.times : std::vector<float>();
        tracks.push_back({part.id, property, std::move(values), std::move(texts), std::move(times), part.ease});
    };
    auto times = [](std::vector<float> values, float factor) {
        for (float& value : values) value *= factor;
        return values;
    };
    // Splits the colour keys into one channel, so that red, green and blue become separate tracks
    // with the same times.
    auto colour = [&](float Colour::* channel) {
        std::vector<float> values(part.colour.size());
        std::ranges::transform(part.colour, values.begin(), channel);
        return values;
    };
    add(Animated::X, times(part.x, asDrawn ? 1 / PixelsPerUnit : 1));
    add(Animated::Y, times(part.y, asDrawn ? -1 / PixelsPerUnit : 1));
    add(Animated::Turn, times(part.turn, asDrawn ? -1 : 1));
    // `scale` fills in for an axis without its own list: scale 2 with scaleX 1 and 3 animates x
    // from 1 to 3 and keeps y at 2.
    add(Animated::ScaleX, part.scaleX.empty() ? part.scale : part.scaleX);
    add(Animated::ScaleY, part.scaleY.empty() ? part.scale : part.scaleY);
    add(Animated::Red, colour(&Colour::r));
    add(Animated::Green, colour(&Colour::g));
    add(Animated::Blue, colour(&Colour::b));
    add(Animated::Alpha, part.alpha);
    add(Animated::Shown, {part.shown.begin(), part.shown.end()});
    add(Animated::Child, {}, part.child);
    add(Animated::Picture, {}, part.picture);
}

/// Throws when an event could call an object that isn't inside the animator's. A pack may be hostile.
void checkEvents(const Animation& animation) {
    for (const std::string& clip : animation.names())
        for (const AnimationClip::Event& event : animation.find(clip)->events)
            if (trimmed(event.call).starts_with('/') || event.call.find("..") != std::string::npos ||
                event.call.find(';') != std::string::npos)
                throw DataError("'" + event.call + "' leads out of the pack");
}

}  // namespace

// Returns the key that was reached last and the way to the next one, from 0 to 1. At the last key
// the way is 0, which tells callers not to read a key after it. There must be at least one key.
std::pair<size_t, float> Track::keyAt(size_t keys, const ClipTime& now) const {
    if (keys == 1) return {0, 0};
    // Without times, the keys are spread evenly over the clip. With 5 keys and part .6, place is
    // 2.4: key 2, and .4 of the way to key 3.
    if (times.empty()) {
        float place = now.part * float(keys - 1);
        size_t key = std::min(size_t(place), keys - 1);
        return {key, place - float(key)};
    }
    // A part may loop with another period than its clip, such as eyes that blink now and then.
    float time = float(now.loop ? std::fmod(now.seconds, double(times.back())) : now.seconds);
    // With times 0, 1 and 3, time 2 finds the 3, so the result is key 1 and way .5. Before the
    // first time the first key holds, and after the last time the last one.
    auto next = std::ranges::upper_bound(times, time);
    if (next == times.begin()) return {0, 0};
    if (next == times.end()) return {keys - 1, 0};
    return {size_t(next - times.begin()) - 1, (time - next[-1]) / (*next - next[-1])};
}

float Track::value(const ClipTime& now) const {
    auto [key, way] = keyAt(values.size(), now);
    // Shown switches at its keys instead of blending. The ease applies anew between each pair of
    // keys, not once over the clip.
    if (way == 0 || property == Animated::Shown) return values[key];
    return lerp(values[key], values[key + 1], eased(ease, way));
}

// Texts can't be blended, so each holds until the next key.
const std::string& Track::text(const ClipTime& now) const { return texts[keyAt(texts.size(), now).first]; }

Animation::Animation(std::string called, const Data& data) : name(std::move(called)) {
    auto text = fromData<AnimationFile>(data, {.strict = true});
    for (ClipRecord& from : text.clips) {
        // The new clip isn't in the list yet, so this finds only earlier ones.
        if (find(from.name)) throw DataError("there are two clips '" + from.name + "'");
        AnimationClip& clip = clips_.emplace_back();
        clip.name = from.name;
        clip.length = from.length;
        clip.loop = from.loop;
        clip.next = from.next;
        clip.events = std::move(from.events);
        try {
            if (clip.loop && clip.length <= 0) throw DataError("a loop needs a length");
            for (const Part& part : from.parts) addTracks(clip.tracks, part, text.asDrawn);
        } catch (const DataError& error) {
            throw DataError("clip '" + clip.name + "': " + error.what());
        }
    }
    // This waits until all clips are read, because a clip may name a later one, or itself.
    for (const AnimationClip& clip : clips_)
        if (!clip.next.empty() && !find(clip.next))
            throw DataError("clip '" + clip.name + "': no clip '" + clip.next + "' can follow" +
                            suggestion(clip.next, names()));
}

// Returns null for an unknown name. The pointer leads into this animation, so it mustn't outlive
// it.
const AnimationClip* Animation::find(std::string_view clip) const {
    auto found = std::ranges::find(clips_, clip, &AnimationClip::name);
    return found == clips_.end() ? nullptr : &*found;
}

std::vector<std::string> Animation::names() const {
    std::vector<std::string> all(clips_.size());
    std::ranges::transform(clips_, all.begin(), &AnimationClip::name);
    return all;
}

std::shared_ptr<const Animation> animation(const std::string& name) {
    const std::string file = "animations/" + name + ".xml";
    return state<AssetCache<std::shared_ptr<const Animation>>>().get(file, [&](const std::filesystem::path& folder) {
        const Data data = readXmlRecord(folder, file);
        try {
            const auto read = std::make_shared<const Animation>(name, data);
            if (isPack(folder)) checkEvents(*read);
            return read;
        } catch (const DataError& error) {
            // Together with the clip's prefix this gives, for example, "animations/NAME.xml: clip
            // 'run': a loop needs a length".
            throw DataError(file + ": " + error.what());
        }
    });
}

void Codec<std::shared_ptr<const Animation>>::read(const Data& data, std::shared_ptr<const Animation>& value,
                                                   const Reading&) {
    // Reading a name loads its file unless the cache has it, so errors in that file surface here.
    value = data.isNull() ? nullptr : animation(data.asText());
}
// Writes just the name, from which read() gets the animation again.
Data Codec<std::shared_ptr<const Animation>>::write(const std::shared_ptr<const Animation>& value, Enums) {
    return value ? Data(value->name) : Data();
}

}  // namespace engine
