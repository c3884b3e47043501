/*
 * Fetches one address into a file and answers with the status and that file's path. The body goes
 * piece by piece into a replacement file and an MD5 hash, and is committed only after status 200.
 * With `useMD5` the hash is then stored beside it, and goes out as the entity tag of the next
 * request.
 */
#include "content/HttpClient.h"

#include <nlohmann/json.hpp>

#include "content/IDownloadManager.h"
#include "content/IFileManager.h"
#include "content/Md5.h"
#include "core/AsyncContext.h"
#include "engine/device/FileReplacement.h"
#include "engine/net/Http.h"

namespace Vaziza::Http {

std::vector<uint8_t> HttpResponse::ReadAllBytes() const { return Module::Get<IFileManager>().ReadAllBytes(DataPath); }
std::string HttpResponse::ReadAllText() const { return Module::Get<IFileManager>().ReadAllText(DataPath); }

Json HttpResponse::ReadJson() const {
  auto text = ReadAllText();
  std::string_view content = text;
  if (content.starts_with("\xEF\xBB\xBF")) content.remove_prefix(3);
  return ParseJson(content);
}

Task<HttpResponse> HttpClient::DownloadAsync(std::string url, bool useMD5) {
  auto& files = Module::Get<IFileManager>();
  auto path = files.GetFullPath(DownloadPathOf(url)), hashPath = path + ".md5";
  if (!useMD5 && files.DoesExist(path)) co_return HttpResponse{200, path};

  Engine::HttpRequest request;
  request.address = url;
  if (useMD5 && files.DoesExist(path) && files.DoesExist(hashPath)) {
    request.headers = {{"if-none-match", fmt::format("\"{}\"", files.ReadAllText(hashPath))}};
  }
  auto body = files.Create(path);
  Md5 hash;
  auto receive = [&](const Engine::HttpHead& head, std::string_view piece) {
    if (head.status != 200) return;
    body.Write(piece);
    hash.Update(piece);
  };
  auto stop = AsyncContext::Current().CancellationToken();
  HttpResponse response{0, path};
  try {
    response.ResponseCode = (co_await Engine::HttpClient::Current().Fetch(request, receive, stop)).status;
  } catch (const Engine::HttpError&) {
  }
  // Left uncommitted, the new body is dropped and the path keeps what it held.
  if (response.ResponseCode != 200) co_return response;
  // The old hash goes first: if this stops before the commit, the body lacks a hash rather than
  // having a wrong one, and the next checked request fetches it in full.
  files.Delete(hashPath);
  body.Commit();
  if (useMD5) {
    auto sidecar = files.Create(hashPath);
    sidecar.Write(hash.Finish());
    sidecar.Commit();
  }
  co_return response;
}

Task<Json> HttpClient::ReadJsonAsync(std::string url, bool useMD5) {
  // The status is not looked at: after 304 or 0 the kept body is parsed.
  co_return (co_await DownloadAsync(std::move(url), useMD5)).ReadJson();
}

}  // namespace Vaziza::Http
