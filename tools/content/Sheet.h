#pragma once
#include "base/RectInt.h"

namespace Vaziza::Content {

// All pictures of a piece of furniture, in one texture, as the client downloads them. Pictures are cut upright into
// strips, which keep lying side by side: so nothing shows where two of them meet.
class Sheet {
 public:
  struct Cut {
    std::string name;  // of the strip; its end says on which tile of the footprint it stands
    int from = NoEdge, to = -NoEdge;  // in pixels from the origin
  };
  static constexpr int NoEdge = -1'000'000;

  // Draws shapes and cuts them. The origin of the art is the near corner of its footprint: so many tiles to the upper
  // right and to the upper left. Gives the names of the strips on which there is something. What hangs from its left
  // edge begins there, whether something is drawn or not.
  std::vector<std::string> Add(const std::string& shapes, std::span<const Cut> cuts, Vector2Int footprint,
                               bool hangsFromLeft = false);
  std::string ToArchive(const std::string& id) const;
  std::vector<fbs::item::ColorTag> Colors() const;  // as people call those that make up much of the first drawing

 private:
  struct Strip {
    std::string name;
    RectInt rect;      // in its picture
    Vector2Int place;  // in the untrimmed drawing
  };
  struct Drawing {
    Vector2Int size;
    std::vector<uint8_t> rgba{};  // the top row first
    std::vector<Strip> strips{};
    Vector2Int source{};  // size of the untrimmed drawing: it ends at the near corner of the floor
  };
  Vector2Int Arrange(std::vector<Vector2Int>& places) const;
  std::vector<Drawing> _drawings;
};

RectInt PageOf(const std::string& svg);
std::string DrawWebP(const std::string& svg);      // a document in its own size
std::string DrawLargeWebP(const std::string& svg);  // as an item's own page shows it
std::string DrawSoftWebP(const std::string& svg);  // an eighth of that, as it looks when the eye rests on something nearer

}  // namespace Vaziza::Content
