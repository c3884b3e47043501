/*
 * Queues the jobs that turn drawn characters into bundles, descriptors and tables. AddPeople makes
 * a CharacterJobs for the people and one for each pet folder, and these lists of sources and
 * results are what ties the jobs together: a bake writes one JSON file, which the emote, skeleton
 * and size jobs name as a source. While jobs are queued, the descriptor paths gather in two lists
 * that all characters share. Only when every character has been added do these lists become the
 * sources of the two tables. The looks follow, and what newcomers can choose from is read out of
 * the finished looks.
 */
#include <spawn.h>
#include <sys/wait.h>

#include "content/Catalogue.h"
#include "content/ClothingWriter.h"
#include "content/Content.h"
#include "content/Sheet.h"
#include "core/HashBuilder.h"
#include "net/WireBuilder.h"

// People and pets: art/avatar/README.md says how they are drawn. Skeletons, clothes and movements become bundles of the
// content service, with a descriptor each for the other servers. All of it also comes with the program, which needs
// people before any server answers.
namespace Vaziza::Content {

namespace {

using fbs::item::GameItemDescriptorType;
template <class T>
using Offset = flatbuffers::Offset<T>;

// --- Bundles

constexpr uint32_t SerializationFormat = 5;  // of what this program writes
// One entry, so that the loop over sizes in WriteBundles runs once for each style.
constexpr std::string_view OneSize[] = {""};
// Clothes are asked for in these sizes; as they are drawn with lines, all have the same content.
constexpr std::string_view AllSizes[] = {"", "@1x", "@2x", "@3x", "@4x", "@8x", "@SmallUI", "@LargeUI"};

// Empties the folder of the id first, so it holds just the file of the last call. Version 7 of
// "hat" with ".clothing" becomes cdn/items/hat/7.clothing.
void Ship(const Folders& folders, const std::string& id, uint32_t version, std::string_view extension,
          const std::string& contents) {
  const Path folder = folders.Shipped / "cdn/items" / id;
  remove_all(folder);
  WriteFile(folder / fmt::format("{}{}", version, extension), contents);
}

// Gives the version, by which it is found. Clients keep what they have downloaded, so other contents have another one.
// Clothes may have several: their styles.
uint32_t WriteBundles(const Folders& folders, const std::string& id, std::string_view extension,
                      const std::vector<std::string>& styles, std::span<const std::string_view> sizes) {
  // Starting from the format gives all items another version when the format is raised, even if
  // their contents stay the same.
  uint64_t hash = SerializationFormat;
  for (auto& contents : styles) {
    // The cast matters: where char is signed, a byte above 127 would otherwise be widened with
    // ones and change the upper bits too.
    for (const char byte : contents) hash = (hash ^ uint8_t(byte)) * 0x100000001b3;
  }
  // Folds the upper half into the lower, drops a bit and sets the last one, so versions are odd.
  // With no styles the hash is still 5, which gives 5 >> 1 | 1 = 3.
  const auto version = uint32_t(hash ^ hash >> 32) >> 1 | 1;  // of 31 bits, and never 0
  const Path folder = folders.Results / "items" / id;
  // Has to come before the loop, as all styles and sizes share this folder. Older versions go with
  // it.
  remove_all(folder);
  for (size_t i = 0; i < styles.size(); ++i) {
    // A single style goes by the id alone; three are id_s0, id_s1 and id_s2. The version covers
    // all of them, so a change to one style renews the others too.
    const auto style = styles.size() > 1 ? fmt::format("{}_s{}", id, i) : id;
    for (auto size : sizes) {
      const auto name = fmt::format("{}{}", style, size);
      const ArchiveFile files[] = {{fmt::format("Assets/{}{}", name, extension), styles[i]}};
      WriteFile(folder / std::to_string(version) / (name + ".android.bundle"), WriteArchive(files));
    }
    // Once for each style, without the sizes. The style's name serves as the id here, so that one
    // style doesn't remove another's folder.
    Ship(folders, style, version, extension, styles[i]);
  }
  return version;
}

// --- Descriptors

struct Item {
  // Filled by position, as id, name, version, so the order of the fields counts. The version is
  // what WriteBundles has returned.
  std::string id, name;
  uint32_t version;
  std::optional<std::string> wearer{};  // none: people
};

// Written twice: for the servers among all other items, and alone for the tables that come with the program.
struct DescriptorFiles {
  // The first two are files; the last is the folder that WriteBundles empties and fills. The id
  // must therefore be the same one that WriteBundles gets.
  const Path server, own, bundles;
  DescriptorFiles(const Folders& folders, const std::string& id)
      : server(folders.Results / "server/items" / id),
        own(folders.Results.parent_path() / "generated/descriptors" / id), bundles(folders.Results / "items" / id) {}
  std::vector<Path> All() const { return {server, own, bundles}; }

