#include "platform/instances.h"

#include "platform/paths.h"
#include "platform/text.h"

#include <dirent.h>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <time.h>
#include <unistd.h>

namespace vexlor {

namespace {

constexpr quint32 RecordFormat = 0x56584901;

// In a place where nobody else could make it before us: it must be ours and closed to everyone else.
std::string MakeInstanceFolder() {
  const char* runtime = getenv("XDG_RUNTIME_DIR");
  std::vector<std::string> places = {ToUtf8(UserStatePath()) + "instances"};
  // After "su" the variable may still name the folder of the former user.
  if (runtime && *runtime == '/') places.insert(places.begin(), std::string(runtime) + "/vexlor-instances");
  for (const std::string& folder : places) {
    mkdir(folder.c_str(), 0700);
    struct stat state;
    if (lstat(folder.c_str(), &state) == 0 && S_ISDIR(state.st_mode) && state.st_uid == geteuid() &&
        (state.st_mode & 077) == 0)
      return folder;
  }
  return {};
}

// The time at which the process started, in the kernel's ticks; 0 when there is no such process.
quint64 StartTimeOf(int process) {
  QFile file(u"/proc/%1/stat"_s.arg(process));
  if (!file.open(QIODevice::ReadOnly)) return 0;
  QByteArray stat = file.readAll();
  // The second field, the program's name, stands in brackets and may hold blanks; the time is field 22.
  QList<QByteArray> fields = stat.mid(stat.lastIndexOf(')') + 2).split(' ');
  bool ended = fields.value(0) == "Z" || fields.value(0) == "X";
  return ended ? 0 : fields.value(19).toULongLong();
}

std::string RecordFile(int process) {
  return InstanceFolder() + "/" + std::to_string(process) + ".instance";
}

// Texts travel in UTF-8: the pairs that stand for characters outside the code page differ between processes.
QByteArray Sent(const std::string& text) {
  return QByteArray::fromStdString(ToUtf8(text));
}
std::string Received(const QByteArray& text) {
  return FromUtf8({text.constData(), size_t(text.size())});
}

void Write(const Instance& instance) {
  if (InstanceFolder().empty()) return;
  QString name = QString::fromStdString(RecordFile(instance.process));
  QFile file(name + u".new"_s);
  if (!file.open(QIODevice::WriteOnly)) return;
  QDataStream out(&file);
  out << RecordFormat << qint32(instance.process) << quint64(instance.startTime) << quint32(instance.kind)
      << instance.starting << quint64(instance.activated) << Sent(instance.key) << Sent(instance.project)
      << Sent(instance.title);
  if (instance.corner) out << qint32(instance.corner->first) << qint32(instance.corner->second);
  file.close();
  if (rename(QFile::encodeName(file.fileName()).constData(), QFile::encodeName(name).constData()) != 0) file.remove();
}

std::optional<Instance> Read(const std::string& name) {
  QFile file(QString::fromStdString(name));
  if (!file.open(QIODevice::ReadOnly)) return std::nullopt;
  QDataStream in(&file);
  quint32 format = 0, kind = 0;
  qint32 process = 0;
  quint64 startTime = 0, activated = 0;
  QByteArray key, project, title;
  Instance instance;
  in >> format >> process >> startTime >> kind >> instance.starting >> activated >> key >> project >> title;
  if (in.status() != QDataStream::Ok || format != RecordFormat) return std::nullopt;
  instance.process = process;
  instance.startTime = startTime;
  instance.kind = InstanceKind(kind);
  instance.activated = activated;
  instance.key = Received(key);
  instance.project = Received(project);
  instance.title = Received(title);
  qint32 left = 0, top = 0;
  in >> left >> top;
  if (in.status() == QDataStream::Ok) instance.corner = {left, top};
  return instance;
}

Instance& Own() {
  static Instance own;
  if (own.process != getpid()) {  // also in a forked process
    own = Instance();
    own.process = getpid();
    own.startTime = StartTimeOf(own.process);
  }
  return own;
}

std::unique_ptr<mutex_locker_t>& OwnKey() {
  static std::unique_ptr<mutex_locker_t> key;
  return key;
}

}  // namespace

const std::string& InstanceFolder() {
  static const std::string folder = MakeInstanceFolder();
  return folder;
}

mutex_locker_t::mutex_locker_t(const std::string& name, bool lock) {
  if (!InstanceFolder().empty()) {
    std::string path = InstanceFolder() + "/" + name + ".lock";
    file_ = open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC | O_NOFOLLOW, 0600);
  }
  if (lock) Wait();
}

