// Writes the file of a race for the game. races/RaceFile.h explains its elements.
#include "Races.h"
#include "WordReader.h"
#include "races/Motions.h"
#include <fmt/format.h>

namespace
{
using MotionUse = std::pair<Motion::Use, const Motion*>;

struct WeaponReach // how far a weapon hits
{
    const char* mode; // the end of the mode's name
    glm::vec3 tip;    // relative to the grip
    bool inBothHands = false;
};
// Claws hit further than they are long, so that they reach low animals and as far as other weapons.
const WeaponReach Weapons[] = {
    {"ONEHAND_SWORD", {0, 0, 0.86f}}, {"TWOHAND_SWORD", {0, 0, 1.32f}}, {"DUALHAND_SWORD", {0, 0, 0.42f}, true},
    {"FAN", {0, 0, 0.36f}},           {"BELL", {0, 0, 0.33f}},          {"CLAW", {0, -0.75f, 0}, true},
    {"GENERAL", {0, -0.12f, 0}, true}}; // fists

// Returns the weapon of the mode that a motion was made for, even if others use it, too. Skills work with any weapon:
// they get the usual one of the class.
const WeaponReach& WeaponFor(const Motion& motion, const Motion::Use& played)
{
    constexpr std::pair<const char*, const char*> UsualWeapons[] = {{"warrior", "ONEHAND_SWORD"},
                                                                    {"assassin", "DUALHAND_SWORD"},
                                                                    {"sura", "ONEHAND_SWORD"},
                                                                    {"shaman", "FAN"},
                                                                    {"wolfman", "CLAW"}};
    std::string mode = played.mode;
    for (const Motion::Use& use : motion.uses)
        if (mode == "GENERAL" && use.mode != mode) mode = use.mode;
    for (const auto& [group, weapon] : UsualWeapons)
        if (mode == "GENERAL" && played.group == group) mode = weapon;
    for (const WeaponReach& weapon : Weapons)
        if (mode.ends_with(weapon.mode)) return weapon;
    return Weapons[std::size(Weapons) - 1];
}

// Adding 0 turns -0 into 0.
std::string Text(glm::vec3 v) { return fmt::format("{:.4g},{:.4g},{:.4g}", v.x + 0.0f, v.y + 0.0f, v.z + 0.0f); }
constexpr float FrameRate = 60;
uint32_t FrameOf(float time) { return uint32_t(std::lround(time * FrameRate)); }

bool IsOnHorse(const Motion::Use& use) { return use.mode.starts_with("HORSE"); }

// Writes the modes of a race with their motions, attacks and events.
class MotionWriter
{
public:
    explicit MotionWriter(const RaceSources& sources) : _sources(sources) {}

    std::string Write()
    {
        std::map<std::string, std::vector<MotionUse>> modes;
        for (const auto& [use, motion] : MotionsOf(_sources.race, _sources.book))
        {
            CheckNames(use, *motion);
            modes[use.mode].emplace_back(use, motion);
        }
        for (const auto& [name, value] : Platform::EnumEntries<VuriZaz::EnumAnimationMode>())
        {
            if (value == VuriZaz::MODE_RESERVED || value == VuriZaz::MODE_MAX_NUM) continue;
            const std::string mode(name.substr(std::string_view("MODE_").size()));
            if (_sources.race.isPlayerClass || modes.contains(mode)) AddMode(mode, modes[mode]);
        }
        return _text;
    }

private:
    template<class... A> void AddLine(fmt::format_string<A...> text, A&&... values)
    {
        fmt::format_to(std::back_inserter(_text), text, std::forward<A>(values)...);
        _text += '\n';
    }

    // Throws if the game doesn't know the mode or the name.
    static void CheckNames(const Motion::Use& use, const Motion& motion)
    {
        VuriZaz::EnumAnimationMode mode;
        VuriZaz::EnumAnimationName name;
        if (!Platform::ReadEnum("MODE_" + use.mode, mode) ||
            !(use.name.starts_with("SKILL_") || Platform::ReadEnum("NAME_" + use.name, name)))
            throw std::runtime_error(
                fmt::format("motion {}: the game knows no {} {}", motion.name, use.mode, use.name));
    }

