#pragma once
#include "assets/Asset.h"

namespace Platform
{
// Who reads assets of a kind is learned from the first one, which therefore holds up a frame. For large ones tell it at start-up.
void LearnAssetKind(const AssetType& type);
template<class T> void LearnAssetKind() { LearnAssetKind(AssetTypeOf<T>); }
}
