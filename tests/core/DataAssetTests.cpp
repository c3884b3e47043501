/*
 * Checks assets that are read from files: fields, defaults, references, derived classes and
 * errors. Sound and LoudSound list their fields in ReadFields, and OnEnabled counts how often an
 * asset was enabled. Module lists are made from assets too and give their modules in a fixed
 * order.
 */
#include "core/ModuleLoader.h"
#include "engine/DataAsset.h"

namespace Vaziza {

namespace {

using Engine::DataAsset;
using Engine::DataReader;

const std::string Folder = "../tests/core/assets/";  // names count from assets/

struct Sound : DataAsset {
  struct Step {
    float time = 0;
    std::string name = "none";
    void ReadFields(DataReader& fields) { FIELDS(time, name); }
  };
  float volume = 1, speed = 1;
  std::vector<Step> steps;
  std::map<std::string, Color> colors;
  std::optional<int> limit;
  Ref<Sound> echo;
  // Not listed in ReadFields, so it changes only through OnEnabled or by copying.
  int enabled = 0;

 protected:
  void ReadFields(DataReader& fields) override { FIELDS(volume, speed, steps, colors, limit, echo); }
  void OnEnabled() override { ++enabled; }
};

struct LoudSound : Sound {
  float _boost = 2;

 protected:
  void ReadFields(DataReader& fields) override {
    // The inherited fields must be listed too, or a file that sets volume would be refused for an
    // unknown field.
    Sound::ReadFields(fields);
    FIELDS(_boost);
  }
};
DATA_CLASS(LoudSound)

std::string ErrorOf(const std::string& name) {
  try {
    DataAsset::Load<Sound>(Folder + name);
  } catch (const Error& error) {
    // Keeps what follows the last assets/, 7 characters long, so the expected texts start at the
    // file name.
    return error.Message().substr(error.Message().rfind("assets/") + 7);
  }
  return "";
}

class Settable : public ModuleOf<Settable> {};
MODULE_CLASS(Settable)

}  // namespace

TEST(DataAsset, ReadsFieldsReferencesAndClasses) {
  auto tap = DataAsset::Load<Sound>(Folder + "Tap");
  EXPECT_EQ(tap->volume, 0.5f);
  EXPECT_EQ(tap->speed, 1);
  ASSERT_EQ(tap->steps.size(), 2u);
  EXPECT_EQ(tap->steps[1].name, "none");
  EXPECT_EQ(tap->colors["warm"], (Color{1, 0, 0, 1}));
  EXPECT_EQ(tap->limit, 3);
  EXPECT_EQ(tap->enabled, 1);
  ASSERT_TRUE(std::dynamic_pointer_cast<LoudSound>(tap->echo));
  EXPECT_EQ(static_cast<LoudSound&>(*tap->echo)._boost, 5);
  // Loading the same name again gives the same object that Tap refers to.
  EXPECT_EQ(DataAsset::Load<Sound>(Folder + "Loud"), tap->echo);

  EXPECT_THROW(DataAsset::Load<LoudSound>(Folder + "Tap"), Error);

  auto copy = DataAsset::Clone(*tap);
  copy->volume = 0;
  EXPECT_EQ(tap->volume, 0.5f);
  // The copy takes over the 1 already counted and is then enabled itself.
  EXPECT_EQ(copy->enabled, 2);
  // echo is typed as Sound but holds a LoudSound; a clone made as the base class would lose
  // _boost, so it is refused.
  EXPECT_THROW(DataAsset::Clone(*tap->echo), Error);
  EXPECT_EQ(DataAsset::Create<Sound>()->enabled, 1);
}

TEST(DataAsset, ErrorsNameFileAndField) {
  EXPECT_EQ(ErrorOf("WrongValue"), "WrongValue.json/steps[1]/time: \"late\" does not fit");
  EXPECT_EQ(ErrorOf("WrongField"), "WrongField.json/volum: no such field");
  EXPECT_EQ(ErrorOf("Circle"), "Circle.json: this asset refers to itself");
  EXPECT_EQ(ErrorOf("Missing"), "Missing.json");
}

TEST(ModuleLoader, IsMadeFromAnAsset) {
  auto loader = ModuleLoader::FromAsset(Folder + "Modules");
  auto modules = loader->GetAllModules();
  ASSERT_EQ(modules.size(), 2u);
  EXPECT_EQ(modules[0]->ClassName(), "UndoManager");
  EXPECT_EQ(modules[1]->ClassName(), "Settable");
  ModuleLoader::FromAsset("loaders/Application");  // the program's own names only what there is
}

}  // namespace Vaziza
