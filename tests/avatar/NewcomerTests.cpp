/*
 * Checks the lists from which a newcomer's avatar is put together, both those that ship as JSON
 * and a small one written here with unknown ids. Parse turns the text into items, outfits are made
 * from these, and their pieces are looked up again through the descriptors.
 */
#include "avatar/AvatarFixture.h"
#include "avatar/ClothingDescriptor.h"
#include "avatar/EmoteItem.h"
#include "avatar/NewcomerItems.h"
#include "content/IFileManager.h"
#include "items/ClothingItem.h"
#include "items/IDescriptors.h"

namespace Vaziza {

namespace {

class Newcomers : public AvatarFixture {
 protected:
  using Gender = AvatarCreatorItems::Gender;
  static std::string Read(std::string_view name) {
    return Module::Get<IFileManager>().ReadAllText(fmt::format("builtin:///cdn/{}.json", name));
  }
};

TEST_F(Newcomers, ChooseFromWhatComesWithTheProgram) {
  const auto creator = AvatarCreatorItems::Parse(Read("creator-items"));
  EXPECT_GT(creator.Clothing().size(), 50u);
  EXPECT_GT(creator.Emotes().size(), 5u);
  EXPECT_TRUE(Module::Get<IDescriptors>().IsForCreator("body-flesh"));
  for (auto gender : {Gender::Unknown, Gender::Male, Gender::Female}) {
    for (auto& outfit : {creator.GetDefaultOutfit(gender), creator.GetRandomOutfit(gender)}) {
      // A set, because it matters that a body, eyes and a mouth are there, not how many pieces
      // there are. The random outfit differs between runs and has to meet this whatever it picks.
      std::set<ClothingType> worn;
      for (auto& piece : outfit.Clothing()) worn.insert(GetDescriptor<ClothingDescriptor>(piece.DescriptorId)->ClothingType);
      for (auto type : {ClothingType::Body, ClothingType::Eye, ClothingType::Mouth}) EXPECT_TRUE(worn.contains(type));
    }
  }
  const auto plaza = AvatarPlazaItems::Parse(Read("plaza-items"));
  EXPECT_EQ(plaza.Outfits.size(), 20u);
  EXPECT_EQ(plaza.EmoteIds, creator.EmoteIds);
}

TEST_F(Newcomers, LeaveOutWhatNobodyKnows) {
  const auto creator = AvatarCreatorItems::Parse(R"({
    "face": {"female": [[{"item_id": "eyes-nowhere"}, {"item_id": "body-flesh"}]]},
    "creator_inventory": ["hair-afro", "hair-nowhere", "body-flesh"],
    "default_inventory": ["body-flesh"], "default_emotes": ["laugh", "laugh", "yawn-nowhere"]})");
  // The unknown id drops out and the others keep their order; below, the doubled laugh is kept
  // once.
  EXPECT_EQ(creator.ClothingIds, (std::vector<std::string>{"hair-afro", "body-flesh"}));
  EXPECT_EQ(creator.EmoteIds, std::vector<std::string>{"laugh"});
  const auto outfit = creator.GetRandomOutfit(Gender::Female);  // without hair and clothes, it is the usual one
  ASSERT_EQ(outfit.Clothing().size(), 1u);
  EXPECT_EQ(outfit.Clothing()[0].DescriptorId, "body-flesh");
  // The default inventory gives no colour for this piece, which shows as -1.
  EXPECT_EQ(outfit.Clothing()[0].ColorId, -1);
  // Text that breaks off is an error, unlike unknown ids, which are passed over.
  EXPECT_THROW(AvatarCreatorItems::Parse("{"), Error);
}

}  // namespace

}  // namespace Vaziza
