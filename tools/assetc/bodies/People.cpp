#include "People.h"
#include "Gear.h"
#include <fmt/format.h>

People::People(const std::string& path)
{
    std::vector<std::string>* lines = nullptr; // of the dress or person that has begun last
    ReadLines(path, [&](WordReader& line) {
        const std::string kind = line.ReadWord();
        if (kind == "dress")
            lines = &_dresses[line.ReadWord()];
        else if (kind == "person")
        {
            const std::string name = line.ReadWord();
            _people.push_back({name, line.ReadWord(), {}});
            lines = &_people.back().lines;
        }
        else if (!lines)
            throw std::runtime_error("neither dress nor person has begun");
        else
            lines->push_back(kind + ' ' + line.ReadRest());
    });
}

const People::Person& People::Find(const std::string& name) const
{
    for (const Person& person : _people)
        if (person.name == name) return person;
    throw std::runtime_error(fmt::format("nobody is called \"{}\"", name));
}

ClothesBuilder People::BuilderFor(SkinnedMesh& mesh, const Rig& rig, const Person& person)
{
    const auto kind = person.rig == "woman"     ? ClothesBuilder::Kind::Woman
                      : person.rig == "wolfman" ? ClothesBuilder::Kind::Wolfman
                                                : ClothesBuilder::Kind::Man;
    std::string skin;
    for (const std::string& text : person.lines)
        if (WordReader line(text); line.Accept("skin")) skin = line.ReadWord();
    return {mesh, rig, kind, ParseColour(skin, Platform::Colour::Hex(0xD9A883))};
}

std::vector<std::string> People::LinesOf(const Person& person, const std::string& dress) const
{
    std::vector<std::string> lines = person.lines;
    std::string name = dress;
    for (const std::string& text : person.lines)
        if (WordReader line(text); line.Accept("wears") && name.empty()) name = line.ReadWord();
    const auto found = _dresses.find(name);
    if (found == _dresses.end()) throw std::runtime_error(fmt::format("no dress is called \"{}\"", name));
    lines.insert(lines.end(), found->second.begin(), found->second.end());
    return lines;
}

SkinnedMesh People::Body(const Rig& rig, const Person& person, const std::string& dress) const
{
    SkinnedMesh mesh;
    ClothesBuilder builder = BuilderFor(mesh, rig, person);
    for (const std::string& text : LinesOf(person, dress))
    {
        WordReader line(text);
        if (line.Accept("skin") || line.Accept("wears") || line.Accept("hair")) continue;
        if (line.Accept("face"))
            builder.AddHead(line);
        else if (!builder.AddPiece(line))
            throw std::runtime_error(fmt::format("nobody wears \"{}\"", text));
    }
    return mesh;
}

SkinnedMesh People::Hair(const Rig& rig, const Person& person, const std::string& hair) const
{
    SkinnedMesh mesh;
    if (WordReader line(hair); !BuilderFor(mesh, rig, person).AddHair(line))
        throw std::runtime_error(fmt::format("there is no hair like \"{}\"", hair));
    return mesh;
}

SkinnedMesh People::Whole(const Rig& rig, const Person& person, const std::string& dress,
                          const std::string& weaponName) const
{
    SkinnedMesh mesh = Body(rig, person, dress);
    std::string hair;
    for (const std::string& text : LinesOf(person, dress)) // a helmet in the dress replaces the hair
        if (text.starts_with("hair ")) hair = text.substr(5);
    mesh.Append(Hair(rig, person, hair), glm::vec3(0), {});
    if (weaponName.empty()) return mesh;
    const bool isBow = weaponName == "bow";
    const int hand = rig.Find(isBow ? "WeaponL" : "WeaponR");
    SkinnedMesh weapon = MakeWeapon(WordReader(weaponName));
    if (isBow)
    {
        const auto [lower, upper] = BowTips(weapon);
        weapon.Glows = true; // the string is too thin for a shaded side
        weapon.Tube(lower, upper, 0.005f, 0.005f, BowStringColour, BowStringColour, {}, 4);
    }
    mesh.Append(weapon, rig.bones[size_t(hand)].position, hand);
    return mesh;
}
