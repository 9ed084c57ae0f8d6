// Turns stored order files into orders: from the offers list, the tables of orders, bytes, the disk and the predefined
// shapes. The caller gets a whole order or nothing.
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/Mesaje.h"
#include "containers/FisierPartajat.h"
#include "containers/FolderCache.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/engine/offers/Progres.h"
#include "design/engine/offers/Salvare.h"
#include "design/localdb/DateLoc.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/Cai.h"
#include "platform/base/Check.h"
#include "platform/base/NVLog.h"

#include <QFile>

namespace {

// The trailing separator belongs to the constant, because names are appended to it directly, both
// for entries of the container and for paths under sDatePath.
const QString FolderFormePredef = u"FormePredef\\"_s;

// Returns null when the reader refuses the file.
std::unique_ptr<TComandaCFU> Citeste(TNVEngine* engine, const QByteArray& continut,
                                     const TParametriDeschidere& parametri, IGenericProgressBar* prog) {
    // The order stays owned here while it is being read, so a refusal or an exception destroys the
    // half-filled object and callers never receive it.
    auto comanda = std::make_unique<TComandaCFU>(engine);
    const TRezultatDeschidere rezultat = comanda->Deschide(continut, parametri, prog);
    if (rezultat.Ok) {
        // An accepted file can still carry a message. It is shown as a warning and the order is
        // returned all the same; tvcFaraMesajeFaraStergere silences it.
        if (!rezultat.MesajEroare.isEmpty() && parametri.TipVerificare != tvcFaraMesajeFaraStergere)
            engine->ShowMessage(rezultat.MesajEroare);
        return comanda;
    }
    // A refusal is only logged, never shown from here. A caller that wants the user to know must
    // test for null and show its own message.
    TNVLog::ScrieInLog(u"TComandaCFU.Deschide: "_s + rezultat.MesajEroare);
    return nullptr;
}

// Returns null when opening throws; the log gets the reason behind "ce".
template <class TDeschide>
std::unique_ptr<TComandaCFU> FaraExceptii(const QString& ce, TDeschide deschide) {
    // Only exceptions derived from std::exception are caught. A null returned by "deschide" passes
    // through unchanged, so the caller cannot tell a refusal from an exception except by the log.
    try {
        return deschide();
    } catch (const std::exception& e) {
        TNVLog::ScrieInLog(ce + u": "_s + TextExceptie(&e));
        return nullptr;
    }
}

TFolderCache& Container(const TVariabile_NV& variabile) {
    // The container is checked before it is dereferenced, so the functions below can use the
    // reference without testing it again.
    NV_CHECK(variabile.FccDateCache);
    return *variabile.FccDateCache;
}

} // namespace

// The result is empty for a missing row, for a missing value and for an empty field alike, so
// callers test isEmpty() and nothing finer. The file is read from the table whose name is derived
// from the offers table, not from the offers table itself.
QByteArray FisierulOfertei(TDateLoc& dateLoc, const QString& tabelOferte, const QString& idUnicOferta) {
    // The read below would add a missing row, and the exporter asks every container for every offer.
    const QString tabel = TDateLoc::NumeTabelOferte2DinOferte(tabelOferte);
    if (!AreOferta(dateLoc, tabel, idUnicOferta)) return {};
    return dateLoc.SalveazaInStreamCampDinOferte2(tabel, idUnicOferta, u"Fisier"_s).value_or(QByteArray());
}

