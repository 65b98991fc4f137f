#pragma once

// Who sees whose names without a prefix: the game's own namespaces see the machine's, `GameMain` also `VuriZaz`.
namespace Platform
{
}

namespace VuriZaz
{
using namespace Platform;
namespace GameType = ::VuriZaz; // limits, cells and kinds of the game; writing it is optional
}

namespace GameMain
{
using namespace VuriZaz;
}
