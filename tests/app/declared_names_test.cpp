// Features declare their save keys and sound clips on their own, so these tests look at all declarations together.
// They read the source files, which also covers headers that nothing includes yet.
#include <gtest/gtest.h>

#include <filesystem>
#include <map>
#include <regex>

#include "app/app.h"
#include "engine/platform/storage.h"
#include "engine/sound/sounds.h"
#include "ui/sound/sound_clip.h"

namespace vantorel {
namespace {

struct Declaration {
    std::string name, file;
};

/// The names that the uses of MACROS(a, b) and MACRO_NAMED(c, "name") in src/ declare.
std::vector<Declaration> declaredWith(const std::string& macro) {
    const std::regex comment("//.*"), word(R"(\w+)");
    const std::regex use("\n *" + macro + R"re((?:S\(([^)]*)\)|_NAMED\(\s*\w+,\s*"([^"]*)"\)))re");
    std::vector<Declaration> all;
    for (const auto& file : std::filesystem::recursive_directory_iterator(gameOptions().assets.parent_path() / "src")) {
        std::string code;
        if (!file.is_regular_file() || !readFile(file, code) || code.find(macro) == code.npos) continue;
        code = std::regex_replace(code, comment, "");
        for (std::sregex_iterator found(code.begin(), code.end(), use), end; found != end; ++found) {
            const auto &list = (*found)[1], &named = (*found)[2];
            if (named.matched) all.push_back({named, file.path()});
            for (std::sregex_iterator name(list.first, list.second, word); name != end; ++name)
                all.push_back({name->str(), file.path()});
        }
    }
    return all;
}

TEST(DeclaredNames, NoTwoSaveKeysHaveTheSameStoredName) {
    std::map<std::string, std::string> files;
    for (const auto& [name, file] : declaredWith("SAVE_KEY")) {
        const auto [first, isNew] = files.try_emplace(name, file);
        EXPECT_TRUE(isNew) << "The save key " << name << " is declared in " << first->second << " and in " << file;
    }
    EXPECT_TRUE(files.contains("GameTotalCoins") && files.contains("IsNewFormatKey4")) << "The search misses keys.";
}

TEST(DeclaredNames, EverySoundClipHasASound) {
    const Sounds rendered(gameOptions().sounds, true);
    const auto clips = declaredWith("SOUND_CLIP");
    EXPECT_FALSE(clips.empty());
    for (const auto& [name, file] : clips) {
        const std::string sound = SoundClip(name);
        EXPECT_TRUE(rendered.has(sound)) << file << " declares " << name << ", but assets/sounds has no " << sound;
    }
}

}  // namespace
}  // namespace vantorel
