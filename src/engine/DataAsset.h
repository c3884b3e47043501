#pragma once
#include "base/Json.h"

// What a designer sets: environments, sounds, materials, settings of modules. Each is a JSON file below assets/, and
// has the name of that file: "sounds/Tap" is assets/sounds/Tap.json. A file needs only what differs from the defaults
// in the code. Another asset is referred to by its name.
//
//   class SoundSettings : public DataAsset {           // SoundSettings.h
//    public:
//     float volume = 1;
//     Ref<SoundSettings> echo;
//    protected:
//     void ReadFields(DataReader& fields) override;
//   };
//
//   void SoundSettings::ReadFields(DataReader& fields) { FIELDS(volume, echo); }
//
//   auto tap = DataAsset::Load<SoundSettings>("sounds/Tap");
//
// Main thread.
namespace Vaziza::Engine {

class DataAsset;

// Reads one JSON object. Whatever does not fit is an error that names the file and the field: unknown members, too.
class DataReader {
 public:
  static void ReadFile(const std::string& path, const std::function<void(DataReader&)>& read);
  DataReader(const Json& object, std::string place);
  void Finish() const;  // all is read

  // FIELDS(volume, _echo) reads the members "volume" and "echo". A field may be anything that Convert knows, an asset,
  // a structure with a ReadFields(DataReader&) of its own, and a vector, an optional or a map by text of any of these.
#define FIELDS(...) fields.Read(#__VA_ARGS__, __VA_ARGS__)
  template <class... T>
  void Read(std::string_view names, T&... targets) {
    const Field all[] = {{&targets, [](const Json& value, const std::string& place, void* target) {
                            ReadValue(value, place, *static_cast<T*>(target));
                          }}...};
    ReadAll(names, all);
  }

 private:
  struct Field {
    void* target;
    void (*read)(const Json& value, const std::string& place, void* target);
  };
  void ReadAll(std::string_view names, std::span<const Field> fields);
  [[noreturn]] static void Fail(const std::string& place, const Json& value);
  static std::vector<std::string> MemberNames(const Json& value, const std::string& place);
  static size_t CountElements(const Json& value, const std::string& place);

  template <class T>
  static void ReadValue(const Json& value, const std::string& place, T& target) {
    if constexpr (requires(DataReader& fields) { target.ReadFields(fields); }) {
      DataReader reader(value, place);
      target.ReadFields(reader);
      reader.Finish();
    } else if (!Convert(value, target)) {
      Fail(place, value);
    }
  }
  template <class T>
  static void ReadValue(const Json& value, const std::string& place, std::vector<T>& target) {
    target.clear();
    target.resize(CountElements(value, place));
    for (size_t i = 0; i < target.size(); ++i) ReadValue(Element(value, i), fmt::format("{}[{}]", place, i), target[i]);
  }
  template <class T>
  static void ReadValue(const Json& value, const std::string& place, std::optional<T>& target) {
    ReadValue(value, place, target.emplace());
  }
  template <class T>
  static void ReadValue(const Json& value, const std::string& place, std::map<std::string, T>& target) {
    target.clear();
    for (auto& name : MemberNames(value, place)) ReadValue(Member(value, name), place + "." + name, target[name]);
  }
  template <class T>
  static void ReadValue(const Json& value, const std::string& place, Ref<T>& target);

  const Json& _object;
  std::string _place;
  std::set<std::string, std::less<>> _known;
};

class DataAsset : public std::enable_shared_from_this<DataAsset> {
 public:
  virtual ~DataAsset() = default;
  const std::string& Name() const { return _name; }  // none for those made at run time

  // The same object for everybody, as long as somebody has it.
  template <class T>
  static Ref<T> Load(const std::string& name) {
    auto asset = LoadAny(name, MakerOf<T>());
    auto typed = std::dynamic_pointer_cast<T>(asset);
    if (!typed) FailType(name, typeid(T));
    return typed;
  }
  template <class T>
  static Ref<T> Create() {  // at run time
    return Enabled(std::make_shared<T>());
  }
  template <class T>
  static Ref<T> Clone(const T& original) {
    if (typeid(original) != typeid(T)) FailType(original.Name(), typeid(T));  // it would lose what T does not know
    return Enabled(std::make_shared<T>(original));
  }

 protected:
  DataAsset() = default;
  DataAsset(const DataAsset& other) : std::enable_shared_from_this<DataAsset>(), _name(other._name) {}

  virtual void ReadFields(DataReader&) {}
  virtual void OnEnabled() {}  // ready for use: loaded, created or cloned

 private:
  friend class DataReader;
  using Maker = Ref<DataAsset> (*)();

  template <class T>
  static Maker MakerOf() {
    if constexpr (std::is_abstract_v<T>) {
      return nullptr;
    } else {
      return []() -> Ref<DataAsset> { return std::make_shared<T>(); };
    }
  }
  template <class T>
  static Ref<T> Enabled(Ref<T> asset) {
    static_cast<DataAsset&>(*asset).OnEnabled();
    return asset;
  }
  static Ref<DataAsset> LoadAny(const std::string& name, Maker maker);
  [[noreturn]] static void FailType(const std::string& name, const std::type_info& wanted);

  std::string _name;
};

// Lets a file choose a class: {"class": "WebOfferwall", ...}. In the source of that class.
class DataClass {
 public:
  DataClass(std::string_view name, Ref<DataAsset> (*maker)());
};
#define DATA_CLASS(Name)                                       \
  static const ::Vaziza::Engine::DataClass s_dataClass##Name( \
      #Name, []() -> ::Vaziza::Ref<::Vaziza::Engine::DataAsset> { return std::make_shared<Name>(); });

template <class T>
void DataReader::ReadValue(const Json& value, const std::string& place, Ref<T>& target) {
  std::string name;
  if (!Convert(value, name)) Fail(place, value);
  target = DataAsset::Load<T>(name);
}

}  // namespace Vaziza::Engine
