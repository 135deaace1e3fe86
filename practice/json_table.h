// The tables that features have in JSON files beside them.
#pragma once

#include <stdexcept>
#include <string>

#include <google/protobuf/util/json_util.h>

namespace practice {

// Throws at a mistake. `file` is how the error calls it.
template <class TTable>
TTable ReadTable(const std::string& file, const char* text) {
    TTable table;
    const auto status = google::protobuf::util::JsonStringToMessage(text, &table);
    if (!status.ok()) throw std::runtime_error(file + ": " + status.ToString());
    return table;
}

}  // namespace practice
