// What a scanned code means: a command, or the code of an element, which is found in the tables of the last years.
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/Conversii.h"
#include "containers/NVTrsStringsV2.h"
#include "platform/base/Exception.h"
#include "platform/base/Formate.h"
#include "platform/base/TextRules.h"
#include "platform/sql/SqlColumn.h"
#include "platform/sql/SqlConnection.h"
#include "platform/sql/SqlQuery.h"
#include "production/clientcore/ConfigGestMob.h"
#include "production/clientcore/ModulDateTalvikClient.h"
#include "production/clientcore/ParoleUtilizatori.h"

namespace {
constexpr int AniCautati = 11;     // this year and the ten before it
constexpr int LungimeCodScurt = 6; // no element code is that short
constexpr int LungimeCodLung = 15; // a longer code may begin with a profile's
constexpr int LungimeCodProfil = 12;
constexpr int CodIntregInLog = 40; // a longer code stands whole among the texts

// A table's alias in the SQL with its column list. The columns are fetched once and serve several
// calls of AdaugaColoane.
struct TTabelSQL {
    const char* Alias;
    std::vector<TSqlColumn> Coloane;
};

// ", B.Text1, B.Text4" for the post's list "1,4"; with "sufix" each is renamed: ", B.Doc1 AS Doc1Acc". A column that stands
// in the text already is left out, and so is an entry that names no column of the table.
void AdaugaColoane(QString& sql, const TTabelSQL& tabel, const char* coloana, const TStringList& numere,
                   const char* sufix = "") {
    for (const QString& text : numere) {
        // An entry that is no number becomes -1, and a name such as Text-1 matches no column, so
        // the entry drops out in the next test.
        const QString nume = QLatin1String(coloana) + QString::number(TextInIntreg(text).value_or(-1));
        const auto esteEa = [&](const TSqlColumn& c) { return SameName(c.Name, nume); };
        if (std::ranges::none_of(tabel.Coloane, esteEa)) continue;
        const QString coloanaSQL = u", %1.%2%3"_s.arg(QLatin1String(tabel.Alias), nume,
                                                      *sufix ? u" AS "_s + nume + QLatin1String(sufix) : QString());
        // The comma added on both sides marks the end of the name. Without it, ", B.Text1" would
        // be found inside ", B.Text10" and wrongly left out.
        if (!(sql + ',').contains(coloanaSQL + ',')) sql += coloanaSQL;
    }
}

// Expects the element's table under the alias A, and the parameters ID and CU, which ValoriProfil
// supplies.
const QString ConditieElement = u"A.IDUnicOferta=:ID AND A.CodUnicElement=:CU"_s;

// An element counts as defective while Defect_user is filled. A query that is not open counts as
// not defective, so callers need not test that first.
bool EsteDefect(const TDataSet& rand) { return rand.Active() && !CitesteCampText(rand, u"Defect_user"_s).isEmpty(); }
} // namespace

// Runs one scanned code, command or element, and refreshes the screens through FaSauRefuza. The
// result is false when no element was found for the code; a refused code still gives true, since
// the exception leaves "gasit" at its first value.
bool TDataModuleTalvikClient::VerificaCodBare_FiindLogat(const QString& codBare) {
    FCodBare = codBare;
    FVarstaOreiServerului.invalidate();
    // A scan ends the double-click pause, so marking a window right after it is not swallowed.
    FDupaMarcare.invalidate();
    bool gasit = true;
    QString neasociat;
    FaSauRefuza([&] {
        // Has to come before ExecutaCodul, which would take the code for a window code while one
        // is awaited. This call ends that state when the code belongs to another element.
        neasociat = RenuntaLaAsociere(codBare.toUpper());
        gasit = ExecutaCodul(codBare);
    });
    if (!neasociat.isEmpty()) {
        // A hidden panel is replaced by a red one; a visible one keeps its message and gets this
        // as a further line.
        if (!pnlMesajMare.Visible) pnlMesajMare = {true, {}, cmRosu, true};
        pnlMesajMare.Text += (pnlMesajMare.Text.isEmpty() ? u""_s : u"\r\n"_s) + neasociat;
    }
    return gasit;
}

// Runs the work and turns an EMesajUtilizator into a red panel. The refreshes below follow in both
// cases; any other exception passes through and skips them.
void TDataModuleTalvikClient::FaSauRefuza(const std::function<void()>& lucru) {
    // The message of a refusal covers the panel only until the next action, which first puts back
    // what was there before.
    if (FMesajInainteDeRefuz) pnlMesajMare = *std::exchange(FMesajInainteDeRefuz, std::nullopt);
    FCodRefuzat = false;
    try {
        lucru();
    } catch (const EMesajUtilizator& e) {
        FCodRefuzat = true;
        // Kept before the next line overwrites it. It is the panel as the work had left it when it
        // raised.
        FMesajInainteDeRefuz = pnlMesajMare;
        pnlMesajMare = {true, e.Message(), cmRosu, true};
    }
    // An element's code has closed it. The list comes after the read: what has just been read waits no longer.
    if (!uqBufferFerIntrePosturi->Active()) BufferFerIntrePosturi_Refresh();
    if (FormTabFerRamaseVizibil) FerRamase_Refresh();
    if (FormUrmarireVizibil) Proc_FormUrmarireAfiseaza();
    ActualizeazaContoareCitiri();
}

