#pragma once

namespace vexlor {

class TORVConfigFile;

// Brings settings of an older version to the present layout, step by step; empty ones only get its tag. Raises when
// they come from a version that this one doesn't know. True when something was changed.
bool MigrateEnvironmentRegistry(TORVConfigFile& settings);

}  // namespace vexlor
