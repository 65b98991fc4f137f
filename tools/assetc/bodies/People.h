#pragma once
#include "Dress.h"
#include <map>

// People from a text file, with their clothes, one piece per line.
class People
{
public:
    struct Person
    {
        std::string name, rig; // man, woman, wolfman
        std::vector<std::string> lines;
    };

    explicit People(const std::string& path);
    const std::vector<Person>& All() const { return _people; }
    const Person& Find(const std::string& name) const;
    // `dress` replaces the person's own one. Hair is a separate model, as the game can change it: hair="long #4A3023".
    SkinnedMesh Body(const Rig& rig, const Person& person, const std::string& dress) const;
    SkinnedMesh Hair(const Rig& rig, const Person& person, const std::string& hair) const;
    // Body and hair of a person who never changes clothes, with a weapon in the right hand, or a bow in the left one.
    SkinnedMesh Whole(const Rig& rig, const Person& person, const std::string& dress, const std::string& holds) const;

private:
    std::vector<std::string> LinesOf(const Person& person, const std::string& dress) const;
    static Dresser DresserOf(SkinnedMesh& mesh, const Rig& rig, const Person& person);
    std::vector<Person> _people;
    std::map<std::string, std::vector<std::string>> _dresses;
};

// Gear: a kind and its colours, `sword steel=#C4CEDA trim=#C79A4E gem=#8FE0D0 size=1.1`. The grip is at the origin, the
// blade points along +z, its edge and an arrow's way along -y.
struct GearTones
{
    Platform::Colour steel = Platform::Colour::Hex(0xC4CEDA), trim = Platform::Colour::Hex(0xC79A4E),
                     grip = Platform::Colour::Hex(0x4A3024), wood = Platform::Colour::Hex(0x6B4A30),
                     cloth = Platform::Colour::Hex(0x9C3B35);
};
SkinnedMesh MakeWeapon(Words line);
std::pair<glm::vec3, glm::vec3> BowTips(const SkinnedMesh& bow); // where its string is tied: below and above
inline constexpr Platform::Colour BowStringColour{236, 226, 200};

// Makes an object that never moves, such as `flag #9C3B35`. It stands on the ground.
SkinnedMesh MakeThing(Words line);
