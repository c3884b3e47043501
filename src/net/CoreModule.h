#pragma once

namespace Vaziza {

// The device and the program, as servers want to know them.
struct ClientDescription {
  using Text = std::optional<std::string>;

  std::string OsVersion, DeviceName, DeviceModel, AndroidId;
  Text MobileCountryCode, StoreCountryCode, TimezoneName, AdvertisingId, AppSetId;
  int UtcOffset = 0;  // in hours
  bool IsEmulator = false;
};

// Describes this client to the servers, and tells of changes to the size of the screen.
class CoreModule final : public ModuleOf<CoreModule> {
 public:
  static constexpr uint32_t APIVersion = 143;  // of the wire schema
  static constexpr std::string_view WorldAPIVersion = "1.62.0";
  static const std::string& ClientVersion();

  // Texts that are kept on the device under any key; what has a name is a SETTING. Empty ones are none.
  static std::optional<std::string> GetUserDefault(std::string_view key);
  static bool GetUserDefaultBool(std::string_view key);  // whether the number 1 is kept there
  static void SetUserDefault(std::string_view key, std::string value);

  Task<> LoadAsync(Ref<AsyncContext> context) override;

  // First everything is awaited, then the table is written in one go, so that nobody else uses the builder in between:
  //
  //   auto client = co_await CoreModule::DescribeClientAsync();
  //   auto metadata = CoreModule::AppendMetadata(builder, client);
  static Task<ClientDescription> DescribeClientAsync();
  static flatbuffers::Offset<fbs::networking::ClientMetadata> AppendMetadata(flatbuffers::FlatBufferBuilder& builder,
                                                                             const ClientDescription& client);

 private:
  void WatchScreen();

  Vector2Int _screenSize;
};

}  // namespace Vaziza
