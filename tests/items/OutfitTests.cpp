/*
 * Saves outfits through OutfitManager against a server that counts the requests it accepts, and
 * later refuses them.
 */
#include "core/Async.h"
#include "items/ModulesFixture.h"
#include "items/OutfitManager.h"

namespace Vaziza {

namespace user = fbs::networking::socket::user;

TEST_F(ModulesFixture, OutfitsAreKeptOnce) {
  using Response = flatbuffers::Offset<user::AddSavedOutfitResponse>;
  int kept = 0;
  bool isFull = false;
  server.Answer([&](Loopback::Call& call, const user::AddSavedOutfitRequest&) -> Response {
    if (isFull) throw Loopback::Refusal{"There are too many"};
    ++kept;
    return user::CreateAddSavedOutfitResponse(call.out);
  });
  Load<OutfitManager>();
  Begin();
  const auto keep = [](Outfit outfit) {
    return Async::Run([=] { return OutfitManager::Instance()->AddSavedOutfitAsync(outfit); });
  };
  const std::string hat[] = {"hat"};

  // All three start before one is finished. The two empty outfits are equal and share one request,
  // the hat needs its own, so the server keeps 2.
  const auto first = keep(Outfit()), second = keep(Outfit()), other = keep(Outfit::FromIds(hat));  // quick presses
  for (auto& each : {first, second, other}) Finish(each);
  EXPECT_EQ(kept, 2);

  isFull = true;
  // The empty outfit was kept before, yet once that request is over the same outfit is sent again,
  // and so meets the refusal.
  Finish(keep(Outfit()));
  EXPECT_EQ(frames.TakeErrors(), std::vector<std::string>{"ServerErrorException: There are too many"});
}

}  // namespace Vaziza
