#include "platform/registry.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <mutex>

#include "platform/errors.h"
#include "platform/paths.h"
#include "platform/read_file.h"
#include "platform/safe_file.h"
#include "platform/text.h"

namespace vexlor {

namespace {

constexpr int maxDepth = 512;

bool EqualNoCase(std::string_view a, std::string_view b) {
  if (a.size() != b.size()) return false;
  for (size_t at = 0, length; at < a.size(); at += length) {
    length = CharacterLength(a, at);
    if (length > 1 ? a.substr(at, length) != b.substr(at, length) : UpperAscii(a[at]) != UpperAscii(b[at]))
      return false;
  }
  return true;
}

[[noreturn]] void Raise(QStringView text) {
  throw ERegistryException(FromUnicode(text));
}

}  // namespace

struct RegistryNode {
  std::string name;
  int64_t writeTime = 0;
  std::vector<RegistryValue> values;
  std::vector<std::unique_ptr<RegistryNode>> children;

  template <class List>
  static auto Find(List& list, std::string_view name, auto nameOf) {
    auto found = std::find_if(list.begin(), list.end(), [&](auto& item) { return nameOf(item) == name; });
    if (found == list.end())
      found = std::find_if(list.begin(), list.end(), [&](auto& item) { return EqualNoCase(nameOf(item), name); });
    return found;
  }
  auto FindChild(std::string_view wanted) {
    return Find(children, wanted, [](auto& child) -> std::string_view { return child->name; });
  }
  auto FindValue(std::string_view wanted) {
    return Find(values, wanted, [](auto& value) -> std::string_view { return value.name; });
  }

