#pragma once

// Makes names visible without a prefix: `VuriZaz` sees those of `Platform`, and `GameMain` sees both.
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
