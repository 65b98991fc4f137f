#pragma once
#include "core/Namespaces.h"
#include "runtime/Enumeration.h"
#include "ui/Group.h"
#include "ui/Label.h"

namespace GameMain
{
class IActor;
ENUMERATION(EnumTextTailType, uint8_t, Entity, Item)

// A line of a text tail, with a background of its own.
class TextTailInstance final : public Component
{
public:
    void SetActive(bool isActive) { Host()->SetActive(isActive); }
    void SetText(std::string_view text) { _text->SetText(text); }
    void SetColor(Colour colour) { _text->SetColour(colour); }
    const std::string& Text() const { return _text->Text(); }
    void Widgets(auto&& bind) { bind("Text", _text); }

private:
    Ref<Label> _text;
};

// The texts above a character or an item on the ground: its name and what it says. TextTailManager updates it. The game
// itself shows an EntityHUD above characters, which GameEntity also calls their text tail, and a PlaceLabel above
// items.
class TextTail final : public Component
{
public:
    static constexpr auto Template = "UserInterface/Prefabs/PlayerUI/TextTrail";

    EnumTextTailType Type = EnumTextTailType::Entity;
    uint32_t VID = 0;
    Ref<IActor> Owner;
    float Height = 0; // units above its owner

    void SetText(const std::string& name) { _characterTail->SetText(name); }
    void SetColor(Colour colour) { _characterTail->SetColor(colour); }
    void EnableGuildText(bool isShown) { _guildTail->SetActive(isShown); }
    void EnableOwnerText(bool isShown) { _ownerTail->SetActive(isShown); }
    void SetChatText(const std::string& message) { _chatTail->SetText(message); }
    void EnableChatText(bool isShown); // for five seconds
    void RefreshChatTail();            // hides the chat text after that time
    bool IsShown() const { return _canvasGroup->Alpha > 0; }

    void OnUpdate(); // follows its owner
    void Widgets(auto&& bind)
    {
        bind("Contents", _canvasGroup);
        bind("Contents/Character", _characterTail);
        bind("Contents/Guild", _guildTail);
        bind("Contents/Owner", _ownerTail);
        bind("Contents/Chat", _chatTail);
    }

private:
    Ref<Group> _canvasGroup;
    Ref<TextTailInstance> _characterTail, _guildTail, _ownerTail, _chatTail;
    bool _isChatTailActive = false;
    double _chatTimeEnd = 0; // ElapsedTimer seconds
};
}
