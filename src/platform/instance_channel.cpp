#include "platform/instance_channel.h"

#include "platform/errors.h"

#include <fcntl.h>
#include <poll.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

namespace vexlor {

namespace {

constexpr quint32 Magic = 0x56584D31;
constexpr quint64 LongestData = quint64(1) << 30;
constexpr int SilenceLimit = 5000;

// Stands before the data of an order and, with order and receiver 0, before that of an answer.
struct Header {
  quint32 magic = Magic;
  quint32 receiver = 0;
  quint32 order = 0;
  quint32 answerWanted = 0;
  quint64 length = 0;
};

bool AddressOf(int process, sockaddr_un* address) {
  std::string path = InstanceFolder() + "/" + std::to_string(process) + ".socket";
  if (InstanceFolder().empty() || path.size() >= sizeof address->sun_path) return false;
  *address = {};
  address->sun_family = AF_UNIX;
  memcpy(address->sun_path, path.c_str(), path.size());
  return true;
}

bool AwaitSocket(int socket, short events, const QDeadlineTimer& deadline) {
  pollfd state{socket, events, 0};
  return poll(&state, 1, int(deadline.remainingTime())) > 0;
}

// Sends or receives the whole block.
bool Transfer(int socket, char* data, size_t size, bool sending, const QDeadlineTimer& deadline) {
  while (size > 0) {
    ssize_t done =
        sending ? send(socket, data, size, MSG_NOSIGNAL | MSG_DONTWAIT) : recv(socket, data, size, MSG_DONTWAIT);
    if (done == 0 || (done < 0 && errno != EAGAIN && errno != EINTR)) return false;
    if (done > 0) {
      data += done;
      size -= done;
    } else if (!AwaitSocket(socket, sending ? POLLOUT : POLLIN, deadline)) {
      return false;
    }
  }
  return true;
}

bool SendBlock(int socket, Header header, const QByteArray& data, const QDeadlineTimer& deadline) {
  header.length = data.size();
  return Transfer(socket, reinterpret_cast<char*>(&header), sizeof header, true, deadline) &&
         Transfer(socket, const_cast<char*>(data.constData()), data.size(), true, deadline);
}

// The connection with the order sent, or -1.
int SendOrder(const Instance& target, quint32 order, const QByteArray& data, bool answerWanted,
              const QDeadlineTimer& deadline) {
  sockaddr_un address;
  if (!IsRunning(target) || !AddressOf(target.process, &address)) return -1;
  // Connecting to one that hangs with many orders before it would wait without end.
  int connection = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
  Header header{.receiver = quint32(target.kind), .order = order, .answerWanted = answerWanted};
  if (connect(connection, reinterpret_cast<sockaddr*>(&address), sizeof address) != 0 ||
      !SendBlock(connection, header, data, deadline)) {
    close(connection);
    return -1;
  }
  return connection;
}

// One order on its way in. It lives until it is answered, turns out to be garbage or falls silent.
class IncomingOrder : public QObject {
 public:
  IncomingOrder(int connection, int process, const InstanceListener::Handler& handler, QObject* parent)
      : QObject(parent), connection_(connection), process_(process), handler_(handler) {
    notifier_ = new QSocketNotifier(connection, QSocketNotifier::Read, this);
    connect(notifier_, &QSocketNotifier::activated, this, [this] { Read(); });
    connect(&silence_, &QTimer::timeout, this, &QObject::deleteLater);
    silence_.start(SilenceLimit);
  }
  ~IncomingOrder() override {
    delete notifier_;
    close(connection_);
  }

 private:
  void Read() {
    silence_.start();
    char block[65536];
    ssize_t got = recv(connection_, block, sizeof block, MSG_DONTWAIT);
    if (got < 0 && (errno == EAGAIN || errno == EINTR)) return;
    if (got > 0) received_.append(block, got);
    if (size_t(received_.size()) >= sizeof header_) {
      memcpy(&header_, received_.constData(), sizeof header_);
      bool sound =
          header_.magic == Magic && header_.receiver == quint32(OwnInstance().kind) && header_.length <= LongestData;
      quint64 length = received_.size() - sizeof header_;
      if (sound && length == header_.length) return CarryOut();
      if (!sound || length > header_.length) got = 0;
    }
    if (got <= 0) Drop();
  }

