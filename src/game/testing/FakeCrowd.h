#pragma once
#include "actors/Actor.h"
#include "testing/FakeWorld.h"

namespace GameMain::Testing
{
// Characters without models that stand where the test puts them.
struct FakeCrowd
{
    Ref<Object> Parent; // of their bodies
    FakeEntity& Add(EnumActorType type, std::string name, glm::vec3 place = {}, float height = 1.8f)
    {
        FakeEntity& one = *All.emplace_back(std::make_unique<FakeEntity>(uint32_t(All.size()) + 1, std::move(name)));
        const Ref<Actor> body = Object::Create("Body", Parent)->Add<Actor>();
        body->SetVID(one.VID);
        body->SetType(type);
        body->SetEntity(one);
        body->SetBounds({{0, height / 2, 0}, {0.4f, height / 2, 0.4f}});
        one.Actor = body;
        one.AnswerGetActorType = type;
        one.AnswerIsPC = type == TYPE_PC;
        one.AnswerIsNPC = type == TYPE_NPC;
        one.AnswerIsEnemy = type == TYPE_ENEMY;
        one.AnswerIsStone = type == TYPE_STONE;
        one.AnswerIsShop = type == TYPE_SHOP;
        one.AnswerIsBuilding = type == TYPE_BUILDING;
        one.AnswerCanSee = one.AnswerIsClickable = true;
        Put(one, place);
        return one;
    }
    static void Put(FakeEntity& one, glm::vec3 place)
    {
        one.AnswerGetPixelPosition = place;
        static_cast<Actor&>(*one.Actor).SetPixelPosition(place);
    }
    std::vector<std::unique_ptr<FakeEntity>> All;
};
}