mutex_locker_t::~mutex_locker_t() {
  if (file_ >= 0) close(file_);
}

bool mutex_locker_t::Wait(int milliseconds) {
  if (held_ || file_ < 0) return held_;
  QDeadlineTimer deadline(milliseconds);
  while (flock(file_, LOCK_EX | LOCK_NB) != 0) {
    if (deadline.hasExpired()) return false;
    usleep(2000);
  }
  held_ = true;
  return true;
}

bool mutex_locker_t::Release() {
  if (held_ && flock(file_, LOCK_UN) == 0) held_ = false;
  return !held_;
}

bool IsRunning(const Instance& instance) {
  return instance.startTime != 0 && StartTimeOf(instance.process) == instance.startTime;
}

std::vector<Instance> OtherInstances(InstanceKind kind) {
  std::vector<Instance> result;
  DIR* folder = InstanceFolder().empty() ? nullptr : opendir(InstanceFolder().c_str());
  if (!folder) return result;
  while (dirent* entry = readdir(folder)) {
    std::string_view name = entry->d_name;
    if (!name.ends_with(".instance")) continue;
    std::string path = InstanceFolder() + "/" + entry->d_name;
    std::optional<Instance> instance = Read(path);
    if (!instance || instance->process == getpid()) continue;
    if (!IsRunning(*instance)) {
      unlink(path.c_str());
      unlink((path.substr(0, path.size() - name.size()) + std::to_string(instance->process) + ".socket").c_str());
    } else if (instance->kind == kind) {
      result.push_back(std::move(*instance));
    }
  }
  closedir(folder);
  std::sort(result.begin(), result.end(), [](const Instance& a, const Instance& b) {
    return std::tie(a.activated, a.process) > std::tie(b.activated, b.process);
  });
  return result;
}

const Instance& OwnInstance() {
  return Own();
}

void ChangeOwnInstance(const std::function<void(Instance&)>& change) {
  change(Own());
  Write(Own());
}

void MarkOwnInstanceActive() {
  timespec now;
  clock_gettime(CLOCK_MONOTONIC, &now);
  ChangeOwnInstance([&](Instance& own) { own.activated = quint64(now.tv_sec) * 1000000000 + now.tv_nsec; });
}

std::string MakeInstanceKey(const std::string& path) {
  return QCryptographicHash::hash(Sent(CanonicalPath(path)), QCryptographicHash::Md5).toHex().toStdString();
}

bool ChangeInstanceKey(const std::string& path) {
  std::string key = path.empty() ? std::string() : MakeInstanceKey(path);
  if (key != Own().key) {
    std::unique_ptr<mutex_locker_t> lock;
    if (!key.empty()) {
      lock = std::make_unique<mutex_locker_t>(key);
      if (!lock->Wait(0) && !InstanceFolder().empty()) return false;
    }
    OwnKey() = std::move(lock);
  }
  ChangeOwnInstance([&](Instance& own) {
    own.key = key;
    own.project = path;
  });
  return true;
}

void ReleaseInstanceKeys() {
  if (!InstanceFolder().empty()) unlink(RecordFile(getpid()).c_str());
  OwnKey().reset();
  Own().key.clear();
  Own().project.clear();
}

}  // namespace vexlor
