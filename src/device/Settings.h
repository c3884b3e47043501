#pragma once
#include "core/signals/AppSignals.h"
#include "device/SettingsRecords.h"
#include "device/Taptic.h"

namespace Vaziza {

enum class GraphicsQuality { Quality, Default, Performance };
enum class RenderGraphicsQuality { High, Low };
enum class RenderScale { Low, Medium, High };
enum class Appearance { None, System, Dark, Light };
ENUM_NAMES(GraphicsQuality, Quality, Default, Performance)
ENUM_NAMES(RenderGraphicsQuality, High, Low)
ENUM_NAMES(RenderScale, Low, Medium, High)
ENUM_NAMES(Appearance, None, System, Dark, Light)
void IsKeptAsNumber(GraphicsQuality);
void IsKeptAsNumber(RenderGraphicsQuality);

struct ReconnectInfo;  // the rooms have it

// A text that no log, report or ordinary file may hold.
class SecretSetting {
 public:
  using Text = std::optional<std::string>;
  constexpr SecretSetting(std::string_view key, void (*written)(const Text& now)) : _key(key), _written(written) {}
  Text Get() const;
  void Set(const Text& value) const;

 private:
  std::string_view _key;
  void (*_written)(const Text& now);
};

// All that the client remembers about its user and itself between two runs. The settings work without the module, which
// keeps what the server says about them for as long as the program runs. Main thread.
class Settings final : public ModuleOf<Settings> {
  using Text = std::optional<std::string>;
  using Texts = std::vector<std::string>;
  using Time = std::optional<Clock::Utc>;

  static float ToVolume(float value) { return std::clamp(value, 0.0f, 1.0f); }
  static float ToAudible(float value) { return value > 0 ? value : 1; }
  static void MusicVolumeWritten(const float& before, const float& now);
  static void SoundVolumeWritten(const float& before, const float& now);
  static void VideoVolumeWritten(const float& before, const float& now);
  static void HapticFeedbackWritten(const bool&, const bool& now) { Taptic::TapticsOn = now; }
  static void AutoTranslateWritten(const bool&, const bool&) {
    Signal::Dispatch(Signals::AutoTranslateVwChatsChanged());
  }
  static void RemoteEnvironmentWritten(const std::string&, const std::string& now);
  static void UserIdWritten(const Text&, const Text& now);
  static void SessionTokenWritten(const Text& now);
  static void RenderScaleWritten(const Vaziza::RenderScale&, const Vaziza::RenderScale&) {
    Signal::Dispatch(Signals::PerformanceSettingChanged());
  }
  struct OfUser {
    explicit OfUser(void (*forget)());
  };
  template <class T>
  static void PerformanceWritten(const T& before, const T& now) {
    if (before != now) Signal::Dispatch(Signals::PerformanceSettingChanged());
  }

 public:
// Whoever signs in next on this device finds it as it is,
#define SETTING(Type, Name, ...) static constexpr Setting<Type> Name{__VA_ARGS__}
// or nothing of it, because it belongs to the one before.
#define USER_SETTING(Type, Name, Key) \
  SETTING(Type, Name, Key);           \
  static inline const OfUser Name##OfUser{[] { Name.Set({}); }}

  // Sound
  static constexpr float DefaultVolume = 1, ReducedVolume = 0.7f;
  SETTING(float, MusicVolume, "Vaziza.Audio.MusicVolume", 1, {ToVolume, MusicVolumeWritten});
  SETTING(float, SoundVolume, "Vaziza.Audio.SoundVolume", 1, {ToVolume, SoundVolumeWritten});
  SETTING(float, VideoVolume, "Vaziza.Audio.VideoVolume", 1, {ToVolume, VideoVolumeWritten});
  SETTING(float, VoiceCallsVolume, "Vaziza.Audio.VoiceCallsVolume", 1, {ToVolume});
  SETTING(float, VoiceChannelsVolume, "Vaziza.Audio.VoiceChannelsVolume", 1, {ToVolume});
  SETTING(float, PreviousMusicVolume, "Vaziza.Audio.PreviousMusicVolume", 1, {ToAudible});  // to go back to
  SETTING(float, PreviousSoundVolume, "Vaziza.Audio.PreviousSoundVolume", 1);
  SETTING(bool, HapticFeedback, "Vaziza.Audio.HapticFeedback", true, {nullptr, HapticFeedbackWritten});
  static inline bool IsMusicMutedOnStartup = false;
  static bool AreSoundEffectsMuted() { return SoundVolume.Get() <= 0; }
  static bool AreVideosMuted() { return s_areVideosMuted; }
  static void MuteMusic(bool muted) { MusicVolume.Set(muted ? 0 : PreviousMusicVolume.Get()); }
  static void MuteVideos(bool muted);  // until the next start, whatever their volume

