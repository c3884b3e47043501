/*
 * Tests two rules behind the room's screens that need neither a room nor a session: which tint and
 * microphone icon a person's voice gets, and how a list of radio stations is read from XML.
 */
#include <gtest/gtest.h>

#include "rooms/RadioManager.h"
#include "rooms/RoomInfoPlayerIcons.h"

namespace Vaziza {

TEST(RoomInfoPlayerIcons, TellWhoCanBeHeard) {
  using enum RoomInfoPlayerIconsTint;
  using enum RoomInfoPlayerMicrophoneIcon;
  auto member = [](bool isSpeaker, bool isMuted) {
    RoomChannelUser user("id", "voice");
    user.IsSpeaker = isSpeaker;
    user.IsMuted = isMuted;
    return user;
  };
  const auto speaker = member(true, false), mutedSpeaker = member(true, true), listener = member(false, false);
  // Fields left out keep their defaults. The tint and the microphone are judged separately: being
  // in another channel mutes the icon but keeps the tint, and silencing changes both, except for
  // the local user, who sees themselves as before.
  const std::tuple<const char*, PlayerVoice, RoomInfoPlayerIconsTint, RoomInfoPlayerMicrophoneIcon> cases[] = {
      {"speaks live", {.User = speaker, .IsLive = true}, SpeakingLive, Unmuted},
      {"could speak live", {.User = mutedSpeaker, .IsLive = true}, CanSpeakLive, Muted},
      {"listens live", {.User = listener, .IsLive = true}, Default, Disabled},
      {"speaks", {.User = speaker}, SpeakingVoice, Unmuted},
      {"is in another channel", {.User = speaker, .IsAway = true}, SpeakingVoice, Muted},
      {"may not come in", {.User = listener, .CanJoin = false}, Default, Disabled},
      {"is silenced", {.User = speaker, .IsSilenced = true}, Silenced, Disabled},
      {"is never silenced for themselves", {.User = speaker, .IsLocal = true, .IsSilenced = true}, SpeakingVoice, Unmuted},
  };
  for (auto& [who, voice, tint, microphone] : cases) {
    // Both checks print the case's name, since a failure in the loop would not tell which row it
    // was.
    EXPECT_EQ(voice.Tint(), tint) << who;
    EXPECT_EQ(voice.MicrophoneIcon(), microphone) << who;
  }
}

TEST(RadioStations, AreReadWholeOrNotAtAll) {
  // The entity must be decoded to "A & B", and an attribute that is not needed, such as votes,
  // must do no harm.
  const auto stations = ReadRadioStations(R"(<result><station name="A &amp; B" url="http://a/b" votes="3"/></result>)");
  ASSERT_EQ(stations.size(), 1u);
  EXPECT_EQ(stations[0], (RadioStation{"A & B", "http://a/b"}));
  EXPECT_TRUE(ReadRadioStations("<result/>").empty());
  // Station B has no url, and this discards the good station A with it. Empty text, a foreign root
  // and text that breaks off also give an empty list instead of an exception.
  for (auto damaged : {"", "<html/>", "<result><station name='A' url='u'/><station name='B'/></result>", "<result><station"}) {
    EXPECT_TRUE(ReadRadioStations(damaged).empty()) << damaged;
  }
}

}  // namespace Vaziza
