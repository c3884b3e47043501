/*
 * Finds the emojis in UTF-8 texts, to count them or to replace them with sprites. Emojis indexes
 * the table by code points once, on first use, and FindAt matches the longest emoji at the start
 * of a text. ForEach walks a text with it and hands each emoji or other character to a callback;
 * counting, checking and mapping are built on that. The methods that take a name look it up with
 * Contains instead.
 */
#include "l10n/EmojiUtils.h"

#include <unordered_set>

#include "engine/EngineLog.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/graphics/Sprite.h"
#include "engine/ui/Panel.h"
#include "engine/ui/TextElement.h"
#include "l10n/EmojiTable.h"

namespace Vaziza::UI {

namespace {

constexpr char32_t textVariation = 0xFE0E, emojiVariation = 0xFE0F;

// Emojis by their code points, without variation selectors: texts have them or not.
class Emojis {
 public:
  Emojis() {
    // The list is a temporary, but its views point to the table's own text, so the names kept here
    // outlive it.
    for (auto& emoji : Localization::EmojiTable::AllEmojisIncludingSkinVariations()) Add(emoji.Unified);
    // What skin and hair are put together from
    for (std::string_view part : {"1F3FB", "1F3FC", "1F3FD", "1F3FE", "1F3FF", "1F9B0", "1F9B1", "1F9B2", "1F9B3"}) {
      Add(part);
    }
  }

  struct Found {
    std::string_view name;  // "1F44D-1F3FD"; none if there is no emoji here
    size_t size = 0;        // in the text
  };
  Found FindAt(std::string_view text) const {  // the longest one
    Found found;
    std::u32string codePoints;
    // The search goes on past a match and past gaps: 1F44D is found first with 4 bytes, then
    // 1F44D-1F3FD with 8 replaces it. The beginning of a joined sequence need not be an emoji
    // itself.
    for (auto rest = text; !rest.empty() && codePoints.size() < _longest;) {
      const char32_t codePoint = TakeCodePoint(rest);
      if (codePoint == emojiVariation && !codePoints.empty()) {
        // A selector right after the match belongs to it and takes 3 bytes in UTF-8. Left out, it
        // would come up as a character of its own and make OnlyContainsEmojis false.
        if (found.size && found.size == text.size() - rest.size() - 3) found.size += 3;
        continue;
      }
      codePoints += codePoint;
      // A text that begins no emoji is done after one code point.
      if (codePoints.size() == 1 && !_first.contains(codePoint)) return {};
      if (auto name = _names.find(codePoints); name != _names.end()) {
        found = {name->second, text.size() - rest.size()};
      }
    }
    return found;
  }
  bool Contains(std::string_view name) const {
    // Compares the table's spelling, in which a selector counts, and goes through the names one by
    // one.
    return std::ranges::any_of(_names, [&](auto& each) { return each.second == name; });
  }

 private:
  void Add(std::string_view name) {
    std::u32string codePoints;
    for (auto number : Split(name, '-')) {
      const auto codePoint = static_cast<char32_t>(std::stoul(std::string(number), nullptr, 16));
      if (codePoint != emojiVariation) codePoints += codePoint;
    }
    _first.insert(codePoints[0]);
    _longest = std::max(_longest, codePoints.size());
    // Moves the code points, so it comes after their other uses. Of two names that differ just in
    // emoji selectors, the first stays.
    _names.emplace(std::move(codePoints), name);
  }

  std::unordered_map<std::u32string, std::string_view> _names;
  std::unordered_set<char32_t> _first;
  size_t _longest = 0;
};

const Emojis& AllEmojis() {
  static const Emojis emojis;
  return emojis;
}

// Calls one of two functions for each piece of the text, until one returns false.
template <class E, class T>
void ForEach(std::string_view text, E&& onEmoji, T&& onCharacter) {
  while (!text.empty()) {
    const auto emoji = AllEmojis().FindAt(text);
    auto rest = text;
    if (emoji.size) rest.remove_prefix(emoji.size);
    const char32_t codePoint = emoji.size ? 0 : TakeCodePoint(rest);
    const auto piece = text.substr(0, text.size() - rest.size());
    if (emoji.size ? !onEmoji(emoji.name) : !onCharacter(codePoint, piece)) return;
    text = rest;
  }
}

std::string ToSprite(std::string_view name) { return fmt::format("<sprite name=\"{}\">", name); }

}  // namespace

int EmojiUtils::CountEmojis(std::string_view text, int most) {
  int count = 0;
  // Stops once that many are found, so IsEmoji reads no further than the first.
  ForEach(text, [&](auto) { return ++count < most; }, [](auto, auto) { return true; });
  return count;
}

bool EmojiUtils::OnlyContainsEmojis(std::string_view text) {
  bool hasEmoji = false, isOnly = true;
  ForEach(text, [&](auto) { return hasEmoji = true; },
          [&](char32_t character, auto) { return isOnly = hasEmoji && (character == ' ' || character == '\n'); });
  return hasEmoji && isOnly;
}

bool EmojiUtils::ValidForBigEmojis(std::string_view text) {
  // Counting to 23 is enough to tell 22 from more.
  return OnlyContainsEmojis(text) && CountEmojis(text, MaxBigEmojis + 1) <= MaxBigEmojis;
}

std::string EmojiUtils::MapToInternalEmojis(std::string_view text) {
  std::string result;
  ForEach(
      text,
      [&](std::string_view name) {
        result += ToSprite(name);
        return true;
      },
      [&](char32_t character, std::string_view piece) {
        if (character != emojiVariation && character != textVariation) result += piece;
        return true;
      });
  return result;
}

std::string EmojiUtils::UnicodeEmojiNameToSprite(std::string_view name) {
  if (AllEmojis().Contains(name)) return ToSprite(name);
  Engine::LogInfo(fmt::format("Can't find emoji: {}", name));
  return std::string(name);
}

Ref<const Engine::Sprite> EmojiUtils::GetSpriteForEmoji(std::string_view name) {
  if (!AllEmojis().Contains(name) || !Engine::GraphicsDevice::Exists()) return nullptr;
  // The panel's reference resolution is that of its texture, 96 by 96, and the font size is 72. At
  // 48 pixels per unit the sprite is 2 units wide. Each call draws anew.
  constexpr int pixels = 96;
  auto settings = std::make_shared<Engine::PanelSettings>();
  settings->scaleMode = Engine::PanelSettings::ScaleMode::ScreenSize;
  settings->referenceResolution = {pixels, pixels};
  settings->targetTexture = Engine::RenderTexture::Create(pixels, pixels);
  settings->clearColor = true;
  auto panel = Engine::Panel::Create(settings);
  auto label = Engine::Make<Engine::Label>(ToSprite(name));
  label->Style().Overlay().SetFontSize(pixels * 0.75f);
  label->Style().SetTextAlign(Engine::TextAnchor::MiddleCenter);
  panel->VisualTree()->Add(label);
  panel->Update();
  panel->Draw();
  auto sprite = Engine::Sprite::Whole(settings->targetTexture);
  sprite.pixelsPerUnit = 48;
  return std::make_shared<const Engine::Sprite>(std::move(sprite));
}

}  // namespace Vaziza::UI