  // Pictures and speed
  SETTING(Vaziza::GraphicsQuality, GraphicsQuality, "Vaziza.Performance.GraphicsQuality",
          Vaziza::GraphicsQuality::Default, {nullptr, PerformanceWritten<Vaziza::GraphicsQuality>});
  SETTING(RenderGraphicsQuality, CustomRenderGraphicsQuality, "Vaziza.Performance.CustomRenderGraphicsQuality",
          RenderGraphicsQuality::High, {nullptr, PerformanceWritten<RenderGraphicsQuality>});
  SETTING(int32_t, CustomTargetFrameRate, "Vaziza.Performance.CustomTargetFrameRate", -1,
          {nullptr, PerformanceWritten<int32_t>});
  SETTING(Vaziza::RenderScale, RenderScale, "Vaziza.Performance.RenderScale", Vaziza::RenderScale::High,
          {nullptr, RenderScaleWritten});
  SETTING(bool, ForcePortraitUI, "Vaziza.Performance.ForcePortrait");
  SETTING(int32_t, WindowWidth, "Vaziza.Window.Width");  // as it was left, in units; 0: there was none yet
  SETTING(int32_t, WindowHeight, "Vaziza.Window.Height");
  SETTING(bool, WindowMaximized, "Vaziza.Window.Maximized");
  SETTING(bool, AudioPostProcessing, ".Vaziza.Performance.AudioPostProcessing", true);
  SETTING(bool, CachingEnabled, ".Vaziza.CachingEnabled", true);

  // Who signs in, where, with what
  SETTING(std::string, RemoteEnvironment, "Vaziza.RemoteEnvironment", "Production",
          {nullptr, RemoteEnvironmentWritten});
  SETTING(Text, LoginUserId, ".Login.UserId", {}, {nullptr, UserIdWritten});
  static constexpr SecretSetting LoginSessionToken{".Login.SessionToken", SessionTokenWritten};
  SETTING(Text, LoginUsername, ".Login.Username");
  SETTING(bool, FirstUserLogin, ".Vaziza.FirstUserLogin");
  SETTING(bool, ImmediateSignOut, ".Vaziza.Developer.ImmediateSignOut");
  SETTING(bool, FirstLoginAfterMigration, "Vaziza.FirstLoginAfterMigration");
  SETTING(int32_t, LastMigrationVersion, "Vaziza.LastMigrationVersion");
  static constexpr SecretSetting DeviceId{"Vaziza.DeviceId", nullptr};  // signs in without a password
  SETTING(Text, VendorId, "Vaziza.AmplitudeId");
  SETTING(Text, VendorIdOverride, "Vaziza.VendorIdOverride");
  SETTING(Text, IDFA, "Vaziza.IDFA");
  SETTING(Text, IDFV, "Vaziza.IDFV");
  SETTING(Text, AID, "Vaziza.AID");
  SETTING(Text, GAID, "Vaziza.GAID");
  SETTING(Text, ASID, "Vaziza.ASID");
  static bool HasValidLoginInfo();
  static std::string GetUserIdKey() { return "Login.UserId"; }
  static std::string GetSessionTokenKey() { return "Login.SessionToken"; }
  static std::string GetRemoteEnvironmentKey() { return "Vaziza.RemoteEnvironment"; }
  static std::string GetEnvironmentLocalSetting(std::string_view name);
  static void ClearUserData();  // of a user who signed out, was suspended or deleted

  // Languages, as codes
  SETTING(Text, Language, "Vaziza.Language");
  SETTING(Text, InputLanguage, "Vaziza.InputLanguage");
  SETTING(Texts, ContentLanguages, "Vaziza.ContentLanguages");
  SETTING(bool, ShownContentLanguagePicker, "Vaziza.ShownContentLanguagePicker");
  static inline Texts AvailableContentLanguages, SelectedContentLanguages;  // as of the session's begin
  static void UpdateSelectedContentLanguages(Texts languages);

