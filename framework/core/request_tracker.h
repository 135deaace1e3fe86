// Keeps outdated answers from overwriting newer data. Answers can arrive in the wrong order, and if an answer is lost,
// the server later sends it again unchanged. So a feature numbers its requests, and can tell for each answer what has
// changed since the request was sent. Fetch repeats requests that fail, after longer and longer pauses.
//
//     _requestTracker.Fetch<…>(*this, request, [this](const auto& answer) { Apply(answer.Data()); });
//     _requestTracker.NoteChange();  // when a push or a claim has changed the same data
//
// A feature sends the request itself if an answer must not replace all of its data. For example, a friend who has just
// been added must stay in the list:
//
//     Emit<…>(request, WhileAlive([this, requestNumber = _requestTracker.BeginRequest()](const auto& answer) {
//         if (answer.Failed()) return _requestTracker.RetryLater(*this, requestNumber, [this] { Fetch(); });
//         if (_requestTracker.Accept(requestNumber)) Apply(answer.Data(), requestNumber);
//     }));
#pragma once

#include <functional>
#include <map>
#include <string>
#include <utility>

#include "framework/core/result.h"
#include "stage/core/late_callback.h"

namespace Foundation {

class BaseFeature;
class ISocketService;

class RequestTracker {
public:
    // Sends the request and applies its answer. If the data changes before the answer arrives, ignores the answer and
    // sends the request again. `onComplete` is called once, even if the server refuses, but not if the feature has been
    // disposed.
    template <class TAnswer, class TFeature, class TRequest, class TApply>
    void Fetch(TFeature& feature, const TRequest& request, TApply apply, ResultCallback onComplete = {}) {
        const auto fetch = [this, &feature, request, apply](
                               ResultCallback done) { Fetch<TAnswer>(feature, request, apply, std::move(done)); };
        const auto socket = feature.GetServiceResolver()->template Require<ISocketService>();
        socket->template Emit<TAnswer>(request,
            stage::InAnyCase([this, &feature, owner = feature.shared_from_this(), requestNumber = BeginRequest(), fetch,
                                 apply, onComplete = std::move(onComplete)](const auto& answer) {
                if (owner->IsDisposed()) return;
                if (answer.Failed()) RetryLater(feature, requestNumber, [fetch] { fetch({}); });
                else if (HasChangedSince(requestNumber)) return fetch(onComplete);
                else if (Accept(requestNumber)) apply(answer);
                if (onComplete) onComplete(answer);
            }));
    }

    int BeginRequest() { return ++_latest; }

    // Whether this is the latest request. Use this if a feature ignores the answers to all earlier requests.
    bool IsLatest(int requestNumber) const { return requestNumber == _latest; }
    // Returns false if the answer to a later request has already been accepted. Use this if a feature applies every
    // answer that is newer than the last one.
    bool Accept(int requestNumber) {
        if (requestNumber <= _accepted) return false;
        _accepted = requestNumber;
        _secondsToWait = 0;
        return true;
    }

    // Call this when something other than an answer has changed the data, such as a push. Answers to earlier requests
    // are then outdated. With an id, only the entry with this id has changed.
    void NoteChange(const std::string& id = {}) { _latestBeforeChange[id] = _latest; }
    bool HasChangedSince(int requestNumber, const std::string& id = {}) const {
        const auto change = _latestBeforeChange.find(id);
        return change != _latestBeforeChange.end() && requestNumber <= change->second;
    }

    // Calls `ask` after a minute. After each further failure, the pause is twice as long, up to an hour, because some
    // servers may never answer this request. Doesn't call `ask` if the feature has been disposed or has sent a newer
    // request in the meantime.
    void RetryLater(BaseFeature& feature, int requestNumber, std::function<void()> ask);

private:
    int _latest = 0, _accepted = 0;
    // The pause after the last failure.
    double _secondsToWait = 0;
    std::map<std::string, int> _latestBeforeChange;
};

}  // namespace Foundation