// Tells commands from element codes. The tests use the upper-case text, so commands may be scanned
// in any case. The commands return true; only the last branch, for element codes, can return
// false.
bool TDataModuleTalvikClient::ExecutaCodul(const QString& codBare) {
    const QString s = codBare.toUpper();

    // Commands that act on the element found last. They close it, so that the next one needs a new scan.
    const auto comandaPeElement = [&](const QString& rezultat, int culoare, const std::function<bool()>& executa) {
        // Read first, because InchideElementul closes the query that holds the name. With no
        // element open this raises, and the command does not run.
        const QString denumire = ElementulCitit().FieldByName(u"Denumire"_s).AsString();
        if (!executa()) throw EMesajUtilizator(Mesaj(u"Nu aveți dreptul!"_s));
        Proc_ReseteazaAfisari();
        pnlMesajMare = {true, denumire + u" - "_s + rezultat, culoare, false};
        Proc_CANCEL();
        InchideElementul();
    };
    const auto marcheazaDefect = [&](TModDefect mod, const QString& rezultat, int culoare) {
        // Called for its exception: without an element the user is refused here, before being
        // asked about the defect.
        ElementulCitit();
        std::optional<TInfoDefect> info;
        if (mod == TModDefect::Defect) {
            // DEFECT2 gives n = 2 and takes the post's second text, at index 1. Plain DEFECT gives
            // 0, and a number beyond the list fails the test too; then Proc_DEFECT_Info supplies
            // the details.
            const int n = TextInIntreg(s.mid(6)).value_or(0);
            if (n >= 1 && n <= Post.SListTexteDefect.Count())
                info = TInfoDefect{TTipDefect::FerAccTerm, Post.SListTexteDefect[n - 1]};
        }
        if (!info) info = Proc_DEFECT_Info(mod == TModDefect::Defect);
        if (!info) return; // the user gave up
        const QString text = mod == TModDefect::Defect ? u"\r\n"_s + info->Info : QString();
        comandaPeElement(rezultat + text, culoare, [&] { return MarcheazaDefect(mod, info->Tip, info->Info); });
    };

    // While a window code is awaited, scans are data and the commands below are out of reach,
    // CANCEL included. A further scan replaces the code held; WNDCODEOK stores it. The code is
    // kept as scanned, not in upper case.
    if (FWndCodeReading == TWndCodeReading::wcrRead) {
        if (s == u"WNDCODEOK"_s)
            WriteWndCode(FTempWndCode);
        else if (s == u"WNDCODECANCEL"_s)
            ReadWndCode();
        else
            FTempWndCode = codBare;
    } else if (s.startsWith(u"DOC"_s)) {
        Proc_DOC(IntregDinText(s.mid(3)));
        ElementulCitit();
    } else if (s.startsWith(u"PRINTDOC"_s)) {
        ExecutaPrintDoc(s);
    } else if (s == u"PGUP"_s) {
        Proc_PGUP();
    } else if (s == u"PGDOWN"_s) {
        Proc_PGDOWN();
    } else if (s == u"CANCEL"_s) {
        FNVConn->VerificaNrPost(FNrPost);
        comandaPeElement(Mesaj(u"ANULAT"_s), cmAlb, [this] { return AnuleazaCitirea(); });
    } else if (s.startsWith(u"DEFECT"_s)) {
        marcheazaDefect(TModDefect::Defect, TS().rsDEFECT, cmRosu);
    } else if (s == u"NOTDEFECT"_s) {
        marcheazaDefect(TModDefect::NotDefect, u"OK"_s, cmVerde);
    } else if (s == u"CORRECTED"_s) {
        marcheazaDefect(TModDefect::Corrected, Mesaj(u"CORECTAT"_s), cmVerde);
    } else if (s.startsWith(u"LOC"_s)) {
        // Taken from codBare, not from s, so that the location keeps its letter case: LOCa12
        // stores a12.
        SetLocatieElementCitit(codBare.mid(3));
        if (ScanareRefuzata()) pnlMesajMare.Reset(); // the location was not refused
        Proc_FormDiverseAfiseaza();
    } else if (s == u"WNDCODEREAD"_s) {
        // Set back before the check, so that with no element open the exception leaves the program
        // not waiting for a code.
        FWndCodeReading = TWndCodeReading::wcrNo;
        ElementulCitit();
        FWndCodeReading = TWndCodeReading::wcrRead;
    } else {
        return TrateazaCodElement(s);
    }
    return true;
}

