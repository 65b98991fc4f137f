#pragma once
#include "physics/RoundedBox.h"
#include "runtime/Clock.h"
#include "runtime/Object.h"
#include <array>
#include <bitset>
#include <optional>

namespace Platform
{
class Mesh;
class FadeGroup;

// Keeps the character that the camera follows in sight. Objects that hide the character or fill the picture fade to a
// ghost; walls of halls and objects right at the camera disappear. Bodies fade or turn to glass, see FadeGroup. They
// all come back when they have been out of the way for a while. Land and sky never fade. FreeLook sets the values below
// in each frame.
class OcclusionFader
{
public:
    static inline std::optional<glm::vec3> Target; // chest of the followed character; empty without one
    // The character with clothes and horse; only compared, never dereferenced.
    static inline const FadeGroup* TargetGroup = nullptr;
    static inline glm::vec3 TargetVelocity{0}, EyeVelocity{0}; // units per second, to fade objects in time
    static inline float EyeOrbitSpeed = 0;                     // units per second of the camera around the character

    // How an object gets in the way, from the least to the worst.
    enum class Obstruction : uint8_t {
        None,
        Crowds,   // fills much of the picture beside the character
        WillHide, // will soon be between the camera and the character
        Hides,    // is there now
        AtCamera, // even its ghost would fill most of the picture, so it disappears
        Covers    // the same, and it hides the character
    };

    // The space between a camera and the character that has to be free.
    class Beam
    {
    public:
        explicit Beam(glm::vec3 eye);
        bool Overlaps(glm::vec3 low, glm::vec3 high) const; // an axis-aligned box
        // `indexCount` indices of the mesh from `firstIndex` on.
        Obstruction FindObstruction(const Mesh& mesh, size_t firstIndex, size_t indexCount,
                                    const glm::mat4& toWorld = glm::mat4(1)) const;
        Obstruction FindObstruction(const Mesh& mesh, const glm::mat4& toWorld) const; // the whole mesh
        // Is the mesh between the camera and the character, now or soon? Walls close beside the character don't count.
        bool IsBlockedBy(const Mesh& mesh, size_t firstIndex, size_t indexCount,
                         const glm::mat4& toWorld = glm::mat4(1)) const;
        // Would a body of that height hide more than the character's legs?
        Obstruction FindBodyObstruction(glm::vec3 feet, float height) const;
        // Does a body fill much of the picture? One that has faded already stays so a little longer.
        bool IsCrowdedBy(glm::vec3 centre, float radius, bool hasFaded = false) const;

    private:
        struct Volume
        {
            RoundedBox solid;
            glm::vec3 low, high; // bounding box
        };
        struct Cylinder // upright
        {
            glm::vec3 foot;
            float radius, height;
        };
        static constexpr size_t Columns = 9, Rows = 7, LineCount = Columns * Rows; // of sight lines
        using SightLines = std::bitset<LineCount>;

        static Volume MakeVolume(const RoundedBox& solid);
        static Volume MakeVolume(glm::vec3 eye, glm::vec3 target, float gap, float thickness = 1);
        static bool Crosses(glm::vec3 from, glm::vec3 to, const Cylinder& body);
        void AddSightLines();
        // Calls `accepts` for the triangles near this beam until it returns true.
        bool AcceptsAny(const Mesh& mesh, size_t firstIndex, size_t indexCount, const glm::mat4& toWorld,
                        auto accepts) const;
        void FindHitLines(const Triangle& triangle, SightLines& hit) const; // adds them to `hit`

        // "Soon" is the time when objects that begin to fade now have faded.
        enum VolumeIndex : uint8_t { ToChest, ToFeet, AroundCamera, ToChestSoon, VolumeCount };
        glm::vec3 _eye, _target, _eyeSoon, _targetSoon;
        std::array<Volume, VolumeCount> _volumes;
        std::array<Volume, 3> _thinVolumes; // nearly the same without AroundCamera, for IsBlockedBy
        // Lines from the camera through all parts of the picture, most of the distance to the character.
        std::array<glm::vec3, LineCount> _sightLines;
        glm::vec3 _sightLow, _sightHigh; // the box around them
    };

    static constexpr float GhostOpacity = 0.3f;

    // How far one object has faded. It fades while it is in the way, and comes back a moment later. An object that
    // enters the picture is in its final state at once.
    class Fading
    {
    public:
        // Call it in each frame in which the object is in the way.
        void MarkObstructing(Obstruction obstruction = Obstruction::Hides);
        bool IsObstructing() const { return _lastObstructed == Clock::Time(); }
        // For bodies, which are never AtCamera or Covers.
        bool IsHiding() const { return IsObstructing() && _obstruction == Obstruction::Hides; }
        bool IsOver() const; // false until the object is opaque again
        // Call it in each frame, after MarkObstructing; more calls in one frame do no harm. `ghostOpacity` is that of a
        // completely faded object.
        float UpdateOpacity(float ghostOpacity = GhostOpacity);
        float LastOpacity() const { return IsOver() ? 1 : _opacity; }

    private:
        float _opacity = 1;
        Obstruction _obstruction = Obstruction::Hides; // the worst in the last frame with one
        double _lastObstructed = -1, _lastUpdate = Clock::Time();
    };
};

// Makes everything shown below its object fade as one body.
//
// Bodies in the way fade to a ghost. Enemies turn to glass instead, which is more visible, unless they are giants that
// hide the character and threaten nobody.
class FadeGroup final : public Component
{
public:
    OcclusionFader::Fading Fading;
    Ref<FadeGroup> Rider;      // for a horse: its rider, with whom it fades
    bool IsPeaceful = false;   // a player or an NPC, not an enemy
    bool StaysVisible = false; // never more than glass: the player's opponent, horse or pet
    bool IsBuilding = false;   // fades like a house, when one of its triangles is in the way
    double LastThreat = -1000; // time of its last attack or chase

    // Called for each of its parts that is in the way, in each frame.
    void MarkObstructing(bool isGiant, OcclusionFader::Obstruction obstruction = OcclusionFader::Obstruction::Hides);
    float UpdateOpacity(); // current opacity
    // Opacity at the end of the visible range: it changes within a moment, wherever the player stops.
    float UpdateRangeOpacity(bool isTooFar);
    float ShadowOpacity() const { return _isGlass ? 1 : Fading.LastOpacity(); }
    bool HasFadedAway() const { return !_isGlass && !Fading.IsOver(); } // to a ghost or completely

private:
    bool IsGiant() const;
    bool _isGlass = false;
    float _glassOpacity = 0; // minimum opacity; 0 unless it is glass
    float _rangeOpacity = 0;
    double _lastGiant = -1, _lastUpdate = 0, _lastRangeUpdate = -1;
};
}
