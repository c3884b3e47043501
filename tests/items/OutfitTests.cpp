#include "core/Async.h"
#include "items/ModulesFixture.h"
#include "items/OutfitManager.h"

namespace Vaziza {

namespace user = fbs::networking::socket::user;

TEST_F(ModulesFixture, OutfitsAreKeptOnce) {
  Load<OutfitManager>();
  Begin();
  std::string results;
  const auto note = [&](Task<bool> work) -> Task<> { results += co_await std::move(work) ? "kept " : "no "; };
  const auto keep = [&] {
    return Async::Run([&] { return note(OutfitManager::Instance()->AddSavedOutfitAsync(Outfit())); });
  };

  const auto first = keep(), second = keep();  // two presses in a row
  Finish(first);
  Finish(second);
  EXPECT_EQ(results, "no kept ");

  using Response = flatbuffers::Offset<user::AddSavedOutfitResponse>;
  server.Answer([](Loopback::Call&, const user::AddSavedOutfitRequest&) -> Response {
    throw Loopback::Refusal{"There are too many"};
  });
  Finish(keep());
  EXPECT_EQ(results, "no kept no ");
  EXPECT_EQ(frames.TakeErrors(), std::vector<std::string>{"ServerErrorException: There are too many"});
}

}  // namespace Vaziza
