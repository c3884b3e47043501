/*
 * Fetches pages of users, from the search that the rules name or from the one among all users, and
 * shows them as cells that can be picked. The picks live in _picked, apart from the results, and a
 * cell's mark is worked out from them whenever it is bound. So a tap changes _picked, tells the
 * owner and then binds the cells again.
 */
#include "screens/people/PeoplePicker.h"

#include "l10n/strings/screens/people.h"
#include "screens/inbox/UIPickUserCell.h"
#include "social/User.h"
#include "social/UserLists.h"
#include "ui/lists/UIEmptyState.h"

namespace Vaziza::UI {

static Task<PeoplePicker::Found> FindAmongAll(std::string text, int page) {
  const auto found = co_await SearchUsersAsync(std::move(text), page);
  PeoplePicker::Found people{.HasMore = found.HasMore};
  for (auto& status : found.SearchResult) {
    // A status may come without a user; the cells and ids below read the user unchecked, so such a
    // status is dropped.
    if (status.User) people.People.push_back(status.User);
  }
  co_return people;
}

std::vector<std::string> PeoplePicker::PickedIds() const {
  std::vector<std::string> ids;
  for (auto& user : _picked) ids.push_back(user->Id);
  return ids;
}

void PeoplePicker::Toggle(const Ref<User>& user) {
  // Compares ids, not references, as another search may bring the same user as another object. If
  // nothing was erased, the user was not picked and is added at the end.
  if (!std::erase_if(_picked, [&](auto& picked) { return picked->Id == user->Id; })) _picked.push_back(user);
  if (_rules.OnPick) _rules.OnPick();
  RebindCells();
}

Task<PeoplePicker::Result> PeoplePicker::SearchPageAsync(std::string text, PageRequest page) {
  auto found = co_await (_rules.Find ? _rules.Find(std::move(text), page.Index) : FindAmongAll(std::move(text), page.Index));
  co_return PrefetchResult(std::move(found.People), found.HasMore);
}

bool PeoplePicker::CanSearch(const std::string& text) const {
  return _rules.FindsWithoutText || UICollectionSearchProvider::CanSearch(text);
}

std::string PeoplePicker::IdOf(const Ref<User>& user) const { return user->Id; }
Ref<UIView> PeoplePicker::AsyncCellForIndex(int) { return UIView::Instantiate<UIPickUserCell>(); }

void PeoplePicker::BindCell(UIView& cell, int index) {
  UICollectionSearchProvider::BindCell(cell, index);
  const auto user = Items()[index];
  const bool isIn = _rules.IsIn && _rules.IsIn(*user);
  const bool isPicked = std::ranges::any_of(_picked, [&](auto& picked) { return picked->Id == user->Id; });
  std::function<void()> toggle;
  // An empty toggle marks a cell that cannot be changed: the user is in already, or CanPick
  // refuses.
  if (!isIn && (!_rules.CanPick || _rules.CanPick(*user))) toggle = [this, user] { Toggle(user); };
  static_cast<UIPickUserCell&>(cell).Show(user, isIn || isPicked, std::move(toggle));
}

Ref<UIView> PeoplePicker::EmptyCell() {
  // Before anything is typed an empty list is no failed search, so it gets no message.
  return Text().empty() ? nullptr : UIEmptyState::Instantiate(Strings::no_matching_results);
}

}  // namespace Vaziza::UI
