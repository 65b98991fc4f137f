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
        std::string name, game;         // in motions; in the game
        int above = -1;                 // parent, which comes earlier in the list
        glm::vec3 place{0};             // its start, relative to the ground between the feet
        glm::quat rest{1, 0, 0, 0};     // only things in hands have a rotation of their own
        float late = 0;                 // seconds that its rotation lags behind the others
        float loose = 0, length = 0.25; // swings by itself: how much, and how long it is
        bool behind = false;            // never swings ahead, nor into the legs
        bool drapes = false;            // hangs straight down from a bent back, instead of following it
        int half = -1;                  // turns half as far as this bone, to cover a joint
    };
    struct Limb // two bones, and their end, which has a given position
    {
        int first, middle, end;
        // Positions of the end are relative to the first bone and follow this one; -1: relative to the ground.
        int with = -1;
        int collar = -1; // the bone above, which follows a raised arm
        int toes = -1;   // stay flat while the heel is up
        glm::vec3 bend{0, 0, 1};
        float heel = 0, ball = 0; // behind and ahead of the end: a foot rolls over them
    };

    struct Ball // a sphere that others touch and hit
    {
        int bone;
        float radius;
        glm::vec3 at{0}; // from the bone
    };

    std::vector<Bone> bones;
    std::vector<Limb> limbs;
    std::vector<Ball> balls;
    std::string steps = "step"; // their sound
    float size = 1;             // factor for the distances in motions

    void Scale(float scale); // makes the body taller by this factor
    static Rig Read(const std::string& path);
    int Find(const std::string& name) const; // throws if there is none
    bool Has(const std::string& name) const;

    // Bodies in the game look along -z, these along +z. Everything is turned when it's written, so that the game
    // needn't do it.
    static glm::vec3 Turned(glm::vec3 v) { return {-v.x, v.y, -v.z}; }
    static glm::quat Turned(glm::quat q) { return {q.w, -q.x, q.y, -q.z}; }
};
