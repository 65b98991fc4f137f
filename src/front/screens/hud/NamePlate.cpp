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
struct ShopSign
{
    uint32_t race;
    const char *style, *icon, *tint;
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
        SetClicks(*_buttonInteraction, *this, {[this] {
            if (_actor) GameRequests::Instance().SendOnClickPacket(_actor->GetVID());
        }});
    if (type == TYPE_SHOP)
        SetClicks(*_buttonShop, *this, {[this] {
            const Ref<IGameEntity> shop =
                _actor ? CharacterManager::Instance().GetShopEntity(_actor->GetVID()) : nullptr;
            if (shop) GamePlayer::Instance().SendClickShopPacket(*shop);
        }});
    if (type == TYPE_BUILDING) SetClicks(*_buttonBuildingDestroy, *this, {[this] { AskToDestroy(); }});
}

void NamePlate::AskToDestroy()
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
    if (GamePlayer::Instance().GetInGuildAreaId() != UINT32_MAX)
        Show(_buttonBuildingDestroy, GameGuild::Instance().IsMasterOnOwnLand());
}

// ---- texts

void NamePlate::SetVisibleName(const std::string& richText)
{
    if (IsShop()) return ShowShop(richText);
    _textCharacter->SetText(richText);
    Show(_textCharacter, !richText.empty());
}

