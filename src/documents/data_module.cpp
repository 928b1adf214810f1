#include "documents/data_module.h"

#include <unistd.h>

#include <QColorDialog>

#include "documents/document.h"
#include "documents/document_options.h"
#include "documents/file_notifier.h"
#include "documents/log_writer.h"
#include "documents/read_ahead.h"
#include "foundation/dialog_look.h"
#include "foundation/tool_macros.h"
#include "platform/colours.h"
#include "platform/errors.h"

namespace vexlor {

namespace {

std::string ProcessNumber() {
  return std::to_string(getpid());
}

}  // namespace

TVexlorDataModule::TVexlorDataModule() : logWriter_(std::make_unique<TAsyncLogWriterThread>()) {
  // The settings proper are read later; until then these hold as they were left.
  TORVConfigFile stored;
  try {
    stored.LoadFromRegistry("\\SOFTWARE\\Orvana\\Vexlor\\Desktop\\Extra");
  } catch (const Exception&) {  // nothing has been set yet, or it can't be read
    return;
  }
  Apply(ExtraOptions(*stored.Top()));
}

TVexlorDataModule::~TVexlorDataModule() {
  SetStatusLogFileName("");
}

void TVexlorDataModule::ApplySettings(TORVConfigFile& environment) {
  Apply(ExtraOptions(environment));
}

void TVexlorDataModule::Apply(const ExtraOptions& options) {
  SetFileReadAheadCaching(options.FileReadAheadCaching);
  SetNotifyFilesBackground(options.NotifyFilesBackground);
  preferSystemColorDialog = !options.ExtColorPickerAsMaster;
  SetStatusLogFileName(options.OutputStatusLog ? PreviewFileTagMacros(options.StatusLogFileName.Get()) : "");
}

void TVexlorDataModule::SetFileReadAheadCaching(bool on) {
  if (on != (readAheadCache_ != nullptr)) readAheadCache_.reset(on ? new TFileReadAheadCache : nullptr);
}

void TVexlorDataModule::SetNotifyFilesBackground(bool on) {
  if (on == (fileNotifier_ != nullptr)) return;
  fileNotifier_.reset(on ? new TFileNotifier : nullptr);
  if (on && OnNotifierStarted) OnNotifierStarted(*fileNotifier_);
}

void TVexlorDataModule::StartWatching(TMDIChildWrapper& document) {
  if (fileNotifier_) fileNotifier_->Add(&document);
}

void TVexlorDataModule::StopWatching(TMDIChildWrapper& document) {
  if (fileNotifier_) fileNotifier_->Remove(&document);
}

void TVexlorDataModule::WriteStatusLog(const std::string& text, const QDateTime& time) {
  logWriter_->PutTimeLine("[" + ProcessNumber() + "] " + text, false, time);
}

void TVexlorDataModule::SetStatusLogFileName(const std::string& fileName) {
  if (fileName == statusLogFileName_) return;
  WriteStatusLog("-- Logging finished (PID:" + ProcessNumber() + ") --");
  statusLogFileName_ = fileName;
  logWriter_->SetFileName(fileName);
  WriteStatusLog("-- Logging started (PID:" + ProcessNumber() + ") --");
}

bool TVexlorDataModule::ExecuteColorDialog(TColor& color, bool invert, QWidget* owner) {
  if (ShowColorPicker && preferSystemColorDialog == invert) return ShowColorPicker(color, owner);
  QColorDialog dialog(ToQColor(color), owner);
  SetDialogFont(dialog);
  if (dialog.exec() != QDialog::Accepted) return false;
  color = FromQColor(dialog.selectedColor());
  return true;
}

}  // namespace vexlor
