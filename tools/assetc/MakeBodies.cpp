#include "Steps.h"
#include "animation/AnimationClip.h"
#include "bodies/Creatures.h"
#include "bodies/FigureFile.h"
#include "bodies/Gear.h"
#include "bodies/GearFile.h"
#include "bodies/People.h"
#include "bodies/Races.h"
#include "races/RaceTimings.h"
#include <fmt/format.h>

using namespace Platform;

namespace
{
// The contents of all text files. The functions that make assets share it.
class BodyTexts
{
public:
    explicit BodyTexts(const std::filesystem::path& folder) : people((folder / "people.txt").string()), _folder(folder)
    {
    }

    const Rig& GetRig(const std::string& name)
    {
        if (const auto found = _rigs.find(name); found != _rigs.end()) return found->second;
        return _rigs.emplace(name, Rig::Read((_folder / "rigs" / (name + ".txt")).string())).first->second;
    }
    const Rig& GetRig(const std::string& name, float size)
    {
        if (size == 1) return GetRig(name);
        const auto [rig, isNew] = _rigs.try_emplace(ScaledName(name, size), GetRig(name));
        if (isNew) rig->second.Scale(size);
        return rig->second;
    }
    static std::string ScaledName(const std::string& rig, float size)
    {
        return size == 1 ? rig : fmt::format("{}-{}", rig, size);
    }
    const MotionBook& GetMotions(const std::string& folder)
    {
        const auto [book, isNew] = _books.try_emplace(folder);
        if (isNew) book->second.Read((_folder / "motions" / folder).string());
        return book->second;
    }

    const People people;
    std::vector<Race> races;
    ClipCache clipCache;

private:
    const std::filesystem::path _folder;
    std::map<std::string, Rig> _rigs;
    std::map<std::string, MotionBook> _books;
};

const Creature& FindCreature(const std::string& name)
{
    for (const Creature& creature : Creatures())
        if (creature.name == name) return creature;
    throw std::runtime_error(fmt::format("no creature is called \"{}\"", name));
}

SkinnedMesh MakeCreature(const Creature& creature, const Rig& rig)
{
    CreatureSkin skin(rig);
    creature.add(skin);
    return skin.MakeMesh();
}

std::string WriteClip(const Rig& rig, const Clip& clip)
{
    std::vector<AnimationClip::Track> tracks;
    for (const Clip::Track& from : clip.tracks)
    {
        AnimationClip::Track& track = tracks.emplace_back(Skeleton::KeyOf(rig.bones[size_t(from.bone)].gameName));
        for (const glm::quat& rotation : from.rotations)
            track.rotations.push_back(Rig::ToGameAxes(rotation));
        for (const glm::vec3& offset : from.offsets)
            track.offsets.push_back(Rig::ToGameAxes(offset));
    }
    return AnimationClip(clip.length, clip.loops, tracks).Write();
}

// Adds the models of a file with lines such as `item/weapon/sword_1 sword steel=#C4CEDA`. Addresses that end in .tree
// are those of trees for feasts, which stand on the ground.
void AddGear(AssetBuild& build, const std::filesystem::path& source)
{
    ReadLines(source.string(), [&](WordReader& line) {
        const std::string address = line.ReadWord(), description = line.ReadRest();
        if (address.ends_with(".tree"))
            build.Add({address, "model", {source}, description, [description] { return WriteObject(description); }});
        else
            build.Add(
                {address + ".glb", "model", {source}, description, [description] { return WriteGear(description); }});
    });
}

// Adds all assets of the races. The lambdas run later, on any thread. Each has a copy of `_texts`, which keeps the
// races and rigs alive that it refers to.
class RaceAssets
{
public:
    RaceAssets(AssetBuild& build, std::shared_ptr<BodyTexts> texts, std::vector<std::filesystem::path> sources)
        : _build(build), _texts(std::move(texts)), _sources(std::move(sources))
    {
    }

