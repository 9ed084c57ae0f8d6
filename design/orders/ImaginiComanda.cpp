// The pictures that travel with an order, so that it can be drawn from its file alone: those of its fillings and the
// textures of its colours.
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/drawing/Imagini.h"
#include "KSComponents/drawing/VCLCanvasEml.h"
#include "containers/BazaDateCDS.h"
#include "containers/FolderCache.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/NVEngine.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/opening/Ochi.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"

#include <QBuffer>
#include <QSet>

namespace {

constexpr qint64 PixeliTexturaMare = 50000; // a larger texture is not loaded and turned again for every profile

// Returns the file of that name in the data folder's "Images"; nothing for a name that leads elsewhere.
std::optional<QByteArray> FisierImagine(const TVariabile_NV& variabile, const QString& nume) {
    const QString cale = u"Images\\"_s + nume;
    const TFolderCache* date = variabile.FccDateCache.get();
    // The name comes from catalogue rows and from the colours of profiles, so it is checked before
    // the cache is asked for the path. A missing cache, a refused name and an absent file give the
    // same empty result.
    if (!date || !NumeImagineValid(nume) || !date->FileExists2(cale)) return {};
    return date->OpenFile(cale);
}

// Returns the picture turned a quarter turn clockwise, as a bitmap file; nothing when it cannot be read.
std::optional<QByteArray> ImagineVerticala(TKSGraphicsGlobal& grafica, QByteArray fisier) {
    // The file is taken by value because QBuffer works on a non-const array that has to outlive
    // it; "rotita" is given no array and keeps the written bitmap in its own.
    QBuffer sursa(&fisier), rotita;
    sursa.open(QIODevice::ReadOnly);
    rotita.open(QIODevice::WriteOnly);
    const QImage imagine = CreateBitmapFromStream(grafica, sursa);
    if (imagine.isNull() || !RotesteBitmap90(imagine).save(&rotita, "BMP")) return {};
    return rotita.data();
}

// Appends without looking for a row of that name, so the caller has to check for duplicates first.
void AdaugaTextura(TDataSet& texturi, const QString& nume, bool verticala, const QByteArray& imagine) {
    texturi.Append();
    ScrieCampText(texturi, u"DbImage"_s, nume);
    texturi.FieldByName(u"Vertical"_s).SetAsBoolean(verticala);
    texturi.FieldByName(u"Imagine"_s).SetAsBytes(imagine);
    PostDacaEditare(texturi);
}

void StergeRandurile(TDataSet& tabel, const std::function<bool()>& deSters) {
    // Bookmarks are walked instead of calling Next, since a deletion itself moves the current row.
    // "deSters" takes no argument: it reads the row that GotoBookmark has just made current.
    for (TBookmark rand : tabel.VisibleRows()) {
        tabel.GotoBookmark(rand);
        if (deSters()) tabel.Delete();
    }
}

// The tolerance includes its ends: 89 and 91 count as 90, 91.5 does not. There is no wrap at 360,
// so 359.5 is not near 0.
bool LaUnGrad(double unghi, double a, double b) { return std::abs(unghi - a) <= 1 || std::abs(unghi - b) <= 1; }

} // namespace

bool TComandaCFU::AdaugaImagineTermopan(const QString& DenumireT) {
    TBazaDateCDS* catalog = FNVEng->TabConsDeb();
    if (!catalog || FImgTermopan->FindKey({DenumireT})) return false;
    catalog->RedeschideTabele(false, {tabTipuriUmplutura});
    TDataSet& umplutura = catalog->cdsTipuriUmplutura;
    if (!umplutura.Active() || !umplutura.FindKey({DenumireT})) return false;
    const std::optional<QByteArray> imagine = FisierImagine(*FVarNV, CitesteCampText(umplutura, u"DbImage"_s));
    if (!imagine) return false;

    // The row is begun after the file has been read, so a failure above leaves no half-filled row
    // behind. The limits are written even when the picture itself is left out.
    FImgTermopan->Append();
    ScrieCampText(*FImgTermopan, u"Denumire"_s, DenumireT);
    if (CitesteCampText(umplutura, u"SchimbClrImg"_s).isEmpty()) // else it is recoloured for each window
        FImgTermopan->FieldByName(u"ImaginePlaca"_s).SetAsBytes(*imagine);
    for (const QString& limita :
         {u"LatimeMinPlaca"_s, u"LatimeMaxPlaca"_s, u"InaltimeMinPlaca"_s, u"InaltimeMaxPlaca"_s})
        FImgTermopan->FieldByName(limita).SetAsInteger(CitesteCampInt(umplutura, limita, 0));
    PostDacaEditare(*FImgTermopan);
    FImgTermopan->MergeChangeLog();
    return true;
}

