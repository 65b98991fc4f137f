#pragma once
#include "physics/Solid.h"
#include "runtime/Object.h"
#include <optional>

namespace Platform
{
class Mesh;

// Whom the eye never loses: what hides him, or stands right before the eye, fades as a whole within a moment, and comes back when
// it has been out of the way for a while. Land and sky never do. Whoever frames him says so each frame, see FreeLook.
class InSight
{
public:
    static inline std::optional<glm::vec3> Who;       // the middle of his chest
    static inline glm::vec3 WhoMoves{0}, EyeMoves{0}; // units a second, so that all is out of the way in time

    // What has to be free for that eye: a beam as wide as it, up to shortly before him.
    class Beam
    {
    public:
        explicit Beam(glm::vec3 eye);
        bool Meets(glm::vec3 low, glm::vec3 high) const;                                                       // an upright box
        bool Meets(const Mesh& mesh, size_t first, size_t count, const glm::mat4& place = glm::mat4(1)) const; // so many of its indices
        bool MeetsBody(glm::vec3 middle, float radius, glm::vec3 feet) const;                                  // of a person, a beast or a giant
        bool MeetsCrown(glm::vec3 foot, float wide, float low, float high) const;                              // of a tree: heights above its foot

    private:
        struct Way
        {
            Solid solid;
            glm::vec3 low, high;
        };
        static Way MakeWay(glm::vec3 eye, glm::vec3 who);
        static Way Around(const Solid& solid) { return {solid, solid.centre - solid.Reach(), solid.centre + solid.Reach()}; }
        glm::vec3 _eye;
        Way _ways[3]; // now, when what hides him then will have faded, and right around the eye
    };

    // How much of a thing is seen now, 1 to `rest`. It is known by any address of its own. What comes into the picture has faded already.
    static float ShareOf(const void* thing, bool isInWay, float rest = 0, bool isNew = false);
    static constexpr float Seconds = 0.2f; // in which it fades
};

// All that is shown below it is one body, and fades as one.
class OneBody final : public Component
{
public:
    bool IsInWay = false;   // some part of it, in the picture that is being drawn
    uint32_t LastFrame = 0; // that showed it
};
}
