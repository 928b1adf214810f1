#pragma once

#include <QTimer>
#include <array>
#include <memory>
#include <string>

#include "documents/document_lines.h"
#include "documents/host.h"
#include "editor/positions.h"
#include "foundation/file_helpers.h"
#include "platform/known_by_number.h"
#include "platform/threads.h"

namespace vexlor {

class TEditor;
class TEditorProp;
class TFountain;
class TMDIChild;
class TMDIChildList;
class TTextConverter;

// What a document holds for its window until that window exists.
struct TMDIChildWrapperStartupStruct {
  bool singleDisplay = false;
  std::string fileName = "Untitled";
  TMDIChildStartupStrings lines;
  RowPosition caret;
  RowPosition top;
  int selectionStart = 0;
  int selectionLength = 0;
  bool readOnly = false;
  bool wordWrap = false;
  bool tagJumpMode = false;
  int selectionMode = 0;
  std::array<int, 10> bookmarks{-1, -1, -1, -1, -1, -1, -1, -1, -1, -1};
};

// What a document knows of its file on disk. Times are last-write times, 0 for none.
struct FileStamps {
  // Another program has deleted the file, and the user has been told.
  bool missing = false;
  FileTime stored = 0;
  // A file of another size has another text, and needn't be read to see that. -1 when it isn't known.
  std::int64_t size = -1;
  // The time of an outside change that the user did not want.
  FileTime ignored = 0;
  // That of one that he decides on later.
  FileTime putOff = 0;
  // MD5 of what was saved; empty when the file has changed since.
  std::string digest = {};
};

// One open document. It exists from the moment its file is opened; its window only from its first activation.
// Several windows on one text have a document each, and share a window group.
class TMDIChildWrapper : public KnownByNumber {
 public:
  TMDIChildWrapper(DocumentHost& host, bool singleDisplay);
  ~TMDIChildWrapper();
  TMDIChildWrapper(const TMDIChildWrapper&) = delete;
  TMDIChildWrapper& operator=(const TMDIChildWrapper&) = delete;

  DocumentHost& Host() const { return host_; }
  // Null until the first activation.
  TMDIChild* Window() const { return window_; }
  // The window's group, or null without a window.
  TMDIChildList* Group() const;
  TMDIChildWrapperStrings& Lines() { return lines_; }
  DocumentAnchors& Anchors() { return *anchors_; }
  // Character code and line end of the file. Whatever the option to recognize them says by now, the text is always
  // saved through this. After changing more than the setters below offer, share it.
  TTextConverter& Converter() { return *converter_; }
  TMDIChildWrapperStartupStruct& Startup() { return startup_; }
  const TMDIChildWrapperStartupStruct& Startup() const { return startup_; }
  // Runs once, half a second after the last change of the text.
  QTimer& Timer() { return timer_; }

  // Makes the window, unless there is one. Without `show` the user sees it when he goes there.
  void Activate(bool show = true);
  void SetDocked(bool singleDisplay);

  TFountain* GetFountain() const;
  TFountain* GetForcedFountain() const;
  TFountain* GetDefaultFountain() const;
  TEditorProp& GetCoderProp() const;

  void PutRowMark(int row, int bookmark);
  int GetRowMarkIndex(int bookmark) const;
  // The command of a bookmark in the menu: goes there, or deletes it.
  void BookmarkItemClick(int bookmark, bool remove);

  bool IsUntitled() const { return scratch_ || untitled_; }
  void SetUntitled(bool untitled);
  bool IsScratch() const { return scratch_; }
  // Closing it would lose a scratch text. A list of messages can be opened again.
  bool HasScratchText();
  void SetScratch(bool scratch);
  bool RecognizeCharCode() const { return recognizeCharCode_; }
  void SetRecognizeCharCode(bool recognize);

