// Descriptions and drawing size in the cache of an accessory's script.
#include "design/definitions/parts/AccScriptCache.h"

// Resets a script's cache to its defaults, which also asks for a new run, and looks up
// descriptions by exact language through one shared search. Setting a description overwrites the
// entry found, so repeated calls for a language add no second one.
void TAccScriptCache::Reset() { *this = TAccScriptCache(); }

namespace {

// A template, so that const methods get a read-only iterator and SetOutDescription one it can
// write through.
template <class Lista>
auto Cauta(Lista& descrieri, const QString& Lang) {
    return std::find_if(descrieri.begin(), descrieri.end(), [&Lang](const auto& d) { return d.Lang == Lang; });
}

} // namespace

QString TAccScriptCache::OutDescription(const QString& Lang) const {
    const auto d = Cauta(OutDescriptionList, Lang);
    return d != OutDescriptionList.end() ? d->Desc : QString();
}

void TAccScriptCache::SetOutDescription(const QString& Lang, const QString& Desc) {
    const auto d = Cauta(OutDescriptionList, Lang);
    if (d != OutDescriptionList.end())
        d->Desc = Desc;
    else
        OutDescriptionList.push_back({Lang, Desc});
}

bool TAccScriptCache::ExistaDescriereInLimba(const QString& Lang) const {
    return Cauta(OutDescriptionList, Lang) != OutDescriptionList.end();
}

// A scale of 0, the default, gives the width unconverted instead of dividing by it; a width of 300
// at scale 0.5 gives 600.
double TAccScriptCache::CacheWidthMM() const { return OutScale != 0 ? CacheWidth / OutScale : CacheWidth; }
