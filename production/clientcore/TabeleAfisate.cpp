// The small tables stored with a profile: loaded from its row, filtered by the post's settings.
#include "production/clientcore/TabeleAfisate.h"

#include "KSComponents/data/FunctiiCDS.h"
#include "KSComponents/data/KSClientDataSet.h"
#include "platform/sql/SqlQuery.h"
#include "production/clientcore/ModulDateTalvikClient.h"

TTabeleAfisate::TTabeleAfisate(TDataModuleTalvikClient& dmTalvikC)
    : FdmTalvikC(dmTalvikC), FcdsTabel(std::make_unique<TKSClientDataSet>()),
      FcdsTabel3Acc(std::make_unique<TKSClientDataSet>()), FdsTabel(FcdsTabel.get()),
      FdsTabelTermFer(dmTalvikC.uqTermFer.get()), FdsTabel3Acc(FcdsTabel3Acc.get()) {}

TTabeleAfisate::~TTabeleAfisate() = default;

void TTabeleAfisate::SetIndexTabel(int v) {
    FIndexTabel = v;
    IncarcaTabel(*FcdsTabel, NrTabel());
}

QString TTabeleAfisate::NrTabel() const {
    const TStringList& tabele = FdmTalvikC.Post.SListTabPr;
    return FIndexTabel >= 0 && FIndexTabel < tabele.Count() ? tabele[FIndexTabel] : QString();
}

TDataSource& TTabeleAfisate::dsTabel3Acc() {
    const QString treiAccesorii = u"3"_s;
    IncarcaTabel(*FcdsTabel3Acc, FdmTalvikC.Post.SListTabPr.IndexOf(treiAccesorii) >= 0 ? treiAccesorii : QString());
    return FdsTabel3Acc;
}

void TTabeleAfisate::SetCampSortareTabel(const QString& campuri) { FcdsTabel->SetIndexFieldNames(campuri); }

void TTabeleAfisate::SetCampSortareTabelTermFer(const QString& campuri) {
    FdmTalvikC.uqTermFer->SetIndexFieldNames(campuri);
}

void TTabeleAfisate::IncarcaTabel(TKSClientDataSet& tabel, const QString& numar) {
    tabel.Close();
    const TDataSet& profil = *FdmTalvikC.uqProfil;
    if (numar.isEmpty() || !profil.Active() || profil.IsEmpty()) return;
    const TField* camp = profil.FindField(u"Tab"_s + numar);
    if (!camp) return;
    if (const auto incarcat = CDSDinCampBlob(*camp)) {
        tabel.TakeContents(*incarcat);
        FiltreazaTabel(tabel);
    }
}

void TTabeleAfisate::FiltreazaTabel(TKSClientDataSet& tabel) {
    const TPost& post = FdmTalvikC.Post;
    const TField* cod = post.SListCoduriTabPr.IsEmpty() ? nullptr : tabel.FindField(u"Cod_Mag"_s);
    const TField* cantitate = post.swFaraCantitate0InTabel ? tabel.FindField(u"Cantitate"_s) : nullptr;
    if (!cod && !cantitate) return;
    for (tabel.First(); !tabel.Eof();) {
        const bool ramane =
            (!cod || post.SListCoduriTabPr.IndexOf(cod->AsString()) >= 0) && (!cantitate || cantitate->AsFloat() != 0);
        ramane ? tabel.Next() : tabel.Delete();
    }
    tabel.First();
}
