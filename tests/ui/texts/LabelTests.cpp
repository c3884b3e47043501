/*
 * Checks what labels make of the texts they are given: which tags survive, how links, emojis and
 * times are written, how names that arrive later are put in, and how the font shrinks to the room
 * there is. Most tests set a text on the fixture's one label, run a few frames so that styles,
 * layout and waiting tasks settle, and read the result back. Tests that register link decorators
 * remove them again at their end, because the registration is not tied to the label.
 */
#include "commands/CommandModules.h"
#include "engine/ui/PanelTooltip.h"
#include "engine/ui/StyleSheet.h"
#include "l10n/EmojiUtils.h"
#include "l10n/strings/ui/texts.h"
#include "social/SocialParser.h"
#include "ui/TouchTest.h"
#include "ui/VisualElementExtensions.h"
#include "ui/lists/UIScrollView.h"
#include "ui/texts/UILabel.h"
#include "ui/texts/UrlDecorator.h"

namespace Vaziza::UI {

namespace {

class Labels : public TouchTest {
 protected:
  Ref<UILabel> label = Add<UILabel>();
};

// Links to names, which come when the test wants.
struct LateNames : UrlUnitDecorator {
  explicit LateNames(TaskSource<std::string> name) : name(std::move(name)) {}
  // Takes every link, shows the link itself at first and offers the name as a task. The source is
  // copied into the decorator and again into the lambda, so the test's own copy can finish the
  // task only because copies share one state.
  std::optional<UrlDecorationResult> TryDecorate(const std::string& url, const AppCommand&,
                                                 const UrlDecorationConfiguration&) override {
    return UrlDecorationResult{url, [name = name]() mutable { return name.GetTask(); }, true};
  }
  TaskSource<std::string> name;
};

}  // namespace

TEST_F(Labels, TextsOfPeopleAreTappableAndHarmless) {
  const struct {
    std::string_view written, shown;
  } cases[] = {
      {"Hello", "Hello"},
      {"", ""},
      {"so #sunny", "so <color=#9374FD><link=#sunny>#sunny</link></color>"},
      {"@ann.b hi", "<color=#9374FD><link=@ann.b>@ann.b</link></color> hi"},
      {"<size=400>big</size> <b>bold</b>", "big <b>bold</b>"},
      {"<link=http://evil.example>here</link>", "here"},
      {"<t:99999999999999999999>", "<t:99999999999999999999>"},  // no clock can show it
  };
  for (auto& [written, shown] : cases) {
    label->SetSocialText(std::string(written));
    EXPECT_EQ(label->Text(), shown);
    // A handler must be there exactly when the shown text holds a link, also after an earlier case
    // had set one on the same label.
    EXPECT_EQ(bool(label->OnLinkPress()), shown.contains("link=")) << written;
  }
  // Here a sprite tag in the text is kept, and the thumb with its skin tone becomes one sprite,
  // named by both code points joined with a dash.
  label->SetSocialEmojiText("<sprite=\"Any\" name=\"x\">\U0001F44D\U0001F3FD");
  EXPECT_EQ(label->Text(), "<sprite=\"Any\" name=\"x\"><sprite name=\"1F44D-1F3FD\">");
}

TEST_F(Labels, CaseChangesWordsAndNoTags) {
  label->SetUppercase(true);
  // The lower-case hex digits show whether the inside of a tag was left alone.
  label->SetPrelocalizedText("one <color=#aabbcc>two</color>");
  EXPECT_EQ(label->Text(), "ONE <color=#aabbcc>TWO</color>");
  label->SetUppercase(false);
  label->SetTitlecase(true);
  // Only first letters are raised; "NASA" must not turn into "Nasa".
  label->SetPrelocalizedText("the NASA way");
  EXPECT_EQ(label->Text(), "The NASA Way");
}

TEST_F(Labels, MarkupNamesTextsByTheirKeys) {
  label->SetKey("settings");
  EXPECT_EQ(label->Text(), Strings::settings.Format());
  // An unknown key leaves the text that was there before.
  label->SetKey("there is no such key");
  EXPECT_EQ(label->Text(), Strings::settings.Format());
}

TEST_F(Labels, BigEmojisAreForAFewOfThemAlone) {
  label->SetBigEmojis(true);
  auto isBig = [&](std::string text) {
    label->SetSocialEmojiText(std::move(text));
    return label->ClassListContains(UILabel::UssBigEmojis);
  };
  std::string emojis;
  // 22 is the highest count that is still shown big: one more emoji, or a single letter beside
  // them, takes the class away. The spaces between them do not count.
  for (int i = 0; i < 22; ++i) emojis += "\U0001F600 ";
  EXPECT_TRUE(isBig(emojis));
  EXPECT_FALSE(isBig(emojis + "\U0001F600"));
  EXPECT_FALSE(isBig("\U0001F600 x"));
  label->SetBigEmojis(false);
  EXPECT_FALSE(isBig("\U0001F600"));
}

TEST_F(Labels, LinksArePressedShortlyAndNotWhileTheListScrolls) {
  std::string pressed;
  auto list = Add<UIScrollView>();
  list->Style().SetHeight(100);
  list->Add(label);
  label->SetSocialText("#abcdefgh");
  label->SetOnLinkPress([&](auto& link) { pressed += link; });
  BindPress(*list, [&] { pressed += "around"; });
  // Twenty more rows make the content higher than the 100 of the list, so that it can scroll.
  for (int i = 0; i < 20; ++i) list->Add(Engine::Make<UILabel>(Strings::settings));
  frames.Run(2);
  const Vector2 place = label->LocalToWorld(Vector2{20, 8});
  Tap(place);
  EXPECT_EQ(std::exchange(pressed, ""), "#abcdefgh");
  input.FingerDown(0, At(place));
  // Held this long, the press passes from the link to the list around it.
  frames.Run(25);
  Release(place);
  EXPECT_EQ(std::exchange(pressed, ""), "around");  // held too long for a link
  input.FingerDown(0, At(place));
  frames.Run();
  input.FingerUp(0, At(place));
  // The finger is already up when the half second passes, so the length of this frame must not be
  // added to the press.
  frames.Run(1, 0.5);
  EXPECT_EQ(std::exchange(pressed, ""), "#abcdefgh");  // a slow frame, not a slow finger
  // The drag moves the list, so neither the link nor the list may count it as a press.
  Drag(place, place + Vector2{0, -60}, 2);
  EXPECT_EQ(pressed, "");
}

// Neither on what a link has opened, nor on one that has come since.
TEST_F(Labels, ADoubleTapIsOne) {
  std::string pressed;
  const auto page = Add<Engine::VisualElement>();
  // The page covers the label once it is shown, so the second tap at the same place meets whatever
  // the first one brought up.
  page->Style().Overlay();
  page->SetDisplay(false);
  label->SetSocialText("#abcdefgh");
  label->SetOnLinkPress([&](auto&) {
    pressed += "link ";
    page->BringToFront();
    page->SetDisplay(true);
  });
  BindPress(*page, [&] {
    pressed += "page ";
    page->SetDisplay(false);
  });
  frames.Run(2);
  const Vector2 place = label->LocalToWorld(Vector2{20, 8});
  // Two taps a round, of which one may count. In the first round the second tap falls on the page
  // just opened, in the second on the link just uncovered; without the guard the log would read
  // "link page ".
  for (std::string once : {"link ", "page ", "link "}) {
    // A frame of a whole second parts the rounds; otherwise the next tap could still belong to the
    // double tap before it.
    frames.Run(1, 1);
    for (int i = 0; i < 2; ++i) Tap(place);
    EXPECT_EQ(std::exchange(pressed, ""), once);
  }
}

TEST_F(Labels, LinksOpenWithAndWithoutTheirScheme) {
  CommandModules modules(frames);
  for (auto link : {"https://a.example/b", "www.a.example"}) {
    label->HandleLinkClick(link);
    // Each round expects exactly one command, which holds only because reading the list also
    // empties it.
    EXPECT_EQ(modules.Executor().Executed(), std::vector<std::string>{"RouteToExternalUrl"}) << link;
  }
  label->HandleLinkClick("file:///etc/passwd");
  EXPECT_TRUE(modules.Executor().Executed().empty());
}

TEST_F(Labels, NamesThatComeLateDoNotReplaceNewerTexts) {
  TaskSource<std::string> name;
  std::vector<std::unique_ptr<UrlUnitDecorator>> decorators;
  decorators.push_back(std::make_unique<LateNames>(name));
  UrlDecorator::AddDecorators(std::move(decorators));
  label->SetSocialText("see https://a.example/b");
  // The label must be waiting for the name before its text changes; finishing the name earlier
  // would not test the late arrival.
  frames.Run(2);
  label->SetPrelocalizedText("new");
  name.Finish("Lagoon");
  frames.Run(3);
  EXPECT_EQ(label->Text(), "new");
  UrlDecorator::RemoveDecorators();
}

TEST_F(Labels, ShrinkUntilTheTextFitsAndGrowAgain) {
  label->Style().SetWidth(100);
  label->Style().SetWhiteSpace(Engine::WhiteSpace::NoWrap);
  label->SetMinFontSize(8);
  label->SetAutoSizingFontSize(30);
  label->SetPrelocalizedText("word");
  frames.Run(2);
  EXPECT_EQ(label->ResolvedStyle().FontSize(), 30);
  label->SetPrelocalizedText("several words");
  frames.Run(2);
  const float size = label->ResolvedStyle().FontSize();
  EXPECT_LT(size, 20);
  // Both bounds matter: the text has to shrink, but not right down to the minimum, which would fit
  // as well.
  EXPECT_GT(size, 8);
  EXPECT_LE(label->MeasureText(label->Text()).x, 100);
  label->SetPrelocalizedText("a text that is far too long for any size of font at all");
  frames.Run(2);
  // The minimum wins over the width: a text that fits at no allowed size stays at 8.
  EXPECT_EQ(label->ResolvedStyle().FontSize(), 8);
  label->SetPrelocalizedText("several words");  // a row of a list may be filled twice before it is laid out
  // No frame lies between the two texts, so the size must be worked out for "word" from 30 again,
  // and not from what the longer text would have needed.
  label->SetPrelocalizedText("word");
  frames.Run(2);
  EXPECT_EQ(label->ResolvedStyle().FontSize(), 30);
}

TEST_F(Labels, KeepTheirSizeWhereThereIsRoomForThem) {
  root.Style().SetWidth(300);
  root.Style().SetAlignItems(Engine::Align::Center);
  label->Style().SetMaxWidth(300);
  label->Style().SetWhiteSpace(Engine::WhiteSpace::NoWrap);
  label->SetMinFontSize(8);
  label->SetAutoSizingFontSize(30);
  // The flag tells whether the text fits into 300 at size 30. The order counts: the long text
  // shrinks the font, and the one after it must bring back the full size.
  const std::pair<const char*, bool> texts[] = {
      {"word", true}, {"a few words", true}, {"more words than have room beside each other", false}, {"two words", true}};
  for (auto direction : {Engine::FlexDirection::Row, Engine::FlexDirection::Column}) {
    root.Style().SetFlexDirection(direction);
    for (auto& [text, hasRoom] : texts) {
      label->SetPrelocalizedText(text);
      frames.Run(2);
      EXPECT_EQ(label->ResolvedStyle().FontSize() == 30, hasRoom) << text;
      EXPECT_LE(label->Layout().width, 300) << text;
    }
  }
}

TEST_F(Labels, KeepTheirSizeIfTheyChangeWhileAnotherHeaderIsThere) {
  root.AddStyleSheet(Engine::StyleSheet::Read(".header { flex-direction: row }", "test.css"));
  const auto header = Add<Engine::VisualElement>();
  header->AddToClassList("header");
  header->Add(label);
  label->Style().SetWhiteSpace(Engine::WhiteSpace::NoWrap);
  label->SetMinFontSize(8);
  label->SetAutoSizingFontSize(30);
  label->SetPrelocalizedText("word");
  frames.Run(2);
  header->RemoveFromHierarchy();
  // The text changes while its header is off the tree, where neither the sheet's row direction nor
  // a width applies. The label must not keep a size found under those conditions.
  label->SetPrelocalizedText("a few words");
  root.Add(header);
  frames.Run(5);
  EXPECT_EQ(label->ResolvedStyle().FontSize(), 30);
}

TEST_F(Labels, GrowAgainInAWiderWindow) {
  const auto header = Add<Engine::VisualElement>();
  header->Style().SetFlexDirection(Engine::FlexDirection::Row);
  header->Add(label);
  label->Style().SetWhiteSpace(Engine::WhiteSpace::NoWrap);
  label->SetMinFontSize(8);
  label->SetAutoSizingFontSize(30);
  label->SetPrelocalizedText("several words");
  // The text stays the same throughout, so the width alone has to make the label shrink, grow and
  // shrink again. The header is detached during the change and meets the new width only on its
  // return.
  for (auto& [width, hasRoom] : {std::pair(100, false), {400, true}, {100, false}}) {
    header->RemoveFromHierarchy();
    root.Style().SetWidth(width);
    root.Add(header);
    frames.Run(5);
    EXPECT_EQ(label->ResolvedStyle().FontSize() == 30, hasRoom) << width;
    EXPECT_LE(label->Layout().width, width);
  }
}

TEST_F(Labels, KeepTheirSizeWhileTheirPageIsHidden) {
  // The label's width follows its font here, so a size once made smaller would also make its own
  // room smaller.
  label->Style().SetAlignSelf(Engine::Align::FlexStart);  // as wide as its text
  label->SetMinFontSize(8);
  label->SetAutoSizingFontSize(30);
  label->SetPrelocalizedText("word");
  frames.Run(2);
  for (bool isShown : {false, true}) {
    // A hidden page offers no room. A label that fitted itself to that would come back at its
    // smallest size.
    root.SetDisplay(isShown);
    frames.Run(2);
  }
  EXPECT_EQ(label->ResolvedStyle().FontSize(), 30);
}

TEST_F(Labels, LinksCanBeReadOnEveryGround) {
  // The sheet chooses how links stand out: a colour is written into the text, while a transparent
  // one stands for an underline.
  root.AddStyleSheet(Engine::StyleSheet::Read(".page { --color-link: #5B36D6 } .bubble { --color-link: transparent }",
                                              "test.css"));
  root.AddToClassList("page");
  label->SetSocialText("see #cats");
  frames.Run(2);
  EXPECT_EQ(label->RenderedText(), "see <color=#5B36D6><link=#cats>#cats</link></color>");
  label->AddToClassList("bubble");
  frames.Run(2);
  EXPECT_EQ(label->RenderedText(), "see <u><link=#cats>#cats</link></u>");
  label->SetPrelocalizedText("<color=#9374FDFF><link=\"terms\">terms</link></color>");  // as translated texts have it
  // Read without running a frame: the style is already known, and the colour that came with the
  // text gives way to the underline too.
  EXPECT_EQ(label->RenderedText(), "<u><link=\"terms\">terms</link></u>");
}

TEST_F(Labels, SheetsSetTheHeightOfLines) {
  root.AddStyleSheet(Engine::StyleSheet::Read(".airy { --line-height: 30 }", "test.css"));
  label->SetPrelocalizedText("text");
  label->AddToClassList("airy");
  frames.Run(2);
  // The height from the sheet is put in front only of what is rendered; the label's own text stays
  // as it was set.
  EXPECT_EQ(label->RenderedText(), "<line-height=30px>text");
  EXPECT_EQ(label->Text(), "text");
  label->RemoveFromClassList("airy");
  frames.Run(2);
  EXPECT_EQ(label->RenderedText(), "text");
}

TEST_F(Labels, ArabicStandsOnTheRightAndBreaksFromThere) {
  // The text alone turns the label around, before an Arabic language is loaded.
  label->SetPrelocalizedText("\u0645\u0631\u062D\u0628\u0627");
  EXPECT_EQ(label->Direction(), Engine::LanguageDirection::RightToLeft);
  EXPECT_NE(label->Text(), "\u0645\u0631\u062D\u0628\u0627");  // joined, in display order
  strings->Load("ar");
  label->Style().SetWidth(200);
  frames.Run(2);
  EXPECT_TRUE(label->ClassListContains("text-upper-start"));
}

TEST_F(Labels, NamesOfSignsAreShownLikeOtherTexts) {
  strings->Load("ar");
  const auto button = Engine::Make<Engine::VisualElement>(), sign = Engine::Make<Engine::VisualElement>();
  sign->AddToClassList("icon");
  sign->AddToClassList("icon-close");
  button->Add(sign);
  label->SetText(Strings::close);
  // The button has no text, so its name comes from the icon class of its child. In Arabic it must
  // get the same joining and display order as a label's text, or the two would differ.
  EXPECT_EQ(Engine::PanelTooltip::NameOf(*button), label->Text());
}

TEST(Emojis, AreFoundAsUnicodeListsThem) {
  const struct {
    std::string_view text;
    int count;
    std::string_view mapped;
  } cases[] = {
      {"abc 123", 0, "abc 123"},
      {"\U0001F44D\uFE0F!", 1, "<sprite name=\"1F44D\">!"},
      {"#\u20E3 #", 1, "<sprite name=\"0023-FE0F-20E3\"> #"},
      {"\U0001F1E9", 0, "\U0001F1E9"},                                     // half a flag
      {"\U0001F1E9\U0001F1EA", 1, "<sprite name=\"1F1E9-1F1EA\">"},
      {"\U0001FAE8", 0, "\U0001FAE8"},                                     // newer
      {"\u2764\uFE0F\u200D\U0001F525", 1, "<sprite name=\"2764-FE0F-200D-1F525\">"},
      {"a\uFE0Fb\uFE0E", 0, "ab"},
  };
  for (auto& [text, count, mapped] : cases) {
    EXPECT_EQ(EmojiUtils::CountEmojis(text), count) << text;
    EXPECT_EQ(EmojiUtils::MapToInternalEmojis(text), mapped);
  }
  // A name without a sprite comes back unchanged.
  EXPECT_EQ(EmojiUtils::UnicodeEmojiNameToSprite("nothing"), "nothing");
}

TEST(SocialParser, TimesAreReadable) {
  // One hour, 3600 seconds, after the time 1700000000 used in the links, hence "1 hour ago".
  const Clock::Utc now(std::chrono::seconds(1700003600));
  auto decorate = [&](std::string_view text) { return SocialParser::Decorate(text, now, true); };
  auto link = [](std::string_view text) {
    return fmt::format("<color=#51FFA5><link=t:1700000000>{}</link></color>", text);
  };
  EXPECT_EQ(decorate("<t:1700000000:R> #a"), link("1 hour ago") + " #a");
  EXPECT_EQ(decorate("<t:1700000000>"), link("November 14, 2023 10:13 PM"));
  EXPECT_EQ(decorate("<t:1700000000:d>"), link("11/14/2023"));
  // A stamp of eight digits and a format letter that is not known both stay as they were written.
  EXPECT_EQ(decorate("<t:17000000:R><t:1700000000:x>"), "<t:17000000:R><t:1700000000:x>");
}

TEST_F(Labels, NamesThatComeLateAreAsHarmless) {
  TaskSource<std::string> name;
  std::vector<std::unique_ptr<UrlUnitDecorator>> decorators;
  decorators.push_back(std::make_unique<LateNames>(name));
  UrlDecorator::AddDecorators(std::move(decorators));
  label->SetEmojiPrelocalizedText("<size=400>see</size> https://a.example/b");
  frames.Run(2);
  name.Finish("Lagoon");
  frames.Run(3);
  // The late name goes into the cleaned text; working from the text as first given would bring the
  // size tag back.
  EXPECT_EQ(label->Text(), "see Lagoon");
  UrlDecorator::RemoveDecorators();
}

}  // namespace Vaziza::UI
