// Reads JSON files that are written by hand. They may contain comments. Mistakes are logged with the file, the line and
// the name of the field.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "stage/core/describe.h"

namespace stage {

// Parses a JSON file. If it isn't valid, logs why and returns nullopt.
std::optional<Json> ParseJsonFile(std::string_view text, std::string_view fileName);

// Logs each problem on its own line.
void LogProblems(const ReadContext& context, std::string_view text, std::string_view fileName);

// Returns an error message if several registered classes share this name. Nullopt for any other name.
std::optional<std::string> AmbiguityOf(std::string_view className);

// Returns the line, counted from 1, on which the value at a JSON pointer begins. If there is no such value, returns the
// line of the closest parent that exists.
int LineOf(std::string_view text, const std::string& pointer);

}  // namespace stage
