#pragma once
#include "physics/RoundedBox.h"
#include "runtime/Clock.h"
#include "runtime/Object.h"
#include <bitset>
#include <optional>
#include <span>

namespace Platform
{
class Mesh;
class FadeGroup;

// Keeps the character that the camera follows in sight. Objects that hide the character or crowd the picture fade to a
// ghost; walls of halls and what is right at the camera disappear. Bodies fade or turn to glass, see FadeGroup. They
// all come back when they have been out of the way for a while. Land and sky never fade. FreeLook sets the values below
// in each frame.
class OcclusionFader
{
public:
    static inline std::optional<glm::vec3> Target; // chest of the followed character; empty without one
    // The character with clothes and horse; only compared, never dereferenced.
    static inline const FadeGroup* TargetGroup = nullptr;
    static inline glm::vec3 TargetVelocity{0}, EyeVelocity{0}; // units per second, to clear the way in time

    static inline float EyeOrbitSpeed = 0; // units per second of the camera around the character

    // Crowds: fills much of the picture beside the character. AtCamera, Covers: would fill most of it even as a ghost,
    // so that nothing of it stays; Covers also hides the character.
    enum class Obstruction : uint8_t { None, Crowds, WillHide, Hides, AtCamera, Covers };

    // The space that has to be free for a camera: a beam as wide as the camera, which ends shortly before the
    // character.
    class Beam
    {
    public:
        explicit Beam(glm::vec3 eye);
        bool Overlaps(glm::vec3 low, glm::vec3 high) const; // an axis-aligned box
        // `count` of its indices.
        Obstruction FindObstruction(const Mesh& mesh, size_t first, size_t count,
                                    const glm::mat4& place = glm::mat4(1)) const;
        Obstruction FindObstruction(const Mesh& mesh, const glm::mat4& place) const; // the whole mesh
        bool IsBlockedBy(
            const Mesh& mesh, size_t first, size_t count,
            const glm::mat4& place = glm::mat4(1)) const; // is it between the camera and the character, now or soon?
        // Would a body of that height hide more than the character's legs?
        Obstruction FindBodyObstruction(glm::vec3 feet, float tall) const;
        // By a body; one that has faded (isAway) stays so a little longer.
        bool IsCrowdedBy(glm::vec3 middle, float radius, bool isAway = false) const;

    private:
        struct Way
        {
            RoundedBox solid;
            glm::vec3 low, high;
        };
        static Way MakeWay(glm::vec3 eye, glm::vec3 to, float before, float thick = 1);
        // Does `meets` accept any of its triangles?
        bool IsAnyMet(const Mesh& mesh, size_t first, size_t count, const glm::mat4& place, auto meets) const;
        static Way Around(const RoundedBox& solid)
        {
            return {solid, solid.centre - solid.BoundsHalfSize(), solid.centre + solid.BoundsHalfSize()};
        }
        static constexpr int Columns = 9, Rows = 7;
        // View lines that end at one object: it crowds the picture; even its ghost would cover it.
        static constexpr int Filling = 20, Covering = 30;
        using Looks = std::bitset<size_t(Columns* Rows)>;
        void Meet(const Triangle& triangle, Looks& met) const;
        // Number of view lines that hit an upright column.
        int LooksAt(glm::vec3 foot, float radius, float low, float high) const;
        // Lines of view through all parts of the picture, most of the way to the character; the box around them.
        glm::vec3 _looks[Columns * Rows], _low, _high;
        glm::vec3 _eye, _who, _nextEye, _nextWho; // next: when objects that will hide the character have faded
        static constexpr int AtEye = 2, Next = 3;
        Way _ways[Next + 1]; // to the chest, to the feet, and around the camera; to where the chest will be
        Way _lines[3];       // nearly the same, but thin: a wall may be close beside a character who walks along it
    };

    static constexpr float GhostOpacity = 0.3f;

    // How far one object has faded. It fades while it is in the way, and comes back a moment later. An object that
    // enters the picture is in its final state at once.
    class Fading
    {
    public:
        void Begin(Obstruction way = Obstruction::Hides)
        {
            _way = IsObstructing() ? std::max(_way, way) : way;
            _inWay = Clock::Time();
        }
        bool IsObstructing() const { return _inWay == Clock::Time(); }
        bool IsHiding() const { return IsObstructing() && _way == Obstruction::Hides; }
        bool IsOver() const { return _inWay + Stays + Gentle < Clock::Time(); }
        float UpdateOpacity(float ghost = GhostOpacity); // current opacity; `ghost` is that of a faded object
        float LastOpacity() const { return IsOver() ? 1 : _share; } // the last result of Share

    private:
        float _share = 1;
        Obstruction _way = Obstruction::Hides;
        double _inWay = -1, _asked = Clock::Time();
    };

private:
    // Seconds: to look ahead; to fade quickly and slowly; to stay faded.
    static constexpr float Ahead = 0.2f, Urgent = 0.1f, Gentle = 0.4f, Stays = 0.6f;
};

// Makes everything shown below its object fade as one body.
class FadeGroup final : public Component
{
public:
    OcclusionFader::Fading Fading;
    Ref<FadeGroup> Rider; // for a horse: its rider, with whom it fades
    // Bodies in the way fade to a ghost. Enemies turn to glass instead, which is more visible, unless they are giants
    // that hide the character and threaten nobody. Sought bodies always turn to glass.
    bool IsPeaceful = false;   // a player or an NPC, not an enemy
    bool StaysVisible = false; // the player's opponent, horse or pet
    bool IsBuilding = false;   // makes room like a house, by its triangles
    double LastThreat = -1000; // time of its last attack or chase

    // Called for each of its parts.
    void BeginFade(bool isGiant, OcclusionFader::Obstruction way = OcclusionFader::Obstruction::Hides)
    {
        if (isGiant) _wasGiant = Clock::Time();
        Fading.Begin(way);
        constexpr double BetweenThreats = 5;
        _isGlass = StaysVisible ||
                   !(IsPeaceful || (IsGiant() && Fading.IsHiding() && Clock::Time() > LastThreat + BetweenThreats));
    }
    // Opacity at the end of the visible range: it changes within a moment, wherever the player stops.
    float UpdateRangeOpacity(bool isFar)
    {
        constexpr float Seconds = 0.8f;
        const double now = Clock::Time();
        const float step = float(now - std::exchange(_reached, now)) / Seconds;
        return _inReach += glm::clamp(float(!isFar) - _inReach, -step, step);
    }
    bool HasFadedAway() const { return !_isGlass && !Fading.IsOver(); }
    float ShadowOpacity() const { return _isGlass ? 1 : Fading.LastOpacity(); }
    float UpdateOpacity() // current opacity
    {
        constexpr float Seconds = 0.15f;                             // to change between glass and nothing
        const float goal = !_isGlass ? 0 : IsGiant() ? 0.65f : 0.8f; // see Graphics::Pass::Veil
        const double now = Clock::Time();
        const float step = Fading.LastOpacity() == 1 ? 1 : float(now - _asked) / Seconds;
        _asked = now;
        _glass += glm::clamp(goal - _glass, -step, step);
        return std::max(_glass, Fading.UpdateOpacity());
    }

private:
    // For a moment longer, or an enemy right at the camera would flicker.
    bool IsGiant() const { return Clock::Time() < _wasGiant + 0.6; }
    bool _isGlass = false;
    float _glass = 0; // minimum opacity
    float _inReach = 0;
    double _wasGiant = -1, _asked = 0, _reached = -1;
};
}
