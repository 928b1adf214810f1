/*
 * Checks worker threads, the calls they hand to the main thread, events and the timer. A worker
 * runs its function after Resume, and Synchronize carries a call to the main thread, which has to
 * serve it even while it waits for a worker. Tests that depend on timers or on queued work run an
 * event loop through Wait.
 */
#include "platform/threads.h"

#include <gtest/gtest.h>

#include "platform/errors.h"
#include "platform/timer.h"

namespace vexlor {

void Wait(int milliseconds) {
  QEventLoop loop;
  QTimer::singleShot(milliseconds, &loop, &QEventLoop::quit);
  loop.exec();
}

struct Worker : WorkerThread {
  explicit Worker(std::function<void(Worker&)> work) : work(std::move(work)) {}
  // Stops the thread while work still exists, since Execute may be using it.
  ~Worker() override { Stop(); }
  void Execute() override { work(*this); }
  std::function<void(Worker&)> work;
};

// The main thread waits for the outer thread, which waits for the inner one, which needs the main thread.
TEST(Threads, WaitingServesCallsOfAllThreads) {
  int calls = 0;
  Worker outer([&](Worker&) {
    Worker inner([&](Worker&) {
      // Adds 1 only when it runs on the main thread, so 100 calls make 100.
      for (int i = 0; i < 100; ++i) Synchronize([&] { calls += OnMainThread(); });
    });
    inner.Resume();
    inner.WaitFor();
  });
  // Doubling gives 200 only if this runs after the inner calls and before WaitFor returns.
  outer.OnTerminate = [&] { calls *= 2; };
  outer.Resume();
  outer.WaitFor();
  EXPECT_EQ(calls, 200);
}

TEST(Threads, SynchronizedCallsThrowWhereTheyWereMade) {
  std::string caught;
  Worker worker([&](Worker&) {
    try {
      Synchronize([] { throw EListError("message"); });
    } catch (const EListError& error) {
      caught = error.Message();
    }
  });
  worker.Resume();
  worker.WaitFor();
  EXPECT_EQ(caught, "message");
}

TEST(Threads, GoOnWhileTheMainThreadServesTheirCall) {
  std::string calls;
  event_object goesOn;
  Worker worker([&](Worker&) {
    SynchronizedCall call;
    // Waits for an event that is set after Start has returned. A Start that blocked would time out
    // and give "late ".
    call.Start([&] { calls += goesOn.Wait(10000) ? "a" : "late "; });
    goesOn.Set();
    // The second use of the same call must let the first one finish.
    call.Start([&] { calls += "b"; });
    Synchronize([&] { calls += "c"; });
  });
  worker.Resume();
  worker.WaitFor();
  EXPECT_EQ(calls, "abc");
}

TEST(Threads, AThreadThatWasNeverStartedEndsAtOnce) {
  Worker worker([](Worker&) { FAIL(); });
  worker.Stop();
}

TEST(Threads, FreesItselfOnTheMainThread) {
  bool freed = false;
  struct Freed : Worker {
    using Worker::Worker;
    // Runs before the base destructor.
    ~Freed() override { *flag = OnMainThread(); }
    bool* flag;
  };
  auto* worker = new Freed([](Worker&) {});
  worker->flag = &freed;
  worker->SetFreeOnTerminate(true);
  worker->Resume();
  // The event loop must turn for the worker to be freed, for at most five seconds.
  for (int i = 0; i < 500 && !freed; ++i) Wait(10);
  EXPECT_TRUE(freed);
}

TEST(Threads, AnEventReleasesOneWait) {
  event_object event(true);
  EXPECT_TRUE(event.Wait(0));
  // The first wait has used up the initial signal.
  EXPECT_FALSE(event.Wait(1));
  event.Set();
  event.Reset();
  EXPECT_FALSE(event.Wait(0));
}

TEST(TimerTest, IntervalZeroIsOffAndErrorsStayInside) {
  int ticks = 0;
  Timer timer(1);
  timer.OnTimer = [&] {
    if (++ticks == 3) timer.SetInterval(0);
    throw EListError("expected here");
  };
  SetErrorReporter([](auto&, auto&) {});
  // Leaves time for many more than three ticks, should the interval of 0 not stop them.
  Wait(100);
  SetErrorReporter({});
  EXPECT_EQ(ticks, 3);
  // An interval of 0 silences the timer but leaves it enabled.
  EXPECT_TRUE(timer.Enabled());
}

}  // namespace vexlor
