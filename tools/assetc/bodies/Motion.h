#pragma once
#include <glm/vec3.hpp>
#include <map>
#include <optional>
#include <string>
#include <vector>

// A motion from a text file: key poses and the events between them. See docs/bodies.md.
struct Motion
{
    enum class Ease { Smooth, Stop, Hit, Line };
    struct Item // one bone in a pose
    {
        std::optional<glm::vec3> turn, at, aim;
        float roll = 0, elbow = 0;
        std::optional<float> grips; // position on the weapon in the other hand
        bool stays = false;         // keeps its position on the ground
        glm::vec3 shift{0};         // of the whole pose
    };
    using Pose = std::map<std::string, Item>;
    struct Key
    {
        float time = 0;
        Ease ease = Ease::Smooth;
        Pose pose{};
    };
    struct Moment
    {
        float time;
        std::string name;
    };
    struct Use
    {
        std::string mode, name;
        int chance = 100;
        std::string who{}; // who plays the motion; empty: everybody
    };
    struct Section // repeated several times, -1 = until another motion begins
    {
        float from = 0, to = 0;
        int times = 0;
    };

    std::string name;
    std::vector<Use> uses{};
    float length = 1;
    bool loops = false, isMirrored = false;
    bool isThroughGround = false; // comes out of a grave or sinks into the earth; in other motions bodies stay above it
    Section section{};
    glm::vec3 travel{0};
    std::vector<Moment> moments{};
    std::vector<Key> keys{}; // in order of time, including the second half of a mirrored motion

    bool IsRiding() const; // the saddle is its ground
    bool IsDeath() const;
    float When(const std::string& moment, float otherwise) const;
    void Stretch(float newLength); // with all its events
};

class MotionBook
{
public:
    void Read(const std::string& path); // a file, or all .txt of a folder
    const Motion& Find(const std::string& name) const;
    const std::vector<Motion>& All() const { return _motions; }

private:
    void ReadFile(const std::string& path);
    std::vector<Motion> _motions;
    std::map<std::string, Motion::Pose> _poses;
};

std::string OtherSide(std::string name); // HandL for HandR
