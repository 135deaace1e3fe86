// Reads the tables that features keep in JSON files.
#pragma once

#include <stdexcept>
#include <string>

#include <google/protobuf/util/json_util.h>

namespace practice {

// Throws if there is a mistake in the text. `file` is the name for the error message.
template <class TTable>
TTable ReadTable(const std::string& file, const char* text) {
    TTable table;
    const auto status = google::protobuf::util::JsonStringToMessage(text, &table);
    if (!status.ok()) throw std::runtime_error(file + ": " + status.ToString());
    return table;
}

}  // namespace practice
