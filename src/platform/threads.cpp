#include "platform/threads.h"

#include <sys/resource.h>
#include <unistd.h>

#include <deque>

#include "platform/errors.h"

namespace vexlor {

void event_object::Set() {
  std::lock_guard lock(mutex_);
  signalled_ = true;
  changed_.notify_one();
}

void event_object::Reset() {
  std::lock_guard lock(mutex_);
  signalled_ = false;
}

bool event_object::Wait(int milliseconds) {
  std::unique_lock lock(mutex_);
  auto signalled = [this] { return signalled_; };
  if (milliseconds < 0)
    changed_.wait(lock, signalled);
  else if (!changed_.wait_for(lock, std::chrono::milliseconds(milliseconds), signalled))
    return false;
  signalled_ = false;
  return true;
}

namespace {

const std::thread::id mainThread = std::this_thread::get_id();

// One queue for all threads: a thread that the main thread waits for may itself wait for others.
struct Queue {
  std::mutex mutex;
  std::condition_variable changed;  // a call came or was done, or a thread ended
  std::deque<SynchronizedCall*> calls;
};
// Never destroyed, for at the end of the process a thread may still wait in it.
Queue& queue = *new Queue;

// While the main thread can't, another one may serve the calls.
thread_local bool serving = false;

}  // namespace

bool OnMainThread() {
  return std::this_thread::get_id() == mainThread;
}

void Synchronize(const std::function<void()>& call) {
  if (OnMainThread() || serving) return call();
  SynchronizedCall entry;
  entry.Start(std::cref(call));
  entry.Wait();
}

void SynchronizedCall::Start(std::function<void()> work) {
  Wait();
  work_ = std::move(work);
  {
    std::lock_guard lock(queue.mutex);
    done_ = false;
    queue.calls.push_back(this);
    queue.changed.notify_all();
  }
  if (qApp) QMetaObject::invokeMethod(qApp, ServeSynchronizedCalls, Qt::QueuedConnection);
}

void SynchronizedCall::Wait() {
  WaitUntilDone();
  if (error_) std::rethrow_exception(std::exchange(error_, nullptr));
}

void SynchronizedCall::WaitUntilDone() {
  std::unique_lock lock(queue.mutex);
  queue.changed.wait(lock, [this] { return done_; });
}

void ServeSynchronizedCalls() {
  const QScopedValueRollback inCall(serving, true);
  std::unique_lock lock(queue.mutex);
  while (!queue.calls.empty()) {
    SynchronizedCall* call = queue.calls.front();
    queue.calls.pop_front();
    lock.unlock();
    try {
      call->work_();
    } catch (...) {
      call->error_ = std::current_exception();
    }
    lock.lock();
    call->done_ = true;
    queue.changed.notify_all();
  }
}

void PostToMainThread(std::function<void()> call) {
  if (qApp)
    QMetaObject::invokeMethod(
        qApp, [call = std::move(call)] { Guard(call); }, Qt::QueuedConnection);
}

WorkerThread::WorkerThread() = default;

WorkerThread::~WorkerThread() {
  Stop();
  if (thread_.get_id() == std::this_thread::get_id())
    thread_.detach();
  else if (thread_.joinable())
    thread_.join();
}

void WorkerThread::Resume() {
  if (started_.exchange(true)) return;
  thread_ = std::thread([this] { Run(); });
}

void SetThreadPriority(ThreadPriority priority) {
  constexpr int niceness[] = {19, 10, 5, 0, 0, 0, 0};
  setpriority(PRIO_PROCESS, gettid(), niceness[static_cast<int>(priority)]);
}

void WorkerThread::Run() {
  SetThreadPriority(priority_);
  if (!terminated_) Guard([this] { Execute(); });
  if (OnTerminate) Guard([this] { Synchronize(OnTerminate); });
  if (freeOnTerminate_) PostToMainThread([this] { delete this; });
  std::lock_guard lock(queue.mutex);
  finished_ = true;
  queue.changed.notify_all();
}

void WorkerThread::WaitFor() {
  if (!started_ || thread_.get_id() == std::this_thread::get_id()) return;
  std::unique_lock lock(queue.mutex);
  while (!finished_) {
    queue.changed.wait(lock, [this] { return finished_ || (OnMainThread() && !queue.calls.empty()); });
    if (finished_) return;
    lock.unlock();
    ServeSynchronizedCalls();
    lock.lock();
  }
}

}  // namespace vexlor
