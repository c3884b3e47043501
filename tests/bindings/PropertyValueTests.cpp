/*
 * Checks how property values of scripts are made, written as source, copied and read. Values come
 * from C++ objects, from a declared type name with a std::any, or from a node, and are mostly read
 * back through Read. A ScriptRunner is there where a value needs a live Lua state or a node in a
 * world.
 */
#include <fstream>

#include "base/PlaneEquation.h"
#include "device/audio/AudioShader.h"
#include "engine/physics/Rigidbody.h"
#include "scripting/LuaScript.h"
#include "support/TemporaryFolder.h"
#include "tools/ScriptRunner.h"

namespace Vaziza::Lua {

namespace {

using Value = LuaPropertyValue;

template <class T>
T Read(const Value& value) { return Raw<T>::As(value.RawValue()); }

// The type code is worked out from the same name as the Lua type, so the two cannot disagree. The
// name is fixed to "value", which lookups have to ask for.
Ref<const LuaProperty> PropertyOf(const std::string& type) {
  return std::make_shared<LuaProperty>(
      LuaProperty{.Name = "value", .LuaType = type, .TypeCode = DeclaredTypeCode(type)});
}

}  // namespace

// What stands in the source is what scripts get.
TEST(PropertyValues, CanBeWrittenIntoCode) {
  // Both texts are compared letter by letter, with uneven spaces as in the C# Rect. Bounds are
  // made of a centre and half their size but written with the whole size: extents of (1, 1, 1)
  // come out as (2, 2, 2).
  const struct {
    Ref<Value> value;
    std::string lua, cSharp;
  } cases[] = {
      {Value::Of(true), "true", "true"},
      {Value::Of(-2.5), "-2.5", "-2.5"},
      {Value::Of<std::string>("a \"b\"\n[c]\\"), R"("a \"b\"\n[c]\\")", R"("a \"b\"\n[c]\\")"},
      {Value::Of(Vector2{1e7f, 9e-5f}), "Vector2.new(1E+07, 9E-05)", "new Vector2(1E+07f, 9E-05f)"},
      {Value::Of(Vector3{1, 2.5f, 1 / 3.0f}), "Vector3.new(1, 2.5, 0.3333333)", "new Vector3(1f, 2.5f, 0.3333333f)"},
      {Value::Of(Vector4{1, 2, 3, 4}), "Vector4.new(1, 2, 3, 4)", "new Vector4(1f, 2f, 3f, 4f)"},
      {Value::Of(Quaternion{}), "Quaternion.new(0, 0, 0, 1)", "new Quaternion(0f, 0f, 0f, 1f)"},
      {Value::Of(Color{1, 0.5f, 0, 1}), "Color.new(1, 0.5, 0, 1)", "new Color(1f, 0.5f, 0f, 1f)"},
      {Value::Of(Rect{1, 2, 3, 4}), "Rect.new(1, 2, 3, 4)", "new Rect(1, 2,3,4)"},
      {Value::Of(Bounds{{0, 1, 0}, {1, 1, 1}}), "Bounds.new(Vector3.new(0, 1, 0), Vector3.new(2, 2, 2))",
       "new Bounds(new Vector3(0f, 1f, 0f), new Vector3(2f, 2f, 2f))"},
      {Value::Of(PlaneEquation{{0, 1, 0}, -2}), "Plane.new(Vector3.new(0, 1, 0), -2)",
       "new Plane(new Vector3(0f, 1f, 0f), -2)"},
  };
  std::string printed;
  // The space ends each printed line, so "true " below also shows that the script printed exactly
  // once.
  ScriptRunner runner([&](auto& line) { printed += line.text + " "; });
  TemporaryFolder folder;
  int count = 0;
  for (auto& [value, lua, cSharp] : cases) {
    EXPECT_EQ(value->ToLua(), lua);
    EXPECT_EQ(value->ToCSharp(), cSharp);
    auto* state = runner.World().GetState();
    // The name goes on the stack first and its value above it; this one pair becomes the global
    // that the script reads as `given`.
    lm_Lua_PushString(state, "given");
    EXPECT_EQ(value->PushLuaValue(state), 1);
    lm_Lua_RegisterGlobals(state, 1);
    const auto file = folder.path / fmt::format("Script{}.lua", ++count);
    // Compares texts, as `given` and what the source builds are two objects. The stream is a
    // temporary, so the file is closed and complete before it is added.
    std::ofstream(file) << "print(tostring(given) == tostring(" << lua << "))";
    runner.Add(file);
    runner.RunFrames(1);
    // Emptied here, so that the next case starts with nothing printed.
    EXPECT_EQ(std::exchange(printed, ""), "true ") << lua;
  }
  EXPECT_EQ(Value::Of(std::vector{1.0, 2.0, 3.0})->ToLua(), "{1,2,3,}");
  // A gradient has no form in source, so nil stands in its place.
  EXPECT_EQ(Value::Of(std::make_shared<Gradient>())->ToLua(), "nil");
  // Backslashes before square brackets are dropped in C#: \[a\] becomes [a].
  EXPECT_EQ(Value::Of<std::string>("\\[a\\]")->ToCSharp(), "\"[a]\"");
}

TEST(PropertyValues, TakeOnlyWhatIsOfTheirType) {
  auto make = [](const std::string& type, std::any value) { return Value::Create(DeclaredTypeCode(type), value); };
  // A std::any gives out only the exact type it holds, so the int 5 is not turned into 5.0 and the
  // number falls back to 0.
  EXPECT_EQ(Read<double>(*make("number", 5)), 0) << "an int is none";
  EXPECT_EQ(Read<std::string>(*make("string", 5.0)), "");
  EXPECT_EQ(Read<std::vector<double>>(*make("number[]", Raw<std::vector<double>>::From({1, 2}))), (std::vector{1.0, 2.0}));
  // Here a value of the wrong type throws, where a number or a string quietly becomes empty.
  EXPECT_THROW(make("Vector3", Vector2()), Error);
  EXPECT_THROW(make("AnimationCurve", 5.0), Error);
  EXPECT_FALSE(make("Ray", Ray())) << "properties can't be rays";
  EXPECT_FALSE(make("Nothing", {}));

  auto place = make("Vector3", Vector3{1, 2, 3});
  // A wrong type does not leave the old value in place: (1, 2, 3) becomes the zero vector.
  place->SetRawValue(5.0);
  EXPECT_EQ(Read<Vector3>(*place), Vector3());
  auto layers = Value::Of(LayerMask{4});
  // An empty value sets the mask to -1, which has every bit set, and neither keeps the 4 nor gives
  // 0.
  layers->SetRawValue({});
  EXPECT_EQ(Read<LayerMask>(*layers).value, -1);

  const auto sound = std::make_shared<AudioShader>();
  EXPECT_EQ(Read<Ref<AudioShader>>(*make("AudioShader", Raw<Ref<AudioShader>>::From(sound))), sound);
  // The declared type decides, not the object: the same sound under "Material" reads as null.
  EXPECT_EQ(Read<Ref<AudioShader>>(*make("Material", Raw<Ref<AudioShader>>::From(sound))), nullptr);
}

TEST(PropertyValues, AreCopiedAsAWhole) {
  const auto curve = std::make_shared<AnimationCurve>();
  const auto original = Value::Of(curve), clone = original->Clone();
  // The key goes into the clone's curve. Were the pointer merely copied, the original would show
  // it too.
  Read<Ref<AnimationCurve>>(*clone)->keys.push_back({});
  EXPECT_TRUE(Read<Ref<AnimationCurve>>(*original)->keys.empty());
  clone->SetRawValue({});
  EXPECT_EQ(Read<Ref<AnimationCurve>>(*clone)->keys.size(), 1u) << "none changes nothing";

  const auto list = Value::Of(std::vector{1.0, 2.0}), other = list->Clone();
  other->SetRawValue(Raw<std::vector<double>>::From({3}));
  EXPECT_EQ(list->ToLua() + other->ToLua(), "{1,2,}{3,}");
}

TEST(PropertyValues, FindWhatANodeHas) {
  ScriptRunner runner([](auto&) {});
  auto& node = runner.World().Active()->Root().AddChild("Ball");
  // Made while the node has no body yet. The value keeps looking at the node, so it finds the body
  // added later and is empty again right after Destroy, without a frame in between.
  const auto value = Value::OfNode({KindFor<Engine::Rigidbody>.Code(), &KindFor<Engine::Rigidbody>}, &node);
  using Body = Engine::Handle<Engine::Rigidbody>;
  EXPECT_FALSE(Read<Body>(*value));
  auto& body = node.Add<Engine::Rigidbody>();  // which came later
  EXPECT_EQ(Read<Body>(*value).Get(), &body);
  body.Destroy();
  EXPECT_FALSE(Read<Body>(*value));
}

TEST(PropertyValues, AreReadByTheNameAndTypeOfTheirProperty) {
  const std::vector values{SerializedPropertyValue::Create(PropertyOf("number"), 5.0)};
  EXPECT_EQ(TryGetPropertyValue<double>(values, "value"), 5);
  // The type has to match exactly: a double is not narrowed to float, and the caller gets 0 as if
  // there were no such property.
  EXPECT_EQ(TryGetPropertyValue<float>(values, "value"), 0) << "not exactly that";
  EXPECT_EQ(TryGetPropertyValue<std::string>(values, "value"), "");
  EXPECT_EQ(TryGetPropertyValue<double>(values, "other"), 0);
  EXPECT_FALSE(SerializedPropertyValue::Create(PropertyOf("UILabel"), 5.0).Value) << "an element of the view";
  EXPECT_TRUE(PropertyOf("UILabel")->IsBinding());
  EXPECT_FALSE(PropertyOf("Door")->IsBinding()) << "a script";
}

}  // namespace Vaziza::Lua
