#pragma once
#include "core/OpenModule.h"
#include "social/CrewFlag.h"
#include "ui/images/UserImages.h"

namespace Vaziza {

class ImageAsset;

// Draws the flags of crews. Each that looks different is drawn once while somebody sees it.
class CrewImages final : public OpenModuleOf<CrewImages, ICrewImages> {
 public:
  static constexpr std::string_view Shapes[] = {"arch",    "blossom", "cloud",  "heart",  "hexagon",
                                                "pennant", "round",   "shield", "ticket", "tile"};
  Ref<UI::ImageProvider> MakeCrewFlag(const Ref<const Crew>& crew) override;
  Task<Ref<ImageAsset>> DrawAsync(CrewFlag flag);

 private:
  std::map<ObjectId, Weak<ImageAsset>> _drawn;
};

}  // namespace Vaziza
