#pragma once
#include "core/ComponentSystem.h"
#include "entities/TextTail.h"
#include <map>

namespace GameMain
{
// All TextTails, by VID; the game doesn't create any. Labels of characters are shown while the player can pick
// the character.
class TextTailManager final : public ComponentSystem<TextTail, TextTailManager>
{
public:
    void Register(Ref<TextTail> tail); // one of each type per VID
    void Unregister(Ref<TextTail> tail);
    void DeleteCharacterTextTail(uint32_t vid) { Delete(_entityTextTailMap, vid); }
    void DeleteItemTextTail(uint32_t vid) { Delete(_itemTextTailMap, vid); }

    void SetCharacterText(uint32_t vid, const std::string& name);
    void RegisterChatTail(uint32_t vid, const std::string& message);
    void UpdateEntityTextTail(uint32_t vid);              // call when its owner changes size or mounts
    static bool ShowEntityTextTail(const TextTail& tail); // whether it should be visible

    void LateUpdateComponent(TextTail& tail);

private:
    using TextTailMap = std::map<uint32_t, Ref<TextTail>>;
    TextTailMap& MapOf(const TextTail& tail)
    {
        return tail.Type == EnumTextTailType::Item ? _itemTextTailMap : _entityTextTailMap;
    }
    Ref<TextTail> FindEntityTail(uint32_t vid) const;
    void Delete(TextTailMap& map, uint32_t vid);

    TextTailMap _entityTextTailMap, _itemTextTailMap;
};
}
