#pragma once

#include <QDateTime>
#include <functional>
#include <memory>
#include <string>

#include "platform/colours.h"

class QWidget;

namespace vexlor {

class TAsyncLogWriterThread;
class TFileNotifier;
class TFileReadAheadCache;
class TMDIChildWrapper;
class TORVConfigFile;
struct ExtraOptions;

// The services of the program that have no window: reading files ahead, watching them, the status log, and the choice
// of a colour. It lives longer than the main window.
class TVexlorDataModule {
 public:
  TVexlorDataModule();
  ~TVexlorDataModule();
  TVexlorDataModule(const TVexlorDataModule&) = delete;
  TVexlorDataModule& operator=(const TVexlorDataModule&) = delete;

  // Each is null while it is switched off.
  TFileReadAheadCache* ReadAheadCache() const { return readAheadCache_.get(); }
  TFileNotifier* FileNotifier() const { return fileNotifier_.get(); }
  void ApplySettings(TORVConfigFile& environment);
  void SetFileReadAheadCaching(bool on);
  void SetNotifyFilesBackground(bool on);

  // Nothing happens while the notifier is switched off.
  void StartWatching(TMDIChildWrapper& document);
  void StopWatching(TMDIChildWrapper& document);
  // Called with each new notifier: the main window sets its events and adds the documents that are open. One that
  // runs already is the main window's own business.
  std::function<void(TFileNotifier&)> OnNotifierStarted;

  // Each line carries the process number, since several instances write to one file. Callable from any thread.
  void WriteStatusLog(const std::string& text, const QDateTime& time = QDateTime::currentDateTime());
  const std::string& StatusLogFileName() const { return statusLogFileName_; }
  void SetStatusLogFileName(const std::string& fileName);

  // Asks for a colour with the program's own picker or with the system's dialog; `invert` takes the other one of the
  // two. False when the user cancelled.
  bool ExecuteColorDialog(TColor& color, bool invert, QWidget* owner);
  bool preferSystemColorDialog = false;
  // The program's own picker.
  std::function<bool(TColor& color, QWidget* owner)> ShowColorPicker;

 private:
  void Apply(const ExtraOptions& options);

  std::unique_ptr<TFileReadAheadCache> readAheadCache_;
  std::unique_ptr<TFileNotifier> fileNotifier_;
  std::unique_ptr<TAsyncLogWriterThread> logWriter_;
  std::string statusLogFileName_;
};

}  // namespace vexlor
