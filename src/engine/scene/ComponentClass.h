#pragma once
#include "engine/DataAsset.h"
#include "engine/scene/Node.h"

namespace Vaziza::Engine {

class AssetFiles;
class Mesh;
class Model;

// What has become of the nodes and components of a tree that was copied.
class Copies {
 public:
  template <class T>
  Handle<T> Of(const Handle<T>& original) const {  // what lies outside the tree is itself
    auto found = _copies.find(original.Get());
    return found == _copies.end() ? original : Handle<T>(static_cast<T*>(found->second));
  }
  void Add(const Object& original, Object& copy) { _copies[&original] = &copy; }

 private:
  std::unordered_map<const Object*, Object*> _copies;
};

// What the names in a file of a scene mean.
struct SceneNames {
  Node& root;                     // paths of nodes begin here
  const Model* model = nullptr;   // has the meshes
  AssetFiles* assets = nullptr;   // that come with the file
};

// The fields of a component, named once for files and for copies. They are there before its first call, OnCreated.
//
//   void Anchor::ReadFields(ComponentFields& fields) {
//     Component::ReadFields(fields);
//     FIELDS(_seats, _target);     // "seats" and "target" in a file, where nodes are named by their paths
//     fields.Keep(_picture);       // what no file can hold
//   }
//
// Only members of the component itself may be named. References into a tree that is copied lead to the copy.
class ComponentFields {
 public:
  ComponentFields(DataReader& file, const SceneNames& names) : _file(&file), _names(&names) {}
  static void Copy(Component& from, Component& to, const Copies& copies);

  template <class... T>
  void Read(std::string_view names, T&... targets) {
    (ReadOne(NextName(names), targets), ...);
  }
  template <class... T>
  void Keep(T&... targets) {
    if (!_file) (_members.push_back({&targets, CopyMember<T>}), ...);
  }

 private:
  struct Member {
    void* at;
    void (*copy)(const void* from, void* to, const Copies& copies);
  };
  ComponentFields() = default;
  static std::string_view NextName(std::string_view& names);
  void ReadReference(std::string_view name, Handle<Node>& target);
  void ReadReference(std::string_view name, Ref<const Mesh>& target);

  template <class T>
  void ReadOne(std::string_view name, T& target) {
    if (!_file) {
      Keep(target);
    } else if constexpr (std::is_same_v<T, Handle<Node>> || std::is_same_v<T, Ref<const Mesh>>) {
      ReadReference(name, target);
    } else {
      _file->Read(name, target);
    }
  }
  template <class T>
  static void CopyMember(const void* from, void* to, const Copies& copies) {
    Assign(*static_cast<const T*>(from), *static_cast<T*>(to), copies);
  }
  template <class T>
  static void Assign(const T& from, T& to, const Copies& copies) {
    if constexpr (requires { from.In(copies); }) to = from.In(copies);  // holds references of its own
    else to = from;
  }
  template <class T>
  static void Assign(const Handle<T>& from, Handle<T>& to, const Copies& copies) {
    to = copies.Of(from);
  }
  template <class T>
  static void Assign(const std::vector<Handle<T>>& from, std::vector<Handle<T>>& to, const Copies& copies) {
    to.clear();
    for (auto& one : from) to.push_back(copies.Of(one));
  }

  DataReader* _file = nullptr;  // none: the members are gathered
  const SceneNames* _names = nullptr;
  std::vector<Member> _members;
};

// The classes of components by name, for those who meet them only when the program runs: files of scenes, scripts, and
// copies of nodes. A class enters itself in its source, with COMPONENT_CLASS(Anchor); abstract ones too, so that their
// name finds all that derive from them.
class ComponentClass {
 public:
  static const ComponentClass* Find(std::string_view name);         // none: there is no such class
  static const ComponentClass* Of(const Component& component);      // its own, not a base
  static std::span<const ComponentClass* const> All();

  const std::string_view name;
  // None: nobody can make it. A node that has such a component belongs to whoever made it, and isn't copied.
  std::unique_ptr<Component> (*const make)();
  bool (*const has)(const Component& component);    // whether it is of this class, or of one that derives from it

  Component& Add(Node& node) const;  // throws if nobody can make it
  Component& Add(Node& node, DataReader& file, const SceneNames& names) const;  // with the fields of a file

  template <class C>
  static ComponentClass Describe(std::string_view name) {
    std::unique_ptr<Component> (*make)() = nullptr;
    if constexpr (std::is_default_constructible_v<C>) make = []() -> std::unique_ptr<Component> { return std::make_unique<C>(); };
    return ComponentClass(name, typeid(C), make,
                          [](const Component& component) { return dynamic_cast<const C*>(&component) != nullptr; });
  }
  ComponentClass(const ComponentClass&) = delete;

 private:
  ComponentClass(std::string_view name, const std::type_info& type, std::unique_ptr<Component> (*make)(),
                 bool (*has)(const Component&));
};
#define COMPONENT_CLASS(Name) COMPONENT_CLASS_AS(Name, #Name)
#define COMPONENT_CLASS_AS(Name, others) \
  static const auto s_componentClass##Name = ::Vaziza::Engine::ComponentClass::Describe<Name>(others)

}  // namespace Vaziza::Engine
