#include "documents/read_ahead.h"

#include <sys/stat.h>

#include "foundation/char_code_settings.h"
#include "platform/errors.h"
#include "platform/read_file.h"
#include "platform/text.h"

namespace vexlor {

namespace {

constexpr size_t kWaitingBytesMax = 64 << 20;
// A file on a disk that has stopped answering is no reason to stop the program.
constexpr auto kPatience = std::chrono::seconds(1);

std::unique_ptr<ReadAheadFile> Read(const std::string& fileName, const std::string& charCode,
                                    const TTextConverter* converter) {
  auto file = std::make_unique<ReadAheadFile>();
  file->text = ReadWholeFile(fileName);
  if (!converter) return file;
  file->converter = *converter;
  file->converter.Recognize(charCode, file->text);
  if (file->converter.WasBinary) return file;
  file->text = file->converter.ToInternal(file->text, &file->lineEnds);
  if (!charCode.empty() && !file->lineEnds.empty()) file->converter.LineBreak = file->lineEnds.back();
  file->converted = true;
  return file;
}

}  // namespace

TFileReadAheadThread::TFileReadAheadThread() : thread_([this] { Execute(); }) {}

TFileReadAheadThread::~TFileReadAheadThread() {
  {
    std::lock_guard lock(mutex_);
    ending_ = true;
  }
  work_.notify_all();
  thread_.join();
}

void TFileReadAheadThread::SetOptions(TORVConfigElement& options) {
  std::lock_guard lock(mutex_);
  recognize_ = CharCodeSettings(options).RecognizeCharCode;
  converter_.LoadSettings(options);
}

void TFileReadAheadThread::StartConversion() {
  std::lock_guard lock(mutex_);
  convert_ = true;
}

void TFileReadAheadThread::AddFile(const std::string& fileName, bool urgent, const std::string& charCode) {
  {
    std::lock_guard lock(mutex_);
    auto [entry, added] = entries_.try_emplace(fileName);
    entry->second.charCode = charCode;
    if (!added) return;
    urgent ? requests_.push_front(fileName) : requests_.push_back(fileName);
  }
  work_.notify_one();
}

TFileReadAheadThread::State TFileReadAheadThread::StateOf(const std::string& fileName) {
  struct stat file;
  if (stat(ToUtf8(fileName).c_str(), &file) != 0) return {};
  return {file.st_dev, file.st_ino, file.st_size, file.st_mtim.tv_sec * 1'000'000'000ll + file.st_mtim.tv_nsec};
}

void TFileReadAheadThread::Execute() {
  std::unique_lock lock(mutex_);
  for (;;) {
    work_.wait(lock, [this] { return ending_ || (!requests_.empty() && waitingBytes_ < kWaitingBytesMax); });
    if (ending_) return;
    const std::string name = std::move(requests_.front());
    requests_.pop_front();
    auto entry = entries_.find(name);
    // Someone could not wait and has read it, or it was queued again meanwhile.
    if (entry == entries_.end() || entry->second.file) continue;
    entry->second.reading = true;
    const std::string charCode = entry->second.charCode;
    const TTextConverter converter = converter_;
    const bool convert = convert_ && recognize_;

    lock.unlock();
    const State state = StateOf(name);
    std::unique_ptr<ReadAheadFile> file;
    try {
      file = Read(name, charCode, convert ? &converter : nullptr);
    } catch (...) {  // no memory, too
      // Whoever opens the file will learn why.
    }
    lock.lock();

    entry = entries_.find(name);
    if (file) {
      waitingBytes_ += file->text.size();
      entry->second = {charCode, false, state, std::move(file)};
    } else {
      entries_.erase(entry);
    }
    read_.notify_all();
  }
}

std::unique_ptr<ReadAheadFile> TFileReadAheadThread::Fetch(const std::string& fileName) {
  std::unique_lock lock(mutex_);
  const bool settled = read_.wait_for(lock, kPatience, [&] {
    auto entry = entries_.find(fileName);
    return entry == entries_.end() || !entry->second.reading;
  });
  auto entry = entries_.find(fileName);
  if (!settled || entry == entries_.end()) return nullptr;
  Entry found = std::move(entry->second);
  entries_.erase(entry);
  if (!found.file) return nullptr;
  waitingBytes_ -= found.file->text.size();
  lock.unlock();
  work_.notify_one();
  return found.state == StateOf(fileName) ? std::move(found.file) : nullptr;
}

std::shared_ptr<TFileReadAheadThread> TFileReadAheadCache::AddThread() {
  auto thread = std::make_shared<TFileReadAheadThread>();
  std::lock_guard lock(mutex_);
  std::erase_if(threads_, [](const auto& old) { return old.expired(); });
  threads_.push_back(thread);
  return thread;
}

std::unique_ptr<ReadAheadFile> TFileReadAheadCache::FindStream(const std::string& fileName) {
  std::vector<std::weak_ptr<TFileReadAheadThread>> threads;
  {
    std::lock_guard lock(mutex_);
    threads = threads_;
  }
  for (const auto& candidate : threads)
    if (auto thread = candidate.lock())
      if (auto file = thread->Fetch(fileName)) return file;
  return nullptr;
}

}  // namespace vexlor
