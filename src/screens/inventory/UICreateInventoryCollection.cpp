/*
 * One sheet both creates and edits a collection of items, with a name and an icon. Create and Edit
 * fill in the fields first and then call Open, which chooses the texts by them. A set _collection
 * makes Save update instead of create. Icons are loaded on display, and each change of the name or
 * the icon runs Validate, which enables the button only when both are there.
 */
#include "screens/inventory/UICreateInventoryCollection.h"

#include "base/Text.h"
#include "commands/PopupCommands.h"
#include "commands/Toasts.h"
#include "engine/Random.h"
#include "items/InventoryCollectionsManager.h"
#include "l10n/strings/screens/inventory.h"
#include "ui/LoadWhileThere.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/UITextField.h"
#include "ui/images/UIImage.h"
#include "ui/lists/UIScrollView.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UICreateInventoryCollection, UIView)

void UICreateInventoryCollection::Create(Items items, std::function<void(const Collection&)> onCreated) {
  auto sheet = UIView::Instantiate<UICreateInventoryCollection>();
  sheet->_items = std::move(items);
  sheet->_onCreated = std::move(onCreated);
  sheet->Open(sheet);
}

void UICreateInventoryCollection::Edit(Collection collection) {
  auto sheet = UIView::Instantiate<UICreateInventoryCollection>();
  // No change event is needed, since SetIconUrl and Open both validate once the rest is filled in.
  sheet->_nameInput->SetValueWithoutNotify(collection->Name);
  sheet->_collection = std::move(collection);
  // The parameter has been moved from by now, so the address is read from the member.
  sheet->SetIconUrl(sheet->_collection->IconUrl);
  sheet->Open(sheet);
}

// Takes a reference to this same sheet, which is handed on to the popup. The fields have to be
// filled in before, because the texts are chosen only here.
void UICreateInventoryCollection::Open(Ref<UIView> self) {
  _titleLabel->SetText(_collection ? Strings::edit_collection : Strings::new_collection);
  _buttonLabel->SetText(!_items.empty() ? Strings::add_to_collection : _collection ? Strings::save_changes : Strings::next);
  Validate();
  ScheduleCommand(OpenAlert{.View = std::move(self), .Config = PopupConfig::ExpandedBottomSheet()});
}

void UICreateInventoryCollection::Bind() {
  _icons->SetDisplay(false);
  // Stays disabled until LoadIcons has something to choose from.
  _editIconLabel->SetEnabled(false);
  BindPress(*_editIconLabel, [this] { _icons->SetDisplay(!_icons->IsDisplayed()); });
  BindPress(*_cancelButton, [this] { ClosePopupOrNavigateBack(*this); });
  BindPress(*_button, [this] { Save(); });
  _nameInput->ShowPlaceholderOnEmptyFocus = true;  // nothing else says what the field is for
  _nameInput->RegisterCallback<Engine::StringChangeEvent>([this] { Validate(); }).Keep();
}

void UICreateInventoryCollection::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  // Icons that are there already are not loaded again, but an earlier attempt that brought none is
  // repeated.
  if (_iconsContainer->ChildCount() == 0) LoadIcons();
  WhileDisplayed(Schedule([this] { _nameInput->Focus(); }, {.delay = 0.3}));
}

void UICreateInventoryCollection::LoadIcons() {
  LoadWhileThere(*this, "UICreateInventoryCollection.LoadIcons", [this]() -> Task<> {
    const auto urls = co_await Module::Get<InventoryCollectionsManager>().GetAvailableCollectionIconsAsync();
    // The sheet may have been closed during the wait. If no icons came, a new collection keeps an
    // empty address and its button stays disabled.
    if (IsDisposed() || urls.empty()) co_return;
    _editIconLabel->SetEnabled(true);
    for (auto& url : urls) {
      auto icon = Engine::Make<UIImage>();
      icon->AddToClassList("create-collection__choice");
      icon->Load(url, {.resizeMode = ImageResizeMode::ScaleToFill});
      BindPress(*icon, [this, url] { SetIconUrl(url); });
      _iconsContainer->Add(std::move(icon));
    }
    // Only a new collection gets a random icon; Edit has set one before, and so may a press. The
    // list is not empty at this point, so there is an index to draw.
    if (_iconUrl.empty()) SetIconUrl(urls[size_t(Engine::RandomIndex(urls.size()))]);
  });
}

void UICreateInventoryCollection::SetIconUrl(const std::string& url) {
  _iconUrl = url;
  _icon->Load(url, {.resizeMode = ImageResizeMode::ScaleToFill});
  Validate();
}

bool UICreateInventoryCollection::IsValidName(std::string_view name) {
  // Counted in UTF-16 units, where many emojis take two: two of those make 4 and pass, while "ab"
  // makes 2 and does not.
  const auto length = Utf16Length(name);
  return length >= 3 && length <= 30;
}

void UICreateInventoryCollection::Validate() { _button->SetEnabled(IsValidName(_nameInput->Value()) && !_iconUrl.empty()); }

void UICreateInventoryCollection::Save() {
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    auto* collections = InventoryCollectionsManager::Instance();
    const auto name = _nameInput->Value();
    if (_collection) {
      co_await collections->UpdateInventoryCollectionAsync(_collection->Id, name, _iconUrl, {}, {});
      ScheduleCommand(ShowConfirmationToast{.Message = Strings::collection_updated});
    } else {
      // Without items the argument is nullopt rather than an empty list.
      const auto created = co_await collections->CreateInventoryCollectionAsync(
          name, _iconUrl, _items.empty() ? std::nullopt : std::optional(_items));
      ScheduleCommand(ShowConfirmationToast{.Message = Strings::collection_created});
      if (!_items.empty()) {
        const auto count = Strings::num_items.FormatPlural(double(_items.size()));
        ScheduleCommand(ShowConfirmationToast{.Message = Strings::added_x_items_to_collection.Format(count)});
      }
      // The callback runs before the sheet closes, and only if the sheet still exists and the
      // answer holds a collection. The toasts appear either way.
      if (!IsDisposed() && _onCreated && created.Collection) _onCreated(created.Collection);
    }
    if (!IsDisposed()) ClosePopupOrNavigateBack(*this);
  });
}

}  // namespace Vaziza::UI
