/*
 * Tries how the server puts its own words into the language of whoever asks. Languages is tried by
 * itself on single texts and on a whole buffer, and within a server, where the account's language
 * decides. Translate gives back what it doesn't know as it was, while Interpret, meant for what
 * people write, gives nothing then. Answers that were rewritten are verified as FlatBuffers before
 * they are read.
 */
#include "loopback/server/Languages.h"

#include <gtest/gtest.h>

#include "loopback/server/Server.h"

namespace Vaziza::Loopback {

namespace user = fbs::networking::socket::user;
namespace socket = fbs::networking::socket;

static std::filesystem::path Folder() {
  // Found from the running program, so it doesn't matter in which folder the tests are started.
  return std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content/server/languages";
}

TEST(Languages, TheHouseSpeaksThatOfWhoeverAsks) {
  Languages languages(Folder());
  // Russian and Polish choose the word by the number: 3 takes the form for a few, 21 that for one,
  // as it ends in 1 but not in 11, and 25 that for many. Below these, texts have to come back
  // unchanged: one that is unknown, and one asked for in English, in no language, or in something
  // that is none, such as a path.
  const std::tuple<const char*, const char*, const char*> said[] = {
      {"de", "Message requests", "Nachrichtenanfragen"},
      {"de", "2,400 gold", "2.400 Gold"},
      {"ru", "3 bubbles", "3 пузыря"},
      {"ru", "21 bubbles", "21 пузырь"},
      {"pl", "25 bubbles", "25 bąbelków"},
      {"de", "Of which nobody has heard", "Of which nobody has heard"},
      {"en", "Message requests", "Message requests"},
      {"", "Message requests", "Message requests"},
      {"../languages/de", "Message requests", "Message requests"},
      {"fields", "Message requests", "Message requests"},
  };
  for (auto& [language, english, expected] : said) EXPECT_EQ(languages.Translate(english, language), expected) << language;
}

TEST(Languages, WhatPeopleWriteStaysAsItIs) {
  Server server;
  server.KnowLanguages(Folder());
  auto& ada = server.AddAccount("ada", "ada");
  ada.language = "de";
  server.Answer([](Call& call, const user::GetNotificationSettingsRequest&) {
    std::vector<flatbuffers::Offset<fbs::user::NotificationSettingGroup>> groups;
    // The same word three times; only the quoted one stays English. It stands between the others,
    // so neither the word nor its neighbours decide, but how it was written.
    for (auto name : {call.Text("Friends"), call.Quote("Friends"), call.Text("Friends")}) {
      groups.push_back(fbs::user::CreateNotificationSettingGroup(call.out, name));
    }
    return user::CreateGetNotificationSettingsResponse(call.out, true, true, call.out.CreateVector(groups));
  });
  const auto answer = server.Do(ada, [](Call& call) { return user::CreateGetNotificationSettingsRequest(call.out); });
  flatbuffers::Verifier verifier(reinterpret_cast<const uint8_t*>(answer.data()), answer.size());
  ASSERT_TRUE(verifier.VerifyBuffer<user::ServerContent>());
  std::vector<std::string> names;
  for (const auto* group : *flatbuffers::GetRoot<user::ServerContent>(answer.data())->content_as_GetNotificationSettingsResponse()->settings()) {
    names.push_back(group->name()->str());
  }
  EXPECT_EQ(names, (std::vector<std::string>{"Freunde", "Friends", "Freunde"}));
}

TEST(Languages, PeopleAreTranslatedAsFarAsTheFilesKnowThem) {
  Languages languages(Folder());
  // A text is translated line by line, but whole or not at all: one unknown line in the third
  // case, and nothing comes back.
  const std::tuple<const char*, const char*, const char*> said[] = {
      {"de", "Paper remembers.", "Papier vergisst nicht."},
      {"de", "That's the cat.\nMine.", "Das ist die Katze.\nMeine."},
      {"de", "That's the cat.\nOf which nobody has heard.", nullptr},
      {"de", "Kenji.", nullptr},  // it would stay as it is
      {"en", "That's the cat.", nullptr},
      {"", "That's the cat.", nullptr},
  };
  for (auto& [language, text, expected] : said) {
    // A string can't be made from a null pointer, so "nothing" is written as an empty optional.
    EXPECT_EQ(languages.Interpret(text, language), expected ? std::optional<std::string>(expected) : std::nullopt) << text;
  }
}

// Clients offer to translate what tells its language.
TEST(Languages, TextsTellTheirsToThoseForWhomTheyCanBeTranslated) {
  Server server;
  server.KnowLanguages(Folder());
  auto& ada = server.AddAccount("ada", "ada");
  server.Answer([](Call& call, const user::GetMiniProfileRequest& request) {
    // The user id carries the bio, so that each case can bring its own, and the handler claims
    // English every time. Whether that claim reaches the reader is up to the server.
    const auto bio = call.Text(request.user_id()->string_view()), language = call.Text("en");
    return user::CreateGetMiniProfileResponse(call.out, bio, 0, 0, false, 0, language);
  });
  // The language stays where the reader could have the text translated. It is emptied where the
  // files don't know the text, or the reader's language is already its own.
  const std::tuple<const char*, const char*, const char*> bios[] = {
      {"de", "Bees, boat, word. All kept.", "en"}, {"de", "I wrote this myself.", ""}, {"en", "Bees, boat, word. All kept.", ""}};
  for (auto& [reader, bio, expected] : bios) {
    ada.language = reader;
    const auto answer = server.Do(ada, [&](Call& call) { return user::CreateGetMiniProfileRequest(call.out, call.Text(bio)); });
    flatbuffers::Verifier verifier(reinterpret_cast<const uint8_t*>(answer.data()), answer.size());
    ASSERT_TRUE(verifier.VerifyBuffer<user::ServerContent>());
    const auto* profile = flatbuffers::GetRoot<user::ServerContent>(answer.data())->content_as_GetMiniProfileResponse();
    // The bio itself arrives as it was written; the reader has to ask for a translation.
    EXPECT_EQ(profile->bio()->str(), bio);
    EXPECT_EQ(profile->bio_language()->str(), expected) << reader << ": " << bio;
  }
}

TEST(Languages, FindTextsInBuffersWithinOthers) {
  flatbuffers::FlatBufferBuilder event, session;
  // FlatBuffers takes no new string while a table is being built, so the title comes before the
  // builder.
  const auto title = event.CreateString("Space Disco");
  fbs::events::EventBuilder running(event);
  running.add_title(title);
  event.Finish(fbs::events::CreateEventSessionMetadata(event, running.Finish()));
  // The finished event goes into the other buffer as plain bytes. Its title can be found only by
  // reading these as a buffer of their own.
  const auto nested = session.CreateVector(event.GetBufferPointer(), event.GetSize());
  socket::system::SessionMetadataEventBuilder begins(session);
  begins.add_event_session_metadata(nested);
  const auto content = begins.Finish();
  session.Finish(socket::system::CreateServerContent(session, socket::system::AnyServerContent::SessionMetadataEvent, content.Union()));
  std::string bytes(reinterpret_cast<const char*>(session.GetBufferPointer()), session.GetSize());
  // Changes the bytes in place. The name tells which table they begin with, as a buffer doesn't
  // say so itself. The title grows from 11 letters to 13, so the inner buffer needs more room
  // within the outer one.
  Languages(Folder()).Translate(bytes, socket::system::ServerContent::GetFullyQualifiedName(), "de", {});
  flatbuffers::Verifier verifier(reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size());
  ASSERT_TRUE(verifier.VerifyBuffer<socket::system::ServerContent>());
  const auto* told = flatbuffers::GetRoot<socket::system::ServerContent>(bytes.data())->content_as_SessionMetadataEvent();
  EXPECT_EQ(told->event_session_metadata_nested_root()->event()->title()->str(), "Weltraumdisco");
}

}  // namespace Vaziza::Loopback
