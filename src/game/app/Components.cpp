#include "app/Components.h"
#include "app/MainApplication.h"
#include "app/ReferralQrCode.h"
#include "model/QuestManager.h"

namespace GameMain
{
void RegisterAppComponents()
{
    RegisterComponent<MainApplication>("MainApplication");
    RegisterComponent<ReferralQrCode>("ReferralQrCode");
    RegisterComponent<QuestManager>("QuestManager");
}
}
