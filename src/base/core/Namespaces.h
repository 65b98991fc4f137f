#pragma once

// Makes names visible without a prefix: `VuriZaz` (shared definitions, mostly src/base) sees those of `Platform` (the
// engine), and `GameMain` (the game and its screens) sees both.
namespace Platform
{
}

namespace VuriZaz
{
using namespace Platform;
namespace GameType = ::VuriZaz; // optional prefix for limits, cells and kinds of the game
}

namespace GameMain
{
using namespace VuriZaz;
}
