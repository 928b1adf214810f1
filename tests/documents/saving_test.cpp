#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/wait.h>

#include <csignal>
#include <filesystem>
#include <random>

#include "documents/data_module.h"
#include "documents/file_notifier.h"
#include "documents/file_text.h"
#include "foundation/file_helpers.h"
#include "foundation/messages.h"
#include "foundation/text_converter.h"
#include "platform/errors.h"
#include "platform/read_file.h"
#include "test_host.h"
#include "tests/dialog_answers.h"

namespace vexlor {
namespace {

using testing::ElementsAre;

class SavingTest : public testing::Test {
 protected:
  TMDIChildWrapper& Open(const std::string& name, const std::string& bytes) {
    TMDIChildWrapper& document = test_.OpenDocument(test_.WriteFile(name, bytes));
    document.Activate();
    return document;
  }
  // Puts the text at the start of the document.
  static void Type(TMDIChildWrapper& document, QStringView text) {
    TEditor& editor = GetDocumentEditor(document);
    editor.SetRowCol({0, 0});
    editor.SetSelText(FromUnicode(text));
  }
  static std::string Text(TMDIChildWrapper& document) { return ToUnicode(document.Lines().GetTextStr()).toStdString(); }
  static std::string File(TMDIChildWrapper& document) { return ReadWholeFile(GetDocumentFileName(document)); }