    void AddMode(const std::string& mode, const std::vector<MotionUse>& motions)
    {
        const auto has = [&](std::string_view name) {
            return std::ranges::any_of(motions, [&](const MotionUse& motion) { return motion.first.name == name; });
        };
        AddLine("<Mode Mode=\"MODE_{}\"{}>", mode, has("NORMAL_ATTACK") ? " NormalAttack=\"NAME_NORMAL_ATTACK\"" : "");
        if (_sources.race.isPlayerClass && has("COMBO_ATTACK_1"))
        {
            // The longer ones are for the levels of the skill Combo, which has no effect with fists, bows and on
            // horses.
            AddCombo(0, has("COMBO_ATTACK_4") ? "1234" : "123");
            if (mode != "GENERAL" && mode != "BOW" && !mode.starts_with("HORSE"))
            {
                AddCombo(1, "12124");
                AddCombo(2, "1231234");
            }
        }
        for (const auto& [use, motion] : motions)
            AddMotion(use, *motion);
        AddLine("</Mode>");
    }

    void AddCombo(int type, std::string_view steps) // numbers of the attacks, one digit each
    {
        _text += fmt::format("<Combo Type=\"{}\">", type);
        for (const char step : steps)
            _text += fmt::format("<Step>NAME_COMBO_ATTACK_{}</Step>", step);
        AddLine("</Combo>");
    }

    void AddMotion(const Motion::Use& use, const Motion& original)
    {
        const Clip& clip = _sources.clipCache.Get(_sources.rigName, _sources.rig, original);
        Motion motion = original;
        motion.Stretch(clip.length);
        const std::string name = use.name.starts_with("SKILL_") ? fmt::format("Skill=\"{}\"", use.name.substr(6))
                                                                : fmt::format("Name=\"NAME_{}\"", use.name);
        _text += fmt::format("<Motion {} Percentage=\"{}\" MotionFileName=\"{}\" MotionDuration=\"{:.4g}\"", name,
                             use.chance, ClipAddress(_sources.rigName, motion.name), clip.length);
        if (glm::length(clip.travel) > 0)
            _text += fmt::format(" AccumulationPosition=\"{}\"", Text(Rig::ToGameAxes(clip.travel)));
        if (motion.section.to > 0)
            _text += fmt::format(" LoopStartTime=\"{:.4g}\" LoopEndTime=\"{:.4g}\" LoopCount=\"{}\"",
                                 motion.section.from, motion.section.to, motion.section.times);
        AddLine(">");
        AddComboInput(use, motion);
        AddAttack(use, motion, clip);
        for (const Motion::Moment& moment : motion.moments)
            AddEvent(use, motion, moment);
        AddLine("</Motion>");
    }

    static bool IsLastOfCombo(const Motion::Use& use)
    {
        return use.name == (IsOnHorse(use) ? "COMBO_ATTACK_3" : "COMBO_ATTACK_4");
    }

    // Adds the times when the player can choose the next attack of a combo, and when that begins.
    void AddComboInput(const Motion::Use& use, const Motion& motion)
    {
        if (!use.name.starts_with("COMBO")) return;
        float end = motion.TimeOf("combo-end", 0);
        float next = motion.TimeOf("combo-next", end);
        float start = motion.TimeOf("combo-input", 0);
        if (IsLastOfCombo(use))
        {
            // Without these times, the game has other rules for the next combo: see Actor::CanBeginComboStep().
            if (IsOnHorse(use) || use.mode == "BOW") return;
            start = next = end = motion.length; // an earlier combo would cut off the greatest attack
        }
        if (end > 0)
            AddLine("<ComboInput InputStartTime=\"{:.4g}\" NextComboTime=\"{:.4g}\" InputEndTime=\"{:.4g}\"/>", start,
                    next, end);
    }

