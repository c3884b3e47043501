#pragma once
#include "commands/Shop.h"
#include "items/CurrencyCost.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIButton;
class UICurrency;
class UIImage;
class UILabel;
class UISlider;
class UITextField;
class UIUserThumbnail;

constexpr int ExpensiveTip = 5000;  // gold; from here on it looks like it

// How much somebody gets, and what one writes with it. One sees what they get: the pile grows with the slider.
class UITipSelection : public UIView {
  VIEW(UITipSelection)

 public:
  using Options = std::vector<Ref<const GameItem>>;
  static Ref<UITipSelection> Instantiate(Options options, const RouteToTipSelection& command);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  const GameItem* Selected() const;  // none: there are no options
  void SetUpTipOptions();
  void PresentMessage();
  void EditMessage();
  void SendTip();
  Task<> SendAsync(Ref<const GameItem> option);

  BIND(UIUserThumbnail, _userThumbnail);
  BIND(UILabel, _usernameLabel);
  BIND(UILabel, _tipLabel);
  BIND(UILabel, _ownedLabel);
  BIND(UIImage, _itemImage);
  BIND(UISlider, _tipSlider);
  BIND(UIButton, _sendButton);
  BIND(UIButton, _cancelButton);
  BIND(VisualElement, _messageContainer);
  BIND(UILabel, _messageLabel);
  BIND(UICurrency, _tipCost);
  BIND(UILabel, _sendAMessageHint);
  Options _options;
  Ref<TipJar> _tipJar;  // none: a user gets it
  Ref<User> _receiver;
  RouteToTipSelection::OnTipSentDelegate _onTipSent;
  TipSelectionMode _mode{};
  std::string _message;
  const Ref<std::string> _draft = std::make_shared<std::string>();  // of it, in its editor, saved or not
  bool _isMessagingEnabled = true, _isSending = false;
};

// What one writes with a tip, in one line. Whoever leaves without saving finds it in the draft.
class UITipMessage : public UIView {
  VIEW(UITipMessage)

 public:
  static Ref<UITipMessage> Instantiate(TipSelectionMode mode, std::string message, Ref<std::string> draft,
                                       std::function<void(const std::string&)> onSaved);
  void ForgetCallbacks() override;

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void OnMessageChanged();

  BIND(UILabel, _hint);
  BIND(UITextField, _textField);
  BIND(UIButton, _saveButton);
  BIND(UIButton, _cancelButton);
  std::string _originalMessage;
  Ref<std::string> _draft = std::make_shared<std::string>();
  std::function<void(const std::string&)> _onSaved;
};

}  // namespace Vaziza::UI