// Two guards are nested here. The inner one covers only the reading of the bytes, so its null
// still leads to the message about an internal error. The outer one covers everything else, such
// as the database calls, and there a failure ends in the log and a null without a message.
std::unique_ptr<TComandaCFU> TFunctiiNV::DeschideFisierDinListaOferte(const QString& tabelOferte,
                                                                      const QString& idUnicOferta,
                                                                      bool marcheazaCaDeschis,
                                                                      TTipVerificareComanda verificare) {
    return FaraExceptii(tabelOferte + u" "_s + idUnicOferta, [&]() -> std::unique_ptr<TComandaCFU> {
        // Declared before the reading and kept until the lambda ends, so the pointer from
        // progres.get() stays valid for the reader.
        const TProgres progres(*FNVEng);
        const QByteArray continut = FisierulOfertei(DateLoc(), tabelOferte, idUnicOferta);
        // A missing or empty file gets its own message and leaves at once; otherwise the user
        // would be told that the file cannot be opened.
        if (continut.isEmpty()) {
            FNVEng->ShowMessage(FRS->rsFisierulNuExista);
            return nullptr;
        }
        // The date is derived from the table name. It goes to the reader, and its year later tells
        // which offers the mark belongs to.
        const TDateTime an = TDateLoc::DataTabelOferteDinNume(tabelOferte);
        auto comanda = FaraExceptii(idUnicOferta, [&] {
            return Citeste(FNVEng, continut,
                           {.DataTabelO = an, .TipVerificare = verificare, .TipListaDeschidere = tlOferte},
                           progres.get());
        });
        if (!comanda) {
            FNVEng->ShowMessage(FRS->rsFisierulNuPoateFiDeschis + u" ("_s + FRS->rsEroareInterna + u")"_s);
        } else if (marcheazaCaDeschis) {
            // Reached only with an order that was read, so an unreadable offer is never marked as
            // opened. The user's rights are applied first, and the mark is requested even when
            // they have already made the order read-only.
            PuneOfertaPeReadOnlyDacaEsteCazul(*comanda, OfertaExistaInTalvik(*FNVEng));
            // Failing to get the mark does not fail the opening: the order is returned read-only.
            // With a name in DeschisDe the reason is another user; with an empty name it is left
            // unspecified.
            const TMarcaDeschis marca = MarcheazaDeschisInOferte(an.Year(), idUnicOferta, true);
            if (!marca.Deschis)
                comanda->MarcheazaReadOnly(marca.DeschisDe.isEmpty() ? mroNespecificat : mroDeschisDeAltUtilizator);
        }
        return comanda;
    });
}

// The year becomes a table name by way of its first of January, so 2020 gives the name for
// 1.1.2020. This happens inside the guard, so an exception from building the name also ends as
// null.
std::unique_ptr<TComandaCFU> TFunctiiNV::DeschideFisierDinListaOferte(int an, const QString& idUnicOferta,
                                                                      bool marcheazaCaDeschis,
                                                                      TTipVerificareComanda verificare) {
    return FaraExceptii(idUnicOferta, [&] {
        return DeschideFisierDinListaOferte(TDateLoc::NumeTabelOferte(TDateTime::FromDate(an, 1, 1)), idUnicOferta,
                                            marcheazaCaDeschis, verificare);
    });
}

// Works on the current row of the data set, which must already stand on the wanted offer.
std::unique_ptr<TComandaCFU> TFunctiiNV::DeschideFisierDinListaOferte(const TDataSet& cdsOf, bool marcheazaCaDeschis) {
    return DeschideFisierDinListaOferte(ValoareCampText(cdsOf, u"SourceTable"_s),
                                        ValoareCampText(cdsOf, u"IDUnicOferta"_s), marcheazaCaDeschis, tvcNu);
}

// Unlike for offers, an absent value gives null without a message, while a present but empty one
// still goes to the reader. No rights are applied and nothing is marked as opened.
std::unique_ptr<TComandaCFU> TFunctiiNV::DeschideFisierComanda(int codUnic) {
    return FaraExceptii(u"Comenzi %1"_s.arg(codUnic), [&]() -> std::unique_ptr<TComandaCFU> {
        const TProgres progres(*FNVEng);
        const auto continut = DateLoc().SalveazaInStreamCampDinComanda(codUnic, u"Fisier"_s);
        if (!continut) return nullptr;
        return Citeste(FNVEng, *continut, {.CodUnicComanda = codUnic, .TipListaDeschidere = tlComenzi}, progres.get());
    });
}

// The date is derived from the plain table name, while the read takes the name through NumeSQL;
// the two forms must not be swapped.
std::unique_ptr<TComandaCFU> TFunctiiNV::DeschideFisierComandaEx(const QString& tabel, int codUnic) {
    return FaraExceptii(tabel + u" "_s + QString::number(codUnic), [&]() -> std::unique_ptr<TComandaCFU> {
        const TProgres progres(*FNVEng);
        const TDateTime an = TDateLoc::DataTabelComenziEx2DinNume(tabel);
        const auto continut = DateLoc().SalveazaInStreamCampDinComandaEx2(codUnic, u"Fisier"_s, NumeSQL(tabel));
        if (!continut) return nullptr;
        return Citeste(FNVEng, *continut,
                       {.DataTabelComEx = an, .CodUnicComanda = codUnic, .TipListaDeschidere = tlComenziEx},
                       progres.get());
    });
}