    // ---- attacks
    void AddAttack(const Motion::Use& use, const Motion& motion, const Clip& clip)
    {
        const float start = motion.TimeOf("hit-start", -1), end = motion.TimeOf("hit-end", -1);
        if (start < 0 || end <= start) return;
        const bool isCombo = use.name.starts_with("COMBO");
        // HORSE_CHARGE and the like are skills of riders.
        const bool isSkill = use.name.starts_with("SKILL") || use.name.starts_with("HORSE_");
        const bool isGreat = (isCombo && IsLastOfCombo(use)) || isSkill;
        // How long a victim can't be hit again. Longer, and the next attack of a fast combo misses; shorter, and other
        // attacks hit twice.
        const float immuneTime = isCombo ? 0.1f : end - start + 0.1f;
        AddLine("<Attack MotionType=\"MOTION_TYPE_{}\" HittingType=\"HIT_TYPE_{}\" InvisibleTime=\"{:.4g}\" "
                "ExternalForce=\"{}\">",
                isCombo   ? "COMBO"
                : isSkill ? "SKILL"
                          : "NORMAL",
                isGreat ? "GREAT" : "GOOD", immuneTime, isGreat ? 10 : 0);
        AddHits(use, motion, clip, start, end);
        AddLine("</Attack>");
    }

    // Adds what hits: the bones that the motion names, or else the weapon.
    void AddHits(const Motion::Use& use, const Motion& motion, const Clip& clip, float start, float end)
    {
        constexpr std::string_view HitWith = "hit-with=";
        bool hasNamedBone = false;
        for (const Motion::Moment& moment : motion.moments)
            if (moment.name.starts_with(HitWith))
            {
                const size_t bone = size_t(_sources.rig.Find(moment.name.substr(HitWith.size())));
                AddHit(clip, bone, TipOf(bone), start, end, Attacker::Animal);
                hasNamedBone = true;
            }
        if (hasNamedBone || !_sources.rig.Has("WeaponR")) return;
        const WeaponReach& weapon = WeaponFor(motion, use);
        const Attacker attacker = IsOnHorse(use) ? Attacker::Rider : Attacker::OnFoot;
        AddHit(clip, size_t(_sources.rig.Find("WeaponR")), weapon.tip, start, end, attacker);
        if (weapon.inBothHands) // not as a rider: the right hand already hits what is ahead of the horse
            AddHit(clip, size_t(_sources.rig.Find("WeaponL")), weapon.tip, start, end, Attacker::OnFoot);
    }

    // Returns the end of a paw, a jaw or a weapon, relative to the start of its bone.
    glm::vec3 TipOf(size_t bone) const
    {
        const std::string& name = _sources.rig.bones[bone].name;
        if (name.starts_with("Weapon")) return {0, 0, 1};
        for (const Rig::Bone& next : _sources.rig.bones)
            if (next.parent == int(bone)) return next.position - _sources.rig.bones[bone].position;
        return name == "Jaw" || name == "Head" ? glm::vec3(0, 0, 0.2f) : glm::vec3(0, -0.15f, 0.1f);
    }

    enum class Attacker : uint8_t { Animal, OnFoot, Rider };
    // Adds the path of a bone from its start to its tip: a capsule for each frame, in centimetres.
    void AddHit(const Clip& clip, size_t bone, glm::vec3 tip, float start, float end, Attacker attacker)
    {
        constexpr float BackOfDog = 0.5f, NoLimit = 100; // metres
        AddLine("<Hit AttackStartTime=\"{:.4g}\" AttackEndTime=\"{:.4g}\" WeaponLength=\"{:.4g}\" BoneName=\"{}\">",
                start, end, glm::length(tip) * 100, _sources.rig.bones[bone].gameName);
        for (float time = start; time < end + 0.001f; time += 1 / FrameRate)
        {
            const glm::mat4 transform = BoneTransforms(_sources.rig, clip.PoseAt(_sources.rig, time))[bone];
            const glm::vec3 from = transform[3], to = transform * glm::vec4(tip, 1);
            AddCapsule(time, from, to, NoLimit);
            // People attack at the height of a man's chest, but also hit lower targets.
            if (attacker == Attacker::OnFoot) AddCapsule(time, from, to, BackOfDog);
            const float halfway = (start + end) / 2;
            const bool isHalfway = time <= halfway && halfway < time + 1 / FrameRate;
            if (isHalfway && attacker == Attacker::Rider) AddCapsulesAheadOfHorse(time);
            if (isHalfway && attacker == Attacker::Animal) AddCapsulesAheadOfAnimal(time);
        }
        AddLine("</Hit>");
    }