    void Add(const Race& race)
    {
        const std::string rigName = RigNameOf(race), scaledRigName = BodyTexts::ScaledName(rigName, race.size);
        const Rig& rig = _texts->GetRig(rigName, race.size);
        const MotionBook& book = _texts->GetMotions(race.motionFolder);
        if (!race.person.empty())
            AddPerson(race, _texts->GetRig(rigName), rig);
        else if (!race.object.empty())
            AddBody(race, "body", rig, [&race] { return MakeObject(WordReader(race.object)); });
        else
            AddBody(race, "body", rig, [&rig, &race] { return MakeCreature(FindCreature(race.creature), rig); });
        AddClips(race, scaledRigName, rig, book);
        _build.Add({fmt::format("RaceData/{}.asset", race.path),
                    "race",
                    _sources,
                    {},
                    [texts = _texts, scaledRigName, &race, &rig, &book] {
                        return WriteRace({race, scaledRigName, rig, book, texts->clipCache});
                    }});
        _timings.push_back([texts = _texts, scaledRigName, &race, &rig, &book] {
            return WriteRaceTiming({race, scaledRigName, rig, book, texts->clipCache});
        });
    }

    // Adds the file with the speeds and attack timings of all races.
    void AddTimings()
    {
        _build.Add({VuriZaz::RaceTimings::Address, "", _sources, {}, [timings = _timings] {
                        std::string text = "<paces>\n";
                        for (const auto& timing : timings)
                            text += timing();
                        return text + "</paces>\n";
                    }});
    }

private:
    std::string RigNameOf(const Race& race) const
    {
        if (!race.object.empty()) return "thing";
        return race.person.empty() ? FindCreature(race.creature).rig : _texts->people.Find(race.person).rig;
    }

    void AddBody(const Race& race, const std::string& name, const Rig& rig, std::function<SkinnedMesh()> make)
    {
        _build.Add({fmt::format("{}/{}.glb", race.path, name), "model", _sources, name,
                    [texts = _texts, name, &rig, make] { return WriteFigure(name, rig, make()); }});
    }

    // Adds the armours and hairstyles of a player's class, or the whole body of an NPC.
    void AddPerson(const Race& race, const Rig& unscaledRig, const Rig& rig)
    {
        const People& people = _texts->people;
        const People::Person& person = people.Find(race.person);
        // Only player classes have these, and their size is 1: `rig` isn't scaled.
        for (const Race::Variant& shape : race.shapes)
            AddBody(race, fmt::format("shape_{}", shape.number), rig,
                    [&people, &rig, &person, shape] { return people.Body(rig, person, shape.description); });
        for (const Race::Variant& hair : race.hairs)
            AddBody(race, fmt::format("hair_{}", hair.number), rig,
                    [&people, &rig, &person, hair] { return people.Hair(rig, person, hair.description); });
        const auto makeWhole = [&people, &unscaledRig, &person, &race] {
            // Scaled at the end: on a scaled rig, heads would keep their size and clothes their width.
            SkinnedMesh mesh = people.Whole(unscaledRig, person, race.dress, race.weapon);
            mesh.Scale(race.size);
            return mesh;
        };
        if (!race.isPlayerClass) AddBody(race, "body", rig, makeWhole);
        if (!race.secondAddress.empty())
            _build.Add({race.secondAddress, "model", _sources, {}, [texts = _texts, &rig, makeWhole] {
                            return WriteFigure("body", rig, makeWhole());
                        }});
    }

    void AddClips(const Race& race, const std::string& rigName, const Rig& rig, const MotionBook& book)
    {
        for (const auto& [use, motion] : MotionsOf(race, book))
        {
            const std::string address = ClipAddress(rigName, motion->name);
            if (!_clips.insert(address).second) continue; // another race has added it
            _build.Add({address, "clip", _sources, {}, [texts = _texts, rigName, &rig, motion = motion] {
                            return WriteClip(rig, texts->clipCache.Get(rigName, rig, *motion));
                        }});
        }
    }

    AssetBuild& _build;
    const std::shared_ptr<BodyTexts> _texts;
    const std::vector<std::filesystem::path> _sources;
    std::set<std::string> _clips; // addresses
    std::vector<std::function<std::string()>> _timings;
};
}

void MakeBodies(AssetBuild& build)
{
    if (!std::filesystem::exists(build.Path("bodies"))) return;
    const auto texts = std::make_shared<BodyTexts>(build.Path("bodies"));
    std::vector<std::filesystem::path> sources; // a change may affect all assets, as motions can copy each other
    for (const std::string& file : build.Take("bodies"))
    {
        sources.push_back(build.Path(file));
        if (file == "bodies/gear.txt") AddGear(build, sources.back());
        if (!file.starts_with("bodies/races/")) continue;
        const std::vector<Race> races = ReadRaces(build.Path(file).string());
        texts->races.insert(texts->races.end(), races.begin(), races.end());
    }
    RaceAssets assets(build, texts, sources);
    for (const Race& race : texts->races)
        assets.Add(race);
    assets.AddTimings();
}
