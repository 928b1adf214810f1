#pragma once

namespace vexlor {

// Base of a class whose objects leave the table of handles by themselves when they die, whether scripts know their
// number or plug-ins their address. All others must be taken out before.
class KnownByNumber {
 public:
  KnownByNumber() = default;
  KnownByNumber(const KnownByNumber&) {}
  KnownByNumber& operator=(const KnownByNumber&) { return *this; }

 protected:
  ~KnownByNumber();

 private:
  friend class HandleTable;
  const void* object_ = nullptr;  // as it stands in the table
};

}  // namespace vexlor
