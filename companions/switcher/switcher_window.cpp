/*
 * Keeps a small window in step with the running editors and lets the user activate or close them.
 * The timer and the orders from the listener both lead to ScanEditors, which renews the list, goes
 * on with closing all, fits the buttons to the list and has them arranged. Button i belongs to
 * editor i, so clicks, menus and the middle button find their editor by its place. Without editors
 * the program quits. Settings are read before the first scan and written on destruction.
 */
#include "switcher_window.h"

#include "platform/errors.h"
#include "platform/fonts.h"
#include "platform/registry.h"
#include "platform/text.h"

namespace vexlor {

namespace {

constexpr const char* settingsKey = "\\Software\\Orvana\\VXSwitcher";

// The picture of an editor, marked when it is the active one.
QIcon EditorIcon(bool active, const QPalette& colours) {
  // 32 pixels at a ratio of 2 make a picture of 16 by 16 units, in which all coordinates below are
  // given. The ratio has to be set before the painter begins.
  QPixmap picture(32, 32);
  picture.setDevicePixelRatio(2);
  picture.fill(Qt::transparent);
  QPainter painter(&picture);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(QPen(colours.color(QPalette::ButtonText), 1));
  painter.setBrush(colours.color(active ? QPalette::Highlight : QPalette::Base));
  painter.drawRoundedRect(QRectF(2.5, 2.5, 11, 11), 2, 2);
  painter.setPen(QPen(colours.color(active ? QPalette::HighlightedText : QPalette::Text), 1.4));
  painter.drawPolyline(QPolygonF({{5, 5.5}, {8, 10.5}, {11, 5.5}}));
  return picture;
}

}  // namespace

TVXSwitcherMainForm::TVXSwitcherMainForm()
    : QWidget(nullptr, Qt::Tool | Qt::WindowStaysOnTopHint),
      listener_([this](quint32 order, const QByteArray&, int) { return CarryOutOrder(order); }) {
  setObjectName(u"VXSwitcherMainForm"_s);
  setWindowTitle(u"VX Switcher"_s);
  setWindowIcon(EditorIcon(true, palette()));
  // Comes before the first scan, because the font and the path switch decide the captions and the
  // width of the buttons.
  LoadSettings();
  // Also editors that were killed leave the list.
  connect(&timer_, &QTimer::timeout, this, [this] { Guard([this] { ScanEditors(); }); });
  timer_.start();
  ScanEditors();
}

TVXSwitcherMainForm::~TVXSwitcherMainForm() {
  // An exception that left the destructor would end the program at once, so saving runs under
  // Guard.
  Guard([this] { SaveSettings(); });
}

QByteArray TVXSwitcherMainForm::CarryOutOrder(quint32 order) {
  if (order == scClose) {
    QCoreApplication::quit();
    return {};
  }
  // An editor stays open, so the others still waiting to be closed are forgotten and the scan
  // below asks no more of them.
  if (order == scStays) closing_.clear();
  ScanEditors();
  if (order == scActivate) {
    show();
    raise();
    activateWindow();
  }
  return {};
}

void TVXSwitcherMainForm::ScanEditors() {
  std::vector<Instance> editors = OtherInstances(InstanceKind::Editor);
  // Before the event loop runs, quit has no effect. That matters for the scan in the constructor:
  // Run looks for editors again before it calls exec.
  if (editors.empty()) return QCoreApplication::quit();
  // Has to be read before the sort, which gives up the order of use.
  const int active = editors.front().process;  // the one used last
  // By start time the buttons keep their places when another editor becomes active. The process
  // number decides between equal times.
  std::ranges::sort(editors, {}, [](const Instance& editor) { return std::pair(editor.startTime, editor.process); });
  editors_ = std::move(editors);
  // With A, B and C to close, C is asked first. Only when its process has left the list is it
  // dropped and B asked.
  if (!closing_.empty() && std::ranges::count(editors_, closing_.back().process, &Instance::process) == 0) {
    closing_.pop_back();
    CloseNext();
  }
  // While editors are being closed the scan runs ten times as often, so the next one is asked soon
  // after the last has ended.
  timer_.setInterval(closing_.empty() ? 2000 : 200);

  // Only the number of buttons is fitted here. It doesn't matter which editor has gone, since the
  // loop at the end gives every button the caption, hint, mark and icon of its place.
  while (buttons_.size() > editors_.size()) {
    delete buttons_.back();
    buttons_.pop_back();
  }
  while (buttons_.size() < editors_.size()) {
    const std::size_t place = buttons_.size();
    auto* button = new QToolButton(this);
    button->setCheckable(true);
    button->setAutoRaise(true);
    button->setToolButtonStyle(Qt::ToolButtonTextBesideIcon);
    button->setContextMenuPolicy(Qt::CustomContextMenu);
    button->installEventFilter(this);
    // The button remembers its place and not the editor, as another editor may move there with a
    // later scan.
    connect(button, &QToolButton::clicked, this,
            [this, place] { Guard([&] { ActivateInstance(editors_.at(place)); }); });
    // Not within the button's own event: it goes with its editor, also while the menu is open.
    const auto showMenu = [this, place](QPoint position) {
      if (place < buttons_.size()) Guard([&] { ShowMenu(editors_[place], buttons_[place]->mapToGlobal(position)); });
    };
    connect(button, &QToolButton::customContextMenuRequested, this, showMenu, Qt::QueuedConnection);
    group_.addButton(button);
    buttons_.push_back(button);
    button->show();
  }
  for (std::size_t i = 0; i < buttons_.size(); ++i) {
    buttons_[i]->setText(ButtonCaption(editors_[i]));
    buttons_[i]->setToolTip(showHint_ ? ToUnicode(editors_[i].project) : QString());
    buttons_[i]->setChecked(editors_[i].process == active);
    buttons_[i]->setIcon(EditorIcon(editors_[i].process == active, palette()));
  }
  ArrangeButtons();
}

QString TVXSwitcherMainForm::ButtonCaption(const Instance& editor) const {
  QString caption = ToUnicode(editor.title);
  if (showPath_ && !editor.project.empty()) caption += u" <"_s + QFileInfo(ToUnicode(editor.project)).path() + u'>';
  // A single & in a button's text would mark a shortcut and vanish, so "R&D" becomes "R&&D". The
  // replacement comes last to cover the path as well.
  return caption.replace(u'&', u"&&"_s);
}

void TVXSwitcherMainForm::ArrangeButtons() {
  const int height = std::max(fontMetrics().height() + 4, 20);
  int width = 120;
  for (const QToolButton* button : buttons_) width = std::max(width, button->sizeHint().width());
  for (std::size_t i = 0; i < buttons_.size(); ++i)
    buttons_[i]->setGeometry(0, static_cast<int>(i) * height, width, height);
  setFixedSize(width, height * static_cast<int>(buttons_.size()));

  const QScreen* const screen = QGuiApplication::screenAt(frameGeometry().center());
  const QRect room = (screen ? screen : QGuiApplication::primaryScreen())->availableGeometry();
  const QSize size = frameGeometry().size();
  // Moves the window back into the free area of its screen. right() is the last column inside,
  // hence the + 1: with columns 0 to 1919 and a width of 200, x = 1800 becomes 1720. A window
  // larger than the area keeps its left and top edges visible.
  const QPoint place(std::max(std::min(x(), room.right() + 1 - size.width()), room.left()),
                     std::max(std::min(y(), room.bottom() + 1 - size.height()), room.top()));
  if (place != pos()) move(place);
}

bool TVXSwitcherMainForm::eventFilter(QObject* object, QEvent* event) {
  const auto button = std::ranges::find(buttons_, object);
  if (button != buttons_.end() && event->type() == QEvent::MouseButtonRelease &&
      static_cast<QMouseEvent*>(event)->button() == Qt::MiddleButton)
    CloseEditor(editors_[button - buttons_.begin()]);
  return QWidget::eventFilter(object, event);
}

void TVXSwitcherMainForm::CloseEditor(const Instance& editor) {
  PostToInstance(editor, OrderClose);
}

// One after the other, since the questions of several would hide each other. Who keeps one open keeps the rest.
void TVXSwitcherMainForm::CloseAll() {
  // Works on a copy from the back, so the editor started last is asked first, and editors that
  // start later are not touched.
  closing_ = editors_;
  CloseNext();
}

// Passes over those that don't answer or wait in a dialog.
void TVXSwitcherMainForm::CloseNext() {
  // The loop stops at the first editor that gives an answer with content. That one stays at the
  // back until ScanEditors finds it gone or an scStays order clears the list.
  while (!closing_.empty() && CallInstance(closing_.back(), OrderClose, {}, 1000).value_or("").isEmpty())
    closing_.pop_back();
}

void TVXSwitcherMainForm::ShowMenu(const Instance& editor, QPoint position) {
  const Instance chosen = editor;  // the list may change while the menu is open
  QMenu menu;
  const QString title = ToUnicode(chosen.title).replace(u'&', u"&&"_s);
  menu.setDefaultAction(
      menu.addAction(u"アクティブに設定(&A) ["_s + title + u']', this, [chosen] { ActivateInstance(chosen); }));
  menu.addAction(u"閉じる(&C)"_s, this, [=, this] { CloseEditor(chosen); });
  menu.addAction(u"すべて閉じる(&L)"_s, this, [this] { CloseAll(); });
  menu.addSeparator();
  const auto addSwitch = [&](const QString& caption, bool& value) {
    QAction* const action = menu.addAction(caption);
    action->setCheckable(true);
    // Set before the signal is connected, so that building the menu doesn't cause a scan. The
    // reference caught below is to a member of the window and outlives this call.
    action->setChecked(value);
    connect(action, &QAction::toggled, this, [this, &value](bool on) {
      value = on;
      ScanEditors();
    });
  };
  addSwitch(u"パスを表示(&P)"_s, showPath_);
  addSwitch(u"ヒントを表示(&H)"_s, showHint_);
  menu.addSeparator();
  menu.addAction(u"フォント(&F)..."_s, this, [this] { ChooseFont(); });
  menu.exec(position);
}

void TVXSwitcherMainForm::ChooseFont() {
  bool chosen = false;
  const QFont font = QFontDialog::getFont(&chosen, this->font(), this);
  if (!chosen) return;
  fontChosen_ = true;
  setFont(font);
  ArrangeButtons();
}

// With Shift it closes the editors and then itself, with Ctrl it doesn't wait for them.
void TVXSwitcherMainForm::closeEvent(QCloseEvent* event) {
  const Qt::KeyboardModifiers keys = QGuiApplication::queryKeyboardModifiers();
  if (keys & Qt::ControlModifier) {
    for (const Instance& editor : editors_) CloseEditor(editor);
  } else if (keys & Qt::ShiftModifier) {
    CloseAll();
    // The window stays for now. The program quits when a scan finds no editor left, so an editor
    // that is kept open keeps the switcher too.
    return event->ignore();
  }
  // Needed because main turns off quitting with the last window.
  QCoreApplication::quit();
}

void TVXSwitcherMainForm::LoadSettings() {
  const RegistryIniFile settings(settingsKey);
  const QPoint centre = QGuiApplication::primaryScreen()->availableGeometry().center();
  move(settings.ReadInteger("Position", "Left", centre.x()), settings.ReadInteger("Position", "Top", centre.y()));
  showHint_ = settings.ReadInteger("Display", "Hint", 0) != 0;
  showPath_ = settings.ReadInteger("Display", "Path", 0) != 0;
  const QFont usual = font();
  // Each part of the font that isn't stored falls back to the usual one. QFontInfo gives a size in
  // points even where the font was set in pixels.
  setFont(ToQFont({.Name = settings.ReadString("Font", "Name", FromUnicode(usual.family())),
                   .Size = settings.ReadInteger("Font", "Size", QFontInfo(usual).pointSize()),
                   .Style = static_cast<TFontStyles>(settings.ReadInteger("Font", "Style", StylesOf(usual)))}));
}

void TVXSwitcherMainForm::SaveSettings() const {
  RegistryIniFile settings(settingsKey);
  settings.WriteInteger("Position", "Left", x());
  settings.WriteInteger("Position", "Top", y());
  settings.WriteInteger("Display", "Hint", showHint_);
  settings.WriteInteger("Display", "Path", showPath_);
  // A font that wasn't chosen in this run isn't written, so the usual one doesn't become fixed in
  // the settings.
  if (!fontChosen_) return;
  settings.WriteString("Font", "Name", FromUnicode(font().family()));
  settings.WriteInteger("Font", "Size", font().pointSize());
  settings.WriteInteger("Font", "Style", StylesOf(font()));
}

}  // namespace vexlor
