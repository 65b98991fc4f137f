#pragma once
#include "core/Enumerations.h"
#include "core/Singleton.h"

namespace GameMain
{
class UIAffectShower;
class UIQuestDialog;

// Refreshes the boards of the playing view that are there when the model tells a change of the player's state.
class GameInterface final : public SingletonBehaviour<GameInterface>
{
public:
    void RefreshStatus() const;
    void SetAffect(EnumAffect affect) const;
    Ref<UIAffectShower> GetAffectShower() const;
    Ref<UIQuestDialog> GetQuestDialog() const; // none while nobody speaks
    void Created() override;
    void LateUpdate(float dt) override;

private:
    bool _isOld = true;
};
}
