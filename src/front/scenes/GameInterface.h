#pragma once
#include "core/Singleton.h"

namespace GameMain
{
// Refreshes the boards of the playing view that are there when the model tells a change of the player's state.
class GameInterface final : public SingletonBehaviour<GameInterface>
{
public:
    void RefreshStatus() const;
    void Created() override;
    void LateUpdate(float dt) override;

private:
    bool _isOld = true;
};
}
