#pragma once

namespace Vaziza {

// What one record says about a popup, as another one: the fields that both have.
//
//   OpenDialog(PopupAs<OpenPopup>(alert));
template <class To, class From>
To PopupAs(const From& from) {
  To to{};
#define TAKE(Field)                                                  \
  if constexpr (requires { to.Field = from.Field; }) to.Field = from.Field
  TAKE(View);
  TAKE(ParentView);
  TAKE(CloseOnBackgroundClick);
  TAKE(ShouldClose);
  TAKE(OnClosed);
  TAKE(DimBackground);
  TAKE(HideBackground);
  TAKE(PreventContainerHiding);
  TAKE(WalletConfig);
  TAKE(Animation);
  TAKE(NavControllerStyle);
  TAKE(Config);
  TAKE(CommonNavigation);
#undef TAKE
  return to;
}

}  // namespace Vaziza
