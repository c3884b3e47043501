/*
 * Checks how packed worlds are fetched, kept and turned into scenes with scripts. A server in the
 * same program hands out the sample worlds, counts requests and can spoil a single answer, so the
 * tests can tell a fetch from a use of the cache. Loading the global scene comes first, as it
 * brings the manifest in which SceneNamed looks up the scenes to enter. Further tests read
 * manifests, trim a cache folder and ask for sounds without any world being loaded.
 */
#include <filesystem>
#include <fstream>

#include <nlohmann/json.hpp>

#include "base/Resources.h"
#include "content/Content.h"
#include "content/ContentFixture.h"
#include "core/ObjectId.h"
#include "core/signals/RoomSignals.h"
#include "engine/animation/Animator.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Panel.h"
#include "engine/ui/VisualElement.h"
#include "engine/window/Window.h"
#include "rooms/JoinErrors.h"
#include "scripting/WorldScene.h"
#include "support/TemporaryFolder.h"
#include "world3d/InputActions.h"
#include "world3d/ScriptValues.h"
#include "world3d/WorldCache.h"
#include "world3d/WorldSceneManager.h"

namespace Vaziza {

TEST(WorldManifest, KnowsItsScenesAndItsVersion) {
  const auto manifest = WorldManifest::Read(R"({"version": 1, "apiVersion": "1.x.2", "bundles": [
    {"id": "000000010000000200000003", "name": "shared", "type": "World"},
    {"id": "000000010000000200000004", "name": "hall", "type": 2},
    {"id": "000000010000000200000005", "name": "", "type": "Scene"},
    {"id": "000000010000000200000006", "name": "second", "type": "World"}]})");
  ASSERT_TRUE(manifest.Global());
  EXPECT_EQ(manifest.Global()->Name, "shared");
  EXPECT_EQ(manifest.SceneIndex({1, 2, 4}), 0);
  // The scene without a name still takes an index, though Find passes over it. Leaving it out
  // would shift the scenes behind it.
  EXPECT_EQ(manifest.SceneIndex({1, 2, 5}), 1);
  EXPECT_EQ(manifest.SceneIndex({1, 2, 3}), -1);
  ASSERT_TRUE(manifest.Find({1, 2, 4}));
  EXPECT_FALSE(manifest.Find({1, 2, 5})) << "it has no name";
  // A part that is no number counts as 0, and so does a version that is missing altogether.
  EXPECT_EQ(manifest.ApiVersionOrOldest(), (Lua::ApiVersion{1, 0, 2}));
  EXPECT_EQ(WorldManifest::Read("{}").ApiVersionOrOldest(), (Lua::ApiVersion{0, 0, 0}));
  EXPECT_THROW(WorldManifest::Read("<html>"), Error);
  // Valid JSON isn't enough: the outermost value must be an object.
  EXPECT_THROW(WorldManifest::Read("[]"), Error);
}

namespace {

// Serves the sample worlds, packed as others pack theirs.
class WorldScenes : public ContentFixture {
 protected:
  WorldScenes() {
    server.Route("/", [this](const Engine::ServerRequest& request) {
      // Manifests count as well as bundles. The tests rely on exact numbers, so a route of its
      // own, as for the large worlds, stays out of the count.
      ++requests;
      // The exchange clears the flag, so one answer is spoilt and the next is whole. The status is
      // still 200: only the content tells that something is wrong.
      if (isDamaged.exchange(false)) return Engine::MakeAnswer(200, "half");
      if (request.path == "/large.zip") return Engine::MakeAnswer(200, large);
      auto file = std::string(ReadResource("content/packed-worlds" + request.path));
      if (!request.path.ends_with("/manifest.json")) {
        if (hasSpot.exchange(false)) file[file.size() / 2] ^= 1;  // in its largest part: what is seen
        return Engine::MakeAnswer(200, file);
      }
      // Puts the server's address before each relative url, as it is known only at run time. The
      // searched text has 8 characters, so at + 8 is just behind the opening quote; for
      // /harbour/manifest.json the address ends in /harbour/. Moving on by 8 keeps the same place
      // from being found again.
      for (size_t at = 0; (at = file.find("\"url\": \"", at)) != file.npos; at += 8) {
        file.insert(at + 8, server.Address(request.path.substr(0, request.path.rfind('/') + 1)));
      }
      return Engine::MakeAnswer(200, file);
    });
    world.Panel = panel;
    world.VM()->OnPrint = [this](auto& line) {
      (line.type == Lua::LogType::Info ? said : errors).push_back(line.text);
      return true;
    };
  }
  // Runs before any member goes, so the elements are dropped while the world and the device still
  // exist.
  ~WorldScenes() override { panel->VisualTree()->Clear(); }