  void Touch() { writeTime = QDateTime::currentMSecsSinceEpoch(); }
  RegistryNode& AddChild(std::string_view wanted) {
    Touch();
    children.push_back(std::make_unique<RegistryNode>());
    children.back()->name = wanted;
    children.back()->Touch();
    return *children.back();
  }
  void CopyFrom(const RegistryNode& source) {
    values = source.values;
    children.clear();
    for (const auto& child : source.children) AddChild(child->name).CopyFrom(*child);
  }
};

namespace {

// One line for each thing, its fields divided by tabs: "K name time" enters a key, "E" leaves it, "V type name
// content" is a value. Bytes that would disturb the lines are escaped.
std::string Escape(std::string_view text) {
  std::string result;
  for (char byte : ToStored(text)) {
    switch (byte) {
      case '\t':
        result += "\\t";
        break;
      case '\n':
        result += "\\n";
        break;
      case '\r':
        result += "\\r";
        break;
      case '\\':
        result += "\\\\";
        break;
      default:
        result += byte;
    }
  }
  return result;
}

std::string Unescape(std::string_view text) {
  std::string result;
  for (size_t at = 0; at < text.size(); ++at) {
    if (text[at] != '\\' || ++at == text.size())
      result += text[at - (at == text.size())];
    else
      result += text[at] == 't' ? '\t' : text[at] == 'n' ? '\n' : text[at] == 'r' ? '\r' : text[at];
  }
  return FromStored(result);
}

constexpr char typeLetters[] = "?SEIBQ";  // in the order of RegistryType

void WriteNode(const RegistryNode& node, std::string& text) {
  for (const RegistryValue& value : node.values) {
    text += {'V', '\t', typeLetters[static_cast<int>(value.type)], '\t'};
    text += Escape(value.name) + '\t';
    if (value.type == RegistryType::Integer || value.type == RegistryType::Integer64)
      text += std::to_string(value.number);
    else if (value.type == RegistryType::Binary)
      text += QByteArray::fromRawData(value.data.data(), value.data.size()).toHex().toStdString();
    else
      text += Escape(value.data);
    text += '\n';
  }
  for (const auto& child : node.children) {
    text += "K\t" + Escape(child->name) + '\t' + std::to_string(child->writeTime) + '\n';
    WriteNode(*child, text);
    text += "E\n";
  }
}

void ReadNodes(std::string_view text, RegistryNode& root) {
  std::vector<RegistryNode*> open = {&root};
  while (!text.empty()) {
    const size_t end = std::min(text.find('\n'), text.size());
    std::string_view line = text.substr(0, end);
    text.remove_prefix(std::min(end + 1, text.size()));
    std::vector<std::string_view> fields;
    for (size_t at = 0; at <= line.size();) {
      const size_t tab = std::min(line.find('\t', at), line.size());
      fields.push_back(line.substr(at, tab - at));
      at = tab + 1;
    }
    if (fields[0] == "K" && fields.size() == 3) {
      open.push_back(&open.back()->AddChild(Unescape(fields[1])));
      open.back()->writeTime = std::atoll(std::string(fields[2]).c_str());
    } else if (fields[0] == "E" && open.size() > 1) {
      open.pop_back();
    } else if (fields[0] == "V" && fields.size() == 4 && fields[1].size() == 1) {
      const char* letter = std::strchr(typeLetters, fields[1][0]);
      RegistryValue value;
      value.name = Unescape(fields[2]);
      if (letter) value.type = static_cast<RegistryType>(letter - typeLetters);
      if (value.type == RegistryType::Integer || value.type == RegistryType::Integer64)
        value.number = std::atoll(std::string(fields[3]).c_str());
      else if (value.type == RegistryType::Binary)
        value.data = QByteArray::fromHex(QByteArray::fromRawData(fields[3].data(), fields[3].size())).toStdString();
      else
        value.data = Unescape(fields[3]);
      open.back()->values.push_back(std::move(value));
    }
  }
}

std::string RootName(RegistryRoot root) {
  switch (root) {
    case RegistryRoot::ClassesRoot:
      return "classes";
    case RegistryRoot::CurrentUser:
      return "user";
    case RegistryRoot::LocalMachine:
      return "machine";
    case RegistryRoot::Users:
      return "users";
  }
  return "root-" + std::to_string(static_cast<uint32_t>(root));
}

// "\" outside double-byte characters divides a key path.
std::vector<std::string> SplitKey(std::string_view path) {
  std::vector<std::string> parts(1);
  for (size_t at = 0, length; at < path.size(); at += length) {
    length = CharacterLength(path, at);
    if (path[at] != '\\')
      parts.back().append(path, at, length);
    else if (!parts.back().empty())
      parts.emplace_back();
  }
  if (parts.back().empty()) parts.pop_back();
  return parts;
}

}  // namespace

namespace {

// Held by one process at a time. The kernel frees it when that ends, however it ends.
class ProcessLock {
 public:
  ~ProcessLock() { Free(); }
  // False when another process doesn't let go of it.
  bool Take(const std::string& path) {
    file_ = open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC | O_NOFOLLOW, 0600);
    // If the lock file can't be made, neither can the registry's file: writing that gives the better error message.
    if (file_ < 0) return true;
    QDeadlineTimer deadline(10000);
    while (flock(file_, LOCK_EX | LOCK_NB) != 0) {
      if (errno != EWOULDBLOCK && errno != EINTR) return true;  // a file system without locks
      if (deadline.hasExpired()) return false;
      usleep(2000);
    }
    return true;
  }
  void Free() {
    if (file_ >= 0) close(std::exchange(file_, -1));
  }

 private:
  int file_ = -1;
};

}  // namespace

// The tree of one root: in memory as it is on disk, and read again whenever another instance has written it.
class RegistryFile {
 public:
  static RegistryFile& Of(RegistryRoot root) {
    static std::mutex mutex;
    static std::map<RegistryRoot, std::unique_ptr<RegistryFile>> files;
    std::lock_guard lock(mutex);
    auto& file = files[root];
    if (!file) file.reset(new RegistryFile(RootName(root)));
    return *file;
  }

  ~RegistryFile() { Flush(); }

  // A file that can't be read holds nothing, as at the first start; but it is never written over.
  auto Read(auto read) {
    std::lock_guard lock(mutex_);
    try {
      if (!batches_) Refresh();
    } catch (const EStreamError&) {
      tree_ = {};
      stamp_ = {};
    }
    return read(tree_);
  }

