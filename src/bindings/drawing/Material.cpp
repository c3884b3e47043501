/*
 * Gives scripts the Material they know. Colors, numbers, vectors and textures go into the
 * Engine::Material; matrices, arrays, tags, disabled passes and keywords its shader has no bit for
 * are kept beside it, in NotesOf. Writers go through RequireOwn first, readers don't. Which
 * properties are copied, mixed or hashed follows from the declarations of the material's shader. A
 * material that is made or copied is handed to the world with TakeOver.
 */
#include "engine/graphics/Material.h"

#include "base/VectorMath.h"
#include "bindings/drawing/MaterialNotes.h"
#include "engine/MissingArgument.h"
#include "engine/graphics/ShaderProperties.h"
#include "engine/graphics/Texture.h"

namespace Vaziza::Lua {

using Engine::Material, Engine::PropertyId, Engine::Shader, Engine::ShaderProperty;
using M = Ref<Material>;

namespace {

using Texture = Ref<Engine::Texture>;

// Where a texture lies: how often it repeats, and how far it is moved.
PropertyId PlaceOf(ShaderName texture) { return PropertyId(texture.Text() + "Scale"); }
// Lets mainTexture and its offset and scale use the same functions as a texture given by name.
ShaderName MainTexture() { return ShaderName(Material::MainTextureId().Name()); }
// One vector holds both: x and y are the scale, z and w the offset. A material without it counts
// as repeated once and not moved, so setting just one half later leaves a sensible other half.
Vector4 GetPlace(M& material, ShaderName texture) {
  const auto id = PlaceOf(texture);
  return material->Find(id) ? material->GetVector(id) : Vector4{1, 1, 0, 0};
}

Color GetColor(M material, ShaderName name) { return material->GetColor(name.Id()); }
void SetColor(M material, ShaderName name, Color color) { RequireOwn(material)->SetColor(name.Id(), color); }
float GetFloat(M material, ShaderName name) { return material->GetFloat(name.Id()); }
void SetFloat(M material, ShaderName name, float value) { RequireOwn(material)->SetFloat(name.Id(), value); }
int32_t GetInteger(M material, ShaderName name) { return material->GetInt(name.Id()); }
void SetInteger(M material, ShaderName name, int32_t value) { RequireOwn(material)->SetInt(name.Id(), value); }
Vector4 GetVector(M material, ShaderName name) { return material->GetVector(name.Id()); }
void SetVector(M material, ShaderName name, Vector4 value) { RequireOwn(material)->SetVector(name.Id(), value); }
Texture GetTexture(M material, ShaderName name) { return material->GetTexture(name.Id()); }
void SetTexture(M material, ShaderName name, Texture texture) {
  // Asked before the texture is touched, so that a refused call doesn't change how the texture
  // wraps.
  RequireOwn(material);
  // What worlds paint themselves goes on beyond its sides, as patterns do.
  if (ScriptWorld::Here().MayChange(texture.get())) texture->SetWrap(Engine::TextureWrap::Repeat);
  material->SetTexture(name.Id(), std::move(texture));
}
Vector2 GetTextureScale(M material, ShaderName name) {
  const auto place = GetPlace(material, name);
  return {place.x, place.y};
}
Vector2 GetTextureOffset(M material, ShaderName name) {
  const auto place = GetPlace(material, name);
  return {place.z, place.w};
}
// Scale and offset share a vector, so the other half is read and written back. A scale of {2, 2}
// on a new place gives {2, 2, 0, 0}, and an offset of {0.5, 0} after it {2, 2, 0.5, 0}.
void SetTextureScale(M material, ShaderName name, Vector2 scale) {
  const auto place = GetPlace(material, name);
  RequireOwn(material)->SetVector(PlaceOf(name), {scale.x, scale.y, place.z, place.w});
}
void SetTextureOffset(M material, ShaderName name, Vector2 offset) {
  const auto place = GetPlace(material, name);
  RequireOwn(material)->SetVector(PlaceOf(name), {place.x, place.y, offset.x, offset.y});
}

// A matrix that was never set gives a default one, while GetArray throws for a missing array.
Matrix4x4 GetMatrix(M material, ShaderName name) {
  auto* found = NotesOf(material).values.Find<Matrix4x4>(name);
  return found ? *found : Matrix4x4();
}
template <class T>
void SetNote(M material, ShaderName name, T value) {
  // Matrices and arrays end here, whatever the shader declares, so a script can read back what it
  // set though the picture doesn't change.
  NotesOf(RequireOwn(material)).values.Set(name, std::move(value));
  SayOnce("Material", "keeps matrices and arrays, but no shader here reads them");
}
template <class T>
std::vector<T> GetArray(M material, ShaderName name) {
  auto* found = NotesOf(material).values.Find<std::vector<T>>(name);
  // Also thrown if the name holds something of another type than this array.
  if (!found) throw NullUse();
  return *found;
}
template <class T>
void SetArray(M material, ShaderName name, std::vector<T> values) {
  // Refused here, so GetArray never has to give back an empty one set by a script.
  if (values.empty()) throw Error("an array has a value at least");
  SetNote(material, name, std::move(values));
}
// Colors are kept as vectors, r to x through a to w, so an array set as colors can be read as
// vectors and the other way round.
std::vector<Color> GetColorArray(M material, ShaderName name) {
  std::vector<Color> colors;
  for (auto& value : GetArray<Vector4>(material, name)) colors.push_back({value.x, value.y, value.z, value.w});
  return colors;
}
void SetColorArray(M material, ShaderName name, std::vector<Color> colors) {
  std::vector<Vector4> values;
  for (auto& color : colors) values.push_back({color.r, color.g, color.b, color.a});
  SetArray(material, name, std::move(values));
}

using Type = ShaderProperty::Type;
// True if the shader declares the name with one of the given types. Whether a value was set
// doesn't matter.
template <Type... types>
bool Has(M material, ShaderName name) {
  auto* property = Engine::DeclarationsOf(*material->GetShader()).Find(name.Text());
  return property && ((property->type == types) || ...);
}
// Besides a declared matrix, one that a script has noted counts too.
bool HasMatrix(M material, ShaderName name) {
  return Has<Type::Matrix>(material, name) || NotesOf(material).values.Find<Matrix4x4>(name);
}
bool HasProperty(M material, ShaderName name) {
  return Engine::DeclarationsOf(*material->GetShader()).Find(name.Text()) || NotesOf(material).values.Has(name);
}
bool HasNone(M, ShaderName) { return false; }

// Those the shader declares and the material has switched on come first, then the noted ones.
std::vector<std::string> GetKeywords(M material) {
  std::vector<std::string> keywords;
  for (auto& keyword : Engine::DeclarationsOf(*material->GetShader()).keywords) {
    if (material->HasKeyword(keyword)) keywords.push_back(keyword);
  }
  for (auto& keyword : NotesOf(material).keywords) keywords.push_back(keyword);
  return keywords;
}
void SetKeyword(const M& material, const std::string& keyword, bool enabled) {
  RequireOwn(material)->SetKeyword(keyword, enabled);
  // A keyword the shader has a bit for is held by the material and needs no note.
  if (material->GetShader()->KeywordBit(keyword)) return;
  // Others are remembered so that scripts find them again, up to 100. One more is dropped without
  // an error.
  auto& others = NotesOf(material).keywords;
  if (!enabled) others.erase(keyword);
  else if (others.size() < 100) others.insert(keyword);
}
void SetKeywords(M material, Array<std::string> keywords) {
  // GetKeywords gives a list of its own, so SetKeyword may take names out of the notes while this
  // loop runs. Everything is switched off first, so that just the given keywords are on
  // afterwards.
  for (auto& keyword : GetKeywords(material)) SetKeyword(material, keyword, false);
  for (auto& keyword : keywords) SetKeyword(material, keyword, true);
}

// Copies a value only if both shaders declare its name and the other material has it set; the rest
// stays as it was. The type is the one this material's shader gives, and colors travel as vectors.
void CopyMatching(M material, M other) {
  if (!other) throw Engine::MissingArgument("mat");
  RequireOwn(material);
  auto& declared = Engine::DeclarationsOf(*other->GetShader());
  for (auto& [name, type] : Engine::DeclarationsOf(*material->GetShader()).properties) {
    const PropertyId id(name);
    if (!declared.Find(name) || !other->Find(id)) continue;
    switch (type) {
      case Type::Color:
      case Type::Vector: material->SetVector(id, other->GetVector(id)); break;
      case Type::Float: material->SetFloat(id, other->GetFloat(id)); break;
      case Type::Int: material->SetInt(id, other->GetInt(id)); break;
      case Type::Texture: material->SetTexture(id, other->GetTexture(id)); break;
      // Matrices are kept in the notes, which this doesn't touch.
      case Type::Matrix: break;
    }
  }
}

// The assignment replaces everything, the name too, so the name is put aside and given back.
void Assign(const M& material, const Material& other) {
  auto name = material->name;
  *material = other;
  material->name = std::move(name);
}

// All notes are replaced but the owner: the material written to still belongs to whom it did. The
// notes are copied first, so the source keeps its own.
void CopyNotes(const M& from, const M& to) {
  auto notes = NotesOf(from);
  notes.owner = NotesOf(to).owner;
  NotesOf(to) = std::move(notes);
}

void SetShader(M material, Ref<Shader> shader) {
  if (!shader) throw Engine::MissingArgument("shader");
  // A copy of the old state, since Assign wipes it. Values whose names the new shader declares as
  // well are then brought back from it, and so is the queue, which is no property and would be
  // lost otherwise.
  const auto before = std::make_shared<Material>(*RequireOwn(material));
  Assign(material, Material(std::move(shader)));
  CopyMatching(material, before);
  material->ownQueue = before->ownQueue;
}

void Lerp(M material, M start, M end, float t) {
  // If both are missing, start is named.
  if (!start || !end) throw Engine::MissingArgument(start ? "end" : "start");
  RequireOwn(material);
  // Outside 0 to 1 the nearer end is taken.
  t = Clamp01(t);
  for (auto& [name, type] : Engine::DeclarationsOf(*material->GetShader()).properties) {
    const PropertyId id(name);
    if (type == Type::Float) {
      // From 2 to 6 with t = 0.25 gives 3. Both ends are read before the write, so the material
      // may itself be start or end. Integers, textures and matrices are left alone.
      material->SetFloat(id, start->GetFloat(id) + (end->GetFloat(id) - start->GetFloat(id)) * t);
    } else if (type == Type::Color || type == Type::Vector) {
      const auto from = start->GetVector(id);
      material->SetVector(id, from + (end->GetVector(id) - from) * t);
    }
  }
}

// Writes the shader's name, the values and the keywords into a text and hashes it. The material's
// name is left out, so two that differ only in that give the same number.
int32_t ComputeCRC(M material) {
  auto text = material->GetShader()->Name();
  for (auto& [name, type] : Engine::DeclarationsOf(*material->GetShader()).properties) {
    const PropertyId id(name);
    const auto v = material->GetVector(id);
    // A texture counts by its address, not its pixels: equal pictures in two textures give
    // different texts, and the number is of no use beyond this run.
    text += fmt::format(" {} {} {} {} {} {} {}", name, material->GetFloat(id), v.x, v.y, v.z, v.w,
                        static_cast<const void*>(material->GetTexture(id).get()));
  }
  for (auto& keyword : GetKeywords(material)) text += " " + keyword;
  return static_cast<int32_t>(std::hash<std::string>()(text));
}

bool IsTransparent(const M& material) { return material->GetShader()->BlendMode() != Shader::Blend::None; }
// A tag the script has set comes first. Without one, RenderType follows from whether the shader
// blends, and another tag gives otherwise. The bool is ignored.
std::string GetTag(M material, std::string tag, bool, std::string otherwise) {
  auto& tags = NotesOf(material).tags;
  if (auto found = tags.find(tag); found != tags.end()) return found->second;
  return tag == "RenderType" ? IsTransparent(material) ? "Transparent" : "Opaque" : otherwise;
}
// Pass 0 bears the shader's name, which FindPass compares with; other numbers give an empty name.
std::string PassName(M material, int pass) {  // shaders here have one
  return pass == 0 ? material->GetShader()->Name() : std::string();
}

std::vector<std::string> TextureNames(M material) {
  std::vector<std::string> names;
  for (auto& [name, type] : Engine::DeclarationsOf(*material->GetShader()).properties) {
    if (type == Type::Texture) names.push_back(name);
  }
  return names;
}

M Make(Ref<Shader> shader) {
  if (!shader) throw Engine::MissingArgument("shader");
  auto material = std::make_shared<Material>(std::move(shader));
  ScriptWorld::Here().TakeOver(material);
  return material;
}

// Built in a function that is called at once, because AddForms needs the binding by name before it
// becomes a constant.
const Bound material = [] {
  auto binding = Bind<Material, AnyObject>("Material");
  binding.New<&CopyMaterial, &Make>()
      .Text<[](M m) { return m->name + " (Material)"; }>()
      .Property<"name", [](M m) { return m->name; }, [](M m, std::string name) { RequireOwn(m)->name = name; }>()
      .Property<"color", [](M m) { return m->MainColor(); }, [](M m, Color color) { RequireOwn(m)->SetMainColor(color); }>()
      .Property<"doubleSidedGI", [](M m) { return NotesOf(m).doubleSidedGI; },
                [](M m, bool is) { NotesOf(RequireOwn(m)).doubleSidedGI = is; }>()
      .Property<"enableInstancing", [](M m) { return NotesOf(m).enableInstancing; },
                [](M m, bool enable) { NotesOf(RequireOwn(m)).enableInstancing = enable; }>()
      .Property<"mainTexture", [](M m) { return m->MainTexture(); },
                [](M m, Texture texture) { SetTexture(m, MainTexture(), std::move(texture)); }>()
      .Property<"mainTextureOffset", [](M m) { return GetTextureOffset(m, MainTexture()); },
                [](M m, Vector2 offset) { SetTextureOffset(m, MainTexture(), offset); }>()
      .Property<"mainTextureScale", [](M m) { return GetTextureScale(m, MainTexture()); },
                [](M m, Vector2 scale) { SetTextureScale(m, MainTexture(), scale); }>()
      .Getter<"passCount", [](M) { return 1; }>()
      .Getter<"rawRenderQueue", [](M m) { return m->ownQueue.value_or(-1); }>()
      .Property<"renderQueue", [](M m) { return m->Queue(); }, [](M m, int queue) {  // -1: as its shader has it
        // With no queue of its own the material follows its shader, and rawRenderQueue gives -1
        // for that.
        RequireOwn(m)->ownQueue = queue < 0 ? std::nullopt : std::optional(queue);
      }>()
      .Property<"shader", [](M m) { return m->GetShader(); }, &SetShader>()
      .Property<"shaderKeywords", &GetKeywords, &SetKeywords>()
      .Method<"ComputeCRC", &ComputeCRC>()
      .Method<"CopyMatchingPropertiesFromMaterial", &CopyMatching>()
      .Method<"CopyPropertiesFromMaterial", [](M m, M other) {
        if (!other) throw Engine::MissingArgument("mat");
        // Takes the shader along as well, unlike CopyMatchingPropertiesFromMaterial. The notes
        // follow, and the material's own name and owner stay.
        Assign(RequireOwn(m), *other);
        CopyNotes(other, m);
      }>()
      .Method<"DisableKeyword", [](M m, std::string keyword) { SetKeyword(m, keyword, false); }>()
      .Method<"EnableKeyword", [](M m, std::string keyword) { SetKeyword(m, keyword, true); }>()
      .Method<"IsKeywordEnabled", [](M m, std::string keyword) {
        // Both places are asked, as SetKeyword may have put it in either.
        return m->HasKeyword(keyword) || NotesOf(m).keywords.contains(keyword);
      }>()
      .Method<"FindPass", [](M m, std::string name) { return name == PassName(m, 0) ? 0 : -1; }>()
      .Method<"GetPassName", &PassName>()
      .Method<"GetShaderPassEnabled", [](M m, std::string name) { return !NotesOf(m).disabledPasses.contains(name); }>()
      .Method<"SetShaderPassEnabled", [](M m, std::string name, bool enabled) {
        // What is noted are the disabled ones, so a pass nobody has named counts as enabled.
        // Beyond 100 names a further one is dropped without an error.
        auto& disabled = NotesOf(RequireOwn(m)).disabledPasses;
        if (enabled) disabled.erase(name);
        else if (disabled.size() < 100) disabled.insert(name);
        SayOnce("SetShaderPassEnabled", "changes nothing here: a renderer's enabled does");
      }>()
      .Method<"SetPass", [](M, int) {
        SayOnce("SetPass", "changes nothing here: renderers alone draw");
        return false;
      }>()
      .Method<"GetTag", [](M m, std::string tag, bool fallbacks) { return GetTag(m, tag, fallbacks, ""); }, &GetTag>()
      .Method<"SetOverrideTag", [](M m, std::string tag, std::string value) {
        auto& tags = NotesOf(RequireOwn(m)).tags;
        // When 100 tags are there a new one is ignored, but an existing one can still be changed.
        // Values are cut to 1,000 bytes.
        if (tags.size() < 100 || tags.contains(tag)) tags[tag] = value.substr(0, 1'000);
      }>()
      .Method<"GetTexturePropertyNames", &TextureNames>()
      .Method<"GetTexturePropertyNameIDs", [](M m) {
        std::vector<int> numbers;
        // In the same order as GetTexturePropertyNames, so names and numbers can be paired by
        // index.
        for (auto& name : TextureNames(m)) numbers.push_back(ShaderName(name).Number());
        return numbers;
      }>()
      .Method<"Lerp", &Lerp>()
      .Stored();
  AddForms<"GetColor", &GetColor>(binding), AddForms<"SetColor", &SetColor>(binding);
  AddForms<"GetColorArray", &GetColorArray>(binding), AddForms<"SetColorArray", &SetColorArray>(binding);
  AddForms<"GetFloat", &GetFloat>(binding), AddForms<"SetFloat", &SetFloat>(binding);
  AddForms<"GetFloatArray", &GetArray<float>>(binding), AddForms<"SetFloatArray", &SetArray<float>>(binding);
  AddForms<"GetInteger", &GetInteger>(binding), AddForms<"SetInteger", &SetInteger>(binding);
  AddForms<"GetMatrix", &GetMatrix>(binding), AddForms<"SetMatrix", &SetNote<Matrix4x4>>(binding);
  AddForms<"GetMatrixArray", &GetArray<Matrix4x4>>(binding), AddForms<"SetMatrixArray", &SetArray<Matrix4x4>>(binding);
  AddForms<"GetTexture", &GetTexture>(binding), AddForms<"SetTexture", &SetTexture>(binding);
  AddForms<"GetTextureOffset", &GetTextureOffset>(binding), AddForms<"SetTextureOffset", &SetTextureOffset>(binding);
  AddForms<"GetTextureScale", &GetTextureScale>(binding), AddForms<"SetTextureScale", &SetTextureScale>(binding);
  AddForms<"GetVector", &GetVector>(binding), AddForms<"SetVector", &SetVector>(binding);
  AddForms<"GetVectorArray", &GetArray<Vector4>>(binding), AddForms<"SetVectorArray", &SetArray<Vector4>>(binding);
  // There are no buffers here, so the answer is no for every name.
  AddForms<"HasBuffer", &HasNone>(binding), AddForms<"HasConstantBuffer", &HasNone>(binding);
  // HasColor and HasVector ask the same: a declared color answers to both, and so does a vector.
  AddForms<"HasColor", &Has<Type::Color, Type::Vector>>(binding);
  AddForms<"HasFloat", &Has<Type::Float>>(binding), AddForms<"HasInteger", &Has<Type::Int>>(binding);
  AddForms<"HasMatrix", &HasMatrix>(binding), AddForms<"HasProperty", &HasProperty>(binding);
  AddForms<"HasTexture", &Has<Type::Texture>>(binding);
  AddForms<"HasVector", &Has<Type::Color, Type::Vector>>(binding);
  return binding;
}();

}  // namespace

// The copy belongs to this world, whoever had the source. CopyNotes leaves the copy's owner in
// place, so it comes after TakeOver.
M CopyMaterial(const M& material) {
  if (!material) throw Engine::MissingArgument("source");
  auto copy = std::make_shared<Material>(*material);
  ScriptWorld::Here().TakeOver(copy);
  CopyNotes(material, copy);
  return copy;
}

}  // namespace Vaziza::Lua
