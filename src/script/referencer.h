#pragma once

#include <cstdint>

namespace vexlor {

// Counts the holders of a unit or object. The last one to go ends its life: first BeforeDestruction, then, when
// nobody else owns it, ReleaseReferences and the destructor.
class TReferencer {
 public:
  virtual ~TReferencer() = default;
  virtual void BeforeDestruction() {}
  virtual void ReleaseReferences() {}

  void AddRef(int32_t n = 1) { FRefCount += n; }
  // True when the object is gone.
  bool Release(int32_t n = 1) {
    FRefCount -= n;
    return FRefCount <= 0 && End();
  }
  int32_t RefCount() const { return FRefCount; }

  bool owned = true;

 protected:
  int32_t FRefCount = 1;

 private:
  bool End();
  bool EndNow();
};

}  // namespace vexlor
