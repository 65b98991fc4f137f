#include "entities/GroundItem.h"
#include "assets/Assets.h"
#include "assets/Template.h"
#include "core/TextExtensions.h"
#include "effects/EffectManager.h"
#include "entities/CharacterManager.h"
#include "entities/GroundItemManager.h"
#include "locale/TR.h"
#include "model/GameChat.h"
#include "model/GamePlayer.h"
#include "runtime/Layers.h"

namespace GameMain
{
constexpr float MinHeight = 0.2f, MaxHeight = 0.7f; // units above _endY, between which items float

void GroundItem::Attached()
{
    Host()->Layer = Layers::Find("Ground_Item").value_or(0);
    _collider = Host()->Add<SphereCollider>();
}

void GroundItem::SetPosition(glm::vec3 position) { Host()->SetPosition(position + glm::vec3(0, MinHeight, 0)); }

void GroundItem::Animate()
{
    constexpr float AboveGround = 0.1f;
    _endY += AboveGround;
    const glm::vec3 position = GetPosition();
    Host()->SetPosition({position.x, _endY, position.z});
    if (_poolCurrent) _poolCurrent->SetTRS({position.x, _endY + MinHeight, position.z});
}

bool GroundItem::IsFloating() const
{
    constexpr int32_t LastMoney = 2; // item ID 1 is gold, which lies still; 2 isn't used
    return _model && _itemData && _itemData->Id > LastMoney;
}

void GroundItem::Update(float elapsed)
{
    constexpr float Speed = 0.5f, TurnSpeed = 100; // units and degrees per second
    if (!IsFloating()) return;
    _model->SetLocalRotation(_model->LocalRotation() * FromAngles({0, TurnSpeed * elapsed, 0}));
    glm::vec3 position = _model->Position();
    position.y += _isRising ? Speed * elapsed : -Speed * elapsed;
    const bool isAtEnd = _isRising ? position.y >= _endY + MaxHeight : position.y <= _endY + MinHeight;
    if (isAtEnd) _isRising = !_isRising;
    _model->SetPosition(position);
}

void GroundItem::Spawn()
{
    const Ref<Object> labels = GroundItemManager::Labels();
    if (!labels) return;
    _label = Instantiate(Assets::LoadNow<Template>("GamePlay/GroundItem/Label.xml"), labels)->Get<PlaceLabel>();
    _label->Target = Host();
    _label->Above = 1;
    _label->Pressed.Add(*this, [this] { OnMouseDownX(); });
    RefreshText();
}

void GroundItem::SetOwner(const std::string& name, uint32_t vid)
{
    _owner = name;
    _ownerVID = vid;
    RefreshText();
}

void GroundItem::RefreshText()
{
    if (!_label || !_itemData) return;
    const std::string name = TR::LocalizeItem(_itemData->GetLocaleName(), false);
    const bool mayTake = Trim(_owner).empty() || _owner == GamePlayer::Instance().GetName();
    _label->Priority = mayTake ? 0 : -10; // others' items give way to those that the player may take
    if (mayTake)
        _label->SetText("<color=#ffffff>" + name + "</color>");
    else
        _label->SetText("<color=#ffff00>" + GameChat::RemoveRichText(_owner) + "</color><br><color=#ff0000>" + name +
                        "</color>");
}

void GroundItem::OnMouseDownX()
{
    GamePlayer& player = GamePlayer::Instance();
    const auto main = player.GetMainActor();
    if (main && !player.IsAutoPlay()) player.OnDoubleClickItem(*main, _vid);
}

void GroundItem::Destroyed()
{
    if (_poolCurrent && EffectManager::Instantiated()) EffectManager::Instance().DestroyEffectInstance(_poolCurrent);
    if (_label) Destroy(_label->Host());
}

float GroundItemManager::LabelOpacity()
{
    const Ref<Object> labels = Labels();
    const Ref<Group> group = labels ? labels->Get<Group>() : Ref<Group>();
    return group ? group->Alpha : 1;
}

void GroundItemManager::Update(float elapsed)
{
    constexpr float DelayAfterFight = 5; // seconds
    constexpr float FadeSpeed = 3;       // full fades per second
    const Ref<Object> labels = Labels();
    const Ref<Group> group = labels ? labels->Get<Group>() : Ref<Group>();
    if (!group || !CharacterManager::Instantiated()) return;
    const auto player = CharacterManager::Instance().GetMainEntity();
    const bool isFighting = player && (player->IsAttacking() || player->IsUsingSkill());
    _hiddenFor = isFighting ? DelayAfterFight : _hiddenFor - elapsed;
    const bool isDead = player && (player->IsSoul() || player->IsDead());
    const float change = (_hiddenFor <= 0 && !isDead ? FadeSpeed : -FadeSpeed) * elapsed;
    group->Alpha = std::clamp(group->Alpha + change, 0.0f, 1.0f);
}
}
