#pragma once
#include "loopback/town/Belongings.h"

namespace Vaziza::Loopback {

// The looks that people keep, their pets, and what one dresses for today: art/town/closet.json.
class Closet {
 public:
  Closet(Server& server, const Rooms& rooms, Belongings& belongings);
  static Goods Born(Goods pet, const Belongings& belongings);  // out of an egg: nobody else is like them
  std::function<void(const Call&)> OnDressed = nullptr;  // they, or their pet

 private:
  using Json = nlohmann::json;
  static constexpr size_t MostLooks = 36;
  std::vector<Json>& LooksOf(const Account& account);
  void AnswerLooks();
  void AnswerPets();
  void AnswerOutfitOfTheDay();
  static Json& PetOf(Account& account, const std::string& stackId, Goods*& goods);  // an fbs.character.CharacterInfo

  Server& _server;
  Belongings& _belongings;
  JsonTables _tables;
  Json _closet;
  std::map<std::string, std::vector<Json>> _looks{};  // by account: each an fbs.user.SavedOutfit
};

}  // namespace Vaziza::Loopback
