#include "screens/settings/UISettingsView.h"
#include "ui/TouchTest.h"
#include "ui/fields/UITextField.h"

namespace Vaziza::UI {

TEST_F(TouchTest, ASettingTakesTheNumberThatIsTyped) {
  const auto row = Engine::Make<UISettingQuantity>();
  row->SetMaxValue(5);
  UIView::BindHierarchy(row.get());
  root.Add(row);
  std::string told;
  row->RegisterCallback<Engine::IntChangeEvent>([&](auto& change) { told += fmt::to_string(change.newValue); }).Keep();
  auto& field = *row->Q<UITextField>();
  struct {
    const char *typed, *shown;
    int value;
  } cases[] = {{"3", "3", 3}, {"007", "5", 5}, {"0", "", 5}, {"six", "", 5}, {"99999999999", "", 5}, {"1", "1", 1}};
  for (auto& [typed, shown, value] : cases) {
    SCOPED_TRACE(typed);
    field.SetValue(typed);
    EXPECT_EQ(field.Value(), shown);
    EXPECT_EQ(row->Value(), value);
  }
  row->SetValueWithoutNotify(4);
  EXPECT_EQ(field.Value(), "4");
  EXPECT_EQ(told, "351");
}

}  // namespace Vaziza::UI
