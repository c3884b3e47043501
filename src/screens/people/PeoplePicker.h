#pragma once
#include "ui/lists/UICollectionSearchProvider.h"

namespace Vaziza {
class User;
}

namespace Vaziza::UI {

// The people that a search finds, any number of whom can be picked. Who is picked stays so, whatever is searched for
// next:
//
//   _people = std::make_shared<PeoplePicker>(PeoplePicker::Rules{.OnPick = [this] { ShowButton(); }});
//   _cells->SetProvider(_people);
//   _people->Search(text);            // at each change of the field
//   Invite(_people->PickedIds());
class PeoplePicker final : public UICollectionSearchProvider<Ref<User>> {
 public:
  struct Found {
    std::vector<Ref<User>> People{};
    bool HasMore = false;
  };
  struct Rules {
    std::function<Task<Found>(std::string text, int page)> Find{};  // none: among all users
    bool FindsWithoutText = false;
    std::function<bool(const User&)> IsListed{}, CanPick{};         // none: all are, and all can be
    std::function<bool(const User&)> IsIn{};                        // already: shown as picked, and stays so
    std::function<void()> OnPick{};
  };
  explicit PeoplePicker(Rules rules) : _rules(std::move(rules)) {}

  const std::vector<Ref<User>>& Picked() const { return _picked; }  // in the order in which they were
  std::vector<std::string> PickedIds() const;
  void Toggle(const Ref<User>& user);

 private:
  Task<Result> SearchPageAsync(std::string text, PageRequest page) override;
  bool CanSearch(const std::string& text) const override;
  bool IsListed(const Ref<User>& user) const override { return !_rules.IsListed || _rules.IsListed(*user); }
  std::string IdOf(const Ref<User>& user) const override;
  Ref<UIView> AsyncCellForIndex(int index) override;
  void BindCell(UIView& cell, int index) override;
  Ref<UIView> EmptyCell() override;

  Rules _rules;
  std::vector<Ref<User>> _picked;
};

}  // namespace Vaziza::UI