  // Table is the FlatBuffers type and has to match the given type value, by which readers of the
  // server's file tell what the union holds. What only one kind of item has comes from addMore.
  template <class Table, class F>
  void Write(GameItemDescriptorType type, const Item& item, const Catalogue& catalogue, F addMore) const {
    // Runs once for each builder, because offsets are valid only in the buffer in which they were
    // made.
    auto add = [&](WireBuilder& out) {
      // FlatBuffers can't nest: strings, vectors and inner tables must be complete before the
      // table's builder is opened below.
      const auto id = out->CreateString(item.id), name = out->CreateString(catalogue.NameOf(item.id, item.name));
      const auto wearer = out.Text(item.wearer);
      const auto shop = catalogue.WriteShopAttributes(item.id, out);
      const auto version = fbs::asset::CreateAssetVersion(out, item.version, SerializationFormat);
      const auto asset = fbs::asset::CreateAssetInfo(out, out->CreateVector(&version, 1));
      typename Table::Builder table(out);
      table.add_id(id);
      if (!shop.IsNull()) table.add_shop_attributes(shop);
      table.add_asset(asset);
      // The table is still open here, so addMore may set numbers and offsets that exist already,
      // such as name and wearer, but can't create strings.
      addMore(table, name, wearer);
      return table.Finish();
    };
    WireBuilder all, alone;
    const auto table = add(all).Union();
    const auto among = fbs::item::CreateGameItemDescriptor(all, type, table);
    WriteFile(server, std::move(all).Finish(among));
    const auto single = add(alone);
    WriteFile(own, std::move(alone).Finish(single));
  }
};

// Puts whole descriptor files, as bytes, into one table, in the order of the list. They must have
// been written before, which is why the job names them as its sources.
void WriteTable(const std::vector<Path>& descriptors, const Path& result) {
  WireBuilder out;
  std::vector<Offset<fbs::misc::UBytes>> all;
  for (auto& file : descriptors) all.push_back(fbs::misc::CreateUBytes(out, out.Bytes(ReadText(file))));
  WriteFile(result, std::move(out).Finish(fbs::misc::CreateUBytesArray(out, out->CreateVector(all))));
}

// --- Movements and meshes come from the program that knows how people stand, walk and swing

void Bake(const CharacterSource& source, const Path& draw, const Path& result) {
  create_directories(result.parent_path());
  // The other program writes beside the result, and the rename at the end puts it in place only
  // after success. A failed run thus leaves an earlier result as it was.
  const auto unfinished = Path(result) += ".new";
  // This string and the words below must live until the process is started, as the two arrays only
  // point into them.
  std::string character = "CHARACTER=" + source.folder.string();
  std::string words[] = {"python3", draw.string(), "--bake", unfinished.string()};
  std::vector<char*> environment{character.data()}, arguments;
  for (char** variable = environ; *variable; ++variable) environment.push_back(*variable);
  for (auto& word : words) arguments.push_back(word.data());
  // Both arrays are passed without a length: the null pointer tells where they end.
  environment.push_back(nullptr);
  arguments.push_back(nullptr);
  pid_t process = 0;
  int status = 0;
  // posix_spawnp returns an error number instead of setting errno. The status is 0 only after a
  // normal exit with code 0, so an end by a signal counts as failure as well.
  if (posix_spawnp(&process, "python3", nullptr, nullptr, arguments.data(), environment.data()) != 0 ||
      waitpid(process, &status, 0) != process || status != 0) {
    throw Error(fmt::format("{} can't be baked", source.folder.string()));
  }
  std::filesystem::rename(unfinished, result);
}

// Large, and every movement needs it: it is read once.
class BakedFile {
 public:
  explicit BakedFile(Path path) : path(std::move(path)) {}
  // Jobs may call this at the same time: the first reads while the others wait. If reading throws,
  // the next call tries again. The bake must be done by then, and the reference is good as long as
  // this object lives.
  const OrderedJson& Read() {
    std::call_once(_once, [this] { _json = ReadJson(path); });
    return _json;
  }
  const Path path;

