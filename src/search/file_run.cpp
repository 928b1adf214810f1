#include "search/file_run.h"

#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {

namespace {

constexpr int kTick = 15;                  // milliseconds
constexpr int kPatience = 3000;            // after the user has stopped it
constexpr std::size_t kShare = 16;         // files that a worker takes at a time
constexpr std::size_t kBatch = 100000;     // hits that the message list takes at a time
constexpr std::size_t kBacklog = 1000000;  // hits after which the workers wait for the list

}  // namespace

FileRun::FileRun(Steps steps, bool inOrder, int maxThreads)
    : steps_(std::move(steps)), inOrder_(inOrder), timer_(kTick) {
  timer_.OnTimer = [this] { Tick(); };
  int count = std::max(QThread::idealThreadCount(), 1);
  if (maxThreads > 0) count = std::min(count, maxThreads);
  workers_ = count;
  threads_.emplace_back([this] {
    Guard([this] { steps_.feed([this](Files files) { return AddFiles(std::move(files)); }); });
    std::lock_guard lock(mutex_);
    feeding_ = false;
    changed_.notify_all();
  });
  for (int i = 0; i < count; ++i) threads_.emplace_back([this] { WorkOn(); });
}

FileRun::~FileRun() {
  Stop();
  for (std::thread& thread : threads_) thread.join();
}

void FileRun::Stop() {
  std::lock_guard lock(mutex_);
  if (!stopped_) sinceStop_.start();
  stopped_ = true;
  open_ -= static_cast<int>(files_.size());
  files_.clear();
  changed_.notify_all();
}

void FileRun::Add(RunFile file) {
  AddFiles({std::move(file)});
}

bool FileRun::AddFiles(Files files) {
  std::lock_guard lock(mutex_);
  if (stopped_) return false;
  for (RunFile& file : files) files_.emplace_back(added_++, std::move(file));
  open_ += static_cast<int>(files.size());
  files.size() == 1 ? changed_.notify_one() : changed_.notify_all();
  return true;
}

std::string FileRun::CurrentFile() {
  std::lock_guard lock(mutex_);
  return currentFile_;
}

void FileRun::WorkOn() {
  std::unique_lock lock(mutex_);
  for (;;) {
    changed_.wait(lock,
                  [this] { return stopped_ || (!files_.empty() && waiting_ < kBacklog) || (!feeding_ && open_ == 0); });
    if (files_.empty()) {
      if (stopped_ || (!feeding_ && open_ == 0)) return;
      continue;
    }
    // Several at once, so that the workers seldom wait for one another; fewer towards the end, where they share it.
    const std::size_t count = std::clamp<std::size_t>(files_.size() / workers_, 1, kShare);
    std::vector<std::pair<int, RunFile>> share(std::make_move_iterator(files_.begin()),
                                               std::make_move_iterator(files_.begin() + count));
    files_.erase(files_.begin(), files_.begin() + count);
    for (const auto& [number, file] : share) busy_.insert(number);
    currentFile_ = share.front().second.path;
    lock.unlock();
    std::vector<RunResult> results;
    for (const auto& [number, file] : share) {
      RunResult& result = results.emplace_back();
      if (stopped_) continue;
      try {
        result = steps_.work(file);
      } catch (const Exception& error) {
        result.error = error.Message();
      } catch (const std::exception& error) {  // no memory for a huge file
        result.error = FromUtf8(file.path) + ": " + error.what();
      }
    }
    lock.lock();
    for (std::size_t i = 0; i < share.size(); ++i) {
      busy_.erase(share[i].first);
      waiting_ += results[i].hits;
      if (results[i].IsEmpty())
        --open_;
      else
        results_.emplace(share[i].first, std::move(results[i]));
    }
    if (open_ == 0) changed_.notify_all();
  }
}

std::vector<RunResult> FileRun::TakeResults(int& files) {
  std::vector<RunResult> ready;
  std::size_t hits = 0;
  while (!results_.empty() && hits < kBatch) {
    const auto first = results_.begin();
    if (inOrder_ && !busy_.empty() && *busy_.begin() < first->first) break;
    RunResult& result = first->second;
    hits += result.hits;
    // What is done with a file on the main thread may take long.
    const bool last = result.finish != nullptr;
    ready.push_back(std::move(result));
    results_.erase(first);
    ++files;
    if (last) break;
  }
  waiting_ -= hits;
  return ready;
}

void FileRun::Tick() {
  // What is done with the results may ask the user something, and time goes on meanwhile.
  if (delivering_) return;
  std::unique_lock lock(mutex_);
  const bool done = !feeding_ && open_ == 0, late = stopped_ && sinceStop_.hasExpired(kPatience);
  if (late) busy_.clear();  // what else has been done is still delivered
  if (done || (late && results_.empty())) {
    stuck_ = !done;
    lock.unlock();
    timer_.SetEnabled(false);
    const auto end = std::move(steps_.end);
    return end(stopped_);
  }
  delivering_ = true;
  const auto delivered = qScopeGuard([this] { delivering_ = false; });
  QElapsedTimer time;
  time.start();
  int files = 0;
  std::vector<RunResult> ready;
  while (!time.hasExpired(kTick) && !(ready = TakeResults(files)).empty()) {
    lock.unlock();
    // What is delivered may bring further files up, so these count until then.
    const auto count = qScopeGuard([&] {
      lock.lock();
      open_ -= std::exchange(files, 0);
      changed_.notify_all();
    });
    steps_.deliver(std::move(ready));
  }
  timer_.SetInterval(results_.empty() || ready.empty() ? kTick : 1);
}

}  // namespace vexlor
