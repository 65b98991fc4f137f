#pragma once
#include <glm/vec3.hpp>
#include <map>
#include <optional>
#include <string>
#include <vector>

// A motion as it is written: key poses and what happens on the way. See docs/bodies.md.
struct Motion
{
    enum class Ease { Smooth, Stop, Hit, Line };
    struct Item // what a pose says of a bone
    {
        std::optional<glm::vec3> turn, at, aim;
        float roll = 0, elbow = 0;
        std::optional<float> grips; // where on the other hand's weapon
        bool stays = false;         // on its spot of the ground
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
        std::string who{}; // plays it; empty: all
    };
    struct Section // seen several times, -1: until something else begins
    {
        float from = 0, to = 0;
        int times = 0;
    };

    std::string name;
    std::vector<Use> uses{};
    float length = 1;
    bool loops = false, isMirrored = false;
    bool isThroughGround = false; // out of a grave, or away into the earth; all others stay above it
    Section section{};
    glm::vec3 travel{0};
    std::vector<Moment> moments{};
    std::vector<Key> keys{}; // in the order of time, the second half of a mirrored one too

    bool IsRiding() const; // the saddle is its ground
    bool IsDeath() const;
    float When(const std::string& moment, float otherwise) const;
    void Stretch(float newLength); // with all that happens in it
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
