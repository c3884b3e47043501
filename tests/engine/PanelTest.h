/*
 * Gives tests a panel that needs no window, with a clock moved by hand, boxes at fixed places, and
 * input given from the top left. The clock is current for as long as the fixture lives.
 */
#pragma once
#include "engine/ui/Panel.h"
#include "engine/ui/TextElement.h"

namespace Vaziza::Engine {

inline Ref<VisualElement> Named(std::string name) {
  auto element = Make<VisualElement>();
  element->SetName(std::move(name));
  return element;
}

// A panel of 200 x 100 units, with as many pixels and no screen.
class PanelTest : public testing::Test {
 protected:
  PanelTest() {
    Clock::SetCurrent(&clock);
    // At 163 dots per inch one unit is one pixel.
    panel->SetDisplay({200, 100}, 163);
  }
  // The clock dies with the fixture, so nobody may keep pointing at it.
  ~PanelTest() override { Clock::SetCurrent(nullptr); }

  Ref<VisualElement> AddBox(VisualElement& parent, std::string name, const Rect& place) {
    auto box = Named(std::move(name));
    box->Style().SetPosition(Position::Absolute);
    box->Style().SetLeft(place.x);
    box->Style().SetTop(place.y);
    box->Style().SetWidth(place.width);
    box->Style().SetHeight(place.height);
    parent.Add(box);
    return box;
  }
  void Point(PointerInput::Kind kind, Vector2 at, int pointer = FirstTouchPointer) {
    // Input counts from the bottom: 10 from the top becomes 90.
    panel->SendInput(PointerInput{kind, pointer, {at.x, 100 - at.y}, clock.Seconds()});
  }
  void Press(Key key, Modifiers modifiers = {}) {
    panel->SendInput(KeyInput{key, true, false, modifiers});
    panel->SendInput(KeyInput{key, false, false, modifiers});
  }
  std::string NameAt(Vector2 point) {
    auto* found = panel->Pick(point);
    return found ? found->Name() : "-";
  }

  ManualClock clock;
  Ref<Panel> panel = Panel::Create(std::make_shared<PanelSettings>());
  VisualElement& root = *panel->VisualTree();
};

}  // namespace Vaziza::Engine
