#pragma once
#include "entities/EntityHUD.h"
#include "runtime/Object.h"
#include <map>
#include <memory>

// Answers every entity that wants a name plate with a plain label on this canvas.
class NameLabels final : public Platform::Component
{
public:
    void Created() override;
    void LateUpdate(float) override; // bodies change

private:
    struct Plate;
    std::map<int32_t, std::shared_ptr<Plate>> _plates; // by the id of the entity's actor
};
