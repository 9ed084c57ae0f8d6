// Starts the engines, works the queue of linked codes off, and posts the documents.
#include "production/exporter/service/ExportBaza.h"

#include "KSComponents/text/Mesaje.h"
#include "KSComponents/xml/NVXMLDocument.h"
#include "containers/FisierPartajat.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/DateLoc.h"
#include "design/model/panel/Panou.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/Cai.h"
#include "platform/base/Check.h"
#include "platform/service/Service.h"
#include "production/exporter/service/DocumenteExport.h"
#include "production/exporter/service/HttpThread.h"
#include "production/exporter/service/MotorContainer.h"
#include "production/exporter/service/SetariExport.h"

#include <QBuffer>
#include <QDir>

namespace {

// Written only by SetNVRootPath and without a lock, so it has to be filled before a thread starts
// engines. Its order becomes the order of FNVEng.
QStringList Containere; // of the whole process

const QString FisierIni = u"NVTalvik_ExportWndDB.ini"_s; // in the service's folder

// The format avoids colons, which Windows does not allow in file names. It resolves to one second,
// so two calls within the same second give the same text.
QString AcumInNumeDeFisier() { return FormatDateTime(u"yyyy-mm-dd_hh-nn-ss"_s, TDateTime::Now()); }

// Keeps a body that was not accepted, in place of those that fit the pattern.
void PastreazaCorpul(const QByteArray& corp, const QString& nume, const QString& inlocuite = {}) {
    QDir folder(ServiceFolder() + u"Export"_s);
    folder.mkpath(u"."_s);
    // The old files go before the new one is written, because the new name fits the pattern too
    // and would be deleted with them. Without a pattern nothing is removed.
    if (!inlocuite.isEmpty())
        for (const QString& fisier : folder.entryList({inlocuite}, QDir::Files)) folder.remove(fisier);
    ScrieFisierPartajat(folder.filePath(nume + u".xml"_s), corp);
}

} // namespace

// ---- Settings and engines ----

void TExport::SetNVRootPath() {
    const TSetariGeneraleExport setari = CitesteSetariGeneraleExport();
    SetCaleRadacinaNV(setari.RootPath);
    Containere = setari.Containere;
}

TExport::TExport(TSalveazaInLog ASalveazaInLog) : FSalveazaInLog(std::move(ASalveazaInLog)) {
    // The fallback has to be in place before the first ScrieInLog, since calling an empty
    // std::function throws. It captures this object, which therefore must stay where it was built.
    if (!FSalveazaInLog) FSalveazaInLog = [this](const QString& text) { ScrieInLogIntern(text); };
    ScrieInLog(u"TExportNV.Create start"_s);
    LoadSettings();
    ScrieInLog(u"TExportNV.Create end"_s);
}

// Defaulted here and not in the header, because destroying the unique_ptr elements needs the
// complete TMotorContainer.
TExport::~TExport() = default;

void TExport::LoadSettings() {
    // Each container's start clears this list as well, so LogIntern holds only the lines written
    // since the latest of these calls.
    FLogIntern.clear();
    const TSetariServerExport setari = CitesteSetariServerExport();
    FServer_URL = setari.URL;
    FServer_Header_Field_X_Vexa_APIKey = setari.APIKey;
}

// Begins with no engines, so a second call replaces them instead of adding to them. The loop ends
// at the first container that fails, and the engines started before it are then released. An empty
// container list passes the loop, and it is the final check that turns it into a failure.
bool TExport::StartNVEng() {
    StopNVEng();
    if (Containere.isEmpty()) ScrieInLog(ServiceFolder() + FisierIni + u": [General] Container1 is missing"_s);
    if (!std::ranges::all_of(Containere, [this](const QString& nume) { return PornesteNVEngContainer(nume); }))
        StopNVEng();
    return !FNVEng.empty();
}

bool TExport::PornesteNVEngContainer(const QString& container) {
    ScrieInLog(u"Start NVEngine"_s);
    FLogIntern.clear();
    if (const QString folder = CaleRadacinaNV() + u"Date "_s + container; !QDir(CalePeDisc(folder)).exists()) {
        ScrieInLog(u"%1%2: RootPath or the container is wrong, there is no folder %3"_s.arg(ServiceFolder(), FisierIni,
                                                                                            folder));
        return false;
    }
    // Declared outside the try so that the handler can tell how far the start came: null means
    // that the constructor threw, and the log names the container; otherwise it names the server.
    // Each early return destroys the half-started engine, as only a complete one reaches FNVEng.
    std::unique_ptr<TMotorContainer> motor;
    try {
        motor = std::make_unique<TMotorContainer>(container);
        motor->Conecteaza();
    } catch (const std::exception& e) {
        ScrieInLog((motor ? motor->Engine().VarNV()->sDateLocalePeServerX : container) + u": "_s + TextExceptie(&e));
        return false;
    }
    // An archive that did not open raises no exception here; it has to be asked for, and the
    // reason is taken from the engine's own log.
    if (!motor->ArhivaDeschisa()) {
        ScrieInLog(container + u": "_s + motor->Engine().Log.join(u' '));
        return false;
    }
    // The place of the production tables is made by hand. Older tables have just been upgraded: the next start finds them.
    if (const TDateNVTalvik& productie = motor->Productie(); !productie.BazaTalvikExista()) {
        // Only the part before the first dot is logged: "a.b" gives "a".
        ScrieInLog(u"%1: the production tables in %2 were missing or of another version. %3"_s.arg(
            container, productie.SQL_DB().section(u'.', 0, 0), motor->Engine().Log.join(u' ')));
        return false;
    }
    FNVEng.push_back(std::move(motor));
    ScrieInLog(u"NVEngine Started"_s);
    return true;
}

