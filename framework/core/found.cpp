/*
 * Builds the exceptions that Found and FoundData throw when an empty result is used; merely
 * testing a result never gets here.
 */
#include "framework/core/found.h"

#include <stdexcept>

#include "framework/logs/type_name.h"

namespace Foundation {

void ThrowNotFound(const std::type_info& type) {
    throw std::runtime_error(FullName(type) + " is required, but there is none");
}

void ThrowNoData(const std::type_info& type) {
    throw std::runtime_error("there is no " + FullName(type) +
                             " yet. The rows of a list get their data after OnViewLoaded: they override InjectData");
}

}  // namespace Foundation
