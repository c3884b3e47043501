#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <latch>
#include <nlohmann/json.hpp>

#include "content/ContentFixture.h"
#include "content/DownloadManager.h"
#include "content/HttpClient.h"
#include "content/Md5.h"
#include "net/HttpManager.h"
#include "net/NetworkExceptions.h"

namespace Vaziza {

namespace {

using Engine::MakeAnswer;
using Engine::ServerRequest;

// Sends half an answer and says no more.
class HalfPeer {
 public:
  HalfPeer() : _socket(socket(AF_INET, SOCK_STREAM, 0)) {
    sockaddr_in address{.sin_family = AF_INET, .sin_port = 0, .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
    socklen_t size = sizeof(address);
    bind(_socket, reinterpret_cast<sockaddr*>(&address), size);
    listen(_socket, 1);
    getsockname(_socket, reinterpret_cast<sockaddr*>(&address), &size);
    _port = ntohs(address.sin_port);
  }
  ~HalfPeer() {
    close(_peer);
    close(_socket);
  }
  std::string Address() const { return fmt::format("http://127.0.0.1:{}/file", _port); }
  void Answer() {
    _peer = accept(_socket, nullptr, nullptr);
    constexpr std::string_view Half = "HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nhalf of it";
    EXPECT_EQ(send(_peer, Half.data(), Half.size(), 0), ssize_t(Half.size()));
  }
  void Vanish() { close(std::exchange(_peer, -1)); }

 private:
  int _socket, _peer = -1;
  uint16_t _port = 0;
};

class DownloadTest : public ContentFixture {
 protected:
  DownloadManager& downloads = *DownloadManager::Instance();
  IFileManager& files = Module::Get<IFileManager>();
  std::atomic<int> requests = 0;

