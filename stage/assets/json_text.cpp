/*
 * Parses JSON text and traces mistakes back to lines of it. ParseJsonFile logs a syntax error at
 * once, from the byte offset in the parser's exception. Problems that a ReadContext has collected
 * carry only a JSON pointer, so LogProblems has LineOf walk the raw text again with a Scanner, one
 * Enter for each step of the pointer. This needs the same text that was parsed, or the lines won't
 * match.
 */
#include "stage/assets/json_text.h"

#include <set>

#include "stage/core/json.h"
#include "stage/core/log.h"

namespace stage {

namespace {

int LineAt(std::string_view text, std::size_t position) {
    return 1 + static_cast<int>(std::count(text.begin(), text.begin() + std::min(position, text.size()), '\n'));
}

// A scanner that finds the position at which a value begins in JSON text. The text must be valid.
class Scanner {
public:
    // Outside ReadString, the position rests on the first character of a token or at the end,
    // never on a space or comment. Peek relies on this.
    explicit Scanner(std::string_view text) : _text(text) { SkipSpace(); }

    std::size_t Position() const { return _position; }

    // Enters the current object or list, and moves to the member or element called `step`. Sets `begin` to the position
    // of the member's name or of the element. Returns false if there is none.
    bool Enter(const std::string& step, std::size_t& begin) {
        const char open = Peek();
        if (open != '{' && open != '[') return false;
        Advance();
        for (std::size_t index = 0; Peek() != '}' && Peek() != ']'; ++index) {
            begin = _position;
            std::string name = std::to_string(index);
            if (open == '{') {
                name = ReadString();
                Advance();  // the colon
            }
            if (name == step) return true;
            SkipValue();
            if (Peek() == ',') Advance();
        }
        return false;
    }

private:
    // The end of the text looks like a closing bracket, so the loop in Enter stops there too.
    char Peek() const { return _position < _text.size() ? _text[_position] : ']'; }
    void Advance() {
        ++_position;
        SkipSpace();
    }

    void SkipSpace() {
        while (_position < _text.size()) {
            if (_text.substr(_position, 2) == "//") _position = std::min(_text.find('\n', _position), _text.size());
            else if (_text.substr(_position, 2) == "/*")
                _position = std::min(_text.find("*/", _position), _text.size() - 2) + 2;
            else if (std::isspace(static_cast<unsigned char>(_text[_position]))) ++_position;
            else return;
        }
    }

    // Expects the opening quote at the position. The slice keeps both quotes, so that the parser
    // can decode escapes and the name compares equal to a decoded pointer step.
    std::string ReadString() {
        const std::size_t begin = _position++;
        while (_position < _text.size() && _text[_position] != '"') _position += _text[_position] == '\\' ? 2 : 1;
        ++_position;
        const Json name = Json::parse(_text.substr(begin, _position - begin), nullptr, false);
        SkipSpace();
        return name.is_string() ? name.get<std::string>() : "";
    }

    // Moves to the comma or bracket after the value. For [1, [2]] the depth goes 1, 2, 1, 0, and
    // only at 0 can a comma end the value. Strings are read whole, so brackets inside them don't
    // count.
    void SkipValue() {
        int depth = 0;
        do {
            const char c = Peek();
            if (c == '"') {
                ReadString();
                continue;
            }
            if (c == '{' || c == '[') ++depth;
            if (c == '}' || c == ']') --depth;
            Advance();
        } while (
            _position < _text.size() && (depth > 0 || std::string_view(",}]").find(Peek()) == std::string_view::npos));
    }

    std::string_view _text;
    std::size_t _position = 0;
};

// Returns a short name for the place of a mistake: "_sprite", or "_icons/2" for an element of a list.
std::string NameOf(const std::string& pointer) {
    Json::json_pointer place(pointer);
    std::string name;
    while (!place.empty()) {
        const std::string step = place.back();
        place.pop_back();
        name = step + (name.empty() ? "" : "/") + name;
        // Indices alone say little, so steps are added up to the first that isn't a number:
        // "/_rows/2/_icon" gives "_icon". The pointer to the root gives an empty name.
        if (step.find_first_not_of("0123456789") != step.npos) break;
    }
    return name;
}

void LogProblem(std::string_view fileName, int line, const std::string& text) {
    LogError("[Assets] " + std::string(fileName) + ":" + std::to_string(line) + ": " + text);
}

}  // namespace

std::optional<Json> ParseJsonFile(std::string_view text, std::string_view fileName) {
    try {
        // The last two arguments make the parser throw on errors and ignore comments.
        return Json::parse(text, nullptr, true, true);
    } catch (const Json::parse_error& error) {
        // The error's text looks like this: "[json.exception…] parse error at line 3, column 7: syntax error while
        // parsing value - …"
        const std::string_view what = error.what();
        const std::size_t reason = what.find(" - ");
        // The byte counts from 1, and 0 means that it is unknown.
        LogProblem(fileName, LineAt(text, error.byte == 0 ? 0 : error.byte - 1),
            "this is no JSON" + (reason == what.npos ? "" : ": " + std::string(what.substr(reason + 3))));
        return std::nullopt;
    }
}

void LogProblems(const ReadContext& context, std::string_view text, std::string_view fileName) {
    for (const ReadContext::Problem& problem : context.Problems()) {
        const std::string name = NameOf(problem.place);
        LogProblem(
            fileName, LineOf(text, problem.place), name.empty() ? problem.text : "\"" + name + "\": " + problem.text);
    }
}

std::optional<std::string> AmbiguityOf(std::string_view className) {
    // The set drops repeated full names and sorts the choices, so the message doesn't depend on
    // the order of registration.
    std::set<std::string> fullNames;
    for (const TypeInfo* type : TypeInfo::All())
        if (type->Name() == className) fullNames.insert(type->FullName());
    if (fullNames.size() < 2) return std::nullopt;
    std::string choices;
    for (const std::string& fullName : fullNames) choices += (choices.empty() ? "" : " or ") + fullName;
    return "this name is ambiguous: write " + choices;
}

int LineOf(std::string_view text, const std::string& pointer) {
    std::vector<std::string> steps;
    for (Json::json_pointer rest(pointer); !rest.empty(); rest.pop_back()) steps.insert(steps.begin(), rest.back());
    Scanner scanner(text);
    std::size_t found = scanner.Position();
    for (const std::string& step : steps) {
        std::size_t begin = 0;
        if (!scanner.Enter(step, begin)) break;
        found = begin;
    }
    return LineAt(text, found);
}

}  // namespace stage
