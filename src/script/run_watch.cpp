#include "script/run_watch.h"

#include <QAbstractEventDispatcher>
#include <QPointer>
#include <condition_variable>
#include <ctime>
#include <mutex>
#include <thread>
#include <utility>

#include "platform/errors.h"
#include "platform/text.h"
#include "script/host.h"

namespace vexlor::SessionInterpreter {

std::atomic<bool> runsAreLong = false;
double longestSilence = 5;

namespace {

constexpr std::chrono::milliseconds kLook(250);
constexpr double kLongestLabel = 1;  // seconds that the main thread has worked
constexpr std::chrono::milliseconds kHaste(1000), kNobody(10);  // so soon no user answers
constexpr int kHastyAnswers = 10;

// Raises the flag as long as something runs.
class Ticker {
 public:
  ~Ticker() {
    {
      const std::lock_guard lock(mutex_);
      closing_ = true;
    }
    changed_.notify_one();
    if (thread_.joinable()) thread_.join();
  }

  void Begin() {
    running_ = true;
    if (!awake_) Wake();
  }
  void End() { running_ = false; }

 private:
  void Wake() {
    {
      const std::lock_guard lock(mutex_);
      awake_ = true;
    }
    if (!thread_.joinable()) thread_ = std::thread([this] { Tick(); });
    changed_.notify_one();
  }

  void Tick() {
    std::unique_lock lock(mutex_);
    while (!closing_) {
      changed_.wait_for(lock, kLook, [this] { return closing_; });
      if (running_) {
        runsAreLong = true;
        continue;
      }
      awake_ = false;
      // A run that has begun at this moment may have taken us for awake.
      if (running_) awake_ = true;
      changed_.wait(lock, [this] { return closing_ || awake_; });
    }
  }

  std::atomic<bool> running_ = false;
  std::atomic<bool> awake_ = false;
  std::mutex mutex_;
  std::condition_variable changed_;
  bool closing_ = false;
  std::thread thread_;
};

Ticker ticker;

// Of the main thread. A run's time begins when it is first looked at: to ask for it at each start would take longer
// than most labels.
int depth = 0;
WatchedRun::Kind kind = WatchedRun::Kind::Macro;
double since = 0;
double patience = 1;   // in longest silences
int hastyAnswers = 0;  // one after the other
bool ending = false;

double Now() {
  timespec time{};
  clock_gettime(kind == WatchedRun::Kind::Label ? CLOCK_THREAD_CPUTIME_ID : CLOCK_MONOTONIC, &time);
  return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

void HearTheProgram() {
  static QPointer<QAbstractEventDispatcher> heard;
  QAbstractEventDispatcher* const events = QAbstractEventDispatcher::instance();
  if (!events || heard == events) return;
  heard = events;
  QObject::connect(events, &QAbstractEventDispatcher::awake, events, [] {
    since = 0;
    ending = false;
  });
}

}  // namespace

WatchedRun::WatchedRun(Kind runKind) : outerSince_(since), outerKind_(kind) {
  if (depth++ == 0) ticker.Begin();
  if (runKind == Kind::Label) {
    kind = runKind;
    since = 0;
  }
}

WatchedRun::~WatchedRun() {
  if (kind != outerKind_) {
    kind = outerKind_;
    since = outerSince_;
  }
  if (--depth > 0) return;
  ticker.End();
  since = 0;
  patience = 1;
  hastyAnswers = 0;
  ending = false;
}

WatchedQuestion::WatchedQuestion() : asked_(std::chrono::steady_clock::now()) {}

WatchedQuestion::~WatchedQuestion() {
  const auto taken = std::chrono::steady_clock::now() - asked_;
  const bool hasty = depth > 0 && taken < kHaste && taken > kNobody;
  hastyAnswers = hasty ? hastyAnswers + 1 : 0;
}

bool MayRunOn(const std::string& name) {
  runsAreLong = false;
  if (ending) return false;
  HearTheProgram();
  const double now = Now();
  if (since == 0) since = now;
  if (kind == WatchedRun::Kind::Label) {
    if (now - since > kLongestLabel) throw Exception(FromUnicode(u"ラベルの処理が終わらない。"));
    return true;
  }
  const bool silent = now - since >= patience * longestSilence;
  if (!silent && hastyAnswers < patience * kHastyAnswers) return true;
  // Who has closed message after message by Enter doesn't stop a harmless macro by it.
  const bool stop =
      Host().AskToStop(FromUnicode(u"マクロの中断"),
                       FromUnicode(u"マクロの処理が続いているため、操作を受け付けることができません。\n") + name +
                           FromUnicode(u"\n\nマクロを中断しますか？"),
                       silent);
  since = 0;
  hastyAnswers = 0;
  patience *= 2;  // who lets it go on isn't asked all the time
  ending = stop;
  return !stop;
}

bool RunsAreEnding() {
  return ending;
}

}  // namespace vexlor::SessionInterpreter
