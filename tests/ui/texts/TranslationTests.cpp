/*
 * Tests labels that offer a translation, put affixes around their text, or fold long texts. The
 * translator used here only notes what it was asked and leaves each answer open, so a test decides
 * when it arrives, whether it fails, and what happens to the label before that. The fixture loads
 * this translator as a module and unloads it at the end.
 */
#include "device/AppearanceManager.h"
#include "device/Palettes.h"
#include "l10n/ITranslationManager.h"
#include "ui/TouchTest.h"
#include "ui/texts/UIExpandableText.h"

namespace Vaziza::UI {

namespace {

struct Translator final : ModuleOf<Translator, ITranslationManager> {
  Task<std::string> Translate(std::string text, std::string language) override {
    requests.push_back(text + "/" + language);
    // Every request gets a new source, so a test must ask first and finish the answer afterwards;
    // what it finishes is the latest request.
    answer = TaskSource<std::string>();
    return answer.GetTask();
  }
  std::vector<std::string> requests;
  TaskSource<std::string> answer;
};

class Translations : public TouchTest {
 protected:
  Translations() {
    std::vector<std::unique_ptr<Module>> all;
    all.push_back(std::make_unique<Translator>());
    translators = std::make_unique<ModuleLoader>(std::vector<std::unique_ptr<ModuleLoader>>(), std::move(all));
    Finish(Async::Run([this](Ref<AsyncContext> context) { return translators->LoadModulesAsync(context); }));
  }
  ~Translations() override {
    Finish(Async::Run([this] { return translators->UnloadModulesAsync(); }));
  }
  Translator& translator() { return *Translator::Instance(); }

  std::unique_ptr<ModuleLoader> translators;
};

}  // namespace

TEST_F(Translations, AreOfferedLegiblyOnDarkGroundsInTheLightLook) {
  auto label = Add<UITranslatableLabel>();
  label->SetSuffixColorScheme(UITranslatableLabel::ColorScheme::Whitefish);
  label->SetPrelocalizedText("hallo");
  label->EnableTranslation("de");
  // Makes sure that the light look is on, since the colour of the dark palette would prove nothing
  // otherwise.
  EXPECT_TRUE(LightMode::IsEnabled());
  EXPECT_TRUE(label->Text().contains(ToHex(ToColor32(DarkGranite::Whitefish)))) << label->Text();
}

TEST_F(Translations, AreAskedForOnceAndStayWithTheirText) {
  auto label = Add<UITranslatableLabel>();
  label->SetPrelocalizedText("hallo");
  label->EnableTranslation("en");
  // A text in "en" has nothing to translate here, while one in "de" gets the link behind it.
  EXPECT_FALSE(label->CanTranslate());
  label->EnableTranslation("de");
  EXPECT_TRUE(label->Text().contains("<link=toggle-translation>"));
  auto toggle = [&] {
    // Goes the way a tapped link goes; the frames let the request start or the text change.
    label->HandleLinkClick("toggle-translation");
    frames.Run(2);
  };
  toggle();
  EXPECT_EQ(label->GetTranslationState(), TranslationState::Translating);
  translator().answer.Finish("hello");
  frames.Run(3);
  EXPECT_EQ(label->PrelocalizedText(), "hello");
  EXPECT_EQ(label->TextToCopy(), "hello");
  toggle();
  EXPECT_EQ(label->PrelocalizedText(), "hallo");
  toggle();
  EXPECT_EQ(label->PrelocalizedText(), "hello");
  // Going back and forth used the answer that was already there: three toggles, one request.
  EXPECT_EQ(translator().requests, std::vector<std::string>{"hallo/de"});

  label->SetPrelocalizedText("welt");
  label->EnableTranslation("de");
  toggle();
  // A new text ends the translation of the old one, so its state is back at Disabled, and "world"
  // must not replace it when it arrives.
  label->SetPrelocalizedText("mond");  // the answer comes too late
  translator().answer.Finish("world");
  frames.Run(3);
  EXPECT_EQ(label->PrelocalizedText(), "mond");
  EXPECT_EQ(label->GetTranslationState(), TranslationState::Disabled);

  label->EnableTranslation("de");
  toggle();
  translator().answer.Fail(std::make_exception_ptr(Error("no connection")));
  frames.Run(3);
  // After a failure the offer stands again, so that the reader can retry, and the error is
  // reported once.
  EXPECT_EQ(label->GetTranslationState(), TranslationState::Enabled);
  EXPECT_EQ(frames.TakeErrors().size(), 1u);
}

TEST_F(Translations, AffixesStandAroundTheText) {
  auto label = Add<UITranslatableLabel>();
  label->SetPrelocalizedText("text");
  label->SetPrefix("prefix");
  label->SetSuffix("suffix");
  EXPECT_EQ(label->Text(), "prefix text suffix");
  strings->Load("ar");
  label->SetSeparator("-");
  // The order follows the direction of the text itself, not the language that is loaded.
  EXPECT_EQ(label->Text(), "prefix-text-suffix");  // an English text stays one
  label->SetPrelocalizedText("نص\nنص");
  label->SetSuffix("suffix");  // which went with the text before
  // The string is in display order, and Arabic lines begin at the right. So the prefix ends up at
  // the end of the first line and the suffix at the start of the last.
  EXPECT_TRUE(label->Text().contains("-prefix\nsuffix-"));  // where the first line begins, and the last one ends
  label->SetSeparator("\n");
  EXPECT_TRUE(label->Text().ends_with("\nsuffix"));
}

TEST_F(Translations, LongTextsUnfold) {
  auto text = Engine::Make<UIExpandableText>();
  std::string log;
  // Writes each height as a word: a length is "cut", Auto is "auto", and any other keyword is
  // "natural".
  auto heights = text->OnLabelHeightChanged.Add([&](const Engine::StyleLength& height) {
    log += height.Keyword() == Engine::StyleKeyword::Undefined ? "cut "
           : height.Keyword() == Engine::StyleKeyword::Auto    ? "auto "
                                                               : "natural ";
  });
  auto expanded = text->OnExpanded.Add([&] { log += "expanded "; });
  text->SetMaxLines(2);
  root.Add(text);
  frames.Run(3);
  // Drops what the first layout reported, so that the log begins with the texts below.
  log.clear();
  auto more = text->Q({}, "expandable-text__see-more");
  text->SetText("one\ntwo");
  // Two lines are allowed, so a text of two is known to fit without a frame being run.
  EXPECT_EQ(std::exchange(log, ""), "natural ");
  EXPECT_FALSE(more->IsDisplayed());
  text->SetText("one\ntwo\nthree");
  frames.Run(2);
  EXPECT_TRUE(log.starts_with("cut "));
  // The folded height, to be met again after unfolding and folding.
  const float height = text->Layout().height;
  log.clear();
  Tap(*more);
  // The height is released before listeners hear of the unfolding.
  EXPECT_EQ(std::exchange(log, ""), "auto expanded ");
  EXPECT_FALSE(more->IsDisplayed());
  text->ToggleExpanded();
  frames.Run(2);
  EXPECT_FLOAT_EQ(text->Layout().height, height);
  text->SetMaxLines(1);
  text->SetText("one");
  EXPECT_FALSE(more->IsDisplayed());
  // There is no suffix, so this separator must not count as a second line, which would be one more
  // than allowed.
  text->SetSeparator("\n");  // only what stands behind the text begins a line
  text->SetText("two");
  EXPECT_FALSE(more->IsDisplayed());
}

}  // namespace Vaziza::UI