// A name that already has a row is left alone. The turned copy is an extra: when it cannot be
// made, the plain row stays and the result is still true.
bool TComandaCFU::AdaugaImagineDbImage(const QString& DbImage, bool SiVertical) {
    if (DbImage.isEmpty() || FDbImage->FindKey({DbImage})) return false;
    const std::optional<QByteArray> imagine = FisierImagine(*FVarNV, DbImage);
    if (!imagine) return false;
    AdaugaTextura(*FDbImage, DbImage, false, *imagine);
    if (SiVertical)
        if (const auto verticala = ImagineVerticala(*FVarNV->FKSGraphicsGlobal, *imagine))
            AdaugaTextura(*FDbImage, DbImage, true, *verticala);
    return true;
}

void TComandaCFU::StergeImagini0Din_FDbImage() {
    const TField& imagine = FDbImage->FieldByName(u"Imagine"_s);
    StergeRandurile(*FDbImage, [&] { return imagine.BlobSize() == 0; });
}

void TComandaCFU::StergeImaginiTermopaneInexistente() {
    // The names in use are gathered first and the rows compared with them afterwards; without
    // windows the set is empty and all visible rows go.
    QSet<QString> folosite;
    for (const TFereastraUsa* fereastra : ListaToateFerUsi())
        for (TOchi* ochi : fereastra->FOchiuri) folosite.insert(ochi->DenTermopan());
    const TField& denumire = FImgTermopan->FieldByName(u"Denumire"_s);
    StergeRandurile(*FImgTermopan, [&] { return !folosite.contains(denumire.AsString()); });
    FImgTermopan->MergeChangeLog();
}

// ---- Painting profiles ----

TCuloareDesenProfil TComandaCFU::CuloareProfil(const TProfil& Profil) const {
    const auto are = [](const TCuloare& culoare) { return !culoare.Culoare.isEmpty(); };
    // Seen from inside, CulAplInt comes before the base; from outside the order is CulPlcExt,
    // CulAplExt, base. A profile with both outer colours thus shows CulPlcExt, and neither of them
    // from inside.
    if (FVarDefO->swDesenVedereDinInterior) {
        if (are(Profil.CulAplInt)) return {Profil.CulAplInt.RGB, Profil.CulAplInt.DbImage};
        return {Profil.CulBaza.RGBInt, Profil.CulBaza.DbImageInt};
    }
    if (are(Profil.CulPlcExt)) return {Profil.CulPlcExt.RGB, Profil.CulPlcExt.DbImage};
    if (are(Profil.CulAplExt)) return {Profil.CulAplExt.RGB, Profil.CulAplExt.DbImage};
    return {Profil.CulBaza.RGBExt, Profil.CulBaza.DbImageExt};
}

// Returns the texture with its grain along a profile of that angle; a null picture when the order cannot get it.
QImage TComandaCFU::TexturaProfil(const QString& DbImage, double Unghi) {
    // The result is not needed: false may also mean that the texture is there already, and the
    // lookup below settles it.
    AdaugaImagineDbImage(DbImage, true);
    // At 90.5 degrees the copy stored upright is used as it is, at 180 the plain one; at 45 the
    // plain one is turned by 45.
    const bool vertical = LaUnGrad(Unghi, 90, 270);
    if (!FDbImage->FindKey({DbImage, vertical}) && !FDbImage->FindKey({DbImage})) return {};
    const QImage textura = CreateBitmapFromField(*FVarNV->FKSGraphicsGlobal, FDbImage->FieldByName(u"Imagine"_s));
    return textura.isNull() || vertical || LaUnGrad(Unghi, 0, 180) ? textura : RotesteBitmap(textura, Unghi);
}

void TComandaCFU::SeteazaBrushProfil(TVCLCanvasEml& Suprafata, const TProfil& Profil, bool swTransparenta,
                                     double Unghi) {
    const TCuloareDesenProfil culoare = CuloareProfil(Profil);
    if (!culoare.DbImage.isEmpty()) {
        // A texture of 250 by 250 pixels has 62500 and is reused; one of 200 by 250 has exactly
        // 50000 and is not. The angle is not compared, so a reused brush keeps its last turn.
        if (culoare.DbImage == Suprafata.FLastBrushBitmapName &&
            qint64(Suprafata.LastBrushImageWidth()) * Suprafata.LastBrushImageHeight() > PixeliTexturaMare)
            return Suprafata.SetLastBrushBitmap();
        if (const QImage textura = TexturaProfil(culoare.DbImage, Unghi); !textura.isNull())
            return Suprafata.SetBrushBitmap(textura, culoare.DbImage);
        Suprafata.ResetBrushBitmap();
    }
    Suprafata.FKSBrush.SetColor(swTransparenta ? FVarDefO->ColorTrs(culoare.RGB) : culoare.RGB);
    Suprafata.FKSBrush.SetStyle(bsSolid);
}
