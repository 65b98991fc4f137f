#pragma once
#include <glm/vec3.hpp>
#include <map>
#include <optional>
#include <string>
#include <vector>

// A motion from a text file: key poses and the events between them. See docs/bodies.md. Metres, seconds and degrees.
struct Motion
{
    enum class Ease // how a motion passes a key
    {
        Smooth,
        Stop, // comes to rest there
        Hit,  // arrives at full speed, then stops
        Line  // moves evenly before and after
    };
    struct BonePose
    {
        std::optional<glm::vec3> rotation;
        std::optional<glm::vec3> position; // relative to that at rest; of a hand, relative to the shoulder
        std::optional<glm::vec3> aim;      // direction of the object in the hand
        float roll = 0;                    // of the object in the hand
        float elbow = 0;                   // how far the elbow is lifted outwards
        std::optional<float> gripOffset;   // also grips the other hand's weapon, at this distance from that hand
        bool staysOnGround = false;        // keeps the position on the ground that the previous key gave it
        glm::vec3 shift{0};                // of the whole pose
    };
    using Pose = std::map<std::string, BonePose>; // by names of bones
    struct Key
    {
        float time = 0;
        Ease ease = Ease::Smooth;
        Pose pose{};
    };
    struct Moment // an event, such as `hit-start` or `sound=roar`
    {
        float time;
        std::string name;
    };
    struct Use // where the game plays the motion
    {
        std::string mode, name; // without the prefixes of EnumAnimationMode and EnumAnimationName
        int chance = 100;       // percent, if there are several motions for it
        std::string group{};    // only races of this group (`for`) play the motion; empty: all
    };
    struct Section // a part of the motion that is repeated; none if `to` is 0
    {
        float from = 0, to = 0;
        int times = 0; // -1: until another motion begins
    };

    std::string name;
    std::vector<Use> uses{};
    float length = 1;
    bool loops = false;
    bool isMirrored = false;      // the second half is the first one with left and right exchanged
    bool isThroughGround = false; // comes out of a grave or sinks into the earth; in other motions bodies stay above it
    Section section{};
    glm::vec3 travel{0}; // how far the whole motion carries the body
    std::vector<Moment> moments{};
    std::vector<Key> keys{}; // in order of time, including the second half of a mirrored motion

    bool IsRiding() const; // its ground is the saddle
    bool IsDeath() const;
    float TimeOf(const std::string& moment, float fallback) const;
    void Stretch(float newLength); // scales the times of all keys and moments, too
};

// All motions of one folder, and the named poses that they share.
class MotionBook
{
public:
    void Read(const std::string& path); // a file, or all .txt of a folder
    const Motion& Find(const std::string& name) const;
    const std::vector<Motion>& All() const { return _motions; }

private:
    friend class MotionReader;
    void ReadFile(const std::string& path); // MotionReader.cpp
    std::vector<Motion> _motions;
    std::map<std::string, Motion::Pose> _poses;
};

std::string OtherSide(std::string name); // HandL for HandR; other names stay
