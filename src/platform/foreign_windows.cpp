/*
 * Finds, names, activates and closes windows of other processes through X11 properties and
 * messages to the window manager. Each call makes a short-lived helper that borrows the toolkit's
 * connection and doesn't close it. Reading waits for the server's reply, while a request is sent
 * without learning whether the window manager obeys.
 */
#include "platform/foreign_windows.h"

#include <xcb/xcb.h>

#include "platform/text.h"

namespace vexlor {

namespace {

// Without X11 there is no connection, and nothing below finds anything.
class Desktop {
 public:
  Desktop() {
    if (auto* x11 = qApp->nativeInterface<QNativeInterface::QX11Application>()) connection_ = x11->connection();
    // The root is that of the first screen; window lists are read from it and messages go to it.
    if (connection_) root_ = xcb_setup_roots_iterator(xcb_get_setup(connection_)).data->root;
  }

  QByteArray Property(xcb_window_t window, const char* name) const {
    if (!connection_) return {};
    // The length counts 32-bit units, so at most 256 KiB are read and the rest is cut off. XCB
    // allocates replies with malloc, hence free.
    std::unique_ptr<xcb_get_property_reply_t, decltype(&std::free)> reply(
        xcb_get_property_reply(
            connection_, xcb_get_property(connection_, 0, window, Atom(name), XCB_GET_PROPERTY_TYPE_ANY, 0, 65536),
            nullptr),
        &std::free);
    if (!reply) return {};
    return {static_cast<const char*>(xcb_get_property_value(reply.get())), xcb_get_property_value_length(reply.get())};
  }
  std::vector<std::uint32_t> Numbers(xcb_window_t window, const char* name) const {
    const QByteArray bytes = Property(window, name);
    // Bytes that don't fill a whole number are dropped: 10 bytes give 2 numbers.
    std::vector<std::uint32_t> numbers(bytes.size() / sizeof(std::uint32_t));
    std::memcpy(numbers.data(), bytes.data(), numbers.size() * sizeof(std::uint32_t));
    return numbers;
  }
  std::vector<std::uint32_t> Windows() const { return Numbers(root_, "_NET_CLIENT_LIST"); }

  // Asks the window manager.
  void Ask(xcb_window_t window, const char* message) const {
    const bool isClose = message == std::string_view("_NET_CLOSE_WINDOW");
    constexpr std::uint32_t fromUser = 2;
    // The two messages differ in layout: closing has a time stamp before the source of the
    // request, activating has the source first.
    isClose ? Send(window, message, {0, fromUser}) : Send(window, message, {fromUser});
  }
  void AddState(xcb_window_t window, const char* state) const {
    constexpr std::uint32_t add = 1;
    // Checked here as well as in Send, because Atom uses the connection while the arguments are
    // still being built.
    if (connection_) Send(window, "_NET_WM_STATE", {add, Atom(state)});
  }

 private:
  void Send(xcb_window_t window, const char* message, std::array<std::uint32_t, 5> data) const {
    if (!connection_) return;
    xcb_client_message_event_t event{};
    event.response_type = XCB_CLIENT_MESSAGE;
    event.format = 32;
    event.window = window;
    event.type = Atom(message);
    std::ranges::copy(data, event.data.data32);
    // The event goes to the root, where the window manager listens under these masks; the window
    // meant is named inside the event.
    xcb_send_event(connection_, 0, root_, XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT | XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY,
                   reinterpret_cast<const char*>(&event));
    xcb_flush(connection_);
  }
  xcb_atom_t Atom(const char* name) const {
    std::unique_ptr<xcb_intern_atom_reply_t, decltype(&std::free)> reply(
        xcb_intern_atom_reply(connection_, xcb_intern_atom(connection_, 0, std::strlen(name), name), nullptr),
        &std::free);
    return reply ? reply->atom : XCB_ATOM_NONE;
  }

  xcb_connection_t* connection_ = nullptr;
  xcb_window_t root_ = 0;
};

bool IsStartedBy(std::int64_t process, std::int64_t ancestor) {
  // Climbs from parent to parent until it meets the ancestor or the first process. The limit ends
  // the climb even if processes change meanwhile.
  for (int depth = 0; process > 1 && depth < 64; ++depth) {
    if (process == ancestor) return true;
    QFile file(u"/proc/%1/stat"_s.arg(process));
    if (!file.open(QIODevice::ReadOnly)) return false;
    // The parent is the second word behind the name, which may hold anything.
    const QByteArray text = file.readAll();
    // In "42 (a) b) S 7 1" the last bracket is followed by " S ", so the parent, 7, begins four
    // places on. Text that isn't a number gives 0, which ends the loop.
    process = text.mid(text.lastIndexOf(')') + 4).split(' ')[0].toLongLong();
  }
  return false;
}

}  // namespace

void KeepOffTaskBar(std::uint32_t window) {
  Desktop().AddState(window, "_NET_WM_STATE_SKIP_TASKBAR");
}

std::uint32_t FindProcessMainWindow(std::int64_t process) {
  const Desktop desktop;
  std::uint32_t found = 0;
  for (std::uint32_t window : desktop.Windows()) {
    const std::vector<std::uint32_t> owner = desktop.Numbers(window, "_NET_WM_PID");
    if (owner.empty()) continue;
    if (owner[0] == process) return window;
    // Only the first window of a descendant is remembered, and the search goes on, since a window
    // of the process itself takes precedence.
    if (!found && IsStartedBy(owner[0], process)) found = window;
  }
  return found;
}

std::string ForeignWindowTitle(std::uint32_t window) {
  return FromUtf8(Desktop().Property(window, "_NET_WM_NAME").toStdString());
}

void ActivateForeignWindow(std::uint32_t window) {
  Desktop().Ask(window, "_NET_ACTIVE_WINDOW");
}

void CloseForeignWindow(std::uint32_t window) {
  Desktop().Ask(window, "_NET_CLOSE_WINDOW");
}

}  // namespace vexlor
