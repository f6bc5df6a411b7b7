// Plays the game's sounds and music, and holds the player's settings for them:
//
//     SoundManager::PlayGameplayAudios(SoundManager::CommonTap);
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "ui/sound/clips.h"

namespace vantorel {

/// The functions are static. The component outlives scenes, and starts each scene's music when it has loaded.
class SoundManager : public Component, public Clips {
    COMPONENT(SoundManager)

    static inline Ref<SoundManager> instance;

    enum class ApplyMultiFilters { ApplyDuplicateFilter, DontApplyAnyFilter };
    using enum ApplyMultiFilters;

    // ---- effects
    /// Plays a clip once. The duplicate filter drops a clip that repeats within 0.1 s. Nothing plays while a scene
    /// loads or the loading screen is shown.
    static void PlayGameplayAudios(const std::string& clip, float volume = 1, ApplyMultiFilters = ApplyDuplicateFilter);
    /// When the clip is playing several times, this stops only the oldest.
    static void StopGameplayAudio(const std::string& clip);
    static void StopAllAudio(bool alsoMusic);

    // ---- the saved settings: 1 is on, 0 is off
    static float SoundVolume();
    static float MusicVolume();
    static void ChangeSound(float);
    static void ChangeMusic(float);  // switching it on starts the scene's music

    // ---- music
    static void PlayTruckMusic(const std::string& clip);
    static void StopTruckMusic();

    // ---- around advertisements and pauses
    static void PauseGameplayAudioAndMusic();
    static void ResumeGameplayAudioAndMusic();

    void onWake() override;
};

/// Lets an animation play sounds through the action PlaySoundIndex(0).
class SoundPlayInAnimation : public Component {
    COMPONENT(SoundPlayInAnimation, audioClips)
    ACTIONS(PlaySoundIndex)

    std::vector<std::string> audioClips;
    void PlaySoundIndex(int);
};

}  // namespace vantorel
