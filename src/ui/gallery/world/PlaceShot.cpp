/*
 * Reads the description of a picture from JSON and applies it to a scene. Find picks a shot by its
 * name and fills what it leaves out with defaults; Show sets the view before it adds people,
 * because the tile of a lit person is turned by the camera.
 */
#include "ui/gallery/world/PlaceShot.h"

#include <fstream>
#include <nlohmann/json.hpp>

#include "base/Json.h"

namespace Vaziza::UI {

std::vector<uint8_t> ReadBytes(const std::filesystem::path& file) {
  std::ifstream input(file, std::ios::binary);
  if (!input) throw Error(fmt::format("there is no {}", file.string()));
  return {std::istreambuf_iterator<char>(input), {}};
}

PlaceShot PlaceShot::Find(const std::string& pictures, const std::string& name, bool lying) {
  // The ordered kind keeps the order of the text, so that an empty name gives the shot written
  // first and not the first by alphabet.
  const auto all = nlohmann::ordered_json::parse(pictures);
  const auto found = name.empty() ? all.begin() : all.find(name);
  if (found == all.end()) throw Error(fmt::format("there is no shot {}", name));
  Json json = found.value();
  // Values under "lying" replace those of the same name as a whole; a list of people there would
  // take the place of the upright one, not add to it.
  if (lying) json.update(Member(json, "lying"));
  PlaceShot shot;
  auto& view = shot.view;
  view.look = GetValue(json, "look", view.look);
  view.turn = GetValue(json, "turn", view.turn);
  view.pitch = GetValue(json, "pitch", view.pitch);
  view.distance = GetValue(json, "distance", view.distance);
  view.fov = GetValue(json, "fov", lying ? 30.0f : 50.0f);
  view.clear = GetValue(json, "clear", false);
  // A lying picture is the upright 390 by 844 on its side, unless the shot gives a size.
  shot.size = GetValue(json, "size", lying ? Vector2Int{844, 390} : shot.size);
  auto& lit = Member(json, "lit");
  for (size_t i = 0; i < ElementCount(lit); ++i) shot.lit.push_back(GetValue<std::string>(Element(lit, i)));
  auto& people = Member(json, "people");
  for (size_t i = 0; i < ElementCount(people); ++i) {
    auto& one = Element(people, i);
    PlacePerson person;
    person.person = GetValue<std::string>(one, "person");
    person.pet = GetValue<std::string>(one, "pet");
    person.at = GetValue<Vector3>(one, "at");
    person.looks = GetValue(one, "looks", person.looks);
    person.play = GetValue(one, "play", person.play);
    person.moment = GetValue(one, "moment", person.moment);
    person.isLit = GetValue(one, "lit", false);
    shot.people.push_back(std::move(person));
  }
  return shot;
}

void PlaceShot::Show(PlaceScene& scene, bool withPeople) const {
  scene.SetView(view);
  scene.Light(lit);
  for (auto& person : people) {
    if (withPeople) scene.Add(person);
  }
}

}  // namespace Vaziza::UI