// Whoever scans another element while a code is awaited for this one has gone on without linking it. Returns what the
// operator is told then.
QString TDataModuleTalvikClient::RenuntaLaAsociere(const QString& cod) {
    // Nothing to give up when no code is awaited, or when the scan is no other element's code: the
    // window code itself, a command, or the same element again.
    if (FWndCodeReading != TWndCodeReading::wcrRead || !EsteAltElement(cod)) return {};
    // Fetched before the reset, which clears FGasitProfile and FGasitProfileUnice; RandElement
    // would then answer null. The reset closes no query, so the row can still be read afterwards.
    const TDataSet* element = RandElement();
    ReseteazaCodBareGasit();
    if (!element) return {};
    return Mesaj(u"Codul nou nu a fost asociat cu %1"_s).arg(CitesteCampText(*element, u"Denumire"_s));
}

// Looks for a window, accessory or glass unit first and for a bare profile second. A code whose
// profile is known but whose element is not raises a message, unless the read was already refused:
// then that refusal's message stays.
bool TDataModuleTalvikClient::TrateazaCodElement(const QString& cod) {
    const auto negasit = [this] {
        Proc_ReseteazaAfisari();
        MarcheazaCodBareNegasit();
        return false;
    };
    // Done before the length is tested, so that after an unusable code no command acts on the
    // previous element. Six characters are turned away, seven are searched.
    InchideElementul();
    if (cod.size() <= LungimeCodScurt) return negasit();
    pnlMesajMare.Reset();
    if (!CautaCodBare(cod)) return negasit();

    if (CautaFerestreAccesoriiSauTermopane()) {
        ReadWndCode();
        Proc_FormDiverseAfiseaza();
        // A post with questions, which are those of windows, registers the read together with the answers.
        if (Post.SListNrIntreb.IsEmpty() || FGasitFerestre.isEmpty()) InregistreazaCitirea();
    } else if (!FGasitProfileUnice.isEmpty() && !FRescanareBlocata) {
        Proc_FormDiverseAfiseaza();
        // A profile has no questions to answer here, so its read is registered at once.
        InregistreazaCitirea();
    } else if (!FCodRefuzat) { // it was printed, but its element is not in production
        Proc_ReseteazaAfisari();
        throw EMesajUtilizator(TS().rsCodBareNegasit);
    }
    return true;
}

// As VerificaCodBare_FiindLogat, but the post comes from the configuration. Without a configured
// post the code is not looked at and the result is false.
bool TDataModuleTalvikClient::VerificaCodBare_FiindLogat_NrPostGestMobSrv(const QString& codBare) {
    return AlegePostulGestMobSrv() && VerificaCodBare_FiindLogat(codBare);
}

// On false, FNrPost keeps the post it had.
bool TDataModuleTalvikClient::AlegePostulGestMobSrv() {
    const int post = NumarPostGestMobSrv();
    if (post <= 0) return false;
    FNrPost = post;
    FNVConn->VerificaNrPost(post);
    return true;
}

// A post in FConfigGestMob goes before the one in the connection's settings; 0 there means not
// set.
int TDataModuleTalvikClient::NumarPostGestMobSrv() const {
    return FConfigGestMob && FConfigGestMob->Post != 0 ? FConfigGestMob->Post : FNVConn->Setari.NumarPostGestMobSrv;
}

// The whole code goes first. With 16 characters or more, a miss is followed by a search for the
// first 12, and FCodBare then holds those 12. A code of 15 is not shortened.
bool TDataModuleTalvikClient::CautaCodBare(const QString& codBare) {
    return CautaCodBareExact(codBare) ||
           (codBare.size() > LungimeCodLung && CautaCodBareExact(codBare.left(LungimeCodProfil)));
}

// The newest year whose tables have the code.
std::optional<TDataModuleTalvikClient::TLocCod> TDataModuleTalvikClient::LoculCodului(const QString& codBare) {
    // The year comes from the server's clock, so that stations with a wrong date search the same
    // tables.
    TDateTime data = DataDePeServer();
    // Goes back twelve months at a time, i from 0 to 10, and stops at the first table that has the
    // code. Years without a table are skipped.
    for (int i = 0; i < AniCautati; ++i, data = data.AddMonths(-12)) {
        const QString tabel = NumeTabelProfile(data);
        if (!FNVConn->TableExists_Talvik(tabel)) continue;
        uqTemp->Open(u"SELECT NumeFisProfile2 FROM %1 WHERE CodBare=:C"_s.arg(tabel), {u"C"_s, codBare});
        const bool gasit = !uqTemp->IsEmpty();
        const QString saptamana = gasit ? NumeTabelDinRand(uqTemp->Fields(0).AsString()) : QString();
        uqTemp->Close();
        if (gasit) return TLocCod{data, saptamana};
    }
    return {};
}

