#pragma once

namespace Vaziza {

namespace Engine {
class Material;
class Texture;
}

// The pictures and materials that code asks for by name, each loaded when it is first needed. Main thread.
class Images final : public ModuleOf<Images> {
 public:
  void Unload() override;
  std::string_view Category() const override { return "Assets"; }

  static Engine::Material AnimatedImageMaterial();  // draws "_Frame" of "_Frames"
  static Engine::Material GradientMaskMaterial();   // from "_TopColor" to "_BottomColor"

  static Ref<Engine::Texture> CurrencyThumbnail(fbs::item::CurrencyType type);  // none for custom currencies

#define PICTURE(Name) \
  static Ref<Engine::Texture> Name() { return Picture(#Name); }
  PICTURE(Cash)
  PICTURE(QuillCoins)
  PICTURE(PaperGiftBox)
  PICTURE(WoodGiftBox)
  PICTURE(BronzeGiftBox)
  PICTURE(SilverGiftBox)
  PICTURE(GoldGiftBox)
  PICTURE(DiamondGiftBox)
  PICTURE(DefaultRoomIcon)
#undef PICTURE

  // For ImageAsset: loaded in the background.
  static constexpr std::string_view
      RoomVoiceTokenRegularAsset = "addressables://RoomVoiceToken",
      RoomBoostTokenRegularAsset = "addressables://RoomBoostToken",
      ZazedudRegularAsset = "addressables://Zazedud",
      BubblesRegularAsset = "addressables://Bubbles",
      GoldRegularAsset = "addressables://Gold",
      PromoTokenRegularAsset = "addressables://PromoToken",
      LuckyTokenRegularAsset = "addressables://LuckyToken",
      GrabTokenRegularAsset = "addressables://GrabToken",
      LuckyWheelForeground = "addressables://LuckyWheelForeground",
      LuckyWheelBackground = "addressables://LuckyWheelBackground",
      HomeScreenBackgroundNight = "addressables://HomeScreenBackgroundNight",
      HomeScreenBackgroundDay = "addressables://HomeScreenBackgroundDay",
      HomeScreenBackgroundSunrise = "addressables://HomeScreenBackgroundSunrise";

 private:
  static Ref<Engine::Texture> Picture(const std::string& name);

  std::map<std::string, Ref<Engine::Texture>> _pictures;
};

}  // namespace Vaziza
