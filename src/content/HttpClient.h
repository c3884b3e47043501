#pragma once
#include "base/Json.h"

// Single answers from the web, kept as files: for what is fetched now and then, by the address alone.
namespace Vaziza::Http {

struct HttpResponse {
  int64_t ResponseCode = 0;  // 0: no answer came
  std::string DataPath;      // the last good body, if there ever was one

  std::vector<uint8_t> ReadAllBytes() const;
  std::string ReadAllText() const;
  Json ReadJson() const;
};

class HttpClient {
 public:
  // Without `useMD5` a body that was kept is good enough: 200, without a request. With it the server is asked whether
  // it has another one; 304 means that the body is current. Only an answer with status 200 changes it.
  static Task<HttpResponse> DownloadAsync(std::string url, bool useMD5);
  static Task<Json> ReadJsonAsync(std::string url, bool useMD5);
};

}  // namespace Vaziza::Http
