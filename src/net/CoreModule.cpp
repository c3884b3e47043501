/*
 * Gathers what the servers want to know about device and program, writes it into a FlatBuffers
 * table and answers their question for it. The question arrives as a signal while the module is
 * loaded; AnswerQuestion then awaits DescribeClientAsync, looks for the session and sends what
 * AppendMetadata wrote. Beside that, a check at the end of each frame reports changed screen
 * sizes, and small helpers read and write settings.
 */
#include "net/CoreModule.h"

#include "core/Async.h"
#include "core/CountryUtils.h"
#include "core/Log.h"
#include "core/ObjectId.h"
#include "core/signals/AppSignals.h"
#include "device/AppInfo.h"
#include "device/DeviceUtility.h"
#include "device/INativePluginManager.h"
#include "device/SettingsStore.h"
#include "net/Envelope.h"
#include "net/ISession.h"

namespace Vaziza {

MODULE_CLASS(CoreModule)

namespace {

using Text = ClientDescription::Text;
namespace system = fbs::networking::socket::system;

// What the system has not answered after a few seconds is left out, or nobody could sign in.
Task<Text> AskAtMost(double seconds, Task<Text> answer) {
  TaskSource<Text> source;
  // The timer and the answer share one source, and whichever finishes it first decides. After the
  // limit the caller gets an empty Text; the question itself isn't cancelled.
  auto limit = Clock::Current().After(seconds, [source]() mutable { source.Finish(); });
  auto forward = [](Task<Text> answer, TaskSource<Text> source) -> Task<> {
    try {
      source.Finish(co_await std::move(answer));
    } catch (...) {
      // A failure counts as no answer, so it doesn't break off the description of the client.
      Log::Exception(std::current_exception());
      source.Finish();
    }
  };
  (void)forward(std::move(answer), source);
  co_return co_await source.GetTask();
}

Text Normalized(const Text& countryCode) {
  return countryCode ? CountryUtils::NormalizeCountryCode(*countryCode) : std::nullopt;
}

Task<> AnswerQuestion() {
  auto client = co_await CoreModule::DescribeClientAsync();
  // Looked up after the wait, which may take seconds in which a session can come or go.
  auto* session = Module::TryGet<ISession>();
  if (!session) co_return Log::Error("CoreModule.AnswerQuestion: there is no session");
  WireBuilder builder;
  auto answer = system::CreateUpdateClientMetadataAnswer(builder, CoreModule::AppendMetadata(builder, client));
  co_await session->SendAsync(WriteRequest(std::move(builder), answer, ObjectId::GenerateNewId().ToString()));
}

}  // namespace

const std::string& CoreModule::ClientVersion() { return AppInfo::Current().Version; }

std::optional<std::string> CoreModule::GetUserDefault(std::string_view key) {
  auto value = SettingsStore::Current().Values.Get<std::string>(key);
  return value && !value->empty() ? value : std::nullopt;
}
bool CoreModule::GetUserDefaultBool(std::string_view key) {
  return SettingsStore::Current().Values.Get<int32_t>(key) == 1;
}
void CoreModule::SetUserDefault(std::string_view key, std::string value) {
  SettingsStore::Current().Values.Set(key, std::move(value));
}

Task<> CoreModule::LoadAsync(Ref<AsyncContext>) {
  // Taken before the watching begins, or the first frame would compare with a size not yet
  // measured.
  _screenSize = Device::Current().ScreenSize();
  WhileLoaded(Engine::FrameLoop::Current().Add(Engine::Phase::EndOfFrame, "ScreenSize", [this] { WatchScreen(); }));
  ListenWhileLoaded<ServerMessage<system::UpdateClientMetadataQuestion>>([](auto&) {
    Async::Run([]() -> Task<> {
      // Asked when the task runs, as the module may have been unloaded since the message.
      if (CoreModule::IsLoaded()) co_await AnswerQuestion();
    });
  });
  co_return;
}

// A change of one side alone counts only once the other side has changed, too: keyboards and bars come and go.
void CoreModule::WatchScreen() {
  auto size = Device::Current().ScreenSize();
  // From 1080x2400 to 1080x2200 nothing happens and 2400 stays remembered; a turn to 2200x1080
  // then differs from it on both sides and is told.
  if (size.x == _screenSize.x || size.y == _screenSize.y) return;
  _screenSize = size;
  Signal::Dispatch(Signals::ScreenSizeChanged{size.x, size.y});
}

Task<ClientDescription> CoreModule::DescribeClientAsync() {
  auto& device = Device::Current();
  ClientDescription client;
  client.OsVersion = device.OperatingSystem();
  client.DeviceName = device.Name();
  client.DeviceModel = device.Model();
  client.IsEmulator = device.IsEmulator();
  client.AndroidId = DeviceUtility::GetAID();
  constexpr double patience = 5;
  // These two run while the store is asked below, so the three limits overlap: about 5 seconds at
  // worst instead of 15.
  auto advertisingId = AskAtMost(patience, DeviceUtility::GetGAID());
  auto appSetId = AskAtMost(patience, DeviceUtility::GetASID());
  // Without the plugins the country codes and the time zone stay none and the offset stays 0.
  if (auto* plugins = Module::TryGet<INativePluginManager>()) {
    client.MobileCountryCode = Normalized(plugins->GetNetworkCountryCode());
    client.TimezoneName = plugins->GetUserTimezoneName();
    client.UtcOffset = plugins->GetUserTimezoneOffsetInHours();
    client.StoreCountryCode = Normalized(co_await AskAtMost(patience, plugins->StoreCountryCodeAsync()));
  }
  client.AdvertisingId = co_await std::move(advertisingId);
  client.AppSetId = co_await std::move(appSetId);
  co_return client;
}

flatbuffers::Offset<fbs::networking::ClientMetadata> CoreModule::AppendMetadata(flatbuffers::FlatBufferBuilder& builder,
                                                                                const ClientDescription& client) {
  // An absent text becomes a null offset, which FlatBuffers leaves out of the table; an empty one
  // is still written.
  auto text = [&](const Text& value) {
    return value ? builder.CreateString(*value) : flatbuffers::Offset<flatbuffers::String>();
  };
  auto& app = AppInfo::Current();
  auto unknown = text("<unknown>"), os = text(app.OS), osVersion = text(client.OsVersion);
  auto deviceName = text(client.DeviceName), deviceModel = text(client.DeviceModel), productId = text(app.ProductId);
  auto vendorId = text(app.VendorId), language = text(app.Language), version = text(app.Version);
  auto mobileCountry = text(client.MobileCountryCode), timezone = text(client.TimezoneName);
  auto country = text(app.CountryCode), storeCountry = text(client.StoreCountryCode);
  auto deviceId = text(DeviceUtility::GetDeviceId()), androidId = text(client.AndroidId);
  auto advertisingId = text(client.AdvertisingId), appSetId = text(client.AppSetId);

  // FlatBuffers doesn't allow a string to be created while a table is open, so each text above
  // must exist before this line. A new text field needs its string up there, too.
  fbs::networking::ClientMetadataBuilder table(builder);
  table.add_os(os);
  table.add_os_version(osVersion);
  table.add_device_name(deviceName);
  table.add_device_model(deviceModel);
  table.add_device_model_identifier(unknown);
  table.add_device_manufacturer(unknown);
  table.add_bundle_id(productId);
  table.add_vendor_id(vendorId);
  table.add_locale(language);
  table.add_mobile_country_code(mobileCountry);
  table.add_utc_offset(client.UtcOffset);
  table.add_timezone_name(timezone);
  table.add_country_code(country);
  table.add_is_emulator(client.IsEmulator);
  table.add_amplitude_device_id(deviceId);
  table.add_aid(androidId);
  table.add_gaid(advertisingId);
  table.add_asid(appSetId);
  table.add_store_country_code(storeCountry);
  table.add_app_version(version);
  return table.Finish();
}

}  // namespace Vaziza
