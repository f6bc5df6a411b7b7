/*
 * Starts and stops effects and music according to the saved settings and the current scene. An
 * effect has to pass the checks in PlayGameplayAudios and is then listed in Effects with its
 * voice, which is how StopGameplayAudio finds it by name. Music follows the scene: both a finished
 * load and switching the music on go through startMusicOf. The component's onWake applies the
 * saved volumes and starts listening for scenes.
 */
#include "ui/sound/sound_manager.h"

#include <algorithm>
#include <set>

#include "core/session/always_alive_script.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engine/assets/media.h"
#include "engine/loading/scenes.h"
#include "engine/scene/game.h"
#include "engine/scene/world.h"
#include "engine/ui/button.h"
#include "ui/loading/scene_loader.h"

namespace vantorel {

DEFINE_COMPONENT(SoundManager)
DEFINE_COMPONENT(SoundPlayInAnimation)

namespace {

constexpr double repeatWithin = .1;

/// The effects that SoundManager has started.
struct Effects {
    struct Playing {
        std::string clip;
        Sounds::Voice voice;
    };
    std::vector<Playing> playing;  // the oldest first
    std::string last;
    double lastUntil = 0;

    // Also records the clip when it is no repeat. A dropped repeat does not extend the window: of
    // plays at 0, .06 and .12 s, the first and last are heard. Only the latest clip is remembered,
    // so A, B, A in quick succession all pass.
    bool isRepeat(const std::string& clip) {
        double now = gameClock().realTime;
        if (clip == last && now < lastUntil) return true;
        last = clip;
        lastUntil = now + repeatWithin;
        return false;
    }
};

bool playsFastVersion(const std::string& clip) {
    static const std::set<std::string> cooking{
        Clips::PunjabLassyMaking, Clips::PunjabBhaturaFry1, Clips::MumbaiEggFry1,    Clips::MumbaiHalwaBoil1,
        Clips::MumbaiMixerMaking, Clips::GujaratDabeliFry1, Clips::GujaratDrinkBoil, Clips::GujaratJalebi};
    const auto& player = AlwaysAliveScript::instance;
    return player && (player->ThisInstaCook || player->ThisInstaCook_ForceFully) && cooking.contains(clip);
}

/// An old save may hold a volume between 0 and 1, which counts as on.
float stored(const char* key) { return SPrefs::GetFloat(key, 1) > 0 ? 1 : 0; }

// Writes only values that change: .4 becomes 1, while a missing key already reads as 1 and stays
// missing.
void roundStoredVolumes() {
    for (const char* key : {DBKeys::SoundVolume, DBKeys::MusicVolume})
        if (SPrefs::GetFloat(key, 1) != stored(key)) SPrefs::SetFloat(key, stored(key));
}

// A scene without a tune gets silence instead of keeping the previous scene's music.
void startMusicOf(const std::string& scene) {
    if (scene == "MainScene")
        SoundManager::PlayTruckMusic(Clips::MainScreenMusic);
    else if (scene == "LevelScene")
        SoundManager::PlayTruckMusic(Clips::LevelScreenMusic);
    else if (scene == "gameplay")
        SoundManager::PlayTruckMusic(Clips::KitchenMusic);
    else
        SoundManager::StopTruckMusic();
}

}  // namespace

void SoundManager::PlayGameplayAudios(const std::string& clip, float volume, ApplyMultiFilters filter) {
    if (SoundVolume() == 0 || state<Scenes>().loading() || Sceneloader::isScreenShown()) return;
    auto& effects = state<Effects>();
    // isRepeat stands first so that unfiltered plays are recorded too, and a filtered one right
    // after them is dropped.
    if (effects.isRepeat(clip) && filter == ApplyDuplicateFilter) return;

    // Forgets the voices that have ended, so the list does not keep growing. The rest keep their
    // order, which StopGameplayAudio relies on to find the oldest.
    std::erase_if(effects.playing, [](const auto& each) { return !sounds().playing(each.voice); });
    std::string file = playsFastVersion(clip) ? clip + "_fast" : clip;
    // The list holds the plain name, so stopping "punjab_lassy_making" also finds its "_fast"
    // version.
    effects.playing.push_back({clip, sounds().play(file, volume, Sounds::Repeat::played)});
}

void SoundManager::StopGameplayAudio(const std::string& clip) {
    // Entries stay listed after their voice has ended, so the voice is checked as well. A second
    // call can then reach the next oldest.
    for (const auto& each : state<Effects>().playing)
        if (each.clip == clip && sounds().playing(each.voice)) return sounds().stop(each.voice);
}

void SoundManager::StopAllAudio(bool alsoMusic) {
    sounds().stopAll();
    if (alsoMusic) StopTruckMusic();
}

float SoundManager::SoundVolume() { return stored(DBKeys::SoundVolume); }
float SoundManager::MusicVolume() { return stored(DBKeys::MusicVolume); }

void SoundManager::ChangeSound(float volume) {
    SPrefs::SetFloat(DBKeys::SoundVolume, volume);
    sounds().effectsVolume(volume);
}

void SoundManager::ChangeMusic(float volume) {
    // Must be saved before the music starts, because PlayTruckMusic reads the setting from the
    // save and would still find 0.
    SPrefs::SetFloat(DBKeys::MusicVolume, volume);
    sounds().musicVolume(volume);
    if (volume == 0)
        StopTruckMusic();
    else
        startMusicOf(state<Scenes>().name());
}

void SoundManager::PlayTruckMusic(const std::string& clip) {
    if (MusicVolume() != 0) sounds().music(clip);
}
void SoundManager::StopTruckMusic() { sounds().stopMusic(); }

void SoundManager::PauseGameplayAudioAndMusic() { sounds().pause(); }
void SoundManager::ResumeGameplayAudioAndMusic() { sounds().resume(); }

void SoundManager::onWake() {
    // A later copy stops here, so it does not add a second listener for loaded scenes.
    if (!firstStays(instance, *this)) return;
    keep(object());
    roundStoredVolumes();
    sounds().effectsVolume(SoundVolume());
    sounds().musicVolume(MusicVolume());
    state<ButtonStyle>().sound = UITap;
    state<Scenes>().loaded.listen(*this, startMusicOf);
}

void SoundPlayInAnimation::PlaySoundIndex(int index) {
    // An index outside the list plays nothing. Other clips pass the same checks as any effect,
    // including the duplicate filter.
    if (index >= 0 && size_t(index) < audioClips.size()) SoundManager::PlayGameplayAudios(audioClips[size_t(index)]);
}

}  // namespace vantorel