// Destroys the engines, so references obtained earlier from NVEng or Conexiune must not be used
// afterwards.
void TExport::StopNVEng() { FNVEng.clear(); }

TNVEngine& TExport::NVEng(int index) const {
    NV_CHECK(index >= 0 && index < int(FNVEng.size()));
    return FNVEng[index]->Engine();
}

// The queue, the statuses and the tags all go through the first container's connection, whichever
// engine opens the order itself.
TSqlConnection& TExport::Conexiune() const { return NVEng(0).DateLoc()->ucDL; }

bool TExport::ConexiuniBDSuntOK() const {
    // The test for engines is needed because all_of is true for an empty list.
    return !FNVEng.empty() &&
           std::ranges::all_of(FNVEng, [](const auto& motor) { return motor->DateLocale().Connected(); });
}

// Without engines this is true.
bool TExport::NoNewDB() const { return std::ranges::none_of(FNVEng, &TMotorContainer::ArhivaSchimbata); }

void TExport::CreeazaTabelelePerioadei() {
    for (const auto& motor : FNVEng) {
        TDateNVTalvik& productie = motor->Productie();
        if (!productie.BazaTalvikExista()) continue;
        // Read once per engine, so that the year's and the week's tables are chosen for the same
        // moment even when the date changes between the two calls.
        const TDateTime azi = productie.DataDePeServer();
        productie.TableExistsReset();
        productie.SeteazaNumeTabele_An(azi);
        productie.SeteazaNumeTabele_Saptamana(azi);
    }
}

// ---- The queue ----

void TExport::ExportaAutomat() {
    NV_CHECK(!FNVEng.empty());
    const std::vector<TComandaInCoada> coada = CitesteCoada();
    // Comes before the address is checked, so a missing URL is logged only when something waits to
    // be sent.
    if (coada.empty()) return;
    if (FServer_URL.isEmpty()) return ScrieInLog(FisierIni + u": lipsește [Server] URL"_s);
    for (const auto& motor : FNVEng) { // nobody reads these, and a cycle may last for weeks
        motor->Engine().Log.clear();
        motor->Engine().VarNV()->ClearMesaje();
    }
    TrimiteComenzile(coada);
    // The queue is read again because sending the orders takes time, and rows linked meanwhile can
    // join this cycle if their order is accepted. Those of an order that is new in this reading
    // wait for the next cycle, as its status is still 0.
    if (!Terminated()) TrimiteTagurile(CitesteCoada());
}

std::vector<TExport::TComandaInCoada> TExport::CitesteCoada() {
    TSqlQuery uq(&Conexiune());
    // The sorting is required: rows are grouped by comparison with the last group only, and
    // TrimiteTagurile expects the rows of an element side by side. Rows A1, A1, A2, B1 become two
    // groups, of three rows and one.
    uq.Open(
        u"SELECT ID, AnOferta, IDUnicOferta, CodUnicElement FROM %1 ORDER BY IDUnicOferta, CodUnicElement, ID"_s.arg(
            FNVEng[0]->Productie().TblNames().ExportWndCode));
    std::vector<TComandaInCoada> coada;
    for (; !uq.Eof(); uq.Next()) {
        const QString comanda = uq.Fields(2).AsString();
        if (coada.empty() || coada.back().front().IDUnicOferta != comanda) coada.emplace_back();
        coada.back().push_back(
            {uq.Fields(0).AsLargeInt(), uq.Fields(1).AsInteger(), comanda, uq.Fields(3).AsInteger()});
    }
    return coada;
}

