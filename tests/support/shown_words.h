// Returns what a Text with tags shows: "<color=#1B5FA8>Ann</color> has joined the team" is "Ann has joined the team".
#pragma once
#include "engine/draw/letters.h"
#include "engine/draw/markup.h"
#include "engine/ui/text.h"

inline std::string shownWords(const std::string& text) {
    engine::Markup markup;
    markup.read(text, true);
    return engine::toUtf8(markup.letters);
}
inline std::string shownWords(const engine::Object& object) { return shownWords(object.need<engine::Text>().text); }