  // Needs a manifest, so a global scene must have been loaded. A name that isn't there gives an
  // empty id.
  ObjectId SceneNamed(std::string_view name) const {
    for (auto& bundle : scenes.Manifest().Bundles) {
      if (bundle.Name == name) return ObjectId::FromText(bundle.Id);
    }
    return {};
  }

  std::atomic<int> requests = 0;
  std::atomic<bool> isDamaged = false, hasSpot = false;
  std::string large;
  std::vector<std::string> said, errors;
  // The order matters: the device needs the window, the world needs the scene, and the manager
  // needs the world. They are destroyed the other way round.
  Engine::ManualWindow window{{8, 8}};
  Engine::GraphicsDevice device{window};
  Engine::Scene scene{"Worlds"};
  Ref<Engine::Panel> panel = Engine::Panel::Create(std::make_shared<Engine::PanelSettings>());
  Lua::ScriptWorld world{scene};
  WorldSceneManager scenes{world};
};

}  // namespace

TEST_F(WorldScenes, AreFetchedOnceAndTakeEachOthersPlace) {
  const auto address = server.Address("/harbour/manifest.json");
  Await([&] { return scenes.LoadGlobalSceneAsync(address); });
  EXPECT_EQ(world.Version, (Lua::ApiVersion{1, 62, 0}));
  EXPECT_TRUE(world.Global().Root().Find("Modules"));
  Await([&] { return scenes.LoadActiveSceneAsync(SceneNamed("hall")); });
  ASSERT_TRUE(world.Active());
  EXPECT_EQ(world.Active()->Name(), "hall");
  EXPECT_TRUE(world.Active()->Root().Find("Stage/Spot"));
  // The manifest, the global bundle and the hall. The garden is the fourth, and going back to the
  // hall or loading the global scene again must add nothing.
  EXPECT_EQ(requests, 3);

  Await([&] { return scenes.LoadActiveSceneAsync(SceneNamed("garden")); });
  EXPECT_EQ(world.Active()->Name(), "garden");
  // The hall's objects are gone: a new active scene replaces the last one and isn't added to it.
  EXPECT_FALSE(world.Active()->Root().Find("Stage"));
  Await([&] { return scenes.LoadActiveSceneAsync(SceneNamed("hall")); });
  Await([&] { return scenes.LoadGlobalSceneAsync(address); });
  EXPECT_EQ(requests, 4);
  EXPECT_THROW(Await([&] { return scenes.LoadActiveSceneAsync({1, 2, 3}); }), AssetLoadException);
}

TEST_F(WorldScenes, ThatCameDamagedAreFetchedOnceMore) {
  // This spoils the manifest, which is asked for first. The second time the flag hits the scene's
  // bundle.
  isDamaged = true;
  Await([&] { return scenes.LoadGlobalSceneAsync(server.Address("/roofs/manifest.json")); });
  isDamaged = true;
  Await([&] { return scenes.LoadActiveSceneAsync(SceneNamed("roofs")); });
  EXPECT_EQ(world.Active()->Name(), "roofs");
  // A limit of 0 empties the cache. Otherwise the scene would come from there, and the damaged
  // answer would never be sent.
  WorldCache::Trim(folder.path / "cache/worlds", 0);
  hasSpot = true;
  requests = 0;
  Await([&] { return scenes.LoadActiveSceneAsync(SceneNamed("roofs")); });
  // The file with one changed bit and the whole one that replaces it.
  EXPECT_EQ(requests, 2);
  EXPECT_TRUE(world.Active()->Root().Find("still/Looks"));
}

