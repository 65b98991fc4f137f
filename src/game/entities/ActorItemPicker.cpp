#include "entities/ActorItemPicker.h"
#include "entities/GroundItem.h"
#include "model/GameItem.h"
#include "model/events/ItemEvents.h"
#include "runtime/Layers.h"

namespace GameMain
{
void ActorItemPicker::AddTo(Ref<Object> actor) { Object::Create("ItemPicker", actor)->Add<ActorItemPicker>(); }

void ActorItemPicker::Attached()
{
    constexpr float Reach = 3; // units
    Host()->Layer = Layers::Find("Entity_ItemPicker").value_or(0);
    const Ref<SphereCollider> sphere = Host()->Add<SphereCollider>();
    sphere->SetRadius(Reach);
    sphere->SetTrigger(true);
}

void ActorItemPicker::TriggerEnter(Ref<Collider> other)
{
    if (const auto item = GameItem::Instance().GetItem(other)) ItemEvents::Instance().OnAddGroundItem(item);
}

void ActorItemPicker::TriggerExit(Ref<Collider> other)
{
    if (const auto item = GameItem::Instance().GetItem(other))
        ItemEvents::Instance().OnRemoveGroundItem(item->GetVID());
}
}
