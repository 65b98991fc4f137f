#pragma once
#include <glm/gtc/quaternion.hpp>
#include <glm/vec3.hpp>
#include <map>
#include <string>
#include <vector>

// The bones of a body at rest, from a text file: docs/bodies.md explains it.
struct Rig
{
    struct Bone
    {
        std::string name, game;         // in motions; what the game looks for
        int above = -1;                 // comes first in the list
        glm::vec3 place{0};             // where it begins, from the ground between the feet
        glm::quat rest{1, 0, 0, 0};     // only what is held has a turn of its own
        float late = 0;                 // seconds that its turns come after the others
        float loose = 0, length = 0.25; // swings by itself: how much, and how long it is
        bool behind = false;            // never swings ahead, nor into the legs
        bool drapes = false;            // hangs straight down from a bent back, instead of going on like it
        int half = -1;                  // turns half as far as this one: what covers a joint
    };
    struct Limb // two bones and the end that is put somewhere
    {
        int first, middle, end;
        int with = -1;   // the end's places count from the first bone and go along with this one; -1: from the ground
        int collar = -1; // the bone above gives way to a raised arm
        int toes = -1;   // stay flat while the heel is up
        glm::vec3 bend{0, 0, 1};
        float heel = 0, ball = 0; // behind and ahead of the end: a foot rolls over them
    };

    struct Ball // what others touch and hit
    {
        int bone;
        float radius;
        glm::vec3 at{0}; // from the bone
    };

    std::vector<Bone> bones;
    std::vector<Limb> limbs;
    std::vector<Ball> balls;
    std::string steps = "step"; // as they sound
    float size = 1;             // distances of motions are made that much longer

    void Scale(float scale); // taller by that
    static Rig Read(const std::string& path);
    int Find(const std::string& name) const; // throws if there is none
    bool Has(const std::string& name) const;

    // The game's bodies look along -z, these along +z: all that goes into a file is turned, so that nothing turns in the game.
    static glm::vec3 Turned(glm::vec3 v) { return {-v.x, v.y, -v.z}; }
    static glm::quat Turned(glm::quat q) { return {q.w, -q.x, q.y, -q.z}; }
};
