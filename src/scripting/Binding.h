#pragma once
#include "base/EnumNames.h"
#include "scripting/Dispatch.h"
#include "scripting/ScriptEvent.h"
#include "scripting/ScriptTweens.h"

// Types that scripts know. Each stands in a source of its own in src/bindings, which nobody includes: docs/scripts.md.
//
//   const Bound rigidbody = Bind<Rigidbody, Component>("Rigidbody")
//       .Property<"velocity", &Rigidbody::LinearVelocity, &Rigidbody::SetLinearVelocity>()
//       .Method<"AddForce", &AddForce, &AddForceXYZ>();  // overloads, in the order in which they are tried
namespace Vaziza::Lua {

// One bound type, as the virtual machines are told of it.
class TypeEntry {
 public:
  // What errors about the choice of an overload call a member. Names with "__" are of functions beside the class, which
  // take the object first.
  struct ManagedName {
    constexpr ManagedName(const char* name = nullptr)
        : ManagedName(name, name && std::string_view(name).starts_with("__") && name != std::string_view("__tostring")) {}
    constexpr ManagedName(const char* name, bool isBesideClass) : name(name), isBesideClass(isBesideClass) {}
    const char* name;
    bool isBesideClass;
  };
  enum Table { StaticMethods, StaticGetters, StaticSetters, Methods, Getters, Setters, MetaMethods };
  struct Member {
    const char* name;
    MethodDelegate call;
    ManagedName managedName;
    std::vector<Overload> overloads;  // none for functions that read the stack themselves
  };

  TypeEntry(Kind& kind, const char* name) : kind(kind), name(name) {}
  void Add(Table table, const char* member, MethodDelegate call, ManagedName managedName = {},
           std::initializer_list<Overload> overloads = {});

  const std::vector<Member>& Members(Table table) const { return _members[table]; }

  static TypeEntry& Create(Kind& kind, const char* name, const Kind* base);
  static const std::vector<TypeEntry*>& All();  // bases first
  static void RegisterAll(State* state);
  static void AddServices(ScriptWorld& world);
  static const TypeEntry* Find(const Kind& kind);
  static std::pair<const Member*, bool> FindMember(MethodDelegate call);  // and whether it belongs to the type

  Kind& kind;
  const char* name;
  uint16_t size = 0;
  int (*pushService)(ScriptWorld& world) = nullptr;  // the one object of it that each world has
  bool isStored = false;  // properties of scripts may have such values, and lists of them

 private:
  std::array<std::vector<Member>, 7> _members;
};

int32_t PushMissing(State* state, const char* name);
std::any& KeptOf(const char* name);  // with the object whose member is being called
template <class T>
T& KeptAs(const char* name) {
  auto& kept = KeptOf(name);
  if (!kept.has_value()) kept = T();
  return *std::any_cast<T>(&kept);
}
void SayOnce(const char* name, const char* what);  // in the log, for each world

template <class T>
class Binding {
 public:
  explicit Binding(TypeEntry& entry) : _entry(entry) {}

  // ---- Of each object. The function is a member of the class, or takes the object first.

  template <Name name, auto... F>
  Binding& Method(TypeEntry::ManagedName managedName = {}) {
    return Add<TypeEntry::Methods, name, SelfForm::Change, F...>(managedName);
  }
  template <Name name, auto get>
  Binding& Getter() {
    return Add<TypeEntry::Getters, name, SelfForm::Read, get>();
  }
  template <Name name, auto... set>
  Binding& Setter(TypeEntry::ManagedName managedName = {}) {
    return Add<TypeEntry::Setters, name, SelfForm::Change, set...>(managedName);
  }
  template <Name name, auto get, auto... set>
  Binding& Property() {
    return Getter<name, get>().template Setter<name, set...>();
  }
  template <Name name, auto field>  // a variable of the class: &Vector3::x
  Binding& Field() {
    return Getter<name, field>().template Setter<name, &Write<field>>();
  }
  template <Name name, auto field>  // a function that scripts may set, and not ask for
  Binding& Callback() {
    return Getter<name, &Refuse<name>>().template Setter<name, &Write<field>>();
  }
  template <Name name, auto event>  // an Event<...> of the class: scripts connect to it
  Binding& Event() {
    _entry.Add(TypeEntry::Getters, name.text, &PushEvent<name, event>);
    return *this;
  }
  template <auto F>
  Binding& Text() {
    return Add<TypeEntry::MetaMethods, "__tostring", SelfForm::Change, F>("ToString");
  }