  void Check() {
    std::lock_guard lock(mutex_);
    if (!batches_) Refresh();
  }

  // `write` tells whether it changed something.
  void Write(auto write, bool lazy = false) {
    Begin();
    lazy_ = lazy;
    try {
      if (write(tree_)) changed_ = true;
    } catch (...) {
      End(false);
      throw;
    }
    End(true);
  }

  void Begin() {
    mutex_.lock();
    if (batches_++) return;
    try {
      if (!processLock_.Take(ToUtf8(path_ + ".lock"))) Raise(u"レジストリは、他のプロセスが使用中です。");
      Refresh();
    } catch (...) {
      Leave();
      throw;
    }
  }

  void End(bool keep) {
    struct Leaver {
      RegistryFile& file;
      ~Leaver() { file.Leave(); }
    } leaver{*this};
    if (batches_ > 1 || !changed_) return;
    changed_ = false;
    stamp_ = {};  // until the file holds what the memory holds
    if (!keep) return;
    std::string text;
    WriteNode(tree_, text);
    SafeFile file(path_);
    if (lazy_ && !kept_) {
      // Should the power fail now, the new file may be there without its content. The link comes after SafeFile has
      // looked: a file with two names is written in place.
      kept_ = link(ToUtf8(path_).c_str(), KeptPath().c_str()) == 0 || errno == ENOENT || errno == EEXIST;
    }
    file.Lazy = lazy_ && kept_;
    file.Write(text);
    file.Commit();
    if (!file.Lazy) Forget();
    stamp_ = StampOfFile();
  }

  void Flush() {
    std::lock_guard lock(mutex_);
    if (!kept_) return;
    const int file = open(ToUtf8(path_).c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0) return;
    const bool written = fsync(file) == 0;
    close(file);
    if (written) Forget();
  }

 private:
  using Stamp = std::array<int64_t, 3>;

  explicit RegistryFile(const std::string& name) : path_(UserConfigPath() + name + ".registry") {}

  // The file as it was before the first change that the disk may not have.
  std::string KeptPath() const { return ToUtf8(path_ + ".kept"); }
  void Forget() {
    if (std::exchange(kept_, false)) unlink(KeptPath().c_str());
  }

  void Leave() {
    lazy_ = false;
    if (!--batches_) processLock_.Free();
    mutex_.unlock();
  }

  Stamp StampOfFile() const {
    struct stat status;
    if (stat(ToUtf8(path_).c_str(), &status) != 0) return {-1};
    return {static_cast<int64_t>(status.st_ino), status.st_mtim.tv_sec * 1'000'000'000ll + status.st_mtim.tv_nsec,
            status.st_size};
  }

  void Refresh() {
    const Stamp stamp = StampOfFile();
    if (stamp == stamp_) return;
    RegistryNode tree;
    const bool lost = stamp[2] == 0 && access(KeptPath().c_str(), R_OK) == 0;
    if (stamp[0] != -1) ReadNodes(ReadWholeFile(lost ? path_ + ".kept" : path_), tree);
    tree_ = std::move(tree);
    stamp_ = stamp;
  }

  const std::string path_;
  std::recursive_mutex mutex_;
  ProcessLock processLock_;
  int batches_ = 0;
  bool changed_ = false;
  bool lazy_ = false;
  bool kept_ = false;
  RegistryNode tree_;
  Stamp stamp_ = {};
};

namespace {

RegistryNode* FindNode(RegistryNode& tree, const std::vector<std::string>& path) {
  RegistryNode* node = &tree;
  for (const std::string& name : path) {
    auto child = node->FindChild(name);
    if (child == node->children.end()) return nullptr;
    node = child->get();
  }
  return node;
}

RegistryNode& MakeNode(RegistryNode& tree, const std::vector<std::string>& path) {
  if (path.size() > maxDepth) Raise(u"レジストリのキーの階層が深すぎます。");
  RegistryNode* node = &tree;
  for (const std::string& name : path) {
    auto child = node->FindChild(name);
    node = child == node->children.end() ? &node->AddChild(name) : child->get();
  }
  return *node;
}

bool DeleteNode(RegistryNode& tree, std::vector<std::string> path) {
  if (path.empty()) return false;
  const std::string name = std::move(path.back());
  path.pop_back();
  RegistryNode* parent = FindNode(tree, path);
  if (!parent) return false;
  auto child = parent->FindChild(name);
  if (child == parent->children.end()) return false;
  parent->children.erase(child);
  parent->Touch();
  return true;
}

}  // namespace

