#pragma once

#include "platform/errors.h"

namespace vexlor {

// Ends an operation that the user has called off. Guard keeps quiet about it.
VEXLOR_EXCEPTION(EAbort, Exception);

}  // namespace vexlor