// Whether it is an element's code, and not that of the element found last.
bool TDataModuleTalvikClient::EsteAltElement(const QString& cod) {
    // The code of the open element is left out before the database is asked, so scanning it again
    // does not count as another element.
    const QString gasit = RandElement() ? CitesteCampText(*uqProfil, u"CodBare"_s) : QString();
    const auto este = [&](const QString& c) { return c != gasit && LoculCodului(c); };
    // The same length limits as in TrateazaCodElement and CautaCodBare; if they differed, a code
    // could drop the awaited link and then not be found, or the reverse.
    return cod.size() > LungimeCodScurt &&
           (este(cod) || (cod.size() > LungimeCodLung && este(cod.left(LungimeCodProfil))));
}

// Finds the profile row of the code and notes the table names of its year. The names are only
// candidates: the later searches check that the tables exist and clear the names that do not
// apply.
bool TDataModuleTalvikClient::CautaCodBareExact(const QString& codBare) {
    ReseteazaCodBareGasit();
    // Set after the reset, because FCodBare is among the texts that the reset clears.
    FCodBare = codBare;
    FCitireBlocataPeUtilizator = false;
    FRescanareBlocata = false;
    uqProfil->Close();

    const std::optional<TLocCod> loc = LoculCodului(codBare);
    // All names stay empty here, and CautaFerestreAccesoriiSauTermopane takes an empty
    // FGasitProfile as nothing found.
    if (!loc) return false;
    const TDateTime data = loc->An;
    FGasitProfile = NumeTabelProfile(data);
    FGasitProfile2 = loc->Saptamana;
    FGasitFerestre = NumeTabelFerestre(data);
    FGasitRame = NumeTabelRame(data);
    FGasitProfileUnice = NumeTabelProfileUnice(data);
    FGasitAccesorii = NumeTabelAccesorii(data);
    FGasitTermopane = NumeTabelTermopane(data);
    FGasitOferte = NumeTabelOferte(data);

    // The element is found also when its texts and pictures are gone.
    QString sql = u"SELECT A.IDUnicOferta, A.CodUnicElement, A.NrRama, A.NrFisierCNC, A.NrOpti, "
                  "A.NrUnicProfil, A.IDUnicProfil, A.CodBare"_s;
    const bool cuSaptamana = FNVConn->TableExists_Talvik(FGasitProfile2);
    if (cuSaptamana) {
        const TTabelSQL b{"B", FNVConn->ucDL().GetColumns(FGasitProfile2)};
        AdaugaColoane(sql, b, "Text", Post.SListTextePr);
        AdaugaColoane(sql, b, "Img", Post.SListImgPr);
        AdaugaColoane(sql, b, "Tab", Post.SListTabPr);
        // Column Tab10 is fetched whatever the post's list says; if the list has it already, it is
        // not added twice.
        AdaugaColoane(sql, b, "Tab", {u"10"_s});
    }
    sql += u" FROM "_s + FGasitProfile + u" A"_s;
    // An outer join, so the profile row comes back even when the week table has no row for it.
    if (cuSaptamana) sql += u" LEFT OUTER JOIN %1 B ON A.CodBare=B.CodBare"_s.arg(FGasitProfile2);
    uqProfil->Open(sql + u" WHERE A.CodBare=:C"_s, {u"C"_s, codBare});
    return true;
}

// Names and values in turn, as the queries take them, from the current row of uqProfil, which must
// be open. Queries that need fewer of the four are given the full list too.
QVariantList TDataModuleTalvikClient::ValoriProfil() const {
    const auto valoare = [this](const char* camp) { return uqProfil->FieldByName(QLatin1String(camp)).Value(); };
    return {u"ID"_s, valoare("IDUnicOferta"), u"CU"_s, valoare("CodUnicElement"),
            u"NR"_s, valoare("NrRama"),       u"IP"_s, valoare("IDUnicProfil")};
}

bool TDataModuleTalvikClient::ElementDeschis() const {
    return !FGasitProfile.isEmpty() && uqProfil->Active() && !uqProfil->IsEmpty() && uqFerAccTerm->Active() &&
           !uqFerAccTerm->IsEmpty();
}

// The window, accessory or glass unit if one is open, else the bare profile, else null. uqProfil
// has to be open in both cases: InchideElementul leaves uqProfileUnice open, and closing uqProfil
// is what makes this answer null.
const TDataSet* TDataModuleTalvikClient::RandElement() const {
    if (ElementDeschis()) return uqFerAccTerm.get();
    const bool profil = !FGasitProfileUnice.isEmpty() && uqProfil->Active() && !uqProfil->IsEmpty() &&
                        uqProfileUnice->Active() && !uqProfileUnice->IsEmpty();
    return profil ? uqProfileUnice.get() : nullptr;
}

