#include "Rig.h"
#include "WordReader.h"
#include <algorithm>
#include <filesystem>
#include <fmt/format.h>
#include <glm/trigonometric.hpp>
#include <stdexcept>

namespace
{
// Names of the body's bones have blanks, those of attachment points for gear underscores: "Bip01 R Hand",
// "equip_right_hand". The text file has underscores in both.
std::string ReadGameName(std::string word)
{
    if (word.starts_with("Bip01")) std::replace(word.begin(), word.end(), '_', ' ');
    return word;
}

// Adds a bone, or changes the one with that name.
void ReadBone(WordReader& line, Rig& rig)
{
    const std::string name = line.ReadWord();
    if (!rig.Has(name)) rig.bones.push_back({.name = name, .gameName = name});
    Rig::Bone& bone = rig.bones[size_t(rig.Find(name))];
    if (line.IsNumberNext()) bone.position = line.ReadVector();
    if (const std::string parent = line.TakeOption("on"); !parent.empty()) bone.parent = rig.Find(parent);
    if (const std::string gameName = line.TakeOption("game"); !gameName.empty()) bone.gameName = ReadGameName(gameName);
    if (const glm::vec3 degrees = line.TakeOption("turn", glm::vec3(0)); degrees != glm::vec3(0))
        bone.rest = glm::quat(glm::radians(degrees));
    if (const std::string other = line.TakeOption("half"); !other.empty()) bone.halfOf = rig.Find(other);
    bone.delay = line.TakeOption("late", bone.delay);
    bone.looseness = line.TakeOption("loose", bone.looseness);
    bone.length = line.TakeOption("long", bone.length);
    bone.staysBehind = line.TakeOption("behind", float(bone.staysBehind)) != 0;
    bone.hangsStraight = line.TakeOption("drapes", float(bone.hangsStraight)) != 0;
}

Rig::Limb ReadLimb(WordReader& line, const Rig& rig)
{
    const auto takeBone = [&](const char* option) {
        const std::string bone = line.TakeOption(option);
        return bone.empty() ? -1 : rig.Find(bone);
    };
    Rig::Limb limb{};
    limb.end = rig.Find(line.ReadWord());
    limb.first = rig.Find(line.ReadWord());
    limb.middle = rig.Find(line.ReadWord());
    limb.reference = takeBone("with");
    limb.collar = takeBone("collar");
    limb.toes = takeBone("toes");
    limb.bendDirection = line.TakeOption("bend", limb.bendDirection);
    limb.heelLength = line.TakeOption("heel", 0.0f);
    limb.ballLength = line.TakeOption("ball", 0.0f);
    return limb;
}

Rig::CollisionSphere ReadCollisionSphere(WordReader& line, const Rig& rig)
{
    Rig::CollisionSphere sphere{.bone = rig.Find(line.ReadWord()), .radius = line.ReadNumber()};
    if (line.IsNumberNext()) sphere.offset = line.ReadVector();
    return sphere;
}
}

bool Rig::Has(const std::string& name) const
{
    return std::any_of(bones.begin(), bones.end(), [&](const Bone& bone) { return bone.name == name; });
}

int Rig::Find(const std::string& name) const
{
    for (size_t i = 0; i < bones.size(); ++i)
        if (bones[i].name == name) return int(i);
    throw std::runtime_error(fmt::format("no bone is called \"{}\"", name));
}

void Rig::Scale(float scale)
{
    for (Bone& bone : bones)
    {
        bone.position *= scale;
        bone.length *= scale;
    }
    for (Limb& limb : limbs)
    {
        limb.heelLength *= scale;
        limb.ballLength *= scale;
    }
    for (CollisionSphere& sphere : collisionSpheres)
    {
        sphere.radius *= scale;
        sphere.offset *= scale;
    }
    size *= scale;
}

Rig Rig::Read(const std::string& path)
{
    Rig rig;
    ReadLines(path, [&](WordReader& line) {
        const std::string kind = line.ReadWord();
        if (kind == "like") // begins with the bones of another rig
            rig = Read((std::filesystem::path(path).parent_path() / (line.ReadWord() + ".txt")).string());
        else if (kind == "size")
            rig.size = line.ReadNumber();
        else if (kind == "steps")
            rig.stepSound = line.ReadWord();
        else if (kind == "scale")
            rig.Scale(line.ReadNumber());
        else if (kind == "bone")
            ReadBone(line, rig);
        else if (kind == "limb")
            rig.limbs.push_back(ReadLimb(line, rig));
        else if (kind == "ball")
            rig.collisionSpheres.push_back(ReadCollisionSphere(line, rig));
        else
            throw std::runtime_error(fmt::format("\"{}\" is no kind of line", kind));
    });
    return rig;
}
