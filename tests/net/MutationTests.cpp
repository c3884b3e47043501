/*
 * Damages good samples at random and hands them to the decoders of server messages, gzip, HTTP
 * answers, JSON records, times and phone numbers. Mutate runs the loop: it decodes the sample as
 * it is, then each damaged copy, and lets only an Error pass. The session test first records real
 * frames from the loopback server and uses them as samples, while MutateOthers builds its samples
 * by hand.
 */
#include <cstdlib>
#include <random>
#include <thread>

#include "device/SettingsRecords.h"
#include "net/Gzip.h"
#include "net/HttpManager.h"
#include "net/PhoneNumbersManager.h"
#include "net/SessionFixture.h"

// Everything that decodes what comes from outside gets it damaged. It may refuse with an Error of ours, and nothing
// else. MUTATIONS=1000000 makes a long run of it, SEED=... another one.
namespace Vaziza {

namespace {

// Text that cannot be parsed counts like a variable that is not set.
int64_t Number(const char* variable, int64_t otherwise) {
  auto* text = std::getenv(variable);
  return text ? Parse<int64_t>(text).value_or(otherwise) : otherwise;
}

class Mutator {
 public:
  std::string operator()(std::string bytes) {
    // One to four changes are made. The check for empty bytes comes first, since Below(0) would
    // divide by zero; case 2 with at == 0 leaves nothing behind.
    for (int left = Below(4) + 1; left > 0 && !bytes.empty(); --left) {
      size_t at = Below(bytes.size());
      switch (Below(6)) {
        case 0: bytes[at] = static_cast<char>(Below(256)); break;
        case 1: bytes[at] ^= static_cast<char>(1 << Below(8)); break;
        case 2: bytes.resize(at); break;
        case 3: bytes.insert(at, bytes.substr(Below(bytes.size()), Below(64))); break;
        case 4: bytes.erase(at, Below(16)); break;
        case 5:  // as lengths and offsets are read
          for (size_t i = at; i < at + 4 && i < bytes.size(); ++i) bytes[i] = Below(2) ? '\xFF' : '\x7F';
      }
    }
    return bytes;
  }

 private:
  size_t Below(size_t end) { return _random() % end; }
  // Each Mutator starts from the same seed, so a failure comes back with the same SEED and sample.
  std::mt19937_64 _random{static_cast<uint64_t>(Number("SEED", 1))};
};

using Decoder = std::function<void(const std::string& bytes)>;

void Mutate(const std::string& sample, const Decoder& decode) {
  decode(sample);  // which is right
  Mutator mutate;
  for (int64_t left = Number("MUTATIONS", 1000); left > 0; --left) {
    auto bytes = mutate(sample);
    try {
      decode(bytes);
    } catch (const Error&) {
    } catch (const std::exception& error) {
      // FAIL returns from Mutate, so the first wrong exception ends the run for this sample.
      FAIL() << error.what() << " from " << ToHex(bytes);
    }
  }
}

template <class R>
void MutateRecord(const R& record) {
  Mutate(ToJsonText(record), [](auto& text) {
    R read;
    ReadJsonText(text, read);
  });
}

void MutateOthers() {
  namespace http = fbs::networking::http;
  flatbuffers::FlatBufferBuilder builder;
  auto user = fbs::user::CreateUser(builder, builder.CreateString("id"), builder.CreateString("name"));
  auto login =
      http::CreateLoginResponse(builder, http::LoginResponseCodeType::Success, user, builder.CreateString("token"));
  builder.Finish(CreateHTTPResponse(builder, http::HTTPResponseContent::LoginResponse, login.Union()));
  Mutate({reinterpret_cast<char*>(builder.GetBufferPointer()), builder.GetSize()}, [](auto& bytes) {
    auto answer = HttpResponse{bytes, 200}.UnpackFlatBuffer();
    auto* login = answer->content_as_LoginResponse();
    // Following the nested fields matters: a damaged offset shows only when something is read
    // through it.
    if (login && login->user()) flatbuffers::GetString(login->user()->id());
  });

  MutateRecord(PurchaseTimes{{"item_1_2_3", Clock::Utc(std::chrono::seconds(1700000000))}});
  MutateRecord(TextMap{{"transaction", "sale"}});
  MutateRecord(TimeSpent{{{.Date = {}, .FeedSeconds = 1.5, .ClosetVisits = 3}}});
  MutateRecord(RetentionStats{{{.SessionCount = 3}}});
  Mutate("2024-03-07T18:05:09.1234567+01:00", [](auto& text) { ParseIsoText(text); });
  Mutate("+49 (0)171 123 45 67 ext. 8", [](auto& text) {
    PhoneNumbersManager::TryGetPhoneNumber(text);
    PhoneNumbersManager::IsPhoneNumberValid(text, {49, "DE"});
  });
}

}  // namespace

TEST_F(SessionFixture, DamagedMessagesAreRefused) {
  // Hides the fixture's member of the same name, hence this->frames below.
  std::vector<std::string> frames;
  server.SetFilter([&](std::string frame) {
    // Kept unpacked, so that damage reaches the message itself; the session still gets the
    // original frame.
    frames.push_back(Gunzip(frame, 1 << 20));
    return std::vector{std::move(frame)};
  });
  Begin();
  AskForToken();
  ASSERT_TRUE(Until("token answered"));
  Loopback::Inject(server, "suspend");
  ASSERT_TRUE(Until("end UserSuspendedException"));
  // The filter refers to the local vector, so it has to go before the loop walks through it.
  server.SetFilter(nullptr);

  std::string last;
  // Reads the token out of damaged answers, which dispatching alone would not do.
  auto listening = Signal::AddListener<ServerMessage<fbs::networking::socket::user::CreateWebLoginTokenResponse>>(
      [&](auto& message) { last = flatbuffers::GetString(message.Content->token()); });
  for (auto& frame : frames) {
    Mutate(frame, [](auto& bytes) {
      auto message = ReadMessage(bytes);
      if (auto error = message.template As<fbs::networking::ErrorResponse>()) ErrorResponseToException("", *error);
      Dispatch(message);  // the session listens, too
    });
    this->frames.TakeErrors();
    // Packed again, the same frame now gets its damage in the compressed bytes.
    Mutate(Loopback::Gzip(frame), [](auto& bytes) { Gunzip(bytes, 1 << 20); });
  }
}

// On a thread of its own: the check for dead stack frames slows down with every error that a thread has seen.
TEST(Mutations, OtherDecodersHold) {
  // The jthread joins when it is destroyed, so the test does not end before the decoders are done.
  std::jthread thread(MutateOthers);
}

}  // namespace Vaziza
