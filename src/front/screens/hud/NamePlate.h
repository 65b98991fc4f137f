#pragma once
#include "entities/EntityHUD.h"
#include "screens/hud/MessageBubble.h"
#include "ui/Button.h"
#include "ui/Group.h"
#include "ui/Image.h"
#include "ui/Label.h"
#include "ui/LabelPlacement.h"
#include "ui/Panel.h"
#include "ui/ProgressBar.h"

namespace GameMain
{
class IActor;

// The plate above a character, shop or building: names, health, the shop's sign, speech, and buttons to interact with
// it. PanelHUD moves the plate.
class NamePlate final : public Component, public EntityHUD
{
public:
    static constexpr auto Template = "UserInterface/GUI/MainUI/EntityHUD";

    void SetOwner(const Ref<IActor>& actor) { _actor = actor; }
    IActor* GetOwner() const { return _actor.Get(); }
    bool IsShop() const { return _actorType == TYPE_SHOP; }

    void SetType(uint32_t race, EnumActorType type) override;
    void SetVisibleName(const std::string& richText) override;
    void SetGuildName(const std::string& name) override;
    void SetMessageBubbleActive(bool isActive) override { _bubble->SetActive(isActive); }
    void SetMessageBubbleText(const std::string& text) override;

    void Hide() { _canvas->SetEnabled(false); }
    void ShowAt(glm::vec2 pixels, float scale, float distance);
    bool IsShown() const { return _canvas->Enabled(); }
    float Distance() const { return _distance; } // from the camera, when the plate was shown last
    // Returns true if a building hides the head. Ignores buildings that have faded out. The result is cached for 0.2 to
    // 0.3 s.
    bool IsBehindBuilding(glm::vec3 camera, glm::vec3 player, glm::vec3 head);
    // Fades the names out where more important texts take their area; see LabelPlacement for the priority.
    void PlaceTexts(glm::vec3 head, float priority);
    void SetInteractionButtonActive(bool isActive) { Show(_buttonInteraction, isActive); }
    void SelfUpdate(); // for a guild's building: offers to tear it down, if the player may
    void SetHPBarActive(bool isActive) { Show(_sliderHp, isActive); }
    void SetHP(uint8_t percent) { _sliderHp->Set(float(percent) / 100); }
    void ResetAll(); // clears the plate for its next owner

    void Widgets(auto&& bind)
    {
        bind(".", _canvas);
        bind("Name", _textCharacter);
        bind("Name", _nameGroup);
        bind("Guild", _textGuild);
        bind("Guild", _guildGroup);
        bind("Hp", _sliderHp);
        bind("Shop", _shopSign);
        bind("Shop", _buttonShop);
        bind("Shop/Icon", _shopIcon);
        bind("Shop/Title", _shopTitle);
        bind("ButtonInteraction", _buttonInteraction);
        bind("ButtonBuildingDestroy", _buttonBuildingDestroy);
        bind("Bubble", _bubble);
        bind("Bubble/Text", _textMessageBubble);
    }

private:
    void Show(const Ref<Component>& part, bool isShown); // also moves the other parts
    void StackParts();
    void PlaceButton(glm::vec3 head);
    void ShowShopSign(std::string_view name);
    void ConfirmDestruction();

    EnumActorType _actorType{};
    uint32_t _race = 0;
    float _distance = 0;
    double _nextOcclusionCheck = 0; // game time in seconds
    bool _isBehindBuilding = false;
    LabelPlacement _textPlacement, _buttonPlacement;
    float _buttonBaseY = 0; // height of the button while it isn't lifted
    Ref<IActor> _actor;
    Ref<Canvas> _canvas;
    Ref<Group> _nameGroup, _guildGroup;
    Ref<Label> _textCharacter, _textGuild, _shopTitle, _textMessageBubble;
    Ref<ProgressBar> _sliderHp;
    Ref<Panel> _shopSign;
    Ref<Icon> _shopIcon;
    Ref<Button> _buttonInteraction, _buttonBuildingDestroy, _buttonShop;
    Ref<MessageBubble> _bubble;
};
}
