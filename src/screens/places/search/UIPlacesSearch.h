/*
 * Declares a view that searches places, with two concrete kinds that choose the provider and leave
 * the rest to the base; the query comes in through UpdateQuery and a tapped tag goes out through
 * OnTagSelected.
 */
#pragma once
#include "screens/places/search/ISearchPage.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class PlacesSearchProvider;
class UICollection;
class UICollectionCells;

// Places by their names; without a name those where the user was last, and words to search for.
class PlacesSearch : public UIView, public ISearchPage {
 public:
  void UpdateQuery(const std::string& query) override;
  // May stay unset, as in UIRoomSearch; a tap on a tag then does nothing.
  std::function<void(const std::string& tag)> OnTagSelected;
  void ForgetCallbacks() override;

 protected:
  void Bind() override;
  // Called by Bind, which uses the result at once, so it must not be null.
  virtual Ref<PlacesSearchProvider> MakeProvider() = 0;
  void ShowSuggestions(const std::vector<std::string>& tags);

 private:
  BIND(UICollection, _collection);
  BIND(Engine::VisualElement, _suggestedTags);
  BIND(Engine::VisualElement, _tagsContainer);
  BIND(Engine::VisualElement, _recentLabel);
  BIND(UICollectionCells, _cells);
  Ref<PlacesSearchProvider> _provider;
};

class UIRoomsSearch : public PlacesSearch {
  VIEW(UIRoomsSearch)

 protected:
  Ref<PlacesSearchProvider> MakeProvider() override;
};

class UIWorldsSearch : public PlacesSearch {
  VIEW(UIWorldsSearch)

 protected:
  Ref<PlacesSearchProvider> MakeProvider() override;
};

}  // namespace Vaziza::UI