Registry::Registry(RegistryRoot root) : root_(root) {}

void Registry::Check(RegistryRoot root) {
  RegistryFile::Of(root).Check();
}

std::vector<std::string> Registry::Resolve(std::string_view path) const {
  std::vector<std::string> parts = SplitKey(path);
  if (!path.starts_with('\\')) parts.insert(parts.begin(), path_.begin(), path_.end());
  return parts;
}

bool Registry::Open(std::vector<std::string> path, bool canCreate) {
  RegistryFile& file = RegistryFile::Of(root_);
  if (!file.Read([&](RegistryNode& tree) { return FindNode(tree, path) != nullptr; })) {
    if (!canCreate) return false;
    file.Write([&](RegistryNode& tree) { return MakeNode(tree, path), true; });
  }
  path_ = std::move(path);
  return true;
}

bool Registry::OpenKey(std::string_view path, bool canCreate) {
  return Open(Resolve(path), canCreate);
}

bool Registry::OpenSubKey(std::string_view name, bool canCreate) {
  std::vector<std::string> path = path_;
  path.emplace_back(name);
  const auto isMissing = [&](RegistryNode& tree) {
    const RegistryNode* found = FindNode(tree, path);
    return !found || found->name != name;
  };
  if (ExactNames && RegistryFile::Of(root_).Read(isMissing)) {
    if (!canCreate) return false;
    RegistryFile::Of(root_).Write([&](RegistryNode& tree) { return MakeNode(tree, path_).AddChild(name), true; });
  }
  return Open(std::move(path), canCreate);
}

std::string Registry::CurrentPath() const {
  std::string path;
  for (const std::string& part : path_) path += (path.empty() ? "" : "\\") + part;
  return path;
}

auto Registry::Read(auto read) const {
  return RegistryFile::Of(root_).Read([&](RegistryNode& tree) {
    static RegistryNode none;
    RegistryNode* node = FindNode(tree, path_);
    return read(node ? *node : none);
  });
}

bool Registry::KeyExists(std::string_view path) const {
  return RegistryFile::Of(root_).Read(
      [full = Resolve(path)](RegistryNode& tree) { return FindNode(tree, full) != nullptr; });
}

bool Registry::Delete(std::vector<std::string> path) {
  bool deleted = false;
  RegistryFile::Of(root_).Write([&](RegistryNode& tree) { return deleted = DeleteNode(tree, std::move(path)); });
  return deleted;
}

bool Registry::DeleteKey(std::string_view path) {
  return Delete(Resolve(path));
}

bool Registry::DeleteSubKey(std::string_view name) {
  std::vector<std::string> path = path_;
  path.emplace_back(name);
  return Delete(std::move(path));
}

bool Registry::MoveKey(std::string_view from, std::string_view to, bool deleteOld) {
  const std::vector<std::string> source = Resolve(from), target = Resolve(to);
  bool moved = false;
  RegistryFile::Of(root_).Write([&](RegistryNode& tree) {
    RegistryNode* old = FindNode(tree, source);
    if (!old || FindNode(tree, target)) return false;
    RegistryNode copy;  // first, since the new key may lie below the old one
    copy.CopyFrom(*old);
    if (deleteOld) DeleteNode(tree, source);
    MakeNode(tree, target).CopyFrom(copy);
    return moved = true;
  });
  return moved;
}

std::vector<std::string> Registry::GetKeyNames() const {
  return Read([](RegistryNode& node) {
    std::vector<std::string> names;
    for (const auto& child : node.children) names.push_back(child->name);
    return names;
  });
}

std::vector<RegistryValue> Registry::GetValues() const {
  return Read([](RegistryNode& node) { return node.values; });
}

