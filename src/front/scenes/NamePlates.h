#pragma once
#include "runtime/Object.h"
#include <map>

namespace GameMain
{
// Plain labels over everybody in the world, until their name plates exist.
class NamePlates final : public Platform::Component
{
public:
    NamePlates();
    ~NamePlates() override;
    void Created() override;
    void LateUpdate(float) override; // as high as their owners

private:
    class Plate;
    std::map<int32_t, std::unique_ptr<Plate>> _plates; // by VID
};
}
