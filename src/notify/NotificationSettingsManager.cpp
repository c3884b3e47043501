/*
 * Keeps the user's notification settings in two states, as wished and as the servers last
 * confirmed them, and brings the two together. A fetch updates the confirmed set; Change replaces
 * the wished one, tells the listeners and starts _sending, which calls Send once things are quiet.
 * Send sends the whole set and takes over what the servers answer. Both fetch and send compare
 * _wishes before and after the wait, so that an answer doesn't overwrite a newer wish.
 */
#include "notify/NotificationSettingsManager.h"

#include "core/signals/AppSignals.h"
#include "net/LookAnew.h"
#include "net/WireRead.h"

namespace Vaziza {

MODULE_CLASS(NotificationSettingsManager)

namespace user = fbs::networking::socket::user;

const NotificationSetting* NotificationSettings::Find(std::string_view identifier) const {
  for (auto& group : Groups) {
    auto found = std::ranges::find(group.Settings, identifier, &NotificationSetting::Identifier);
    // The pointer leads into Groups, so it is good only as long as these settings live unchanged.
    if (found != group.Settings.end()) return &*found;
  }
  return nullptr;
}

void NotificationSettings::Set(std::string_view identifier, NotificationSetting::Value value) {
  for (auto& group : Groups) {
    for (auto& setting : group.Settings) {
      // No stop at the first match: an identifier may stand in several groups, and all of them
      // must agree with what Find returns.
      if (setting.Identifier == identifier) setting.Current = value;
    }
  }
}

bool NotificationSettings::AreNotificationsOff() const {
  auto isOff = [](auto& setting) { return setting.Current == NotificationSetting::Value::Off; };
  // Without groups all_of is true, so an empty set counts as off even with both switches on.
  return (!PushEnabled && !InAppEnabled) ||
         std::ranges::all_of(Groups, [&](auto& group) { return std::ranges::all_of(group.Settings, isOff); });
}

namespace {

template <class Response>
Ref<const NotificationSettings> Read(const Response& response) {
  return std::make_shared<NotificationSettings>(NotificationSettings{
      .PushEnabled = response.push_enabled(),
      .InAppEnabled = response.in_app_enabled(),
      .SmsOptedIn = response.sms_opted_in(),
      .Groups = ReadAll(response.settings(), [](const fbs::user::NotificationSettingGroup& group) {
        return NotificationSettingGroup{
            flatbuffers::GetString(group.name()),
            ReadAll(group.settings(), [](const fbs::user::NotificationSettingV2& setting) {
              return NotificationSetting{.Identifier = flatbuffers::GetString(setting.identifier()),
                                         .DisplayName = flatbuffers::GetString(setting.display()),
                                         .Example = flatbuffers::GetString(setting.example()),
                                         .AllowedValues = setting.allowed_values(),
                                         .Current = setting.value()};
            })};
      })});
}

}  // namespace

Task<> NotificationSettingsManager::LoadAsync(Ref<AsyncContext>) {
  _sending.OnReady = [this] {
    Async::Run([this] { return Send(); });
  };
  ListenWhileLoaded<Signals::SessionEnd>([this](auto& end) {
    if (end.UserLeft()) Forget();
  });
  co_return;
}

void NotificationSettingsManager::Forget() {
  _sending.Stop();
  _settings = _confirmed = nullptr;
}

void NotificationSettingsManager::Set(Ref<const NotificationSettings> settings) {
  _settings = std::move(settings);
  Signal::Dispatch(NotificationSettingsUpdated{_settings});
}

Task<Ref<const NotificationSettings>> NotificationSettingsManager::GetNotificationSettingsAsync() {
  return _changes.Once("fetch", [this]() -> Task<Ref<const NotificationSettings>> {
    const int wishes = _wishes;
    WireBuilder builder;
    auto request = user::CreateGetNotificationSettingsRequest(builder);
    const auto response =
        co_await _session->Send<user::GetNotificationSettingsResponse>(std::move(builder), request);
    _confirmed = Read(*response);
    // If _wishes went from 3 to 4 while the request was under way, only _confirmed takes the
    // answer, and the caller gets the wished settings.
    if (wishes == _wishes) Set(_confirmed);
    co_return _settings;
  });
}

Task<Ref<const NotificationSettings>> NotificationSettingsManager::LoadCachedNotificationSettingsAsync() {
  if (_settings) co_return _settings;
  co_return co_await GetNotificationSettingsAsync();
}

void NotificationSettingsManager::Change(const std::function<void(NotificationSettings&)>& change) {
  // Without settings there is nothing to change, and the wish is dropped; UpdateSmsOptInAsync
  // loads them first for that reason.
  if (!_settings) return;
  auto wished = std::make_shared<NotificationSettings>(*_settings);
  change(*wished);
  ++_wishes;
  _sending.Start();
  Set(std::move(wished));
}

Task<> NotificationSettingsManager::UpdateSmsOptInAsync(bool optIn) {
  co_await LoadCachedNotificationSettingsAsync();
  Change([=](auto& settings) { settings.SmsOptedIn = optIn; });
  // Change has started the delay, which is stopped so that the same set isn't sent twice. Earlier
  // wishes that still waited go along, as Send takes the whole set.
  _sending.Stop();
  co_await Send();
}

// The whole set, one after the other: an older one that comes later would bring back what it says.
Task<> NotificationSettingsManager::Send() {
  return _changes.InTurn("settings", [this]() -> Task<> {
    // Read only when the turn comes, so a send that had to wait takes the latest wishes.
    const auto wished = _settings;
    const int wishes = _wishes;
    if (!wished) co_return;
    WireBuilder builder;
    // FlatBuffers can't nest, so the texts and values are written before the request that refers
    // to them.
    std::vector<flatbuffers::Offset<user::SetNotificationSettingValue>> values;
    for (auto& group : wished->Groups) {
      for (auto& setting : group.Settings) {
        values.push_back(
            user::CreateSetNotificationSettingValue(builder, builder.Text(setting.Identifier), setting.Current));
      }
    }
    auto request = user::CreateSetNotificationSettingsRequest(builder, wished->PushEnabled, wished->InAppEnabled,
                                                              builder->CreateVector(values), wished->SmsOptedIn);
    try {
      auto change = _session->Send<user::SetNotificationSettingsResponse>(std::move(builder), request);
      const auto response =
          co_await OrLookAnew(_changes, std::move(change), [this] { return GetNotificationSettingsAsync(); });
      _confirmed = Read(*response);
    } catch (...) {
      // Back to what the servers have, unless there is a newer wish, whose own send will decide,
      // or Forget has emptied the settings. The caller still gets the error.
      if (wishes == _wishes && _settings) Set(_confirmed);
      throw;
    }
    if (wishes == _wishes) Set(_confirmed);
  });
}

}  // namespace Vaziza
