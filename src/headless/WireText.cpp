/*
 * Translates between JSON text and FlatBuffers binary with the schema parsed at run time. The
 * constructor loads the schema files into one parser; writing, reading and the lookup of union
 * members then draw on its definitions. Writing also leaves its result in that parser's builder,
 * so two writes can't overlap.
 */
#include "headless/WireText.h"

#include <filesystem>

#include "base/Resources.h"
#include "net/TableText.h"

namespace Vaziza {

using fbs::networking::socket::ClientServiceType;
using fbs::networking::socket::ServerServiceType;

namespace {

// Callers build union names from the namespace, not from the short name, and the two may differ:
// `isoroom` lives in `room.iso`.
constexpr Service Services[] = {
    {"user", "fbs.networking.socket.user", ClientServiceType::User, ServerServiceType::User},
    {"system", "fbs.networking.socket.system", ClientServiceType::System, ServerServiceType::System},
    {"feed", "fbs.networking.socket.feed", ClientServiceType::Feed, ServerServiceType::Feed},
    {"inbox", "fbs.networking.socket.inbox", ClientServiceType::Inbox, ServerServiceType::Inbox},
    {"notification", "fbs.networking.socket.notification", ClientServiceType::Notifications,
     ServerServiceType::Notification},
    {"room", "fbs.networking.socket.room", ClientServiceType::Room, ServerServiceType::Room},
    {"isoroom", "fbs.networking.socket.room.iso", ClientServiceType::IsoRoom, ServerServiceType::IsoRoom},
    {"shop", "fbs.networking.socket.shop", ClientServiceType::Shop, ServerServiceType::Shop},
    {"crew", "fbs.networking.socket.crew", ClientServiceType::Crew, ServerServiceType::Crew},
    {"events", "fbs.networking.socket.events", ClientServiceType::Event, ServerServiceType::Event},
    {"world", "fbs.networking.socket.world", ClientServiceType::World, ServerServiceType::World},
};

// A value whose kind is missing would be read as whatever stands before it.
void CheckUnions(const flatbuffers::Table& table, const flatbuffers::StructDef& type) {
  using namespace flatbuffers;
  for (auto* field : type.fields.vec) {
    auto& kind = field->value.type;
    auto place = field->value.offset;
    // An absent field has no pointer to follow, so it has to be skipped before the steps below.
    if (!table.CheckField(place)) continue;
    if (kind.base_type == BASE_TYPE_UNION) {
      // The tag of a union has the vtable slot just before its value, two bytes lower: a value at
      // offset 6 has its tag at 4. A missing tag reads as 0, which leads to the error below.
      auto tag = table.GetField<uint8_t>(voffset_t(place - sizeof(voffset_t)), 0);
      auto* member = tag ? kind.enum_def->ReverseLookup(tag) : nullptr;
      if (!member) throw Error(fmt::format("{}: a value of no kind", field->name));
      CheckUnions(*table.GetPointer<const Table*>(place), *member->union_type.struct_def);
    } else if (kind.base_type == BASE_TYPE_STRUCT && !kind.struct_def->fixed) {
      CheckUnions(*table.GetPointer<const Table*>(place), *kind.struct_def);
    } else if (kind.base_type == BASE_TYPE_VECTOR && kind.element == BASE_TYPE_STRUCT && !kind.struct_def->fixed) {
      for (auto* each : *table.GetPointer<const Vector<Offset<Table>>*>(place)) CheckUnions(*each, *kind.struct_def);
    }
  }
}

}  // namespace

std::span<const Service> AllServices() { return Services; }

WireText::WireText() {
  _parser.opts.strict_json = true;
  _parser.opts.indent_step = -1;
  // A misspelt field in handwritten JSON is an error instead of being dropped silently.
  _parser.opts.skip_unexpected_fields_in_json = false;
  // Servers may put anything where the schema has a field no more, and nobody has checked it.
  auto folder = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "src/net/schema";
  const char* include[] = {folder.c_str(), nullptr};
  for (auto& file : std::filesystem::directory_iterator(folder)) {
    auto path = file.path().string();
    if (!_parser.Parse(ReadResource(path).c_str(), include, path.c_str())) throw Error(_parser.error_);
  }
  for (auto* type : _parser.structs_.vec) {
    // Deprecated fields go behind the others, and `unused` is that tail. They move to `_unused`
    // because the parser frees just what its vector still holds, while its lookup by name keeps
    // pointing at them.
    auto unused = std::ranges::partition(type->fields.vec, [](auto* field) { return !field->deprecated; });
    for (auto* field : unused) _unused.emplace_back(field);
    type->fields.vec.erase(unused.begin(), unused.end());
  }
}

std::string WireText::Write(const std::string& root, const std::string& json) {
  if (!_parser.SetRootType(root.c_str()) || !_parser.ParseJson(json.c_str())) throw Error(_parser.error_);
  // Copied out, since the parser uses the same builder for the next JSON.
  return {reinterpret_cast<char*>(_parser.builder_.GetBufferPointer()), _parser.builder_.GetSize()};
}

std::string WireText::Read(const void* table, const std::string& type) {
  auto* definition = _parser.LookupStruct(type);
  if (!definition) throw Error("there is no table " + type);
  // Has to come before the text is made, which relies on the tags.
  CheckUnions(*static_cast<const flatbuffers::Table*>(table), *definition);
  return TextOfTable(_parser, table, type);
}

// Null for an unknown union as well as for an unknown member. What is returned belongs to the
// parser and lives as long as it does.
const flatbuffers::EnumVal* WireText::Find(const std::string& unionName, const std::string& member) {
  auto* all = _parser.enums_.Lookup(unionName);
  return all ? all->Lookup(member) : nullptr;
}

std::string WireText::TypeOf(const flatbuffers::EnumVal& member) {
  auto& type = *member.union_type.struct_def;
  return type.defined_namespace->GetFullyQualifiedName(type.name);
}

}  // namespace Vaziza
