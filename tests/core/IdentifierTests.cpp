/*
 * Checks hashes against fixed literals, object ids through text, JSON and generation, and small
 * containers by the order in which they give things back. Each test builds its own objects. The
 * current clock is the exception: it is set for the whole program, so the test that replaces it
 * must put it back.
 */
#include <nlohmann/json.hpp>

#include "base/Guid.h"
#include "base/Json.h"
#include "core/HashBuilder.h"
#include "core/IndexPool.h"
#include "core/MinHeap.h"
#include "core/ObjectId.h"
#include "core/OrderedSet.h"
#include "core/SpellId.h"

namespace Vaziza {

// Fails the build rather than a test run, so Hash must stay constexpr.
static_assert(HashBuilder::Hash("abc") == 0xe71fa2190541574b);

TEST(HashBuilder, GivesTheHashesThatFilesKnow) {
  EXPECT_EQ(HashBuilder::Hash(""), 0xcbf29ce484222325);
  // A missing string counts as one zero unit, while an empty one leaves the starting value as it
  // is, so the two hash differently.
  EXPECT_EQ(HashBuilder::Create().AddString(std::optional<std::string>()).ToHash(), 0xaf63bd4c8601b7df);
  EXPECT_EQ(HashBuilder::Hash("\u20AC"), 0xaf44214c85cc01cb);
  // The halves of the 64-bit hash folded by xor: 0xe71fa219 ^ 0x0541574b = 0xe25ef552.
  EXPECT_EQ(HashBuilder::Hash32("abc"), 0xe25ef552);
  // A default-constructed builder starts from 0, unlike Create(), so the first unit is multiplied
  // just as it is.
  EXPECT_EQ(HashBuilder().AddString("\U0001F600").ToHash(),
            ((0xD83Dull * 0x100000001b3) ^ 0xDE00) * 0x100000001b3);  // two UTF-16 units
  // An int goes in as four bytes, lowest first: 0x61, 0x62, 0x63, 0.
  EXPECT_EQ(HashBuilder::Create().AddInt(0x636261).ToHash(),
            HashBuilder::Create().AddString("abc").AddByte(0).ToHash());
}

TEST(ObjectId, ReadsAndWritesItsText) {
  EXPECT_EQ(ObjectId::FromText("000000010000000200000003"), ObjectId(1, 2, 3));
  EXPECT_EQ(ObjectId::FromText("ABCDEF010000000200000003").ToString(), "abcdef010000000200000003");
  EXPECT_EQ(ObjectId::FromText("1ff000000000000000000ff"), ObjectId(0x01ff0000, 0, 0xff));  // an odd number of digits
  EXPECT_TRUE(ObjectId::FromText("").IsEmpty());
  // Text that is no hex id still gets an id, the same one each time, and SpellId finds the text
  // again.
  auto named = ObjectId::FromText("bed");
  EXPECT_EQ(ObjectId::FromText("bed"), named);
  EXPECT_NE(ObjectId::FromText("0123456789012345678901"), named);
  EXPECT_EQ(SpellId(named), "bed");
  EXPECT_EQ(SpellId(ObjectId(1, 2, 3)), "000000010000000200000003");
  // ToString would turn the capitals into small letters. The two longer texts differ only in their
  // last digit and must still come back apart.
  for (auto text : {"ABCDEF020000000200000003", "0000000100000002000000030000000a",
                    "0000000100000002000000030000000b"}) {
    EXPECT_EQ(SpellId(ObjectId::FromText(text)), text);  // as its server knows it
  }
  // 0x00010203 moves up by 8 bits and the 4 fills the low byte. That byte is signed, so 0x80 below
  // sets every bit above it too.
  EXPECT_EQ(uint32_t(ObjectId(0x00010203, 0, 4)), 0x01020304u);
  EXPECT_EQ(uint32_t(ObjectId(0x00010203, 0, 0x80)), 0xffffff80u);
  EXPECT_LT(ObjectId(1, 0, 0), ObjectId(0x80000000, 0, 0));
}

TEST(ObjectId, ComesFromJson) {
  auto json = ParseJson(R"({"id": "000000010000000200000003", "none": "", "list": []})");
  EXPECT_EQ(GetValue<ObjectId>(json, "id"), ObjectId(1, 2, 3));
  for (auto name : {"none", "list", "absent"}) EXPECT_TRUE(GetValue<ObjectId>(json, name).IsEmpty()) << name;
}

TEST(ObjectId, NewOnesCountUpAndKnowTheirTime) {
  ManualClock clock;
  Clock::SetCurrent(&clock);
  clock.Advance(1e9);
  auto first = ObjectId::GenerateNewId(), second = ObjectId::GenerateNewId();
  // The mask keeps the difference at 1 when the count wraps from 0xFFFFFF to 0.
  EXPECT_EQ((second.C() - first.C()) & 0xFFFFFF, 1u);
  EXPECT_EQ(first.B(), second.B());
  EXPECT_EQ(first.CreationTime(), std::chrono::floor<std::chrono::seconds>(clock.UtcNow()));
  Clock::SetCurrent(nullptr);
}

TEST(IndexPool, GivesFreedNumbersAgain) {
  IndexPool pool;
  auto first = pool.Get(), second = pool.Get();
  EXPECT_EQ(*second, 1);
  first = {};
  // Emptying first gave 0 back while second still holds 1, so the next numbers are 0 and then 2.
  auto again = pool.Get(), third = pool.Get();
  EXPECT_EQ(*again, 0);
  EXPECT_EQ(*third, 2);
}

TEST(MinHeap, KeepsTheStatedOrderAmongEquals) {
  MinHeap<int> heap(2);
  for (int i = 0; i < 6; ++i) heap.Insert(i < 4 ? 1 : 0, i);
  std::vector<int> order;
  while (heap.Count()) order.push_back(heap.ExtractMin());
  // After the inserts the array reads 4, 0, 5, 3, 1, 2. Each extraction moves the last item to the
  // root, where it sinks only below a strictly smaller key, so equal keys don't come out in the
  // order they went in.
  EXPECT_EQ(order, (std::vector{4, 5, 1, 3, 2, 0}));  // worked out by hand from the rules of sifting
}

TEST(OrderedSet, MovesWhatIsAddedAgainToTheEnd) {
  OrderedSet<std::string> set;
  for (auto item : {"a", "b", "c", "a"}) set.Add(item);
  set.Remove("x");
  EXPECT_EQ(set.Items(), (std::list<std::string>{"b", "c", "a"}));
}

}  // namespace Vaziza
