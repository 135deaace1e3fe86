// An older answer takes nothing back. Answers pass each other, and one that was lost comes again as it was: so a
// feature numbers its questions, and knows of each answer what has happened since it asked. What the server would not
// tell at first is asked for again, later each time.
//
//     _questions.Fetch<…>(*this, request, [this](const auto& answer) { Apply(answer.Data()); });
//     _questions.NoteNews();  // where a push or a claim changes the same
//
// Who keeps part of what he knows, such as a friend who has just been made, asks by himself:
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
    // Asks until there is an answer that nothing has overtaken, and applies it. `onComplete` is called once, also when
    // the server refuses.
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

    // For whoever waits for the answer to his latest question, and takes no other.
    bool IsLatest(int question) const { return question == _latest; }
    // For whoever takes the newest that has come so far: false when the answer to a later question was accepted.
    bool Accept(int question) {
        if (question <= _accepted) return false;
        _accepted = question;
        _secondsToWait = 0;
        return true;
    }

    // Something has changed that answers on their way may not know: all that they tell, or what they tell of one id.
    void NoteNews(const std::string& id = {}) { _latestBeforeNews[id] = _latest; }
    bool HasNewsSince(int question, const std::string& id = {}) const {
        const auto news = _latestBeforeNews.find(id);
        return news != _latestBeforeNews.end() && question <= news->second;
    }

    // A minute after a refusal, and twice as long after each further one, up to an hour: another server may never
    // answer. Only while the feature lives that these questions belong to, and nobody has asked since.
    void AskAgainLater(BaseFeature& feature, int question, std::function<void()> ask);

private:
    int _latest = 0, _accepted = 0;
    // After the last refusal.
    double _secondsToWait = 0;
    std::map<std::string, int> _latestBeforeNews;
};

}  // namespace Foundation
