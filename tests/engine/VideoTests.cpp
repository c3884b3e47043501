/*
 * Plays short generated movies through a VideoPlayer in a scene and checks pictures, sound, time
 * and events. The fixture owns the scene, the mixer and a folder for the movies, and notes the
 * player's events in a list; tests let frames run until an event or a state shows up. A shade of
 * grey tells which picture is on the screen, as frame i has 20 * i in its upper half. Later tests
 * read from servers and raw peers that they start themselves, some through a MediaInput without
 * any player.
 */
#include "engine/RawPeer.h"
#include "engine/TestMovie.h"
#include "engine/net/PrivateAddresses.h"
#include "engine/net/Server.h"
#include "engine/scene/Scene.h"
#include "engine/video/MediaInput.h"
#include "engine/video/MediaProcessor.h"
#include "engine/video/VideoPlayer.h"
#include "support/TemporaryFolder.h"

namespace Vaziza::Engine {

namespace {

using Event = VideoEvent;

struct VideoTest : testing::Test {
  HttpClient http;  // films on the web are read through it
  Frames frames;
  Scene scene{"videos"};
  AudioMixer mixer{AudioMixer::Output::Silent};
  AudioSource& source = scene.AddNode("source").Add<AudioSource>();
  VideoPlayer& player = scene.AddNode("player").Add<VideoPlayer>();
  TemporaryFolder folder;
  std::vector<Event> events;
  // Declared after the list it writes to and the player it listens to, so that it is gone before
  // either of them.
  Connection listening = player.AddListener([this](Event event) { events.push_back(event); });

