#include "app/Components.h"
#include "app/MainApplication.h"
#include "app/ReferralQrCode.h"

namespace GameMain
{
void RegisterAppComponents()
{
    RegisterComponent<MainApplication>("MainApplication");
    RegisterComponent<ReferralQrCode>("ReferralQrCode");
}
}