 private:
  std::once_flag _once;
  OrderedJson _json;
};

// --- What has to be done

class CharacterJobs {
 public:
  // Jobs capture a copy of this object, since AddPeople keeps it only for the call to Add. The
  // copies share one BakedFile, and so one reading of it.
  CharacterJobs(const Folders& folders, std::vector<Job>& jobs, CharacterSource source, Ref<const Catalogue> catalogue)
      : _folders(folders), _jobs(jobs), _source(std::move(source)), _catalogue(std::move(catalogue)),
        _skeleton(_source.folder / "skeleton.json"), _town(folders.Art / "town/items.json"), _closet(folders.Art / "town/closet.json"),
        _baked(std::make_shared<BakedFile>(folders.Results.parent_path() /
                                           fmt::format("generated/avatar/{}.json", _source.id))) {}

  void Add(std::vector<Path>& clothes, std::vector<Path>& emotes) {
    const auto movements = FilesBelow(_source.folder / "animations", ".json");
    const Path tools = _folders.Art / "avatar";
    std::vector<Path> drawn{tools / "draw", tools / "rig.py", tools / "bake.py", _source.palettes, _skeleton};
    drawn.insert(drawn.end(), movements.begin(), movements.end());
    // The folder of each facts file is a piece. AddPiece also appends the piece's files to what
    // the bake depends on, so the bake can be queued only after this loop.
    for (auto& facts : FilesBelow(_source.folder / "clothes", ".json")) AddPiece(facts.parent_path(), drawn, clothes);
    _jobs.push_back({.Sources = std::move(drawn), .Results = {_baked->path},
                     .Make = [=, *this] { Bake(_source, tools / "draw", _baked->path); }, .IsForeign = true});

    std::vector<std::string> own;
    for (auto& file : movements) {
      const auto name = file.stem().string();
      // What is sold has a bundle of its own. Rooms ask for some by name: these are always there.
      const bool isSold = IsHumanoid() && _catalogue->Sells(name);
      if (isSold) AddEmote(name, emotes);
      // A sold "emote-wave" would be in both places, a sold "dance-wave" only in its own bundle,
      // and one that isn't sold only in the skeleton. Pets sell none, so their skeletons have all
      // their movements.
      if (!isSold || name.starts_with("reaction-") || name.starts_with("emote-")) own.push_back(name);
    }
    AddSkeleton(std::move(own));
    if (IsHumanoid()) AddSizes();
  }

 private:
  // A prefix marks a pet: AddPeople gives each one its name and a dash.
  bool IsHumanoid() const { return _source.prefix.empty(); }

  void AddPiece(const Path& piece, std::vector<Path>& drawn, std::vector<Path>& clothes) {
    auto sources = FilesBelow(piece);
    // A piece can build on another, named by its folder below "clothes". The other's files count
    // as sources too, so that a change there renews this piece. Only one step is followed.
    if (const auto facts = ReadJson(piece / "piece.json"); facts.contains("like")) {
      std::ranges::copy(FilesBelow(_source.folder / "clothes" / facts.at("like")), std::back_inserter(sources));
    }
    // Before the shared files are added: the bake has its own list of those, and doesn't depend on
    // the two files of the town.
    std::ranges::copy(sources, std::back_inserter(drawn));
    sources.insert(sources.end(), {_skeleton, _source.palettes, _town, _closet});
    // From the last two folders: clothes/hair/bob gives "hair/bob", which ItemId turns into the
    // id.
    const auto id = _source.ItemId((piece.parent_path().filename() / piece.filename()).string());
    const DescriptorFiles files(_folders, id);
    clothes.push_back(files.own);
    _jobs.push_back({sources, files.All(), [=, *this] {
      const auto clothing = ReadClothing(_source, piece);
      Item item{id, clothing.name, WriteBundles(_folders, id, ".clothing", clothing.styles, AllSizes)};
      if (!IsHumanoid()) item.wearer = _source.id;
      files.Write<fbs::clothing::ClothingDescriptor>(
          GameItemDescriptorType::clothing_ClothingDescriptor, item, *_catalogue,
          [&](auto& table, auto name, auto wearer) {
            table.add_name(name);
            table.add_type(clothing.type);
            // Has to agree with the names from WriteBundles: with 3 styles, these end in _s0 to
            // _s2.
            table.add_number_of_styles(uint32_t(clothing.styles.size()));
            table.add_character_id(wearer);
          });
    }});
  }

