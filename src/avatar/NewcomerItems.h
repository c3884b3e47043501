#pragma once
#include "avatar/Outfit.h"

namespace Vaziza {

class ClothingItem;
class EmoteItem;

// What newcomers can choose from before they have an account. It comes with the program, as all that is known of it;
// the rest is left out.
struct NewcomerItems {
  std::vector<std::string> ClothingIds, EmoteIds;

  std::vector<Ref<ClothingItem>> Clothing() const;
  std::vector<Ref<EmoteItem>> Emotes() const;
};

// Of the square on which they arrive.
class AvatarPlazaItems final : public NewcomerItems {
 public:
  static AvatarPlazaItems Parse(std::string_view json);  // throws if it is none
  std::vector<Outfit> Outfits;                           // of the people there
};

// Of the page on which somebody new is put together.
class AvatarCreatorItems final : public NewcomerItems {
 public:
  using Gender = fbs::user::Gender;

  static AvatarCreatorItems Parse(std::string_view json);  // throws if it is none
  Outfit GetDefaultOutfit(Gender gender) const;  // of whom nothing is known: of either
  Outfit GetRandomOutfit(Gender gender) const;   // a face, hair and clothes; of whom nothing is known: of any

 private:
  struct Parts {  // by gender
    std::array<std::vector<std::vector<ClothingEntity>>, 3> All;
    std::span<const std::vector<ClothingEntity>> Of(Gender gender) const;
  };
  Parts _face, _hair, _clothes;
};

}  // namespace Vaziza
