/*
 * Carries the metadata of single copies between the wire and memory and feeds it into hashes.
 * Read() and Serialize() are each other's reverse for the parts kept here, and presence itself is
 * information: a part that is absent stays absent on the way back. A new field has to be added to
 * both, and to AddTo() if hashes are to notice it.
 */
#include "items/ItemMetaData.h"

#include "core/HashBuilder.h"
#include "net/WireBuilder.h"
#include "net/WireRead.h"

namespace Vaziza {

Ref<const ItemMetaData> ItemMetaData::Read(const fbs::item::ItemMetadata* table) {
  if (!table) return nullptr;
  auto data = std::make_shared<ItemMetaData>();
  if (auto* nft = table->nft_metadata()) {
    data->NFTData = NFTMetadata{OptionalText(nft->contract()), flatbuffers::GetString(nft->token_id())};
  }
  // The table has nothing that is read; that it is there is the whole message.
  data->IsNFITemplate = table->nfi_template_metadata() != nullptr;
  if (auto* item = table->nfi_metadata()) {
    data->NFIItemData = NFIItemMetadata{flatbuffers::GetString(item->stack_id()),
                                        static_cast<int32_t>(item->item_number()), OptionalText(item->gifted_by())};
  }
  if (auto* pet = table->pet_metadata()) data->PetMetadata = Vaziza::PetMetadata{OptionalText(pet->name())};
  if (auto* set = table->set_metadata()) {
    data->SetMetadata = Vaziza::SetMetadata{flatbuffers::GetString(set->set_id())};
  }
  return data;
}

// FlatBuffers can't nest tables or strings while another table is being built, so texts come
// first, then the parts, and the outer table last.
flatbuffers::Offset<fbs::item::ItemMetadata> ItemMetaData::Serialize(WireBuilder& builder) const {
  using namespace fbs::item;
  flatbuffers::Offset<fbs::item::NFTMetadata> nft;
  if (NFTData) {
    const auto tokenId = builder.Text(NFTData->TokenId);
    nft = CreateNFTMetadata(builder, tokenId, builder.Text(NFTData->Contract));
  }
  flatbuffers::Offset<fbs::item::NFIItemMetadata> item;
  if (NFIItemData) {
    const auto stackId = builder.Text(NFIItemData->StackId);
    const auto giftedBy = builder.Text(NFIItemData->GiftedBy);
    item = CreateNFIItemMetadata(builder, stackId, static_cast<uint32_t>(NFIItemData->Number), giftedBy);
  }
  flatbuffers::Offset<NFITemplateMetadata> itemTemplate;
  if (IsNFITemplate) itemTemplate = CreateNFITemplateMetadata(builder);
  flatbuffers::Offset<fbs::item::PetMetadata> pet;
  if (PetMetadata) pet = CreatePetMetadata(builder, builder.Text(PetMetadata->PetName));
  flatbuffers::Offset<fbs::item::SetMetadata> set;
  if (SetMetadata) set = CreateSetMetadata(builder, builder.Text(SetMetadata->SetId));
  // An offset of 0 leaves its field out, which covers both the parts that were skipped above and
  // the two fields that are not kept here.
  return CreateItemMetadata(builder, item, itemTemplate, nft, 0, 0, pet, set);
}

// Parts that are absent add nothing. The order matters to the hash, so equal metadata must always
// be added in this one.
void ItemMetaData::AddTo(HashBuilder& hash) const {
  if (NFTData) hash.AddString(NFTData->Contract).AddString(NFTData->TokenId);
  if (IsNFITemplate) hash.AddBool(true);
  if (NFIItemData) {
    hash.AddString(NFIItemData->StackId).AddInt(NFIItemData->Number).AddString(NFIItemData->GiftedBy);
  }
  if (PetMetadata) hash.AddString(PetMetadata->PetName);
  if (SetMetadata) hash.AddString(SetMetadata->SetId);
}

}  // namespace Vaziza
