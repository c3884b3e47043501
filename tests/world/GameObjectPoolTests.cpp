/*
 * Checks that a pool hands released objects out again instead of building new ones, and that
 * warming fills it up to a total. Card counts how often it is prepared for reuse, and CardTemplate
 * counts how often it is built. Comparing these counts and the returned pointers tells reuse from
 * construction.
 */
#include "world/GameObjectPool.h"

#include "engine/scene/Scene.h"
#include "support/Frames.h"

namespace Vaziza {

namespace {

struct Card : Engine::Component, IPooledObject {
  int reused = 0;
  void PrepareForReuse() override { ++reused; }
};

struct CardTemplate : Engine::NodeTemplate {
  static inline int built = 0;
  void Build(Engine::Node& node) const override {
    ++built;
    node.Add<Card>();
  }
};

class Pooling : public testing::Test {
 protected:
  // The counter is static and outlives a fixture, so it has to start from zero for each test.
  Pooling() { CardTemplate::built = 0; }
  Frames frames;
  Engine::Scene scene{"Table"};
  Ref<CardTemplate> prefab = Engine::DataAsset::Create<CardTemplate>();
};

}  // namespace

TEST_F(Pooling, GivesOutWhatCameBack) {
  auto& table = scene.AddNode("table");
  table.SetLocalPosition({1, 2, 3});
  auto* card = GameObjectPool::Get<Card>(prefab, &table);
  EXPECT_TRUE(card->IsActive());
  EXPECT_EQ(&card->Owner().GetScene(), &scene);
  card->Owner().SetLocalPosition({5, 5, 5});
  GameObjectPool::Release(card);
  EXPECT_EQ(card->reused, 1);
  EXPECT_FALSE(card->IsActive());

  GameObjectPool::Release(card);  // once more: a mistake that must not hand it to two
  EXPECT_EQ(GameObjectPool::Get<Card>(prefab, &table), card);
  // The card was left at (5, 5, 5) under the table; standing exactly at the table shows that reuse
  // clears the old offset.
  EXPECT_EQ(card->Owner().Position(), Vector3(1, 2, 3));
  EXPECT_NE(GameObjectPool::Get<Card>(prefab, &table), card);
  EXPECT_EQ(GameObjectPool::Get<Card>(nullptr), nullptr);
}

TEST_F(Pooling, WarmsUpToANumber) {
  auto* used = GameObjectPool::Get<Card>(prefab, &scene.Root());
  // The card in use counts towards the three, so only two more are built.
  GameObjectPool::Warm(prefab, 3, 10);
  frames.Run(5, 0.02);
  EXPECT_EQ(CardTemplate::built, 3);
  GameObjectPool::Warm(prefab, 2);
  EXPECT_EQ(CardTemplate::built, 3);

  GameObjectPool::ClearAll();
  Engine::Handle<Card> handle = used;
  EXPECT_TRUE(handle);
  GameObjectPool::Release(used);  // no pool knows it any more
  EXPECT_FALSE(handle);
  GameObjectPool::Warm(prefab, 1);
  EXPECT_EQ(CardTemplate::built, 4);
}

}  // namespace Vaziza
