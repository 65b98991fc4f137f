#include "Steps.h"
#include "animation/AnimationClip.h"
#include "bodies/Creatures.h"
#include "bodies/FigureFile.h"
#include "bodies/Gear.h"
#include "bodies/People.h"
#include "bodies/Races.h"
#include "drawing/Model.h"
#include "races/RaceTimings.h"
#include "runtime/Transform.h"
#include <fmt/format.h>
#include <glm/geometric.hpp>

using namespace Platform;

namespace
{
// The contents of all text files. Products that are made from them keep it alive.
struct Workshop
{
    explicit Workshop(const std::filesystem::path& folder) : _folder(folder), people((folder / "people.txt").string())
    {
    }

    const Rig& RigOf(const std::string& name)
    {
        const auto found = _rigs.find(name);
        return found != _rigs.end()
                   ? found->second
                   : _rigs.emplace(name, Rig::Read((_folder / "rigs" / (name + ".txt")).string())).first->second;
    }
    const Rig& RigOf(const std::string& name, float size)
    {
        if (size == 1) return RigOf(name);
        const auto [rig, isNew] = _rigs.try_emplace(fmt::format("{}-{}", name, size), RigOf(name));
        if (isNew) rig->second.Scale(size);
        return rig->second;
    }
    const MotionBook& BookOf(const std::string& name)
    {
        const auto [book, isNew] = _books.try_emplace(name);
        if (isNew) book->second.Read((_folder / "motions" / name).string());
        return book->second;
    }

private:
    const std::filesystem::path _folder;
    std::map<std::string, Rig> _rigs;
    std::map<std::string, MotionBook> _books;

public:
    const People people;
    std::vector<Race> races;
    ClipCache clipCache;
};

std::string WriteClip(const Rig& rig, const Clip& clip)
{
    std::vector<AnimationClip::Track> tracks;
    for (const Clip::Track& from : clip.tracks)
    {
        AnimationClip::Track& track = tracks.emplace_back(Skeleton::KeyOf(rig.bones[size_t(from.bone)].gameName));
        for (const glm::quat& turn : from.rotations)
            track.rotations.push_back(Rig::ToGameAxes(turn));
        for (const glm::vec3& move : from.offsets)
            track.offsets.push_back(Rig::ToGameAxes(move));
    }
    return AnimationClip(clip.length, clip.loops, tracks).Write();
}

const Creature& FindCreature(const std::string& name)
{
    for (const Creature& creature : Creatures())
        if (creature.name == name) return creature;
    throw std::runtime_error(fmt::format("no creature is called \"{}\"", name));
}

SkinnedMesh CreatureMesh(const Creature& creature, const Rig& rig)
{
    CreatureSkin skin(rig);
    creature.add(skin);
    return skin.MakeMesh();
}

// Makes gear without bones, turned like the bodies.
Model::Part GearPart(const std::string& name, const SkinnedMesh& mesh)
{
    Model::Part part{.name = name};
    for (const bool glows : {false, true})
    {
        std::vector<MeshVertex> vertices;
        for (const SkinnedVertex& corner : mesh.Corners())
            if (corner.glows == glows)
            {
                const glm::vec3 normal = Rig::ToGameAxes(corner.normal) * 127.0f;
                vertices.push_back({Rig::ToGameAxes(corner.position),
                                    {int8_t(normal.x), int8_t(normal.y), int8_t(normal.z), 0},
                                    corner.colour});
            }
        std::vector<uint32_t> indices;
        for (uint32_t i = 0; i < vertices.size(); ++i)
            indices.push_back(i);
        if (!vertices.empty())
            part.primitives.push_back(
                {std::make_shared<Mesh>("Gear", std::move(vertices), std::move(indices)),
                 std::make_shared<Material>(
                     Material{.name = glows ? "Glow" : "Alive", .glows = glows, .rim = glows ? 0.0f : 1.0f})});
    }
    return part;
}

// Adds a bowstring of two halves, each 1 unit long. The game stretches them: actors/BowString.h.
void AddBowString(Model& model, const SkinnedMesh& bow)
{
    const auto [lower, upper] = BowTips(bow);
    const glm::vec3 middle = Rig::ToGameAxes((lower + upper) * 0.5f);
    SkinnedMesh thread;
    thread.Glows = true; // too thin for a shaded side
    thread.Tube({0, 0, 0}, {0, 0, -1}, 0.005f, 0.005f, BowStringColour, BowStringColour, {}, 4);
    for (const auto& [name, tip] :
         {std::pair("StringUpper", Rig::ToGameAxes(upper)), std::pair("StringLower", Rig::ToGameAxes(lower))})
    {
        Model::Part part = GearPart(name, thread);
        part.position = tip;
        part.rotation = LookRotation(middle - tip);
        part.scale.z = glm::distance(middle, tip);
        model.parts.push_back(part);
    }
    Model::Part arrow = GearPart("Arrow", MakeWeapon(WordReader("arrow")));
    arrow.position = middle;
    arrow.rotation = LookRotation({0, 1, 0});
    model.parts.push_back(arrow);
}

std::string WriteGear(const std::string& what)
{
    Model model;
    const SkinnedMesh mesh = MakeWeapon(WordReader(what));
    model.parts.push_back(GearPart("Gear", mesh));
    if (what.starts_with("rod")) // the fishing line begins at y = 2.8 of this part
        model.parts.push_back({.name = "Cylinder01 1",
                               .position = {0, 0, 0.3f},
                               .rotation = glm::angleAxis(-glm::half_pi<float>(), glm::vec3(1, 0, 0))});
    if (what.starts_with("bow ")) AddBowString(model, mesh);
    return WriteModel(model);
}

std::string WriteTree(const std::string& what)
{
    Model model;
    model.parts.push_back(GearPart("Gear", MakeObject(WordReader(what))));
    return WriteModel(model);
}

// `gear item/weapon/sword_1 sword steel=#C4CEDA`
void AddGear(AssetBuild& build, const std::filesystem::path& source)
{
    ReadLines(source.string(), [&](WordReader& line) {
        std::string address = line.ReadWord();
        const bool isTree = address.ends_with(".tree");
        if (!isTree) address += ".glb";
        std::string what;
        while (!line.IsAtEnd())
            what += line.ReadWord() + ' ';
        build.Add(
            {address, "model", {source}, what, [what, isTree] { return isTree ? WriteTree(what) : WriteGear(what); }});
    });
}
}

