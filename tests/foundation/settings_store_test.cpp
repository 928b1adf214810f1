/*
 * Checks the tree of settings in memory, as text, with its journal and in the registry. SaveToFile
 * writes the whole tree, PatchOverwrite adds the changes made since as commands behind it, and
 * LoadFromFile reads the tree and replays them. Many tests go round that way: change the tree,
 * save it, load it into a second TORVConfigFile and compare what Text gives for both. The journal
 * fits only the file that the tree was loaded from or saved to, so a save or a load has to come
 * first. The end tests typed settings on top of the same tree.
 */
#include "foundation/settings_store.h"

#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/wait.h>

#include <csignal>
#include <fstream>
#include <random>

#include "foundation/settings_section.h"
#include "foundation/settings_text.h"
#include "foundation/streams.h"
#include "platform/read_file.h"

namespace vexlor {

class Settings : public testing::Test {
 protected:
  // The unnamed stream is closed at the end of the statement, so the content is in the file before
  // anyone loads it.
  void Put(std::string_view content) { std::ofstream(name, std::ios::binary) << content; }
  // Works on a file object of its own that hides the member, so the tree under test stays as it
  // is. The content does replace the settings file on disk, which some tests load afterwards.
  std::string TreeOf(const std::string& content) {
    Put(content);
    TORVConfigFile file;
    file.LoadFromFile(name);
    return Text(file);
  }
  static std::string Text(const TORVConfigFile& file) { return WriteConfigTree(*file.Top(), false); }

