/*
 * Opens one popup, menu, sheet or other overlay, chosen by name, as soon as the view is displayed.
 * OnDisplayBegin compares _show with the known names; the Make methods build the content, and
 * several names share the same content in different containers. Menus and sheets go through a
 * local helper that opens them as popups with this view as parent, while alerts, popovers, the
 * event and the panels use their own classes. Some cases first add an element to this view,
 * because the overlay needs something to point at or belongs to the view itself.
 */
#include "l10n/strings/ui/gallery/popups.h"
#include "social/User.h"
#include "ui/fields/UIDropdownField.h"
#include "ui/fields/UIPopupPicker.h"
#include "ui/fields/UIPopupPickerView.h"
#include "ui/lists/UILoadingCell.h"
#include "ui/pages/UINavigationController.h"
#include "ui/pages/UINavigationView.h"
#include "ui/pages/UIPanelController.h"
#include "ui/popups/UIActionSheet.h"
#include "ui/popups/UIAlert.h"
#include "ui/popups/UIBottomSheet.h"
#include "ui/popups/UICoachMark.h"
#include "ui/popups/UIEventPopup.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/popups/UIModal.h"
#include "ui/popups/UIPopover.h"
#include "ui/popups/UIPopup.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

using Engine::VisualElement;

// Opens one thing that code opens, over itself: <GalleryPopups show="menu"/>
class GalleryPopups : public UIView {
  VIEW(GalleryPopups)

 public:
  // The name is read when display begins, so it has to be set before that; a later change opens
  // nothing by itself.
  void SetShow(std::string what) { _show = std::move(what); }

 protected:
  void OnDisplayBegin() override;

 private:
  Ref<UIView> MakeMenu();
  Ref<UIView> MakeLongMenu();
  Ref<UIView> MakeManyAnswers();
  Ref<UIView> MakeLongActions();
  Ref<UIView> MakeActions();
  Ref<UINavigationView> MakePage(std::string title, std::string text);
  Ref<UINavigationView> MakePageWithPicture();
  Ref<UIView> MakeDetails();
  void ShowCoachMarks();

  // Empty until set, and then it matches none of the names and nothing opens.
  std::string _show;
};
VIEW_CLASS(GalleryPopups, UIView, {"show", &GalleryPopups::SetShow})

Ref<UIView> GalleryPopups::MakeMenu() {
  using Type = UIGenericMenu::ButtonType;
  auto menu = Instantiate<UIGenericMenu>();
  // Has one button of each kind: a primary one, a destructive one with a price, and cancel. Both
  // "menu" and "alert" show it.
  menu->Initialize({.Title = Strings::quit_confirmation,
                    .Icon = UIGenericMenu::IconType::Alert,
                    .Content = UILabel::PreLocalized("You can come back whenever you like."),
                    .Buttons = {{.Type = Type::Primary, .Text = Strings::yes},
                                {.Type = Type::Destructive, .Text = Strings::delete_, .Costs = {CurrencyCost::OneGold}},
                                UIGenericMenu::Button::Cancel()}});
  return menu;
}

Ref<UIView> GalleryPopups::MakeLongMenu() {
  using Type = UIGenericMenu::ButtonType;
  std::string text = "Everything that you have put into this room goes back to your items.";
  // Repeats the sentence three times to make the content long, next to a long title and long
  // button texts.
  for (int i = 0; i < 3; ++i) text += " Some of it may be on loan, or stand in another room by now, and stays there.";
  auto menu = Instantiate<UIGenericMenu>();
  menu->Initialize({.Title = "Ask everybody to leave, close the room and remove it for good?",
                    .User = std::make_shared<User>("ann", "ann"),
                    .Content = UILabel::PreLocalized(text),
                    .Buttons = {{.Type = Type::Destructive, .Text = "Remove the room and all that belongs to it"},
                                {.Text = "Lock it until I decide"},
                                UIGenericMenu::Button::Cancel()}});
  return menu;
}

