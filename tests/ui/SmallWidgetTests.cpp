/*
 * Puts small controls into the simulated phone panel of the base fixture, runs frames until they
 * are laid out, then taps their named parts and reads back texts, classes and sizes. Callbacks
 * append words to a shared log, so one comparison covers both which of them ran and in what order.
 * The resizeable cell needs no panel and is tested alone.
 */
#include "l10n/strings/ui.h"
#include "shop/Hint.h"
#include "ui/TouchTest.h"
#include "ui/fields/UISettingToggle.h"
#include "ui/fields/UISwitchToggle.h"
#include "ui/images/RadialProgress.h"
#include "ui/images/UIImage.h"
#include "ui/images/UIImageShare.h"
#include "ui/images/UIVoiceIndicator.h"
#include "ui/lists/IResizeableCell.h"
#include "ui/lists/UIEmptyState.h"
#include "ui/pages/UIBadgedTab.h"
#include "ui/popups/UIHint.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

namespace {

class SmallWidgets : public TouchTest {
 protected:
  void Show(const Ref<UIView>& view) {
    root.Add(view);
    frames.Run(2);
  }
  std::string log;
};

struct GrowingCell : IResizeableCell {
  // Asks for a new size in the middle of its own update, the case in which a list that measures by
  // updating could be asked over and over.
  void UpdateResizeableCell() override { NotifyCellSizeUpdated(); }
};

}  // namespace

TEST(ResizeableCell, AsksItsListOnceAndNotForItsOwnLayout) {
  GrowingCell cell;
  int measured = 0;
  cell.OnCellSizeUpdate = [&] { ++measured; };
  cell.NotifyCellSizeUpdated();
  cell.NotifyCellSizeUpdated();
  EXPECT_EQ(measured, 1);
  // The two requests before this count as one. An update lets the cell ask again, but what it asks
  // during the update must not reach the callback, so the count stays at 1 until the next request
  // from outside.
  cell.UpdateCell();  // the list measures
  cell.UpdateCell();  // the item has changed
  EXPECT_EQ(measured, 1);
  cell.NotifyCellSizeUpdated();
  EXPECT_EQ(measured, 2);
}

TEST_F(SmallWidgets, SettingsTellOfTheirChanges) {
  auto group = Engine::Make<Engine::VisualElement>();
  auto hidden = Engine::Make<UISettingElement>(), first = Engine::Make<UISettingElement>();
  auto toggle = Engine::Make<UISettingToggle>();
  // The hidden row stands before the others, so the "first" class has to go to the first row that
  // is displayed and not to the first child. It must move again once this row is shown.
  hidden->SetDisplay(false);
  // The refs differ in type, and the braces need one common type to form a list.
  for (const Ref<UIView>& row : {Ref<UIView>(hidden), Ref<UIView>(first), Ref<UIView>(toggle)}) group->Add(row);
  UIView::BindHierarchy(group.get());
  root.Add(group);
  frames.Run(2);
  EXPECT_TRUE(first->ClassListContains("first"));
  EXPECT_FALSE(toggle->ClassListContains("first"));
  hidden->SetDisplay(true);
  frames.Run(2);
  EXPECT_FALSE(first->ClassListContains("first"));
  // The attribute is taken as the key of a text; where there is no such key, its own words are
  // shown.
  first->SetTitleAttribute("settings");
  EXPECT_EQ(first->Q<UILabel>("_title")->Text(), std::string(Strings::settings));
  first->SetTitleAttribute("No such text");
  EXPECT_EQ(first->Q<UILabel>("_title")->Text(), "No such text");

  group->RegisterCallback<Engine::BoolChangeEvent>([&](Engine::BoolChangeEvent& change) {
    EXPECT_EQ(change.Target(), toggle);
    log += change.newValue ? "on " : "off ";
  }).Keep();
  Tap(*toggle->Q("_toggle"));
  Tap(*toggle->Q("_title"));  // the words are as good as the switch
  // The silent change logs nothing, but it makes the next SetValue a real change from true to
  // false. With the two taps before it this gives "on off off".
  toggle->SetValueWithoutNotify(true);
  toggle->SetValue(false);
  EXPECT_EQ(log, "on off off ");
}

