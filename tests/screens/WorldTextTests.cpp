#include "engine/scene/Scene.h"
#include "engine/ui/Markup.h"
#include "l10n/RightToLeft.h"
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
  EXPECT_EQ(label->Text(), "");
  views.Root().Add(view);
  EXPECT_EQ(label->Text(), "Tonight on the roofs");
}

TEST(WorldTexts, GoFromRightToLeftInMarkupToo) {
  Views views;
  Engine::Scene scene("World");
  GameClient client(scene);
  const auto folder = client.World().AddFiles([](auto&) {
    return "<Template><Label text='مريم'/><Button text='مريم'/><UILabel text='مريم'/></Template>";
  });
  const auto shown = Localization::RightToLeft::Fix("مريم");
  int count = 0;
  for (auto& element : Engine::VisualTreeAsset::Load(folder + "Door.xml")->Instantiate()->Children()) {
    EXPECT_EQ(static_cast<Engine::TextElement&>(*element).RenderedText(), shown) << element->ToString();
    ++count;
  }
  EXPECT_EQ(count, 3);
}

}  // namespace Vaziza::UI
