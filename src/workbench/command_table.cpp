/*
 * Holds the program's built-in commands as one constant table and answers questions about them.
 * AddCommands makes an action from each row; after that an action is known by its name, which ties
 * it to its row, to the list of sub menu actions and to its default key. BuildActionCatalogue
 * lists the actions that can be offered, first those of the table and then those of further lists.
 * DefaultShortCuts remembers, for each source of actions, the keys they had when they were
 * captured, so that a present key can be compared with its default or set back to it.
 */
#include "workbench/command_table.h"

#include <algorithm>
#include <optional>

#include "controls/menu_images.h"
#include "platform/input.h"

namespace vexlor {

namespace {

// One row of the table. The texts are views of literals, which live as long as the program, so
// rows cost no allocation and the whole table can be constexpr.
struct Command {
  // This is the key for every lookup by name here, and the name DefaultShortCuts files the key
  // under, so it must be unique. Changing it also means changing subMenuActions and UsualCommand
  // where they mention it.
  const char* name;
  // More than a heading: WritesIntoText compares it with "編集" when writes is not given, so moving
  // a row to another category can change whether it counts as writing.
  QStringView category;
  // An & marks the letter that picks the entry in a menu, as in "しおり &0 に設定".
  QStringView caption;
  // Some hints hold a brief text and a longer one with | between them, such as
  // "検索|現在の編集ファイルから単語を探す". The string is handed to the action whole.
  QStringView hint;
  // The name of an image in MenuImages, or "" for none. It must not be null, since AddCommands
  // reads its first character to tell the two apart.
  const char* picture;
  // A key code joined by | with the sc modifiers, for instance scShift | scCtrl | 'S'; 0 means no
  // key. Such an expression can be an int, so the field is one too and AddCommands casts it to
  // TShortCut.
  int shortCut;
  std::optional<bool> writes = {};  // into the active text; where nothing is said, those of "編集" do
};

// Gives the key code of a function key, counting from 1: F(1) is VK_F1 itself and F(11) is VK_F1 +
// 10. It relies on these codes being consecutive and checks no range. Being constexpr, it can
// stand in the table and in the case labels of UsualCommand.
constexpr int F(int number) {
  return VK_F1 + number - 1;
}

// In the order of the catalogue. The last three are never offered there.
constexpr Command commandTable[] = {
    {"FileNew1", u"ファイル", u"新規作成(&N)", u"", "new", 0},
    {"FileOpen1", u"ファイル", u"開く(&O)...", u"", "open", 0},
    {"FileReopen1", u"ファイル", u"開き直す(&R)", u"", "reload", scCtrl | scAlt | 'Z'},
    {"FileFindOpen1", u"ファイル", u"検索して開く(&F)...", u"", "open-find", scShift | scCtrl | VK_RETURN},
    {"FileChangeSourceAndHeader1", u"ファイル", u"ソース／ヘッダー ファイルを開く(&H)", u"", "source-header",
     scShift | scCtrl | 'I'},
    {"FileSelectActive1", u"ファイル", u"アクティブ選択", u"", "tabs", 0},
    {"FileClose1", u"ファイル", u"閉じる(&C)", u"", "close", scCtrl | F(4)},
    {"FileCloseAll1", u"ファイル", u"すべて閉じる(&L)", u"", "close-all", 0},
    {"FileCloseNoProjectFiles1", u"ファイル", u"プロジェクトに関係のないファイルをすべて閉じる(&Q)", u"", "", 0},
    {"FileCloseBetweenTabsFromActiveToOldActive1", u"ファイル", u"現行から直前のアクティブの間のタブをすべて閉じる",
     u"", "", 0},
    {"FileSave1", u"ファイル", u"上書き保存(&S)", u"", "save", scCtrl | 'S'},
    {"FileSaveAs1", u"ファイル", u"名前をつけて保存(&A)...", u"", "save-as", 0},
    {"FileSaveAll1", u"ファイル", u"すべて保存(&V)", u"", "save-all", scShift | scCtrl | 'S'},
    {"FileAutoSave1", u"ファイル", u"自動保存(&T)", u"", "auto-save", 0},
    {"CodeConvert1", u"ファイル", u"保存時の自動文字コード変換", u"", "code", 0},
    {"CodeConvertSJISCRLF1", u"ファイル", u"ShiftJIS CRLF", u"", "", 0},
    {"CodeConvertSJISCR1", u"ファイル", u"ShiftJIS CR", u"", "", 0},
    {"CodeConvertSJISLF1", u"ファイル", u"ShiftJIS LF", u"", "", 0},
    {"CodeConvertJISCRLF1", u"ファイル", u"JIS CRLF", u"", "", 0},
    {"CodeConvertJISCR1", u"ファイル", u"JIS CR", u"", "", 0},
    {"CodeConvertJISLF1", u"ファイル", u"JIS LF", u"", "", 0},
    {"CodeConvertEUCCRLF1", u"ファイル", u"EUC CRLF", u"", "", 0},
    {"CodeConvertEUCCR1", u"ファイル", u"EUC CR", u"", "", 0},
    {"CodeConvertEUCLF1", u"ファイル", u"EUC LF", u"", "", 0},
    {"CodeConvertUTF16CRLF1", u"ファイル", u"UTF-16 CRLF", u"", "", 0},
    {"CodeConvertUTF16CR1", u"ファイル", u"UTF-16 CR", u"", "", 0},
    {"CodeConvertUTF16LF1", u"ファイル", u"UTF-16 LF", u"", "", 0},
    {"CodeConvertUTF16BECRLF1", u"ファイル", u"UTF-16BE CRLF", u"", "", 0},
    {"CodeConvertUTF16BECR1", u"ファイル", u"UTF-16BE CR", u"", "", 0},
    {"CodeConvertUTF16BELF1", u"ファイル", u"UTF-16BE LF", u"", "", 0},
    {"FileNewProject1", u"ファイル", u"新規プロジェクト(&I)", u"空のプロジェクトを新たに作成", "project-new", 0},
    {"FileOpenProject1", u"ファイル", u"プロジェクトを開く(&J)...", u"プロジェクトファイルを開く", "project-open",
     scCtrl | F(11)},
    {"FileSaveProject1", u"ファイル", u"プロジェクトに名前を付けて保存(&E)...",
     u"プロジェクトファイルに名前をつけて保存", "project-save", 0},
    {"FileRecentProjects1", u"ファイル", u"最近開いたプロジェクト", u"", "recent", 0},
    {"ProjectExecute1", u"ファイル", u"プロジェクトを実行(&G)", u"プロジェクトを実行", "run", F(9)},
    {"ProjectExecuteAll1", u"ファイル", u"すべてのプロジェクトを実行(&B)", u"", "run-all", 0},
    {"ProjectExecuteFormat1", u"ファイル", u"プロジェクト実行形式の選択", u"", "run-choose", 0},
    {"AddToProject1", u"ファイル", u"プロジェクトに追加(&A)...", u"", "project-add", scShift | F(11)},
    {"RemoveFromProject1", u"ファイル", u"プロジェクトから削除(&R)...", u"", "project-remove", 0},
    {"ProjectOption1", u"ファイル", u"プロジェクトオプション(&O)...", u"", "project-options", scShift | scCtrl | F(11)},
    {"FilePrint1", u"ファイル", u"印刷(&P)...", u"", "print", 0},
    {"FileEnvironment1", u"ファイル", u"環境設定", u"環境設定|統合環境を設定", "settings", 0},
    {"FileReadEnvironmentSetting1", u"ファイル", u"環境設定ファイルの読み取り...", u"", "import", 0},
    {"FileWriteEnvironmentSetting1", u"ファイル", u"環境設定ファイルの書き出し...", u"", "export", 0},
    {"FileRestart1", u"ファイル", u"再起動(&Z)", u"", "restart", scShift | scCtrl | VK_DELETE},
    {"FileExit1", u"ファイル", u"終了(&X)", u"", "exit", 0},
    {"EditUndo1", u"編集", u"元に戻す(&U)", u"", "undo", scCtrl | 'Z'},
    {"EditRedo1", u"編集", u"やり直し(&R)", u"", "redo", scShift | scCtrl | 'Z'},
    {"EditCut1", u"編集", u"切り取り(&T)", u"", "cut", scCtrl | 'X'},
    {"EditCopy1", u"編集", u"コピー(&C)", u"", "copy", scCtrl | 'C'},
    {"EditPaste1", u"編集", u"貼り付け(&P)", u"", "paste", scCtrl | 'V'},
    {"EditBoxPaste1", u"編集", u"矩形貼り付け(&B)", u"", "box-paste", scCtrl | 'B'},
    {"EditDelete1", u"編集", u"削除(&D)", u"", "delete", scCtrl | VK_DELETE},
    {"EditIndent1", u"編集", u"インデント(&I)", u"", "indent", scCtrl | VK_INSERT},
    {"EditUnIndent1", u"編集", u"アンインデント(&U)", u"", "unindent", scShift | scCtrl | VK_INSERT},
    {"EditArtisticStyle1", u"編集", u"整形ツール(&F)...", u"", "format-options", 0},
    {"EditArtisticStyleGo1", u"編集", u"整形ツールを実行(&G)", u"", "format", 0},
    {"EditTabConvert1", u"編集", u"タブ幅変換ツール(&Y)...", u"", "tab-width", 0},
    {"EditUpperCase1", u"編集", u"小文字を大文字へ変換( &, )", u"", "upper-case", scCtrl | VK_OEM_3},
    {"EditLowerCase1", u"編集", u"大文字を小文字へ変換( &. )", u"", "lower-case", scShift | scCtrl | VK_OEM_3},
    {"EditUpperSort1", u"編集", u"昇順ソート(&U)", u"", "sort-up", scCtrl | 'Q'},
    {"EditLowerSort1", u"編集", u"降順ソート(&L)", u"", "sort-down", scShift | scCtrl | 'Q'},
    {"EditReverseSort1", u"編集", u"逆順ソート(&I)", u"", "sort-reverse", scCtrl | scAlt | 'Q'},
    {"InsertSeparator1", u"編集", u"メインセパレータ を挿入(&L)", u"", "separator", scShift | scCtrl | VK_OEM_MINUS},
    {"InsertSubSeparator1", u"編集", u"サブセパレータ を挿入(&S)", u"", "sub-separator", scCtrl | VK_OEM_MINUS},
    {"InsertTODO1", u"編集", u"&TODO を挿入", u"TODOを挿入|TODO開始コメントをカーソル位置に挿入", "todo", F(7)},
    {"InsertMARK1", u"編集", u"マーカー を挿入(&M)", u"マーカーを挿入|マーカー開始コメントをカーソル位置に挿入", "mark",
     F(8)},
    {"SelectMARK1", u"編集", u"マーカーヘッダの切替", u"マーカーを切替|挿入するマーカーの種類を候補から選択",
     "mark-choose", 0},
    {"InsertDate1", u"編集", u"時刻 を挿入(&D)", u"", "clock", F(5)},
    {"InsertChartObject1", u"編集", u"チャートオブジェクト を挿入(&O)",
     u"チャートオブジェクトを挿入|"
     u"ユニバーサルユニークIDをカーソル位置に挿入後、関連付けられたチャートオブジェクトをダイアグラムに作成",
     "diagram-insert", scCtrl | F(12)},
    {"EditSelectAll1", u"編集", u"すべて選択(&A)", u"", "select-all", scCtrl | 'A'},
    {"EditSelectScratch1", u"編集", u"選択領域の雑記化", u"", "scratch-selection", 0},
    {"EditFloating1", u"編集", u"選択領域のフローティング", u"", "floating", 0},
    {"EditBoxSelection1", u"編集", u"矩形選択モード(&N)", u"", "box-selection", scCtrl | scAlt | 'B'},
    {"EditScratch1", u"編集", u"雑記編集モード(&Z)", u"", "scratch", 0},
    {"EditOverWrite1", u"編集", u"上書き(&W)", u"", "overwrite", VK_INSERT},
    {"EditReadOnly1", u"編集", u"書き込み禁止(&X)", u"", "lock", 0},
    {"EditWordWrap1", u"編集", u"右マージン折り返し(&R)", u"", "wrap", 0, false},
    {"EditToggleFont1", u"編集", u"フォントの切替(&T)", u"", "font", 0, false},
    {"FindText1", u"検索", u"検索(&F)...", u"検索|現在の編集ファイルから単語を探す", "find", scCtrl | 'F'},
    {"FindFile1", u"検索", u"ファイル検索(&D)...", u"ファイル検索|ファイルから単語を探す", "find-files",
     scShift | scCtrl | 'F'},
    {"ReplaceText1", u"検索", u"置換(&R)...", u"", "replace", scCtrl | 'R'},
    {"ReplaceFile1", u"検索", u"ファイル置換(&E)...",
     u"ファイル置換|ファイルから検索して一致した単語を別の単語に置き換える", "replace-files", scShift | scCtrl | 'R'},
    {"FindNext1", u"検索", u"次を検索(&S)", u"次を検索|指定された条件で次の単語を探す", "find-next", F(3)},
    {"FindInverse1", u"検索", u"逆検索(&Z)", u"逆検索|指定された条件で逆方向に次の単語を探す", "find-previous",
     scShift | F(3)},
    {"IncrementalSearch1", u"検索", u"インクリメンタルサーチ(&I)", u"インクリメンタルサーチ|サーチバーによる検索を行う",
     "find-as-typed", scCtrl | 'E'},
    {"ClearBoldHitResults1", u"検索", u"強調表示の状態を解除(&C)", u"", "clear-hits", 0},
    {"JumpToLineNumber1", u"検索", u"指定行に移動(&G)", u"", "go-to-line", scAlt | 'G'},
    {"TagJump1", u"検索", u"タグジャンプ(&T)", u"タグジャンプ|現在行の内容からタグジャンプ", "tag-jump",
     scCtrl | scAlt | 'G'},
    {"FindPicking1", u"検索", u"ピッキングフィルタ(&P)", u"ピッキングフィルタ|フィルタ文字列でピッキングの候補を絞る",
     "filter", scCtrl | scAlt | 'F'},
    {"JumpToNextTag1", u"検索", u"次のタグ(&J)", u"", "next-tag", 0},
    {"JumpToNextError1", u"検索", u"次のエラー(&N)", u"", "next-error", 0},
    {"SetShioris1", u"しおり", u"しおりの設定", u"", "bookmark-set", 0},
    {"SetShiori0", u"しおり", u"しおり &0 に設定", u"", "", scShift | scCtrl | '0'},
    {"SetShiori1", u"しおり", u"しおり &1 に設定", u"", "", scShift | scCtrl | '1'},
    {"SetShiori2", u"しおり", u"しおり &2 に設定", u"", "", scShift | scCtrl | '2'},
    {"SetShiori3", u"しおり", u"しおり &3 に設定", u"", "", scShift | scCtrl | '3'},
    {"SetShiori4", u"しおり", u"しおり &4 に設定", u"", "", scShift | scCtrl | '4'},
    {"SetShiori5", u"しおり", u"しおり &5 に設定", u"", "", scShift | scCtrl | '5'},
    {"SetShiori6", u"しおり", u"しおり &6 に設定", u"", "", scShift | scCtrl | '6'},
    {"SetShiori7", u"しおり", u"しおり &7 に設定", u"", "", scShift | scCtrl | '7'},
    {"SetShiori8", u"しおり", u"しおり &8 に設定", u"", "", scShift | scCtrl | '8'},
    {"SetShiori9", u"しおり", u"しおり &9 に設定", u"", "", scShift | scCtrl | '9'},
    {"GotoShioris1", u"しおり", u"しおりに移動", u"", "bookmark-go", 0},
    {"GotoShiori0", u"しおり", u"しおり &0 に移動", u"", "", scCtrl | '0'},
    {"GotoShiori1", u"しおり", u"しおり &1 に移動", u"", "", scCtrl | '1'},
    {"GotoShiori2", u"しおり", u"しおり &2 に移動", u"", "", scCtrl | '2'},
    {"GotoShiori3", u"しおり", u"しおり &3 に移動", u"", "", scCtrl | '3'},
    {"GotoShiori4", u"しおり", u"しおり &4 に移動", u"", "", scCtrl | '4'},
    {"GotoShiori5", u"しおり", u"しおり &5 に移動", u"", "", scCtrl | '5'},
    {"GotoShiori6", u"しおり", u"しおり &6 に移動", u"", "", scCtrl | '6'},
    {"GotoShiori7", u"しおり", u"しおり &7 に移動", u"", "", scCtrl | '7'},
    {"GotoShiori8", u"しおり", u"しおり &8 に移動", u"", "", scCtrl | '8'},
    {"GotoShiori9", u"しおり", u"しおり &9 に移動", u"", "", scCtrl | '9'},
    {"ShioriMoveToFile1", u"しおり", u"ファイル別のしおりに移動", u"", "bookmark-files", 0},
    {"MDIWindow1", u"ウィンドウ", u"MDI操作(&M)", u"", "windows", 0},
    {"WindowCascade1", u"ウィンドウ", u"重ねて表示(&C)", u"", "cascade", 0},
    {"WindowTileHorizontal1", u"ウィンドウ", u"水平に並べて表示(&H)", u"", "tile-rows", 0},
    {"WindowTileVertical1", u"ウィンドウ", u"垂直に並べて表示(&V)", u"", "tile-columns", 0},
    {"WindowTileToggleHorizontal1", u"ウィンドウ", u"アクティブを水平に並べて表示(&P)", u"", "tile-pair-rows", 0},
    {"WindowTileToggleVertical1", u"ウィンドウ", u"アクティブを垂直に並べて表示(&Q)", u"", "tile-pair-columns", 0},
    {"WindowMinimizeAll1", u"ウィンドウ", u"すべてを最小化(&M)", u"", "minimize", 0},
    {"WindowArrangeAll1", u"ウィンドウ", u"アイコンの整列(&A)", u"", "arrange", 0},
    {"WindowSplit1", u"ウィンドウ", u"上下に分割して表示(&S)", u"", "split-rows", 0},
    {"WindowSplitVertical1", u"ウィンドウ", u"左右に分割して表示(&V)", u"", "split-columns", 0},
    {"WindowOpenFromNewOtherWindow1", u"ウィンドウ", u"新しい別の編集ウィンドウを開く(&N)", u"", "new-window", 0},
    {"WindowFullScreen1", u"ウィンドウ", u"フルスクリーン表示(&E)", u"", "full-screen", F(11)},
    {"WindowMessage1", u"ウィンドウ", u"メッセージに切替",
     u"メッセージを表示|メッセージを表示 <ダブルクリックして履歴バッファリングモード切替> "
     u"<Ctrl+ダブルクリックしてエディタに展開>",
     "message", 0},
    {"WindowTodo1", u"ウィンドウ", u"TODOに切替", u"TODOを表示", "todo", 0},
    {"WindowMark1", u"ウィンドウ", u"マーカーに切替", u"マーカーを表示", "mark", 0},
    {"WindowHeader1", u"ウィンドウ", u"ワードヘッダに切替", u"ワードヘッダを表示", "heading", 0},
    {"WindowMinimizePickingSplitter1", u"ウィンドウ", u"ピッキングウィンドウを非表示", u"", "panel-bottom", 0},
    {"WindowSortPickingDescriptionAscend1", u"ウィンドウ", u"記述を昇順に並べる", u"", "", 0},
    {"WindowSortPickingDescriptionDescend1", u"ウィンドウ", u"記述を降順に並べる", u"", "", 0},
    {"WindowSortPickingModuleAscend1", u"ウィンドウ", u"モジュールを昇順に並べる", u"", "", 0},
    {"WindowSortPickingModuleDescend1", u"ウィンドウ", u"モジュールを降順に並べる", u"", "", 0},
    {"WindowProject1", u"ウィンドウ", u"プロジェクトに切替", u"", "project", 0},
    {"WindowHistory1", u"ウィンドウ", u"履歴に切替", u"", "history", 0},
    {"WindowMinimizeProjectSplitter1", u"ウィンドウ", u"プロジェクト／履歴ウィンドウを非表示", u"", "panel-left", 0},
    {"WindowToggleProjectAlign1", u"ウィンドウ", u"プロジェクト／履歴ウィンドウを右寄", u"", "panel-right", 0},
    {"WindowProjectDiagram1", u"ウィンドウ", u"プロジェクトダイアグラムを表示", u"", "diagram", F(12)},
    {"WindowEditor1", u"ウィンドウ", u"エディターに切替", u"", "editor", 0},
    {"WindowTagMessage1", u"ウィンドウ", u"メッセージをエディターで表示",
     u"メッセージをエディターで表示|メッセージウィンドウをタグリストエディタで表示する", "message-editor", 0},
    {"LineUp1", u"ウィンドウ", u"行単位上スクロール(&U)", u"", "line-up", scCtrl | VK_OEM_4},
    {"LineDown1", u"ウィンドウ", u"行単位下スクロール(&D)", u"", "line-down", scCtrl | VK_OEM_6},
    {"SetCenterCursor1", u"ウィンドウ", u"画面の中央にカーソルを置く(&C)", u"", "center", scCtrl | VK_OEM_5},
    {"MoveToLeftTab1", u"ウィンドウ", u"左のタブへ移動(&L)", u"", "tab-left", scCtrl | 'U'},
    {"MoveToRightTab1", u"ウィンドウ", u"右のタブへ移動(&R)", u"", "tab-right", scCtrl | 'O'},
    {"MoveTabToLeft1", u"ウィンドウ", u"タブを左へ移動(&,)", u"", "move-tab-left", scCtrl | VK_OEM_COMMA},
    {"MoveTabToRight1", u"ウィンドウ", u"タブを右へ移動(&.)", u"", "move-tab-right", scCtrl | VK_OEM_PERIOD},
    {"WindowToggleTab1", u"ウィンドウ", u"直前のアクティブを表示(&T)", u"", "tab-last", scCtrl | 'I'},
    {"WindowChangeSplitFocus1", u"ウィンドウ", u"分割ウィンドウのフォーカス切替(&C)", u"", "split-focus", scAlt | 'I'},
    {"HistoryRollBack1", u"ウィンドウ", u"履歴のロールバック(&B)", u"", "back", F(6)},
    {"HistoryRollForward1", u"ウィンドウ", u"履歴のロールフォワード(&F)", u"", "forward", scCtrl | F(6)},
    {"MessageHistoryMode1", u"ウィンドウ", u"メッセージ履歴バッファリングモード", u"", "message-history", 0},
    {"ToggleVexlor1", u"ウィンドウ", u"直前の Vexlor に切替(&Z)", u"", "program-last", scCtrl | scAlt | 'I'},
    {"ShowVXSwitcher1", u"ウィンドウ", u"VX Switcher を表示(&X)", u"", "programs", 0},
    {"MacroKeyRecord1", u"マクロ", u"キーボードマクロの記録開始(&R)",
     u"キーボードマクロの記録開始|キーボードマクロの記録を開始する", "record", scCtrl | F(2)},
    {"MacroKeyExecute1", u"マクロ", u"キーボードマクロの実行(&G)",
     u"キーボードマクロの実行|記録したキーボードマクロを実行する", "play", F(2), true},
    {"MacroKeySave1", u"マクロ", u"キーボードマクロの保存(&S)...", u"", "macro-save", 0},
    {"MacroKeyLoad1", u"マクロ", u"キーボードマクロの読込(&L)...", u"", "macro-load", 0},
    {"MacroReload1", u"マクロ", u"マクロの再読み込み(&U)", u"", "reload", scCtrl | F(9)},
    {"ProjectMacroReload1", u"マクロ", u"プロジェクトマクロの再読み込み(&U)", u"", "reload", scCtrl | scAlt | F(9)},
    {"ToolCustomize1", u"ツール", u"ツールのカスタマイズ(&Z)...", u"", "tools", 0},
    {"ToolBarShowing1", u"ツール", u"ツールバーを表示(&T)", u"", "tool-bar", 0},
    {"HelpCustomize1", u"ヘルプ", u"ヘルプのカスタマイズ(&Z)...", u"", "help-options", 0},
    {"PluginAbout1", u"ヘルプ", u"プラグイン情報(&P)...", u"プラグイン情報|プラグインに関連する詳細な情報を表示",
     "plug-in", 0},
    {"HelpAbout1", u"ヘルプ", u"バージョン情報(&A)...", u"", "about", 0},
    {"CursorFileOpen1", u"カーソル", u"カーソル位置のファイルを開く(&F)", u"", "open", scCtrl | VK_RETURN},
    {"CursorKeywordEntry1", u"カーソル", u"カーソル位置の単語をキーワードへ登録(&E)", u"", "keyword", 0},
    {"CursorWordMessagePicking1", u"カーソル", u"カーソル位置の単語からメッセージをピッキング", u"", "message", 0},
    {"CursorWordTodoPicking1", u"カーソル", u"カーソル位置の単語からTODOをピッキング", u"", "todo", 0},
    {"CursorWordMarkPicking1", u"カーソル", u"カーソル位置の単語からマーカーをピッキング", u"", "mark", 0},
    {"CursorWordHeaderPicking1", u"カーソル", u"カーソル位置の単語からワードヘッダをピッキング", u"", "heading",
     scCtrl | 'K'},
    {"CursorWordUuidPicking1", u"カーソル", u"カーソル位置の単語からUUIDをピッキング", u"", "diagram", 0},
    {"CursorCodeTemplate1", u"カーソル", u"カーソル位置の単語からコードテンプレートを挿入(&L)", u"", "template",
     scCtrl | VK_SPACE, true},
    {"Orvana1", u"ヘルプ", u"ホームページを開く(&W)", u"", "home", 0},
    {"CodeConvertUTF8CRLF1", u"ファイル", u"UTF-8 CRLF", u"", "", 0},
    {"CodeConvertUTF8CR1", u"ファイル", u"UTF-8 CR", u"", "", 0},
    {"CodeConvertUTF8LF1", u"ファイル", u"UTF-8 LF", u"", "", 0},
};
// Leaves out the three UTF-8 rows at the end by position, not by name. A new row therefore belongs
// above them: put at the very end, it would stay out of the catalogue itself and let
// "CodeConvertUTF8CRLF1" into it.
constexpr int catalogueSize = std::size(commandTable) - 3;

// The spelling has to match the names in commandTable exactly. Nothing checks this, so a row
// renamed there alone would silently stop counting as a sub menu action. All of these rows have 0
// as their key.
constexpr std::string_view subMenuActions[] = {"FileRecentProjects1", "CodeConvert1", "ProjectExecuteFormat1",
                                               "SelectMARK1",         "SetShioris1",  "GotoShioris1",
                                               "ShioriMoveToFile1",   "MDIWindow1"};

}  // namespace

// Goes through the whole table, including the three rows that the catalogue leaves out, so those
// exist as actions too and can be found by name. It does not look for actions that are already
// there, so it is meant to run once for a list.
void AddCommands(TActionList& commands) {
  for (const Command& each : commandTable) {
    auto action = std::make_unique<TAction>(each.name);
    // toString copies the characters, so the action owns its texts and does not depend on the
    // table.
    action->SetCategory(each.category.toString());
    action->SetCaption(each.caption.toString());
    action->SetHint(each.hint.toString());
    // Rows without a picture skip the lookup, and the action keeps the image index it was made
    // with.
    if (*each.picture) action->SetImageIndex(MenuImages::Get().Index(each.picture));
    action->SetShortCut(static_cast<TShortCut>(each.shortCut));
    // Ownership passes to the list here, and action is empty afterwards, so everything has to be
    // set before this line.
    commands.Add(std::move(action));
  }
}

// Goes by the name alone, so an action from any list counts if it bears one of these names.
// DefaultShortCuts::Add uses it to pass over such actions of the program.
bool IsSubMenuAction(const TAction& action) {
  return std::ranges::find(subMenuActions, action.Name()) != std::end(subMenuActions);
}

// The row's own writes value wins, and the category decides only where there is none. "EditCut1"
// says nothing and belongs to "編集", so it writes; "EditWordWrap1" belongs there too but says
// false; "MacroKeyExecute1" belongs to "マクロ" but says true.
bool WritesIntoText(const TAction& action) {
  // The projection hands over each row's name, which is compared with the action's name by its
  // characters and not by its address.
  const auto command = std::ranges::find(commandTable, action.Name(), &Command::name);
  // An action without a row, such as one from a further list, gives false. The end has to be
  // tested first, because command may not be dereferenced there.
  return command != std::end(commandTable) && command->writes.value_or(command->category == u"編集");
}

// Maps widespread key combinations to the commands they usually stand for. It takes no account of
// the keys the actions have at present, so weighing the two is up to the caller. The result views
// a literal and stays valid; an empty one means that the combination has no such meaning.
std::string_view UsualCommand(TShortCut shortCut) {
  switch (shortCut) {
    case scCtrl | 'W':
    // This is also the key the table gives "FileClose1", as Shift+Ctrl+Z is for "EditRedo1". The
    // other combinations here appear in no row, so they add a second way to a command: Ctrl+H
    // reaches "ReplaceText1", whose own key is Ctrl+R.
    case scCtrl | F(4):
      return "FileClose1";
    case scCtrl | 'Y':
    case scShift | scCtrl | 'Z':
      return "EditRedo1";
    case scShift | VK_DELETE:
      return "EditCut1";
    case scShift | VK_INSERT:
      return "EditPaste1";
    case scCtrl | 'H':
      return "ReplaceText1";
    case scCtrl | VK_TAB:
      return "WindowToggleTab1";
    default:
      return {};
  }
}

// The table's actions come first, in the order of the rows, followed by the named ones of each
// further list in its own order. AddCommands has to have filled commands before. The pointers own
// nothing, so the catalogue is usable only while the lists keep their actions.
std::vector<TAction*> BuildActionCatalogue(const TActionList& commands, const std::vector<const TActionList*>& more) {
  std::vector<TAction*> catalogue;
  // Looking up by row rather than walking through commands fixes the order and leaves out anything
  // in that list which has no row.
  for (int i = 0; i < catalogueSize; ++i) catalogue.push_back(commands.Find(commandTable[i].name));
  // Actions without a name are passed over, as DefaultShortCuts does too: the name is what a key
  // is filed under.
  for (const TActionList* list : more)
    for (const auto& action : list->Actions())
      if (!action->Name().empty()) catalogue.push_back(action.get());
  return catalogue;
}

// Replaces what is remembered for one source and leaves the other sources alone. It takes the keys
// as they are at this moment, so it has to run before the user's own keys are put on the actions;
// otherwise those would pass for defaults.
void DefaultShortCuts::Capture(Source source, const std::vector<TAction*>& actions) {
  // Without this, names that the source no longer has would keep their old defaults.
  tables_[source].clear();
  for (const TAction* action : actions) Add(source, *action);
}

// Adds a single action without clearing the others, and overwrites the key if the source already
// knows the name.
void DefaultShortCuts::Add(Source source, const TAction& action) {
  // Nameless actions would all share the one entry "". Sub menu actions are left out for Program
  // only, so unless another source has the same name, Find reports no default for them.
  if (!action.Name().empty() && !(source == Program && IsSubMenuAction(action)))
    tables_[source][action.Name()] = action.ShortCut();
}

// Searches the sources in the order of tables_, and the first that has the name wins. A pointer is
// returned so that no known default, nullptr, differs from a default of no key, a pointer to 0. It
// points into the table, so it must not be kept across a Capture of that source.
const TShortCut* DefaultShortCuts::Find(const std::string& name) const {
  for (const auto& table : tables_)
    if (auto found = table.find(name); found != table.end()) return &found->second;
  return nullptr;
}

// For an unknown name the present key comes back, so resetting such an action changes nothing.
// "FileNew1", captured with 0, gives 0 whatever its present key is, which takes the key away.
TShortCut DefaultShortCuts::GetDefaultShortCut(const std::string& name, TShortCut present) const {
  const TShortCut* found = Find(name);
  return found ? *found : present;
}

// An unknown name gives false, even though GetDefaultShortCut would return the same present key
// for it. "FileSave1", captured with Ctrl+S, gives true for Ctrl+S and false for any other key,
// including 0.
bool DefaultShortCuts::IsDefaultShortCut(const std::string& name, TShortCut present) const {
  const TShortCut* found = Find(name);
  return found && *found == present;
}

}  // namespace vexlor
