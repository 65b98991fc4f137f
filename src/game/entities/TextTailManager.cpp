#include "entities/TextTailManager.h"
#include "actors/IActor.h"
#include "entities/CharacterManager.h"

namespace GameMain
{
void TextTailManager::Register(Ref<TextTail> tail)
{
    ComponentSystem::Register(tail);
    MapOf(*tail)[tail->VID] = tail;
}

void TextTailManager::Unregister(Ref<TextTail> tail)
{
    ComponentSystem::Unregister(tail);
    if (!tail) return;
    TextTailMap& map = MapOf(*tail);
    if (const auto found = map.find(tail->VID); found != map.end() && found->second == tail) map.erase(found);
}

void TextTailManager::Delete(TextTailMap& map, uint32_t vid)
{
    const auto found = map.find(vid);
    if (found != map.end()) ComponentSystem::Unregister(map.extract(found).mapped());
}

Ref<TextTail> TextTailManager::FindEntityTail(uint32_t vid) const
{
    const auto found = _entityTextTailMap.find(vid);
    return found == _entityTextTailMap.end() ? Ref<TextTail>() : found->second;
}

void TextTailManager::SetCharacterText(uint32_t vid, const std::string& name)
{
    if (const auto tail = FindEntityTail(vid)) tail->SetText(name);
}

void TextTailManager::RegisterChatTail(uint32_t vid, const std::string& message)
{
    const auto tail = FindEntityTail(vid);
    if (!tail) return;
    tail->SetChatText(message);
    tail->EnableChatText(true);
}

void TextTailManager::UpdateEntityTextTail(uint32_t vid)
{
    constexpr float Gap = 0.1f, RiderHeight = 1; // units
    const auto tail = FindEntityTail(vid);
    if (!tail || !tail->Owner) return;
    const ActorBounds bounds = tail->Owner->GetBounds();
    const float top = bounds.Center.y + bounds.Extents.y + (tail->Owner->IsMountingHorse() ? RiderHeight : 0);
    tail->Height = top + Gap;
}

bool TextTailManager::ShowEntityTextTail(const TextTail& tail)
{
    if (!tail.Owner || !tail.Owner->IsEnabled()) return false;
    const auto entity = CharacterManager::Instance().GetEntity(tail.VID);
    return entity && !entity->IsGuildWall() && entity->CanPickInstance();
}

void TextTailManager::LateUpdateComponent(TextTail& tail)
{
    if (tail.Type == EnumTextTailType::Item) return;
    const bool isShown = ShowEntityTextTail(tail);
    if (tail.Host()->Active() != isShown) tail.Host()->SetActive(isShown);
    if (isShown) tail.OnUpdate();
}
}
