#pragma once

namespace Vaziza {

class WireBuilder;

// Comes with a post or a place that is an advertisement, and goes back with what the user did with it.
struct AdMetadata {
  struct ContentDetails {
    std::string DeepLink{}, CallToAction, AuthorName, AuthorThumbnail;
  };

  std::string CampaignId{}, SelectionId{};
  fbs::ad::AdPlacementSource PlacementSource{};
  std::optional<ContentDetails> Details{};

  static Ref<const AdMetadata> Read(const fbs::ad::AdMetadata* table);  // none for none
  flatbuffers::Offset<fbs::ad::AdMetadata> Serialize(WireBuilder& builder) const;
};

}  // namespace Vaziza