// The guard for commands that need an element. Its exception is caught in FaSauRefuza and shown as
// a refusal, so some callers ignore the returned row.
const TDataSet& TDataModuleTalvikClient::ElementulCitit() const {
    if (const TDataSet* element = RandElement()) return *element;
    throw EMesajUtilizator(Mesaj(u"Scanați întâi un element!"_s));
}

// Closes the rows but leaves the found table names as they are. Closing the buffer list is also
// the sign for FaSauRefuza to load it anew.
void TDataModuleTalvikClient::InchideElementul() {
    uqProfil->Close();
    uqFerAccTerm->Close();
    uqTermFer->Close();
    uqBufferFerIntrePosturi->Close();
}

// On success the query is open with a row; otherwise it is closed and the name cleared. A filled
// FGasitProfileUnice afterwards thus means that there is a row.
bool TDataModuleTalvikClient::CautaProfileUnice() {
    uqProfileUnice->Close();
    if (!FGasitProfileUnice.isEmpty() && FNVConn->TableExists_Talvik(FGasitProfileUnice)) {
        uqProfileUnice->Open(
            u"SELECT * FROM %1 WHERE IDUnicOferta=:ID AND CodUnicElement=:CU AND IDUnicProfil=:IP"_s.arg(
                FGasitProfileUnice),
            ValoriProfil());
        if (!uqProfileUnice->IsEmpty()) return true;
        uqProfileUnice->Close();
    }
    FGasitProfileUnice.clear();
    return false;
}

// Opens the frame that the profile names or, with toateRamele, those of the whole element. As in
// CautaProfileUnice, the name is cleared when nothing is found.
bool TDataModuleTalvikClient::CautaRame(bool toateRamele) {
    uqRame->Close();
    if (!FGasitRame.isEmpty() && FNVConn->TableExists_Talvik(FGasitRame)) {
        uqRame->Open(u"SELECT * FROM %1 WHERE IDUnicOferta=:ID AND CodUnicElement=:CU"_s.arg(FGasitRame) +
                         (toateRamele ? QString() : u" AND NrRama=:NR"_s),
                     ValoriProfil());
        if (!uqRame->IsEmpty()) return true;
        uqRame->Close();
    }
    FGasitRame.clear();
    return false;
}

// Opens the element behind the profile found by CautaCodBare, which must have run before. With
// pentruCitire, an element that the post does not let be read again gives false although it was
// found; without it, that check is skipped.
bool TDataModuleTalvikClient::CautaFerestreAccesoriiSauTermopane(bool pentruCitire) {
    if (FNrPost == 0) throw EDoNotSendException(Mesaj(u"Trebuie setat numarul postului!"_s));
    if (FGasitProfile.isEmpty() || uqProfil->IsEmpty()) return false;
    // The result is not needed here: the open row lets RandElement fall back on the profile when
    // no element is found below.
    CautaProfileUnice();

    const int lungime = int(FCodBare.size());
    // The shape of the code decides what is searched: a T in front or 13 to 15 characters means a
    // glass unit, and then windows are not tried. A long code cut to 12 characters goes to windows
    // and accessories, unless it starts with T.
    const bool cautaTermopan = FCodBare.startsWith('T') || (lungime >= 13 && lungime <= 15);
    // Copied because GasesteAccesoriu clears the member but needs the name for the window's
    // documents.
    const QString ferestre = FGasitFerestre; // accessories belong to a window
    const bool gasit = cautaTermopan ? GasesteTermopan() : GasesteFereastra() || GasesteAccesoriu(ferestre);
    // A profile without its element is read by itself, and so has its second read refused too.
    if ((pentruCitire && RandElement() && CitireaEsteBlocata()) || !gasit) return false;

    // A defect is shown but does not stop the search: the element counts as found.
    if (FerAccTerm_EsteDefect()) pnlMesajMare = {true, TextDefect(*uqFerAccTerm), cmRosu, true};
    return true;
}

QString TDataModuleTalvikClient::TextDefect(const TDataSet& rand) const {
    const TDateTime data = rand.FieldByName(u"Defect_data"_s).AsDateTime();
    return QStringList{TS().rsDEFECT, CitesteCampText(rand, u"Defect_user"_s),
                       FormatDateTime(FormatSettings().ShortDateFormat + ' ' + FormatSettings().LongTimeFormat, data),
                       CitesteCampText(rand, u"Defect_info"_s)}
        .join(u" - "_s);
}

// Post numbers become part of column names such as Post3Data, so a number outside 1 to
// NrMaxPosturi must not reach the SQL. 0, no post set, is outside too.
bool TDataModuleTalvikClient::PostulExista(int nr) const { return nr >= 1 && nr <= FNVConn->NrMaxPosturi(); }

