#pragma once
#include "actors/Actor.h"
#include "testing/FakeWorld.h"

namespace GameMain::Testing
{
// Characters without models that stand where the test puts them.
struct FakeCrowd
{
    Ref<Object> Parent; // of their bodies; may be null
    FakeEntity& Add(EnumActorType type, std::string name, glm::vec3 position = {}, float height = 1.8f)
    {
        FakeEntity& entity = *All.emplace_back(std::make_unique<FakeEntity>(uint32_t(All.size()) + 1, std::move(name)));
        const Ref<Actor> body = Object::Create("Body", Parent)->Add<Actor>();
        body->SetVID(entity.VID);
        body->SetType(type);
        body->SetEntity(entity);
        body->SetBounds({{0, height / 2, 0}, {0.4f, height / 2, 0.4f}});
        entity.Actor = body;
        entity.AnswerGetActorType = type;
        entity.AnswerIsPC = type == TYPE_PC;
        entity.AnswerIsNPC = type == TYPE_NPC;
        entity.AnswerIsEnemy = type == TYPE_ENEMY;
        entity.AnswerIsStone = type == TYPE_STONE;
        entity.AnswerIsShop = type == TYPE_SHOP;
        entity.AnswerIsBuilding = type == TYPE_BUILDING;
        entity.AnswerCanSee = entity.AnswerIsClickable = true;
        MoveTo(entity, position);
        return entity;
    }
    static void MoveTo(FakeEntity& entity, glm::vec3 position)
    {
        entity.AnswerGetPixelPosition = position;
        static_cast<Actor&>(*entity.Actor).SetPixelPosition(position);
    }
    std::vector<std::unique_ptr<FakeEntity>> All;
};
}
