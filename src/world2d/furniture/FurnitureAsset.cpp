/*
 * Loads a kind of furniture and works out how it looks in each state from each side. Load fetches
 * the archive, reads its picture list on a worker thread and passes it to the FurnitureAsset
 * constructor, where StateTable merges it with the descriptor. StateTable does its work while
 * being constructed, in a fixed order: bounds first, as pictures are placed by them, then parts
 * and anchors, then the missing sides. The lookups afterwards only read States. LoadTexture opens
 * the same archive again for the pixels.
 */
#include "world2d/furniture/FurnitureAsset.h"

#include "content/IAssetManager.h"
#include "content/IDownloadManager.h"
#include "content/IFileManager.h"
#include "content/NativeZipArchive.h"
#include "core/Async.h"
#include "core/CompressedTexture.h"
#include "core/TexturePackerParser.h"
#include "engine/EngineLog.h"
#include "items/IDescriptors.h"
#include "net/RemoteEnvironment.h"

namespace Vaziza::VirtualWorld {

namespace {

constexpr int DirectionCount = int(RenderDirections.size());

std::string PathOf(std::string_view id) { return fmt::format("cache:///cdn/furni/{}.zip", id); }

NativeZipArchive OpenArchive(std::string_view id) {
  return NativeZipArchive(Module::Get<IFileManager>().GetFullPath(PathOf(id)));
}

std::string ReadPictureList(const std::string& id) {
  auto list = OpenArchive(id).ReadAllText("*.plist");
  if (!list) {
    const auto text =
        fmt::format("Missing pvr.ccz or plist file in zip archive. Check {} on AP/S3 for correct files in zip", id);
    Engine::LogWarning(text);
    throw AssetLoadException(AssetType::Furniture, id, std::make_exception_ptr(Error(text)));
  }
  return std::move(*list);
}

Vector3 Mirror(Vector3 v) { return {v.z, v.y, v.x}; }

// Turns what a descriptor says, and the pictures that are there, into all states from all sides.
class StateTable {
 public:
  StateTable(const FurnitureDescriptor& descriptor, std::string_view pictureList)
      : _descriptor(descriptor) {
    if (!pictureList.empty()) _sprites = TexturePackerParser::Parse(pictureList);
    for (auto& sprite : _sprites) sprite.Name = ToLowerAscii(sprite.Name);
    for (auto& state : descriptor.RenderStates) {
      // Entries come in groups of DirectionCount, so with 9 of them in, this one belongs to group
      // 9 / 4 = 2. Without a default state, group 0 stands in.
      if (state.State && state.State->Name == FurnitureState::Default) _default = int(_entries.size()) / DirectionCount;
      // A copy, since bounds and parts are changed below and the descriptor is shared and const. A
      // missing side keeps its place as null, so that indices match RenderStates.
      _entries.push_back(state.State ? std::make_shared<FurnitureState>(*state.State) : nullptr);
    }
    for (int i = 0; i < int(_entries.size()); ++i) {
      if (_entries[i] && _entries[i]->Bounds == Vector3()) FindBounds(i);
    }
    for (int i = 0; i < int(_entries.size()); ++i) {
      if (!_entries[i]) continue;
      AddParts(*_entries[i], descriptor.RenderStates[i].Images);
      for (auto anchor : descriptor.RenderStates[i].Anchors) {
        anchor.State = _entries[i];
        anchors.push_back(std::move(anchor));
      }
    }
    // A copy takes over the parts and anchors of its source, so these have to be complete. After
    // this loop no entry is null.
    for (int i = 0; i < int(_entries.size()); ++i) {
      if (!_entries[i]) CopyFromOtherSide(i);
    }
    states.assign(_entries.begin(), _entries.end());
  }

  std::vector<Ref<const FurnitureState>> states;
  std::vector<FurnitureAnchor> anchors;

