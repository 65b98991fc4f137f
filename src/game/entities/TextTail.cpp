#include "entities/TextTail.h"
#include "actors/IActor.h"
#include "core/Timer.h"
#include "drawing/Camera.h"
#include "entities/CharacterManager.h"

namespace GameMain
{
void TextTail::EnableChatText(bool isShown)
{
    constexpr double Seconds = 5;
    _chatTail->SetActive(isShown);
    _isChatTailActive = isShown;
    if (isShown) _chatTimeEnd = ElapsedTimer::GetTime() + Seconds;
}

void TextTail::RefreshChatTail()
{
    if (!_isChatTailActive || ElapsedTimer::GetTime() <= _chatTimeEnd) return;
    EnableChatText(false);
    _chatTail->SetText("");
}

void TextTail::OnUpdate()
{
    constexpr float Sight = 45;
    const Ref<Camera> camera = Camera::Main();
    const Ref<IGameEntity> main = CharacterManager::Instance().GetMainEntity();
    if (!camera || !main || !Owner) return;
    const glm::vec3 seen = camera->ToViewport(Owner->GetTransform().Position()), place = Owner->GetInternalPosition();
    const bool isOnScreen = seen.x >= 0 && seen.x <= 1 && seen.y >= 0 && seen.y <= 1 && seen.z >= 0;
    const Ref<IGameEntity> entity = Owner->GetEntity();
    const bool isNear = glm::distance(main->GetPixelPosition(), place) <= Sight;
    const bool isShown = isNear ? isOnScreen : entity && (entity->IsSelected() || entity->IsTargeted());
    _canvasGroup->Alpha = isShown ? 1 : 0;
    _canvasGroup->BlocksPointer = isShown && !Owner->IsPC();
    if (isShown)
        Rectangle::On(*_canvasGroup->Host()).SetWorldPosition(camera->ToSurface(place + glm::vec3(0, Height, 0)));
    RefreshChatTail();
}
}
