/*
 * Checks that the table of clothes is downloaded only when its content differs from the copy at
 * hand. The test's server compares the hash in the request with that of its current content and
 * answers 304 if they match, while sent counts the full answers. Refusals and unreadable content
 * are tried in between.
 */
#include "items/DescriptorTable.h"

#include "content/ContentFixture.h"
#include "content/Md5.h"
#include "net/RemoteEnvironment.h"

namespace Vaziza {

namespace {

using namespace std::string_literals;

// Packed: a table with a hat, and a text.
const std::string Table =
    "\x5D\x00\x00\x10\x00\xFF\xFF\xFF\xFF\xFF\xFF\xFF\xFF\x00\x02\x00\x36\xE1\x0E\x52\x27\x87\xD1\x9B\x5A"
    "\x60\x06\x5A\xCD\x96\xF6\xAA\x55\xC8\x20\xB5\xCA\x0E\x7A\x31\x1F\xD8\x22\xEC\x0E\xB1\x3B\x17\xF6\x2B"
    "\xFF\xFF\xEC\x66\x80\x00"s;
// The s suffix keeps the zero bytes inside the literal. Built from a plain char pointer, the
// string would end at the first of them.
const std::string Text =
    "\x5D\x00\x00\x10\x00\xFF\xFF\xFF\xFF\xFF\xFF\xFF\xFF\x00\x37\x1B\xC0\x06\x41\x7A\x50\xAB\x23\xAA\xE1"
    "\x38\xFF\xFF\x43\xB0\x00\x00"s;

}  // namespace

TEST_F(ContentFixture, TheTableOfAllClothesIsFetchedWhenItChanged) {
  std::string content = Table;
  int sent = 0, status = 200;
  server.Route("/item-descriptors/en/avatar_items.fb.xz", [&](const Engine::ServerRequest& request) {
    const auto known = Engine::FindHeader(request.headers, "if-none-match");
    if (status == 200 && known == '"' + Md5::Hash(content) + '"') return Engine::MakeAnswer(304);
    if (status == 200) ++sent;
    return Engine::MakeAnswer(unsigned(status), content);
  });
  RemoteEnvironment::Current = RemoteEnvironment::Instantiate("test", "", server.Address("/"), "");
  const Connection end([] { RemoteEnvironment::Current = nullptr; });
  // Gives the first id or the name of the error, so that success and failure can be compared
  // alike.
  const auto load = [&]() -> std::string {
    try {
      return Await([] { return LoadAllClothes(); }).at(0)->Id;
    } catch (const Error& error) {
      return std::string(error.Name());
    }
  };
  EXPECT_EQ(load(), "hat");
  EXPECT_EQ(load(), "hat");
  EXPECT_EQ(sent, 1);
  status = 403;
  EXPECT_EQ(load(), "DownloadUnauthorizedException");
  status = 200;
  EXPECT_EQ(load(), "hat");
  EXPECT_EQ(sent, 1) << "what was there stayed";

  // The hash no longer matches, so this content is sent in full, but it yields no hat. It must not
  // get in the way of the proper table afterwards.
  content = Text;
  EXPECT_NE(load(), "hat");
  content = Table;
  EXPECT_EQ(load(), "hat");
}

}  // namespace Vaziza