 private:
  // The side that stands in for one that is missing; -1: none does.
  int Next(int index) const {
    // Steps lead from BackRight to BackLeft, on to FrontRight, then to FrontRight of the default
    // state, where they end. With the default in group 0, index 5 gives 6, 4, 0 and -1.
    const int state = index - index % DirectionCount, front = state, fallback = _default * DirectionCount;
    switch (RenderDirections[index % DirectionCount]) {
      case IsoDirection::FrontLeft:
      case IsoDirection::BackLeft: return front;
      case IsoDirection::BackRight: return state + 2;
      case IsoDirection::FrontRight: break;
    }
    return state == fallback ? -1 : fallback;
  }

  // Takes the first bounds along the chain of Next that are not zero; if there are none, they stay
  // zero.
  void FindBounds(int index) {
    auto& bounds = _entries[index]->Bounds;
    for (int other = Next(index); other >= 0 && bounds == Vector3(); other = Next(other)) {
      if (!_entries[other]) continue;
      bounds = _entries[other]->Bounds;
      if (IsMirrored(_entries[index]->Direction)) bounds = Mirror(bounds);
    }
  }

  void AddParts(FurnitureState& state, std::span<const std::string> images) const {
    std::set<std::string> names;
    for (auto& image : images) names.insert(ToLowerAscii(image));
    const bool isMirrored = IsMirrored(state.Direction);
    // Without pictures FindCorner is never called, so the flattening it does has to happen here.
    if (_sprites.empty()) Flatten(state);
    std::optional<float> corner;  // where the near corner lies in the untrimmed picture, as a part of its width
    for (auto& sprite : _sprites) {
      // MakePart divides by the trimmed size and the scale, so neither may be zero; the negated
      // comparison also turns away NaN.
      if (!names.contains(sprite.Name) || sprite.SourceColorRect.IsEmpty() || !(sprite.SourceScale > 0)) continue;
      if (!corner) corner = FindCorner(state, isMirrored);
      state.Parts.push_back(std::make_shared<FurniturePart>(MakePart(sprite, *corner)));
    }
  }

  void Flatten(FurnitureState& state) const {
    if (_descriptor.IsFlat()) (IsMirrored(state.Direction) ? state.Bounds.x : state.Bounds.z) = 0;
  }

  // For bounds of (2, 1, 1) the corner is at 1 / 3 of the width, mirrored at 2 / 3. A flat piece
  // has lost the extent that counts here, so it gets 0.
  float FindCorner(FurnitureState& state, bool isMirrored) const {
    Flatten(state);
    const Vector3& bounds = state.Bounds;
    const float width = std::abs(bounds.x) + std::abs(bounds.z);
    if (width > 0) return std::abs(isMirrored ? bounds.x : bounds.z) / width;
    Engine::LogWarning("Item has invalid bounds: " + _descriptor.Id);
    return 1;
  }

  // The place of a part is in its file name, after the last '=': 'chair=0.5_1_t.png' gives
  // Position (0.5, 0, -1), IsTop and the Name '0.5_1_t'. Without '=', or with fewer than two
  // tokens, Position stays at its default.
  FurniturePart MakePart(const TexturePackerSprite& sprite, float corner) const {
    std::string_view name = sprite.Name;
    name = name.substr(0, name.rfind('.'));
    const auto mark = name.rfind('=');
    FurniturePart part{.AtlasRect = sprite.Frame, .Scale = sprite.SourceScale};
    if (mark != name.npos) {
      name.remove_prefix(mark + 1);
      auto tokens = Split(name, name.contains('_') ? '_' : ' ');
      if (tokens.size() >= 2) {
        const auto x = Parse<float>(tokens[0]), z = Parse<float>(tokens[1]);
        if (!x || !z)
          throw Error(fmt::format("{}: no place in the name of the picture '{}'", _descriptor.Id, sprite.Name));
        part.Position = {*x, 0, -*z};
        part.IsTop = tokens.size() > 2 && tokens[2] == "t";
      }
    }
    part.Name = name;
    const Rect& trimmed = sprite.SourceColorRect;
    constexpr float across = 96, along = 45.5f;  // from one corner of a tile to the next, in pixels
    const auto [x, y, z] = part.Position;
    // Counted in widths and heights of the trimmed picture, so it may lie outside 0 to 1. Corner
    // 0.5, source 200 by 100, trimmed rect at (20, 10) of 100 by 50, scale 1 and Position zero
    // give x = (100 - 20) / 100 = 0.8 and y = (100 - 10) / 50 = 1.8.
    part.AtlasPivot = {
        (corner * sprite.SourceSize.x - trimmed.x / part.Scale - across * (z - x)) / trimmed.width,
        (sprite.SourceSize.y - trimmed.y / part.Scale - along * (x + z)) / trimmed.height};
    if (_descriptor.IsFlat() && _descriptor.FurnitureType != FurnitureType::Wall) part.AtlasPivot.x = 0;
    return part;
  }

