#include "entities/TextTail.h"
#include "actors/IActor.h"
#include "core/Timer.h"
#include "drawing/Camera.h"
#include "entities/CharacterManager.h"

namespace GameMain
{
void TextTail::EnableChatText(bool isShown)
{
    constexpr double Duration = 5; // seconds
    _chatTail->SetActive(isShown);
    _isChatTailActive = isShown;
    if (isShown) _chatTimeEnd = ElapsedTimer::GetTime() + Duration;
}

void TextTail::RefreshChatTail()
{
    if (!_isChatTailActive || ElapsedTimer::GetTime() <= _chatTimeEnd) return;
    EnableChatText(false);
    _chatTail->SetText("");
}

void TextTail::OnUpdate()
{
    constexpr float ViewRange = 45; // units
    const Ref<Camera> camera = Camera::Main();
    const Ref<IGameEntity> main = CharacterManager::Instance().GetMainEntity();
    if (!camera || !main || !Owner) return;
    // The transform: it is off the screen for souls, who don't see most things. x and y are 0 to 1, z is ahead.
    const glm::vec3 onScreen = camera->ToViewport(Owner->GetTransform().Position());
    const bool isOnScreen = onScreen.x >= 0 && onScreen.x <= 1 && onScreen.y >= 0 && onScreen.y <= 1 && onScreen.z >= 0;
    const glm::vec3 position = Owner->GetInternalPosition();
    const Ref<IGameEntity> entity = Owner->GetEntity();
    const bool isNear = glm::distance(main->GetPixelPosition(), position) <= ViewRange;
    const bool isPicked = entity && (entity->IsSelected() || entity->IsTargeted());
    const bool isShown = isNear ? isOnScreen : isPicked; // a distant one also counts as shown beside the screen
    _canvasGroup->Alpha = isShown ? 1 : 0;
    _canvasGroup->BlocksPointer = isShown && !Owner->IsPC();
    if (isShown)
        Rectangle::GetOrAdd(*_canvasGroup->Host())
            .SetWorldPosition(camera->ToSurface(position + glm::vec3(0, Height, 0)));
    RefreshChatTail();
}
}
