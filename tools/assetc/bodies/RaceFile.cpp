// Writes the file of a race for the game. races/RaceFile.h explains its words.
#include "Races.h"
#include "Words.h"
#include "races/Motions.h"
#include <fmt/format.h>

namespace
{
struct Striking // the part of a weapon that hits, from the grip on
{
    const char* mode;
    glm::vec3 tip;
    bool both = false; // hands
};
const Striking Weapons[] = {
    {"ONEHAND_SWORD", {0, 0, 0.86f}}, {"TWOHAND_SWORD", {0, 0, 1.32f}}, {"DUALHAND_SWORD", {0, 0, 0.42f}, true},
    {"FAN", {0, 0, 0.36f}},           {"BELL", {0, 0, 0.33f}},          {"CLAW", {0, -0.75f, 0}, true},
    {"GENERAL", {0, -0.12f, 0}, true}};

// Chooses by the mode that a motion was made for, even if others use it, too. Skills, which work with any weapon, use
// the class's usual one.
const Striking& StrikingIn(const Motion& motion, const Motion::Use& played)
{
    constexpr std::pair<const char*, const char*> Usual[] = {{"warrior", "ONEHAND_SWORD"},
                                                             {"assassin", "DUALHAND_SWORD"},
                                                             {"sura", "ONEHAND_SWORD"},
                                                             {"shaman", "FAN"},
                                                             {"wolfman", "CLAW"}};
    std::string mode = played.mode;
    for (const Motion::Use& use : motion.uses)
        if (mode == "GENERAL" && use.mode != mode) mode = use.mode;
    for (const auto& [who, weapon] : Usual)
        if (mode == "GENERAL" && played.who == who) mode = weapon;
    for (const Striking& weapon : Weapons)
        if (mode.ends_with(weapon.mode)) return weapon;
    return Weapons[std::size(Weapons) - 1];
}

std::string Text(glm::vec3 v) { return fmt::format("{:.4g},{:.4g},{:.4g}", v.x + 0.0f, v.y + 0.0f, v.z + 0.0f); }
uint32_t FrameOf(float time) { return uint32_t(std::lround(time * 60)); } // 60 a second

class Writer
{
public:
    explicit Writer(const RaceSources& sources) : _sources(sources) {}

    std::string Write()
    {
        std::map<std::string, std::vector<std::pair<Motion::Use, const Motion*>>> modes;
        for (const auto& [use, motion] : MotionsOf(_sources.race, _sources.book))
        {
            Check(use, *motion);
            modes[use.mode].emplace_back(use, motion);
        }
        for (const auto& [name, value] : Platform::EnumEntries<VuriZaz::EnumAnimationMode>())
        {
            if (value == VuriZaz::MODE_RESERVED || value == VuriZaz::MODE_MAX_NUM) continue;
            const std::string mode(name.substr(std::string_view("MODE_").size()));
            if (_sources.race.isHero || modes.contains(mode)) AddMode(mode, modes[mode]);
        }
        return _text;
    }

private:
    template<class... A> void Line(fmt::format_string<A...> text, A&&... values)
    {
        fmt::format_to(std::back_inserter(_text), text, std::forward<A>(values)...);
        _text += '\n';
    }

    static void Check(const Motion::Use& use, const Motion& motion)
    {
        VuriZaz::EnumAnimationMode mode;
        VuriZaz::EnumAnimationName name;
        if (!Platform::ReadEnum("MODE_" + use.mode, mode) ||
            !(use.name.starts_with("SKILL_") || Platform::ReadEnum("NAME_" + use.name, name)))
            throw std::runtime_error(
                fmt::format("motion {}: the game knows no {} {}", motion.name, use.mode, use.name));
    }

