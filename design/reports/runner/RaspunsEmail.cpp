// Answers a dealer: the documents and a request table go into the folder of e-mail answers, where a separate program, the
// mail sender, finds them.
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/files/Fisiere.h"
#include "KSComponents/system/Sistem.h"
#include "containers/FisierPartajat.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/localdb/DateLoc.h"
#include "design/orders/ComandaCFU.h"
#include "design/reports/runner/Listare.h"
#include "design/reports/runner/NumeFisierLiber.h"

#include <QBuffer>
#include <QProcess>

namespace {

// Thrown by the check in ScrieCererea to break off a write whose number is taken. The loop there
// catches this type alone, so every other failure of the write reaches the caller instead of being
// tried again without end.
NV_EXCEPTION(ENumarLuat, Exception); // another program has just written a request of that number

// The sender never meets half a request.
void ScrieCererea(const QString& folder, const QString& adresa, const QString& titlu, const QStringList& fisiere) {
    // The request is built completely in memory, one row in a fresh table, before the folder is
    // touched.
    const std::unique_ptr<TKSClientDataSet> cerere = TDateLoc::CreazaCDS_RaspunsEMail();
    cerere->Append();
    ScrieCampText(*cerere, u"email"_s, adresa);
    cerere->FieldByName(u"DataEmitere"_s).SetAsDateTime(TDateTime::Now());
    ScrieCampText(*cerere, u"TitulMesaj"_s, titlu);
    ScrieCampText(*cerere, u"CorpMesaj"_s, u""_s);
    // One path per line. With no documents the field is empty, and the request is written all the
    // same.
    ScrieCampText(*cerere, u"FisiereAtasate"_s, fisiere.join(u"\r\n"_s));
    cerere->Post();
    // Folds the appended row into the table's data, so that the stream holds a plain record and
    // not a pending insertion.
    cerere->MergeChangeLog();
    QBuffer flux;
    flux.open(QIODevice::WriteOnly);
    cerere->SaveToStream(flux);

    // Looking for a free number and writing are two steps, and another program can come between
    // them. If Raspuns_1.cds and Raspuns_2.cds exist, 3 is tried; if 3 appears before the write,
    // the check throws, and the next round searches again from 1.
    while (true) {
        try {
            ScrieFisierPartajat(CalePeDisc(NumeFisierLiber(folder + u"Raspuns_"_s, u".cds"_s)), flux.data(),
                                [](const TStareFisier& veche) {
                                    // An existing file is somebody else's request and must not be
                                    // overwritten.
                                    if (veche.Exista()) throw ENumarLuat(QString());
                                });
            return;
        } catch (const ENumarLuat&) { // the next free one, then
        }
    }
}

} // namespace

void TListare::TrimiteRaspunsEmail(TComandaCFU* comanda, const QString& AListaDoc, const QString&,
                                   const QString& sTitluMesaj) {
    // The path is used as a bare prefix here and in ScrieCererea, so it has to end with a
    // separator.
    const QString& folder = FVarNV->sRapunsEMail_Path;
    const QString jurnal = folder + u"Log %1.log"_s.arg(FormatDateTime(u"yyyymm"_s, TDateTime::Now()));
    // Without an order there is nobody to answer, and the mail sender is not started either.
    if (!comanda) return AdaugaLinieInFisierLog(u"File is nil"_s, jurnal);

    if (const QString adresa = AdresaDealerului(*comanda); adresa.isEmpty()) {
        AdaugaLinieInFisierLog(u"No e-mail address was found for "_s + comanda->DoarFisierComanda(), jurnal);
    } else {
        AdaugaLinieInFisierLog(u"Preparing the e-mail for "_s + adresa, jurnal);
        TStringList rapoarte;
        rapoarte.SetText(AListaDoc);
        QStringList fisiere;
        for (const QString& raport : rapoarte) {
            const TDocumentSalvat document =
                SaveDocToStream(*comanda, raport, {.sCaleSalvare = folder, .swPastreaza_ExclusLaListare = true});
            // A document that could not be saved is logged with its reason and left out; the
            // others still go.
            if (document.Fisier.isEmpty())
                AdaugaLinieInFisierLog(u"\"%1\" is not attached: %2"_s.arg(raport, document.Mesaj), jurnal);
            else
                fisiere.append(document.Fisier);
        }
        // The request comes after the documents, so the files it lists are already saved when the
        // sender finds it.
        ScrieCererea(folder, adresa, sTitluMesaj, fisiere);
        AdaugaLinieInFisierLog(u"The e-mail for %1 is ready to be sent"_s.arg(adresa), jurnal);
    }
    // Also reached when no address was found.
    PornesteProgramulDeEmail(jurnal);
}

// Of the dealer at the offer's offering point; empty when there is none.
QString TListare::AdresaDealerului(const TComandaCFU& comanda) {
    // The query is shared, so it is reopened for current rows and closed again on every way out.
    // The guard runs only after the returned address has been read.
    TSqlQuery& dealeri = NVEng_DateLoc->uqDealer;
    dealeri.Close();
    dealeri.Open();
    const auto inchide = qScopeGuard([&] { dealeri.Close(); });
    const QString& punct = comanda.DateOferta().CodPunctOfertare;
    // An empty code is not searched for, as it could match a dealer who has none.
    return !punct.isEmpty() && dealeri.Locate(u"CodPunctOfertare"_s, punct) ? ValoareCampText(dealeri, u"email"_s)
                                                                            : QString();
}

void TListare::PornesteProgramulDeEmail(const QString& jurnal) const {
    const QString program = CalePeDisc(FVarNV->sAppExePath + ProgramEmail);
    // Either sign is enough, the window or the process, to keep a second sender from being
    // started.
    if (FereastraExista(u"TApplication"_s, u"Nilvo email sender"_s) || ProgramInExecutie(program)) return;
    if (!QProcess::startDetached(program, {FVarNV->sRootPath}))
        AdaugaLinieInFisierLog(u"The mail sender does not start: "_s + program, jurnal);
}