  void CarryOut() {
    notifier_->setEnabled(false);
    silence_.stop();
    char next;
    bool abandoned = header_.answerWanted && recv(connection_, &next, 1, MSG_PEEK | MSG_DONTWAIT) == 0;
    if (!abandoned) {
      // The handler may ask the user, and the program may end meanwhile.
      QPointer<IncomingOrder> self = this;
      QByteArray answer;
      bool done = Guard([&] { answer = handler_(header_.order, received_.mid(sizeof header_), process_); });
      if (!self) return;
      if (done && header_.answerWanted) SendBlock(connection_, Header(), answer, QDeadlineTimer(1000));
    }
    Drop();
  }

  void Drop() {
    notifier_->setEnabled(false);
    deleteLater();
  }

  int connection_;
  int process_;
  InstanceListener::Handler handler_;
  QSocketNotifier* notifier_;
  QTimer silence_;
  QByteArray received_;
  Header header_;
};

}  // namespace

std::optional<QByteArray> CallInstance(const Instance& target, quint32 order, const QByteArray& data,
                                       int milliseconds) {
  QDeadlineTimer deadline(milliseconds);
  int connection = SendOrder(target, order, data, true, deadline);
  if (connection < 0) return std::nullopt;
  Header header;
  std::optional<QByteArray> answer;
  if (Transfer(connection, reinterpret_cast<char*>(&header), sizeof header, false, deadline) && header.magic == Magic &&
      header.length <= LongestData) {
    answer.emplace(qsizetype(header.length), Qt::Uninitialized);
    if (!Transfer(connection, answer->data(), answer->size(), false, deadline)) answer.reset();
  }
  close(connection);
  return answer;
}

bool PostToInstance(const Instance& target, quint32 order, const QByteArray& data) {
  int connection = SendOrder(target, order, data, false, QDeadlineTimer(1000));
  if (connection < 0) return false;
  close(connection);
  return true;
}

void BroadcastAppOrder(quint32 order) {
  for (InstanceKind kind : {InstanceKind::Editor, InstanceKind::FileTypes})
    for (const Instance& instance : OtherInstances(kind)) PostToInstance(instance, order);
}

bool NotifySwitcher(quint32 order) {
  std::vector<Instance> switchers = OtherInstances(InstanceKind::Switcher);
  return !switchers.empty() && PostToInstance(switchers.front(), order);
}

bool ActivateInstance(const Instance& target) {
  return PostToInstance(target, OrderActivate, TakeActivationToken());
}

QByteArray TakeActivationToken() {
  QByteArray token = qgetenv("XDG_ACTIVATION_TOKEN");
  qunsetenv("XDG_ACTIVATION_TOKEN");
  return token;
}

InstanceListener::InstanceListener(Handler handler) : handler_(std::move(handler)) {
  sockaddr_un address;
  if (!AddressOf(getpid(), &address)) return;
  unlink(address.sun_path);
  socket_ = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
  if (bind(socket_, reinterpret_cast<sockaddr*>(&address), sizeof address) != 0 || listen(socket_, 64) != 0) {
    close(socket_);
    socket_ = -1;
    return;
  }
  auto* notifier = new QSocketNotifier(socket_, QSocketNotifier::Read, this);
  connect(notifier, &QSocketNotifier::activated, this, [this] { Accept(); });
}

InstanceListener::~InstanceListener() {
  qDeleteAll(children());
  if (socket_ < 0) return;
  close(socket_);
  sockaddr_un address;
  if (AddressOf(getpid(), &address)) unlink(address.sun_path);
}

void InstanceListener::Accept() {
  int connection = accept4(socket_, nullptr, nullptr, SOCK_CLOEXEC);
  if (connection < 0) return;
  ucred peer{};
  socklen_t length = sizeof peer;
  if (getsockopt(connection, SOL_SOCKET, SO_PEERCRED, &peer, &length) == 0 && peer.uid == geteuid())
    new IncomingOrder(connection, peer.pid, handler_, this);
  else
    close(connection);
}

}  // namespace vexlor
