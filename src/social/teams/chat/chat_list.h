// The scrolling messages of a chat, the newest at the end:
//
//     <object id="List" at="64 140 1312 560">
//         <ScrollView content="Content"/>
//         <LongList pattern="Row" before="12" after="12"/>
//         <ChatList pattern="Row" newest="../Newest" older="../Older"/>
//         <object id="Content" anchor="fill"/>
//         <object id="Row" template="social/teams/message" active="false"/>
//     </object>
//
//     chat->show(messages, loading);    // whenever they change
//     chat->followNext();               // the player has just posted something
#pragma once
#include <functional>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/routine.h"
#include "engine/ui/long_list.h"
#include "social/data/chat_loading.h"
#include "social/teams/chat/main_message.h"

namespace vantorel {

class ChatList : public Component {
    COMPONENT(ChatList, pattern, newest, older)
    ACTIONS(GoToBottom)

    Ref<MainMessage> pattern;
    Ref<Object> newest;  // a button that jumps to the newest message
    Ref<Object> older;   // says that older messages are on their way

    /// A reader near the end follows new messages. One who reads older ones or later requests to join is not disturbed.
    void show(std::vector<ChatMessage>, ChatLoading = ChatLoading::None);
    decltype(MainMessage::help) help;  // for all rows
    void clear() { show({}); }
    /// How many of the newest messages it needs. Each change costs time for all of them, and others may write all the
    /// time. It calls `wantMore` when the reader comes near the first one.
    size_t wanted() const { return wanted_; }
    std::function<void()> wantMore;
    void followNext() { follows_ = true; }
    void refresh() { list().refresh(); }
    void GoToBottom();
    int count() const { return int(messages_.size()); }

    void onEnable() override;

private:
    static constexpr size_t WantedAtOnce = 400;
    LongList& list() const { return object().need<LongList>(); }
    ScrollView& view() const { return object().need<ScrollView>(); }
    float hidden() const;    // how much longer the messages are than the view
    float distance() const;  // from the view's top to the list's
    /// Returns the distance at which the requests to join, below the newest message, take at most half of the view.
    float end() const;
    bool isAtEnd() const;  // or a little above it
    void scrollToEnd(float seconds = 0);
    /// Returns the message at the view's top, and how much of it is above. Below end(), it is the first request in view
    /// instead, because new messages come above that one.
    std::pair<ChatMessage, float> firstSeen() const;
    float heightOf(const MessageTypesClass&);
    Routine measure();
    Routine keepAgesCurrent();
    void layOut();
    void offerNewest();
    void askForMore();

    std::vector<ChatMessage> messages_;
    size_t wanted_ = WantedAtOnce;
    size_t measured_ = 0;         // the messages from here on have a row
    std::vector<float> heights_;  // of those in the list
    std::vector<ChatMessage> rows_;
    std::unordered_map<std::string, float> textHeights_;  // of the messages with words, by the text
    bool follows_ = true, listening_ = false;
    Routine measuring_, hidingNewest_, ages_;
};

}  // namespace vantorel