    void AddMode(const std::string& mode, const std::vector<std::pair<Motion::Use, const Motion*>>& motions)
    {
        const auto has = [&](std::string_view name) {
            return std::any_of(motions.begin(), motions.end(), [&](const auto& m) { return m.first.name == name; });
        };
        Line("<Mode Mode=\"MODE_{}\"{}>", mode, has("NORMAL_ATTACK") ? " NormalAttack=\"NAME_NORMAL_ATTACK\"" : "");
        if (_sources.race.isHero && has("COMBO_ATTACK_1"))
        {
            AddCombo(0, has("COMBO_ATTACK_4") ? "1234" : "123");
            if (mode != "GENERAL" && mode != "BOW" && !mode.starts_with("HORSE"))
            {
                AddCombo(1, "12124");
                AddCombo(2, "1231234");
            }
        }
        for (const auto& [use, motion] : motions)
            AddMotion(use, *motion);
        Line("</Mode>");
    }

    void AddCombo(int type, std::string_view steps)
    {
        _text += fmt::format("<Combo Type=\"{}\">", type);
        for (const char step : steps)
            _text += fmt::format("<Step>NAME_COMBO_ATTACK_{}</Step>", step);
        Line("</Combo>");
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
            _text += fmt::format(" AccumulationPosition=\"{}\"", Text(Rig::Turned(clip.travel)));
        if (motion.section.to > 0)
            _text += fmt::format(" LoopStartTime=\"{:.4g}\" LoopEndTime=\"{:.4g}\" LoopCount=\"{}\"",
                                 motion.section.from, motion.section.to, motion.section.times);
        Line(">");
        const bool isLast = use.name == (use.mode.starts_with("HORSE") ? "COMBO_ATTACK_3" : "COMBO_ATTACK_4");
        float end = motion.When("combo-end", 0), next = motion.When("combo-next", end),
              from = motion.When("combo-input", 0);
        const bool goesOn = use.mode.starts_with("HORSE") || use.mode == "BOW";
        if (isLast) from = next = end = goesOn ? 0 : clip.length; // a following combo would cut off the greatest attack
        if (end > 0 && use.name.starts_with("COMBO"))
            Line("<ComboInput InputStartTime=\"{:.4g}\" NextComboTime=\"{:.4g}\" InputEndTime=\"{:.4g}\"/>", from, next,
                 end);
        AddAttack(use, motion, clip, isLast);
        for (const Motion::Moment& moment : motion.moments)
            AddEvent(use, motion, moment);
        Line("</Motion>");
    }

    void AddAttack(const Motion::Use& use, const Motion& motion, const Clip& clip, bool isLast)
    {
        const float from = motion.When("hit-start", -1), to = motion.When("hit-end", -1);
        if (from < 0 || to <= from) return;
        const bool isCombo = use.name.starts_with("COMBO"),
                   isSkill = use.name.starts_with("SKILL") || use.name.starts_with("HORSE_");
        const bool isGreat = (isCombo && isLast) || isSkill;
        const float again = isCombo ? 0.1f : to - from + 0.1f; // otherwise a fast attack misses, or one hits twice
        Line("<Attack MotionType=\"MOTION_TYPE_{}\" HittingType=\"HIT_TYPE_{}\" InvisibleTime=\"{:.4g}\" "
             "ExternalForce=\"{}\">",
             isCombo   ? "COMBO"
             : isSkill ? "SKILL"
                       : "NORMAL",
             isGreat ? "GREAT" : "GOOD", again, isGreat ? 10 : 0);
        bool isNamed = false;
        for (const Motion::Moment& moment : motion.moments)
            if (moment.name.starts_with("hit-with="))
            {
                const size_t bone = size_t(_sources.rig.Find(moment.name.substr(9)));
                AddHit(clip, bone, TipOf(bone), from, to);
                isNamed = true;
            }
        if (!isNamed && _sources.rig.Has("WeaponR"))
        {
            const Striking& weapon = StrikingIn(motion, use);
            const Blow blow = use.mode.starts_with("HORSE") ? Blow::FromTheSaddle : Blow::OnFoot;
            AddHit(clip, size_t(_sources.rig.Find("WeaponR")), weapon.tip, from, to, blow);
            if (weapon.both) AddHit(clip, size_t(_sources.rig.Find("WeaponL")), weapon.tip, from, to, Blow::OnFoot);
        }
        Line("</Attack>");
    }

