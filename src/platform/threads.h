#pragma once

#include <atomic>
#include <condition_variable>
#include <exception>
#include <functional>
#include <mutex>
#include <thread>

namespace vexlor {

// An event that releases one waiting thread, or the next one to wait, and is then reset.
class event_object {
 public:
  explicit event_object(bool signalled = false) : signalled_(signalled) {}
  void Set();
  void Reset();
  bool Wait(int milliseconds = -1);  // true when the event was set; -1 waits without limit

 private:
  std::mutex mutex_;
  std::condition_variable changed_;
  bool signalled_;
};

bool OnMainThread();

// Runs the call on the main thread and returns when it is done; what it throws is thrown here. The main thread
// serves these calls in its event loop and while it waits for a thread.
void Synchronize(const std::function<void()>& call);
void ServeSynchronizedCalls();

// The same in two steps, so that a thread goes on meanwhile. All calls of one thread are made in their order.
class SynchronizedCall {
 public:
  SynchronizedCall() = default;
  ~SynchronizedCall() { WaitUntilDone(); }
  SynchronizedCall(const SynchronizedCall&) = delete;
  SynchronizedCall& operator=(const SynchronizedCall&) = delete;

  void Start(std::function<void()> work);  // waits for the one before
  void Wait();

 private:
  friend void ServeSynchronizedCalls();
  void WaitUntilDone();

  std::function<void()> work_;
  std::exception_ptr error_;
  bool done_ = true;
};

// Runs the call on the main thread some time later, inside Guard.
void PostToMainThread(std::function<void()> call);

// Settings hold them as numbers from 0. Only idle and normal differ for certain: an ordinary user may not raise a
// priority.
enum class ThreadPriority { Idle, Lowest, Lower, Normal, Higher, Highest, TimeCritical };
// For the thread that calls it. It can't come back up.
void SetThreadPriority(ThreadPriority priority);

// A thread made to be derived from. It is created asleep; Resume starts it. The destructor of the derived class
// calls Stop, since Execute uses the members that go with it.
class WorkerThread {
 public:
  WorkerThread();
  virtual ~WorkerThread();
  WorkerThread(const WorkerThread&) = delete;
  WorkerThread& operator=(const WorkerThread&) = delete;

  void Resume();
  void Terminate() { terminated_ = true; }  // asks Execute to return
  bool Terminated() const { return terminated_; }
  bool Finished() const { return finished_; }
  void WaitFor();  // on the main thread this goes on serving synchronised calls
  void Stop() {
    Terminate();
    WaitFor();
  }

  void SetPriority(ThreadPriority priority) { priority_ = priority; }  // before Resume
  void SetFreeOnTerminate(bool free) { freeOnTerminate_ = free; }      // deleted on the main thread after its end

  std::function<void()> OnTerminate;  // runs on the main thread after Execute

 protected:
  virtual void Execute() = 0;

 private:
  void Run();

  std::thread thread_;
  ThreadPriority priority_ = ThreadPriority::Normal;
  bool freeOnTerminate_ = false;
  std::atomic<bool> started_ = false, terminated_ = false, finished_ = false;
};

}  // namespace vexlor
