/*
 * Searches GIFs page by page and lays the results out in two columns. Typing starts a debouncer
 * that leads to Search, which empties the columns and fetches from the start; scrolling to the end
 * fetches on from _nextPosition. Add puts each result into the shorter column, and
 * UpdateVisibleGifs tells the cells whether they are near enough to the visible part to hold an
 * image. A press takes the callback out, closes the picker and then reports the GIF.
 */
#include "screens/inbox/pickers/UIGifPicker.h"

#include "device/Screen.h"
#include "net/Envelope.h"
#include "screens/inbox/pickers/PickerSheet.h"
#include "social/inbox/GifManager.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/fields/KeyboardAtHand.h"
#include "ui/fields/UITextField.h"
#include "ui/images/UIImage.h"
#include "ui/lists/UILoadingCell.h"
#include "ui/lists/UIScrollView.h"
#include "ui/popups/UIBottomDrawerExtensions.h"

namespace Vaziza::UI {

VIEW_CLASS(UIGifPicker, UIView)
VIEW_CLASS(UIGifPickerCell, UIView)

static float AspectOf(const Inbox::Gif& gif) {  // of some nobody knows the size
  // 200 wide and 100 high gives 0.5. Without a size it is taken for a square, which also avoids a
  // division by zero.
  return gif.Size.x > 0 && gif.Size.y > 0 ? float(gif.Size.y) / float(gif.Size.x) : 1;
}

void UIGifPicker::Open(OnSelected onGifSelected) {
  OpenPickerSheet(Instantiate(std::move(onGifSelected)));
}

Ref<UIGifPicker> UIGifPicker::Instantiate(OnSelected onGifSelected) {
  auto picker = UIView::Instantiate<UIGifPicker>();
  picker->_onGifSelected = std::move(onGifSelected);
  return picker;
}

void UIGifPicker::Bind() {
  _search->BlurOnReturn();
  _search->ShowPlaceholderOnEmptyFocus = true;  // it has the keyboard from the start
  _search->RegisterCallback<Engine::StringChangeEvent>([this] { _searchDebouncer.Start(); }).Keep();
  _searchDebouncer.OnReady = [this] { Search(); };
  _scrollView->RegisterCallback<Engine::GeometryChangedEvent>([this](auto&) { UpdateSoon(); }).Keep();
  _scrollView->RegisterValueChangedCallback([this](auto&) {
    UpdateVisibleGifs();
    // Scrolling at the end brings many events, and without the check of _fetch each of them would
    // ask for the same page again.
    if (_scrollView->IsAtEnd() && !_nextPosition.empty() && !_fetch.IsRunning()) Fetch(_nextPosition);
  }).Keep();
}

void UIGifPicker::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  WhileDisplayed(UseDrawer(*this, {.ScrollView = _scrollView.Get()}));
  ListenWhileDisplayed<ServerMessage<fbs::networking::socket::notification::SpamDetectedEventV2>>(
      [this](auto&) { ClosePopupOrNavigateBack(*this); });
  // The first result goes to the left at equal heights, so an empty left column means that there
  // are no results at all.
  if (_leftColumn->ChildCount() == 0) Search();
  if (IsKeyboardAtHand()) _search->Focus();
}

void UIGifPicker::Search() {
  // The heights have to go back to zero together with the cells, or Add would balance against
  // cells that are gone. Clearing the position keeps a scroll event from continuing the former
  // search.
  _leftHeight = _rightHeight = 0;
  _nextPosition.clear();
  _nothing->SetDisplay(false);
  for (auto* column : {&_leftColumn, &_rightColumn}) ClearAndDisposeChildren(**column);
  _scrollView->ScrollToBeginning();
  Fetch("");
}

void UIGifPicker::Fetch(std::string position) {
  _fetch.Run([this, position = std::move(position), text = std::string(Trim(_search->Value()))](
                 Newest::Turn turn) -> Task<> {
    const Connection waiting = ShowLoadingSoon(*this);
    const auto page = co_await Module::Get<GifManager>().SearchAsync(text, position);
    // A newer fetch may have begun during the wait. Its results must not be mixed with these, so
    // an outdated page leaves before it touches the position or the columns.
    if (!turn.IsNewest()) co_return;
    _nextPosition = page.Next;
    for (auto& each : page.Results) Add(each);
    _nothing->SetDisplay(_leftColumn->ChildCount() == 0);
    UpdateSoon();
  });
}

void UIGifPicker::Add(const GifMedia& media) {
  // Equal heights go left. With aspects of 1.5, 0.5 and 0.8 the first goes left and the other two
  // go right, which leaves 1.5 against 1.3.
  const bool isLeft = _leftHeight <= _rightHeight;
  (isLeft ? _leftHeight : _rightHeight) += AspectOf(media.Tiny);
  auto& column = isLeft ? *_leftColumn : *_rightColumn;
  auto cell = UIView::Instantiate<UIGifPickerCell>();
  cell->BindGif(media.Tiny, [this, gif = GetPreferredGifSize(media)] {
    const auto onSelected = std::exchange(_onGifSelected, nullptr);
    if (!onSelected) return;  // the sheet is on its way out, and a second tap sends nothing
    Screen::Blur(this);
    ClosePopupOrNavigateBack(*this);
    onSelected(gif);
  });
  column.Add(std::move(cell));
}

const Inbox::Gif& UIGifPicker::GetPreferredGifSize(const GifMedia& media) {
  constexpr int largest = 600;  // both sides together
  const auto& medium = media.Medium;
  // A medium one of 400 by 200 just passes with 600, while 400 by 201 falls back to the tiny one,
  // as does a medium one without an address.
  return !medium.Url.empty() && medium.Size.x + medium.Size.y <= largest ? medium : media.Tiny;
}

void UIGifPicker::UpdateSoon() {
  Schedule([this] { UpdateVisibleGifs(); }, {.delay = 0.05}).Keep();  // they have no place yet
}

void UIGifPicker::UpdateVisibleGifs() {
  const auto view = _scrollView->WorldBound();
  // A view 800 high gives a margin of 200, so a cell is loaded while it reaches into the range
  // from 200 above the view to 200 below it.
  const float margin = view.height / 4;
  for (auto* column : {&_leftColumn, &_rightColumn}) {
    for (auto& child : (*column)->Children()) {
      const auto place = child->WorldBound();
      static_cast<UIGifPickerCell&>(*child).SetLoaded(place.y < view.y + view.height + margin &&
                                                      place.y + place.height > view.y - margin);
    }
  }
}

void UIGifPicker::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  _searchDebouncer.Stop();
  _onGifSelected = nullptr;
}

void UIGifPickerCell::BindGif(const Inbox::Gif& gif, std::function<void()> onPress) {
  _url = gif.Url;
  _aspect = AspectOf(gif);
  BindPress(*this, std::move(onPress));
}

void UIGifPickerCell::OnGeometryChanged(Engine::GeometryChangedEvent& event) {
  UIView::OnGeometryChanged(event);
  // The height depends on the width alone, so the geometry event that the new height causes sets
  // the same value again and things settle. A width of 0 would flatten the cell.
  if (Layout().width > 0) Style().SetHeight(Layout().width * _aspect);
}

void UIGifPickerCell::SetLoaded(bool isLoaded) {
  // This is called for each cell on every scroll event, so only a change of state may load or
  // unload. BindGif has to come first, because the address is read here.
  if (std::exchange(_isLoaded, isLoaded) == isLoaded) return;
  if (isLoaded) _image->Load(_url, {.resizeMode = ImageResizeMode::ScaleToFit});
  else _image->Unload();
}

}  // namespace Vaziza::UI
