#include "framework/logs/log_redactor.h"

#include <span>

#include "stage/core/enum.h"

namespace Foundation {

namespace {

constexpr std::string_view Hidden = "[hidden]";

// Endings of names whose values are secret, such as "longLivedToken", "access_token" or "serverKey".
constexpr std::string_view SecretNames[] = {"token", "jwt", "serverkey", "password", "secret", "credential",
    "credentials", "authorization", "cookie", "receipt", "signature", "signeddata", "signed_request", "email", "puid",
    "deep_link_value"};
// JSON members that contain messages between players, or data from the app store. Outside JSON, these words are
// harmless, as in "Message: timed out".
constexpr std::string_view PrivateMembers[] = {"message", "content", "body", "payload"};

bool IsNamePart(char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_' || c == '-'; }
bool IsMailPart(char c) { return IsNamePart(c) || c == '.' || c == '+' || c == '%'; }
// Whether the character can be between a name and its value, even in JSON inside JSON.
bool IsFiller(char c) { return c == ' ' || c == '"' || c == '\'' || c == '\\'; }

bool EndsLikeOneOf(std::span<const std::string_view> names, std::string_view name) {
    return std::ranges::any_of(names, [&](std::string_view ending) {
        return name.size() >= ending.size() &&
               stage::EqualIgnoringCase(name.substr(name.size() - ending.size()), ending);
    });
}

// A text in which parts are being hidden.
class Redacted {
public:
    explicit Redacted(std::string_view text) : _text(text) {}

    std::string_view Text() const { return _text; }
    // The end of the last part that was hidden.
    std::size_t Done() const { return _done; }

    std::size_t Hide(std::size_t begin, std::size_t end) {
        if (begin == end) return end;
        _out.append(_text, _done, begin - _done).append(Hidden);
        return _done = end;
    }

    std::string Take() && { return std::move(_out.append(_text, _done)); }

private:
    std::string_view _text;
    std::size_t _done = 0;
    std::string _out;
};

std::string HideQueries(std::string_view text) {
    Redacted out(text);
    for (std::size_t at = 0; (at = text.find("://", at)) != text.npos;) {
        const std::size_t end = std::min(text.find_first_of(" \t\r\n\"'\\<>", at), text.size());
        const std::size_t query = text.substr(0, end).find_first_of("?#", at);
        if (query != text.npos) out.Hide(query + 1, end);
        at = end;
    }
    return std::move(out).Take();
}

// Hides email addresses, passwords in web addresses, and the values of secrets.
class SecretHider {
public:
    explicit SecretHider(std::string_view text) : _text(text), _out(text) {}

    std::string Run() {
        // All secrets are next to one of these characters.
        for (std::size_t at = 0; (at = _text.find_first_of(":=@", at)) != _text.npos;) at = Look(at);
        return std::move(_out).Take();
    }

private:
    // If there is a secret next to this character, hides it. Returns the position at which the search continues.
    std::size_t Look(std::size_t at) {
        if (_text[at] == '@') return HideMail(at);
        if (_text.compare(at, 3, "://") == 0) return at + 3;
        const std::string_view name = NameBefore(at);
        const bool isMember = at > 0 && _text[at - 1] == '"';
        const bool isHidden = EndsLikeOneOf(SecretNames, name) || (isMember && EndsLikeOneOf(PrivateMembers, name));
        return isHidden ? HideValue(at + 1) : at + 1;
    }

    std::string_view NameBefore(std::size_t end) const {
        while (end > _out.Done() && IsFiller(_text[end - 1])) --end;
        std::size_t begin = end;
        while (begin > _out.Done() && IsNamePart(_text[begin - 1])) --begin;
        return _text.substr(begin, end - begin);
    }

    std::size_t HideValue(std::size_t begin) {
        for (;;) {
            begin = std::min(_text.find_first_not_of(" :=\"'\\", begin), _text.size());
            const std::size_t end = EndOfValue(begin);
            // In "Authorization: Bearer abc", the value is the second word.
            const std::string_view value = _text.substr(begin, end - begin);
            if (value != "Bearer" && value != "Basic") return _out.Hide(begin, end);
            begin = end;
        }
    }

    std::size_t EndOfValue(std::size_t begin) const {
        // A value in quotes ends only at the next quote. If the value is an object or a list, its end is hard to find,
        // so hide the rest of the line.
        const char before = _text[begin - 1];
        std::string_view ends = before == '"' ? "\"" : before == '\'' ? "'" : " \t\r\n,;&)]}";
        if (begin < _text.size() && (_text[begin] == '{' || _text[begin] == '[')) ends = "\n";
        std::size_t end = std::min(_text.find_first_of(ends, begin), _text.size());
        // A quote inside the value has a backslash. In nested JSON, every quote has one.
        const bool isNested = begin > 1 && _text[begin - 2] == '\\';
        while (ends == "\"" && !isNested && end > begin && end < _text.size() && _text[end - 1] == '\\')
            end = std::min(_text.find('"', end + 1), _text.size());
        return end;
    }

    std::size_t HideMail(std::size_t at) {
        std::size_t begin = at, end = at + 1;
        while (begin > _out.Done() && IsMailPart(_text[begin - 1])) --begin;
        while (end < _text.size() && IsMailPart(_text[end])) ++end;
        return begin < at && end > at + 1 ? _out.Hide(begin, end) : at + 1;
    }

    std::string_view _text;
    Redacted _out;
};

}  // namespace

std::string RedactLog(std::string text) { return SecretHider(HideQueries(text)).Run(); }

}  // namespace Foundation
