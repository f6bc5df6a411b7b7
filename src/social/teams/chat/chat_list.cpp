#include "social/teams/chat/chat_list.h"

#include <algorithm>
#include <numeric>
#include <tuple>

#include "engine/input/input.h"
#include "engine/scene/game.h"

namespace vantorel {

DEFINE_COMPONENT(ChatList)

namespace {

constexpr int MeasuredAtOnce = 20, MeasuredPerFrame = 10;
constexpr float NewestOffset = 200, NewestSeconds = 4;

bool isSame(const ChatMessage& a, const ChatMessage& b) {
    return a == b || (a->Messagetime == b->Messagetime && a->UserID == b->UserID);
}

/// Whatever their time, the team's founding stands at the beginning and requests to join at the end.
bool isBefore(const ChatMessage& a, const ChatMessage& b) {
    const auto place = [](const ChatMessage& message) {
        return std::tuple(message->type() != MessageType::StartNewTeamType,
                          message->type() == MessageType::RequestToJoinTeamType, message->Messagetime, message->UserID);
    };
    return place(a) < place(b);
}

}  // namespace

void ChatList::onEnable() {
    if (!listening_)
        view().scrolled.listen(*this, [this] {
            offerNewest();
            askForMore();
        });
    listening_ = true;
    ages_ = keepAgesCurrent();
    if (measured_ > 0) measuring_ = measure();
    newest->setActive(false);
}

float ChatList::hidden() const { return std::max(0.f, view().content->box().size().y - object().box().size().y); }
float ChatList::distance() const { return view().scrollPosition().y * hidden(); }
bool ChatList::isAtEnd() const { return rows_.empty() || hidden() - distance() <= object().box().size().y; }

std::pair<ChatMessage, float> ChatList::firstSeen() const {
    float top = list().before;
    const float offset = distance();
    for (size_t i = 0; i < rows_.size(); top += heights_[i++])
        if (top + heights_[i] > offset) return {rows_[i], offset - top};
    return {};
}

/// The newest messages show at once. The others follow when their texts have been measured, a few in each frame.
void ChatList::show(std::vector<ChatMessage> messages, ChatLoading loading) {
    const ChatMessage read = follows_ || isAtEnd() ? nullptr : firstSeen().first;
    const auto includesRead = [&](const ChatMessage& first) { return !read || !isBefore(read, first); };
    if (wantMore && messages.size() >= wanted_ && !includesRead(messages.front())) {
        wanted_ *= 2;
        return wantMore();
    }
    older->setActive(loading == ChatLoading::Older && !messages.empty());
    const size_t listed = messages_.size() - measured_;
    messages_ = std::move(messages);
    if (textHeights_.size() > 2 * messages_.size()) {  // most of them are of messages that are gone
        auto known = std::exchange(textHeights_, {});
        for (const ChatMessage& message : messages_) textHeights_.insert(known.extract(message->Message));
    }
    const size_t soon = std::max<size_t>(listed + 1, MeasuredAtOnce);
    measured_ = messages_.size() - std::min(messages_.size(), soon);
    if (measured_ == 0 || includesRead(messages_[measured_])) layOut();
    if (measured_ > 0 && !measuring_.running()) measuring_ = measure();
}

/// Measures each text once. The messages of a private chat get new records with each change.
float ChatList::heightOf(const MessageTypesClass& message) {
    if (message.type() != MessageType::ChatType) return pattern->heightFor(message);
    const auto [text, isNew] = textHeights_.try_emplace(message.Message);
    if (isNew) text->second = pattern->heightFor(message);
    return text->second;
}

Routine ChatList::measure() {
    while (measured_ > 0) {
        co_await nextFrame();
        if (mayBeTapped()) continue;
        for (int i = 0; i < MeasuredPerFrame && measured_ > 0; i++) heightOf(*messages_[--measured_]);
        if (measured_ == 0) layOut();  // which may ask for more
    }
}

/// Keeps the message at the top of the view where it is, unless the reader follows the chat.
void ChatList::layOut() {
    const bool follows = std::exchange(follows_, false) || isAtEnd();
    const auto [first, above] = firstSeen();
    const bool offersNewest = newest->active();

    rows_.assign(messages_.begin() + ptrdiff_t(measured_), messages_.end());
    heights_.clear();
    std::vector<std::string> ids;
    for (const ChatMessage& message : rows_) {
        heights_.push_back(heightOf(*message));
        ids.push_back(message->UserID);
    }
    list().lengthOf = [this](int index) { return heights_[size_t(index)]; };
    list().show(std::move(ids), [this](Object& row, int index) {
        auto& message = row.need<MainMessage>();
        message.help = help;
        message.UpdateData(rows_[size_t(index)]);
    });

    if (hidden() == 0) {
        view().reveal(*view().content);  // a longer list may have been scrolled before
    } else if (follows) {
        view().scrollTo({0, 1});
    } else if (first) {
        auto row = std::ranges::find_if(rows_, [&](const ChatMessage& each) { return isSame(each, first); });
        if (row == rows_.end())  // it was removed, so the next one takes its place
            row = std::ranges::find_if(rows_, [&](const ChatMessage& each) { return isBefore(first, each); });
        const float top = std::accumulate(heights_.begin(), heights_.begin() + (row - rows_.begin()), list().before);
        view().moveBy({0, std::min(top + above, hidden()) - distance()});
    }
    newest->setActive(offersNewest && hidden() - distance() > NewestOffset);
}

Routine ChatList::keepAgesCurrent() {
    for (;;) {
        co_await realSeconds(1);
        for (int i = 0; i < list().count(); i++)
            if (Object* const row = list().rowOf(i)) row->need<MainMessage>().showAge();
    }
}

/// Offers to jump to the newest message for some seconds after the player has scrolled away from it.
void ChatList::offerNewest() {
    newest->setActive(hidden() - distance() > NewestOffset);
    hidingNewest_.stop();
    hidingNewest_ = after(*this, NewestSeconds, [this] { newest->setActive(false); });
}

void ChatList::askForMore() {
    constexpr float Near = 10;  // views
    if (isAtEnd()) {
        wanted_ = WantedAtOnce;  // from the next change on
    } else if (wantMore && measured_ == 0 && messages_.size() >= wanted_ &&
               distance() < Near * object().box().size().y) {
        wanted_ = messages_.size() + WantedAtOnce;
        wantMore();
    }
}

bool ChatList::mayBeTapped() { return !std::ranges::all_of(state<Input>().touches(), &Touch::dragging); }

void ChatList::GoToBottom() { view().scrollTo({0, 1}, .5f); }

}  // namespace vantorel