std::vector<std::string> Registry::GetValueNames() const {
  std::vector<std::string> names;
  for (RegistryValue& value : GetValues()) names.push_back(std::move(value.name));
  return names;
}

bool Registry::HasSubKeys() const {
  return Read([](RegistryNode& node) { return !node.children.empty(); });
}

int64_t Registry::LastWriteTime() const {
  return Read([](RegistryNode& node) { return node.writeTime; });
}

namespace {

std::optional<RegistryValue> ValueOf(RegistryNode& node, std::string_view name) {
  auto value = node.FindValue(name);
  return value == node.values.end() ? std::nullopt : std::optional(*value);
}

RegistryValue Expect(std::optional<RegistryValue> value, std::string_view name,
                     std::initializer_list<RegistryType> types) {
  if (!value)
    throw ERegistryException(FromUnicode(u"レジストリの値 '") + std::string(name) + FromUnicode(u"' がありません。"));
  if (std::find(types.begin(), types.end(), value->type) == types.end())
    throw ERegistryException(FromUnicode(u"レジストリの値 '") + std::string(name) +
                             FromUnicode(u"' のデータ型が適切ではありません。"));
  return std::move(*value);
}

}  // namespace

bool Registry::ValueExists(std::string_view name) const {
  return Read([&](RegistryNode& node) { return ValueOf(node, name).has_value(); });
}

bool Registry::DeleteValue(std::string_view name) {
  bool deleted = false;
  const auto erase = [&](RegistryNode& tree) {
    RegistryNode* node = FindNode(tree, path_);
    if (!node) return false;
    auto value = node->FindValue(name);
    if (value == node->values.end()) return false;
    node->values.erase(value);
    node->Touch();
    return deleted = true;
  };
  RegistryFile::Of(root_).Write(erase, LazyWrite);
  return deleted;
}

RegistryType Registry::GetDataType(std::string_view name) const {
  auto value = Read([&](RegistryNode& node) { return ValueOf(node, name); });
  return value ? value->type : RegistryType::Unknown;
}

int Registry::GetDataSize(std::string_view name) const {
  auto value = Read([&](RegistryNode& node) { return ValueOf(node, name); });
  if (!value) return -1;
  switch (value->type) {
    case RegistryType::Integer:
      return 4;
    case RegistryType::Integer64:
      return 8;
    case RegistryType::Binary:
      return static_cast<int>(value->data.size());
    default:
      return static_cast<int>(value->data.size()) + 1;  // texts count their end
  }
}

std::string Registry::ReadString(std::string_view name) const {
  auto value = Read([&](RegistryNode& node) { return ValueOf(node, name); });
  if (!value) return {};
  return Expect(std::move(value), name, {RegistryType::String, RegistryType::ExpandString}).data;
}

int32_t Registry::ReadInteger(std::string_view name) const {
  auto value = Read([&](RegistryNode& node) { return ValueOf(node, name); });
  return static_cast<int32_t>(Expect(std::move(value), name, {RegistryType::Integer}).number);
}

int64_t Registry::ReadInteger64(std::string_view name) const {
  auto value = Read([&](RegistryNode& node) { return ValueOf(node, name); });
  return Expect(std::move(value), name, {RegistryType::Integer, RegistryType::Integer64}).number;
}

std::string Registry::ReadBinaryData(std::string_view name) const {
  auto value = Read([&](RegistryNode& node) { return ValueOf(node, name); });
  return Expect(std::move(value), name, {RegistryType::Binary}).data;
}

void Registry::Write(std::string_view name, RegistryType type, std::string_view data, int64_t number) {
  RegistryFile::Of(root_).Write(
      [&](RegistryNode& tree) {
        RegistryNode& node = MakeNode(tree, path_);
        auto old = node.FindValue(name);
        if (ExactNames && old != node.values.end() && old->name != name) old = node.values.end();
        RegistryValue value{old == node.values.end() ? std::string(name) : old->name, type, std::string(data), number};
        if (old == node.values.end())
          node.values.push_back(std::move(value));
        else if (*old == value)
          return false;
        else
          *old = std::move(value);
        node.Touch();
        return true;
      },
      LazyWrite);
}

