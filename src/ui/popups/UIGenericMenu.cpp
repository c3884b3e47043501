/*
 * UIGenericMenu builds a dialog from a Configuration: title, content, an icon or a person, and
 * buttons that run their callback and then close it. Open makes the menu, fills it through
 * Initialize and hands it to the command scheduler, or straight to UIPopup while the scheduler
 * isn't initialized. Confirm, Error and SoftError are ready-made configurations that go through
 * Open. The looks come from style classes, which two tables give for the numbers of the enums.
 */
#include "ui/popups/UIGenericMenu.h"

#include "commands/Main.h"
#include "commands/PopupCommands.h"
#include "core/Log.h"
#include "core/signals/AppSignals.h"
#include "l10n/strings/ui/popups.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/buttons/UITouchAndHoldButton.h"
#include "ui/images/ItemImages.h"
#include "ui/images/LoadingIndicator.h"
#include "ui/images/UIImage.h"
#include "ui/images/UserImages.h"
#include "ui/lists/UIScrollView.h"
#include "ui/popups/Ask.h"
#include "ui/popups/PopupKeys.h"
#include "ui/rewards/UICurrency.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

using Engine::VisualElement;

VIEW_CLASS(UIGenericMenu, UIView)

namespace {

// The place in the list is the number of the ButtonType, so the order has to follow the enum, and
// a new type needs its class at the same place.
constexpr std::string_view ButtonClasses[] = {"button-default",
                                              "button-primary",
                                              "button-primary-25",
                                              "button-secondary",
                                              "button-secondary-25",
                                              "button-destructive",
                                              "button-primary-text-no-outline",
                                              "button-default-transparent",
                                              "button-live",
                                              "button-tertiary-banana",
                                              "button-live-25"};

// Ordered by the number of the IconType, like the buttons above. The empty entry holds the place
// of number 0.
constexpr std::string_view IconClasses[] = {
    "",
    "generic-menu--icon-alert",
    "generic-menu--icon-destructive",
    "generic-menu--icon-live-broadcast",
    "generic-menu--icon-roomboost",
    "generic-menu--icon-account-bound",
    "generic-menu--icon-claim-grab",
    "generic-menu--icon-closet",
    "generic-menu--icon-ootd",
    "generic-menu--icon-super-boost",
    "generic-menu--icon-energy-refill",
    "generic-menu--icon-url",
    "generic-menu--icon-loading-spinner",
    "generic-menu--icon-network",
    "generic-menu--icon-network-error",
    "generic-menu--icon-checkmark",
    "generic-menu--icon-gift",
    "generic-menu--icon-lock",
    "generic-menu--icon-hatch",
    "generic-menu--icon-voice",
    "generic-menu--icon-hourglass"};

// Throws for a negative number or one past the end, so a value cast from outside the enum never
// reads beyond the table. With the 11 classes of buttons, 0 to 10 are found and 11 throws.
std::string_view Find(std::span<const std::string_view> classes, int32_t number, std::string_view what) {
  if (number >= 0 && static_cast<size_t>(number) < classes.size()) return classes[static_cast<size_t>(number)];
  throw Error(fmt::format("There is no {} {}", what, number));
}

}  // namespace

std::string_view UIGenericMenu::ButtonTypeToUss(ButtonType type) {
  return Find(ButtonClasses, static_cast<int32_t>(type), "type of button");
}

std::string_view UIGenericMenu::IconTypeToUss(IconType type) {
  // Whoever asks here gets the alert in place of no icon.
  const auto number = static_cast<int32_t>(type == IconType::None ? IconType::Alert : type);
  // Just the entries before Checkmark are general. Checkmark and those after it throw here, while
  // ShowIcon finds them in the whole table.
  return Find(std::span(IconClasses).first(static_cast<size_t>(IconType::Checkmark)), number, "general icon");
}

UIGenericMenu::Button UIGenericMenu::Button::Cost(ButtonType type, std::string text, CurrencyCost cost,
                                                  std::function<void()> callback) {
  return {.Type = type, .Text = std::move(text), .Callback = std::move(callback), .Costs = {std::move(cost)}};
}
UIGenericMenu::Button UIGenericMenu::Button::Cancel() {
  // Has no callback: pressing it does nothing but close the menu.
  return {.Type = ButtonType::PrimaryTextNoOutline, .Text = Strings::cancel};
}

// --- What it shows

