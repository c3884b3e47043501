#pragma once
#include "base/EnumNames.h"
#include "items/CurrencyCost.h"
#include "ui/popups/UIPopup.h"

namespace Vaziza {
class GameItem;
class User;
}

namespace Vaziza::UI {

class UIImage;
class UILabel;
class UIScrollView;

// The dialog for all occasions: an icon or a user, a title, any content, and buttons, each of which closes it.
//
//   UIGenericMenu::Open({.Title = Strings::quit_confirmation, .Icon = UIGenericMenu::IconType::Alert, .Buttons = {
//     {.Type = UIGenericMenu::ButtonType::Primary, .Text = Strings::yes, .Callback = Quit},
//     UIGenericMenu::Button::Cancel()}});
class UIGenericMenu : public UIView {
  VIEW(UIGenericMenu)

 public:
  enum class ButtonType : int32_t {
    Custom, Primary, Primary25, Secondary, Secondary25, Destructive, PrimaryTextNoOutline, GrayTransparent, Live,
    TertiaryBanana, Live25,
  };
  enum class IconType : int32_t {
    None, Alert, Destructive, LiveBroadcast, RoomBoost, AccountBound, UserGrabClaim, Closet, OOTD, SuperBoost,
    EnergyRefill, Url, LoadingSpinner, Network, NetworkError, Checkmark, Gift, Lock, Hatch, Voice, Hourglass,
  };

  struct Button {
    ButtonType Type = ButtonType::Custom;
    std::string Text{};
    std::function<void()> Callback{};
    std::function<bool()> Condition{};  // says when the menu is built whether there is such a button
    std::string ClassName{};
    std::vector<CurrencyCost> Costs{};
    bool SkipDismissAnimation = false;
    bool RequiresTouchAndHold = false;
    std::function<bool()> Validate{};  // the press does nothing while it says no
    std::optional<Color> CustomTitleColor{}, CustomBackgroundColor{};

    static Button Cost(ButtonType type, std::string text, CurrencyCost cost, std::function<void()> callback);
    static Button Cancel();
  };

  struct Configuration {
    std::string Title{};
    std::string ClassName{};
    IconType Icon = IconType::None;
    std::string IconUrl{};           // for IconType::Url
    std::string Sign{};              // another picture on the icon's tile: "icon-leave"
    Ref<Vaziza::User> User{};        // shown instead of an icon
    Ref<const GameItem> Item{};      // the same
    Ref<Engine::VisualElement> Content{};
    std::optional<Color> CustomTintColor{};  // of the tile below the icon
    std::vector<Button> Buttons{};
  };
  struct OpenOptions {
    bool Sound = true;
    bool CloseOnBackgroundClick = true;
    Ref<const Vaziza::UI::WalletConfig> WalletConfig{};
    Ref<Engine::VisualElement> ParentView{};
    UIPopup::OnClosedDelegate OnClosed{};
    bool CanBeQueued = false;
  };

  // What holds the menu, or the menu itself if it waits for others; none while nothing can be opened.
  static Ref<UIView> Open(const Configuration& configuration, OpenOptions options);
  static Ref<UIView> Open(const Configuration& configuration) { return Open(configuration, OpenOptions()); }
  // Whether the user pressed the first button. Without any there are "Yes" and "Cancel".
  //
  //   if (!co_await UIGenericMenu::Confirm({.Title = Strings::are_you_sure})) co_return;
  static Task<bool> Confirm(Configuration question, OpenOptions options);
  static Task<bool> Confirm(Configuration question) { return Confirm(std::move(question), OpenOptions()); }
  static Ref<UIView> Error(std::string title, std::string className = {}, Ref<Engine::VisualElement> content = {},
                           bool sound = true);
  static Ref<UIView> SoftError(std::string title, const std::string& message, std::string okButtonText,
                               bool sound = true);

  void Initialize(const Configuration& configuration);
  int SortOrder() const override { return std::numeric_limits<int>::max() - 1; }  // over all other popups

  // The style classes; both throw for what is not among them.
  static std::string_view ButtonTypeToUss(ButtonType type);
  static std::string_view IconTypeToUss(IconType type);  // for other views with the same icons

 protected:
  void OnDispose() override;

 private:
  void ShowIcon(const Configuration& configuration);
  Ref<Engine::VisualElement> MakeButton(const Button& button);
  void CloseAfter(const Button& button);

  BIND(UIImage, _portrait);
  BIND(Engine::VisualElement, _buttons);
  BIND(UILabel, _title);
  BIND(UIScrollView, _content);
  BIND(Engine::VisualElement, _tile);
  BIND(UIImage, _icon);
};

ENUM_NAMES(UIGenericMenu::ButtonType, Custom, Primary, Primary25, Secondary, Secondary25, Destructive,
           PrimaryTextNoOutline, GrayTransparent, Live, TertiaryBanana, Live25)

// A button as world scripts describe it.
class UIGenericMenuButtonLua {
 public:
  UIGenericMenuButtonLua(std::string_view buttonType, std::string text, std::function<void()> callback,
                         std::string className, bool touchAndHold);
  UIGenericMenu::Button ToButton() const { return _button; }

 private:
  UIGenericMenu::Button _button;
};

}  // namespace Vaziza::UI