// Gives the first reason that applies: a defect, then a read already made where the post blocks
// those, and last the kinds of read this post takes.
QString TDataModuleTalvikClient::MotivNecitit() {
    for (const TSqlQuery* rand : {uqFerAccTerm.get(), uqProfileUnice.get()})
        if (EsteDefect(*rand)) return TextDefect(*rand);
    if (Post.swBlocareReScanare || Post.swBlocarePeUtilizator) // another station has been faster
        if (const QString cititor = CititDejaDe(); !cititor.isEmpty())
            return FormateazaMesaj(TS().rsRescanareBlocataScanatAnteriorDeX, {cititor});
    QStringList citite = {NumeTipCitiri(Post.TipCitiri, TS())};
    if (Post.TipCitiri2 != TTipCitiri::Fara) citite << NumeTipCitiri(Post.TipCitiri2, TS());
    return Mesaj(u"La acest post se citesc doar: %s"_s, {citite.join(u", "_s)});
}

// The week table that holds a window's documents; "" when there is none.
QString TDataModuleTalvikClient::SaptamanaFerestrei(const QString& ferestre, const QVariant& codUnicElement) {
    // Three things can be absent: the windows table, the window's row, or the week table that the
    // row names. Each gives an empty text, so the callers have one case to test.
    if (!FNVConn->TableExists_Talvik(ferestre)) return {};
    uqTemp->Open(u"SELECT NumeFisFerestre2 FROM %1 WHERE IDUnicOferta=:ID AND CodUnicElement=:CU"_s.arg(ferestre),
                 {u"ID"_s, uqProfil->FieldByName(u"IDUnicOferta"_s).Value(), u"CU"_s, codUnicElement});
    const QString tabel = uqTemp->IsEmpty() ? QString() : NumeTabelDinRand(uqTemp->Fields(0).AsString());
    uqTemp->Close();
    return FNVConn->TableExists_Talvik(tabel) ? tabel : QString();
}

// The documents and texts of the window that the found element belongs to, as the post shows them: columns for "sql", the
// join as answer.
QString TDataModuleTalvikClient::AdaugaDocumenteFereastra(QString& sql, const QString& ferestre,
                                                          const QString& element) {
    // Saves the lookups for a post that shows neither documents nor texts of windows. An empty
    // answer tells the caller that no join is needed and that "sql" is unchanged.
    if (Post.SListDocFer.IsEmpty() && Post.SListTexteFer.IsEmpty()) return {};
    const QString saptamana = SaptamanaFerestrei(ferestre, uqFerAccTerm->FieldByName(element).Value());
    if (saptamana.isEmpty()) return {};
    const TTabelSQL fer2{"Fer2", FNVConn->ucDL().GetColumns(saptamana)};
    AdaugaColoane(sql, fer2, "Doc", Post.SListDocFer);
    AdaugaColoane(sql, fer2, "Text", Post.SListTexteFer);
    // "element" names the column that holds the window's code: CodUnicElement for a glass unit,
    // CodUnicElementFereastra for an accessory.
    return u" LEFT OUTER JOIN %1 Fer2 ON A.IDUnicOferta=Fer2.IDUnicOferta AND A.%2=Fer2.CodUnicElement"_s.arg(saptamana,
                                                                                                              element);
}

// Opens the glass unit by its own code. The names of the other kinds are cleared at the start, so
// after a hit they cannot pass for the found element's; after a miss FGasitTermopane is cleared
// too.
bool TDataModuleTalvikClient::GasesteTermopan() {
    // Kept because the documents of the window are still fetched through this table below.
    const QString ferestre = FGasitFerestre;
    FGasitFerestre.clear();
    FGasitAccesorii.clear();
    FGasitRame.clear();
    FGasitProfileUnice.clear();
    const QVariantList cod = {u"C"_s, FCodBare};
    if (FNVConn->TableExists_Talvik(FGasitTermopane))
        uqFerAccTerm->Open(u"SELECT A.* FROM %1 A WHERE A.CodBare=:C"_s.arg(FGasitTermopane), cod);
    if (!uqFerAccTerm->Active() || uqFerAccTerm->IsEmpty()) {
        FGasitTermopane.clear();
        FGasitFerAccTerm.clear();
        return false;
    }
    FGasitFerAccTerm = FGasitTermopane;

    const bool dinTermopan = !Post.SListDocTerm.IsEmpty() && FNVConn->TableExists_Talvik(FGasitProfile2);
    QString sql = u"SELECT A.*"_s;
    QString join = AdaugaDocumenteFereastra(sql, ferestre, u"CodUnicElement"_s);
    if (dinTermopan) {
        // The suffix keeps both sets apart: the window's first document is Doc1, the glass unit's
        // Doc1Term.
        AdaugaColoane(sql, {"Pr2", FNVConn->ucDL().GetColumns(FGasitProfile2)}, "Doc", Post.SListDocTerm, "Term");
        join += u" LEFT OUTER JOIN %1 Pr2 ON A.CodBare=Pr2.CodBare"_s.arg(FGasitProfile2);
    }
    // The plain query above has already settled that the unit exists; it is opened again only when
    // there are documents to add.
    if (!join.isEmpty()) uqFerAccTerm->Open(sql + u" FROM %1 A%2 WHERE A.CodBare=:C"_s.arg(FGasitTermopane, join), cod);
    return true;
}

