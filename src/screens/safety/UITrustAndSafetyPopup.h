/*
 * A caller describes the popup with a Config, made by one of the static factories, and hands it to
 * Open, with an action to follow if it wants one. Each inline factory sets the type and the fields
 * that go with it, and the rest keep their defaults: no reason, 0 seconds, no URL.
 */
#pragma once
#include "net/NetworkExceptions.h"
#include "ui/UIView.h"
#include "ui/texts/Countdown.h"

namespace Vaziza::UI {

class UILabel;

// The one popup that tells of the rules, and of what moderators decided about the account:
//
//   UITrustAndSafetyPopup::Open(UITrustAndSafetyPopup::Config::Inbox(), [this] { FocusInput(); });
class UITrustAndSafetyPopup : public UIView {
  VIEW(UITrustAndSafetyPopup)

 public:
  struct Config {
    // Values count up from 0, so InboxFirstUse is 0 and LockedVerifyAge is 14; one put in the
    // middle shifts all after it.
    enum class PopupType : int32_t {
      InboxFirstUse, VwChatFirstUse, FeedPostFirstUse, VoiceHostFirstUse, VoiceSpeakerFirstUse, Warning, Suspended,
      Banned, Muted, VoiceCallFirstUse, SuspendVerifyAge, VerifyAgeSuccess, VerifyAgeUnderage, VerifyAgeError,
      LockedVerifyAge,
    };
    PopupType Type;
    std::string Reason{};
    int32_t EndsIn = 0;  // seconds
    std::string VerifyAgeUrl{};

    // The braces fill Type, Reason, EndsIn and VerifyAgeUrl in the order of their declaration, so
    // that order must stay.
    static Config Inbox() { return {PopupType::InboxFirstUse}; }
    static Config VirtualWorld() { return {PopupType::VwChatFirstUse}; }
    static Config VoiceSpeaker() { return {PopupType::VoiceSpeakerFirstUse}; }
    static Config VoiceCallFirstUse() { return {PopupType::VoiceCallFirstUse}; }
    static Config VerifyAgeSuccess() { return {PopupType::VerifyAgeSuccess}; }
    static Config VerifyAgeUnderage() { return {PopupType::VerifyAgeUnderage}; }
    static Config VerifyAgeError() { return {PopupType::VerifyAgeError}; }
    static Config VerifyAge() { return {PopupType::LockedVerifyAge}; }
    static Config UserWarning(std::string reason) { return {PopupType::Warning, std::move(reason)}; }
    // A mute of one hour passes 3600 and leaves VerifyAgeUrl empty.
    static Config UserMute(std::string reason, int32_t endsIn) {
      return {PopupType::Muted, std::move(reason), endsIn};
    }
    // The type here is the networking enum, not PopupType.
    static Config UserSuspension(std::string reason, int32_t endsIn, fbs::networking::SuspensionType type,
                                 std::string verifyAgeUrl);
  };

  // The action follows when the user has confirmed it, and only then.
  static Ref<UIView> Open(const Config& config, std::function<void()> onConfirm = {});

 private:
  void Show(const Config& config);

  BIND(UILabel, _subtitle);
  BIND(VisualElement, _bulletsContainer);
  BIND(UILabel, _timer);
  BIND(UILabel, _reason);
  BIND(UILabel, _footer);
  Countdown _countdown;
};

}  // namespace Vaziza::UI