    glm::vec3 TipOf(size_t bone) const // of a paw or a jaw: the end of its bone
    {
        const std::string& name = _sources.rig.bones[bone].name;
        if (name.starts_with("Weapon")) return {0, 0, 1};
        for (const Rig::Bone& next : _sources.rig.bones)
            if (next.above == int(bone)) return next.place - _sources.rig.bones[bone].place;
        return name == "Jaw" || name == "Head" ? glm::vec3(0, 0, 0.2f) : glm::vec3(0, -0.15f, 0.1f);
    }

    // Writes the path of the weapon, 60 times a second, in centimetres. Heroes attack at the height of a man's chest,
    // but also hit lower targets. Riders swing beside the horse; halfway, they also hit targets in front of it, from
    // dogs up to other riders.
    enum class Blow : uint8_t { Animals, OnFoot, FromTheSaddle };
    void AddHit(const Clip& clip, size_t bone, glm::vec3 tip, float from, float to, Blow blow = Blow::Animals)
    {
        constexpr float BackOfDog = 0.5f, NoLimit = 100;
        Line("<Hit AttackStartTime=\"{:.4g}\" AttackEndTime=\"{:.4g}\" WeaponLength=\"{:.4g}\" BoneName=\"{}\">", from,
             to, glm::length(tip) * 100, _sources.rig.bones[bone].game);
        for (float time = from; time < to + 0.001f; time += 1 / 60.0f)
        {
            const glm::mat4 place = Places(_sources.rig, clip.At(_sources.rig, time))[bone];
            const auto add = [&](float highest) {
                const auto lowered = [&](glm::vec4 at) {
                    return Text(Rig::Turned({at.x, std::min(at.y, highest), at.z}) * 100.0f);
                };
                Line("<Capsule Time=\"{:.4g}\" Start=\"{}\" End=\"{}\"/>", time, lowered(place[3]),
                     lowered(place * glm::vec4(tip, 1)));
            };
            add(NoLimit);
            if (blow == Blow::OnFoot) add(BackOfDog);
            if (const float halfway = (from + to) / 2;
                blow == Blow::FromTheSaddle && time <= halfway && halfway < time + 1 / 60.0f)
                for (const auto& [start, end] :
                     {std::pair(110, 190), {110, 50}, {50, 50}}) // the last one for a dog at the horse's legs
                    Line("<Capsule Time=\"{:.4g}\" Start=\"0,{},-60\" End=\"0,{},-190\"/>", time, start, end);
        }
        Line("</Hit>");
    }

    void AddEvent(const Motion::Use& use, const Motion& motion, const Motion::Moment& moment)
    {
        const uint32_t frame = FrameOf(moment.time);
        const auto after = [&](std::string_view word) { return moment.name.substr(word.size()); };
        const std::string ownLight =
            use.name.starts_with("SKILL_") ? fmt::format("effect/skill/{}-{}", use.who, use.name.substr(6)) : "";
        if (moment.name.starts_with("sound="))
            Line("<Sound Frame=\"{}\" SoundFileName=\"sound/{}.ogg\"/>", frame, after("sound="));
        else if (moment.name.starts_with("step-"))
            Line("<Sound Frame=\"{}\" SoundFileName=\"sound/{}-{}.ogg\"/>", frame, _sources.rig.steps, after("step-"));
        else if (moment.name == "effect=skill")
            Line("<Effect Frame=\"{}\" EffectFileName=\"{}.mse\"/>", frame, ownLight);
        else if (moment.name.starts_with("effect="))
            Line("<Effect Frame=\"{}\" EffectFileName=\"effect/motion/{}.mse\"/>", frame, after("effect="));
        else if (moment.name == "shoot")
            Line("<Fly Frame=\"{}\" FlyFileName=\"{}\" AttachingBoneName=\"{}\" IsAttaching=\"true\"/>", frame,
                 !ownLight.empty()                                           ? ownLight + ".asset"
                 : use.mode.ends_with("BOW") || _sources.race.shoots.empty() ? "effect/motion/arrow.asset"
                                                                             : _sources.race.shoots,
                 _sources.rig.Has("Arrow") ? "equip_arrow" : "Bip01 Head");
        else if (moment.name == "special-attack")
            AddArea(frame, motion, "0,0.8,-1.2", 3.75f);
        else if (moment.name.starts_with("special-attack="))
            AddArea(frame, motion, "0,0.8,0", Words(std::string(after("special-attack="))).Number());
    }

