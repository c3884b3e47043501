/*
 * Checks where a script's world ends and the app around it begins, and that a world undoes its
 * changes when it goes. An element belongs to the world through what it lies in, unless a mark on
 * the way up gives it to the app.
 */
#include "engine/ui/Event.h"
#include "engine/ui/VisualElement.h"
#include "tools/ScriptRunner.h"

namespace Vaziza {

using Engine::VisualElement;

TEST(Border, OnlyWhatBearsItsMarkIsTheWorlds) {
  ScriptRunner runner([](auto&) {});
  auto& world = runner.World();
  auto &app = *world.Panel->VisualTree();
  auto hud = Engine::Make<VisualElement>(), own = Engine::Make<VisualElement>(), popup = Engine::Make<VisualElement>(),
       inside = Engine::Make<VisualElement>();
  app.Add(hud);
  world.TakeOver(*hud);
  hud->Add(own);
  own->Add(popup);
  // The popup lies inside the world's own element, but its mark makes it and what it contains the
  // app's. Moved out of it, the same element counts as the world's again.
  popup->SetMark(&app);  // what the app opens inside
  popup->Add(inside);
  EXPECT_FALSE(world.Has(app));
  EXPECT_TRUE(world.Has(*hud));
  EXPECT_TRUE(world.Has(*own));
  EXPECT_FALSE(world.Has(*inside));
  inside->RemoveFromHierarchy();
  own->Add(inside);
  EXPECT_TRUE(world.Has(*inside));

  // Events of scripts end where the app begins.
  std::vector<const VisualElement*> heard;
  std::vector<Connection> listening;
  for (auto* element : std::initializer_list<VisualElement*>{&app, hud.get(), own.get()}) {
    listening.push_back(
        element->RegisterCallback<Engine::FocusInEvent>([&heard, element](auto&) { heard.push_back(element); }));
  }
  auto event = Engine::FocusInEvent::GetPooled();
  world.SendEvent(*event, *own);
  // The event climbs from its target and stops before the app's element.
  EXPECT_EQ(heard, (std::vector<const VisualElement*>{own.get(), hud.get()}));
}

TEST(Border, WhatAWorldChangedEndsWithIt) {
  std::vector<int> undone;
  {
    ScriptRunner runner([](auto&) {});
    runner.World().UntilEnd(Connection([&] { undone.push_back(1); }));
    runner.World().UntilEnd(Connection([&] { undone.push_back(2); }));
  }
  // The last change is undone first, so that each finds the state it was made in.
  EXPECT_EQ(undone, (std::vector{2, 1}));
}

}  // namespace Vaziza