TStareExport TExport::StareExportOferta(const QString& idUnicOferta) {
    TSqlQuery uq(&Conexiune());
    uq.Open(u"SELECT ExportKemraSarnix FROM %1 WHERE IDUnicOferta=:ID"_s.arg(
                FNVEng[0]->Productie().TblNames().IDUnicOferta),
            {u"ID"_s, NVEng(0).DateLoc()->ValoareParamIDUnicOferta(idUnicOferta)});
    // The enum is based on int, so the cast can hold whatever number is stored. With any other
    // than 0 or 200, and also without a row, both passes skip the order and its codes stay queued.
    return uq.IsEmpty() ? seFaraRand : TStareExport(uq.Fields(0).AsInteger());
}

// Runs a step for one order and returns whether it succeeded. Its error is logged, so that it holds up no other order;
// only a lost connection ends the export.
bool TExport::Incearca(const QString& idUnicOferta, const std::function<void()>& pas) {
    try {
        pas();
        return true;
    } catch (const std::exception& e) {
        // Passes the original exception on through the loops to the caller of ExportaAutomat.
        if (!ConexiuniBDSuntOK()) throw;
        ScrieInLog(idUnicOferta + u": "_s + TextExceptie(&e));
        return false;
    }
}

// ---- Orders ----

void TExport::TrimiteComenzile(const std::vector<TComandaInCoada>& coada) {
    const QString scrieStarea = u"UPDATE %1\r\nSET ExportKemraSarnix = :Stare\r\nWHERE IDUnicOferta = :ID"_s.arg(
        FNVEng[0]->Productie().TblNames().IDUnicOferta);
    for (const TComandaInCoada& comanda : coada) {
        if (Terminated()) return;
        const TRandCoada& rand = comanda.front();
        // A refused order is skipped like an accepted one; it is posted again only after its
        // status has been set back to 0.
        if (StareExportOferta(rand.IDUnicOferta) != seNetrimisa) continue;
        Incearca(rand.IDUnicOferta, [&] {
            // The status can be recorded only after the post. If the update fails, the order keeps
            // its 0 and the next cycle posts it once more.
            const int stare = CreazaXMLComanda(rand.AnOferta, rand.IDUnicOferta);
            Conexiune().Execute(scrieStarea, {u"Stare"_s, stare, u"ID"_s,
                                              NVEng(0).DateLoc()->ValoareParamIDUnicOferta(rand.IDUnicOferta)});
        });
    }
}

std::unique_ptr<TComandaCFU> TExport::DeschideComanda(int an, const QString& idUnicOferta) {
    for (const auto& motor : FNVEng)
        if (auto comanda = motor->Engine().FunctiiNV()->DeschideFisierDinListaOferte(an, idUnicOferta, false, tvcNu))
            return comanda;
    return nullptr;
}

// Leaves the recording of the status to its caller. An order that no engine can open counts as not
// sent and is therefore tried again in the next cycle.
TStareExport TExport::CreazaXMLComanda(int an, const QString& idUnicOferta) {
    const std::unique_ptr<TComandaCFU> comanda = DeschideComanda(an, idUnicOferta);
    if (comanda) return ExportaXMLPeServer(DocumentComanda(*comanda), comanda.get());
    ScrieInLog(idUnicOferta + u": "_s + NVEng(0).RS()->rsFisierulNuPoateFiDeschis);
    return seNetrimisa;
}

// ---- Tags ----

void TExport::TrimiteTagurile(const std::vector<TComandaInCoada>& coada) {
    TNVXMLDocument xml;
    // Points into xml, which collects the tags of all orders and is posted once at the end.
    TNVXMLNode& tags = *xml.AddChild(u"data"_s)->AddChild(u"tags"_s);
    QStringList tratate;
    for (const TComandaInCoada& comanda : coada) {
        if (StareExportOferta(comanda.front().IDUnicOferta) != seAcceptata) continue;
        // Starts empty for each order, since the same element number may occur in the next one.
        std::optional<int> elementTratat; // one tag is enough for all rows of an element
        for (const TRandCoada& rand : comanda) {
            // Rows 7 and 8 of element 3 and row 9 of element 4 make two calls but list three IDs.
            // A failed call leaves elementTratat as it was, so the next row of that element tries
            // again, and the failed row stays in the queue.
            if (elementTratat != rand.CodUnicElement &&
                !Incearca(rand.IDUnicOferta, [&] { AdaugaNodTagElement(tags, rand); }))
                continue;
            elementTratat = rand.CodUnicElement;
            tratate << QString::number(rand.ID);
        }
    }
    // Rows whose windows gave no tag are deleted without a post. If there are tags, one post
    // decides for all the listed rows: unless it is accepted, none is deleted.
    if (tratate.isEmpty() || (tags.HasChildNodes() && ExportaXMLPeServer(xml, nullptr) != seAcceptata)) return;
    // Deletes by the IDs that were read, so rows linked in the meantime survive.
    Conexiune().Execute(
        u"DELETE FROM %1 WHERE ID IN (%2)"_s.arg(FNVEng[0]->Productie().TblNames().ExportWndCode, tratate.join(u',')));
}