Ref<UIView> GalleryPopups::MakeManyAnswers() {
  // Kept in a variable, unlike in the other menus, because the answers are appended in a loop
  // before Initialize takes them.
  UIGenericMenu::Configuration menu{.Title = Strings::are_you_sure,
                                    .Icon = UIGenericMenu::IconType::Alert,
                                    .Content = UILabel::PreLocalized("Choose well.")};
  for (int i = 1; i <= 6; ++i) menu.Buttons.push_back({.Text = fmt::format("Answer {}", i)});
  // Appended after the loop, so that cancel stands last, below the six answers.
  menu.Buttons.push_back(UIGenericMenu::Button::Cancel());
  auto view = Instantiate<UIGenericMenu>();
  view->Initialize(menu);
  return view;
}

Ref<UIView> GalleryPopups::MakeLongActions() {
  std::vector<UIActionSheet::Button> buttons;
  // A flat list without categories, used in a sheet by "long-actions" and in a popover by
  // "long-popover".
  for (int i = 1; i <= 16; ++i) buttons.push_back({.Icon = "icon-copy", .Title = fmt::format("Action {}", i)});
  return UIActionSheet::Instantiate(std::move(buttons));
}

Ref<UIView> GalleryPopups::MakeActions() {
  using Type = UIActionSheet::ButtonType;
  // Two categories: three ordinary actions, then the destructive one by itself. The sheets
  // "actions" and "fitting-sheet" and the "popover" share this content.
  return UIActionSheet::Instantiate(
      {.Categories = {{{{.Icon = "icon-clock", .Title = "Remind me", .HasArrow = true, .Value = "Tomorrow"},
                        {.Icon = "icon-copy", .Title = "Copy"},
                        {.Title = "A title that is much too long for the little room that there is on a phone"}}},
                      {{{.Icon = "icon-report", .Title = "Report", .Type = Type::Destructive}}}},
       .CustomView = UIActionSheetPerson::Instantiate(std::make_shared<User>("ann", "ann.b"))});
}

Ref<UILabel> MakeLabel(std::string text, std::string_view className) {
  auto label = UILabel::PreLocalized(std::move(text));
  label->AddToClassList(className);
  return label;
}

// Builds a page with a title, "Edit" on the right side of its header and one text. An empty title
// or text is passed on as it is.
Ref<UINavigationView> GalleryPopups::MakePage(std::string title, std::string text) {
  auto page = Engine::Make<UINavigationView>();
  page->NavigationItem().SetTitle(std::move(title));
  page->NavigationItem().SetRight(UILabel::PreLocalized("Edit"));
  page->Add(MakeLabel(std::move(text), "gallery__text"));
  // Comes once the header and the text are in place, so that the page is complete when it is
  // bound.
  BindHierarchy(page.get());
  return page;
}

Ref<UINavigationView> GalleryPopups::MakePageWithPicture() {
  auto page = MakePage("", "The picture runs under the header.");
  page->NavigationItem().Style = UINavigationBarStyle::TransparentOverlay;
  auto picture = Engine::Make<VisualElement>();
  picture->AddToClassList("gallery__picture");
  // MakePage has already added the text, so index 0 is needed to put the picture before it.
  page->Insert(0, std::move(picture));
  return page;
}

Ref<UIView> GalleryPopups::MakeDetails() {
  auto details = Engine::Make<UIView>();
  details->Add(MakeLabel("Details", "gallery__heading"));  // as high as the button that closes them
  details->Add(MakeLabel("They open beside the main panel.", "gallery__text"));
  return details;
}

void GalleryPopups::ShowCoachMarks() {
  for (auto position : {UICoachMark::Position::Top, UICoachMark::Position::Right}) {
    auto button = Engine::Make<VisualElement>();
    button->AddToClassList("gallery__box");
    Add(button);
    // The mark is attached to the box, which is already in this view by then. The loop makes one
    // box for each of the two positions.
    UICoachMark::AttachToView(*button, {.Text = "Tap here", .Position = position});
  }
}

