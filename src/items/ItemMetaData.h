#pragma once

namespace Vaziza {

class HashBuilder;
class WireBuilder;

// What one copy of an item has for itself. A text that may be absent counts as another one than the empty text, here
// and in hashes.
struct NFTMetadata {
  std::optional<std::string> Contract{};
  std::string TokenId{};
  friend bool operator==(const NFTMetadata&, const NFTMetadata&) = default;
};
struct NFIItemMetadata {  // one of a numbered edition
  std::string StackId{};
  int32_t Number = 0;
  std::optional<std::string> GiftedBy{};
  friend bool operator==(const NFIItemMetadata&, const NFIItemMetadata&) = default;
};
struct PetMetadata {  // of a nametag
  std::optional<std::string> PetName{};
  friend bool operator==(const PetMetadata&, const PetMetadata&) = default;
};
struct SetMetadata {  // of the set that it came with
  std::string SetId{};
  friend bool operator==(const SetMetadata&, const SetMetadata&) = default;
};

struct ItemMetaData {
  std::optional<NFTMetadata> NFTData{};
  bool IsNFITemplate = false;  // from which a numbered edition is made
  std::optional<NFIItemMetadata> NFIItemData{};
  std::optional<Vaziza::PetMetadata> PetMetadata{};
  std::optional<Vaziza::SetMetadata> SetMetadata{};

  static Ref<const ItemMetaData> Read(const fbs::item::ItemMetadata* table);  // none for none
  flatbuffers::Offset<fbs::item::ItemMetadata> Serialize(WireBuilder& builder) const;
  void AddTo(HashBuilder& hash) const;

  bool IsNFI() const { return NFIItemData && NFIItemData->GiftedBy.value_or("").empty(); }  // gifts don't count
  std::string StackId() const { return NFIItemData ? NFIItemData->StackId : std::string(); }
  std::string SetId() const { return SetMetadata ? SetMetadata->SetId : std::string(); }
  friend bool operator==(const ItemMetaData&, const ItemMetaData&) = default;
};

// Both may be none.
inline std::optional<std::string> PetNameOf(const ItemMetaData* metadata) {
  return metadata && metadata->PetMetadata ? metadata->PetMetadata->PetName : std::nullopt;
}
inline bool AreEqual(const Ref<const ItemMetaData>& a, const Ref<const ItemMetaData>& b) {
  return a == b || (a && b && *a == *b);
}

}  // namespace Vaziza