// Returns normally also when the window is not found or has no code, and its rows then leave the
// queue without a tag.
void TExport::AdaugaNodTagElement(TNVXMLNode& tags, const TRandCoada& rand) {
    const QString sql = u"SELECT NrFer, WndCode FROM %1\r\nWHERE IDUnicOferta=:ID AND CodUnicElement=:Element"_s.arg(
        FNVEng[0]->Productie().NumeTabelFerestreAn(rand.AnOferta));
    TSqlQuery uq(&Conexiune());
    uq.Open(sql, {u"ID"_s, NVEng(0).DateLoc()->ValoareParamIDUnicOferta(rand.IDUnicOferta), u"Element"_s,
                  rand.CodUnicElement});
    if (uq.IsEmpty())
        ScrieInLog(u"Empty: %1 (%2, %3)"_s.arg(sql, rand.IDUnicOferta, QString::number(rand.CodUnicElement)));
    else if (const QString cod = uq.Fields(1).AsString(); !cod.isEmpty()) // the order may be in production anew
        AdaugaTag(tags, rand.IDUnicOferta, uq.Fields(0).AsInteger(), cod);
}

// ---- Posting ----

// Posts the document of that order, or without one the tags. A body that was not accepted is kept in "Export".
TStareExport TExport::ExportaXMLPeServer(const TNVXMLDocument& xml, const TComandaCFU* comanda) {
    // Stands outside the try, so a refusal already noted survives an error while the body is being
    // kept. Only status 500 counts as a refusal; a 404, a timeout or an exception leaves 0, and
    // the order is sent again.
    TStareExport stare = seNetrimisa;
    try {
        TExecHttpParametrs cerere;
        cerere.TransmisionType = ttPostBodyStream;
        cerere.URL = FServer_URL;
        cerere.Headers = {{u"X-Vexa-APIKey"_s, FServer_Header_Field_X_Vexa_APIKey}};
        cerere.ReadTimeOut = FReadTimeOut;
        // Writes straight into the request's BodyStream, which is also what is kept on a failure.
        QBuffer corp(&cerere.BodyStream);
        corp.open(QIODevice::WriteOnly);
        xml.SaveToStream(corp, true);
        TExecHttp(cerere).Execute();
        // Execute reports failures through this flag and does not throw them. It is set for every
        // status but 200, so a 201 is not an acceptance either.
        if (!cerere.CommunicationErr) return seAcceptata;

        if (cerere.StatusCode == seRefuzata) stare = seRefuzata;
        const QString cod = comanda ? QString::number(comanda->DateOferta().CodUnicOferta) : QString();
        ScrieInLog(comanda ? u"Eroare transmisie CodUnicOferta=%1 (%2)"_s.arg(cod, cerere.Msg)
                           : u"Eroare transmisie tags: "_s + cerere.Msg);
        if (comanda)
            PastreazaCorpul(cerere.BodyStream, cod);
        else // all tags stay queued, so each document holds those of the one before
            PastreazaCorpul(cerere.BodyStream, u"Tags_"_s + AcumInNumeDeFisier(), u"Tags_*.xml"_s);
    } catch (const std::exception& e) {
        ScrieInLog(u"ExportaXMLPeServer: "_s + TextExceptie(&e));
    }
    return stare;
}

// ---- For other hosts ----

QString TExport::PozitieFerUsaCaElement(const TFereastraUsa& AFerUsa) {
    const TPanou* panou = AFerUsa.FParintePanou;
    if (!panou) return QString::number(AFerUsa.Pozitie());
    // With a factor of 1000, a panel at position 2 with members 1 and 3 gives "2000,1,3", the same
    // text for each member. A window without a panel at position 5 gives "5".
    QString text = QString::number(panou->Pozitie() * FactorMembruPanou);
    for (const TFereastraUsa* membru : panou->ListaFerUsi()) text += u',' + QString::number(membru->Pozitie());
    return text;
}

void TExport::MutaFisierInImportate(const QString& Fisier) {
    const QFileInfo sursa(CalePeDisc(Fisier));
    if (!sursa.isFile()) throw EDoNotSendException(Fisier + u": File not found!"_s);
    sursa.dir().mkpath(u"Importate"_s);
    QString tinta = sursa.path() + u"/Importate/"_s + sursa.fileName();
    // An earlier file of that name is replaced. If it cannot be removed, the time is added behind
    // the extension, as in "a.xml2031-02-03_04-05-06".
    if (QFile::exists(tinta) && !QFile::remove(tinta)) tinta += AcumInNumeDeFisier();
    // QFile::rename does not overwrite an existing file, which is why the target had to be cleared
    // or renamed before.
    if (QFile fisier(sursa.filePath()); !fisier.rename(tinta)) throw Exception(tinta + u": "_s + fisier.errorString());
}