bool TDataModuleTalvikClient::GasesteFereastra() {
    // The element will not be a glass unit, so the member is emptied, while the local copy serves
    // to list the window's glass units in uqTermFer.
    const QString termopane = std::exchange(FGasitTermopane, {});
    if (!FNVConn->TableExists_Talvik(FGasitFerestre)) return false;
    const QVariantList valori = ValoriProfil();
    // Tested through uqTemp, so that a miss leaves uqFerAccTerm closed for GasesteAccesoriu, which
    // comes next and tests that query.
    uqTemp->Open(u"SELECT A.NumeFisFerestre2 FROM %1 A WHERE "_s.arg(FGasitFerestre) + ConditieElement, valori);
    const bool gasit = !uqTemp->IsEmpty();
    if (gasit) FGasitFerestre2 = NumeTabelDinRand(uqTemp->Fields(0).AsString());
    uqTemp->Close();
    if (!gasit) return false;
    FGasitFerAccTerm = FGasitFerestre;
    FGasitAccesorii.clear();

    QString sql = u"SELECT A.*"_s, join;
    // Without the week table the window is still found, just without its documents and texts.
    if (FNVConn->TableExists_Talvik(FGasitFerestre2)) {
        sql += u", B.Img1 AS Img1Baza"_s;
        const TTabelSQL b{"B", FNVConn->ucDL().GetColumns(FGasitFerestre2)};
        AdaugaColoane(sql, b, "Doc", Post.SListDocFer);
        AdaugaColoane(sql, b, "Text", Post.SListTexteFer);
        join = u" LEFT OUTER JOIN %1 B ON A.IDUnicOferta=B.IDUnicOferta "
               "AND A.CodUnicElement=B.CodUnicElement"_s.arg(FGasitFerestre2);
    }
    uqFerAccTerm->Open(sql + u" FROM %1 A%2 WHERE "_s.arg(FGasitFerestre, join) + ConditieElement, valori);
    if (FNVConn->TableExists_Talvik(termopane))
        uqTermFer->Open(u"SELECT A.Locatie, A.Denumire, A.CodBare, A.NrTermopan FROM %1 A WHERE "_s.arg(termopane) +
                            ConditieElement,
                        valori);
    return true;
}

// Runs after GasesteFereastra has failed, so the window names are cleared; "ferestre" brings the
// table name along for the documents.
bool TDataModuleTalvikClient::GasesteAccesoriu(const QString& ferestre) {
    FGasitFerestre.clear();
    FGasitFerestre2.clear();
    FGasitRame.clear();
    // The code that ends so stands for all accessories of the offer.
    QString conditie = FCodBare.endsWith(u"ACC0"_s) ? u"A.IDUnicOferta=:ID"_s : ConditieElement;
    const QVariantList valori = ValoriProfil();
    if (FNVConn->TableExists_Talvik(FGasitAccesorii))
        uqFerAccTerm->Open(u"SELECT A.* FROM %1 A WHERE "_s.arg(FGasitAccesorii) + conditie, valori);
    // The query may not have been opened at all, when the accessories table does not exist; that
    // is a miss like an empty result.
    if (!uqFerAccTerm->Active() || uqFerAccTerm->IsEmpty()) {
        FGasitAccesorii.clear();
        FGasitFerAccTerm.clear();
        return false;
    }
    // A read marks the accessory that the profile names: that one is shown and checked.
    if (uqFerAccTerm->Locate(u"CodUnicElement"_s, uqProfil->FieldByName(u"CodUnicElement"_s).Value()))
        conditie = ConditieElement;
    FGasitFerAccTerm = FGasitAccesorii;
    // Read from the row that Locate found, or from the current row when the profile names none of
    // them.
    FGasitAccesorii2 = NumeTabelDinRand(uqFerAccTerm->FieldByName(u"NumeFisAccesorii2"_s).AsString());

    const bool dinAccesoriu =
        (!Post.SListDocAcc.IsEmpty() || !Post.SListTexteAcc.IsEmpty()) && FNVConn->TableExists_Talvik(FGasitAccesorii2);
    QString sql = u"SELECT A.*"_s;
    QString join = AdaugaDocumenteFereastra(sql, ferestre, u"CodUnicElementFereastra"_s);
    if (dinAccesoriu) {
        sql += u", Acc2.Img1 AS Img1Baza"_s;
        const TTabelSQL acc2{"Acc2", FNVConn->ucDL().GetColumns(FGasitAccesorii2)};
        // Renamed like the glass unit's columns: Doc1 of the accessory arrives as Doc1Acc beside
        // Doc1 of its window.
        AdaugaColoane(sql, acc2, "Doc", Post.SListDocAcc, "Acc");
        AdaugaColoane(sql, acc2, "Text", Post.SListTexteAcc, "Acc");
        join += u" LEFT OUTER JOIN %1 Acc2 ON A.IDUnicOferta=Acc2.IDUnicOferta "
                "AND A.CodUnicElement=Acc2.CodUnicElement"_s.arg(FGasitAccesorii2);
    }
    if (!join.isEmpty())
        uqFerAccTerm->Open(sql + u" FROM %1 A%2 WHERE "_s.arg(FGasitAccesorii, join) + conditie, valori);
    return true;
}

