#pragma once
#include "physics/Solid.h"
#include "runtime/Clock.h"
#include "runtime/Object.h"
#include <bitset>
#include <optional>
#include <span>

namespace Platform
{
class Mesh;
class OneBody;

// Whom the eye never loses: who stands before his chest becomes glass. Things that hide him, and whatever crowds the picture, fade to a ghost
// within a moment; walls of halls and what is right at the eye go altogether. They come back when they have been out of the way for a while. Land and
// sky never fade. Whoever frames him says so each frame, see FreeLook.
class InSight
{
public:
    static inline std::optional<glm::vec3> Who;       // the middle of his chest
    static inline const OneBody* Body = nullptr;      // himself, his clothes and his horse; only compared
    static inline glm::vec3 WhoMoves{0}, EyeMoves{0}; // units a second, so that all is out of the way in time

    static inline float EyeSwing = 0; // units a second around him

    // Crowds: it fills much of the picture beside him. The last two would fill most of it as a haze: nothing of them stays, whether they hide him or not.
    enum class InWay : uint8_t { No, Crowds, WillHide, Hides, AtEye, Covers };

    // What has to be free for that eye: a beam as wide as it, up to shortly before him.
    class Beam
    {
    public:
        explicit Beam(glm::vec3 eye);
        bool Meets(glm::vec3 low, glm::vec3 high) const;                                                        // an upright box
        InWay Meets(const Mesh& mesh, size_t first, size_t count, const glm::mat4& place = glm::mat4(1)) const; // so many of its indices
        InWay Meets(const Mesh& mesh, const glm::mat4& place) const;                                            // all of it
        bool IsCutBy(const Mesh& mesh, size_t first, size_t count,
                     const glm::mat4& place = glm::mat4(1)) const;                   // does it stand between the eye and him, now or soon?
        InWay IsCoveredBy(glm::vec3 feet, float tall) const;                         // is more than his legs behind who stands there?
        bool IsCrowdedBy(glm::vec3 middle, float radius, bool isAway = false) const; // by a person, a beast or a giant; who is away stays so a little longer

    private:
        struct Way
        {
            Solid solid;
            glm::vec3 low, high;
        };
        static Way MakeWay(glm::vec3 eye, glm::vec3 to, float before, float thick = 1);
        bool IsAnyMet(const Mesh& mesh, size_t first, size_t count, const glm::mat4& place, auto meets) const; // of its triangles
        static Way Around(const Solid& solid) { return {solid, solid.centre - solid.Reach(), solid.centre + solid.Reach()}; }
        static constexpr int Columns = 9, Rows = 7;
        static constexpr int Filling = 20, Covering = 30; // so many looks that end at one thing, at its ghost are too many
        using Looks = std::bitset<size_t(Columns* Rows)>;
        void Meet(const Triangle& triangle, Looks& met) const;
        int LooksAt(glm::vec3 foot, float radius, float low, float high) const; // an upright column
        glm::vec3 _looks[Columns * Rows], _low, _high; // from the eye through all parts of the picture, most of the way to him; the box around them
        glm::vec3 _eye, _who, _nextEye, _nextWho;      // next: when what hides him then will have faded
        static constexpr int AtEye = 2, Next = 3;
        Way _ways[Next + 1]; // to his chest, to his feet, and right around the eye; to where his chest will be
        Way _lines[3];       // to the same, but hardly thick: who walks along a wall has it close beside him
    };

    static constexpr float Ghost = 0.3f;

    // Of one thing. It goes while it is in the way, and comes back a moment later; what enters the picture is already as it should be.
    class Fading
    {
    public:
        void Begin(InWay way = InWay::Hides)
        {
            _way = IsInWay() ? std::max(_way, way) : way;
            _inWay = Clock::Time();
        }
        bool IsInWay() const { return _inWay == Clock::Time(); }
        bool IsHiding() const { return IsInWay() && _way == InWay::Hides; }
        bool IsOver() const { return _inWay + Stays + Gentle < Clock::Time(); }
        float Share(float ghost = Ghost);                           // that is seen of it now; of what is away, that much
        float ShareBefore() const { return IsOver() ? 1 : _share; } // when it was asked for last

    private:
        float _share = 1;
        InWay _way = InWay::Hides;
        double _inWay = -1, _asked = Clock::Time();
    };

private:
    static constexpr float Ahead = 0.2f, Urgent = 0.1f, Gentle = 0.4f, Stays = 0.6f; // seconds: looked ahead; in which it fades; away
};

// All that is shown below it is one body, and fades as one.
class OneBody final : public Component
{
public:
    InSight::Fading Fading;
    Ref<OneBody> Rider; // fades with its horse
    // Who makes room is gone. But foes, unless they are giants who hide him and threaten nobody, and whom the player fights are seen as glass.
    bool IsCalm = false;       // no foe
    bool IsSought = false;     // the player fights him
    bool IsBuilt = false;      // makes room as houses do, by its triangles
    double LastThreat = -1000; // when he last struck or ran up to somebody

    void MakeRoom(bool isGiant, InSight::InWay way = InSight::InWay::Hides) // told by each of its parts
    {
        if (isGiant) _wasGiant = Clock::Time();
        Fading.Begin(way);
        constexpr double BetweenThreats = 5;
        _isGlass = IsSought || !(IsCalm || (IsGiant() && Fading.IsHiding() && Clock::Time() > LastThreat + BetweenThreats));
    }
    float ShareInReach(bool isFar) // comes into sight within a moment, wherever the player stops
    {
        constexpr float Seconds = 0.8f;
        const double now = Clock::Time();
        const float step = float(now - std::exchange(_reached, now)) / Seconds;
        return _inReach += glm::clamp(float(!isFar) - _inReach, -step, step);
    }
    bool IsGone() const { return !_isGlass && !Fading.IsOver(); }
    float ShareOfShadow() const { return _isGlass ? 1 : Fading.ShareBefore(); }
    float Share() // that is seen of it now
    {
        constexpr float Seconds = 0.15f;                             // from glass to nothing
        const float goal = !_isGlass ? 0 : IsGiant() ? 0.65f : 0.8f; // see Graphics::Pass::Veil
        const double now = Clock::Time();
        const float step = Fading.ShareBefore() == 1 ? 1 : float(now - _asked) / Seconds;
        _asked = now;
        _glass += glm::clamp(goal - _glass, -step, step);
        return std::max(_glass, Fading.Share());
    }

private:
    bool IsGiant() const { return Clock::Time() < _wasGiant + 0.6; } // for a while, or a foe at the eye would blink
    bool _isGlass = false;
    float _glass = 0; // as much is seen of it at least
    float _inReach = 0;
    double _wasGiant = -1, _asked = 0, _reached = -1;
};
}
