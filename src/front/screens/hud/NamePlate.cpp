#include "screens/hud/NamePlate.h"
#include "actors/IActor.h"
#include "assets/Assets.h"
#include "core/UIExtensions.h"
#include "entities/CharacterManager.h"
#include "locale/TR.h"
#include "model/GameChat.h"
#include "model/GameGuild.h"
#include "model/GamePlayer.h"
#include "model/events/PopupEvents.h"
#include "physics/Queries.h"
#include "runtime/Clock.h"
#include "session/GameRequests.h"
#include "ui/Clicks.h"

namespace GameMain
{
namespace
{
// The sign of a shop by its race, which depends on the item that the owner opened the shop with.
struct ShopSign
{
    uint32_t race;
    const char *style, *icon, *tint; // names in the theme; the icon is a file below "icons"
};
constexpr ShopSign ShopSigns[] = {
    {30000, "shop.normal", "two-coins", "brass"},   {30001, "shop.fire", "flame", "brass"},
    {30002, "shop.ice", "snowflake-2", "bone"},     {30003, "shop.paper", "quill", "leather"},
    {30004, "shop.wing", "feathered-wing", "teal"}, {30005, "shop.ribbon", "ribbon", "violet"},
    {30006, "shop.ice", "snowflake-2", "bone"},     {30007, "shop.fire", "flame", "brass"},
    {30008, "shop.ribbon", "ribbon", "violet"},
};
}

void NamePlate::SetType(uint32_t race, EnumActorType type)
{
    _race = race;
    _actorType = type;
    if (type == TYPE_NPC)
        SetClickActions(*_buttonInteraction, *this, {[this] {
            if (_actor) GameRequests::Instance().SendOnClickPacket(_actor->GetVID());
        }});
    if (type == TYPE_SHOP)
        SetClickActions(*_buttonShop, *this, {[this] {
            const Ref<IGameEntity> shop =
                _actor ? CharacterManager::Instance().GetShopEntity(_actor->GetVID()) : nullptr;
            if (shop) GamePlayer::Instance().SendClickShopPacket(*shop);
        }});
    if (type == TYPE_BUILDING) SetClickActions(*_buttonBuildingDestroy, *this, {[this] { ConfirmDestruction(); }});
}

void NamePlate::ConfirmDestruction()
{
    if (!_actor) return;
    const ClickAction destroy = [plate = Ref(*this), vid = _actor->GetVID()] {
        GameRequests::SendCommand(fmt::format("/build d {}", vid));
        if (plate && plate->_actor && plate->_actor->GetVID() == vid)
            plate->_buttonBuildingDestroy->Interactable = false;
    };
    PopupEvents::Instance().OnShowDialog(TR::LocalizeGame("GUILD_BUILDING_FIX_DELETE"), destroy, [] {});
}

void NamePlate::SelfUpdate()
{
    // UINT32_MAX: the player isn't on guild land. The button then stays as it is, as it also works from outside.
    if (GamePlayer::Instance().GetInGuildAreaId() != UINT32_MAX)
        Show(_buttonBuildingDestroy, GameGuild::Instance().IsMasterOnOwnLand());
}

// ---- texts

void NamePlate::SetVisibleName(const std::string& richText)
{
    if (IsShop()) return ShowShopSign(richText);
    _textCharacter->SetText(richText);
    Show(_textCharacter, !richText.empty());
}

// The name of a shop is "owner@title", both as players typed them.
void NamePlate::ShowShopSign(std::string_view name)
{
    constexpr float Margins = 57, MinWidth = 120, MaxWidth = 260; // units
    const size_t separator = name.find('@');
    const std::string_view owner = separator == name.npos ? "" : name.substr(0, separator);
    const std::string_view title = separator == name.npos ? name : name.substr(separator + 1);
    _shopTitle->SetText(GameChat::RemoveRichText(std::string(title)));
    _textCharacter->SetText(
        owner.empty() ? "" : "<color=#FFD74C>" + GameChat::RemoveRichText(std::string(owner)) + "</color>");
    if (const auto sign = std::ranges::find(ShopSigns, _race, &ShopSign::race); sign != std::end(ShopSigns))
    {
        _shopSign->Style = sign->style;
        _shopIcon->Tint = sign->tint;
        SetImage(*_shopIcon, fmt::format("icons/{}.png", sign->icon));
    }
    _shopSign->GetRectangle().SetSize(0, std::clamp(_shopTitle->PreferredSize().x + Margins, MinWidth, MaxWidth));
    Show(_textCharacter, !owner.empty());
    Show(_shopSign, true);
}

void NamePlate::SetGuildName(const std::string& name)
{
    const bool isShown = !IsBlank(name);
    if (isShown) _textGuild->SetText("[" + name + "]");
    Show(_textGuild, isShown);
}

void NamePlate::SetMessageBubbleText(const std::string& text)
{
    constexpr float MaxWidth = 300, LineHeight = 24, MaxLines = 3;
    constexpr glm::vec2 Margins{28, 16};
    constexpr float Rounding = 1; // else a text that just fits might wrap
    _textMessageBubble->SetText(text);
    Rectangle& bubble = Rectangle::GetOrAdd(*_bubble->Host());
    bubble.SetSize(0, std::min(_textMessageBubble->PreferredSize().x + Margins.x + Rounding, MaxWidth));
    // The preferred height depends on the width that was just set.
    const float textHeight = _textMessageBubble->PreferredSize().y;
    bubble.SetSize(1, std::clamp(textHeight, LineHeight, MaxLines * LineHeight) + Margins.y);
}

// ---- position

void NamePlate::ShowAt(glm::vec2 pixels, float scale, float distance)
{
    _distance = distance;
    Object& host = *Host();
    host.SetLocalScale(glm::vec3(scale));
    host.SetPosition({pixels, 0});
    _canvas->SetEnabled(true);
}

// Returns true if a wall hides `head` from `eye`. It must block both a ray to the left and one to the right of the
// head: posts and trunks are too narrow for that. Walls nearer to `eye` than `nearest` don't count.
static bool IsOccluded(glm::vec3 eye, glm::vec3 head, glm::vec3 nearest)
{
    constexpr float RayOffset = 0.6f; // units between the head and the end of each ray
    static const LayerMask walls{1u << Layers::Find("Object_Collider").value_or(0)};
    const glm::vec3 toHead = head - eye, toNearest = nearest - eye;
    constexpr glm::vec3 Epsilon{1e-6f, 0, 0}; // a vertical line has no sideways direction that could be normalised
    const glm::vec3 sideways = glm::normalize(glm::vec3(-toHead.z, 0, toHead.x) + Epsilon) * RayOffset;
    const auto isBlocked = [&](glm::vec3 ray) {
        const glm::vec3 direction = glm::normalize(ray);
        RayHit hit;
        if (RayCast(eye, direction, glm::length(ray), walls, {&hit, 1}) == 0) return false;
        return glm::dot(direction, toNearest) * hit.distance >= glm::dot(toNearest, toNearest);
    };
    return isBlocked(toHead - sideways) && isBlocked(toHead + sideways);
}

bool NamePlate::IsBehindBuilding(glm::vec3 camera, glm::vec3 player, glm::vec3 head)
{
    constexpr double Interval = 0.2, Spread = 0.1; // seconds; Spread: so that not all plates check in the same frame
    if (Clock::Time() < _nextOcclusionCheck) return _isBehindBuilding;
    _nextOcclusionCheck = Clock::Time() + Interval + Spread * double(Host().Id() % 16) / 16;

    // Buildings between the camera and the player fade out. They count only if they hide the head from both.
    constexpr float FadingShare = 0.8f; // of the line from the camera to the player
    const glm::vec3 endOfFading = glm::mix(camera, player, FadingShare);
    _isBehindBuilding =
        IsOccluded(camera, head, endOfFading) || (IsOccluded(camera, head, camera) && IsOccluded(player, head, player));
    return _isBehindBuilding;
}

void NamePlate::PlaceTexts(glm::vec3 head, float priority)
{
    constexpr float NameHeight = 22, GuildHeight = 20; // units
    constexpr glm::vec2 Margins{14, 9};                // names that nearly touch can't be read
    constexpr float SpeechPriority = 50;
    const float nameHeight = _textGuild->Host()->Active() ? NameHeight + GuildHeight : NameHeight;
    glm::vec2 size(_textCharacter->PreferredSize().x, nameHeight);
    if (_bubble->IsShown())
    {
        const Rectangle& bubble = Rectangle::GetOrAdd(*_bubble->Host());
        size = {std::max(size.x, bubble.Size().x), bubble.Position().y + bubble.Size().y};
        priority += SpeechPriority;
    }
    const float scale = Host()->LocalScale().x;
    const glm::vec2 bottomCentre = Host()->Position(), margins = Margins * scale, halfSize = size * scale / 2.0f;
    const Rect area{bottomCentre - glm::vec2(halfSize.x, 0) - margins,
                    bottomCentre + halfSize * glm::vec2(1, 2) + margins};
    _textPlacement.Request(area, head, priority);
    _nameGroup->Alpha = _guildGroup->Alpha = _textPlacement.Opacity();
    if (_buttonInteraction->Host()->Active()) PlaceButton(head);
}

// Lifts the button where it would cover the player.
void NamePlate::PlaceButton(glm::vec3 head)
{
    // The name requests its area before the button: else a name that a window has covered would never find a free one
    // again.
    constexpr float PriorityAfterName = -1, MaxSteps = 3;
    Rectangle& button = Rectangle::GetOrAdd(*_buttonInteraction->Host());
    const float scale = Host()->LocalScale().x;
    const glm::vec2 plate = Host()->Position(), size = button.Size() * scale;
    const glm::vec2 lowerLeft(plate.x - size.x / 2, plate.y + _buttonBaseY * scale);
    _buttonPlacement.Request({lowerLeft, lowerLeft + size}, head, PriorityAfterName, MaxSteps);
    button.SetPosition({0, _buttonBaseY + _buttonPlacement.OffsetY() / scale});
}

void NamePlate::Show(const Ref<Component>& part, bool isShown)
{
    if (part->Host()->Active() == isShown) return;
    part->Host()->SetActive(isShown);
    StackParts();
}

// Stacks the visible parts, from the health bar up to the speech.
void NamePlate::StackParts()
{
    float y = 0; // upper edge of the parts so far
    const auto add = [&y](const Ref<Component>& part, float gap) {
        if (!part->Host()->Active()) return;
        if (y > 0) y += gap;
        const auto rectangle = Rectangle::Of(*part->Host());
        rectangle->SetPosition({0, y});
        y += rectangle->Size().y;
    };
    add(_sliderHp, 0);
    add(_textCharacter, 2);
    add(_textGuild, 0);
    add(_shopSign, 2);
    add(_buttonBuildingDestroy, 8);
    add(_buttonInteraction, 8);
    _buttonBaseY = Rectangle::Of(*_buttonInteraction->Host())->Position().y;
    add(_bubble, 10);
}

void NamePlate::ResetAll()
{
    for (const Ref<Component>& part : std::initializer_list<Ref<Component>>{
             _textCharacter, _textGuild, _shopSign, _sliderHp, _buttonBuildingDestroy, _buttonInteraction})
        part->Host()->SetActive(false);
    _buttonBuildingDestroy->Interactable = true;
    _bubble->Reset();
    _actor = {};
    _nextOcclusionCheck = 0;
    StackParts();
}
}