// Adds the clothes and hair of a player's class, or the whole body of an NPC.
static void AddPerson(AssetBuild& build, const std::vector<std::filesystem::path>& sources,
                      const std::shared_ptr<Workshop>& shop, const Race& race, const auto& addBody)
{
    const std::string& skeleton = shop->people.Find(race.person).rig;
    const Rig &usual = shop->RigOf(skeleton), &rig = shop->RigOf(skeleton, race.size);
    const People::Person& person = shop->people.Find(race.person);
    for (const Race::Variant& look : race.shapes)
        addBody(fmt::format("shape_{}", look.number),
                [shop, &rig, &person, look] { return shop->people.Body(rig, person, look.description); });
    for (const Race::Variant& look : race.hairs)
        addBody(fmt::format("hair_{}", look.number),
                [shop, &rig, &person, look] { return shop->people.Hair(rig, person, look.description); });
    const auto whole = [shop, &usual, &person, &race] {
        SkinnedMesh mesh = shop->people.Whole(usual, person, race.dress, race.weapon);
        mesh.Scale(race.size);
        return mesh;
    };
    if (!race.isPlayerClass) addBody("body", whole);
    if (!race.secondAddress.empty())
        build.Add({race.secondAddress, "model", sources, {}, [shop, &rig, whole] {
                       return WriteFigure("body", rig, whole());
                   }});
}

void MakeBodies(AssetBuild& build)
{
    if (!std::filesystem::exists(build.Path("bodies"))) return;
    const auto shop = std::make_shared<Workshop>(build.Path("bodies"));
    std::vector<std::filesystem::path> sources; // a change may affect all, as motions can begin like each other
    for (const std::string& file : build.Take("bodies"))
    {
        sources.push_back(build.Path(file));
        if (file == "bodies/gear.txt") AddGear(build, sources.back());
        if (!file.starts_with("bodies/races/")) continue;
        const auto more = ReadRaces(build.Path(file).string());
        shop->races.insert(shop->races.end(), more.begin(), more.end());
    }
    std::set<std::string> clips;
    std::vector<std::function<std::string()>> timings;
    for (const Race& race : shop->races)
    {
        const std::string skeleton = !race.object.empty()   ? "thing"
                                     : !race.person.empty() ? shop->people.Find(race.person).rig
                                                            : FindCreature(race.creature).rig;
        const std::string rigName = race.size == 1 ? skeleton : fmt::format("{}-{}", skeleton, race.size);
        const Rig& rig = shop->RigOf(skeleton, race.size);
        const MotionBook& book = shop->BookOf(race.motionFolder);
        const auto addBody = [&](const std::string& name, std::function<SkinnedMesh()> make) {
            build.Add({fmt::format("{}/{}.glb", race.path, name), "model", sources, name,
                       [shop, name, &rig, make] { return WriteFigure(name, rig, make()); }});
        };
        if (!race.person.empty())
            AddPerson(build, sources, shop, race, addBody);
        else if (!race.object.empty())
            addBody("body", [shop, &race] { return MakeObject(WordReader(race.object)); });
        else
            addBody("body", [shop, &rig, &race] { return CreatureMesh(FindCreature(race.creature), rig); });

        for (const auto& [use, motion] : MotionsOf(race, book))
            if (const std::string address = ClipAddress(rigName, motion->name); clips.insert(address).second)
                build.Add({address, "clip", sources, {}, [shop, rigName, &rig, motion = motion] {
                               return WriteClip(rig, shop->clipCache.Get(rigName, rig, *motion));
                           }});
        build.Add(
            {fmt::format("RaceData/{}.asset", race.path), "race", sources, {}, [shop, rigName, &race, &rig, &book] {
                 return WriteRace({race, rigName, rig, book, shop->clipCache});
             }});
        timings.push_back([shop, rigName, &race, &rig, &book] {
            return WriteRaceTiming({race, rigName, rig, book, shop->clipCache});
        });
    }
    build.Add({VuriZaz::RaceTimings::Address, "", sources, {}, [timings] {
                   std::string text = "<paces>\n";
                   for (const auto& timing : timings)
                       text += timing();
                   return text + "</paces>\n";
               }});
}
