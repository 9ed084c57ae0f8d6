// Small services on tables and files that belong to no other subject of the library.
#include "design/engine/library/FunctiiNV.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/files/Fisiere.h"
#include "KSComponents/text/TexteCifrate.h"
#include "containers/NVTrsStringsV2.h"
#include "design/engine/NVEngine.h"
#include "platform/base/Cai.h"
#include "platform/data/ClientDataSet.h"

#include <QDir>

namespace {

// The names in a folder that match a pattern with "*" and "?"; as on Windows, "*.*" takes names without a dot too.
QStringList Intrari(const QString& folder, const QString& sablon) {
    // An opening bracket would start a set of characters in Qt's wildcards, so it is wrapped to
    // stand for itself: "A[1]*" becomes "A[[]1]*".
    const QString filtru = sablon == u"*.*" ? u"*"_s : QString(sablon).replace(u'[', u"[[]"_s);
    return QDir(CalePeDisc(folder)).entryList({filtru}, QDir::AllEntries | QDir::NoDotAndDotDot | QDir::Hidden);
}

} // namespace

// ---- Tables ----

void TFunctiiNV::CopiazaCDSIdentic(TDataSet& cdsSursa, TClientDataSet& cdsDest) const {
    cdsSursa.Open();
    // The target is closed before its structure is replaced and built anew, so its former fields
    // and rows do not survive.
    cdsDest.Close();
    cdsDest.FieldDefs() = Structura(cdsSursa);
    cdsDest.CreateDataSet();
    CopiazaDinCDS(cdsSursa, cdsDest);
}

void TFunctiiNV::CopiazaDinCDS(TDataSet& cdsSursa, TClientDataSet& cdsDest,
                               const QString& campUnicitatePtFiltrare) const {
    cdsSursa.Open();
    cdsDest.Open();
    const TField* unic = campUnicitatePtFiltrare.isEmpty() ? nullptr : &cdsSursa.FieldByName(campUnicitatePtFiltrare);
    // The key field belongs to the source and follows its cursor. Rows just added are found too,
    // so with 5, 5, 7 in the source and 7 in the target, a single 5 is added. Without a key field
    // every row is copied.
    for (cdsSursa.First(); !cdsSursa.Eof(); cdsSursa.Next())
        if (!unic || !cdsDest.Locate(campUnicitatePtFiltrare, unic->Value()))
            AdaugaInregistrareaCurenta(cdsDest, cdsSursa);
    cdsDest.ApplyUpdates(-1);
}

void TFunctiiNV::SeteazaIndexUnicCDS(TClientDataSet& cds, const QString& campuri, const QString& tableName) const {
    try {
        cds.AddIndex(u"IndexPrimar"_s, campuri, {ixPrimary, ixUnique});
    } catch (const EDatabaseError& e) {
        // Only duplicate keys turn into a message, after which the method returns normally; other
        // database errors go on to the caller.
        if (e.Message() != QLatin1StringView(DatabaseTexts::KeyViolation)) throw;
        FNVEng->ShowMessage((tableName.isEmpty() ? cds.Name() : tableName) + u"\r\n"_s +
                            FormateazaMesaj(FRS->rsArticolDubluCampuri, {campuri}));
    }
}

void TFunctiiNV::MarcheazaCuXPeCeleMarcate(TDataSet& ds, const QString& fieldN, int applyUpdateCount) const {
    const TControlsLock controale(ds);
    TField& marcaj = ds.FieldByName(fieldN);
    auto* cds = dynamic_cast<TClientDataSet*>(&ds);
    int nesalvate = 0;
    for (TBookmark rand : ds.VisibleRows()) {
        ds.GotoBookmark(rand);
        if (marcaj.AsString().isEmpty() || marcaj.AsString() == u"X") continue;
        ds.Edit();
        marcaj.SetAsString(u"X"_s);
        ds.Post();
        // Saving happens once the count exceeds the limit: with 2, on every third change; with 0,
        // after each. Up to applyUpdateCount changes can remain unsaved at the end, for the caller
        // to apply.
        if (++nesalvate <= applyUpdateCount) continue;
        if (cds) FNVEng->ApplyUpdatesCDS(*cds);
        nesalvate = 0;
    }
}

QString TFunctiiNV::PregatesteStreamPentruSalvareInSQL(const QByteArray& continut, const QString& tipSQL) const {
    const QString cifre = BytesInHex(continut);
    // Inside an E string the doubled backslash is read as one, so bytes 41 42 are sent as
    // E'\\x4142' and reach the server as \x4142. Empty content still gives a valid literal here,
    // as in the branch for SQLite.
    if (tipSQL == u"PostgreSQL") return uR"(E'\\x)"_s + cifre + u'\'';
    if (tipSQL == u"SQLite") return u"x'"_s + cifre + u'\'';
    if (!cifre.isEmpty() || tipSQL == u"SQL Server") return u"0x"_s + cifre;
    return tipSQL == u"MySQL" ? u"''"_s : QString();
}

// ---- Files ----

QString TFunctiiNV::NumeBazaDeDateActuala() {
    // The name is worked out once and kept; an empty result is asked for again at the next call.
    if (FNumeBazaDeDateActuala.isEmpty()) FNumeBazaDeDateActuala = ExtrageNumeBazaDeDateActuala();
    return FNumeBazaDeDateActuala;
}

// The path is joined as it stands, so it must end in a separator. Nothing is created: two calls
// with no file written between them return the same name.
QString TFunctiiNV::NumeFisierInexistent(const QString& cale, const QString& prefix, const QString& extensie) const {
    for (int nr = 1;; ++nr)
        if (const QString fisier = cale + prefix + u" (%1)."_s.arg(nr) + extensie; !QFile::exists(CalePeDisc(fisier)))
            return fisier;
}

void TFunctiiNV::StergeFisiere(const QString& cale, const QString& prefix, const QString& extensie) const {
    // The pattern can match folders too, hence the test for a plain file before deleting.
    for (const QString& nume : Intrari(cale, prefix + u"*."_s + extensie))
        if (QFileInfo(CalePeDisc(cale + nume)).isFile()) StergeFisier(cale + nume);
}

void TFunctiiNV::CautaFisiereCNC(const QString& root, const QString& folderBaza, const QString& tipCale,
                                 const QString& tipFis, QStringList& sl) const {
    const QString baza = folderBaza.isEmpty() ? folderBaza : folderBaza + u'\\';
    // Results are relative to root and are added to what sl already holds: base "A", folder "B"
    // and file "c.nc" give "A\B\c.nc". A plain file that matches tipCale adds nothing, as it has
    // no entries.
    for (const QString& folder : Intrari(root + baza, tipCale))
        for (const QString& fisier : Intrari(root + baza + folder, tipFis)) sl << baza + folder + u'\\' + fisier;
}
