/*
 * Asks a web service for a page of GIFs and turns its JSON into a GifPage. SearchAsync builds the
 * address from the environment, the text and the position, and hands the answer to Read, which
 * takes two sizes of each GIF through ReadGif. To get the following page, pass Next back as the
 * position with the same text.
 */
#include "social/inbox/GifManager.h"

#include <nlohmann/json.hpp>

#include "core/Log.h"
#include "net/HttpManager.h"
#include "net/NetworkExceptions.h"
#include "net/RemoteEnvironment.h"
#include "net/Url.h"

namespace Vaziza {

using Inbox::Gif;
using nlohmann::json;

MODULE_CLASS(GifManager)

namespace {

// A format that is missing gives an empty Gif, and a missing field its default. Dims of [220, 165]
// become x 220 and y 165.
Gif ReadGif(const json& formats, const char* name) {
  Gif gif;
  const auto found = formats.find(name);
  if (found == formats.end()) return gif;
  gif.Url = found->value("url", "");
  gif.SizeInBytes = found->value("size", 0);
  const auto size = found->value("dims", std::vector<int>());
  if (!size.empty()) gif.Size.x = size[0];
  if (size.size() > 1) gif.Size.y = size[1];
  return gif;
}

}  // namespace

GifPage GifManager::Read(std::string_view answer) {
  const auto page = json::parse(answer);
  GifPage found{{}, page.value("next", "")};
  for (auto& result : page.value("results", json::array())) {
    const auto formats = result.value("media_formats", json::object());
    // A result without one of the sizes still takes its place in the list, with an empty Url for
    // that size.
    found.Results.push_back({ReadGif(formats, "tinygif"), ReadGif(formats, "mediumgif")});
  }
  return found;
}

Task<GifPage> GifManager::SearchAsync(std::string text, std::string position) {
  const auto& environment = *RemoteEnvironment::Current;
  if (environment.GifUrl().empty()) co_return GifPage();
  const std::string place = environment.GifUrl() + (text.empty() ? "v2/featured" : "v2/search");
  std::string query = "?key=" + environment.GifKey() + "&contentfilter=low&media_filter=tinygif,mediumgif&limit=20&";
  if (!text.empty()) query += "q=" + EscapeUrl(text);
  if (!position.empty()) query += "&pos=" + EscapeUrl(position);
  try {
    co_return Read((co_await HttpManager::SendWebRequestAsync(Engine::HttpRequest(place + query))).Payload);
  } catch (const ConnectionErrorException&) {
    // Logs the place without the query, which holds the key.
    Log::Error("Connection error on GIF request: {}", place);
  } catch (const HttpException& error) {
    Log::Error("Error on GIF request ({}): {}", place, error.ResponseCode);
  }
  // After a failed request Next is empty as well, so to the caller it looks like the last page.
  co_return GifPage();
}

}  // namespace Vaziza
