#pragma once
#include "server/player/Feature.h"

namespace DevServer
{
// Stats and skills that the player raises with points or learns from books.
class Training final : public Feature
{
public:
    using Feature::Feature;
    void Start();
    void SendSkills();
    uint32_t ChooseBookSkill();    // for a new skill book
    bool ReadBook(uint32_t skill); // false if the player can't learn it
    bool ForgetSkill(uint32_t skill);

private:
    void ChangeStat(std::string_view name, int32_t change);
    void RaiseSkill(uint32_t id);
};
}
