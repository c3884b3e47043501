/*
 * Checks how JSON is read and written, and how curves and gradients are evaluated. A read never
 * throws in these cases: GetValue converts what it can and otherwise gives the caller's default
 * or, without one, the type's own. Only ParseJson throws, for text that is cut off or nested too
 * deeply. The types that are written here have to come back equal, apart from a colour's alpha,
 * and a gradient can also be read from a single colour or from a list of keys.
 */
#include "base/Json.h"

#include <nlohmann/json.hpp>

namespace Vaziza {

TEST(Json, ReadsWhatFitsAndElseGivesTheDefault) {
  auto json = ParseJson(R"({"a": true, "b": "maybe", "c": "12", "d": -1, "e": 4294967295, "f": 2.5, "g": 1e300,
                            "v": [1, "x", 3], "w": [1, 2], "r": "ff0000",
                            "x": "red", "n": null, "m": "Both", "k": "both"})");
  EXPECT_TRUE(GetBool(json, "a"));
  EXPECT_TRUE(GetBool(json, "b", true));
  // An object without the key gives false even though the default is true, while the null document
  // below gives the default.
  EXPECT_FALSE(GetBool(json, "missing", true));
  EXPECT_TRUE(GetBool(Json(), "a", true));
  EXPECT_EQ(GetValue<int>(json, "c"), 12);
  EXPECT_EQ(GetValue<uint32_t>(json, "d", 7u), 7u);
  EXPECT_EQ(GetValue<uint32_t>(json, "e"), 4294967295u);
  // 4294967295 fits uint32_t but not int, so the same entry gives its value above and the default
  // here.
  EXPECT_EQ(GetValue<int>(json, "e", 7), 7);
  EXPECT_EQ(GetValue<int>(json, "f"), 2);
  EXPECT_EQ(GetValue<int64_t>(json, "g", 7), 7);
  EXPECT_EQ(GetValue<float>(json, "g", 7), 7);
  EXPECT_EQ(GetValue<std::string>(json, "n", "none"), "none");
  EXPECT_EQ(GetValue<std::string>(json, "d"), "-1");
  // One unreadable component becomes 0 and the others stay, but a list that is too short, like "w"
  // below, gives the whole default.
  EXPECT_EQ(GetValue<Vector3>(json, "v"), (Vector3{1, 0, 3}));
  EXPECT_EQ(GetValue<Vector3>(json, "w", {9, 9, 9}), (Vector3{9, 9, 9}));
  EXPECT_EQ(GetValue<Color>(json, "r"), (Color{1, 0, 0, 1}));
  EXPECT_EQ(GetValue<Color>(json, "x", Color::White()), Color::White());
  EXPECT_EQ(GetValue<WeightedMode>(json, "m"), WeightedMode::Both);
  // Names of modes are compared with their case, so "both" is unknown and gives None. Numbers work
  // too, even as text, but 4 lies beyond Both, which is 3.
  EXPECT_EQ(GetValue<WeightedMode>(json, "k"), WeightedMode::None);
  EXPECT_EQ(GetValue<WeightedMode>(Json(3)), WeightedMode::Both);
  EXPECT_EQ(GetValue<WeightedMode>(Json("2")), WeightedMode::Out);
  EXPECT_EQ(GetValue<WeightedMode>(Json(4)), WeightedMode::None);
  EXPECT_EQ(GetValue<Gradient>(Json::object()), Gradient());
  EXPECT_THROW(ParseJson("{"), Error);
  EXPECT_EQ(WriteJson("\xff"), "\"\uFFFD\"");
}

TEST(Json, RefusesWhatWouldFillTheStack) {
  // The innermost string holds brackets and an escaped quote, so a check that counts levels must
  // not count what stands inside strings.
  auto nested = [](int levels) { return std::string(levels, '[') + R"("]\"[")" + std::string(levels, ']'); };
  EXPECT_EQ(WriteJson(ParseJson(nested(900))), nested(900));
  EXPECT_THROW(ParseJson(nested(100000)), Error);
}

TEST(Json, ReadsBackWhatItWrites) {
  AnimationCurve curve{
      {{.time = 0, .value = 1, .outTangent = 2}, {.time = 1, .inWeight = 0.5f, .weightedMode = WeightedMode::In}}};
  EXPECT_EQ(GetValue<AnimationCurve>(ToJson(curve)), curve);
  EXPECT_EQ(GetValue<Quaternion>(ToJson(Quaternion{1, 2, 3, 4})), (Quaternion{1, 2, 3, 4}));
  // Alpha is not written, and 0.5 * 255 = 127.5 rounds up to 128, which is 80 in hexadecimal.
  EXPECT_EQ(ToJson(Color{1, 0.5f, 0, 0.2f}), "#FF8000");
}

TEST(Curve, RunsThroughItsKeys) {
  AnimationCurve line{{{.time = 1, .value = 0, .outTangent = 2}, {.time = 3, .value = 4, .inTangent = 2}}};
  EXPECT_FLOAT_EQ(line.Evaluate(0), 0);
  EXPECT_FLOAT_EQ(line.Evaluate(2), 2);
  EXPECT_FLOAT_EQ(line.Evaluate(9), 4);
  line.keys[0].weightedMode = WeightedMode::Out;  // a longer tangent of the same slope: still that line
  line.keys[0].outWeight = 0.8f;
  EXPECT_NEAR(line.Evaluate(1.5f), 1, 1e-4f);
  // An infinite tangent turns the segment into a step: the value of the left key, 0, holds until
  // the time of the right one.
  line.keys[1].inTangent = INFINITY;
  EXPECT_FLOAT_EQ(line.Evaluate(2.9f), 0);
  EXPECT_EQ(GetValue<Gradient>(ParseJson(R"("#ffffff")")), (Gradient{{{Color::White(), 0}}, {{1, 0}}}));
  EXPECT_EQ(GetValue<Gradient>(ParseJson(R"([[0, "#000000"], [2, "#ffffff00"]])")),
            (Gradient{{{Color::Black(), 0}, {Color::White().WithAlpha(0), 2}}, {{1, 0}, {0, 2}}}));
  EXPECT_EQ(GetValue<Gradient>(ParseJson(R"([[0, "rain"]])")), Gradient());
  Gradient gradient{{{Color::Black(), 0}, {Color::White(), 1}}, {{0, 0.5f}, {1, 1}}};
  // The colour is a quarter of the way from black to white, but the first alpha key lies at 0.5,
  // so before it its alpha of 0 holds.
  EXPECT_EQ(gradient.Evaluate(0.25f), (Color{0.25f, 0.25f, 0.25f, 0}));
}

}  // namespace Vaziza