  void CopyFromOtherSide(int index) {
    int source = Next(index);
    while (source >= 0 && !_entries[source]) source = Next(source);
    if (source < 0) throw Error(fmt::format("{}: a state cannot be seen from any side", _descriptor.Id));
    const auto& original = _entries[source];
    auto state = std::make_shared<FurnitureState>(*original);
    state->Direction = RenderDirections[index % DirectionCount];
    const bool isMirrored = IsMirrored(state->Direction);
    if (isMirrored) state->Bounds = Mirror(state->Bounds);
    // The copied vector still points at the parts of the source; new ones keep a change to one
    // side from reaching the other.
    for (auto& part : state->Parts) part = std::make_shared<FurniturePart>(*part);
    // The count is fixed beforehand, as the loop appends to the list it walks. That can also move
    // the elements, so the anchor is copied.
    for (size_t i = 0, count = anchors.size(); i < count; ++i) {
      if (anchors[i].State != original) continue;
      auto anchor = anchors[i];
      anchor.State = state;
      if (isMirrored) {
        anchor.Position = Mirror(anchor.Position);
        anchor.AvatarDirection = Mirrored(anchor.AvatarDirection);
      }
      anchors.push_back(std::move(anchor));
    }
    _entries[index] = std::move(state);
  }

  const FurnitureDescriptor& _descriptor;
  std::vector<TexturePackerSprite> _sprites;
  std::vector<Ref<FurnitureState>> _entries;
  int _default = 0;
};

Task<std::string> LoadPictureList(Ref<const FurnitureDescriptor> descriptor) {
  const auto address = fmt::format("{}furni/{}.zip", RemoteEnvironment::Current->LegacyCdnUrl(), descriptor->Id);
  const auto path = PathOf(descriptor->Id);
  std::string list;
  // Two tries at reading: the first Error deletes the archive and downloads it afresh, the second
  // goes to the caller. An Error from the download itself is not caught here.
  for (bool isFirst = true; list.empty(); isFirst = false) {
    co_await Module::Get<IDownloadManager>().DownloadAsync(address, path);
    co_await Async::SwitchToWorkerThread();
    try {
      list = ReadPictureList(descriptor->Id);
    } catch (const Error&) {
      Module::Get<IFileManager>().Delete(path);  // or nobody would ever get a better one
      if (!isFirst) throw;
    }
  }
  co_return list;
}

Task<std::unique_ptr<Asset>> Load(Ref<const FurnitureDescriptor> descriptor) {
  const std::string list = FurnitureAsset::NeedsPictures ? co_await LoadPictureList(descriptor) : "";
  auto asset = std::make_unique<FurnitureAsset>(descriptor, list);
  co_await Async::SwitchToMainThread();
  if (!descriptor->ChildDescriptorId.empty() && Module::TryGet<IDescriptors>()) {
    auto child = co_await LoadDescriptor<FurnitureDescriptor>(descriptor->ChildDescriptorId);
    // Only a child without a child of its own is loaded, so two kinds that name each other cannot
    // load in circles. The child is complete before the asset is handed out.
    if (child->ChildDescriptorId.empty()) asset->ChildAsset = co_await FurnitureAsset::LoadAsync(std::move(child));
  }
  co_return asset;
}

}  // namespace

Task<Ref<FurnitureAsset>> FurnitureAsset::LoadAsync(Ref<const FurnitureDescriptor> descriptor) {
  // The lambda holds the descriptor by value, which keeps it alive until Load runs. TryGet asks
  // with the same Id.
  return Module::Get<IAssetManager>().LoadAssetAsync<FurnitureAsset>(descriptor->Id,
                                                                     [=] { return Load(descriptor); });
}

Ref<FurnitureAsset> FurnitureAsset::TryGet(const FurnitureDescriptor& descriptor) {
  return Module::Get<IAssetManager>().TryGetAsset<FurnitureAsset>(descriptor.Id);
}

FurnitureAsset::FurnitureAsset(Ref<const FurnitureDescriptor> descriptor, std::string_view pictureList)
    : Descriptor(std::move(descriptor)) {
  StateTable table(*Descriptor, pictureList);
  States = std::move(table.states);
  Anchors = std::move(table.anchors);
  if (States.empty() && !NeedsPictures) {  // it can be placed and turned all the same
    for (auto side : RenderDirections) {
      States.push_back(std::make_shared<FurnitureState>(FurnitureState{
          .Name = std::string(FurnitureState::Default), .Direction = side, .Bounds = {1, 1, 1}}));
    }
  }
  if (States.empty()) Engine::LogWarning(fmt::format("No states for furniture '{}'", Descriptor->Id));
  EstimatedSizeInBytes = int64_t(pictureList.size());
}

// Each further try changes one thing and cannot lead back. If no state has the default name and
// 'open' comes first, asking for the default from BackLeft tries 'open' from BackLeft, then 'open'
// from FrontRight.
Ref<const FurnitureState> FurnitureAsset::GetState(std::string_view name, IsoDirection direction) const {
  const auto found = std::ranges::find_if(States, [&](auto& state) {
    return state->Direction == direction && EqualsIgnoreCaseAscii(state->Name, name);
  });
  if (found != States.end()) return *found;
  // Servers need not call one of them the default.
  const auto isDefault = [](auto& state) { return EqualsIgnoreCaseAscii(state->Name, FurnitureState::Default); };
  const bool hasDefault = States.empty() || std::ranges::any_of(States, isDefault);
  if (!hasDefault && EqualsIgnoreCaseAscii(name, FurnitureState::Default)) {
    return GetState(States.front()->Name, direction);
  }
  if (direction == IsoDirection::BackRight) return GetState(name, IsoDirection::FrontLeft);
  return direction == IsoDirection::BackLeft ? GetState(name, IsoDirection::FrontRight) : nullptr;
}

template <class F>
Ref<const FurnitureState> FurnitureAsset::FindAfter(const Ref<const FurnitureState>& state, F matches) const {
  const size_t place = size_t(std::ranges::find(States, state) - States.begin());  // the end: from the first one on
  // At most one round, ending on state itself. Of 8 states, place 6 leads to 7, then 0; a state
  // not in the list has place 8 and starts at 0. An empty list skips the loop and so the division
  // by zero.
  for (size_t i = 1; i <= States.size(); ++i) {
    const auto& next = States[(place + (place < States.size() ? i : i - 1)) % States.size()];
    if (matches(*next)) return next;
  }
  return state;
}

Ref<const FurnitureState> FurnitureAsset::GetNextState(const Ref<const FurnitureState>& state) const {
  return FindAfter(state, [&](auto& next) { return next.Direction == state->Direction; });
}
// Compares names exactly, unlike GetState, and turns in the order of RenderDirections.
Ref<const FurnitureState> FurnitureAsset::GetNextDirection(const Ref<const FurnitureState>& state) const {
  return FindAfter(state, [&](auto& next) { return next.Name == state->Name; });
}

PVRTexture FurnitureAsset::LoadTexture() const {
  try {
    const auto file = OpenArchive(Descriptor->Id).ReadAllBytes("*.ccz");
    if (!file) throw AssetLoadException(AssetType::Furniture, Descriptor->Id);
    return PVRImporter::Load(*file);
  } catch (const Error&) {
    Module::Get<IFileManager>().Delete(PathOf(Descriptor->Id));  // the next visit gets a better one
    throw;
  }
}

}  // namespace Vaziza::VirtualWorld
