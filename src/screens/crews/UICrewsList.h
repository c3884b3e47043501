/*
 * Declares the page that lists crews through a search provider of its own and leads on to founding
 * one.
 */
#pragma once
#include "ui/pages/UINavigationView.h"

namespace Vaziza::UI {

class CrewsProvider;
class UICollectionCells;
class UICurrency;
class UITextField;

// Where one finds a crew, or founds one.
class UICrewsList : public UINavigationView {
  VIEW(UICrewsList)

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDispose() override;

 private:
  BIND(UITextField, _searchInput);
  BIND(VisualElement, _createButton);
  BIND(UICurrency, _price);
  BIND(UICollectionCells, _cells);
  // Null until the page is first displayed.
  Ref<CrewsProvider> _provider;
  Connection _listening;
};

}  // namespace Vaziza::UI
