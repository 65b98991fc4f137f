#include "actors/Outfit.h"
#include "actors/ActorStepper.h"

namespace GameMain
{
void Outfit::ApplyTo(Actor& actor) const
{
    constexpr uint32_t FirstAccessory = 85000;     // item ID
    constexpr uint32_t LastPlainAccessory = 86000; // the following ones shine more
    if (!actor.SetRace(Race)) return;
    const ItemData* armor = Armor > 1 ? ItemData::GetEntityByKeyKey_Id(int32_t(Armor)) : nullptr;
    actor.SetShape(armor ? armor->GetShapeId() : Armor, armor ? armor->GetSpecularPower() : 0);
    actor.SetPart(PART_MAIN, Armor);
    if (!actor.IsPC()) return;
    actor.SetHair(Hair);
    actor.AttachWeapon(Weapon, PART_MAIN, PART_WEAPON);
    const uint32_t accessory = Acce ? Acce + FirstAccessory : 0;
    actor.SetPart(PART_ACCE, accessory);
    actor.AttachAcce(ItemData::GetEntityByKeyKey_Id(int32_t(accessory)), accessory > LastPlainAccessory ? 1 : 0.65f);
    ScaleAccessory(actor);
}

void Outfit::ScaleAccessory(const Actor& actor)
{
    constexpr float Scale = 0.72f;
    const Ref<ActorModel> model = actor.GetModel(PART_ACCE);
    if (model) model->SetScale(Scale);
}

Ref<Actor> CreateDisplayActor(const std::string& name, Ref<Object> parent, const Outfit& outfit)
{
    const Ref<Actor> actor = Object::Create(name, parent)->Add<Actor>();
    const MobData* row = MobData::GetEntityByKeyKey_Id(int32_t(outfit.Race));
    actor->SetType(row ? EnumActorType(row->Type) : TYPE_PC);
    if (row)
    {
        const glm::vec4 tint = row->VariantColor * 255.0f;
        actor->SetColor({uint8_t(tint.r), uint8_t(tint.g), uint8_t(tint.b)});
    }
    actor->SetPreview(true);
    outfit.ApplyTo(*actor);
    actor->Host()->Add<ActorStepper>();
    return actor;
}
}
