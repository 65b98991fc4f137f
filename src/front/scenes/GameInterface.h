#pragma once
#include "core/Enumerations.h"
#include "core/Singleton.h"

namespace GameMain
{
class UIAffectShower;
class UIQuestDialog;

// Refreshes the boards of the HUD, also hidden ones, when the player's state changes.
class GameInterface final : public SingletonBehaviour<GameInterface>
{
public:
    void RefreshStatus() const;
    void SetAffect(EnumAffect affect) const;
    Ref<UIAffectShower> GetAffectShower() const;
    Ref<UIQuestDialog> GetQuestDialog() const; // null while no dialog is open
    void Created() override;
    void LateUpdate(float dt) override;

private:
    bool _isOutdated = true; // the boards have to be refreshed
};
}