TEST_F(SmallWidgets, ABadgeOfNothingHides) {
  auto tab = UIBadgedTab::Instantiate(Strings::settings, 3);
  Show(tab);
  auto badge = tab->Q<UILabel>("_countBadge");
  EXPECT_TRUE(badge->IsDisplayed());
  EXPECT_EQ(badge->Text(), "3");
  tab->SetBadgeCount(0);
  EXPECT_FALSE(badge->IsDisplayed());
}

TEST_F(SmallWidgets, HintsShowWhatTheServerSays) {
  // Both texts are set, and the prelocalized one has to win.
  Shop::Hint hint{.Text = Strings::settings, .PrelocalizedText = "From the server", .IconClass = "icon-fire"};
  auto view = UIHint::Instantiate(&hint);
  Show(view);
  EXPECT_EQ(view->Q<UILabel>("_hintLabel")->Text(), "From the server");
  EXPECT_EQ(view->Q<UIImage>("_hintIcon")->GetClasses().size(), 1u);
  EXPECT_FALSE(view->Q("_hintLink")->IsDisplayed());
  int links = 0, dismissals = 0;
  view->SetLink(Strings::settings, [&] { ++links; });
  view->SetDismissButton(true, [&] { ++dismissals; });
  // The link and the button have just appeared. Tap aims at the centre of their bounds, so they
  // need a layout first.
  frames.Run();
  Tap(*view->Q("_hintLink"));
  Tap(*view->Q("_dismissButton"));
  EXPECT_EQ(links + dismissals, 2);
}

TEST_F(SmallWidgets, EmptyStatesKeepOneIcon) {
  auto view = UIEmptyState::Instantiate(Strings::settings);
  Show(view);
  auto image = view->Q<UIImage>("_emptyImage");
  view->Bind(Strings::search, "icon-search");
  EXPECT_TRUE(image->ClassListContains("icon-search") && !image->ClassListContains("icon-private"));
  EXPECT_EQ(view->Q<UILabel>("_emptyLabel")->Text(), std::string(Strings::search));
  // Without a class of its own the image falls back to "icon-private", and the class from Bind has
  // to go.
  view->UpdateImageClass({});
  EXPECT_TRUE(image->ClassListContains("icon-private") && !image->ClassListContains("icon-search"));
}

TEST_F(SmallWidgets, ImagesAreSharedByTheirOwner) {
  auto view = UIView::Instantiate<UIImageShare>();
  view->OnClose = [&] { log += "close "; };
  view->OnPost = [&] { log += "post "; };
  Show(view);
  // The save button is tapped too, though no callback is set for it here, and must leave the log
  // alone.
  for (auto* name : {"_closeButton", "_saveButton", "_postButton"}) Tap(*view->Q(name));
  EXPECT_EQ(log, "close post ");
  view->SetChatButtonVisible(false);
  EXPECT_FALSE(view->Q("_chatButton")->IsDisplayed());
}

TEST_F(SmallWidgets, VoicesBounceAndFallSilent) {
  auto indicator = Add<UIVoiceIndicator>();
  auto bar = indicator->Q({}, "voice-indicator__bar");
  // The bar moves from frame to frame, so a single look could catch it low. This takes the
  // greatest height over a number of frames.
  auto highest = [&](int count) {
    float height = 0;
    for (int i = 0; i < count; ++i) {
      frames.Run();
      height = std::max(height, bar->Layout().height);
    }
    return height;
  };
  EXPECT_EQ(highest(10), 3);
  indicator->SetVolume(0.8f);
  frames.Run(30);
  indicator->SetVolume(0.9f);  // as loud as before
  EXPECT_NEAR(highest(40), 11, 0.5);
  frames.Run(60);
  // The greatest of sixty heights equals the resting height of 3, so the bar didn't rise in any of
  // these frames.
  EXPECT_EQ(highest(60), 3);  // nobody has spoken for a while
}

}  // namespace Vaziza::UI
