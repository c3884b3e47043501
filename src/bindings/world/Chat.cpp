/*
 * Binds the chat service and its channels to Lua. Events are pushed by PushChatEvent, the bubble
 * colours are read and written through Hue, and the display methods gather colours and sound into
 * a ChatLook before they call the service. The forms of a display method are told apart by the
 * types of their arguments, so their order and types matter when one is added. Video calls go to
 * the VoiceManager if there is one, while StartBroadcasting only opens a dialog.
 */
#include "device/audio/AudioShader.h"
#include "l10n/strings/bindings/world.h"
#include "rooms/voice/VoiceManager.h"
#include "screens/worlds/UIService.h"
#include "scripting/Binding.h"
#include "ui/texts/UILabel.h"
#include "world3d/ChatService.h"

namespace Vaziza::Lua {

namespace {

using Channel = ChatService::Channel;
using Sound = Ref<AudioShader>;

// The event is a template argument, so each event of the service gets a plain function of its own
// that Raw can bind.
template <auto event>
int PushChatEvent(State* state) {
  auto* chat = Convert<ChatService*>::Get(state, 1);
  // The service is the first value on the Lua stack. It is checked here because the next line
  // reaches through the pointer.
  if (!chat) throw MissingSelf();
  (chat->*event).Push(state);
  // Tells Lua that one value, the event just pushed, is the result.
  return 1;
}

template <auto color>
struct Hue {  // none: what is usual
  // The member pointer picks the colour at compile time: white behind black text by default, and a
  // pair of its own for the user's bubbles. The last branch takes whatever is not named before it,
  // so a fifth Hue would get the SelfFont colour unless it has a branch too.
  static constexpr Color Usual = color == &ChatService::DefaultBackground ? Color{1, 1, 1, 1}
                                 : color == &ChatService::DefaultFont     ? Color{0, 0, 0, 1}
                                 : color == &ChatService::SelfBackground  ? Color{0.157f, 0.153f, 0.176f, 1}
                                                                          : Color{0.521f, 0.38f, 1, 1};
  // Reading does not fill the member: it stays empty until a script sets it, and the service can
  // still tell an unset colour from a chosen one.
  static Color Get(ChatService& self) { return (self.*color).value_or(Usual); }
  // Always stores a colour, even one equal to the usual, so these properties offer no way back to
  // an empty member.
  static void Set(ChatService& self, Color value) { self.*color = value; }
};
using DefaultBackground = Hue<&ChatService::DefaultBackground>;
using DefaultFont = Hue<&ChatService::DefaultFont>;
using SelfBackground = Hue<&ChatService::SelfBackground>;
using SelfFont = Hue<&ChatService::SelfFont>;

// The sound members keep the defaults that ChatLook gives them.
ChatLook LookOf(Color background, Color font) { return {.background = background, .font = font}; }
// The counterpart for sound alone: the colours keep their defaults. If no sound is given, the flag
// is still passed on as it came, with a null sound beside it.
ChatLook LookOf(bool overridesSound, const std::optional<Sound>& sound) {
  return {.overridesSound = overridesSound, .sound = sound.value_or(nullptr)};
}
// Filled by position, so this depends on ChatLook declaring background, font, overridesSound and
// sound in that order.
ChatLook LookOf(Color background, Color font, bool overridesSound, const std::optional<Sound>& sound) {
  return {background, font, overridesSound, sound.value_or(nullptr)};
}

// Nobody has a camera here. Who would go live hears of that, and scripts of worlds go on.
void StartBroadcasting(ChatService&) {
  // No voice or video code is called here; the one button closes the matter with an okay.
  ScriptWorld::Here().Part<UI::UIService>().OpenDialog({.Title = Strings::broadcast_camera_settings,
                                                        .Icon = UI::UIGenericMenu::IconType::LiveBroadcast,
                                                        .Content = Engine::Make<UI::UILabel>(Strings::not_available),
                                                        .Buttons = {{.Text = Strings::okay}}},
                                                       {}, nullptr);
}
template <void (VoiceManager::*change)(bool), bool on>
void ChangeVideo(ChatService&) {
  // Without a voice manager the call does nothing and the script goes on. The switch is part of
  // the template: DisableVideo is EnableVideo called with false.
  if (auto* voices = Module::TryGet<VoiceManager>()) (voices->*change)(on);
}

// The key allJoinedChannels gives the same list as joinedChannels, but is bound as a static.
const Bound chat = Bind<ChatService>("Chat").Class("ChatService").Service()
    .Raw<&PushChatEvent<&ChatService::ChannelDestroyed>>(TypeEntry::Getters, "ChannelDestroyed")
    .Raw<&PushChatEvent<&ChatService::PlayerJoinedChannel>>(TypeEntry::Getters, "PlayerJoinedChannel")
    .Raw<&PushChatEvent<&ChatService::PlayerLeftChannel>>(TypeEntry::Getters, "PlayerLeftChannel")
    .Raw<&PushChatEvent<&ChatService::TextMessageReceivedHandler>>(TypeEntry::Getters, "TextMessageReceivedHandler")
    .Raw<&PushChatEvent<&ChatService::WhisperReceivedHandler>>(TypeEntry::Getters, "WhisperReceivedHandler")
    .Getter<"activeChannel", &ChatService::ActiveChannel>()
    .Getter<"allChannels", &ChatService::AllChannels>()
    .Getter<"joinedChannels", &ChatService::JoinedChannels>()
    .Getter<"slowModeEnabled", &ChatService::SlowModeEnabled>()
    .Getter<"slowModeTimeout", &ChatService::SlowModeTimeout>()
    .Field<"chatBubbleSound", &ChatService::ChatBubbleSound>()
    .Field<"chatSentSound", &ChatService::ChatSentSound>()
    .Field<"overrideChatBubbleSound", &ChatService::OverrideChatBubbleSound>()
    .Property<"defaultChatBubbleBackgroundColor", &DefaultBackground::Get, &DefaultBackground::Set>()
    .Property<"defaultChatBubbleFontColor", &DefaultFont::Get, &DefaultFont::Set>()
    .Property<"selfChatBubbleBackgroundColor", &SelfBackground::Get, &SelfBackground::Set>()
    .Property<"selfChatBubbleFontColor", &SelfFont::Get, &SelfFont::Set>()
    .Static<"allJoinedChannels", [](ChatService& self) { return self.JoinedChannels(); }>()