// A few thousand bytes may unpack to any number.
TEST_F(WorldScenes, ThatAreTooLargeAreRefusedAndNotFetchedAgain) {
  const std::string blanks(5 << 20, ' ');
  // The number of files tells the cases apart: 1 to 4 give four manifests and four archive
  // addresses. The query makes the address differ while the path stays /large.zip, where the
  // server returns whatever was packed last.
  const auto refuses = [&](std::vector<Content::ArchiveFile> files) {
    large = Content::WriteArchive(files);
    const auto manifest = fmt::format(R"({{"bundles": [{{"name": "x", "type": "World", "url": "{}"}}]}})",
                                      server.Address(fmt::format("/large.zip?{}", files.size())));
    const auto address = fmt::format("/manifest-{}.json", files.size());
    // The handler holds a copy of the manifest, because it outlives this call.
    server.Route(address, [manifest](auto&) { return Engine::MakeAnswer(200, manifest); });
    EXPECT_THROW(Await([&] { return scenes.LoadGlobalSceneAsync(server.Address(address)); }), WorldTooLargeException);
  };
  std::string line = R"({"components": [{"type": "LineRenderer", "positions": [[0, 0, 0])";
  // Makes 70,001 points with the first one. Three such lines have 210,003, which is too many only
  // when they are added up.
  for (int i = 0; i < 70'000; ++i) line += ",[0,0,0]";
  line += "]}]}";
  const std::string lines = fmt::format(R"({{"nodes": [{0}, {0}, {0}]}})", line);  // each is allowed
  for (int visit = 0; visit < 2; ++visit) {
    refuses({{"scene.json", blanks + "{}"}});
    refuses({{"scene.json", "{}"}, {"scripts.json", blanks + "{}"}});
    // The text has 3 MiB and is listed twice, so that 6 MiB would be read from one small entry.
    refuses({{"scene.json", "{}"}, {"scripts.json", R"({"texts": ["en.txt", "en.txt"]})"}, {"en.txt", blanks.substr(2 << 20)}});
    refuses({{"scene.json", lines}, {"scripts.json", "{}"}, {"a.txt", ""}, {"b.txt", ""}});
  }
  // One fetch for each case in the first round and none in the second: the refusal is remembered
  // by address. The manifests have their own routes and don't count.
  EXPECT_EQ(requests, 4);
}

TEST_F(WorldScenes, GiveTheirScriptsWhatTheFilesSay) {
  Await([&] { return scenes.LoadGlobalSceneAsync(server.Address("/harbour/manifest.json")); });
  // Types are known as soon as the global scene is loaded, before any object has such a script.
  EXPECT_TRUE(world.VM()->FindScriptType(Lua::lm_Lua_GetTypeCode("Gull"))) << "it hangs somewhere later, or nowhere";
  Await([&] { return scenes.LoadActiveSceneAsync(SceneNamed("hall")); });
  auto* chair = world.Active()->Root().Find("Chair");
  ASSERT_TRUE(chair);
  auto* props = chair->Get<Lua::LuaBehaviour>();
  ASSERT_TRUE(props && props->Script());
  EXPECT_EQ(props->Script()->Name, "Props");
  EXPECT_EQ(props->Script()->Type, Lua::LuaScriptType::ClientAndServer);
  auto& values = props->Properties();
  // The number is what the file says for this object, while the text below isn't given there and
  // comes from the script.
  EXPECT_EQ(Lua::TryGetPropertyValue<double>(values, "number"), 5);
  EXPECT_EQ(Lua::TryGetPropertyValue<std::string>(values, "text"), "Keep it dry") << "the default";
  const auto curve = Lua::TryGetPropertyValue<Ref<AnimationCurve>>(values, "curve");
  ASSERT_TRUE(curve);
  EXPECT_FLOAT_EQ(curve->Evaluate(0.25f), 0.25f);
  EXPECT_TRUE(Lua::TryGetPropertyValue<Ref<Gradient>>(values, "colours"));
  // The tide is the last property, and its value is a shared data object instead of a plain value.
  auto& tide = values.back();
  EXPECT_TRUE(Lua::Raw<Ref<Lua::LuaScriptableObject>>::As(tide.Value->RawValue()));
  EXPECT_EQ(tide.Property->LuaType, "ScriptableObject");
  ASSERT_TRUE(tide.Property->GetAttribute("Tooltip"));
  EXPECT_EQ(tide.Property->GetAttribute("Tooltip")->Parameters, std::vector<std::string>{"How high the water stands"});
}

TEST_F(WorldScenes, BringAnimatorsAndActionsOfTheirOwn) {
  Await([&] { return scenes.LoadGlobalSceneAsync(server.Address("/workshop/manifest.json")); });
  Await([&] { return scenes.LoadActiveSceneAsync(SceneNamed("workshop")); });
  auto& root = world.Active()->Root();
  auto* animator = root.Find("Stage")->Get<Engine::Animator>();
  ASSERT_TRUE(animator && animator->controller);
  auto clip = animator->controller->layers[0].states[1].clip;
  ASSERT_TRUE(clip);
  EXPECT_FLOAT_EQ(clip->Length(), 1.5f);
  // What the world brought may be changed by its scripts, but must not be found among the client's
  // own assets under the same name.
  EXPECT_TRUE(world.MayChange(clip.get()));
  EXPECT_THROW(Engine::DataAsset::Load<Engine::AnimationClip>("animators/Rise"), Error) << "it is the world's alone";

  auto& values = root.Find("Board")->Get<Lua::LuaBehaviour>()->Properties();
  const auto go = Lua::TryGetPropertyValue<Ref<Lua::InputActionReference>>(values, "go");
  ASSERT_TRUE(go);
  EXPECT_TRUE(go->action->IsDirection());
}

TEST(WorldCaches, LoseWhatWasUsedLongestAgo) {
  const TemporaryFolder folder;
  const auto now = std::filesystem::file_time_type::clock::now();
  // Files 0 to 3 were last used 10, 9, 8 and 7 hours ago, with 100 bytes each.
  for (int i = 0; i < 4; ++i) {
    WriteFile(folder.path / fmt::format("{}", i), std::string(100, ' '));
    last_write_time(folder.path / fmt::format("{}", i), now - std::chrono::hours(10 - i));
  }
  WorldCache::MarkUsed(folder.path / "0");
  // Marking made 0 the newest. Of 400 bytes, 1 and then 2 have to go before the rest fits into
  // 250, so 3 and 0 stay.
  WorldCache::Trim(folder.path, 250);
  EXPECT_TRUE(exists(folder.path / "0"));
  EXPECT_FALSE(exists(folder.path / "1"));
  EXPECT_FALSE(exists(folder.path / "2"));
  EXPECT_TRUE(exists(folder.path / "3"));
}

TEST_F(WorldScenes, BringRecordingsAlong) {
  ScriptValues values;
  // Names are looked up relative to this folder. The second file is refused because it is no
  // recording.
  values.folder = "assets/sounds/";
  EXPECT_TRUE(values.Read("Tick.ogg", "AudioClip"));
  EXPECT_FALSE(values.Read("Toast.json", "AudioClip"));
}

// Worlds name the client's sounds, but no other files of the device.
TEST_F(WorldScenes, ScriptsPlayWhatTheClientHas) {
  const ScriptValues values;
  EXPECT_TRUE(values.Read("worlds/Gull", "AudioShader"));
  // An unknown name in the right folder, a name without the folder, and two paths that lead out of
  // it.
  for (auto* other : {"worlds/Nobody", "Grab", "../modules/Sounds", "../../src/main"}) {
    EXPECT_FALSE(values.Read(other, "AudioShader")) << other;
  }
}

}  // namespace Vaziza
