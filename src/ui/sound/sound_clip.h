// Declares the sounds that a feature plays. Put them beside the feature: in its .cpp file, in its class, or in a small
// header when several files need them.
//
//     struct WheelSounds {
//         SOUND_CLIPS(WheelSpin, WheelStop)
//     };
//     SoundManager::PlayGameplayAudios(WheelSounds::WheelSpin);
//
// A test fails when a declared clip has no description in assets/sounds.
#pragma once
#include <string>
#include <string_view>

#include "core/vantorel.h"
#include "engine/scene/component.h"

namespace vantorel {

/// Converts to the name of its sound, which is the clip's name in snake case: CoinEffectMoveSound becomes
/// coin_effect_move_sound, and REDCHEST_BOX_IN becomes redchest_box_in.
class SoundClip {
public:
    constexpr explicit SoundClip(std::string_view name) {
        auto isLower = [](char c) { return c >= 'a' && c <= 'z'; };
        auto isUpper = [](char c) { return c >= 'A' && c <= 'Z'; };
        auto isDigit = [](char c) { return c >= '0' && c <= '9'; };
        for (size_t i = 0; i < name.size(); i++) {
            char last = i > 0 ? name[i - 1] : '_', c = name[i], next = i + 1 < name.size() ? name[i + 1] : '_';
            bool wordBegins = (isUpper(c) && (isLower(last) || (isUpper(last) && isLower(next)))) ||
                              (isDigit(c) && (isLower(last) || isUpper(last)));
            if (wordBegins) file_[length_++] = '_';
            if (c != '_' || last != '_') file_[length_++] = isUpper(c) ? char(c - 'A' + 'a') : c;
        }
    }
    operator std::string() const { return {file_, length_}; }

private:
    char file_[64]{};
    size_t length_ = 0;
};

}  // namespace vantorel

#define SOUND_CLIPS(...) ENGINE_EACH(VANTOREL_SOUND_CLIP, __VA_ARGS__)
#define SOUND_CLIP_NAMED(Name, sound) static constexpr ::vantorel::SoundClip Name{sound};

#define VANTOREL_SOUND_CLIP(Name) SOUND_CLIP_NAMED(Name, #Name)
