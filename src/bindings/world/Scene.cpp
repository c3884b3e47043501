/*
 * Shows scripts the scene, its render settings, the client, and the players and pets in it. A
 * scene finds its GameClient through its world, while the client's events come from the WorldRoom
 * of the current script world. Either may be absent, and then events stay silent, lists are empty
 * and calls do nothing, so scripts need no check of their own. The Push functions at the top of
 * each section only choose which event a shared template listens to.
 */
#include "engine/graphics/Material.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneCamera.h"
#include "scripting/Binding.h"
#include "scripting/WorldScene.h"
#include "social/User.h"
#include "world3d/ChatService.h"
#include "world3d/WorldRoom.h"
#include "world3d/characters/Character.h"

namespace Vaziza::Lua {

namespace {

// ---- Places

GameClient* ClientOf(const WorldScene& scene) { return GameClient::Of(scene.World()); }

// The member pointer is a template argument because the lambda handed to PushEventOf can then use
// it without capturing anything.
template <auto event>
int PushSceneEvent(State* state, const char* name) {
  return PushEventOf(state, name, KindFor<WorldScene>, [](void* object, ScriptEvent& to) {
    const auto* scene = static_cast<WorldScene*>(object);
    auto* client = ClientOf(*scene);
    // Without a client there is nothing to listen to, and the handlers are never called.
    if (!client) return Connection();
    return (client->*event).Add([scene, &to](WorldScene& where, Player& player) {
      // The client reports joining and leaving for all its scenes, so each scene lets through only
      // its own. With two scenes, a player who enters the second does not fire PlayerJoined on the
      // first.
      if (&where == scene) to.Fire(where, player);
    });
  });
}
int PushPlayerJoined(State* state) { return PushSceneEvent<&GameClient::PlayerJoinedScene>(state, "PlayerJoined"); }
int PushPlayerLeft(State* state) { return PushSceneEvent<&GameClient::PlayerLeftScene>(state, "PlayerLeft"); }

std::vector<Ref<Player>> PlayersIn(WorldScene& scene) {
  // Without a client the list is empty, which also makes playerCount 0.
  const auto* client = ClientOf(scene);
  return client ? client->PlayersIn(scene) : std::vector<Ref<Player>>();
}

// The camera belongs to the current world, so a scene and the client answer with the same one.
Engine::SceneCamera* MainCamera() { return GameClient::MainCameraOf(ScriptWorld::Here()); }

using Light = Engine::RenderSettings;

// The renderSettings getter hands out a pointer to the settings the scene draws with and not a
// copy, so what a script writes there acts on the scene itself. The count of players is worked out
// from the list at each read.
const Bound scene = Bind<WorldScene, MonoBehaviourKind>("Scene").Class("WorldScene")
    .Raw<&PushPlayerJoined>(TypeEntry::Getters, "PlayerJoined")
    .Raw<&PushPlayerLeft>(TypeEntry::Getters, "PlayerLeft")
    .Text<[](WorldScene& self) { return self.Name() + " (Scene)"; }>()
    .Getter<"id", &WorldScene::Id>()
    .Getter<"mainCamera", [](WorldScene&) { return MainCamera(); }>()
    .Getter<"name", [](WorldScene& self) { return self.Name(); }>()
    .Getter<"playerCount", [](WorldScene& self) { return int(PlayersIn(self).size()); }>()
    .Getter<"players", &PlayersIn>()
    .Getter<"renderSettings", [](WorldScene& self) { return &self.World().GetScene().Drawing().settings; }>()
    .Method<"ExtendLoadingScreen", [](WorldScene& self) {
      // Without a client the call is passed over in silence, and MarkLoaded keeps to the same
      // rule.
      if (auto* client = ClientOf(self)) client->ExtendLoadingScreen();
    }>()
    .Method<"MarkLoaded", [](WorldScene& self) {
      if (auto* client = ClientOf(self)) client->MarkLoaded();
    }>();

// ambientLight and ambientSkyColor are two names for one field: writing either changes what the
// other reads.
const Bound renderSettings = Bind<Light>("RenderSettings").Class("WorldRenderSettings")
    .Field<"ambientEquatorColor", &Light::ambientEquatorColor>()
    .Field<"ambientGroundColor", &Light::ambientGroundColor>()
    .Field<"ambientIntensity", &Light::ambientIntensity>()
    .Field<"ambientLight", &Light::ambientSkyColor>()
    .Field<"ambientSkyColor", &Light::ambientSkyColor>()
    .Field<"defaultReflectionResolution", &Light::defaultReflectionResolution>()
    .Field<"flareFadeSpeed", &Light::flareFadeSpeed>()
    .Field<"flareStrength", &Light::flareStrength>()
    .Field<"fog", &Light::fog>()
    .Field<"fogColor", &Light::fogColor>()
    .Field<"fogDensity", &Light::fogDensity>()
    .Field<"fogEndDistance", &Light::fogEndDistance>()
    .Field<"fogStartDistance", &Light::fogStartDistance>()
    .Field<"haloStrength", &Light::haloStrength>()
    .Field<"reflectionBounces", &Light::reflectionBounces>()
    .Field<"reflectionIntensity", &Light::reflectionIntensity>()
    .Field<"skybox", &Light::skybox>()
    .Field<"subtractiveShadowColor", &Light::subtractiveShadowColor>();

// ---- The client

template <auto event>
int PushClientEvent(State* state, const char* name) {
  // The object is left unused, because the events belong to the room. That room is looked up when
  // PushEventOf runs the lambda, and without one the Connection stays empty.
  return PushEventOf(state, name, KindFor<ScriptWorld>, [](void*, ScriptEvent& to) {
    auto* room = WorldRoom::Of(ScriptWorld::Here());
    // These events carry no arguments, so one template can serve all three.
    return room ? (room->*event).Add([&to] { to.Fire(); }) : Connection();
  });
}
int PushFocusGained(State* state) { return PushClientEvent<&WorldRoom::FocusGained>(state, "FocusGained"); }
int PushFocusLost(State* state) { return PushClientEvent<&WorldRoom::FocusLost>(state, "FocusLost"); }
int PushReset(State* state) { return PushClientEvent<&WorldRoom::Reset>(state, "Reset"); }

// What scripts know as GameClient is the ScriptWorld itself, not the GameClient class used above.
// It always says that the platform is not a mobile one.
const Bound client = Bind<ScriptWorld>("GameClient")
    .Raw<&PushFocusGained>(TypeEntry::Getters, "FocusGained")
    .Raw<&PushFocusLost>(TypeEntry::Getters, "FocusLost")
    .Raw<&PushReset>(TypeEntry::Getters, "Reset")
    .Getter<"isMobilePlatform", [](ScriptWorld&) { return false; }>()
    .Getter<"mainCamera", [](ScriptWorld&) { return MainCamera(); }>()
    .Getter<"worldBounds", [](ScriptWorld& self) {
      // Without a room scripts get default bounds and not nil.
      const auto* room = WorldRoom::Of(self);
      return room ? room->WorldBounds : Bounds();
    }>();

// ---- People

const Bound player = Bind<Player>("Player")
    .Event<"PetOutfitChanged", &Player::PetOutfitChanged>()
    .Event<"StartedSpeaking", &Player::StartedSpeaking>()
    .Event<"StoppedSpeaking", &Player::StoppedSpeaking>()
    .Getter<"activeChannel", [](Player& self) {
      // The player keeps only the id of the channel, so the channel is looked up anew at each
      // read, in the chat service of the player's own world.
      return self.Client().World().Part<ChatService>().FindChannel(self.ActiveChannelId);
    }>()
    .Getter<"character", &Player::Character>()
    .Getter<"chatBubbleTransform", [](Player& self) { return Transform{self.ChatBubbleTransform()}; }>()
    .Getter<"hasPet", [](Player& self) { return self.Pet() != nullptr; }>()
    .Getter<"id", [](Player& self) { return self.User()->Id; }>()
    .Getter<"isLocal", &Player::IsLocal>()
    .Getter<"isSpeaking", &Player::IsSpeaking>()
    .Getter<"name", &Player::Name>()
    .Getter<"pet", [](Player& self) { return self.Pet(); }>()
    .Property<"voicePosition", &Player::VoicePosition, &Player::SetVoicePosition>()
    .Property<"voiceVolume", &Player::VoiceVolume, &Player::SetVoiceVolume>()
    .Method<"IsUsingPetType", [](Player& self, std::string kind) { return self.IsUsingPetType(kind); }>();

// Only the character of a pet can be replaced; everything else here is for reading.
const Bound pet = Bind<Pet>("Pet")
    .Property<"character", &Pet::Character, &Pet::SetCharacter>()
    .Getter<"id", &Pet::Id>()
    .Getter<"name", &Pet::Name>()
    .Getter<"owner", &Pet::Owner>()
    .Getter<"skeletonId", &Pet::SkeletonId>();

}  // namespace

}  // namespace Vaziza::Lua
