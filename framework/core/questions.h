// Keeps outdated answers from overwriting newer data. Answers can overtake each other, and the server repeats a lost
// one unchanged. So a feature numbers its requests, and can tell for each answer what has changed since the request was
// sent. A request that the server refuses is sent again, after longer and longer pauses.
//
//     _questions.Fetch<…>(*this, request, [this](const auto& answer) { Apply(answer.Data()); });
//     _questions.NoteNews();  // when a push or a claim has changed the same data
//
// A feature that has to keep part of its data when an answer comes, such as a friend who has just been added, sends the
// request itself:
//
//     Emit<…>(request, WhileAlive([this, question = _questions.Ask()](const auto& answer) {
//         if (answer.Failed()) return _questions.AskAgainLater(*this, question, [this] { Fetch(); });
//         if (_questions.Accept(question)) Apply(answer.Data(), question);
//     }));
#pragma once

#include <functional>
#include <map>
#include <string>
#include <utility>

#include "framework/core/result.h"

namespace Foundation {

class BaseFeature;
class ISocketService;

class Questions {
public:
    // Sends the request and applies the answer. If the data has changed in the meantime, sends the request again first.
    // `onComplete` is called once, even if the server refuses.
    template <class TAnswer, class TFeature, class TRequest, class TApply>
    void Fetch(TFeature& feature, const TRequest& request, TApply apply, ResultCallback onComplete = {}) {
        const auto fetch = [this, &feature, request, apply](
                               ResultCallback done) { Fetch<TAnswer>(feature, request, apply, std::move(done)); };
        const auto socket = feature.GetServiceResolver()->template Require<ISocketService>();
        socket->template Emit<TAnswer>(
            request, [this, &feature, owner = feature.shared_from_this(), question = Ask(), fetch, apply,
                         onComplete = std::move(onComplete)](const auto& answer) {
                if (owner->IsDisposed()) return;
                if (answer.Failed()) AskAgainLater(feature, question, [fetch] { fetch({}); });
                else if (HasNewsSince(question)) return fetch(onComplete);
                else if (Accept(question)) apply(answer);
                if (onComplete) onComplete(answer);
            });
    }

    int Ask() { return ++_latest; }

    // Whether this is the latest request. For features that ignore the answers to all earlier ones.
    bool IsLatest(int question) const { return question == _latest; }
    // Returns false if the answer to a later request has already been accepted. For features that apply every answer
    // that is newer than the last one.
    bool Accept(int question) {
        if (question <= _accepted) return false;
        _accepted = question;
        _secondsToWait = 0;
        return true;
    }

    // Notes a change that answers to earlier requests may not contain yet. With an id, only what they say about this id
    // is outdated.
    void NoteNews(const std::string& id = {}) { _latestBeforeNews[id] = _latest; }
    bool HasNewsSince(int question, const std::string& id = {}) const {
        const auto news = _latestBeforeNews.find(id);
        return news != _latestBeforeNews.end() && question <= news->second;
    }

    // Calls `ask` a minute after a refusal, and after twice as long for each further one, up to an hour: some servers
    // may never answer this request. Doesn't call it if the feature has been disposed by then, or has sent a newer
    // request.
    void AskAgainLater(BaseFeature& feature, int question, std::function<void()> ask);

private:
    int _latest = 0, _accepted = 0;
    // The pause after the last refusal.
    double _secondsToWait = 0;
    std::map<std::string, int> _latestBeforeNews;
};

}  // namespace Foundation
