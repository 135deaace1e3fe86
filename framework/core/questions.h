// An older answer takes nothing back. Answers pass each other, and one that was lost comes again as it was: so a
// feature numbers its questions, and knows of each answer what has happened since it asked. It also counts refusals:
// what the server would not tell at first is asked for again, later each time.
//
//     Emit<…>(request, WhileAlive([this, question = _questions.Ask()](const auto& answer) {
//         if (answer.Failed()) return _questions.AskAgainLater(*this, question, [this] { Fetch(); });
//         if (_questions.HasNewsSince(question)) return Fetch();
//         if (_questions.Accept(question)) Apply(answer.Data());
//     }));
//     _questions.NoteNews();  // where a push or a claim changes the same
#pragma once

#include <functional>
#include <map>
#include <string>

namespace Foundation {

class BaseFeature;

class Questions {
public:
    int Ask() { return ++_latest; }

    // For whoever waits for the answer to his latest question, and takes no other.
    bool IsLatest(int question) const { return question == _latest; }
    // For whoever takes the newest that has come so far: false when the answer to a later question was accepted.
    bool Accept(int question) {
        if (question <= _accepted) return false;
        _accepted = question;
        return true;
    }

    // Something has changed that answers on their way may not know: all that they tell, or what they tell of one id.
    void NoteNews(const std::string& id = {}) { _latestBeforeNews[id] = _latest; }
    bool HasNewsSince(int question, const std::string& id = {}) const {
        const auto news = _latestBeforeNews.find(id);
        return news != _latestBeforeNews.end() && question <= news->second;
    }

    // A minute after a refusal, and twice as long after each further one in a row, up to an hour: another server may
    // never answer. Only for the last one refused, and while the feature lives that these questions belong to.
    void AskAgainLater(BaseFeature& feature, int question, std::function<void()> ask);

private:
    int _latest = 0, _accepted = 0, _refused = 0;
    double _secondsToWait = 0;
    std::map<std::string, int> _latestBeforeNews;
};

}  // namespace Foundation
