#pragma once
#include "assets/Asset.h"

namespace Platform
{
// Assets learns how to read a kind from the first asset of that kind, which therefore holds up a frame. For
// large assets call this at start-up.
void LearnAssetKind(const AssetType& type);
template<class T> void LearnAssetKind() { LearnAssetKind(AssetTypeOf<T>); }
}
