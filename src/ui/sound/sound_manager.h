// The game's sounds and music, and the player's two switches for them:
//
//     SoundManager::PlayGameplayAudios(SoundManager::CommonTap);
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "ui/sound/clips.h"

namespace vantorel {

/// The operations need no instance. The component outlives scenes, and starts the music of each one that has loaded.
class SoundManager : public Component, public Clips {
    COMPONENT(SoundManager)

    static inline Ref<SoundManager> instance;

    enum class ApplyMultiFilters { ApplyDuplicateFilter, DontApplyAnyFilter };
    using enum ApplyMultiFilters;

    // ---- effects
    /// Once. The same clip twice within a tenth of a second sounds once, unless no filter is wanted. Nothing is heard
    /// while a scene loads.
    static void PlayGameplayAudios(const std::string& clip, float volume = 1, ApplyMultiFilters = ApplyDuplicateFilter);
    /// The one that has sounded longest, when there are several of them.
    static void StopGameplayAudio(const std::string& clip);
    static void StopAllAudio(bool alsoMusic);

    // ---- the switches: 1 on, 0 off. They are stored.
    static float SoundVolume();
    static float MusicVolume();
    static void ChangeSound(float);
    static void ChangeMusic(float);  // on: the scene's music begins

    // ---- music
    static void PlayTruckMusic(const std::string& clip);
    static void StopTruckMusic();

    // ---- around advertisements and pauses
    static void PauseGameplayAudioAndMusic();
    static void ResumeGameplayAudioAndMusic();

    void onWake() override;
};

/// Lets clips of an animation play sounds: PlaySoundIndex(0)
class SoundPlayInAnimation : public Component {
    COMPONENT(SoundPlayInAnimation, audioClips)
    ACTIONS(PlaySoundIndex)

    std::vector<std::string> audioClips;
    void PlaySoundIndex(int);
};

}  // namespace vantorel
