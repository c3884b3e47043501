#pragma once

namespace Vaziza {

namespace Engine {
struct Sprite;
}

namespace UI {

// Finds emojis in texts, as Unicode lists them: 14.0, as in pickers.
class EmojiUtils {
 public:
  static constexpr int MaxBigEmojis = 22;

  static bool IsEmoji(std::string_view text) { return CountEmojis(text, 1) > 0; }  // there is one in it
  static int CountEmojis(std::string_view text, int most = std::numeric_limits<int>::max());
  static bool OnlyContainsEmojis(std::string_view text);  // and blanks and line ends after them
  static bool ValidForBigEmojis(std::string_view text);   // a message of a few emojis

  // Each emoji becomes a sprite tag with its code points: <sprite name="1F44D-1F3FD">
  static std::string MapToInternalEmojis(std::string_view text);
  static std::string UnicodeEmojiNameToSprite(std::string_view name);  // the name itself if there is no such emoji
  // As a picture, for where no text can stand. None if there is no such emoji.
  static Ref<const Engine::Sprite> GetSpriteForEmoji(std::string_view name);
};

}  // namespace UI

}  // namespace Vaziza
