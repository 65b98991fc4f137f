#include "People.h"
#include "Dress.h"
#include <fmt/format.h>

People::People(const std::string& path)
{
    std::vector<std::string>* lines = nullptr;
    ReadLines(path, [&](Words& line) {
        const std::string kind = line.Take();
        if (kind == "dress")
            lines = &_dresses[line.Take()];
        else if (kind == "person")
        {
            const std::string name = line.Take();
            _people.push_back({name, line.Take(), {}});
            lines = &_people.back().lines;
        }
        else if (!lines)
            throw std::runtime_error("neither dress nor person has begun");
        else
        {
            std::string text = kind;
            while (!line.Done())
                text += ' ' + line.Take();
            lines->push_back(std::move(text));
        }
    });
}

const People::Person& People::Find(const std::string& name) const
{
    for (const Person& person : _people)
        if (person.name == name) return person;
    throw std::runtime_error(fmt::format("nobody is called \"{}\"", name));
}

Dresser People::DresserOf(SkinnedMesh& mesh, const Rig& rig, const Person& person)
{
    const auto kind = person.rig == "woman"     ? Dresser::Kind::Woman
                      : person.rig == "wolfman" ? Dresser::Kind::Wolfman
                                                : Dresser::Kind::Man;
    std::string skin;
    for (const std::string& text : person.lines)
        if (Words line(text); line.Take("skin")) skin = line.Take();
    return {mesh, rig, kind, ColourOf(skin, Platform::Colour::Hex(0xD9A883))};
}

std::vector<std::string> People::LinesOf(const Person& person, const std::string& dress) const
{
    std::vector<std::string> all = person.lines;
    std::string name = dress;
    for (const std::string& text : person.lines)
        if (Words line(text); line.Take("wears") && name.empty()) name = line.Take();
    const auto found = _dresses.find(name);
    if (found == _dresses.end()) throw std::runtime_error(fmt::format("no dress is called \"{}\"", name));
    all.insert(all.end(), found->second.begin(), found->second.end());
    return all;
}

SkinnedMesh People::Body(const Rig& rig, const Person& person, const std::string& dress) const
{
    SkinnedMesh mesh;
    Dresser dresser = DresserOf(mesh, rig, person);
    for (const std::string& text : LinesOf(person, dress))
    {
        Words line(text);
        if (line.Take("skin") || line.Take("wears") || line.Take("hair")) continue;
        if (line.Take("face"))
            dresser.Head(line);
        else if (!dresser.Add(line))
            throw std::runtime_error(fmt::format("nobody wears \"{}\"", text));
    }
    return mesh;
}

SkinnedMesh People::Hair(const Rig& rig, const Person& person, const std::string& hair) const
{
    SkinnedMesh mesh;
    if (Words line(hair); !DresserOf(mesh, rig, person).Hair(line))
        throw std::runtime_error(fmt::format("there is no hair like \"{}\"", hair));
    return mesh;
}

SkinnedMesh People::Whole(const Rig& rig, const Person& person, const std::string& dress,
                          const std::string& holds) const
{
    SkinnedMesh mesh = Body(rig, person, dress);
    std::string hair;
    for (const std::string& text : LinesOf(person, dress)) // a helmet in the dress replaces the hair
        if (text.starts_with("hair ")) hair = text.substr(5);
    mesh.Join(Hair(rig, person, hair), glm::vec3(0), {});
    if (holds.empty()) return mesh;
    const bool isBow = holds == "bow";
    const int hand = rig.Find(isBow ? "WeaponL" : "WeaponR");
    SkinnedMesh weapon = MakeWeapon(Words(holds));
    if (isBow)
    {
        const auto [lower, upper] = BowTips(weapon);
        weapon.Tube(lower, upper, 0.005f, 0.005f, BowStringColour, BowStringColour, {}, 4);
    }
    mesh.Join(weapon, rig.bones[size_t(hand)].place, hand);
    return mesh;
}
