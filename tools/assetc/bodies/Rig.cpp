#include "Rig.h"
#include "Words.h"
#include <algorithm>
#include <filesystem>
#include <fmt/format.h>
#include <glm/trigonometric.hpp>
#include <stdexcept>

namespace
{
// Bones of the body have blanks in their names, places for gear underscores: "Bip01 R Hand", "equip_right_hand".
std::string GameName(std::string name)
{
    if (name.starts_with("Bip01")) std::replace(name.begin(), name.end(), '_', ' ');
    return name;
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
        bone.place *= scale;
        bone.length *= scale;
    }
    for (Limb& limb : limbs)
    {
        limb.heel *= scale;
        limb.ball *= scale;
    }
    for (Ball& ball : balls)
    {
        ball.radius *= scale;
        ball.at *= scale;
    }
    size *= scale;
}

Rig Rig::Read(const std::string& path)
{
    Rig rig;
    ReadLines(path, [&](Words& line) {
        const std::string kind = line.Take();
        if (kind == "like")
            rig = Read((std::filesystem::path(path).parent_path() / (line.Take() + ".txt")).string());
        else if (kind == "size")
            rig.size = line.Number();
        else if (kind == "steps")
            rig.steps = line.Take();
        else if (kind == "scale")
            rig.Scale(line.Number());
        else if (kind == "bone")
        {
            const std::string name = line.Take();
            if (!rig.Has(name)) rig.bones.push_back({.name = name, .game = name});
            Bone& bone = rig.bones[size_t(rig.Find(name))];
            if (line.HasNumber()) bone.place = line.Three();
            if (const std::string above = line.Option("on"); !above.empty()) bone.above = rig.Find(above);
            if (const std::string game = line.Option("game"); !game.empty()) bone.game = GameName(game);
            if (const glm::vec3 turn = line.Option("turn", glm::vec3(0)); turn != glm::vec3(0))
                bone.rest = glm::quat(glm::radians(turn));
            if (const std::string half = line.Option("half"); !half.empty()) bone.half = rig.Find(half);
            bone.late = line.Option("late", bone.late);
            bone.loose = line.Option("loose", bone.loose);
            bone.length = line.Option("long", bone.length);
            bone.behind = line.Option("behind", float(bone.behind)) != 0;
            bone.drapes = line.Option("drapes", float(bone.drapes)) != 0;
        }
        else if (kind == "limb")
        {
            Limb limb{};
            limb.end = rig.Find(line.Take());
            limb.first = rig.Find(line.Take());
            limb.middle = rig.Find(line.Take());
            const auto optional = [&](const char* name) {
                const std::string bone = line.Option(name);
                return bone.empty() ? -1 : rig.Find(bone);
            };
            limb.with = optional("with");
            limb.collar = optional("collar");
            limb.toes = optional("toes");
            limb.bend = line.Option("bend", limb.bend);
            limb.heel = line.Option("heel", 0.0f);
            limb.ball = line.Option("ball", 0.0f);
            rig.limbs.push_back(limb);
        }
        else if (kind == "ball")
        {
            const int bone = rig.Find(line.Take());
            const float radius = line.Number();
            rig.balls.push_back({bone, radius, line.HasNumber() ? line.Three() : glm::vec3(0)});
        }
        else
            throw std::runtime_error(fmt::format("\"{}\" is no kind of line", kind));
    });
    return rig;
}
