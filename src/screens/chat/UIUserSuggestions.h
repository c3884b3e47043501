#pragma once
#include "core/Newest.h"
#include "core/Timers.h"
#include "ui/UIView.h"

namespace Vaziza {
class User;
}

namespace Vaziza::UI {

class UIScrollView;
class UITextField;

std::string_view LastWord(std::string_view text);  // the one that is being written

// Offers people beside a text field while a name is written at the end of its text: "hello @al". Whoever has the field
// makes it, and disposes it.
//
//   _suggestions = Instantiate<UIUserSuggestions>();
//   _suggestions->Attach(*_textField);
class UIUserSuggestions : public UIView {
  VIEW(UIUserSuggestions)

 public:
  struct Options {
    std::function<void(const Ref<User>&)> OnPick{};
    std::function<std::vector<std::string>()> AmongUserIds{};  // asked for each search; none: everybody
    bool AppliesSuggestion = true;                               // writes the name that was picked
  };
  void Attach(UITextField& field, Options options);
  void Attach(UITextField& field) { Attach(field, {}); }
  void Detach();
  void HideUserSuggestions();
  int SortOrder() const override { return 1; }

 protected:
  void Bind() override;
  void OnDispose() override { Detach(); }

 private:
  void OnTyped();
  void Update(std::string_view text);
  void Search(std::string name);
  void Show(const std::string& name, const std::vector<Ref<User>>& users);
  void Place(const std::string& name);
  void Pick(const Ref<User>& user);

  BIND(UIScrollView, _scrollView);
  Ref<UITextField> _field;
  Ref<User> _first;  // of those who are offered: Tab picks them
  Options _options;
  std::vector<Connection> _listening;  // to the field
  std::string _before;                  // its text before the last change
  Connection _following;                // of where the field is
  CallsDebouncer _soon{0.3f};
  Newest _search;
};

}  // namespace Vaziza::UI