  VideoTest() { frames.Run(); }
  std::string Movie(int count, bool sound) {
    auto file = folder.path / "movie.avi";
    WriteFile(file, MakeMovie(count, sound));
    return file;
  }
  // An event that is already in the list counts at once, so the list must be cleared before the
  // next movie is opened.
  bool Saw(Event event) {
    return frames.RunUntil([&] { return std::ranges::count(events, event) > 0; });
  }
  // Rows count from the bottom: y = 7 lies in the upper half, whose grey changes with the frame,
  // and y = 0 in the lower.
  int Grey(int x, int y) { return player.Frame().At(x, y).r; }
};

}  // namespace

TEST_F(VideoTest, ShowsEveryFrameAtItsTime) {
  player.Open(Movie(8, false), false);
  ASSERT_TRUE(Saw(Event::FirstFrameReady));
  EXPECT_EQ(events, (std::vector{Event::ResolutionChanged, Event::FirstFrameReady}));
  EXPECT_EQ(player.Frame().width, 16);
  EXPECT_EQ(player.Frame().height, 8);
  EXPECT_EQ(Grey(0, 7), 0);
  EXPECT_EQ(Grey(0, 0), 250);
  EXPECT_FALSE(player.HasSound());
  EXPECT_NEAR(player.Duration(), 0.8, 0.01);

  player.Play();
  int last = 0;
  bool inOrder = true;
  ASSERT_TRUE(frames.RunUntil([&] {
    // Frame i is due at i / 10 seconds, so the grey may come up to time * 200 but not pass it: at
    // 0.35 s, frame 3 with its 60 stays below 70. The 1 leaves room for rounding.
    inOrder = inOrder && Grey(0, 7) >= last && Grey(0, 7) <= player.CurrentTime() * 200 + 1;
    last = Grey(0, 7);
    return !player.IsPlaying();
  }));
  EXPECT_TRUE(inOrder);
  EXPECT_EQ(last, 140);
  EXPECT_EQ(events.back(), Event::Finished);
}

TEST_F(VideoTest, PicturesFollowTheSound) {
  player.SetOutput(&source);
  source.SetGroup(AudioGroup::Video);
  player.Open(Movie(10, true), true);
  ASSERT_TRUE(Saw(Event::Started));
  EXPECT_TRUE(player.HasSound());
  double heard = 0;
  ASSERT_TRUE(frames.RunUntil([&] {
    for (float each : mixer.LastFrame()) heard = std::max<double>(heard, each);
    return player.CurrentTime() > 0.5;
  }));
  // Samples of 8000 out of 32768 reach about 0.24.
  EXPECT_GT(heard, 0.1);
  player.SetMuted(true);
  player.Pause();
  frames.Run(3);
  double paused = player.CurrentTime();
  // The picture may still catch up after the pause. It may differ by one frame, a step of 20, and
  // 1 for rounding.
  EXPECT_TRUE(frames.RunUntil([&] { return std::abs(Grey(0, 7) - paused * 200) <= 21; })) << Grey(0, 7);
  frames.Run(3);
  EXPECT_EQ(player.CurrentTime(), paused);
  player.Play();
  frames.Run(3);
  EXPECT_GT(player.CurrentTime(), paused);
  EXPECT_EQ(std::ranges::max(mixer.LastFrame()), 0);
  EXPECT_TRUE(Saw(Event::Finished));
}

TEST_F(VideoTest, JumpsAndLoops) {
  player.SetOutput(&source);
  player.Open(Movie(10, true), false);
  player.Seek(0.75);
  ASSERT_TRUE(Saw(Event::FirstFrameReady));
  EXPECT_EQ(Grey(0, 7), 140);
  player.SetLooping(true);
  player.Play();
  // Playing starts at 0.75, so a time below 0.5 means that the movie has begun anew. Waiting for a
  // later and again an earlier time proves a second round.
  EXPECT_TRUE(frames.RunUntil([&] { return player.CurrentTime() < 0.5; }));
  EXPECT_TRUE(frames.RunUntil([&] { return player.CurrentTime() > 0.5; }));
  EXPECT_TRUE(frames.RunUntil([&] { return player.CurrentTime() < 0.5; }));
  EXPECT_EQ(std::ranges::count(events, Event::Finished), 0);
}

TEST_F(VideoTest, ShowsTheLastPictureAtTheEnd) {
  // One that we have written ourselves, too: players judge by its lengths.
  WriteFile(folder.path / "large.avi", MakeMovie(10, false, 64, 64));
  ProcessVideo(folder.path / "large.avi", folder.path / "own.mp4", {0, 0, 64, 64});
  for (std::string file : {Movie(10, true), std::string(folder.path / "own.mp4")}) {
    player.Open(file, false);
    ASSERT_TRUE(frames.RunUntil([&] { return player.FrameNumber() == 1; }));
    player.Seek(100);
    EXPECT_NEAR(player.CurrentTime(), 1, 0.01);
    // FrameNumber counts the pictures shown since opening, not their place in the movie: the tenth
    // frame is the second picture here.
    ASSERT_TRUE(frames.RunUntil([&] { return player.FrameNumber() == 2; })) << file;
    // The last frame has 9 * 20 = 180. The encoded file need not keep the shade exactly.
    EXPECT_NEAR(Grey(0, player.Frame().height - 1), 180, 3) << file;
  }
}

TEST_F(VideoTest, GoesOnWhereNobodyHearsIt) {
  player.SetOutput(&source);
  player.Open(Movie(30, true), true);
  ASSERT_TRUE(Saw(Event::Started));
  // Nothing plays the sound from here on, first because its source is disabled and then because
  // its node is gone, yet the movie must go on to its end at 3 s.
  source.SetEnabled(false);
  EXPECT_TRUE(frames.RunUntil([&] { return player.CurrentTime() > 1; }));
  source.Owner().Destroy();
  EXPECT_TRUE(Saw(Event::Finished));
  EXPECT_NEAR(player.CurrentTime(), 3, 0.1);
}

TEST_F(VideoTest, PlaysAddressesButNothingTheyMustNotReach) {
  // A real movie on the disk, so that the errors for it below come from the kind of address and
  // not from a missing file.
  auto movie = Movie(3, false);
  Server server;
  server.Route("/movie.avi", [](auto&) { return MakeAnswer(200, MakeMovie(3, false)); });
  auto list = [](const std::string& entry) {
    return MakeAnswer(200, "#EXTM3U\n#EXT-X-TARGETDURATION:1\n#EXTINF:1,\n" + entry + "\n#EXT-X-ENDLIST\n");
  };
  server.Route("/good.m3u8", [&](auto&) { return list("movie.avi"); });
  server.Route("/moved.m3u8", [&](auto&) { return MakeAnswer(302, "", {{"Location", "/lists/good.m3u8"}}); });
  server.Route("/lists/good.m3u8", [&](auto&) { return list("movie.avi"); });
  server.Route("/lists/movie.avi", [](auto&) { return MakeAnswer(200, MakeMovie(3, false)); });
  server.Route("/bad.m3u8", [&](auto&) { return list("file://" + movie); });
  server.Route("/away", [&](auto&) { return MakeAnswer(302, "", {{"Location", "file://" + movie}}); });
  for (auto path : {"/movie.avi", "/good.m3u8", "/moved.m3u8"}) {
    events.clear();
    player.Open(server.Address(path), true);
    EXPECT_TRUE(Saw(Event::Finished)) << path;
  }
  for (auto place : {server.Address("/bad.m3u8"), server.Address("/away"), server.Address("/nowhere"),
                     "file://" + movie, "concat:" + movie, std::string("/nowhere")}) {
    events.clear();
    player.Open(place, true);
    EXPECT_TRUE(Saw(Event::Error)) << place;
  }
}

TEST_F(VideoTest, NothingIsReadInTheUsersOwnNetwork) {
  int asked = 0;
  Server server;
  server.Route("/movie.avi", [&](auto&) {
    ++asked;
    return MakeAnswer(200, MakeMovie(3, false));
  });
  PrivateAddresses::Refuse(true);
  // The refusal is not bound to this test, so it is taken back on every way out, also when the
  // test is skipped.
  const Connection end([] { PrivateAddresses::Refuse(false); });
  if (!PrivateAddresses::AreRefused()) GTEST_SKIP() << "a proxy looks for addresses here";
  EXPECT_THROW(MediaInput(server.Address("/movie.avi")), MediaError);
  EXPECT_EQ(asked, 0);
}

TEST_F(VideoTest, WhatWasClosedIsNotAskedForAnyMore) {
  int asked = 0;
  Server server;
  server.Route("/movie.avi", [&](auto&) {
    ++asked;
    return MakeAnswer(200, MakeMovie(3, false));
  });
  std::stop_source closed;
  closed.request_stop();
  // The token was stopped before the input exists, so no request may reach the server.
  EXPECT_THROW(MediaInput(server.Address("/movie.avi"), closed.get_token()), MediaError);
  EXPECT_EQ(asked, 0);
}

TEST_F(VideoTest, BadPeersEndInAnError) {
  TestCertificate certificate;
  auto answer = [](auto&) { return "HTTP/1.1 200 OK\r\nContent-Length: 5000\r\n\r\n" + MakeMovie(3, false); };
  RawPeer untrusted(answer, RawPeer::Then::Closes, &certificate);
  EXPECT_THROW(MediaInput(untrusted.Address("https")), MediaError);
  // Takes the request and answers nothing while the connection stays open, so only the limit of
  // 0.05 can end the wait.
  RawPeer silent([](auto&) { return ""; }, RawPeer::Then::Stays);
  EXPECT_THROW(MediaInput(silent.Address("http"), {}, 0.05), MediaError);
  // Closing never waits for a peer.
  player.Open(silent.Address("http"), true);
  frames.Run();
  player.Close();
  EXPECT_FALSE(player.IsPlaying());
}

}  // namespace Vaziza::Engine
