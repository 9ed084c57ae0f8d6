// The texts of the found element: the one that workstations may write, and those that the text window shows.
#include "containers/NVTrsStringsV2.h"
#include "platform/base/Exception.h"
#include "platform/base/Formate.h"
#include "platform/sql/SqlConnection.h"
#include "platform/sql/SqlQuery.h"
#include "production/clientcore/ModulDateTalvikClient.h"

void TDataModuleTalvikClient::SeteazaText20(TTipGrupareProduse grupare, const QString& text) {
    if (!uqFerAccTerm->Active() || uqFerAccTerm->IsEmpty() || grupare == TTipGrupareProduse::ElementScanat) return;
    const bool ciclu = grupare == TTipGrupareProduse::CicluProd;
    const QString coloana = ciclu ? u"CodCicluProd"_s : u"IDUnicOferta"_s;
    const QVariant valoare = uqFerAccTerm->FieldByName(coloana).Value();
    if (ciclu && valoare.toInt() <= 0) return; // windows without a cycle have nothing in common

    const TDateTime data = DataDePeServer();
    for (const QString& tabel : {NumeTabelFerestre(data), NumeTabelFerestre(data.AddMonths(-12))}) {
        if (!FNVConn->TableExists_Talvik(tabel)) continue;
        TSqlQuery uq(&FNVConn->ucDL());
        uq.Open(u"SELECT IDUnicOferta, CodUnicElement, NumeFisFerestre2 FROM %1 WHERE %2=:V"_s.arg(tabel, coloana),
                {u"V"_s, valoare});
        FNVConn->ucDL().AllOrNothing([&] {
            for (; !uq.Eof(); uq.Next()) {
                const QString saptamana = NumeTabelDinRand(uq.Fields(2).AsString());
                if (saptamana.isEmpty()) throw EDatabaseError(u"NumeFisFerestre2: "_s + uq.Fields(2).AsString());
                FNVConn->ucDL().Execute(
                    u"UPDATE %1 SET Text20=:T20 WHERE IDUnicOferta=:ID AND CodUnicElement=:CU"_s.arg(saptamana),
                    {u"T20"_s, text, u"ID"_s, uq.Fields(0).Value(), u"CU"_s, uq.Fields(1).Value()});
            }
        });
    }
}

QString TDataModuleTalvikClient::TextPentruModifText20(const QString& prefix) const {
    if (FGasitProfile.isEmpty() || !uqFerAccTerm->Active()) return {};
    const TField* camp = uqFerAccTerm->FindField(u"Text20"_s);
    if (!camp) return {};
    const QString text = camp->AsString();
    return text.isEmpty() ? prefix : text;
}

QString TDataModuleTalvikClient::TextPentruFormText() {
    if (FGasitProfile.isEmpty()) return {};
    TStringList linii;
    const auto linieGoala = [&] {
        if (!linii.IsEmpty() && !linii[linii.Count() - 1].isEmpty()) linii.Add({});
    };
    const auto adauga = [&](const TDataSet& ds, const QString& coloana, const QString& eticheta = {}) {
        const TField* camp = ds.FindField(coloana);
        if (!camp) return;
        linieGoala();
        TStringList text;
        text.SetText(eticheta + camp->AsString());
        if (text.IsEmpty()) text.Add({});
        linii.AddStrings(text);
    };
    const TNVTrsStringsV2& rs = TS();

    if (uqFerAccTerm->Active() && !uqFerAccTerm->IsEmpty()) {
        linii.Add(uqFerAccTerm->FieldByName(u"Denumire"_s).AsString());
        if (!Post.SListTexteFer.IsEmpty()) linii.Add({});
        for (const QString& numar : Post.SListTexteFer) adauga(*uqFerAccTerm, u"Text"_s + numar);
        if (!Post.SListTexteAcc.IsEmpty()) linii.Add({});
        for (const QString& numar : Post.SListTexteAcc) adauga(*uqFerAccTerm, u"Text"_s + numar + u"Acc"_s);
    }
    if (uqProfil->Active() && !uqProfil->IsEmpty())
        for (const QString& text : Post.SListTextePr) {
            const int numar = TextInIntreg(text).value_or(0); // 0: there is no such text
            QString eticheta;
            switch (numar) {
            case 3: eticheta = rs.rsCotaManer; break;
            case 4: eticheta = rs.rsSertareBagheta; break;
            case 6:
            case 7: eticheta = rs.rsSertareCercevele; break;
            case 10: eticheta = rs.rsSertarToc; break;
            case 11: eticheta = rs.rsSertarBandouri; break;
            }
            adauga(*uqProfil, u"Text%1"_s.arg(numar), eticheta.isEmpty() ? QString() : eticheta + u": "_s);
        }
    if (ElementDeschis() && FNVConn->TableExists_Talvik(FGasitRame)) {
        if (Post.swLocatiiCcvInFormText && !uqProfil->FieldByName(u"NrRama"_s).IsNull())
            linii.Add(rs.rsLocatiiCercevele + u": "_s + LocatiiCcv());
        if (Post.swLocatiiBndStulpInFormText) linii.Add(rs.rsLocatiiBndStulp + u": "_s + LocatiiBndStulp());
    }
    return linii.Text();
}