  void AddEmote(const std::string& name, std::vector<Path>& emotes) {
    const DescriptorFiles files(_folders, name);
    emotes.push_back(files.own);
    // The baked file is a source, so this job has to wait for the bake before it calls Read.
    _jobs.push_back({{_baked->path, _skeleton, _town, _closet}, files.All(), [=, *this] {
      const auto contents = WriteAnimation(_source, _baked->Read(), name);
      const auto version = WriteBundles(_folders, name, ".asset", {contents}, OneSize);
      files.Write<fbs::emote::EmoteDescriptor>(
          GameItemDescriptorType::emote_EmoteDescriptor, {name, name, version}, *_catalogue,
          [](auto& table, auto name, auto) { table.add_name(name); });
    }});
  }

  // The animations are the names that Add has chosen; the sold ones that rooms don't ask for by
  // name are left out.
  void AddSkeleton(std::vector<std::string> animations) {
    const DescriptorFiles files(_folders, _source.id);
    _jobs.push_back({{_baked->path, _skeleton, _source.palettes, _town, _closet}, files.All(), [=, *this] {
      const auto contents = WriteSkeleton(_source, _baked->Read(), animations);
      const auto version = WriteBundles(_folders, _source.id, ".json", {contents}, OneSize);
      Ship(_folders, _source.id, 0, ".json", contents);  // for when nobody has told the version yet
      files.Write<fbs::character::CharacterDescriptor>(
          GameItemDescriptorType::character_CharacterDescriptor, {_source.id, _source.id, version}, *_catalogue,
          [](auto& table, auto name, auto) { table.add_species_name(name); });
    }});
  }

  void AddSizes() {
    // The names of the sizes are known only after the bake, so the job can't list its files as
    // results. This empty file stands for them.
    const auto done = _folders.Shipped.parent_path() / "generated/avatar/sizes.stamp";
    _jobs.push_back({{_baked->path}, {done}, [=, *this] {
      // A copy, because the baked JSON is shared with other jobs and mustn't get the extra entry.
      auto sizes = _baked->Read().at("sizes");
      sizes["default"] = OrderedJson::object();
      for (auto& [name, factors] : sizes.items()) {
        Ship(_folders, "humanoid-size-" + name, 0, ".clothing", WriteSize(factors));
      }
      // Last, so that the stamp isn't renewed if one of the sizes fails.
      WriteFile(done, "");
    }});
  }

