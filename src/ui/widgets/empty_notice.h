// What a list shows in place of missing rows: a drawing, one sentence and the next step. Offline it asks for a
// connection instead. The template ui/empty takes the area of the list:
//
//     <object id="Nobody" template="ui/empty" at="330 272 1100 568">
//         <EmptyNotice subject="icon_friends"/>
//         <override id="Content/Words/Text"><Text text="Nobody was found."/></override>
//     </object>
//
// Switch its object on while the list is empty, or let it fill the space that a short list leaves:
//
//     nobody->showBelow(*list);
//     nobody->reconnected = [this] { load(); };
#pragma once
#include <functional>
#include <string>

#include "core/vantorel.h"
#include "engine/assets/picture_name.h"
#include "engine/scene/component.h"
#include "engine/ui/image.h"
#include "engine/ui/long_list.h"
#include "ui/language/label.h"

namespace vantorel {

class EmptyNotice : public Component {
    COMPONENT(EmptyNotice, content, picture, words, offline, next, subject, hasNextStep, needsInternet)

    Ref<Object> content;
    Ref<Image> picture;
    Ref<MultiLanguage_TextSet> words;
    Ref<Object> offline;  // takes the place of the words
    Ref<Object> next;     // a button

    PictureName subject;  // what the list would hold
    bool hasNextStep = false;
    bool needsInternet = true;          // false for a list that is complete without a connection
    std::function<void()> reconnected;  // fills the list when a connection that the notice asks for is back

    /// Call it after the list's own `show`. The notice hides when the rows leave too little room.
    void showBelow(const LongList&);
    void say(const std::string& text) { words->SetLocalizationTextKey(text); }
    void refresh();

    void onEnable() override { refresh(); }
    void onUpdate(float) override;
};

}  // namespace vantorel
