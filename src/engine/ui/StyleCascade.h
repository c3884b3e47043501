#pragma once
#include "engine/ui/StyleSheet.h"

namespace Vaziza::Engine {

// What sheets make of an element: its values without inline ones. Elements that are alike share it.
struct SheetStyle {
  StyleGroups groups;
  std::vector<TransitionRule> transitions;
  Ref<const CustomProperties> customs;  // none if there are none
};

// The default values of all groups.
const StyleGroups& DefaultStyles();

// The rules that match, the strongest last: by specificity, then by the nearer sheet, then by the later one.
Ref<const SheetStyle> FindSheetStyle(const StyleSubject& subject, const Ref<const TextStyle>& inherited,
                                     const Ref<const CustomProperties>& inheritedCustoms);

// A percentage is that of the parent's, a keyword keeps it.
void ResolveFontSize(Length& size, const TextStyle& inherited);

}  // namespace Vaziza::Engine
