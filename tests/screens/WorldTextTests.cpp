/*
 * Checks that a label with a world key finds its text through the view around it, whose mark is
 * the world that loaded the texts.
 */
#include "engine/scene/Scene.h"
#include "screens/worlds/LocalizedControls.h"
#include "support/Views.h"
#include "world3d/GameClient.h"
#include "world3d/WorldTexts.h"

namespace Vaziza::UI {

// Markup names them before the element stands anywhere.
TEST(WorldTexts, AreShownOnceTheirElementStandsInTheWorld) {
  Views views;
  Engine::Scene scene("World");
  GameClient client(scene);
  client.World().Part<WorldTexts>().Load({{"en", "tonight = Tonight on the roofs"}});
  auto view = Engine::Make<UILuaView>();
  view->SetMark(&client.World());
  auto label = Engine::Make<UILocalizedLabel>();
  label->SetWorldKey("tonight");
  view->Add(label);
  // The label is in the view, but the view is not in the tree yet.
  EXPECT_EQ(label->Text(), "");
  views.Root().Add(view);
  EXPECT_EQ(label->Text(), "Tonight on the roofs");
}

}  // namespace Vaziza::UI