  // What was shown, and need not be again
  SETTING(bool, ShownPushNotificationsPrompt, "Vaziza.ShownPushNotificationsPrompt");
  SETTING(bool, DismissedPushNotificationsHint, "Vaziza.DismissedPushNotificationsHint");
  USER_SETTING(bool, ShownSafetyPopupInVw, "Vaziza.VwSafetyPopupShown");
  USER_SETTING(bool, ShownSafetyPopupInFeed, "Vaziza.VwFeedSafetyPopupShown");
  USER_SETTING(bool, ShownSafetyPopupInInbox, "Vaziza.InboxSafetyPopupShown");
  USER_SETTING(bool, ShownSafetyPopupToVoiceHost, "Vaziza.VoiceHostSafetyPopupShown");
  USER_SETTING(bool, ShownSafetyPopupToVoiceSpeaker, "Vaziza.VoiceSpeakerSafetyPopupShown");
  USER_SETTING(bool, ShownSafetyPopupForVoiceCalls, "Vaziza.VoiceCallsSafetyPopupShown");
  SETTING(bool, ShownUpgradedClosetPopup, "Vaziza.ShownUpgradedClosetPopup");
  USER_SETTING(bool, RoomSubscriptionInfoShown, "Vaziza.RoomSubscriptionInfoShown");
  SETTING(bool, WonGiftPopupShown, "Vaziza.GiftWonPopupShown");
  SETTING(bool, ShouldShowTravelIndicator, "Vaziza.ShouldShowTravelIndicator");
  USER_SETTING(bool, SeenReferrals, "Vaziza.SeenReferrals");
  SETTING(bool, ShownDonateHint, "Vaziza.Event.ShownDonateHint");
  SETTING(bool, ShownStyleHint, "Vaziza.Event.ShownStyleHint");
  SETTING(bool, ShownPrankHint, "Vaziza.Event.ShownPrankHint");
  SETTING(Text, LastWhatsNewPostId, "Vaziza.LastWhatsNewPostId");
  USER_SETTING(Text, LastRevealedCampaignId, ".Vaziza.LastRevealedCampaignId");
  SETTING(Texts, LastSeenDirectoryCarouselEntryIds, "Vaziza.LastSeenDirectoryCarouselEntryIds");
  SETTING(Texts, VoiceHintShownAddresses, "Vaziza.VoiceHintShown");
  USER_SETTING(ExactTime, LastActivityTabOpen, "Vaziza.Activity.LastOpen");
  SETTING(bool, FirstRunReported, ".FirstRun");
  SETTING(bool, RatedTheApp, ".RatedTheApp");
  SETTING(Clock::Utc, LastStoreReviewPromptTime, ".LastStoreReviewPromptTimestamp");
  USER_SETTING(Time, LastEmailVerificationSentTime, ".Vaziza.LastEmailVerificationSentTimestamp");

  // How the user likes it
  SETTING(Vaziza::Appearance, Appearance, "Vaziza.Appearance");
  USER_SETTING(bool, DoubleTapToHideUI, "Vaziza.DoubleTapToHideUI");
  SETTING(bool, UsePassthroughVideoPreset, "Vaziza.UsePassthroughVideoPreset");
  SETTING(bool, HomeSpawn, "Vaziza.HomeSpawn", true);
  SETTING(bool, AutoTranslateVwChats, "Vaziza.AutoTranslateVwChats", true, {nullptr, AutoTranslateWritten});
  SETTING(bool, ShowGrabMultiSpinConfirmation, "Vaziza.EnableGrabMultiSpinConfirmation", true);
  SETTING(bool, ForceSummaryMultiSpinConfirmation, "Vaziza.ForceSummaryMultiSpinConfirmation", true);
  SETTING(int32_t, DontAskToWearPurchasedItemDate, "Vaziza.DontAskToWearPurchasedItemDay");  // 20240307
  SETTING(int32_t, SeasonUnfoldingSpeed, "Vaziza.SeasonUnfoldingSpeed", 25);
  USER_SETTING(Text, EmojiUsage, "Vaziza.Emoji.Usage");
  SETTING(std::string, SelectedWebcam, "Vaziza.SelectedWebcam");
  SETTING(std::optional<FilePaths>, PreviousFileSavePaths, "Vaziza.PreviousFileSavePaths");
  USER_SETTING(TextMap, Drafts, "Vaziza.Drafts");                  // what was written and not sent, by where
  USER_SETTING(TextMap, UnsentMessages, "Vaziza.UnsentMessages");  // conversation and text, by when they were written
  static std::string Draft(const std::string& place);
  static void SetDraft(const std::string& place, const std::string& text);
  static void DontAskToWearPurchasedItemAgainToday();
  static bool ShouldAskToWearPurchasedItemToday();
  static inline bool PinEnabled = false, ShowEnablePinWarning = false;  // as of the session's begin

