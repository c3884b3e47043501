/*
 * Checks the tree of elements itself: the order of children, the difference between logical and
 * physical parents, the events sent on entering and leaving a panel, and the layout. Order and
 * parenthood need no panel, so the first two tests build loose trees; the others attach theirs to
 * the panel of PanelTest. Names joined into one string show an order at a glance.
 */
#include "engine/PanelTest.h"

namespace Vaziza::Engine {

namespace {

std::string Names(std::span<const Ref<VisualElement>> elements) {
  std::string names;
  for (auto& element : elements) names += element->Name();
  return names;
}

// Gives its children to an element inside it.
class Framed : public VisualElement {
 public:
  // AddPhysical puts an element right below this one, while Add goes through ContentContainer();
  // so two physical children stay, however many are added.
  Framed() : _inside(Make<VisualElement>()) {
    AddPhysical(Make<VisualElement>());
    AddPhysical(_inside);
  }
  VisualElement& ContentContainer() override { return *_inside; }

 private:
  Ref<VisualElement> _inside;
};

}  // namespace

TEST(ElementTree, OrdersChildren) {
  auto parent = Named("parent");
  for (auto name : {"a", "b", "c", "d"}) parent->Add(Named(name));
  auto b = parent->Q("b"), d = parent->Q("d");
  // Inserting a child that is already there moves it: d goes from index 3 to 1 and the count stays
  // 4.
  parent->Insert(1, d);
  EXPECT_EQ(Names(parent->Children()), "adbc");
  b->BringToFront();
  EXPECT_EQ(Names(parent->Children()), "adcb");
  b->SendToBack();
  EXPECT_EQ(Names(parent->Children()), "badc");
  b->PlaceInFront(*d);
  EXPECT_EQ(Names(parent->Children()), "adbc");
  b->PlaceBehind(*d);
  EXPECT_EQ(Names(parent->Children()), "abdc");
  parent->Sort([](VisualElement& x, VisualElement& y) { return x.Name().compare(y.Name()); });
  EXPECT_EQ(Names(parent->Children()), "abcd");
  // An answer of -1 for both orders is no ordering, so only the number of children is checked.
  parent->Sort([](VisualElement&, VisualElement&) { return -1; });  // whatever scripts answer
  EXPECT_EQ(parent->ChildCount(), 4);
  EXPECT_THROW(parent->ElementAt(4), Error);
  EXPECT_THROW(parent->Insert(5, Named("e")), Error);
  EXPECT_THROW(b->Add(parent), Error);
  EXPECT_THROW(parent->Add(nullptr), Error);
}

TEST(ElementTree, HandsChildrenToTheContainer) {
  auto outer = Make<Framed>(), inner = Make<Framed>();
  outer->Add(inner);
  auto child = Named("child");
  outer->Add(child);
  EXPECT_EQ(child->Parent(), outer.get());
  EXPECT_EQ(child->PhysicalParent(), &outer->ContentContainer());
  EXPECT_EQ(outer->ChildCount(), 2);
  EXPECT_EQ(outer->PhysicalChildren().size(), 2u);
  // The child moves, so outer is left with one child, though its search still finds the child
  // deeper down.
  inner->Add(child);
  EXPECT_EQ(child->Parent(), inner.get());
  EXPECT_EQ(outer->ChildCount(), 1);
  EXPECT_EQ(outer->Q("child"), child);
  EXPECT_EQ(child->FindCommonAncestor(inner.get()), inner.get());
  EXPECT_TRUE(child->IsChildOf(outer.get()));
  EXPECT_FALSE(child->IsChildOf(child.get()));
}

TEST_F(PanelTest, TellsSubtreesAboutTheirPanel) {
  std::string log;
  auto parent = Named("p"), child = Named("c");
  parent->Add(child);
  for (auto& element : {parent, child}) {
    auto* e = element.get();
    e->RegisterCallback<AttachToPanelEvent>([&log, e] { log += "+" + e->Name(); }).Keep();
    e->RegisterCallback<DetachFromPanelEvent>([&log, e](DetachFromPanelEvent& event) {
       // A move within the panel still has a destination and gives ~, a real removal gives -.
       log += (event.destinationPanel.expired() ? "-" : "~") + e->Name();
     }).Keep();
  }
  panel->VisualTree()->Add(parent);
  EXPECT_EQ(std::exchange(log, ""), "+p+c");
  panel->VisualTree()->Add(child);  // moves
  EXPECT_EQ(std::exchange(log, ""), "~c+c");
  child->SendToBack();
  EXPECT_EQ(std::exchange(log, ""), "");
  child->RemoveFromHierarchy();
  EXPECT_EQ(std::exchange(log, ""), "-c");
  EXPECT_EQ(child->GetPanel(), nullptr);
}

TEST_F(PanelTest, LaysOutAndMeasures) {
  auto row = Named("row"), box = Named("box"), hidden = Named("hidden");
  auto label = Make<Label>("Hello");
  panel->VisualTree()->Add(row);
  row->Style().SetFlexDirection(FlexDirection::Row);
  row->Style().SetHeight(Length::Percent(50));
  row->Add(box);
  row->Add(label);
  box->Style().SetFlexGrow(1);
  EXPECT_TRUE(std::isnan(box->Layout().width));
  panel->ValidateLayout();
  // Half of the panel's height of 100 is 50; box gets the width that the label leaves of 200.
  EXPECT_EQ(row->Layout(), (Rect{0, 0, 200, 50}));
  const float width = label->Layout().width;
  EXPECT_GT(width, 20);
  EXPECT_EQ(box->Layout(), (Rect{0, 0, 200 - width, 50}));
  EXPECT_EQ(label->CalculateSize().x, width);
  // CalculateSize measures the new text at once, without waiting for the layout.
  label->SetText("Hello hello");
  EXPECT_GT(label->CalculateSize().x, width);
  panel->ValidateLayout();
  EXPECT_FLOAT_EQ(box->Layout().width + label->Layout().width, 200);
  EXPECT_EQ(label->Layout().height, 50);
}

}  // namespace Vaziza::Engine