  // Code and line end by name, as the status row shows them.
  std::string CharCodeName() const;
  int GetCharCode() const;
  void SetCharCode(int code);
  int GetReturnCode() const;
  void SetReturnCode(int code);
  // The end of each line in a file that mixes them, as TEditorScreenStrings::LineEnds; empty when all have the
  // document's.
  std::string MixedLineEnds() const;
  // Gives all of them the document's. False when they have it already.
  bool UnifyLineEnds();
  bool GetForceEUC() const;
  void SetForceEUC(bool force);
  bool GetForceLF() const;
  void SetForceLF(bool force);
  void ShareConverterSettings();
  void LoadProjectCharCodeOptions();

  // Reads the file, or throws and leaves the document with the text, name and code it had.
  void Load(const std::string& fileName);
  void NewFile(const std::string& name, bool activate, const std::string& text);

  // What is known of the file from now on, for all windows on the text.
  void SetStamps(const FileStamps& stamps);
  // Questions over many documents pass the answer so far (mrYes, mrNoToAll and so on) and return the new one; 0 while
  // nothing had to be asked.
  // `saving`: a text that isn't loaded anew will be written over the file.
  int CheckTimeStamp(bool withAll, int before, bool saving = false);
  // Whether the document may close by itself: asks about what would be lost with it.
  bool MayClose(Asking asking);
  // Asks whether to save changes. `alone`: there are no others for which the answer could hold.
  int QuerySave(bool alone, int answer = 0);
  // The next check asks again about a change that the user has put off. True when there is one.
  bool AskAgain();
  // Another program has written the file, and the user has neither taken nor refused that.
  bool HasOutsideChange() const;
  // The time of such a change that he doesn't know of yet, 0 for none. A deleted file is only told of.
  FileTime NewOutsideChange();
  // For a text that is about to be written over its file. Asks about an outside change that nobody has decided on.
  bool MayOverwrite(Asking asking);
  // The text came from a file that isn't there any more.
  bool HasLostFile() const;
  bool HasUnsavedText() const;
  // While a part of the text floats, the lines are that part alone. `lineEnds` becomes what MixedLineEnds tells then.
  std::string WholeText(std::string* lineEnds = nullptr);
  bool Reload();
  void TimerTick();
  FileStamps& Stamps() { return stamps_; }

  // Which of the scratch texts in the project's desktop it is; empty until it is stored there.
  std::string ScratchId;

  // The whole state of the document as one block, for another instance of the program.
  std::string WriteTransferData();
  void ReadTransferData(std::string_view block);

 private:
  friend class TMDIChild;

  template <typename Change>
  void ForOthersInGroup(Change change);
  RowStore ReadRows(const std::string& name, TTextConverter& converter);
  // Puts the bookmarks of the text before, by their rows, on the same lines of the present one.
  void KeepBookmarks(const std::array<int, 10>& rows, const RowStore& before);
  void LoadInto(const std::string& name);

  DocumentHost& host_;
  QTimer timer_;
  bool ticking_ = false;
  bool destroying_ = false;
  TMDIChild* window_ = nullptr;
  TMDIChildWrapperStrings lines_;
  std::unique_ptr<DocumentAnchors> anchors_;
  TMDIChildWrapperStartupStruct startup_;
  bool untitled_ = true;
  bool scratch_ = false;
  bool recognizeCharCode_ = false;
  std::unique_ptr<TTextConverter> converter_;
  FileStamps stamps_;
};

const std::string& GetDocumentFileName(const TMDIChildWrapper& document);
void SetDocumentFileName(TMDIChildWrapper& document, const std::string& name);
void SetWindowFileName(TMDIChild& window, const std::string& name);
// These two throw while the document has no window.
TMDIChild& GetDocumentWindow(const TMDIChildWrapper& document);
TEditor& GetDocumentEditor(const TMDIChildWrapper& document);
// These hold before there is a window, too.
bool IsDocumentReadOnly(const TMDIChildWrapper& document);
// Its text isn't to be changed. One that lists places, or into which a selection is being moved, stays as it is.
void MakeDocumentReadOnly(TMDIChildWrapper& document);
int GetDocumentSelLength(const TMDIChildWrapper& document);
int GetDocumentTopRow(const TMDIChildWrapper& document);

}  // namespace vexlor
