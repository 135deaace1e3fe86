// JSON files that people write: comments are allowed, and what is wrong is logged with file, line and name.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "stage/core/describe.h"

namespace stage {

// Nothing, and a line in the log, when the text is no JSON.
std::optional<Json> ParseJsonFile(std::string_view text, std::string_view fileName);

// One line in the log for each problem.
void LogProblems(const ReadContext& context, std::string_view text, std::string_view fileName);

// What is wrong with a name that several registered classes have. Nothing for any other.
std::optional<std::string> AmbiguityOf(std::string_view className);

// The line, counted from 1, on which the value at a JSON pointer begins; that of its nearest parent when there is none.
int LineOf(std::string_view text, const std::string& pointer);

}  // namespace stage
