#pragma once

namespace vexlor {

class Settings;

// Sounds when something that took long has ended, where the user wants that.
void NotifyBeep(Settings& settings);

}  // namespace vexlor