void UIGenericMenu::Initialize(const Configuration& configuration) {
  if (!configuration.ClassName.empty()) AddToClassList(configuration.ClassName);
  EnableInClassList("generic-menu--untitled", configuration.Title.empty());
  _title->SetDisplay(!configuration.Title.empty());
  _title->SetEmojiPrelocalizedText(configuration.Title);
  _content->SetDisplay(configuration.Content != nullptr);
  if (configuration.Content) _content->Add(configuration.Content);
  ShowIcon(configuration);
  // Buttons of an earlier call go first, so a menu can be filled again without showing both sets.
  ClearAndDisposeChildren(*_buttons);
  int answers = 0;
  for (auto& button : configuration.Buttons) {
    // A button without a condition is shown.
    if (button.Condition && !button.Condition()) continue;
    _buttons->Add(MakeButton(button));
    // Counts the real answers. The two text-like types are left out, so a question with Yes and
    // Cancel has one answer and gets the class for it.
    answers += button.Type != ButtonType::PrimaryTextNoOutline && button.Type != ButtonType::GrayTransparent;
  }
  EnableInClassList("generic-menu--one-answer", answers == 1);
  // Comes last, since it needs the buttons and the content in place.
  AnswerWithReturn(*_buttons, *_content);
}

void UIGenericMenu::ShowIcon(const Configuration& configuration) {
  // A person goes before an item, and an item before the icon asked for. An item passes as Url
  // here, which gives it the class of a picture, though its image is loaded from the item further
  // down and IconUrl isn't read.
  const IconType icon = configuration.User   ? IconType::None
                        : configuration.Item ? IconType::Url
                                             : configuration.Icon;
  const bool hasIcon = icon != IconType::None;
  EnableInClassList("generic-menu--icon", hasIcon || configuration.User);
  _portrait->Parent()->SetDisplay(configuration.User != nullptr);
  _icon->Parent()->SetDisplay(hasIcon);
  if (configuration.User) {
    LoadFigure(*_portrait, configuration.User, UserFigure::Standing);
    AddToClassList("generic-menu--icon-portrait");
    // Held by the callback below, which captures it, so it listens for as long as that callback
    // exists.
    auto otherWindow = std::make_shared<Connection>(Signal::AddListener<Signals::RootGeometryChanged>([this](auto&) {
      RemoveFromClassList("generic-menu--crowded");  // there may be room for the person again
    }));
    _content->RegisterCallback<Engine::GeometryChangedEvent>([this, otherWindow] {
      // Overflow of up to 1 unit is let pass. The class is added here and taken away by the
      // listener above, so the layout can't switch it on and off by itself.
      if (_content->ScrollableSize() > 1) AddToClassList("generic-menu--crowded");
    }).Keep();
  }
  if (configuration.Item) LoadItemImage(*_icon, *configuration.Item, {.quality = ImageQuality::High});
  else if (icon == IconType::Url) _icon->Load(configuration.IconUrl);
  if (icon == IconType::LoadingSpinner) _icon->Parent()->Add(Engine::Make<LoadingIndicator>());
  if (hasIcon) {
    // The icon isn't None here, so the class isn't the empty entry and "icon-" is found in it.
    const auto className = Find(IconClasses, static_cast<int32_t>(icon), "icon");
    AddToClassList(className);
    // Without a sign of its own the icon gets the end of the class: "generic-menu--icon-gift"
    // gives "icon-gift".
    const auto sign = configuration.Sign.empty() ? className.substr(className.find("icon-")) : configuration.Sign;
    if (icon != IconType::Url) _icon->AddToClassList(sign);  // a picture has nothing behind it
  }
  if (configuration.CustomTintColor) {
    _tile->AddToClassList("tile--free");
    _tile->Style().SetBackgroundImageTintColor(*configuration.CustomTintColor);
  }
}

Ref<VisualElement> UIGenericMenu::MakeButton(const Button& button) {
  // What both kinds of button do when they are used: first the callback, then closing, unless the
  // callback has disposed the menu already.
  auto finish = [this, callback = button.Callback, animated = !button.SkipDismissAnimation] {
    const auto self = Share();  // the callback may close it by itself
    if (callback) callback();
    if (!IsDisposed()) ClosePopupOrNavigateBack(*this, animated);
  };
  Ref<VisualElement> element;
  if (button.RequiresTouchAndHold) {
    auto hold = Instantiate<UITouchAndHoldButton>();
    hold->SetText(button.Text);
    // A button to hold shows one cost at most, the first. The ordinary one below shows them all.
    hold->SetCurrency(button.Costs.empty() ? std::nullopt : std::optional(button.Costs.front()));
    hold->SetStyle(button.Type, button.ClassName);
    hold->OnTouchAndHold.Add(std::move(finish)).Keep();
    element = hold;
  } else {
    auto label = UILabel::PreLocalized(button.Text);
    if (button.CustomTitleColor) label->Style().SetColor(*button.CustomTitleColor);
    element = Engine::Make<UIButton>();
    element->AddToClassList("generic-menu__button");
    element->Add(label);
    for (auto& cost : button.Costs) {
      auto currency = Engine::Make<UICurrency>();
      currency->SetCurrency(cost);
      element->Add(currency);
    }
    BindPress(*element, [finish = std::move(finish), validate = button.Validate] {
      // If Validate says no, neither the callback runs nor does the menu close, and the user can
      // try again.
      if (!validate || validate()) finish();
    });
    element->AddToClassList(ButtonTypeToUss(button.Type));
  }
  // Marks all but the first. It counts what is in the container already, so Initialize has to add
  // each button before it makes the next.
  element->EnableInClassList("generic-menu__other", _buttons->ChildCount() > 0);
  // Added after the class of the type and on top of it, not in its place.
  if (!button.ClassName.empty()) element->AddToClassList(button.ClassName);
  if (button.CustomBackgroundColor) element->Style().SetBackgroundColor(*button.CustomBackgroundColor);
  return element;
}

