#pragma once
#include "base/EnumNames.h"
#include "core/ObjectId.h"

namespace Vaziza {

enum class AssetType : uint8_t {  // part of every asset's id
  Unknown = 0,
  World = 1,
  Scene = 2,
  Script = 3,
  Image = 4,
  Template = 5,
  Clothing = 9,
  Skeleton = 11,
  Emote = 18,
  CharacterBackground = 20,
  DataAsset = 21,
  CharacterAnimation = 22,
  MultiStyleClothing = 23,
  RoomEntity = 251,
  Character = 252,
  Furniture = 253,
  WorldManifest = 254,
};
ENUM_NAMES(AssetType, Unknown, World, Scene, Script, Image, Template, Clothing, Skeleton, Emote, CharacterBackground,
           DataAsset, CharacterAnimation, MultiStyleClothing, RoomEntity, Character, Furniture, WorldManifest)

struct AssetAttribute {
  AssetType Type = AssetType::Unknown;
  std::string_view Extension = {};  // of its files in bundles
};

// Loaded content that many share: pictures, skeletons, clothing, furniture. References are shared pointers from the
// asset manager; with the last one an asset goes to the manager's cache, or dies, on the main thread. A class of assets
// says what it is and, if addresses are all that it needs, how it is loaded:
//
//   class EmoteAsset : public Asset {
//    public:
//     static constexpr AssetAttribute Attribute{AssetType::Emote, ".asset"};
//     static Task<std::unique_ptr<Asset>> LoadAsync(std::string id);
//     EmoteAsset(std::span<const uint8_t> file, const NativeZipArchive& bundle);  // if it comes in bundles
//   };
class Asset {
 public:
  static constexpr int32_t SerializationFormat = 5, MinSerializationFormat = 4;  // of what the client reads

  virtual ~Asset() = default;
  Asset(const Asset&) = delete;

  ObjectId Id() const { return _id; }  // empty unless it can be found under an address
  int64_t EstimatedSizeInBytes = 0;    // what it costs to keep; 0: it is not kept
  int32_t Version = 0;
  bool IsComplete = true;              // something could not be had: whoever asks next begins anew

  virtual void OnAfterLoad() {}  // on the main thread, before anybody gets it

 protected:
  Asset() = default;

 private:
  friend class AssetCache;
  ObjectId _id;
};

class AssetNotFoundException : public Error {
 public:
  AssetNotFoundException(AssetType type, std::string_view id)
      : Error(fmt::format("Asset not found: type='{}' id='{}'", NameOf(type), id)) {}
};

class AssetLoadException : public Error {
 public:
  AssetLoadException(AssetType type, std::string_view name, std::exception_ptr inner = nullptr)
      : Error(fmt::format("failed to load asset '{}' of type '{}'", name, NameOf(type))), Inner(std::move(inner)) {}

  const std::exception_ptr Inner;  // why, if that is known
};

}  // namespace Vaziza
