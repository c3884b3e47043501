/*
 * Reads an advertisement's metadata from its wire table into a shared constant value, and writes
 * it back for reports to the server.
 */
#include "shop/AdMetadata.h"

#include "net/WireBuilder.h"

namespace Vaziza {

Ref<const AdMetadata> AdMetadata::Read(const fbs::ad::AdMetadata* table) {
  using flatbuffers::GetString;
  if (!table) return nullptr;
  // Stays empty without a content table, which differs from details whose texts are empty.
  std::optional<ContentDetails> details;
  if (auto* content = table->content_details()) {
    details = {GetString(content->deep_link()), GetString(content->call_to_action()),
               GetString(content->author_name()), GetString(content->author_thumbnail())};
  }
  return std::make_shared<AdMetadata>(AdMetadata{GetString(table->campaign_id()), GetString(table->selection_id()),
                                                 table->placement_source(), std::move(details)});
}

flatbuffers::Offset<fbs::ad::AdMetadata> AdMetadata::Serialize(WireBuilder& builder) const {
  // FlatBuffers can't write a string while a table is open, so both come first. Details aren't
  // sent back.
  const auto campaign = builder.Text(CampaignId), selection = builder.Text(SelectionId);
  return fbs::ad::CreateAdMetadata(builder, campaign, PlacementSource, selection);
}

}  // namespace Vaziza
