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

bool isRequestToJoin(const ChatMessage& message) { return message->type() == MessageType::RequestToJoinTeamType; }

bool isSame(const ChatMessage& a, const ChatMessage& b) {
    return a == b || (a->Messagetime == b->Messagetime && a->UserID == b->UserID);
}

/// Whatever their time, the team's founding stands at the beginning and requests to join at the end.
bool isBefore(const ChatMessage& a, const ChatMessage& b) {
    const auto place = [](const ChatMessage& message) {
        return std::tuple(message->type() != MessageType::StartNewTeamType, isRequestToJoin(message),
                          message->Messagetime, message->UserID);
    };
    return place(a) < place(b);
}

/// Returns how many messages stand above the requests to join.
size_t countAboveRequests(const std::vector<ChatMessage>& messages) {
    size_t count = messages.size();
    while (count > 0 && isRequestToJoin(messages[count - 1])) count--;
    return count;
}
ChatMessage newestIn(const std::vector<ChatMessage>& messages) {
    const size_t count = countAboveRequests(messages);
    return count > 0 ? messages[count - 1] : nullptr;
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
float ChatList::end() const {
    const auto firstRequest = heights_.begin() + ptrdiff_t(countAboveRequests(rows_));
    const float messages = std::accumulate(heights_.begin(), firstRequest, list().before);
    return std::clamp(messages - object().box().size().y / 2, 0.f, hidden());
}
bool ChatList::isAtEnd() const {
    const float above = end() - std::min(distance(), hidden());
    return rows_.empty() || (above > -1 && above <= object().box().size().y);
}

std::pair<ChatMessage, float> ChatList::firstSeen() const {
    float top = list().before;
    const float offset = distance();
    const bool isBelowEnd = offset > end();
    for (size_t i = 0; i < rows_.size(); top += heights_[i++])
        if (top + heights_[i] > offset && (!isBelowEnd || isRequestToJoin(rows_[i]))) return {rows_[i], offset - top};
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
    const size_t requests = messages_.size() - countAboveRequests(messages_);
    const size_t soon = std::max(listed + 1, requests + MeasuredAtOnce);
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
        if (LongList::mayBeTapped()) continue;
        for (int i = 0; i < MeasuredPerFrame && measured_ > 0; i++) heightOf(*messages_[--measured_]);
        if (measured_ == 0) layOut();  // which may ask for more
    }
}

/// Keeps the message at the top of the view where it is, unless the reader is at the end, or near it when somebody
/// writes. Much else changes all the time, such as the team's score or what a friend has read. Whoever has scrolled up
/// by a quarter of the view wants to stay there, and whoever is on the way to the end wants to get there.
void ChatList::layOut() {
    constexpr float AtEnd = 1, NearEnd = .25f;
    const bool mustFollow = std::exchange(follows_, false);
    const float left = end() - std::min(distance() + view().remaining().y, hidden());
    const bool wasNearEnd = rows_.empty() || (left > -AtEnd && left <= NearEnd * object().box().size().y);
    const bool wasAtEnd = std::abs(end() - distance()) <= AtEnd;
    const ChatMessage last = newestIn(rows_);
    const auto [first, above] = firstSeen();
    const bool offersNewest = newest->active();

    rows_.assign(messages_.begin() + ptrdiff_t(measured_), messages_.end());
    const ChatMessage now = newestIn(rows_);
    const bool hasNews = !last || !now || !isSame(last, now);
    const bool follows = mustFollow || (wasNearEnd && (wasAtEnd || hasNews));
    heights_.clear();
    std::vector<std::string> ids;
    for (const ChatMessage& message : rows_) {
        heights_.push_back(heightOf(*message));
        ids.push_back(message->UserID + nameOf(message->type()));  // whose next row may offer something else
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
        scrollToEnd();
    } else if (first) {
        auto row = std::ranges::find_if(rows_, [&](const ChatMessage& each) { return isSame(each, first); });
        if (row == rows_.end())  // it was removed, so the next one takes its place
            row = std::ranges::find_if(rows_, [&](const ChatMessage& each) { return isBefore(first, each); });
        const float top = std::accumulate(heights_.begin(), heights_.begin() + (row - rows_.begin()), list().before);
        view().moveBy({0, std::min(top + above, hidden()) - distance()});
    }
    newest->setActive(offersNewest && end() - distance() > NewestOffset);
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
    newest->setActive(end() - distance() > NewestOffset);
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

void ChatList::scrollToEnd(float seconds) { view().scrollTo({0, end() / std::max(1.f, hidden())}, seconds); }
void ChatList::GoToBottom() { scrollToEnd(.5f); }

}  // namespace vantorel