  QTemporaryDir folder;
  // Built from the folder, which therefore has to be declared first.
  const std::string name = folder.path().toStdString() + "/settings.qzs";
  TORVConfigFile file;
};

TEST_F(Settings, BothFormsOfTheText) {
  TORVConfigElement& top = *file.Top();
  top.WriteString("Title", "My project");
  top.WriteInteger("Count", -3);
  top.WriteBool("Visible", true);
  // Stored as "p" and the 16 hex digits of its bits, so that nothing is lost in rounding: 1.0 is
  // 3FF0000000000000.
  top.WriteFloat("One", 1.0);
  top.WriteDWORD("Mask", 0x1F);
  top.WriteBase64("Bytes", "abc");
  top.AddChild("Files");
  top.AddChild("Notes")->WriteString("Text", "first line\nsecond line");
  // Neither form may show this element or the one below it.
  top.AddShadowChild("Unsaved")->AddChild("Below");

  const std::string pretty =
      "[TOP] {\r\n"
      "  <Title> \"My project\"\r\n"
      "  <Count> -3\r\n"
      "  <Visible> y\r\n"
      "  <One> p3FF0000000000000\r\n"
      "  <Mask> x0000001F\r\n"
      "  <Bytes> |YWJj|\r\n"
      "  [Files] {}\r\n"
      "  [Notes] {\r\n"
      "    <Text>\r\n"
      "      \"first line\\n\"\r\n"
      "      \"second line\"\r\n"
      "  }\r\n"
      "}\r\n";
  const std::string compact =
      "[TOP]{<Title>\"My project\"<Count>-3<Visible>y<One>p3FF0000000000000<Mask>x0000001F<Bytes>|YWJj|"
      "[Files] {}[Notes]{<Text>\"first line\\nsecond line\"}}\r\n";
  file.SaveToFile(name, true);
  EXPECT_EQ(ReadWholeFile(name), pretty);
  // Layout must not matter: the indented and the compact text have to give the same tree.
  EXPECT_EQ(TreeOf(pretty), compact);
  EXPECT_EQ(TreeOf(compact), compact);
}

TEST_F(Settings, LongTextsAreCutBetweenCharacters) {
  // Saves the text as a value and returns the length of each quoted piece, with a 0 in front if
  // the pieces begin only on the next line.
  const auto Lines = [&](const std::string& text) {
    file.Top()->WriteString("a", text);
    std::vector<size_t> lengths;
    std::string saved = WriteConfigTree(*file.Top(), true);
    // Pairs the quotes up, which works only while the text itself holds none.
    for (size_t open = saved.find('"'); open != saved.npos; open = saved.find('"', open + 1)) {
      const size_t close = saved.find('"', open + 1);
      lengths.push_back(close - open - 1);
      // Goes on behind the closing quote, which would otherwise be taken for the next opening one.
      open = close;
    }
    if (saved.find("<a> \"") == saved.npos) lengths.insert(lengths.begin(), 0);  // nothing on the name's line
    return lengths;
  };
  using Lengths = std::vector<size_t>;
  EXPECT_EQ(Lines(""), (Lengths{0}));
  EXPECT_EQ(Lines(std::string(76, 'x')), (Lengths{76}));
  // 76 bytes fit behind the name. One more moves the text to a line of its own, which takes 77, so
  // 78 give 77 and 1.
  EXPECT_EQ(Lines(std::string(77, 'x')), (Lengths{0, 77}));
  EXPECT_EQ(Lines(std::string(78, 'x')), (Lengths{0, 77, 1}));
  // Byte 77 would be the first half of the kanji, so the cut comes before it, which leaves its two
  // bytes and the "x" for the next line.
  EXPECT_EQ(Lines(std::string(76, 'x') + FromUnicode(u"表x")), (Lengths{0, 76, 3}));
}

TEST_F(Settings, EveryTextComesBack) {
  // Signs that mean something in the file, characters that the code page lacks, and lead bytes
  // without a second one, which must not swallow the quote or bracket behind them.
  const std::string texts[] = {
      "\"\\\t\a\b\v\f\r\n]>|#",
      FromUnicode(u"表\\ソ\"能"),
      "lone \x81",
      "\x81 blank after a lone byte",
      "\x81\"\x81]",
      FromUnicode(u"é 😀 한 〜¥"),
      FromUnicode(u"〓{1F600}"),
      std::string(200, '\x81'),
      "\x80\xA0\xFD\xFF\xF0\x40",
  };
  for (bool pretty : {true, false}) {
    TORVConfigFile written;
    for (const std::string& text : texts) {
      // The text serves as caption, name and value at once, since each stands between different
      // signs in the file.
      written.Top()->AddChild(text)->WriteString(text, text);
      written.Top()->GetChildByCaption(text)->WriteBase64("binary", text);
    }
    written.SaveToFile(name, pretty);
    file.LoadFromFile(name);
    EXPECT_EQ(Text(file), Text(written));
    for (const std::string& text : texts) {
      ASSERT_NE(file.Top()->GetChildByCaption(text), nullptr);
      EXPECT_EQ(file.Top()->GetChildByCaption(text)->ReadString(text), text);
    }
  }
}

TEST_F(Settings, ReadingTakesWhatPeopleWrite) {
  // Each text is paired with the compact form of what must be read from it. What stands before the
  // first bracket is ignored, "#" starts a comment, and strings in a row are joined. A missing
  // value or one beyond 32 bits becomes 0, and brackets left open are closed at the end.
  const struct {
    std::string text, tree;
  } cases[] = {
      {"", "[TOP] {}\r\n"},
      {"hello", "[TOP] {}\r\n"},
      {" # note\r\n[A] # [x]\n { <a> \"1\" # joined\r\n \"2\" }", "[A]{<a>\"12\"}\r\n"},
      {"[A]{<a>x1F\n<b>-5}", "[A]{<a>x0000001F<b>-5}\r\n"},
      {"[A]{<a>}", "[A]{<a>0}\r\n"},
      {"[A]{<a>99999999999<b>y, [B]{[C]{}", "[A]{<a>0<b>y[B]{[C] {}}}\r\n"},
  };
  for (const auto& entry : cases) EXPECT_EQ(TreeOf(entry.text), entry.tree) << entry.text;
  const std::string tree = "[" + FromUnicode(u"ノード\u00E9") + "] {}\r\n";
  // Others have converted it.
  for (const char* text : {"[ノード\u00E9]{}", "\uFEFF[ノード\u00E9]{}", "[ノード〓{E9}]{}"}) {
    EXPECT_EQ(TreeOf(text), tree);
    // The file still holds the converted text, and the change has to be readable behind it.
    file.LoadFromFile(name);
    file.Top()->WriteBool(FromUnicode(u"値"), true);
    file.PatchOverwrite();
    file.LoadFromFile(name);
    EXPECT_TRUE(file.Top()->ReadBool(FromUnicode(u"値"), false));
  }
  // A few kanji alone are valid in both codes.
  const auto node = [](QStringView kanji) { return "[" + FromUnicode(kanji) + "] {}\r\n"; };
  // Saved as UTF-8, these must be recognized as such. Those in the next line are saved in the
  // inner code and must not be taken for UTF-8.
  for (const QStringView kanji : {u"課題", u"仕事", u"議事録"}) EXPECT_EQ(TreeOf(ToUtf8(node(kanji))), node(kanji));
  for (const QStringView kanji : {u"縹色", u"譌市"}) EXPECT_EQ(TreeOf(node(kanji)), node(kanji));
}

TEST_F(Settings, ValuesConvertIntoEachOther) {
  TORVConfigElement& top = *file.Top();
  // One row per content, with what each way of reading makes of it. The eight decimal numbers are
  // the bytes of a double, lowest first: 240 and 63 are F0 and 3F, so they give 1.0. Fractions are
  // cut off toward zero, and binary data count as their length.
  const struct {
    ConfigContent content;
    bool asBool;
    int32_t asInteger;
    int64_t asInt64;
    uint32_t asDWORD;
    double asFloat;
  } cases[] = {
      {std::string(" 12"), true, 12, 12, 12, 12},
      {std::string("x0000001F"), true, 31, 31, 31, 31},
      {std::string("xFFFFFFFF"), true, -1, -1, 0xFFFFFFFF, -1},
      {std::string("12abc"), false, 0, 0, 0, 0},
      {std::string("1.5"), false, 0, 0, 0, 0},
      {std::string("p3FF8000000000000"), true, 1, 1, 1, 1.5},
      {std::string("Yes"), true, 1, 1, 1, 1},
      {std::string("On"), true, 0, 0, 0, 0},
      {std::string("0x1f"), false, 0, 0, 31, 0},
      {std::string("0 0 0 0 0 0 240 63"), false, 0, 0, 0, 1.0},
      {uint32_t(0xFFFFFFFF), true, -1, 0xFFFFFFFF, 0xFFFFFFFF, 4294967295.0},
      {int32_t(-1), true, -1, -1, 0xFFFFFFFF, -1},
      {2.9, true, 2, 2, 2, 2.9},
      {-2.9, true, -2, -2, 0xFFFFFFFE, -2.9},
      {0.5, true, 0, 0, 0, 0.5},
      {ConfigBinary{"abc"}, true, 3, 3, 3, 3},
  };
  for (const auto& entry : cases) {
    // Each row adds a value of the same name, so the one before has to go.
    top.Clear();
    TORVConfigValue* value = top.AddValue("v", entry.content);
    const std::string text = value->GetText();
    EXPECT_EQ(top.ReadBool("v"), entry.asBool) << text;
    EXPECT_EQ(top.ReadInteger("v"), entry.asInteger) << text;
    EXPECT_EQ(value->GetInt64(), entry.asInt64) << text;
    // The 7 must never appear: the default is for a missing value, while one that can't be
    // converted gives 0.
    EXPECT_EQ(top.ReadDWORD("v", 7), entry.asDWORD) << text;
    EXPECT_EQ(top.ReadFloat("v", 7), entry.asFloat) << text;
  }
  EXPECT_EQ(top.ReadInteger("missing", 5), 5);
  try {
    // Without a default a missing value is an error that names the method and the value.
    top.ReadString("missing");
    FAIL();
  } catch (const Exception& error) {
    EXPECT_EQ(error.Message(), FromUnicode(u"TORVConfigElement::ReadString\n  Value `missing' がありません。"));
  }
}

TEST_F(Settings, PathsLeadToElementsAndValues) {
  file.Top()->SetCaption("Project");
  // "!" takes the slash after it into the caption, so this makes two elements, "A/B" and "C" below
  // it.
  TORVConfigElement* c = file.GetElement("A!/B/C", true);
  ASSERT_NE(c, nullptr);
  EXPECT_EQ(c->Parent()->Caption(), "A/B");
  // A path with a slash in front begins with the caption of the top element, others begin below
  // it.
  EXPECT_EQ(file.GetElement("/Project"), file.Top());
  EXPECT_EQ(file.GetElement("/Project/A!/B/C/"), c);
  EXPECT_EQ(c->GetElement("../../A!/B/./C"), c);
  for (const char* path : {"", "/Other/A", "A//B", "missing"}) EXPECT_EQ(file.GetElement(path), nullptr) << path;
  EXPECT_EQ(file.Top()->GetElement(".."), nullptr);
  // The last part names the value, and the elements before it are made on the way.
  EXPECT_EQ(file.GetValue("Colors/Font/Size", true)->Element()->Parent()->Caption(), "Colors");
  // Even when asked to create, an empty last part gives no value.
  EXPECT_EQ(file.GetValue("Colors/", true), nullptr);
}

TEST_F(Settings, TheJournalSaysWhatChanged) {
  TORVConfigElement& top = *file.Top();
  TORVConfigElement* font = top.AddChild("Colors")->AddChild("F]/ont");
  font->WriteInteger("Size", 12);
  // The same value again must leave no command.
  font->WriteInteger("Size", 12);
  // The text stays "12" and only the type changes, which the journal notes as SETVTS without
  // repeating the content.
  font->WriteString("Size", "12");
  font->GetValueByName("Size")->AppendText("\n");
  top.WriteBool("A", true);
  // There is no command for this: it is noted as a creation at the end and a move from 1 to 0.
  top.AddChildFirst("First");
  top.ExchangeChildren(0, 1);
  font->SetCaption("Font");
  top.GetValueByName("A")->SetName("B");
  // Noted from the inside out, so that each command finds its target still there: first the value,
  // then "Font", then "Colors".
  top.RemoveChild("Colors");
  top.AddShadowChild("Shadow")->WriteBool("x", true);
  // A "]" gets a backslash between square brackets but not between angle ones, while the slash in
  // a caption takes its "!" in both. The shadow element must not appear.
  EXPECT_EQ(file.Patch(),
            "CREATE [Colors] ;\n"
            "CREATE [Colors/F\\]!/ont] ;\n"
            "CREATE <Colors/F]!/ont/Size> 12 ;\n"
            "SETVTS <Colors/F]!/ont/Size> ;\n"
            "CATVAL <Colors/F]!/ont/Size> \"\\n\" ;\n"
            "CREATE </TOP/A> y ;\n"
            "CREATE [First] ;\n"
            "MOVEEL [/TOP] 1 0 ; \n"
            "EXCHGE [/TOP] 0 1 ; \n"
            "RENAME [Colors/F\\]!/ont] [Font] ;\n"
            "RENAME </TOP/A> <B> ;\n"
            "REMOVE <Colors/Font/Size> ;\n"
            "REMOVE [Colors/Font] ;\n"
            "REMOVE [Colors] ;\n");
  EXPECT_THROW(top.AddChildFirst("New"), Exception) << "the journal can't count shadow elements";
  // The refused element must not have been added: "First" and "Shadow" are left.
  EXPECT_EQ(top.GetChildCount(), 2);
}

// Any changes at all: what the journal makes of the old file is the tree in memory.
TEST_F(Settings, ReplayingTheJournalGivesTheSameTree) {
  // The fixed seed gives the same changes in each run, so a failure can be repeated.
  std::mt19937 random(1);
  const auto Any = [&](int count) { return static_cast<int>(random() % count); };
  const auto Name = [&] {
    // Only six names, so that they often meet ones already there; several hold signs that have to
    // be escaped in the file.
    return FromUnicode(QStringList{u"a"_s, u"]/!>"_s, u"表"_s, u"é"_s, u"x y"_s, u"\"\\\n"_s}[Any(6)]);
  };
  // The journal needs a whole tree in the file to build on.
  file.SaveToFile(name, true);
  for (int round = 0; round < 40; ++round) {
    for (int step = 0; step < 30; ++step) {
      // Starts at the top and goes down with a chance of two in three per level, so elements at
      // any depth are changed.
      TORVConfigElement* element = file.Top();
      while (element->GetChildCount() && Any(3)) element = element->GetChild(Any(element->GetChildCount()));
      const int children = element->GetChildCount(), values = element->GetValueCount();
      // One content of each type, among them a number beyond 32 bits and one with the highest bit
      // set.
      const ConfigContent contents[] = {Name(),      Any(2) == 1,  Any(9) - 4,          int64_t(-5e12),
                                        0xF0000000u, Any(9) / 2.0, ConfigBinary{Name()}};
      const std::string text = Name();
      switch (Any(10)) {
        case 0:
          // Two children of one caption can't be loaded again, so a name already taken is left
          // out, here and in the renaming below.
          if (!element->GetChildByCaption(text)) Any(2) ? element->AddChild(text) : element->AddChildFirst(text);
          break;
        case 1:
        case 2:
        case 3:
          if (TORVConfigValue* value = element->GetValueByName(text))
            value->SetContent(contents[Any(7)]);
          else
            element->AddValue(text, contents[Any(7)]);
          break;
        case 4:
          if (values) element->GetValueAt(Any(values))->SetType(static_cast<ConfigType>(Any(7)));
          break;
        case 5:
          if (values) element->GetValueAt(Any(values))->AppendText(text);
          break;
        case 6:
          if (children && !element->GetChildByCaption(text)) element->GetChild(Any(children))->SetCaption(text);
          if (values && !element->GetValueByName(text)) element->GetValueAt(Any(values))->SetName(text);
          break;
        case 7:
          // Deletes only where more than three are left, so the tree doesn't run empty.
          if (children > 3) element->DeleteChild(Any(children));
          if (values > 3) element->DeleteValue(Any(values));
          break;
        case 8:
          // Both places may be the same, which must do no harm to the replay either.
          if (children) element->MoveChild(Any(children), Any(children));
          if (values) element->MoveValue(Any(values), Any(values));
          break;
        case 9:
          if (children) element->ExchangeChildren(Any(children), Any(children));
          element->SortChildren(false);
          break;
      }
    }
    file.PatchOverwrite();
    EXPECT_FALSE(file.Modified());
    TORVConfigFile loaded;
    loaded.LoadFromFile(name);
    // Stops at the first round that differs, since later ones build on the same file.
    ASSERT_EQ(Text(loaded), Text(file)) << "round " << round;
  }
}

TEST_F(Settings, AnEmptyNameHidesNothingInTheJournal) {
  file.SaveToFile(name, true);
  file.Top()->AddChild("")->WriteInteger("", 1);
  // Comes behind the commands with empty names and would be lost if reading stopped at one of
  // them.
  file.Top()->WriteInteger("later", 2);
  file.PatchOverwrite();
  TORVConfigFile loaded;
  loaded.LoadFromFile(name);
  EXPECT_EQ(Text(loaded), Text(file));
}

// Wherever the end of the file is cut off, all whole commands count, and what is appended later is read again.
TEST_F(Settings, ATornJournalHidesNothingThatComesLater) {
  file.Top()->WriteString("a", "0");
  file.SaveToFile(name, true);
  // The cuts begin here, so the tree itself is always whole and only the journal is torn.
  const size_t treeSize = ReadWholeFile(name).size();
  // The semicolon inside the string must not pass for the end of the command.
  file.Top()->WriteString("a", "one; two");
  file.Top()->WriteInteger("b", 345);
  file.PatchOverwrite();
  const std::string whole = ReadWholeFile(name);
  for (size_t size = treeSize; size <= whole.size(); ++size) {
    Put(whole.substr(0, size));
    TORVConfigFile torn;
    torn.LoadFromFile(name);
    const std::string a = torn.Top()->ReadString("a");
    EXPECT_TRUE(a == "0" || a == "one; two") << a;
    // The default equals the value written, so a command that is missing passes, but one read in
    // part, as 3 or 34, fails.
    EXPECT_TRUE(torn.Top()->ReadInteger("b", 345) == 345);
    // Lands behind the torn end and must not melt into the broken command there.
    torn.Top()->WriteInteger("c", 1);
    torn.PatchOverwrite();
    TORVConfigFile again;
    again.LoadFromFile(name);
    ASSERT_EQ(Text(again), Text(torn)) << size;
  }
}

TEST_F(Settings, AFailedLoadLeavesTheTree) {
  file.Top()->WriteString("old", "kept");
  const std::string before = Text(file), journal = file.Patch();
  std::string deep;
  // 200,000 elements, each inside the one before.
  for (int i = 0; i < 200000; ++i) deep += "[a]{";
  // A value's name used twice, a caption used twice, too deep a tree, and the marks of an
  // unresolved merge: each must be refused as a whole.
  for (const std::string& bad : {std::string("[A]{<a>1<a>2}"), std::string("[A]{[a]{}[a]{}}"), deep,
                                 std::string("[A]{\n<<<<<<< HEAD\n<a>1\n=======\n<a>2\n>>>>>>> other\n}")}) {
    Put(bad);
    EXPECT_THROW(file.LoadFromFile(name), Exception);
  }
  EXPECT_THROW(file.LoadFromFile(name + "x"), EFOpenError);
  EXPECT_THROW(file.LoadFromRegistry("\\No\\Such\\Key"), ERegistryException);
  EXPECT_EQ(Text(file), before);
  EXPECT_EQ(file.Patch(), journal);
  EXPECT_FALSE(file.PatchDisabled);
  EXPECT_THROW(file.PatchOverwrite(), Exception) << "the tree is not from that file";
}

TEST_F(Settings, AFullDiskLeavesTheOldFile) {
  file.Top()->WriteString("a", "old");
  file.SaveToFile(name, true);
  const std::string before = ReadWholeFile(name);
  file.Top()->WriteString("a", std::string(100000, 'x'));
  // The system refuses more bytes in a file, as a full disk does.
  const pid_t child = fork();
  // Only the child gets the limit, which could not be taken back so simply in the process that
  // runs the other tests.
  if (child == 0) {
    // By default this signal ends the process; ignored, it lets the write fail with an error that
    // the stream can report.
    signal(SIGXFSZ, SIG_IGN);
    // Enough for the old file, too little for the 100,000 bytes of the new value.
    const rlimit limit = {50000, 50000};
    setrlimit(RLIMIT_FSIZE, &limit);
    int failures = 0;
    for (int way = 0; way < 2; ++way) {
      try {
        // First the journal is appended, then the whole tree written.
        way ? file.SaveToFile(name, true) : file.PatchOverwrite();
      } catch (const EStreamError&) {
        // Counts only if the changes are still marked as unsaved and the journal still lists them,
        // so that a later save can succeed.
        failures += file.Modified() && !file.Patch().empty();
      }
    }
    // Leaves without destructors, since that of the temporary folder would delete it under the
    // parent.
    _exit(failures);
  }
  int status;
  waitpid(child, &status, 0);
  // Both ways must have failed properly.
  EXPECT_EQ(WEXITSTATUS(status), 2);
  EXPECT_EQ(ReadWholeFile(name), before);
}

TEST_F(Settings, AKilledProgramLeavesAWholeFile) {
  file.Top()->WriteString("a", "0");
  file.Top()->WriteString("b", "0");
  file.SaveToFile(name, true);
  for (int round = 0; round < 30; ++round) {
    const pid_t child = fork();
    if (child == 0) {
      // Never ends by itself: the child writes until it is killed.
      for (int i = 1;; ++i) {
        // 5000 times one letter, so that a mixture of two writes or a shortened one shows at once.
        file.Top()->WriteString("a", std::string(5000, 'a' + i % 26));
        file.Top()->WriteString("b", std::string(5000, 'a' + i % 26));
        // Two appended journals follow each other, then the whole tree is written, so the kill can
        // hit either way of saving.
        i % 3 ? file.PatchOverwrite() : file.SaveToFile(name, true);
      }
    }
    // From 3 ms in the first round to 17.5 ms in the last, to hit different moments.
    usleep(3000 + round * 500);
    kill(child, SIGKILL);
    // Once this returns the child is gone and can't write into what is loaded next.
    waitpid(child, nullptr, 0);
    file.LoadFromFile(name);
    const std::string a = file.Top()->ReadString("a");
    ASSERT_TRUE(a == "0" || (a.size() == 5000 && a.find_first_not_of(a[0]) == a.npos));
  }
}

TEST_F(Settings, TheRegistryHoldsATree) {
  TORVConfigElement& top = *file.Top();
  top.WriteBool("bool", true);
  top.WriteDWORD("dword", 0xFFFFFFFF);
  top.WriteFloat("float", 1.0);
  // This name and the next differ only in case and must stay apart in the registry.
  top.WriteString("Name", "1");
  top.WriteString("name", "2");
  // The length is given because the zero byte would end the string.
  top.WriteBase64("binary", std::string_view("\0x", 2));
  // The backslash, which separates keys in a registry path, has to survive within a caption.
  top.AddChild("/home/Read\\me")->WriteString("which", "1");
  top.AddChild("/home/read\\me")->WriteString("which", "2");
  top.AddShadowChild("Shadow");
  file.SaveToRegistry("\\Software\\Tree");
  EXPECT_FALSE(file.Modified());
  // Saving names the top element after the last part of the key.
  EXPECT_EQ(top.Caption(), "Tree");

  TORVConfigFile loaded;
  loaded.LoadFromRegistry("Software\\Tree");
  const TORVConfigElement& read = *loaded.Top();
  EXPECT_TRUE(read.ReadBool("bool"));
  EXPECT_EQ(read.ReadDWORD("dword", 0), 0xFFFFFFFF);
  EXPECT_EQ(read.ReadFloat("float", 0), 1.0);
  EXPECT_EQ(read.ReadString("Name") + read.ReadString("name"), "12");
  EXPECT_EQ(read.ReadBase64("binary"), std::string_view("\0x", 2));
  // The shadow element was not saved.
  ASSERT_EQ(read.GetChildCount(), 2);
  EXPECT_EQ(read.GetChildByCaption("/home/Read\\me")->ReadString("which"), "1");
  EXPECT_EQ(read.GetChildByCaption("/home/read\\me")->ReadString("which"), "2");

  top.RemoveValue("bool");
  top.RemoveChild("/home/read\\me");
  // With true at the end, what the tree no longer has stays in the registry; without it, as below,
  // it is removed.
  file.SaveToRegistry("\\Software\\Tree", RegistryRoot::CurrentUser, true);
  loaded.LoadFromRegistry("Software\\Tree");
  EXPECT_EQ(loaded.Top()->GetChildCount(), 2) << "extra entries are kept when asked";
  file.SaveToRegistry("\\Software\\Tree");
  loaded.LoadFromRegistry("Software\\Tree");
  EXPECT_EQ(loaded.Top()->GetChildCount(), 1);
  EXPECT_EQ(loaded.Top()->GetValueByName("bool"), nullptr);

  // A change of case alone has to arrive as well, though the old entry differs in nothing else.
  top.GetChildByCaption("/home/Read\\me")->SetCaption("/home/READ\\me");
  top.GetValueByName("float")->SetName("Float");
  file.SaveToRegistry("\\Software\\Tree");
  loaded.LoadFromRegistry("Software\\Tree");
  EXPECT_TRUE(loaded.Top()->GetChildByCaption("/home/READ\\me"));
  EXPECT_TRUE(loaded.Top()->GetValueByName("Float"));
}

TEST_F(Settings, StreamsKeepTheJournalOff) {
  TVectorStream stream;
  // Commands count in small letters too, and the later one wins. Removing what isn't there is
  // still a command, the garbled line is none, which makes 3.
  stream.WriteBuffer("[A]{<a>1}\r\nASSIGN </A/a> 2 ;\r\nassign </A/a> 3 ;\r\nREMOVE <X> ;\r\ngarbled\r\n");
  // Loading begins at the current position, which is the end after writing.
  stream.Seek(0, soBeginning);
  file.LoadFromStream(stream);
  EXPECT_EQ(file.PatchCount(), 3);
  EXPECT_EQ(file.Top()->ReadInteger("a"), 3);
  EXPECT_TRUE(file.PatchDisabled);
}

enum class Side { Left, Right };

// Binds each member to a value below Desktop/Panel by name, with the default that holds while
// nothing is stored.
struct PanelSettings : SettingsSection {
  explicit PanelSettings(TORVConfigFile& file) : SettingsSection(file, "Desktop/Panel") {}
  Setting<bool> Visible{this, "Visible", true};
  // The limits work both ways: 9 is stored as 50, and a stored 1,000,000 is read as 500.
  Setting<int> Width{this, "Width", 200, Clamp<50, 500>};
  Setting<Side> Place{this, "Side", Side::Right};
  Setting<std::string> Title{this, "Title", "List"};
};

TEST_F(Settings, OfASubjectAreDeclaredOnce) {
  {
    PanelSettings panel(file);
    EXPECT_TRUE(panel.Visible && panel.Width == 200 && panel.Place == Side::Right && panel.Title.Get() == "List");
    // Nothing is stored yet, so the caller's 7 goes before the declared 200.
    EXPECT_EQ(panel.Width.Or(7), 7);
    EXPECT_EQ(Text(file), TreeOf("[TOP] {}"));  // reading has added nothing
    panel.Visible = false;
    panel.Width = 9;
    panel.Place = Side::Left;
    panel.Title = "Marks";
  }
  EXPECT_EQ(Text(file),
            TreeOf("[TOP] { [Desktop] { [Panel] { <Visible> n <Width> 50 <Side> 0 <Title> \"Marks\" } } }"));
  // Goes past the setting and so past its limits, as a file edited by hand would.
  file.Top()->GetElement("Desktop/Panel")->WriteInteger("Width", 1'000'000);
  const PanelSettings panel(file);
  EXPECT_TRUE(!panel.Visible && panel.Width == 500 && panel.Place == Side::Left && panel.Title.Get() == "Marks");
  // Now a value is stored, so the 7 no longer counts.
  EXPECT_EQ(panel.Width.Or(7), 500);
}

}  // namespace vexlor