  // Shopping
  USER_SETTING(PurchaseTimes, LimitedItemPurchases, "Shop.LimitedItemPurchases");
  SETTING(TextMap, CachedSalePurchases, "Vaziza.CachedSalePurchases");   // sales by transaction: shop/PurchaseJournal.h
  SETTING(TextMap, PurchaseBuyers, "Vaziza.PurchaseBuyers");             // ids of users, likewise
  SETTING(TextMap, GachaIntroVideoSeen, "Vaziza.GachaIntroVideoSeen");  // addresses of videos by gacha
  SETTING(bool, PurchasedFirstIap, ".FirstIapPurchase");
  USER_SETTING(Clock::Utc, LastVisitedLuckyWheel, ".Vaziza.Shop.LastVisitedLuckyWheel");
  USER_SETTING(Clock::Utc, LastVisitedDailyGifts, ".Vaziza.Shop.LastVisitedDailyGifts");
  static void SaveLimitedItemPurchase(std::string_view collectionId, int sectionIndex, int offerIndex);
  static Time GetLimitedItemPurchaseDateTime(std::string_view collectionId, int sectionIndex, int offerIndex);
  static void CacheSalePurchase(const std::string& transactionId, const std::string& saleId);
  static void RemoveSalePurchaseFromCache(const std::string& transactionId);
  static Text GetGachaVideoSeen(const std::string& gachaId);
  static void SetGachaVideoSeen(const std::string& gachaId, const std::string& videoUrl);

  // Records of other areas
  template <class R = Vaziza::ReconnectInfo>
  static constexpr Setting<std::optional<R>> ReconnectInfo{"Vaziza.ReconnectInfo"};  // Settings::ReconnectInfo<>
  USER_SETTING(std::optional<Vaziza::NewUserJourneyState>, NewUserJourneyState, "Vaziza.NewUserJourneyState");
  SETTING(std::optional<Vaziza::TimeSpent>, TimeSpent, "Vaziza.TimeSpent");
  SETTING(std::optional<Vaziza::FirstSeenAnalyticsData>, FirstSeenAnalyticsData, "Vaziza.FirstSeenAnalyticsData");
  SETTING(std::optional<Vaziza::RetentionStats>, RetentionStats, "Vaziza.RetentionStats");

  // For developers
  SETTING(bool, ArtBuild, ".Vaziza.ArtBuild");
  SETTING(bool, DisableImageLoading, "Vaziza.Developer.DisableImageLoading");
  SETTING(bool, AllowRecordingGesture, "Vaziza.Developer.AllowRecordingGesture");
  SETTING(bool, EditorLandscapeUI, "Vaziza.Developer.EditorLandscapeUI");
  SETTING(int32_t, AnimationScale, "Vaziza.Developer.PrefsAnimationScale", 1);
  USER_SETTING(bool, HiddenSpectator, "Vaziza.Developer.HiddenSpectator");  // only moderators can switch it off again
  SETTING(bool, ShowDeletedPosts, "Vaziza.Developer.ShowDeletedPosts", true);
#undef SETTING
#undef USER_SETTING

  Task<> LoadAsync(Ref<AsyncContext> context) override;
  void Unload() override;

 private:
  static void OnSessionMetadata(const fbs::user::UserSessionMetadata& user);

  static inline bool s_areVideosMuted = false;
};

}  // namespace Vaziza
