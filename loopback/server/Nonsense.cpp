/*
 * Makes a server answer oddly, late or not at all, so that a client can be tried against it. Talk
 * gives the server a function that changes finished buffers and one that decides about delays.
 * Rewriter walks through a buffer by its layout and overwrites values in place or turns their
 * offsets to new bytes, which wait in _behind until the walk is over. The choices come from
 * generators with a given seed, so they can be repeated.
 */
#include "loopback/server/Nonsense.h"

#include <random>

#include "loopback/server/JsonTables.h"

namespace Vaziza::Loopback {

using namespace flatbuffers;

namespace {

// ids, numbers, links, colours and tags have to be read from these, and all of them may have to be shown
const std::string& OddText(unsigned which) {
  static const std::string all[] = {
      "", " ", "\n\n\n", "-1", "99999999999999999999", "nan", "null", "{", "[]", "#12", "<b><color=#", "{0}{7}%s%n",
      "../../..", "http://", "vaziza://", "\xff\xfe\xc3", "\xf0\x9f", std::string("a\0b", 3), "\u202e\u200f\u202d",
      std::string(24, '0'), std::string(24, 'f'), std::string(5000, 'W'), "2100-02-31T25:61:61Z"};
  return all[which % std::size(all)];
}

// Changes a finished buffer. Whatever takes the place of something is written behind it.
class Rewriter {
 public:
  Rewriter(const Nonsense& nonsense, std::mt19937& chance, std::string& bytes)
      : _nonsense(nonsense), _chance(chance), _bytes(bytes) {
    // Rounds up to a multiple of 8, say 13 bytes to 16, so that what is appended begins on one.
    _bytes.resize((_bytes.size() + 7) / 8 * 8);
  }

  void Rewrite(const StructDef& type) {
    // _bytes must not grow before this is through, since tables in it are held by reference. A
    // Rewriter does this once: _behind isn't emptied afterwards.
    Visit(*GetMutableRoot<Table>(_bytes.data()), type);
    _bytes += _behind;
  }
  int Tag() const { return _tag; }           // which message it is, among those of its service
  bool HasMore() const { return _hasMore; }  // it is a page of a list

 private:
  bool IsOneOf(int many) { return many > 0 && _chance() % unsigned(many) == 0; }

  bool IsUnwanted(const StructDef& type, const FieldDef& field) const {
    return _nonsense.without.contains(field.name) ||
           _nonsense.without.contains(fmt::format("{}.{}", type.name, field.name));
  }

  void Visit(Table& table, const StructDef& type) {
    // Several offsets may lead to one table. A second visit would look for the layout that
    // LeaveOut gave it, which still waits in _behind and can't be read there.
    if (!_visited.insert(&table).second) return;
    std::vector<voffset_t> missing;
    for (const auto* field : type.fields.vec) {
      const voffset_t place = field->value.offset;
      if (field->deprecated || field->value.type.base_type == BASE_TYPE_UTYPE || !table.CheckField(place)) continue;
      // What the message is about stays: a client only waits in vain for a message about nothing.
      const bool isMessage = _visited.size() == 1 && field->value.type.base_type == BASE_TYPE_UNION;
      if (!isMessage && !field->IsRequired() && (IsOneOf(_nonsense.missing) || IsUnwanted(type, *field))) {
        missing.push_back(place);
        if (field->value.type.base_type == BASE_TYPE_UNION) missing.push_back(voffset_t(place - sizeof(voffset_t)));
      } else {
        VisitField(table, *field, !isMessage && IsOneOf(_nonsense.odd));
      }
    }
    // Comes last: once the table has its new layout, its fields can't be found until _behind is
    // appended.
    if (!missing.empty()) LeaveOut(table, missing);
  }

  // Tables of the same layout share its description, so this one gets its own.
  void LeaveOut(Table& table, const std::vector<voffset_t>& places) {
    const auto* layout = table.GetVTable();
    // A layout begins with its own size in bytes, so this copies all of it. A 0 in a field's slot
    // says that the field is absent.
    std::string own(reinterpret_cast<const char*>(layout), ReadScalar<voffset_t>(layout));
    for (auto place : places) WriteScalar<voffset_t>(own.data() + place, 0);
    // Readers subtract this from the table's place: a table at 40 with its layout at 96 gets -56.
    WriteScalar<soffset_t>(&table, soffset_t(PlaceOf(&table)) - soffset_t(Append(own)));
  }

  void VisitField(Table& table, const FieldDef& field, bool isOdd) {
    const auto& type = field.value.type;
    auto* value = table.GetAddressOf(field.value.offset);
    if (type.base_type == BASE_TYPE_UNION) {
      auto* tag = table.GetAddressOf(voffset_t(field.value.offset - sizeof(voffset_t)));
      const auto* member = type.enum_def->ReverseLookup(*tag);
      // Only one table has been visited while the root's fields are gone through and no other has
      // been entered, so this is the tag of the message itself.
      if (_visited.size() == 1) _tag = *tag;
      if (isOdd) *tag = 250;
      else if (member && member->union_type.struct_def) Visit(*Target<Table>(value), *member->union_type.struct_def);
    } else if (field.nested_flatbuffer) {
      auto* nested = Target<Vector<uint8_t>>(value);
      std::string bytes(nested->begin(), nested->end());
      // Shares the generator, but begins with an empty _visited, so what the inner message is
      // about is kept, too. Its tag and has_more are not passed on.
      Rewriter(_nonsense, _chance, bytes).Rewrite(*field.nested_flatbuffer);
      PointTo(value, AppendCounted(bytes));
    } else if (type.base_type == BASE_TYPE_VECTOR) {
      VisitList(*Target<Vector<uint8_t>>(value), type.VectorType(), isOdd);
    } else {
      if (field.name == "has_more") {
        _hasMore = true;
        if (_nonsense.endless) *value = 1;
      }
      VisitValue(value, type, isOdd);
    }
  }