void UIGenericMenu::OnDispose() { _portrait->Unload(); }

// --- Opening it

Ref<UIView> UIGenericMenu::Open(const Configuration& configuration, OpenOptions options) {
  auto* scheduler = Module::TryGet<IAppCommandScheduler>();
  // Without a scheduler nothing is made, and callers get null.
  if (!scheduler) return nullptr;
  auto menu = Instantiate<UIGenericMenu>();
  menu->Initialize(configuration);
  if (scheduler->IsInitialized()) {
    if (options.Sound) scheduler->Execute(PlayAlertSound());
    // Moves the callbacks and the parent out of the options, which is fine because this branch
    // returns and the direct way below isn't reached.
    auto opened = scheduler->Execute(OpenAlert{.View = menu,
                                               .CloseOnBackgroundClick = options.CloseOnBackgroundClick,
                                               .WalletConfig = std::move(options.WalletConfig),
                                               .OnClosed = std::move(options.OnClosed),
                                               .ParentView = std::move(options.ParentView),
                                               .ShouldBeQueued = options.CanBeQueued});
    // If the command gives back no view, the caller still gets the menu it made.
    return opened ? opened : menu;
  }
  // Before the scheduler is initialized there is neither a sound nor a queue: Sound and
  // CanBeQueued have no effect on this way.
  return UIPopup::Open(menu, {.Animation = UIPopup::Animation::SlideAndFadeBottom,
                              .CloseOnBackgroundClick = options.CloseOnBackgroundClick,
                              .OnClosed = std::move(options.OnClosed),
                              .ParentView = std::move(options.ParentView),
                              .WalletConfig = std::move(options.WalletConfig)});
}

// Gives true if the first button was chosen, and false if the question ended without that answer.
Task<bool> UIGenericMenu::Confirm(Configuration question, OpenOptions options) {
  if (question.Buttons.empty()) {
    question.Buttons = {{.Type = ButtonType::Primary, .Text = Strings::yes}, Button::Cancel()};
  }
  const auto answer = co_await Ask<bool>([question = std::move(question), &options](auto answer) mutable {
    // The first button is the yes, whatever its text, and a callback it came with is replaced. The
    // others keep theirs and don't answer true.
    question.Buttons.front().Callback = answer.With(true);
    // The options are captured by reference, which holds because they live in this coroutine until
    // the answer is there.
    return Open(question, std::move(options));
  });
  co_return answer.has_value();
}

Ref<UIView> UIGenericMenu::Error(std::string title, std::string className, Ref<VisualElement> content, bool sound) {
  // Has a single button without a callback, so it just closes. The alert may wait in the queue,
  // unlike one opened with the default options of a caller who doesn't ask for it.
  return Open({.Title = std::move(title),
               .ClassName = std::move(className),
               .Icon = IconType::Alert,
               .Content = std::move(content),
               .Buttons = {{.Type = ButtonType::Primary, .Text = Strings::ok}}},
              {.Sound = sound, .CanBeQueued = true});
}

Ref<UIView> UIGenericMenu::SoftError(std::string title, const std::string& message, std::string okButtonText,
                                     bool sound) {
  // Differs from Error in that it takes plain text, wraps it in a label itself, and lets the
  // caller name the button.
  return Open({.Title = std::move(title),
               .Icon = IconType::Alert,
               .Content = UILabel::PreLocalized(message),
               .Buttons = {{.Type = ButtonType::Primary25, .Text = std::move(okButtonText)}}},
              {.Sound = sound, .CanBeQueued = true});
}

UIGenericMenuButtonLua::UIGenericMenuButtonLua(std::string_view buttonType, std::string text,
                                               std::function<void()> callback, std::string className,
                                               bool touchAndHold)
    : _button{.Type = ParseEnum<UIGenericMenu::ButtonType>(buttonType).value_or(UIGenericMenu::ButtonType::Primary),
              .Text = std::move(text),
              .Callback = std::move(callback),
              .ClassName = std::move(className),
              .RequiresTouchAndHold = touchAndHold} {
  // The fallback leaves no trace in the button, so the name is compared once more: "Primry" has
  // become Primary, the two differ, and it is logged. The button works all the same.
  if (NameOf(_button.Type) != buttonType) {
    Log::Warning("Unkown button type: {}, defaulting to Primary", buttonType);
  }
}

}  // namespace Vaziza::UI
