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
constexpr float MaxHeight = 0.7f, MinHeight = 0.2f; // units above the ground

void GroundItem::Attached()
{
    Host()->Layer = Layers::Find("Ground_Item").value_or(0);
    _collider = Host()->Add<SphereCollider>();
}

void GroundItem::SetPosition(glm::vec3 position) { Host()->SetPosition(position + glm::vec3(0, MinHeight, 0)); }

void GroundItem::Animate()
{
    _endY += 0.1f;
    const glm::vec3 place = GetPosition();
    Host()->SetPosition({place.x, _endY, place.z});
    if (_poolCurrent) _poolCurrent->SetTRS({place.x, _endY + MinHeight, place.z});
}

void GroundItem::Update(float dt)
{
    constexpr float Speed = 0.5f, Turn = 100; // units and degrees a second
    if (Rests() || !_model) return;
    _model->SetLocalRotation(_model->LocalRotation() * FromAngles({0, Turn * dt, 0}));
    glm::vec3 place = _model->Position();
    place.y += _isUp ? Speed * dt : -Speed * dt;
    if (_isUp ? place.y >= _endY + MaxHeight : place.y <= _endY + MinHeight) _isUp = !_isUp;
    _model->SetPosition(place);
}

void GroundItem::Spawn()
{
    const Ref<Object> canvas = GroundItemManager::Labels();
    if (!canvas) return;
    _label = Instantiate(Assets::LoadNow<Template>("GamePlay/GroundItem/Label.xml"), canvas)->Get<PlaceLabel>();
    _label->Follows = Host();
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
    const bool isOurs = Trim(_owner).empty() || _owner == GamePlayer::Instance().GetName();
    _label->Nearer = isOurs ? 0 : -10;
    if (isOurs)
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

void GroundItemManager::Update(float dt)
{
    constexpr float Calm = 5, Speed = 3; // seconds; full changes per second
    const Ref<Object> labels = Labels();
    const Ref<Group> group = labels ? labels->Get<Group>() : Ref<Group>();
    if (!group || !CharacterManager::Instantiated()) return;
    const auto player = CharacterManager::Instance().GetMainEntity();
    _untilCalm = player && (player->IsAttacking() || player->IsUsingSkill()) ? Calm : _untilCalm - dt;
    const bool isShown = _untilCalm <= 0 && !(player && (player->IsSoul() || player->IsDead()));
    group->Alpha = std::clamp(group->Alpha + (isShown ? Speed : -Speed) * dt, 0.0f, 1.0f);
}
}