    void AddCapsule(float time, glm::vec3 from, glm::vec3 to, float maxHeight, bool isForPlayers = false)
    {
        const auto text = [&](glm::vec3 position) {
            position.y = std::min(position.y, maxHeight);
            return Text(Rig::ToGameAxes(position) * 100.0f);
        };
        AddLine("<Capsule Time=\"{:.4g}\" Start=\"{}\" End=\"{}\"{}/>", time, text(from), text(to),
                isForPlayers ? " IsForPlayers=\"true\"" : "");
    }

    // A paw may end before a target that a masked player can attack, 1.5 metres away, and that walks on until it is
    // hit. Also, a large body pushes targets aside. Monsters don't need this: the server decides whom they hurt, and a
    // longer reach would make every neighbour flinch.
    void AddCapsulesAheadOfAnimal(float time)
    {
        constexpr float Low = 0.5f, High = 1.5f, Reach = 2, Width = 0.6f; // metres
        constexpr bool IsForPlayers = true;
        for (const float aside : {-Width, 0.0f, Width})
            for (const float height : {Low, High}) // up to the head of a great bear
                AddCapsule(time, {0, Low, 0}, {aside * _sources.rig.size, height, Reach}, height, IsForPlayers);
    }

    // Riders swing beside the horse; halfway, they also hit targets in front of it, from dogs up to other riders.
    void AddCapsulesAheadOfHorse(float time)
    {
        // Centimetres, at the horse and further ahead.
        constexpr std::pair<int, int> Heights[] = {{110, 190}, {110, 50}, {50, 50}};
        for (const auto& [start, end] : Heights)
            AddLine("<Capsule Time=\"{:.4g}\" Start=\"0,{},-60\" End=\"0,{},-190\"/>", time, start, end);
    }

    // ---- other events
    void AddEvent(const Motion::Use& use, const Motion& motion, const Motion::Moment& moment)
    {
        const uint32_t frame = FrameOf(moment.time);
        const auto after = [&](std::string_view prefix) { return moment.name.substr(prefix.size()); };
        if (moment.name.starts_with("sound="))
            AddLine("<Sound Frame=\"{}\" SoundFileName=\"sound/{}.ogg\"/>", frame, after("sound="));
        else if (moment.name.starts_with("step-"))
            AddLine("<Sound Frame=\"{}\" SoundFileName=\"sound/{}-{}.ogg\"/>", frame, _sources.rig.stepSound,
                    after("step-"));
        else if (moment.name == "effect=skill")
            AddLine("<Effect Frame=\"{}\" EffectFileName=\"{}.mse\"/>", frame, SkillEffect(use));
        else if (moment.name.starts_with("effect="))
            AddLine("<Effect Frame=\"{}\" EffectFileName=\"effect/motion/{}.mse\"/>", frame, after("effect="));
        else if (moment.name == "shoot")
            AddLine("<Fly Frame=\"{}\" FlyFileName=\"{}\" AttachingBoneName=\"{}\" IsAttaching=\"true\"/>", frame,
                    ProjectileOf(use), _sources.rig.Has("Arrow") ? "equip_arrow" : "Bip01 Head");
        else if (moment.name == "special-attack") // in front of the body, which looks along -z; else all around it
            AddSplash(frame, motion, "0,0.8,-1.2", 3.75f);
        else if (moment.name.starts_with("special-attack="))
            AddSplash(frame, motion, "0,0.8,0", WordReader(after("special-attack=")).ReadNumber());
    }