  // ---- What worlds may name, and nothing stands behind here

  template <Name... names>  // nil; the log says so once
  Binding& Missing() {
    (_entry.Add(TypeEntry::Getters, names.text, &SayMissing<names>), ...);
    return *this;
  }
  template <Name... names>
  Binding& MissingMethods() {
    (_entry.Add(TypeEntry::Methods, names.text, &SayMissing<names>), ...);
    return *this;
  }
  // A setting of a component that changes nothing. It is read back as it was written, and the log says so once.
  template <Name name, auto initial>
  Binding& Kept() {
    return Property<name, &ReadKept<name, initial>, &WriteKept<name, initial>>();
  }

  // ---- Of the type

  template <auto... F>
  Binding& New() {
    return Static<"new", F...>(".ctor");
  }
  template <Name name, auto... F>
  Binding& Static(TypeEntry::ManagedName managedName = {}) {
    return Add<TypeEntry::StaticMethods, name, SelfForm::None, F...>(managedName);
  }
  template <Name name, auto get, auto... set>
  Binding& StaticProperty() {
    Add<TypeEntry::StaticGetters, name, SelfForm::None, get>();
    if constexpr (sizeof...(set) > 0) Add<TypeEntry::StaticSetters, name, SelfForm::None, set...>();
    return *this;
  }
  template <Name name, auto value>
  Binding& Constant() {
    return StaticProperty<name, [] { return value; }>();
  }
  template <Name name, auto... F>  // "__add" and the like, with both operands
  Binding& Operator() {
    return Add<TypeEntry::MetaMethods, name, SelfForm::None, F...>(OperatorName(name.text));
  }

  // ---- Functions that read the stack themselves, for members unlike all others

  template <auto function>  // int(State*): how many results it leaves
  Binding& Raw(TypeEntry::Table table, const char* name) {
    _entry.Add(table, name, [](State* state) -> int32_t { return CallRaw(state, function); });
    return *this;
  }

  // Each world has one, which scripts find under the type's name: Input.Tapped. T is made from nothing, or from the
  // world; elsewhere it is world.Part<T>().
  Binding& Service() {
    _entry.pushService = [](ScriptWorld& world) { return Convert<T*>::Push(world.GetState(), &world.Part<T>()); };
    return *this;
  }
  Binding& Stored() {
    _entry.isStored = true;
    return *this;
  }
  Binding& Pooled() {  // events and the like, with all that derive from them
    _entry.kind.isPooled = true;
    return *this;
  }
  Binding& Class(const char* name) {  // where scripts call it otherwise than the client: the type's code follows it
    _entry.kind.name = name;
    _entry.kind.code = lm_Lua_GetTypeCode(name);
    return *this;
  }

  TypeEntry& Entry() const { return _entry; }

 private:
  template <TypeEntry::Table table, Name name, SelfForm self, auto... F>
  Binding& Add(TypeEntry::ManagedName managedName = {}) {
    _entry.Add(table, name.text, &Member<name, T, self, F...>, managedName, {OverloadOf<T, self, F>...});
    return *this;
  }
  template <auto field>
  static void Write(T& object, std::remove_cvref_t<decltype(std::declval<T&>().*field)> value) {
    object.*field = std::move(value);
  }
  template <Name name>
  static int32_t SayMissing(State* state) {
    return PushMissing(state, name.text);
  }
  template <Name name, auto initial>
  static auto ReadKept(T&) {
    auto& kept = KeptOf(name.text);
    return kept.has_value() ? std::any_cast<std::remove_cv_t<decltype(initial)>>(kept) : initial;
  }
  template <Name name, auto initial>
  static void WriteKept(T&, std::remove_cv_t<decltype(initial)> value) {
    KeptOf(name.text) = value;
    SayOnce(name.text, "changes nothing here");
  }
  template <Name name>
  static OrNil<bool> Refuse(T&) {
    throw Error(std::string("'") + name.text + "' can be set, but not read");
  }
  template <Name name, auto event>
  static int32_t PushEvent(State* state) {
    return PushEventOf(state, name.text, KindFor<T>, [](void* object, ScriptEvent& to) {
      return (static_cast<T*>(object)->*event).Add([&to](auto&&... arguments) { to.Fire(arguments...); });
    });
  }
  static const char* OperatorName(std::string_view name);