void GalleryPopups::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  // Wraps the content in a bottom sheet if the config has settings for one. Nothing else of the
  // config is used: the animation and the parent are the same for all that opens through here.
  auto open = [&](Ref<UIView> content, PopupConfig config = {}) {
    if (config.BottomSheetConfig) content = UIBottomSheet::From(content, *config.BottomSheetConfig);
    UIPopup::Open(content, {.Animation = UIPopup::Animation::SlideAndFadeBottom, .ParentView = Share()});
  };
  if (_show == "menu") open(MakeMenu());
  if (_show == "long-menu") open(MakeLongMenu());
  // The same content as "menu", but opened by UIAlert and not by the helper above.
  if (_show == "alert") UIAlert::Open(MakeMenu(), *this, {});
  if (_show == "many-answers") open(MakeManyAnswers());
  if (_show == "long-actions") open(MakeLongActions(), PopupConfig::ActionSheet());
  if (_show == "long-popover") {
    auto origin = Engine::Make<VisualElement>();
    origin->AddToClassList("gallery__box");
    // The box is added to the view before the popover opens, since the popover takes it as its
    // origin.
    Add(origin);
    UIPopover::Open(MakeLongActions(), *this, origin);
  }
  if (_show == "picker") {
    auto picker = Instantiate<UIPopupPicker>();
    std::vector<std::string> choices;
    for (int i = 1; i <= 24; ++i) choices.push_back(fmt::format("Choice {}", i));
    // The picker gets its layout, title and choices before the view is bound to it. It is also
    // added to this page, as the popover opens from it.
    picker->Grid = false;
    picker->SetTitle("Choices");
    picker->SetChoiceKeys(std::move(choices));
    Add(picker);
    auto view = Instantiate<UIPopupPickerView>();
    view->BindPicker(picker);
    UIPopover::Open(view, *this, picker);
  }
  if (_show == "dropdown") {
    auto dropdown = Engine::Make<UIDropdownField>();
    std::vector<std::string> choices;
    for (int i = 1; i <= 40; ++i) choices.push_back(fmt::format("Choice {}", i));
    dropdown->SetChoices(std::move(choices));
    // Set after the choices, of which it is the second.
    dropdown->SetValue("Choice 2");
    dropdown->AddToClassList("gallery__narrow");
    Add(dropdown);
    // The list is opened by the inner field, which is looked up inside the dropdown. It opens
    // after a short delay and not in the same call that adds the dropdown.
    dropdown->Schedule([menu = dropdown->Q<Engine::DropdownField>().get()] { menu->Open(); }, {.delay = 0.1}).Keep();
  }
  if (_show == "event") UIEventPopup::Open(MakePage("", "An event over the world."), *this);
  if (_show == "actions") open(MakeActions(), PopupConfig::ActionSheet());
  if (_show == "half-sheet") {
    // The content is a whole page with a header, and the ratio of 0.5 is where the sheet stops
    // first.
    open(MakePage("", "The sheet opens half way. Pull it up to see all of it."),
         PopupConfig::BottomSheet({.HalfExpandedRatio = 0.5f, .IsHalfExpandable = true}));
  }
  // Can be half expanded like the one above, but gets a short list of actions and no ratio of its
  // own.
  if (_show == "fitting-sheet") open(MakeActions(), PopupConfig::BottomSheet({.IsHalfExpandable = true}));
  if (_show == "coach-marks") ShowCoachMarks();
  // The overlay is added to this view itself, so no popup is involved.
  if (_show == "loading") Add(UILoadingCell::LoadingOverlay());
  if (_show == "popover") {
    auto origin = Engine::Make<VisualElement>();
    origin->AddToClassList("gallery__box");
    Add(origin);
    UIPopover::Open(MakeActions(), *this, origin);
  }
  if (_show == "pages" || _show == "floating") {
    // Both names start with the same first page and differ in what is pushed onto it: a picture
    // under a transparent header, or a page whose title is too long.
    auto view = UINavigationController::InstantiateView(MakePage("First", ""));
    Add(view);
    // The controller sits inside the view that InstantiateView returns, so it has to be looked up
    // there before a page can be pushed.
    view->Q<UINavigationController>()->Push(
        _show == "floating" ? MakePageWithPicture()
                            : MakePage("A second page with a title that is too long", "It begins below the header."));
  }
  if (_show == "panels") {
    auto panels = Instantiate<UIPanelController>();
    // The main panel is set first, and the details open beside it. The panels are not added to
    // this view but handed to the modal.
    panels->SetMainPanel(UINavigationController::InstantiateView(MakePage("Main", "It begins below the header.")));
    panels->ShowDetails(MakeDetails());
    UIModal::Open(panels, *this, {});
  }
}

}  // namespace Vaziza::UI
