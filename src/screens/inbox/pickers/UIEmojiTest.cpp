#include "l10n/EmojiTable.h"
#include "ui/UIView.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

// Every emoji that there is, to look them over: preview UIEmojiTest
class UIEmojiTest : public UIView {
  VIEW(UIEmojiTest)

 protected:
  void Bind() override {
    std::string all;
    for (auto& emoji : Localization::EmojiTable::AllEmojis()) all += fmt::format("<sprite name=\"{}\">", emoji.Unified);
    _label->SetPrelocalizedText(std::move(all), true);
  }

 private:
  BIND(UILabel, _label);
};
VIEW_CLASS(UIEmojiTest, UIView)

}  // namespace Vaziza::UI