    void AddArea(uint32_t frame, const Motion& motion, std::string_view place, float radius)
    {
        constexpr float Wider = 1.5f; // the game enlarges each by this factor
        // Not before the weapon hits again, if it attacks, too.
        const float again = motion.When("hit-end", 0.4f) - motion.When("hit-start", 0) + 0.1f;
        Line("<SpecialAttacking Frame=\"{}\" DurationTime=\"0.2\"><Area "
             "CollisionType=\"COLLISION_TYPE_SPLASH\"><Sphere Position=\"{}\" "
             "Radius=\"{:.4g}\"/></Area><Attack HittingType=\"HIT_TYPE_GREAT\" InvisibleTime=\"{:.4g}\" "
             "ExternalForce=\"10\"/></SpecialAttacking>",
             frame, place, radius / Wider, again);
    }

    const RaceSources& _sources;
    std::string _text;
};
}

std::string WriteRace(const RaceSources& sources)
{
    const auto& [race, rigName, rig, book, clipCache] = sources;
    const std::string base =
        race.isHero ? fmt::format("{}/shape_0.glb", race.path) : fmt::format("{}/body.glb", race.path);
    std::string text = fmt::format("<race BaseModelFileName=\"{}\">\n", base);
    if (race.isHero)
        text += "<Bone Part=\"PART_WEAPON\" Name=\"equip_right_hand\"/>\n<Bone Part=\"PART_WEAPON_LEFT\" "
                "Name=\"equip_left_hand\"/>\n";
    for (const Race::Look& shape : race.shapes)
        text += fmt::format("<Shape Id=\"{0}\" ModelFileName=\"{1}/shape_{0}.glb\"/>\n", shape.number, race.path);
    for (const Race::Look& hair : race.hairs)
        text += fmt::format("<Hair Id=\"{0}\" ModelFileName=\"{1}/hair_{0}.glb\"/>\n", hair.number, race.path);
    const bool isBeast = !race.isHero && race.balls.empty();
    for (const auto& [kind, wider] :
         {std::pair{"BODY", 1.0f}, {"DEFENDING", isBeast ? 1.7f : 1.0f}}) // attackers have to stay outside of a beast
        for (const Rig::Ball& ball : race.balls.empty() ? rig.balls : race.balls)
            text +=
                fmt::format("<Collision Bone=\"{}\" CollisionType=\"COLLISION_TYPE_{}\"><Sphere Position=\"{}\" "
                            "Radius=\"{:.3g}\"/></Collision>\n",
                            rig.bones[size_t(ball.bone)].game, kind, Text(Rig::Turned(ball.at)), ball.radius * wider);
    if (!race.effect.empty()) text += fmt::format("<Effect FileName=\"{}\"/>\n", race.effect);
    if (!race.smoke.empty()) // the weaker a stone is, the more of them are visible
    {
        text += "<Smoke Bone=\"Bip01\">";
        for (Words names(race.smoke); !names.Done();)
            text += fmt::format("<FileName>{}</FileName>", names.Take());
        text += "</Smoke>\n";
    }
    return text + Writer(sources).Write() + "</race>\n";
}