  void Download(std::string path, std::string target, MD5HashProvider hash = nullptr) {
    Await([&] { return downloads.DownloadAsync(server.Address(path), target, hash); });
  }
  std::string Read(std::string_view path) { return files.DoesExist(path) ? files.ReadAllText(path) : "none"; }
  std::vector<std::string> Files() { return files.MatchFiles("cache:///*"); }
};

std::string Unhex(std::string_view hex) {
  std::string bytes;
  for (size_t i = 0; i < hex.size(); i += 2) bytes += char(std::stoi(std::string(hex.substr(i, 2)), nullptr, 16));
  return bytes;
}

// "hello hello hello", packed, with an end mark and a size field of zeros.
const std::string Packed = Unhex("5d00008000000000000000000000341949ee8de94f7f35c5a3ffff78a40000");

}  // namespace

TEST_F(DownloadTest, FetchesOnceForAllWhoAskForTheSame) {
  std::latch asked(1);  // by all
  server.Route("/", [&](const ServerRequest& request) {
    asked.wait();
    ++requests;
    return MakeAnswer(200, request.path);
  });
  auto waited = DownloadStats::WaitCount.Value();
  Await([&]() -> Task<> {
    auto address = server.Address("/a");
    auto first = downloads.DownloadAsync(address, "cache:///a");
    auto second = downloads.DownloadAsync(address, "cache:///a");
    auto elsewhere = downloads.DownloadAsync(address, "cache:///b");
    EXPECT_TRUE(downloads.IsDownloading(address));
    asked.count_down();
    co_await std::move(first);
    co_await std::move(second);
    co_await std::move(elsewhere);
    EXPECT_FALSE(downloads.IsDownloading(address));
  });
  EXPECT_EQ(requests, 2);
  EXPECT_EQ(DownloadStats::WaitCount.Value(), waited + 1);
  EXPECT_EQ(Read("cache:///a") + Read("cache:///b"), "/a/a");
  Download("/a", "cache:///a");  // it is there
  EXPECT_EQ(requests, 2);
  EXPECT_EQ(downloads.TrackedDownloads(), 2);
  EXPECT_EQ(downloads.TrackedBytes(), 4);
}

TEST_F(DownloadTest, AsksOnlyForAnotherContent) {
  std::string content = "one";
  server.Route("/", [&](const ServerRequest& request) {
    auto hash = '"' + Md5::Hash(content) + '"';
    return Engine::FindHeader(request.headers, "if-none-match") == hash ? MakeAnswer(304) : MakeAnswer(200, content);
  });
  auto hash = [&]() -> std::optional<std::string> {
    auto known = Read("cache:///a.md5");
    return known == "none" ? std::nullopt : std::optional(known);
  };
  Download("/", "cache:///a", hash);
  EXPECT_EQ(Read("cache:///a.md5"), "f97c5d29941bfb1b2fdab0874906ab82");
  EXPECT_THROW(Download("/", "cache:///a", hash), DownloadNotModifiedException);
  content = "two";
  Download("/", "cache:///a", hash);
  EXPECT_EQ(Read("cache:///a") + Read("cache:///a.md5"), "two" + Md5::Hash("two"));
}

TEST_F(DownloadTest, TriesAgainAndSaysWhy) {
  struct {
    int status;
    void (*expect)(const std::function<void()>&);
  } cases[] = {
      {500, [](auto& f) { EXPECT_THROW(f(), DownloadNotAvailableException); }},
      {404, [](auto& f) { EXPECT_THROW(f(), DownloadNotFoundException); }},
      {403, [](auto& f) { EXPECT_THROW(f(), DownloadUnauthorizedException); }},
  };
  for (auto& each : cases) {
    requests = 0;
    // Letters keep their case, wherever it is not the content service that is asked.
    server.Route("/Some/File", [&](auto&) {
      ++requests;
      return MakeAnswer(each.status, "no");
    });
    each.expect([&] { Download("/Some/File?signature=secret", "cache:///a"); });
    EXPECT_EQ(requests, 4);
  }
  EXPECT_EQ(Read("cache:///a"), "none");

  server.Route("/late", [&](auto&) { return ++requests < 7 ? MakeAnswer(503) : MakeAnswer(200, "at last"); });
  Download("/late", "cache:///a");
  EXPECT_EQ(Read("cache:///a"), "at last");
  EXPECT_THROW(Download("/late", ""), DownloadNotFoundException);
  EXPECT_EQ(DownloadNotFoundException("https://me:secret@host/a?token=1").Message(), "https://host/a");
}

TEST_F(DownloadTest, ShowsNothingBeforeItIsWhole) {
  downloads.MaxRetries = 0;
  for (bool isCancelled : {false, true}) {
    HalfPeer peer;
    std::exception_ptr error;
    auto context = Async::Run([&]() -> Task<> {
      try {
        co_await downloads.DownloadAsync(peer.Address(), "cache:///a", [] { return std::nullopt; });
      } catch (...) {
        error = std::current_exception();
      }
    });
    RunUntil([&] { return DownloadStats::HttpRequests.Value() > 0; });
    peer.Answer();
    RunUntil([&] { return downloads.DebugDump().find("ReadResponse") != std::string::npos; });
    EXPECT_EQ(Read("cache:///a"), "none");
    isCancelled ? context->Cancel() : peer.Vanish();
    RunUntil([&] { return context->IsCompleted() && DownloadStats::HttpRequests.Value() == 0; });
    EXPECT_TRUE(error);
    RunUntil([&] { return Files().empty(); });
    EXPECT_EQ(Files(), std::vector<std::string>());
  }
}

TEST_F(DownloadTest, APeerThatStallsIsNotAvailable) {
  downloads.MaxRetries = 0;
  HalfPeer peer;
  auto download = [&] { return downloads.DownloadAsync(peer.Address(), "cache:///a"); };
  EXPECT_THROW(Await(download), DownloadNotAvailableException);
}

TEST_F(DownloadTest, UnpacksWhatIsPacked) {
  downloads.MaxRetries = 0;
  std::string content = Packed;
  server.Route("/", [&](auto&) { return MakeAnswer(200, content); });
  auto unknown = [] { return std::nullopt; };
  Download("/table.xz", "cache:///table", unknown);
  EXPECT_EQ(Read("cache:///table"), "hello hello hello");
  EXPECT_EQ(Read("cache:///table.xz.md5"), Md5::Hash(content));
  Download("/table.xz", "cache:///packed.xz");
  EXPECT_EQ(Read("cache:///packed.xz"), content);
  EXPECT_EQ(Files().size(), 3u);

  for (auto& damaged : {Packed.substr(0, 20), std::string("\xFF\xFF\xFF\xFF\xFF and more than thirteen bytes"),
                        std::string("short"), std::string()}) {
    content = damaged;
    EXPECT_THROW(Download("/table.xz", "cache:///table", unknown), InvalidDataException);
    EXPECT_EQ(Read("cache:///table"), "hello hello hello");
  }
}

TEST_F(DownloadTest, ReportsProgressOnTheMainThread) {
  server.Route("/", [&](auto&) { return MakeAnswer(200, std::string(300000, 'x')); });
  int64_t last = 0;
  auto progress = [&](int64_t length, int64_t received) {
    EXPECT_TRUE(Async::IsMainThread());
    EXPECT_EQ(length, 300000);
    EXPECT_GT(received, last);
    last = received;
  };
  Await([&] { return downloads.DownloadAsync(server.Address("/"), "cache:///a", nullptr, progress); });
  EXPECT_TRUE(RunUntil([&] { return last == 300000; }));
}

TEST_F(DownloadTest, SingleAnswersAreKept) {
  int status = 200;
  server.Route("/", [&](const ServerRequest& request) {
    ++requests;
    bool known = !Engine::FindHeader(request.headers, "if-none-match").empty();
    return status == 200 && known ? MakeAnswer(304) : MakeAnswer(status, R"({"a": 1})");
  });
  auto fetch = [&](bool useMD5) {
    return Await([&] { return Http::HttpClient::DownloadAsync(server.Address("/a?b"), useMD5); });
  };
  EXPECT_EQ(fetch(true).ResponseCode, 200);
  EXPECT_EQ(fetch(true).ResponseCode, 304);
  EXPECT_EQ(GetValue<int>(fetch(false).ReadJson(), "a"), 1);
  EXPECT_EQ(requests, 2);
  status = 500;
  auto failed = fetch(true);
  EXPECT_EQ(failed.ResponseCode, 500);
  EXPECT_EQ(failed.ReadAllText(), R"({"a": 1})");
  EXPECT_EQ(Await([&] { return Http::HttpClient::DownloadAsync("http://127.0.0.1:1/", true); }).ResponseCode, 0);
}

TEST_F(DownloadTest, SendsAFileFromTheDiskAndTellsHowFarItIs) {
  std::string content(5 << 20, 'x'), received;
  for (size_t i = 0; i < content.size(); i += 1000) content[i] = static_cast<char>(i / 1000);
  WriteFile(folder.path / "movie", content);
  server.Route("/signed", [&](const ServerRequest& request) {
    auto isType = [](auto& header) { return EqualsIgnoreCaseAscii(header.first, "content-type"); };
    auto type = std::ranges::find_if(request.headers, isType);
    if (request.method != "PUT" || type == request.headers.end() || !type->second.empty()) return MakeAnswer(403);
    received = request.body;
    return MakeAnswer(200);
  });
  std::vector<float> told;
  auto send = [&](std::string path, std::string file) {
    auto work = [&] {
      return HttpManager::SendFileAsync(server.Address(path), file, [&](float part) { told.push_back(part); });
    };
    frames.Await(work, [&](auto& condition) { return frames.RunUntil(condition); });  // no pauses to be made short
  };
  send("/signed", folder.path / "movie");
  EXPECT_TRUE(received == content);
  EXPECT_TRUE(std::ranges::is_sorted(told));
  EXPECT_EQ(told.back(), 1);
  EXPECT_THROW(send("/nowhere", folder.path / "movie"), HttpException);
  EXPECT_THROW(send("/signed", "persistent:///gone"), FileNotFoundException);
}

}  // namespace Vaziza
