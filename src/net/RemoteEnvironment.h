#pragma once

namespace Vaziza {

class Pattern;

namespace Engine {
class DataReader;
}

// One set of servers that the client can talk to. They are listed in a file, assets/environments.json unless the
// program is started with another one; the first is used where nothing else was chosen. Main thread.
class RemoteEnvironment {
 public:
  static std::vector<Ref<const RemoteEnvironment>> Load(const std::string& file = "assets/environments.json");
  // The one of that name, in any case, or else the first.
  static Ref<const RemoteEnvironment> Choose(const std::vector<Ref<const RemoteEnvironment>>& environments,
                                             std::string_view name);
  static Ref<const RemoteEnvironment> Instantiate(std::string name, std::string cdnUrl, std::string descriptorUrl,
                                                  std::string itemCdnUrl);
  static inline Ref<const RemoteEnvironment> Current;  // none until the program has started

  const std::string& Name() const { return _name; }
  const std::string& HostPrefix() const { return _hostPrefix; }      // the name in lower case
  const std::string& HttpUrl() const { return _httpUrl; }            // without a query
  const std::string& WebSocketUrl() const { return _webSocketUrl; }  // up to and with its "?"
  const std::string& VoiceUrl() const { return _voiceUrl; }          // empty: nobody can speak
  const std::string& LegacyCdnUrl() const { return _cdnUrl; }        // ends in a slash, as the next two do
  bool HasContentAt(std::string_view url) const;  // not at a server whose name only begins like that one's
  const std::string& ItemCdnUrl() const { return _itemCdnUrl; }
  const std::string& DescriptorUrl() const { return _descriptorUrl; }
  const std::string& ImageUrl() const { return _imageUrl; }  // of flags and the like; empty: that of the program
  const std::string& WebUrl() const { return _webUrl; }  // where pages of hosts are that exist nowhere; may be empty
  const std::string& WebApiUrl() const { return _webApiUrl; }
  const std::string& GifUrl() const { return _gifUrl; }  // of the service that finds GIFs; empty: there is none
  const std::string& GifKey() const { return _gifKey; }
  const std::vector<std::string>& Analytics() const { return _analytics; }  // the names of the providers' assets
  bool HasFeature(std::string_view feature) const;
  bool CheckHostMatch(std::string_view host) const;

  void ReadFields(Engine::DataReader& fields);

 private:
  std::string _name, _hostPrefix, _httpUrl, _webSocketUrl, _voiceUrl, _cdnUrl, _itemCdnUrl, _descriptorUrl, _imageUrl,
      _webUrl, _webApiUrl, _gifUrl, _gifKey;
  std::vector<std::string> _analytics, _features;
  Ref<const Pattern> _hostMatch;
};

}  // namespace Vaziza