  TestHost test_;
  DialogAnswers dialogs_;
};

TEST_F(SavingTest, WritesTheTextBackInItsOwnForm) {
  const std::pair<const char*, std::string> files[] = {
      {"utf8", u"日本 é 😀\nb\n"_s.toStdString()},
      {"utf8 with mark", "\xEF\xBB\xBF" + u"日本\r\nb"_s.toStdString()},
      {"utf16", std::string("\xFF\xFE"
                            "a\0\xE5\x65\r\0\n\0",
                            10)},
      {"utf16 cut in half a unit", std::string("\xFF\xFE"
                                               "a\0\n\0b",
                                               7)},
      {"utf16 with half an emoji", std::string("\xFF\xFE"
                                               "a\0b\0\x3D\xD8\n\0",
                                               10)},
      {"utf16 with the other half of one", std::string("\xFF\xFE"
                                                       "a\0b\0\xA1\xDC\n\0",
                                                       10)},
      {"utf16 without mark", std::string("\0a\0\r\x65\xE5", 6)},
      {"euc", "\xC6\xFC\xCB\xDC\xB8\xEC\xA4\xCE\xCA\xB8\xBE\xCF\n\xA4\xC7\xA4\xB9\n"},
      {"shift_jis", "\x93\xFA\x96\x7B\r\n\x95\x5C"},
      {"jis", "\x1B$BF|K\\\x1B(B\r\nb\r\n"},
      {"jis of old", "\x1B$@F|K\\\x1B(J\n\x1B(I1\x1B(J\n"},
      {"jis with katakana as bytes", "\x1B$BF|K\\\x1B(B\n\xB1\xB2\n"},
      {"old mac", "abc\rdef\r"},
      {"mixed line ends", "a\r\nb\nc\rd\r\r\n\ne"},
      {"utf16 with mixed line ends", std::string("\xFF\xFE"
                                                 "a\0\r\0\n\0b\0\n\0",
                                                 12)},
  };
  for (const auto& [name, bytes] : files) {
    TMDIChildWrapper& document = Open(name, bytes);
    ASSERT_TRUE(document.Window()->Save()) << name;
    EXPECT_EQ(File(document), bytes) << name;
    EXPECT_TRUE(FileMatchesMD5(GetDocumentFileName(document), document.Stamps().digest)) << name;
  }
  EXPECT_TRUE(dialogs_.texts.empty());
}

// However short they are, and whatever code they are taken for.
TEST_F(SavingTest, RandomFilesComeBackByteForByte) {
  using namespace JConvert;
  const QStringList words = {u"日本語の"_s, u"表ソ"_s, u"カタカナ"_s, u"ｶﾅ"_s, u"髙①"_s, u"。"_s, u"int a = 1;"_s,
                             u"x"_s,        u" "_s,    u"\t"_s,       u"\\"_s, u"é"_s,   u"😀"_s,  u""_s};
  std::minstd_rand random;
  const auto below = [&random](int count) { return static_cast<int>(random() % count); };
  test_.environment.GetElement("Editor", true)->WriteBool("SaveTerminalSpaces", true);
  TMDIChildWrapper& document = Open("a.txt", "");
  for (int i = 0; i < 2000; ++i) {
    const int codes[] = {JCI_SJIS, JCI_EUC, JCI_JIS, JCI_UTF8, JCI_UTF16LE, JCI_UTF16BE}, code = codes[below(6)];
    const int usual = 1 + below(3), often = below(3) ? 1000 : 4, used = 1 + below(static_cast<int>(words.size()));
    bool lost = false;
    std::string bytes(code == JCI_UTF8 && below(2) ? BOMText(bomUtf8)
                      : code == JCI_UTF16LE        ? BOMText(bomUtf16LE)
                      : code == JCI_UTF16BE        ? BOMText(bomUtf16BE)
                                                   : "");
    for (int lines = below(6); lines >= 0; --lines) {
      QString line;
      for (int count = below(5); count > 0; --count) line += words[below(used)];
      if (lines || below(2)) line += u'\n';
      bytes += InnerToFile(FromUnicode(line), JRPair(code, below(often) ? usual : 1 + below(3)), &lost);
    }
    if (lost) continue;
    document.Load(test_.WriteFile("a.txt", bytes));
    Type(document, u"x\r\n");
    document.Window()->Undo();
    ASSERT_TRUE(document.Window()->Save());
    ASSERT_EQ(File(document), bytes) << i << ", read as " << document.CharCodeName();
  }
  EXPECT_TRUE(dialogs_.texts.empty());
}

// In a table the cells' own line breaks differ from those behind its rows.
TEST_F(SavingTest, LinesKeepTheirEndsWhereverTheyGo) {
  const std::string bytes = "a\n1\r\nb\n2\r\nc\n3\r\n";
  TMDIChildWrapper& document = Open("table", bytes);
  const auto saved = [&] {
    EXPECT_TRUE(document.Window()->Save());
    return File(document);
  };
  TEditor& editor = GetDocumentEditor(document);
  const struct {
    const char* what;
    std::function<void()> edit;
    std::string bytes;
  } steps[] = {
      {"a letter", [&] { Type(document, u"x"); }, "x" + bytes},
      {"a line above", [&] { Type(document, u"x\r\n"); }, "x\r\n" + bytes},
      {"a line in a cell", [&] { document.Lines().Insert(1, "x"); }, "a\nx\n1\r\nb\n2\r\nc\n3\r\n"},
      {"a line less", [&] { editor.DeleteRow(2); }, "a\n1\r\n2\r\nc\n3\r\n"},
      {"two lines joined",
       [&] {
         editor.SetSelStart(1);
         editor.SetSelLength(2);
         editor.DeleteSelection();
       },
       "a1\r\nb\n2\r\nc\n3\r\n"},
      {"a line moved", [&] { document.Lines().Move(0, 3); }, "1\r\nb\n2\r\na\r\nc\n3\r\n"},
      {"wrapped", [&] { editor.SetWordWrap(true); }, bytes},
  };
  for (const auto& [what, edit, expected] : steps) {
    edit();
    EXPECT_EQ(saved(), expected) << what;
    while (editor.CanUndo()) editor.Undo();
    EXPECT_EQ(saved(), bytes) << what << ", undone";
  }
  TMDIChildWrapper& apart = Open("apart", "a\rb\n\nc\r\n");
  apart.Lines().Put(1, "");
  EXPECT_TRUE(apart.Window()->Save());
  EXPECT_EQ(File(apart), "a\r\r\rc\r\n") << "CR and LF don't meet";
  TMDIChildWrapper& moved = test_.NewDocument("moved", "");
  moved.ReadTransferData(document.WriteTransferData());
  EXPECT_TRUE(moved.Window()->Save());
  EXPECT_EQ(File(moved), bytes);
  for (const std::string rest : {"a\n1\r\nb\n", "a\n", ""}) {
    TMDIChildWrapper& cut = Open("cut" + std::to_string(rest.size()), bytes);
    const int left = static_cast<int>(std::ranges::count(rest, '\n'));
    cut.Lines().Delete(left, 6 - left);
    TMDIChildWrapper& received = test_.NewDocument("received", "");
    received.ReadTransferData(cut.WriteTransferData());
    EXPECT_TRUE(received.Window()->Save());
    EXPECT_EQ(File(received), rest) << "moved with fewer lines";
  }
  document.SetReturnCode(JConvert::JRI_LF);
  EXPECT_EQ(saved(), "a\n1\nb\n2\nc\n3\n");
}

TEST_F(SavingTest, MarksATextThatBecomesUtf16) {
  TMDIChildWrapper& document = Open("memo", u"メモ"_s.toStdString());
  document.SetCharCode(JConvert::JCI_UTF16LE);
  EXPECT_TRUE(document.Window()->Save());
  EXPECT_EQ(File(document), "\xFF\xFE\xE1\x30\xE2\x30");
}

TEST_F(SavingTest, ATextBackFromUtf16HasItsOwnMark) {
  for (const std::string& bytes : {u"メモ\n"_s.toStdString(), "\xEF\xBB\xBF" + u"メモ\n"_s.toStdString()}) {
    TMDIChildWrapper& document = Open("memo", bytes);
    for (const int code : {JConvert::JCI_UTF16LE, JConvert::JCI_UTF8}) {
      document.SetCharCode(code);
      EXPECT_TRUE(document.Window()->Save());
    }
    EXPECT_EQ(File(document), bytes);
    document.SetReturnCode(JConvert::JRI_CRLF);
    EXPECT_TRUE(document.Window()->Save());
    EXPECT_EQ(File(document), bytes.substr(0, bytes.size() - 1) + "\r\n");
  }
}

TEST_F(SavingTest, TellsEveryoneAndEndsTheModifiedState) {
  TMDIChildWrapper& document = Open("a.txt", "one  \r\n");
  Type(document, u"x");
  ASSERT_TRUE(document.Window()->GetModified());
  test_.events.clear();
  test_.onScript = [&](const std::string& label) {
    // What a script changes while the document is being saved is saved too.
    if (label == "EDITOR_SAVING") Type(document, u"y");
  };
  EXPECT_TRUE(document.Window()->Save());
  EXPECT_EQ(File(document), "yxone\r\n");
  EXPECT_FALSE(document.Window()->GetModified());
  std::erase_if(test_.events, [](const std::string& event) {
    return !event.starts_with("EDITOR_SAV") && event != "26" && event != "27";
  });
  EXPECT_THAT(test_.events, ElementsAre("26", "EDITOR_SAVING", "27", "EDITOR_SAVED"));
}

TEST_F(SavingTest, AsksBeforeACharacterIsLost) {
  TMDIChildWrapper& document = Open("a.txt", "\x93\xFA\x96\x7B\r\n");
  Type(document, u"a\r\né");
  dialogs_.next = {u"キャンセル"_s, u"いいえ"_s, u"はい"_s};
  EXPECT_FALSE(document.Window()->Save());
  EXPECT_EQ(File(document), "\x93\xFA\x96\x7B\r\n");
  EXPECT_TRUE(document.Window()->GetModified());
  EXPECT_TRUE(document.Window()->Save());
  EXPECT_EQ(File(document), "a\r\n?\x93\xFA\x96\x7B\r\n");
  EXPECT_TRUE(document.Window()->Save());
  EXPECT_EQ(File(document), u"a\r\né日本\r\n"_s.toStdString());
  EXPECT_EQ(document.GetCharCode(), JConvert::JCI_UTF8);
  ASSERT_EQ(dialogs_.texts.size(), 3);
  EXPECT_TRUE(dialogs_.texts[0].contains(u"2 行目の『é』(U+00E9)"_s)) << dialogs_.texts[0].toStdString();
}

TEST_F(SavingTest, KeepsTheStarOfWhatIsTypedBehindAQuestion) {
  TMDIChildWrapper& document = Open("a.txt", "\x93\xFA\x96\x7B\r\n");
  Type(document, u"é");
  QTimer::singleShot(0, [&] { Type(document, u"more"); });
  dialogs_.next = {u"はい"_s};
  EXPECT_TRUE(document.Window()->Save());
  EXPECT_EQ(dialogs_.texts.size(), 1);
  EXPECT_TRUE(document.Window()->GetModified());
  while (document.Window()->ActiveEditor()->CanUndo()) document.Window()->Undo();
  EXPECT_TRUE(document.Window()->GetModified());  // the file has more
  EXPECT_TRUE(document.Window()->Save());
  EXPECT_FALSE(document.Window()->GetModified());
}

TEST_F(SavingTest, AsksOnceBeforeATextBecomesBinary) {
  TMDIChildWrapper& document = Open("a.txt", "old\f\n");  // a form feed is text
  Type(document, u"a\r\n"_s + QChar(0));
  dialogs_.next = {u"キャンセル"_s, u"はい"_s};
  EXPECT_FALSE(document.Window()->Save());
  EXPECT_EQ(File(document), "old\f\n");
  EXPECT_TRUE(document.Window()->Save());
  EXPECT_TRUE(document.Window()->Save());
  EXPECT_EQ(File(document), std::string("a\n\0old\f\n", 8));
  ASSERT_EQ(dialogs_.texts.size(), 2);
  EXPECT_TRUE(dialogs_.texts[0].contains(u"2 行目"_s)) << dialogs_.texts[0].toStdString();
}

TEST_F(SavingTest, AFailureLeavesFileAndModifiedStateAlone) {
  TMDIChildWrapper& document = Open("a.txt", "old\r\n");
  Type(document, QString(100'000, u'x'));
  // The disk takes no more than this.
  signal(SIGXFSZ, SIG_IGN);
  rlimit before;
  getrlimit(RLIMIT_FSIZE, &before);
  rlimit limit{50'000, before.rlim_max};
  setrlimit(RLIMIT_FSIZE, &limit);
  EXPECT_FALSE(document.Window()->Save());
  EXPECT_TRUE(dialogs_.texts.last().contains(u"別の名前で保存しますか？"_s));
  // A window whose text cannot be saved does not close.
  dialogs_.next = {u"はい"_s};
  EXPECT_EQ(document.QuerySave(true), mrCancel);
  setrlimit(RLIMIT_FSIZE, &before);
  EXPECT_EQ(File(document), "old\r\n");
  EXPECT_TRUE(document.Window()->GetModified());

  std::filesystem::remove_all(test_.folder.path().toStdString());
  dialogs_.next = {u"はい"_s};  // and no other name is given
  EXPECT_FALSE(document.Window()->Save());
  EXPECT_TRUE(document.Window()->GetModified());
  std::filesystem::create_directory(test_.folder.path().toStdString());
  EXPECT_TRUE(document.Window()->Save());
}

TEST_F(SavingTest, KeepsABackupWhenAskedTo) {
  test_.environment.GetElement("AutoSave", true)->WriteBool("OriginalBackup", true);
  TMDIChildWrapper& document = Open("a.txt", "old\r\n");
  const std::string backup = GetDocumentFileName(document).substr(0, GetDocumentFileName(document).size() - 3) + "~txt";
  Type(document, u"new");
  std::filesystem::create_directory(backup);
  EXPECT_FALSE(document.Window()->Save());
  EXPECT_EQ(File(document), "old\r\n");
  EXPECT_TRUE(document.Window()->GetModified());
  std::filesystem::remove(backup);
  EXPECT_TRUE(document.Window()->Save());
  EXPECT_EQ(File(document), "newold\r\n");
  EXPECT_EQ(ReadWholeFile(backup), "old\r\n");
  // Who doesn't want a write-protected one replaced isn't told of an error.
  chmod(backup.c_str(), 0444);
  Type(document, u"more");
  dialogs_.texts.clear();
  dialogs_.next = {u"キャンセル"_s};
  EXPECT_FALSE(document.Window()->Save());
  EXPECT_EQ(dialogs_.texts.size(), 1);
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator(test_.folder.path().toStdString()), {}), 2);
}

TEST_F(SavingTest, TakesTheWriteProtectionOffWhenTheUserAgrees) {
  TMDIChildWrapper& document = Open("a.txt", "old\r\n");
  Type(document, u"new");
  chmod(GetDocumentFileName(document).c_str(), 0444);
  dialogs_.next = {u"キャンセル"_s, u"はい"_s};
  EXPECT_FALSE(document.Window()->Save());
  EXPECT_EQ(File(document), "old\r\n");
  EXPECT_TRUE(document.Window()->Save());
  EXPECT_EQ(File(document), "newold\r\n");
}

TEST_F(SavingTest, AsksAboutOutsideChangesOnly) {
  TMDIChildWrapper& document = Open("a.txt", "old\r\n");
  const std::string name = GetDocumentFileName(document);
  Type(document, u"mine ");
  ASSERT_TRUE(document.Window()->Save());
  EXPECT_EQ(document.CheckTimeStamp(false, 0), 0);
  // Only touched.
  std::filesystem::last_write_time(name, std::filesystem::file_time_type::clock::now() + std::chrono::seconds(5));
  EXPECT_NE(document.NewOutsideChange(), 0);
  EXPECT_EQ(document.CheckTimeStamp(false, 0), 0);
  EXPECT_EQ(document.NewOutsideChange(), 0);
  EXPECT_TRUE(dialogs_.texts.empty());

  test_.WriteFile("a.txt", "theirs\r\n");
  dialogs_.next = {u"キャンセル"_s, u"いいえ"_s};
  EXPECT_EQ(document.CheckTimeStamp(false, 0), mrCancel);
  // Who wants to decide later isn't asked until he comes back to the file, even if it goes on changing.
  test_.WriteFile("a.txt", "theirs, too\r\n");
  EXPECT_EQ(document.CheckTimeStamp(false, 0), 0);
  EXPECT_EQ(document.NewOutsideChange(), 0);
  EXPECT_TRUE(document.HasOutsideChange());
  EXPECT_TRUE(document.AskAgain());
  EXPECT_EQ(document.CheckTimeStamp(false, 0), mrNo);
  EXPECT_EQ(document.CheckTimeStamp(false, 0), 0);
  EXPECT_FALSE(dialogs_.texts[0].contains(u"失われます"_s));

  Type(document, u"more ");
  test_.WriteFile("a.txt", "theirs again\r\n");
  GetDocumentEditor(document).SetRowCol({0, 3});
  // "Yes to all" never covers edits that the user was not told of.
  dialogs_.next = {u"はい"_s};
  EXPECT_EQ(document.CheckTimeStamp(true, mrYesToAll), mrYesToAll);
  EXPECT_TRUE(dialogs_.texts.last().contains(u"失われます"_s));
  EXPECT_EQ(Text(document), "theirs again\r\n");
  EXPECT_EQ(GetDocumentEditor(document).Col(), 3);
  EXPECT_FALSE(document.Window()->GetModified());
  EXPECT_EQ(dialogs_.texts.size(), 3);

  // Who has his own changes applied on closing was not told yet what others have stored meanwhile.
  GetDocumentEditor(document).SetRowCol({0, 0});
  Type(document, u"late ");
  test_.WriteFile("a.txt", "theirs at last\r\n");
  dialogs_.next = {u"はい"_s, u"キャンセル"_s, u"はい"_s, u"いいえ"_s};
  EXPECT_EQ(document.QuerySave(true), mrCancel);
  EXPECT_EQ(File(document), "theirs at last\r\n");
  EXPECT_EQ(document.QuerySave(true), mrYes);
  EXPECT_EQ(File(document), "late theirs again\r\n");
}

// The input method puts in what it was converting when the question takes the keyboard.
TEST_F(SavingTest, KeepsWhatComesInBehindTheQuestion) {
  TMDIChildWrapper& document = Open("a.txt", "old\r\n");
  test_.WriteFile("a.txt", "theirs\r\n");
  QTimer::singleShot(0, [&] { Type(document, u"mine "); });
  dialogs_.next = {u"はい"_s, u"キャンセル"_s};
  EXPECT_EQ(document.CheckTimeStamp(false, 0), mrCancel);
  EXPECT_TRUE(dialogs_.texts.last().contains(u"失われます"_s));
  EXPECT_EQ(Text(document), "mine old\r\n");
}

TEST_F(SavingTest, StaysOpenWhenTheFileGoesDuringTheQuestion) {
  TMDIChildWrapper& document = Open("a.txt", "old\r\n");
  Type(document, u"mine ");
  test_.WriteFile("a.txt", "theirs\r\n");
  // The second question, whether to load what others have stored, can't be answered at once.
  QTimer other;
  QObject::connect(&other, &QTimer::timeout, [&] {
    if (dialogs_.texts.size() == 1 && QApplication::activeModalWidget())
      std::filesystem::remove(GetDocumentFileName(document));
  });
  other.start(1);
  dialogs_.next = {u"はい"_s, u"はい"_s};
  EXPECT_EQ(document.QuerySave(true), mrCancel);
  EXPECT_EQ(dialogs_.texts.size(), 2);
  EXPECT_EQ(Text(document), "mine old\r\n");
  EXPECT_TRUE(document.HasLostFile());
}

// Some servers tell only the minute.
TEST_F(SavingTest, NoticesAnOutsideChangeThatLeavesTheTime) {
  TMDIChildWrapper& document = Open("a.txt", "old\r\n");
  const std::string name = GetDocumentFileName(document);
  Type(document, u"mine ");
  ASSERT_TRUE(document.Window()->Save());
  Type(document, u"more ");
  const auto time = std::filesystem::last_write_time(name);
  test_.WriteFile("a.txt", "theirs\r\n");
  std::filesystem::last_write_time(name, time);
  dialogs_.next = {u"キャンセル"_s, u"いいえ"_s};
  EXPECT_FALSE(document.Window()->Save());
  EXPECT_EQ(File(document), "theirs\r\n");
  EXPECT_TRUE(document.Window()->Save());
  EXPECT_EQ(File(document), "more mine old\r\n");
  EXPECT_EQ(document.NewOutsideChange(), 0);
}

TEST_F(SavingTest, WritesOverAnOutsideChangeOnlyWhenTold) {
  TMDIChildWrapper& document = Open("a.txt", "old\r\n");
  Type(document, u"mine ");
  test_.WriteFile("a.txt", "theirs\r\n");
  dialogs_.next = {u"キャンセル"_s, u"いいえ"_s};
  EXPECT_FALSE(document.Window()->Save());
  EXPECT_EQ(File(document), "theirs\r\n");
  EXPECT_TRUE(document.Window()->Save());
  EXPECT_EQ(File(document), "mine old\r\n");
}

TEST_F(SavingTest, ACopyLeavesTheTextAsItIs) {
  TMDIChildWrapper& document = Open("a.txt", "\x93\xFA\x96\x7B\r\n");
  Type(document, u"é");
  dialogs_.next = {u"はい"_s};  // in UTF-8
  ASSERT_TRUE(document.Window()->SaveToFile(GetDocumentFileName(document) + ".copy"));
  EXPECT_FALSE(document.HasOutsideChange());
  EXPECT_TRUE(document.Window()->GetModified());
  EXPECT_EQ(document.Converter().CharCode, JConvert::JCI_SJIS);
}

TEST_F(SavingTest, AsksOnceWhileALogGrows) {
  TMDIChildWrapper& document = Open("a.log", "1\r\n");
  test_.ActivateDocument(0);
  Type(document, u"mine ");
  dialogs_.next = {u"いいえ"_s};
  for (const char* text : {"1\r\n2\r\n", "1\r\n2\r\n3\r\n"}) {
    test_.WriteFile("a.log", text);
    document.TimerTick();
    EXPECT_EQ(dialogs_.texts.size(), 1);
  }
  EXPECT_TRUE(document.HasOutsideChange());
}

TEST_F(SavingTest, KeepsTheTextOfADeletedFile) {
  TMDIChildWrapper& shown = Open("a.txt", "last copy\r\n");
  TMDIChildWrapper& unseen = test_.OpenDocument(test_.WriteFile("b.txt", "unseen\r\n"));
  for (TMDIChildWrapper* document : {&shown, &unseen}) {
    const std::string name = GetDocumentFileName(*document);
    std::filesystem::rename(name, name + ".elsewhere");
    EXPECT_EQ(document->NewOutsideChange(), 0);
    EXPECT_NE(std::exchange(test_.status, "").find(name), std::string::npos);
    EXPECT_EQ(document->NewOutsideChange(), 0);
    EXPECT_EQ(test_.status, "");
    dialogs_.next = {u"キャンセル"_s, u"はい"_s};
    EXPECT_EQ(document->QuerySave(true), mrCancel);
    EXPECT_FALSE(std::filesystem::exists(name));
    EXPECT_EQ(document->QuerySave(true), mrYes);
    EXPECT_EQ(File(*document), ReadWholeFile(name + ".elsewhere"));
    EXPECT_EQ(document->QuerySave(true), 0);
    // The same when the file itself comes back.
    std::filesystem::remove(name);
    EXPECT_TRUE(document->HasLostFile());
    std::filesystem::rename(name + ".elsewhere", name);
    EXPECT_EQ(document->QuerySave(true), 0);
  }
  EXPECT_EQ(dialogs_.texts.size(), 4);
}

TEST_F(SavingTest, NoticesOutsideChangesWithinASecond) {
  TVexlorDataModule services;
  test_.host.dataModule = &services;
  int asked = 0;
  services.OnNotifierStarted = [&](TFileNotifier& notifier) { notifier.OnChange = [&] { ++asked; }; };
  services.SetNotifyFilesBackground(true);
  TMDIChildWrapper& document = Open("a.txt", "old\r\n");
  auto wait = [&](int milliseconds) {
    QElapsedTimer time;
    for (time.start(); !asked && time.elapsed() < milliseconds;)
      QCoreApplication::processEvents(QEventLoop::AllEvents, 20);
    return std::exchange(asked, 0);
  };
  Type(document, u"mine ");
  EXPECT_TRUE(document.Window()->Save());
  test_.WriteFile("other.txt", "text");
  EXPECT_EQ(wait(600), 0);
  test_.WriteFile("a.txt", "theirs\r\n");
  EXPECT_EQ(wait(1000), 1);

  // Held back while the program is in the background, and under the document's new name.
  SetDocumentFileName(document, test_.WriteFile("b.txt", "b"));
  document.SetStamps({.stored = 1});
  services.FileNotifier()->Suspend();
  test_.WriteFile("b.txt", "theirs\r\n");
  EXPECT_EQ(wait(600), 0);
  services.FileNotifier()->Resume();
  EXPECT_EQ(wait(0), 1);
  test_.host.dataModule = nullptr;
}

}  // namespace
}  // namespace vexlor