void Registry::WriteString(std::string_view name, std::string_view value) {
  Write(name, RegistryType::String, value, 0);
}

void Registry::WriteExpandString(std::string_view name, std::string_view value) {
  Write(name, RegistryType::ExpandString, value, 0);
}

void Registry::WriteInteger(std::string_view name, int32_t value) {
  Write(name, RegistryType::Integer, {}, value);
}

void Registry::WriteInteger64(std::string_view name, int64_t value) {
  Write(name, RegistryType::Integer64, {}, value);
}

void Registry::WriteBinaryData(std::string_view name, std::string_view bytes) {
  Write(name, RegistryType::Binary, bytes, 0);
}

void Registry::Flush() {
  for (const RegistryRoot root :
       {RegistryRoot::ClassesRoot, RegistryRoot::CurrentUser, RegistryRoot::LocalMachine, RegistryRoot::Users})
    RegistryFile::Of(root).Flush();
}

Registry::Batch::Batch(RegistryRoot root) : file_(RegistryFile::Of(root)) {
  file_.Begin();
}

Registry::Batch::~Batch() {
  if (open_) Guard([this] { file_.End(false); });
}

void Registry::Batch::Commit() {
  open_ = false;
  file_.End(true);
}

RegistryIniFile::RegistryIniFile(std::string_view key) : key_(key) {}

std::optional<Registry> RegistryIniFile::Open(std::string_view section) const {
  std::optional<Registry> registry(std::in_place);
  if (!registry->OpenKey("\\" + key_, false) || (!section.empty() && !registry->OpenSubKey(section, false)))
    registry.reset();
  return registry;
}

std::string RegistryIniFile::ReadString(std::string_view section, std::string_view name,
                                        std::string_view defaultValue) const {
  auto registry = Open(section);
  if (registry) {
    const RegistryType type = registry->GetDataType(name);
    if (type == RegistryType::String || type == RegistryType::ExpandString) return registry->ReadString(name);
    if (type == RegistryType::Integer) return std::to_string(registry->ReadInteger(name));
  }
  return std::string(defaultValue);
}

int RegistryIniFile::ReadInteger(std::string_view section, std::string_view name, int defaultValue) const {
  bool valid;
  const int value = ToUnicode(ReadString(section, name, "")).trimmed().toInt(&valid);
  return valid ? value : defaultValue;
}

bool RegistryIniFile::ReadBool(std::string_view section, std::string_view name, bool defaultValue) const {
  return ReadInteger(section, name, defaultValue) != 0;
}

void RegistryIniFile::WriteString(std::string_view section, std::string_view name, std::string_view value) {
  Registry registry;
  registry.OpenKey("\\" + key_, true);
  if (!section.empty()) registry.OpenSubKey(section, true);
  registry.LazyWrite = LazyWrite;
  registry.WriteString(name, value);
}

void RegistryIniFile::WriteInteger(std::string_view section, std::string_view name, int value) {
  WriteString(section, name, std::to_string(value));
}

void RegistryIniFile::WriteBool(std::string_view section, std::string_view name, bool value) {
  WriteString(section, name, value ? "1" : "0");
}

bool RegistryIniFile::ValueExists(std::string_view section, std::string_view name) const {
  auto registry = Open(section);
  return registry && registry->ValueExists(name);
}

std::vector<std::string> RegistryIniFile::ReadSection(std::string_view section) const {
  auto registry = Open(section);
  return registry ? registry->GetValueNames() : std::vector<std::string>();
}

std::vector<std::string> RegistryIniFile::ReadSections() const {
  auto registry = Open({});
  return registry ? registry->GetKeyNames() : std::vector<std::string>();
}

void RegistryIniFile::DeleteKey(std::string_view section, std::string_view name) {
  if (auto registry = Open(section)) registry->DeleteValue(name);
}

void RegistryIniFile::EraseSection(std::string_view section) {
  if (auto registry = Open({})) registry->DeleteSubKey(section);
}

}  // namespace vexlor