  // Members are initialized in this order, and the skeleton's path and the baked file are made
  // from _source, so it must stay before them.
  const Folders _folders;
  std::vector<Job>& _jobs;
  const CharacterSource _source;
  const Ref<const Catalogue> _catalogue;
  const Path _skeleton, _town, _closet;
  const Ref<BakedFile> _baked;
};

// What newcomers can choose from, in the forms in which the client reads it.
void WriteNewcomers(const CharacterSource& source, const Path& plaza, const Path& creator) {
  constexpr std::string_view faces[] = {"body", "eyes", "brows", "nose", "mouth", "lashes", "freckles", "blush", "beard"};
  const auto people = ReadJson(source.folder / "newcomers.json");
  // Filled by read as a side effect, each id once and sorted. It is complete only after both the
  // plaza and the creator looks have been read.
  std::set<std::string> worn;
  struct Look {
    // Arrays from the start, so that a look without hair is written as [] and not as null.
    OrderedJson all = OrderedJson::array(), face = all, hair = all, clothes = all;
  };
  auto read = [&](const OrderedJson& written) {
    Look look;
    for (auto& piece : written.at("Clothing")) {
      // The type is what comes before the first dash: "body-flesh" gives "body", which is among
      // the faces. An id without a dash is its own type.
      const auto id = piece.at("Id").get<std::string>(), type = id.substr(0, id.find('-'));
      worn.insert(id);
      const bool isFace = std::ranges::find(faces, type) != std::end(faces);
      const OrderedJson item{{"item_id", id}, {"active_palette", piece.at("Color")}};
      look.all.push_back(item);
      (isFace ? look.face : type == "hair" ? look.hair : look.clothes).push_back(item);
    }
    return look;
  };
  OrderedJson square, parts;
  for (auto& person : people.at("plaza")) {
    square["outfits"].push_back({{"outfit", read(OrderedJson::parse(WriteLook(source, person))).all}});
  }
  for (auto* gender : {"male", "female"}) {
    for (const std::string name : people.at(gender)) {
      // Reads a look that another job has written beside the plaza file, so the looks must be
      // finished first.
      const auto look = read(ReadJson(plaza.parent_path() / "looks" / (name + ".json")));
      // The three lists grow together: the same index in hair, face and clothes belongs to the
      // same person.
      parts["hair"][gender].push_back(look.hair);
      parts["face"][gender].push_back(look.face);
      parts["clothes"][gender].push_back(look.clothes);
    }
  }
  // Both files get the same inventory, with everything worn in either of them.
  for (auto* items : {&square, &parts}) {
    (*items)[items == &square ? "plaza_inventory" : "creator_inventory"] = worn;
    (*items)["default_inventory"] = {"body-flesh"};
    (*items)["default_emotes"] = people.at("emotes");
  }
  WriteFile(plaza, square.dump());
  WriteFile(creator, parts.dump());
}

}  // namespace

void AddPeople(const Folders& folders, std::vector<Job>& jobs) {
  const Path art = folders.Art / "avatar";
  const auto catalogue = std::make_shared<const Catalogue>(folders.Art);
  const CharacterSource people{art, art / "palettes.json", "Humanoid", ""};
  std::vector<Path> clothes, emotes;
  CharacterJobs(folders, jobs, people, catalogue).Add(clothes, emotes);
  // Only folders are pets. A folder "cat" has the id "cat" and the prefix "cat-", and uses the
  // palettes of the people.
  for (auto& entry : std::filesystem::directory_iterator(art / "pets")) {
    if (!entry.is_directory()) continue;
    const auto name = entry.path().filename().string();
    CharacterJobs(folders, jobs, {entry.path(), people.palettes, name, name + "-"}, catalogue).Add(clothes, emotes);
  }
  // Must come after all characters, as each job takes a copy of its list as it is now. The emotes
  // are those of people only.
  for (auto [name, sources] : {std::pair("avatar_items.fb", &clothes), {"emotes.fb", &emotes}}) {
    const Path table = folders.Shipped / "cdn/item-descriptors/en" / name;
    jobs.push_back({*sources, {table}, [=, files = *sources] { WriteTable(files, table); }});
  }
  std::vector<Path> looks;
  for (auto& file : FilesBelow(art / "looks", ".json")) {
    // A look depends on the facts of all clothes, whichever it wears, so a change to one of them
    // renews every look.
    auto sources = FilesBelow(art / "clothes", ".json");
    sources.insert(sources.end(), {file, art / "skeleton.json"});
    looks.push_back(folders.Shipped / "cdn/looks" / file.filename());
    jobs.push_back({sources, {looks.back()}, [=, look = looks.back()] { WriteFile(look, WriteLook(people, ReadJson(file))); }});
  }
  const Path plaza = folders.Shipped / "cdn/plaza-items.json", creator = folders.Shipped / "cdn/creator-items.json";
  // The list of results now serves as the sources of the last job, which therefore waits for all
  // looks.
  looks.push_back(art / "newcomers.json");
  jobs.push_back({looks, {plaza, creator}, [=] { WriteNewcomers(people, plaza, creator); }});
}

}  // namespace Vaziza::Content
