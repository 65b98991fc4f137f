#pragma once
#include "server/world/People.h"
#include "server/world/VisibleEntity.h"
#include "server/world/WorldRecords.h"
#include "text/Json.h"

namespace DevServer
{
// The parts of the world's file that the game doesn't change.
struct WorldContent
{
    std::string deleteCode; // must be in each request to delete a character; clients have it in WebSettings
    struct                  // for new characters
    {
        int32_t gold = 0, isWorn = 0; // isWorn: 1 = weapon and armour are put on
        std::vector<GivenItem> items; // each character gets those that its class can use
    } start;
    std::vector<Npc> npcs;
    std::vector<Companion> companions;
    std::vector<Gate> gates;
    std::vector<Quest> quests;
    std::vector<DialogPage> skillPathDialog; // it begins with one page for each class
    std::vector<Refining> refinings;
    std::vector<RefineScroll> scrolls;
    std::vector<DropItem> fishes; // the first one whose chance comes true is caught
    Json web;                     // data of the web services, see WebServices.h
};
}
