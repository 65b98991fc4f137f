#pragma once
#include "ClothesBuilder.h"
#include <map>

// People and dresses from a text file, with one piece of clothing a line.
class People
{
public:
    struct Person
    {
        std::string name, rig; // the rig is man, woman or wolfman
        std::vector<std::string> lines;
    };

    explicit People(const std::string& path);
    const std::vector<Person>& All() const { return _people; }
    const Person& Find(const std::string& name) const;
    // Makes the body in a dress; an empty name means the person's own dress. Hair is a separate model, as the game can
    // change it: hair="long #4A3023".
    SkinnedMesh Body(const Rig& rig, const Person& person, const std::string& dress) const;
    SkinnedMesh Hair(const Rig& rig, const Person& person, const std::string& hair) const;
    // Makes body and hair of a person who never changes clothes, with a weapon in the right hand, or a bow in the left
    // one. An empty weapon name means none.
    SkinnedMesh Whole(const Rig& rig, const Person& person, const std::string& dress,
                      const std::string& weaponName) const;

private:
    std::vector<std::string> LinesOf(const Person& person, const std::string& dress) const;
    static ClothesBuilder BuilderFor(SkinnedMesh& mesh, const Rig& rig, const Person& person);
    std::vector<Person> _people;
    std::map<std::string, std::vector<std::string>> _dresses; // their lines by name
};