    .Method<"GetChannel", [](ChatService& self, std::string name) { return self.GetChannel(name); }>()
    .Method<"GetLiveVoiceChannelId", [](ChatService& self) {
      const auto id = self.GetLiveVoiceChannelId();
      // A missing id reaches the script as an empty OrNil and not as an empty string, so the two
      // can be told apart.
      return id ? OrNil<std::string>(*id) : OrNil<std::string>();
    }>()
    .Method<"OverrideVoiceChannel", [](ChatService& self, Channel channel, std::string id) {
      self.OverrideVoiceChannel(channel, std::move(id));
    }>()
    .Method<"StartBroadcasting", &StartBroadcasting>()
    .Method<"StopBroadcasting", &ChangeVideo<&VoiceManager::Broadcast, false>>()
    .Method<"EnableVideo", &ChangeVideo<&VoiceManager::EnableVideo, true>>()
    .Method<"DisableVideo", &ChangeVideo<&VoiceManager::EnableVideo, false>>()
    .Method<"ApplyVideoToSurface", [](ChatService&, std::string, Engine::Node*) {
      // The arguments are taken and dropped, so a script that calls this gets a notice, not an
      // error.
      SayOnce("ApplyVideoToSurface", "has no pictures of anybody");
    }>()
    .Method<"DisplayBotMessage", [](ChatService& self, std::string name, std::string message, Transform place, Ref<Player> to) {
      self.DisplayBotMessage(name, message, place.node, to);
    }>()
    .Method<"DisplayChatBubble",
            [](ChatService& self, Transform place, std::string message, std::string name, Color background, Color font) {
              // Two colours and nothing after them: the sound is left as ChatLook has it.
              self.DisplayChatBubble(place.node, message, name, LookOf(background, font));
            },
            [](ChatService& self, Transform place, std::string message, std::string name, Color background, Color font,
               bool overridesSound, std::optional<Sound> sound) {
              self.DisplayChatBubble(place.node, message, name, LookOf(background, font, overridesSound, sound));
            },
            [](ChatService& self, Transform place, std::string message, std::string name, bool overridesSound,
               std::optional<Sound> sound) {
              // A boolean in the fourth place, where the forms above expect a colour, leads here.
              self.DisplayChatBubble(place.node, message, name, LookOf(overridesSound, sound));
            },
            [](ChatService& self, Transform place, std::string message, std::optional<std::string> name) {
              // The plain form passes no look at all, and a missing name becomes an empty one.
              self.DisplayChatBubble(place.node, message, name.value_or(""));
            }>()
    .Method<"DisplayTextMessage",
            [](ChatService& self, Channel channel, Ref<Player> from, std::string message, std::string language,
               Color background, Color font) {
              // The fifth argument decides among these forms: a colour leads to the first two, a
              // boolean to the third, and a string or nothing to the last.
              self.DisplayTextMessage(channel, from, message, language, LookOf(background, font));
            },
            [](ChatService& self, Channel channel, Ref<Player> from, std::string message, std::string language,
               Color background, Color font, bool overridesSound, std::optional<Sound> sound) {
              self.DisplayTextMessage(channel, from, message, language, LookOf(background, font, overridesSound, sound));
            },
            [](ChatService& self, Channel channel, Ref<Player> from, std::string message, std::string language,
               bool overridesSound, std::optional<Sound> sound) {
              self.DisplayTextMessage(channel, from, message, language, LookOf(overridesSound, sound));
            },
            [](ChatService& self, Channel channel, Ref<Player> from, std::string message,
               std::optional<std::string> language, std::optional<std::string> original) {
              // Only this form takes the original text. DisplayTextMessage(channel, from, "hi")
              // passes "en" as the language, a default look and an empty original.
              self.DisplayTextMessage(channel, from, message, language.value_or("en"), {}, original.value_or(""));
            }>();

// Only isActive and isJoined are bound as fields; the other values are getters.
const Bound channel = Bind<ChannelInfo>("ChannelInfo")
    .Getter<"activePlayers", &ChannelInfo::activePlayers>()
    .Getter<"allowsText", &ChannelInfo::allowsText>()
    .Getter<"allowsVoice", &ChannelInfo::allowsVoice>()
    .Getter<"channelId", &ChannelInfo::ChannelId>()
    .Field<"isActive", &ChannelInfo::isActive>()
    .Field<"isJoined", &ChannelInfo::isJoined>()
    .Getter<"isWhisperChannel", &ChannelInfo::IsWhisperChannel>()
    .Getter<"maxVolumeDistance", &ChannelInfo::maxVolumeDistance>()
    .Getter<"minVolumeDistance", &ChannelInfo::minVolumeDistance>()
    .Getter<"name", &ChannelInfo::name>()
    .Getter<"players", &ChannelInfo::players>()
    .Getter<"priority", &ChannelInfo::priority>()
    .Getter<"proximityChatEnabled", &ChannelInfo::ProximityChatEnabled>()
    .Method<"IsPlayerActiveChannel", [](ChannelInfo& self, Player* player) { return self.IsPlayerActiveChannel(player); }>()
    .Method<"IsPlayerInChannel", [](ChannelInfo& self, Player* player) { return self.IsPlayerInChannel(player); }>();

}  // namespace

}  // namespace Vaziza::Lua
