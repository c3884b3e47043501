/*
 * Passes the text of a search field on to an embedded search for rooms, beginning with an empty
 * query.
 */
#include "screens/places/search/UIRoomSearch.h"

#include "l10n/strings/screens/places/search.h"
#include "screens/places/search/UIPlacesSearch.h"

namespace Vaziza::UI {

VIEW_CLASS(UIRoomSearch, UINavigationView)

void UIRoomSearch::OnCreated() {
  UINavigationView::OnCreated();
  NavigationItem().SetTitle(Strings::search);
}

void UIRoomSearch::Bind() {
  _search->BlurOnReturn();
  _search->RegisterCallback<Engine::StringChangeEvent>([this] { _rooms->UpdateQuery(_search->Value()); }).Keep();
  _rooms->UpdateQuery("");  // those where the user was last
}

void UIRoomSearch::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  // At every display, unlike UIUniversalSearch, which does so the first time alone.
  _search->Focus();
}

}  // namespace Vaziza::UI