  TypeEntry& _entry;
};

int PushEventOf(State* state, const char* name, const Kind& kind, Connection (*listen)(void*, ScriptEvent&));
const char* ManagedNameOfOperator(std::string_view name);
template <class T>
const char* Binding<T>::OperatorName(std::string_view name) {
  return ManagedNameOfOperator(name);
}

// What a source of bindings ends with, so that it stays in the program.
struct Bound {
  template <class T>
  Bound(const Binding<T>&) {}
  ~Bound() {}
};

template <class T>
struct ClassOf {
  using Type = T;
};
template <class T>
  requires requires { typename T::Class; }
struct ClassOf<T> {
  using Type = typename T::Class;
};

// T as scripts know it. Its base is a class that is bound as well, whether or not T derives from it.
template <class T, class Base = void>
Binding<T> Bind(const char* name) {
  Kind& kind = KindFor<T>;
  const Kind* base = nullptr;
  if constexpr (!std::is_void_v<Base>) base = &KindFor<Base>;
  if constexpr (std::is_enum_v<T>) kind.form = Kind::Form::Enumeration;
  if constexpr (StructType<T>) kind.form = Kind::Form::Struct;
  using C = typename ClassOf<T>::Type;
  using B = typename ClassOf<Base>::Type;
  kind.isStep = !std::same_as<C, T>;
  if constexpr (Complete<C> && Complete<B> && std::derived_from<C, B>) {
    kind.up = [](void* object) -> void* { return static_cast<B*>(static_cast<C*>(object)); };
    if constexpr (std::is_polymorphic_v<B>) {
      kind.down = [](void* object) -> void* { return dynamic_cast<C*>(static_cast<B*>(object)); };
    }
  }
  if constexpr (requires(const ScriptWorld& world, T& object) { world.Has(object); }) {
    kind.isIn = [](const ScriptWorld& world, void* object) {
      auto& one = *static_cast<T*>(object);
      if (!world.Has(one)) return false;
      // An element that a script has held stays the world's, even where nothing above it says so.
      if constexpr (requires { one.SetMark(&world); }) one.SetMark(&world);
      return true;
    };
  }
  auto& entry = TypeEntry::Create(kind, name, base);
  if constexpr (StructType<T>) entry.size = sizeof(T);
  return Binding<T>(entry);
}

// An enumeration with ENUM_NAMES: numbers for scripts, by their names.
struct Enumeration;  // "Enum", the base of all
template <NamedEnum E, size_t i>
int PushNamed(State* state) {
  return Convert<E>::Push(state, NamesOf(E())[i].second);
}
template <NamedEnum E>
Binding<E> BindEnum(const char* name) {
  static constexpr auto names = NamesOf(E());
  static const auto texts = [] {
    std::array<std::string, names.size()> texts;
    for (size_t i = 0; i < names.size(); ++i) texts[i] = names[i].first;
    return texts;
  }();
  auto binding = Bind<E, Enumeration>(name);
  [&]<size_t... I>(std::index_sequence<I...>) {
    (binding.template Raw<&PushNamed<E, I>>(TypeEntry::StaticGetters, texts[I].c_str()), ...);
  }(std::make_index_sequence<names.size()>());
  return binding;
}

}  // namespace Vaziza::Lua
