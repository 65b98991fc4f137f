#pragma once
#include "server/player/Feature.h"

namespace DevServer
{
// The player's storage and that of the item mall. A password opens them.
class Storage final : public Feature
{
public:
    using Feature::Feature;
    void Start();
    bool IsOpen(EnumWindow window) const { return window == MALL ? _isMallOpen : _isSafeboxOpen; }

private:
    void AskForPassword(EnumWindow window);
    void OpenWindow(EnumWindow window, std::string_view password);
    void SendMallLink();
    void Store(ItemPos from, uint16_t cell);

    bool _isSafeboxOpen = false, _isMallOpen = false;
};
}
