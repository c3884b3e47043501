/*
 * Tries translation from two sides. In the first test a scripted answer on the fixture's server
 * feeds a TranslationManager, whose coroutine runs while the fixture's frames do. The second hangs
 * a plugin with a fixed language into the engine and reads back the setting that follows from it.
 */
#include "l10n/Settings.h"
#include "l10n/TranslationManager.h"

#include "engine/device/Plugins.h"
#include "l10n/LocalizationManager.h"
#include "net/SessionFixture.h"

namespace Vaziza {

using TranslationTest = SessionFixture;

TEST_F(TranslationTest, AsksTheServer) {
  using namespace fbs::networking::socket::feed;
  server.Answer([](Loopback::Call& call, const TranslateContentRequest& request) {
    // An answer without content makes Translate throw, with the message expected below.
    if (request.content()->str() == "?") return CreateTranslateContentResponse(call.out);
    // Sends " de: hello\r\n"; the expected "de: hello" shows that blanks and line breaks around it
    // are cut off.
    return CreateTranslateContentResponse(call.out, call.Text(" " + request.source_lang()->str() + ": hello\r\n"));
  });
  Begin();
  TranslationManager manager;
  std::string translated, error;
  auto running = Async::Run([&]() -> Task<> {
    translated = co_await manager.Translate("hallo", "de");
    try {
      co_await manager.Translate("?", "de");
    } catch (const Error& thrown) {
      error = thrown.Message();
    }
  });
  frames.RunUntil([&] { return running->IsCompleted(); });
  EXPECT_EQ(translated, "de: hello");
  EXPECT_EQ(error, "the server has no translation");
}

TEST_F(TranslationTest, RemembersInWhichLanguageTheUserTypes) {
  using Localization::LocalizationManager;
  struct German final : Engine::LocalePlugin {
    std::string GetLanguage() override { return "de"; }
  };
  Engine::Plugins plugins;
  plugins.locale = std::make_unique<German>();
  LocalizationManager::TrySetInputLanguage();
  EXPECT_EQ(Settings::InputLanguage.Get(), "de");
  // Asked for in capitals, while the picture's name is in small letters.
  EXPECT_TRUE(LocalizationManager::GetCountryFlag("DE").ends_with("/images/other/flags/profileflag-de.png"));
}

}  // namespace Vaziza
