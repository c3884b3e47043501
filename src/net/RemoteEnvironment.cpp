/*
 * Reads the sets of server addresses from a data file, picks one by name and answers questions
 * about its hosts and features. Load fills each entry through ReadFields and then hands it out as
 * const, so that environments can be shared without changing; Instantiate builds one in code with
 * just a name and the content addresses.
 */
#include "net/RemoteEnvironment.h"

#include "base/Pattern.h"
#include "engine/DataAsset.h"

namespace Vaziza {

std::vector<Ref<const RemoteEnvironment>> RemoteEnvironment::Load(const std::string& file) {
  std::vector<RemoteEnvironment> environments;
  Engine::DataReader::ReadFile(file, [&](auto& fields) { FIELDS(environments); });
  // Choose falls back on the first entry and calls front(), which needs a list that isn't empty.
  if (environments.empty()) throw Error(file + " lists no environment");
  std::vector<Ref<const RemoteEnvironment>> result;
  for (auto& each : environments) result.push_back(std::make_shared<const RemoteEnvironment>(std::move(each)));
  return result;
}

void RemoteEnvironment::ReadFields(Engine::DataReader& fields) {
  std::string hostMatch;
  FIELDS(_name, _httpUrl, _webSocketUrl, _voiceUrl, _cdnUrl, _itemCdnUrl, _descriptorUrl, _imageUrl, _webUrl, _webApiUrl,
         _gifUrl, _gifKey, _analytics, _features, hostMatch);
  _hostPrefix = ToLowerAscii(_name);
  // The pattern ignores case. Without a hostMatch there is no pattern, and CheckHostMatch then
  // says no to every host.
  if (!hostMatch.empty()) _hostMatch = std::make_shared<const Pattern>("(?i)" + hostMatch);
}

Ref<const RemoteEnvironment> RemoteEnvironment::Choose(const std::vector<Ref<const RemoteEnvironment>>& environments,
                                                       std::string_view name) {
  for (auto& each : environments) {
    if (EqualsIgnoreCaseAscii(each->Name(), name)) return each;
  }
  return environments.front();
}

Ref<const RemoteEnvironment> RemoteEnvironment::Instantiate(std::string name, std::string cdnUrl,
                                                            std::string descriptorUrl, std::string itemCdnUrl) {
  auto environment = std::make_shared<RemoteEnvironment>();
  // The prefix has to be taken before the name is moved away in the next line.
  environment->_hostPrefix = ToLowerAscii(name);
  environment->_name = std::move(name);
  environment->_cdnUrl = std::move(cdnUrl);
  environment->_descriptorUrl = std::move(descriptorUrl);
  environment->_itemCdnUrl = std::move(itemCdnUrl);
  return environment;
}

bool RemoteEnvironment::HasContentAt(std::string_view url) const {
  std::string_view place = _cdnUrl;
  while (place.ends_with('/')) place.remove_suffix(1);
  // With "cdn.example/a/" the place is "cdn.example/a": "cdn.example/a/b.png" belongs to it,
  // "cdn.example/ab.png" doesn't. If the place were allowed to be empty, whatever starts with a
  // slash would match.
  return !place.empty() && url.starts_with(place) && url.substr(place.size()).starts_with('/');
}

bool RemoteEnvironment::HasFeature(std::string_view feature) const {
  return std::ranges::find(_features, feature) != _features.end();
}

bool RemoteEnvironment::CheckHostMatch(std::string_view host) const { return _hostMatch && _hostMatch->Matches(host); }

}  // namespace Vaziza