// Whether the post refuses a second read; the panel then tells who read the element.
bool TDataModuleTalvikClient::CitireaEsteBlocata() {
    // Without a blocking switch on the post, or for a user whose reads are not registered, a
    // second read passes without a look at the first.
    if ((!Post.swBlocarePeUtilizator && !Post.swBlocareReScanare) || UtilizatorFaraInregistrare()) return false;
    pnlMesajMare.Visible = false;
    const QString v = CititDejaDe();
    if (v.isEmpty()) return false;
    // RandElement must not be null here; the caller tests it before the call. A defective element
    // may be read again despite this switch, though the check by user below still applies.
    if (Post.swBlocareReScanare && !EsteDefect(*RandElement())) {
        // The screen forgets the element together with what it shows of it, but commands still act on it.
        QStringList gasite;
        // The texts are set aside and put back by position, which works because TexteGasite lists
        // them in the same order both times.
        for (const QString* text : TexteGasite()) gasite << *text;
        Proc_ReseteazaAfisari();
        for (QString* text : TexteGasite()) *text = gasite.takeFirst();
        ReadWndCode();
        pnlMesajMare = {true, FormateazaMesaj(TS().rsRescanareBlocataScanatAnteriorDeX, {v}), cmRosu, false};
        // FRescanareBlocata keeps TrateazaCodElement from reading the bare profile instead, and
        // FCodRefuzat keeps it from reporting the code as not found.
        FRescanareBlocata = FCodRefuzat = true;
        return true;
    }
    // Compared without regard to case. The user who made the first read may repeat it; another one
    // is refused.
    if (Post.swBlocarePeUtilizator && v.compare(FNVConn->UserNameTalvik, Qt::CaseInsensitive) != 0) {
        pnlMesajMare = {true, FormateazaMesaj(TS().rsInregistrareBlocataPe, {v}), cmRosu, true};
        FCitireBlocataPeUtilizator = FCodRefuzat = true;
        return true;
    }
    return false;
}

// The single list of what describes the found element. Both the reset and the saving in
// CitireaEsteBlocata go through it, so a new member of this kind has to be added here.
std::vector<QString*> TDataModuleTalvikClient::TexteGasite() {
    return {&FCodBare,        &FGasitOferte,       &FGasitFerestre,  &FGasitFerestre2,
            &FGasitRame,      &FGasitProfileUnice, &FGasitAccesorii, &FGasitAccesorii2,
            &FGasitTermopane, &FGasitProfile,      &FGasitProfile2,  &FGasitFerAccTerm};
}

// Forgets the found element without closing its queries, and ends the wait for a window code if
// there is one.
void TDataModuleTalvikClient::ReseteazaCodBareGasit() {
    for (QString* text : TexteGasite()) text->clear();
    FCitireInFisier = {};
    if (FWndCodeReading != TWndCodeReading::wcrRead) return;
    FTempWndCode.clear(); // there is no window left to link it to
    FWndCodeReading = TWndCodeReading::wcrNo;
}

bool TDataModuleTalvikClient::FerAccTerm_EsteDefect() const { return EsteDefect(*uqFerAccTerm); }
bool TDataModuleTalvikClient::ProfileUnice_EsteDefect() const { return EsteDefect(*uqProfileUnice); }

void TDataModuleTalvikClient::MarcheazaCodBareNegasit() { pnlMesajMare = {true, TS().rsCodBareNegasit, cmAlb, false}; }

void TDataModuleTalvikClient::LogCodBareNegasit(const QString& codBare) {
    // A mistyped login is a code that was not found: its password stays out of the log.
    const QString cod = CodFaraParola(*uqUser, codBare);
    QString text = TextStatieLocatiePost();
    // A code of 45 characters is added to the text as well, one of 40 is not. The text is cut to
    // 250 characters at the end, so a very long code may lose its tail.
    if (cod.size() > CodIntregInLog) text += u", CodBareIntegral="_s + cod;
    LogLocal({.CodBare = cod,
              .Actiune = u"CodBareNegasit"_s,
              .Msg = codBare.size() > LungimeCodScurt ? u"not found"_s : u"too short"_s,
              .MsgColor = NumeCuloareMesaj(cmRosu),
              .Text = text.left(250)});
}