    // Returns the file of a skill's effect without its ending; empty for other motions.
    static std::string SkillEffect(const Motion::Use& use)
    {
        return use.name.starts_with("SKILL_") ? fmt::format("effect/skill/{}-{}", use.group, use.name.substr(6)) : "";
    }

    std::string ProjectileOf(const Motion::Use& use) const
    {
        if (const std::string skill = SkillEffect(use); !skill.empty()) return skill + ".asset";
        if (use.mode.ends_with("BOW") || _sources.race.projectile.empty()) return "effect/motion/arrow.asset";
        return _sources.race.projectile;
    }

    // Adds an attack that hits everybody in a sphere. Metres.
    void AddSplash(uint32_t frame, const Motion& motion, std::string_view centre, float radius)
    {
        constexpr float Enlargement = 1.5f; // the game enlarges each sphere by this factor
        // If the weapon attacks, too, only one of both hits a victim.
        const float immuneTime = motion.TimeOf("hit-end", 0.4f) - motion.TimeOf("hit-start", 0) + 0.1f;
        AddLine("<SpecialAttacking Frame=\"{}\" DurationTime=\"0.2\"><Area "
                "CollisionType=\"COLLISION_TYPE_SPLASH\"><Sphere Position=\"{}\" "
                "Radius=\"{:.4g}\"/></Area><Attack HittingType=\"HIT_TYPE_GREAT\" InvisibleTime=\"{:.4g}\" "
                "ExternalForce=\"10\"/></SpecialAttacking>",
                frame, centre, radius / Enlargement, immuneTime);
    }

    const RaceSources& _sources;
    std::string _text;
};

std::string WriteCollisionSpheres(const Race& race, const Rig& rig)
{
    const auto& spheres = race.collisionSpheres.empty() ? rig.collisionSpheres : race.collisionSpheres;
    // Attackers have to stay outside of an NPC's or animal's body: a weapon hits it earlier than others bump into it.
    const float defendingFactor = !race.isPlayerClass && race.collisionSpheres.empty() ? 1.7f : 1.0f;
    std::string text;
    for (const auto& [type, factor] : {std::pair{"BODY", 1.0f}, {"DEFENDING", defendingFactor}})
        for (const Rig::CollisionSphere& sphere : spheres)
            text += fmt::format("<Collision Bone=\"{}\" CollisionType=\"COLLISION_TYPE_{}\"><Sphere Position=\"{}\" "
                                "Radius=\"{:.3g}\"/></Collision>\n",
                                rig.bones[size_t(sphere.bone)].gameName, type, Text(Rig::ToGameAxes(sphere.offset)),
                                sphere.radius * factor);
    return text;
}
}

std::string WriteRace(const RaceSources& sources)
{
    const Race& race = sources.race;
    std::string text =
        fmt::format("<race BaseModelFileName=\"{}/{}.glb\">\n", race.path, race.isPlayerClass ? "shape_0" : "body");
    if (race.isPlayerClass)
        text += "<Bone Part=\"PART_WEAPON\" Name=\"equip_right_hand\"/>\n"
                "<Bone Part=\"PART_WEAPON_LEFT\" Name=\"equip_left_hand\"/>\n";
    for (const Race::Variant& shape : race.shapes)
        text += fmt::format("<Shape Id=\"{0}\" ModelFileName=\"{1}/shape_{0}.glb\"/>\n", shape.number, race.path);
    for (const Race::Variant& hair : race.hairs)
        text += fmt::format("<Hair Id=\"{0}\" ModelFileName=\"{1}/hair_{0}.glb\"/>\n", hair.number, race.path);
    text += WriteCollisionSpheres(race, sources.rig);
    if (!race.effect.empty()) text += fmt::format("<Effect FileName=\"{}\"/>\n", race.effect);
    if (!race.smokeEffects.empty())
    {
        text += "<Smoke Bone=\"Bip01\">";
        for (WordReader files(race.smokeEffects); !files.IsAtEnd();)
            text += fmt::format("<FileName>{}</FileName>", files.ReadWord());
        text += "</Smoke>\n";
    }
    return text + MotionWriter(sources).Write() + "</race>\n";
}