  void VisitList(Vector<uint8_t>& list, const Type& type, bool isOdd) {
    const size_t size = IsScalar(type.base_type) ? SizeOf(type.base_type) : sizeof(uoffset_t);
    auto entry = [&](uoffset_t index) { return list.Data() + index * size; };
    if (type.base_type == BASE_TYPE_UNION || type.base_type == BASE_TYPE_UTYPE) return;
    for (uoffset_t i = 0; i < list.size(); ++i) VisitValue(entry(i), type, IsOneOf(_nonsense.odd));
    if (!isOdd) return;
    // An odd list is emptied or has one entry doubled. Doubling takes at least two entries, and
    // these have to be offsets.
    if (list.size() < 2 || _chance() % 2 || IsScalar(type.base_type)) return WriteScalar<uoffset_t>(&list, 0);
    const uoffset_t again = _chance() % (list.size() - 1);
    // Offsets count from where they stand, so the later entry needs four less for the same target:
    // 60 at 100 and 56 at 104 both lead to 160.
    WriteScalar(entry(again + 1), uoffset_t(ReadScalar<uoffset_t>(entry(again)) - sizeof(uoffset_t)));
  }

  void VisitValue(uint8_t* value, const Type& type, bool isOdd) {
    if (type.base_type == BASE_TYPE_STRUCT) return Visit(*Target<Table>(value), *type.struct_def);
    if (!isOdd) return;
    if (type.base_type == BASE_TYPE_STRING) PointTo(value, AppendCounted(OddText(_chance())));
    else if (type.base_type == BASE_TYPE_BOOL) *value = !*value;
    else if (type.base_type == BASE_TYPE_FLOAT) WriteScalar(value, OddNumber<float>());
    else if (type.base_type == BASE_TYPE_DOUBLE) WriteScalar(value, OddNumber<double>());
    else {
      constexpr int64_t in2100 = 4102444800;
      constexpr int64_t odd[] = {0,         1,         -1,        INT8_MAX,  INT8_MIN,        INT16_MAX,
                                 INT32_MAX, INT32_MIN, INT64_MAX, INT64_MIN, in2100, in2100 * 1000};
      // Takes as many bytes as the field has, the low ones where these come first: INT16_MAX in a
      // single byte becomes 255, or -1 if it is signed.
      std::memcpy(value, &odd[_chance() % std::size(odd)], SizeOf(type.base_type));
    }
  }
  template <class T>
  T OddNumber() {
    using Limits = std::numeric_limits<T>;
    constexpr T odd[] = {0, -1, T(1e9), Limits::max(), Limits::lowest(), Limits::infinity(), -Limits::infinity(),
                         Limits::quiet_NaN()};
    return odd[_chance() % std::size(odd)];
  }

  template <class T>
  static T* Target(uint8_t* value) {
    return reinterpret_cast<T*>(value + ReadScalar<uoffset_t>(value));
  }
  size_t PlaceOf(const void* in) const { return size_t(static_cast<const char*>(in) - _bytes.data()); }
  void PointTo(uint8_t* value, size_t place) { WriteScalar(value, uoffset_t(place - PlaceOf(value))); }
  size_t Append(std::string_view bytes) {
    // Counts as if _behind already followed _bytes, as it does when Rewrite is done.
    const size_t place = _bytes.size() + _behind.size();
    _behind.append(bytes).resize((_behind.size() + 8) / 8 * 8);  // at least one zero ends a text
    return place;
  }
  size_t AppendCounted(std::string_view bytes) {
    std::string counted(sizeof(uoffset_t), '\0');
    WriteScalar(counted.data(), uoffset_t(bytes.size()));
    return Append(counted.append(bytes));
  }

  const Nonsense& _nonsense;
  std::mt19937& _chance;
  std::string& _bytes;
  std::string _behind;
  std::set<const Table*> _visited;
  int _tag = 0;
  bool _hasMore = false;
};

}  // namespace

void Talk(Server& server, const Nonsense& nonsense) {
  if (!nonsense.missing && !nonsense.odd && !nonsense.endless && nonsense.without.empty()) {
    server.SetRewriter(nullptr);
  } else {
    server.SetRewriter([nonsense, chance = std::mt19937(nonsense.seed), tables = std::make_shared<JsonTables>(),
                        pages = std::map<std::string, std::string>()](const char* name, std::string& content) mutable {
      Rewriter rewriter(nonsense, chance, content);
      rewriter.Rewrite(tables->Layout(name));
      if (nonsense.endless && rewriter.HasMore()) {
        // The first page for a name and tag is kept and given again for each later one, so the
        // client is told of more without end.
        content = pages.try_emplace(fmt::format("{} {}", name, rewriter.Tag()), content).first->second;
      }
    });
  }
  if (nonsense.late <= 0 && nonsense.silent <= 0 && nonsense.failing <= 0) return server.SetLateness(nullptr);
  server.SetLateness([nonsense, chance = std::mt19937(nonsense.seed), asked = 0]() mutable -> double {
    const auto isOneOf = [&](int many) { return many > 0 && asked % many == 0; };
    ++asked;
    // With failing at 2 and silent at 3, the second and fourth requests give -1 and the third
    // gives INFINITY. The sixth would be both, and failing goes first.
    if (isOneOf(nonsense.failing)) return -1;
    if (isOneOf(nonsense.silent)) return INFINITY;
    return double(std::max(nonsense.late, 0)) * chance() / std::mt19937::max();
  });
}

}  // namespace Vaziza::Loopback