// The name of a shop is "owner@title", both as players typed them.
void NamePlate::ShowShop(std::string_view name)
{
    constexpr float Around = 57, Narrowest = 120, Widest = 260;
    const size_t at = name.find('@');
    const std::string_view owner = at == name.npos ? "" : name.substr(0, at);
    // Without an "@" this is the whole name.
    _shopTitle->SetText(GameChat::RemoveRichText(std::string(name.substr(at + 1))));
    _textCharacter->SetText(
        owner.empty() ? "" : "<color=#FFD74C>" + GameChat::RemoveRichText(std::string(owner)) + "</color>");
    if (const auto sign = std::ranges::find(ShopSigns, _race, &ShopSign::race); sign != std::end(ShopSigns))
    {
        _shopSign->Style = sign->style;
        _shopIcon->Tint = sign->tint;
        SetImage(*_shopIcon, fmt::format("icons/{}.png", sign->icon));
    }
    _shopSign->GetRectangle().SetSize(0, std::clamp(_shopTitle->PreferredSize().x + Around, Narrowest, Widest));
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
    constexpr float Widest = 300, Lines = 3, Line = 24;
    constexpr glm::vec2 Around{28, 16};
    _textMessageBubble->SetText(text);
    Rectangle& place = Rectangle::GetOrAdd(*_bubble->Host());
    place.SetSize(0, std::min(_textMessageBubble->PreferredSize().x + Around.x + 1, Widest));
    place.SetSize(1, std::clamp(_textMessageBubble->PreferredSize().y, Line, Lines * Line) + Around.y);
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

// Returns true if something wider than a post or a trunk hides `head` from `eye`. Ignores what is closer to `eye` than
// `nearest`.
static bool HidesFrom(glm::vec3 eye, glm::vec3 head, glm::vec3 nearest)
{
    constexpr float Half = 0.6f;
    static const LayerMask walls{1u << Layers::Find("Object_Collider").value_or(0)};
    const glm::vec3 way = head - eye,
                    side = glm::normalize(glm::vec3(-way.z, 0, way.x) + glm::vec3(1e-6f, 0, 0)) * Half;
    return std::ranges::all_of(std::array{-side, side}, [&](glm::vec3 aside) {
        RayHit hit;
        const glm::vec3 look = glm::normalize(way + aside), least = nearest - eye;
        return RayCast(eye, look, glm::length(way + aside), walls, {&hit, 1}) > 0 &&
               glm::dot(look, least) * hit.distance >= glm::dot(least, least);
    });
}

bool NamePlate::IsBehindHouse(glm::vec3 eye, glm::vec3 hero, glm::vec3 head)
{
    constexpr double Interval = 0.2, Spread = 0.1; // seconds; Spread: so that not all plates check in the same frame
    constexpr float Fades = 0.8f;                  // houses within this share of the way to the player may have faded
    if (Clock::Time() < _nextLook) return _isBehindHouse;
    _nextLook = Clock::Time() + Interval + Spread * double(Host().Id() % 16) / 16;
    return _isBehindHouse = HidesFrom(eye, head, glm::mix(eye, hero, Fades)) ||
                            (HidesFrom(eye, head, eye) && HidesFrom(hero, head, hero));
}

void NamePlate::FadeName(glm::vec3 head, float nearer)
{
    constexpr float Line = 22, Guild = 20, Speaks = 50;
    constexpr glm::vec2 Around{14, 9}; // margin: names that nearly touch can't be read
    glm::vec2 size(_textCharacter->PreferredSize().x, _textGuild->Host()->Active() ? Line + Guild : Line);
    const bool speaks = _bubble->IsShown();
    if (speaks)
    {
        const Rectangle& bubble = Rectangle::GetOrAdd(*_bubble->Host());
        size = {std::max(size.x, bubble.Size().x), bubble.Position().y + bubble.Size().y};
    }
    const float scale = Host()->LocalScale().x;
    const glm::vec2 feet = Host()->Position(), around = Around * scale, half = size * scale / 2.0f;
    _placement.Request({feet - glm::vec2(half.x, 0) - around, feet + half * glm::vec2(1, 2) + around}, head,
                       speaks ? nearer + Speaks : nearer);
    _nameGroup->Alpha = _guildGroup->Alpha = _placement.Opacity();
    if (_buttonInteraction->Host()->Active()) LiftButton(head);
}

// Lifts the button where it would cover the player.
void NamePlate::LiftButton(glm::vec3 head)
{
    // The name looks for room before the button: else a name that a window has covered would never find room again.
    constexpr float Steps = 3, AfterName = -1;
    Rectangle& button = Rectangle::GetOrAdd(*_buttonInteraction->Host());
    const float scale = Host()->LocalScale().x;
    const glm::vec2 middle = Host()->Position(), size = button.Size() * scale,
                    foot(middle.x - size.x / 2, middle.y + _buttonFoot * scale);
    _buttonPlacement.Request({foot, foot + size}, head, AfterName, Steps);
    button.SetPosition({0, _buttonFoot + _buttonPlacement.OffsetY() / scale});
}

void NamePlate::Show(const Ref<Component>& part, bool isShown)
{
    if (part->Host()->Active() == isShown) return;
    part->Host()->SetActive(isShown);
    Stack();
}

// Stacks the visible parts, from the health bar up to the speech.
void NamePlate::Stack()
{
    const auto height = [](const Ref<Component>& part) { return Rectangle::Of(*part->Host())->Size().y; };
    float at = 0;
    const auto put = [&](const Ref<Component>& part, float gap) {
        if (!part->Host()->Active()) return;
        if (at > 0) at += gap;
        Rectangle::Of(*part->Host())->SetPosition({0, at});
        at += height(part);
    };
    put(_sliderHp, 0);
    put(_textCharacter, 2);
    put(_textGuild, 0);
    put(_shopSign, 2);
    put(_buttonBuildingDestroy, 8);
    put(_buttonInteraction, 8);
    _buttonFoot = Rectangle::Of(*_buttonInteraction->Host())->Position().y;
    put(_bubble, 10);
}

void NamePlate::ResetAll()
{
    for (const Ref<Component>& part : std::initializer_list<Ref<Component>>{
             _textCharacter, _textGuild, _shopSign, _sliderHp, _buttonBuildingDestroy, _buttonInteraction})
        part->Host()->SetActive(false);
    _buttonBuildingDestroy->Interactable = true;
    _bubble->Reset();
    _actor = {};
    _nextLook = 0;
    Stack();
}
}
