#pragma once
#include <glm/gtc/quaternion.hpp>
#include <glm/vec3.hpp>
#include <map>
#include <string>
#include <vector>

// The bones of a body at rest, from a text file: docs/bodies.md explains it. Metres; bodies face +z, +x is their right.
struct Rig
{
    struct Bone
    {
        std::string name;           // in motions
        std::string gameName;       // what the game looks for
        int parent = -1;            // index of an earlier bone; -1: none
        glm::vec3 position{0};      // its start, relative to the ground between the feet
        glm::quat rest{1, 0, 0, 0}; // no rotation: no rig has another, nor does FigureFile.cpp write it
        float delay = 0;            // seconds that its rotation lags behind the others
        float looseness = 0;        // swings by itself, from 0 (not at all) to 1 (like a thread)
        float length = 0.25;        // of a bone that swings
        bool staysBehind = false;   // never swings ahead of the body, nor into the legs
        bool hangsStraight = false; // hangs straight down from a bent back, instead of following it
        int halfOf = -1;            // rotates half as far as this bone, to cover a joint; -1: none
    };
    struct Limb // two bones, and their end, which motions can give a position
    {
        int first, middle, end; // such as upper arm, forearm and hand
        int reference = -1;     // positions of the end are relative to `first` and follow this bone; -1: to the ground
        int collar = -1;        // the bone above `first`, which follows a raised arm; -1: none
        int toes = -1;          // stay flat while the heel is up; -1: none
        glm::vec3 bendDirection{0, 0, 1};     // where the middle joint goes when the limb bends
        float heelLength = 0, ballLength = 0; // how far the sole reaches behind and ahead of the end: it rolls there
    };
    struct CollisionSphere // part of the body that others bump into and hit
    {
        int bone;
        float radius;
        glm::vec3 offset{0}; // from the bone
    };

    std::vector<Bone> bones;
    std::vector<Limb> limbs;
    std::vector<CollisionSphere> collisionSpheres;
    std::string stepSound = "step"; // prefix of the sound files of its steps
    float size = 1;                 // factor for the distances in motions

    void Scale(float scale); // makes the body taller by this factor
    static Rig Read(const std::string& path);
    int Find(const std::string& name) const; // index of the bone; throws if there is none
    bool Has(const std::string& name) const;

    // Bodies in the game look along -z, these along +z. All positions and rotations are converted when they are
    // written, so that the game needn't do it.
    static glm::vec3 ToGameAxes(glm::vec3 v) { return {-v.x, v.y, -v.z}; }
    static glm::quat ToGameAxes(glm::quat q) { return {q.w, -q.x, q.y, -q.z}; }
};