// The bytes have no name of their own, so the log entry carries the function's name. The progress
// bar is the caller's.
std::unique_ptr<TComandaCFU> TFunctiiNV::DeschideFisierDinStream(const QByteArray& continut, TDateTime dataTabelOf,
                                                                 TTipListaComanda lista, IGenericProgressBar* prog) {
    return FaraExceptii(u"DeschideFisierDinStream"_s, [&] {
        return Citeste(FNVEng, continut, {.DataTabelO = dataTabelOf, .TipListaDeschidere = lista}, prog);
    });
}

std::unique_ptr<TComandaCFU> TFunctiiNV::DeschideFisier(const QString& fisier, TTipDeschidereCFU tip,
                                                        IGenericProgressBar* prog) {
    // The file is read inside the guard too, so an exception from the disk is logged under the
    // name the caller gave.
    return FaraExceptii(fisier, [&] {
        return Citeste(FNVEng, CitesteFisierPartajat(CalePeDisc(fisier)).Continut, {.TipDeschidereCFU = tip}, prog);
    });
}

std::unique_ptr<TComandaCFU> TFunctiiNV::DeschideFormePref(const QString& fisierComplet, IGenericProgressBar* prog,
                                                           TTipVerificareComanda verificare) {
    const TFolderCache& container = Container(*FVarNV);
    const QByteArray continut = container.OpenFile(FolderFormePredef + fisierComplet);
    // A path on disk is built only when the container has no archive file. For "A\b.cfu" Fisier
    // then becomes sDatePath + "FormePredef\A\b.cfu", and with an archive just "b.cfu". Nothing
    // adds separators, so sDatePath and the extracted path must end in their own.
    const QString folder = container.FArhivaNVFile.isEmpty()
                               ? FVarNV->sDatePath + FolderFormePredef + ExtrageCaleFisier(fisierComplet)
                               : QString();
    auto comanda = FaraExceptii(fisierComplet, [&] {
        return Citeste(FNVEng, continut,
                       {.Fisier = folder + ExtrageNumeFisier(fisierComplet),
                        .TipVerificare = verificare,
                        .TipDeschidereCFU = tdcfuFormePredef},
                       prog);
    });
    // Keeps the subfolder as well, which Fisier loses when the container is an archive.
    if (comanda) comanda->FFisierCompletFormaPredef = fisierComplet;
    return comanda;
}

QString TFunctiiNV::AdaugaExtensieCFUDacaAsaExistaFisierul(const QString& fisierComplet) const {
    const QString extensie = u".cfu"_s;
    // The container is asked only when the ending is missing in any letter case. "X.CFU" stays as
    // it is; "X" becomes "X.cfu" only if that entry exists.
    const bool lipseste = !fisierComplet.endsWith(extensie, Qt::CaseInsensitive) &&
                          Container(*FVarNV).FileExistsInSubPath(FolderFormePredef + fisierComplet + extensie);
    return lipseste ? fisierComplet + extensie : fisierComplet;
}

// ---- Which catalogue this is ----

QString TFunctiiNV::ExtrageNumeBazaDeDateActuala() const {
    // A locked database has its name in an entry of the container; otherwise the name is the first
    // line of a file on disk.
    if (FNVEng->BazaDeDateBlocata()) return ANSIInText(Container(*FVarNV).OpenFile(u"!DBN"_s));
    QFile nume(CalePeDisc(FVarNV->sRootPath + FVarNV->sDatePath_DBNames));
    if (!nume.open(QIODevice::ReadOnly)) return {};
    // readLine keeps the line ending, so both of its characters are removed. A file that cannot be
    // opened gives an empty name.
    return ANSIInText(nume.readLine()).remove(u'\r').remove(u'\n');
}

// value(0) gives an empty text for an empty list, where indexing would be invalid.
QString TFunctiiNV::ExtrageIDBazaDeDateActuala() const { return Container(*FVarNV).OpenStrings(u"!ID"_s).value(0); }

QString TFunctiiNV::IDBazaDeDateActuala() {
    // Empty stands for "not read yet", so an ID that really is empty is read again on each call.
    if (FIDBazaDeDateActuala.isEmpty()) FIDBazaDeDateActuala = ExtrageIDBazaDeDateActuala();
    return FIDBazaDeDateActuala;
}
