// The settings outside the catalogue: "Local.INI", the workstation's table and the local database's table. Also those of
// the AI assistant, which the user keeps in the catalogue or on the workstation.
#include "KSComponents/files/DPAPI.h"
#include "KSComponents/files/Fisiere.h"
#include "KSComponents/text/TexteCifrate.h"
#include "design/definitions/engine/FrazeInstalare.h"
#include "design/definitions/engine/LegaturiProces.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/definitions/engine/VersiuneProgram.h"
#include "design/editing/creation/TelemetruLaser.h"
#include "design/engine/NVEngine.h"
#include "design/localdb/settings/CheiSetari.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/reports/tables/DateList.h"
#include "platform/base/Cai.h"
#include "platform/base/TextRules.h"
#include "platform/settings/MemIniFile.h"

#include <QFile>

namespace {

using S = TValoriSetari;

// Sections of the settings, shared by the reading and the writing code. Two of them also serve as
// stems: the container's name is appended to ConectareDateLocale and MediuDeLucru for the sections
// of one container.
const QString ConectareDateLocale = u"ConectareDateLocale"_s, SetariEMail = u"SetariEMail"_s, Rapoarte = u"Rapoarte"_s,
              MediuDeLucru = u"MediuDeLucru"_s, Administrator = u"Administrator"_s;
// Keys that more than one place names. PrefixAsistent is the common start of the assistant's
// service, key and model entries, so that they can be deleted together.
const QString CheieBazaDeDate = u"DataBase"_s, CheieParolaEMail = u"EMail_Password"_s,
              CheieCereParola = u"SCerePLaTrimitere"_s, CheieOferteInFisiere = u"cbxSalveazaOfertaCaFisier"_s,
              PrefixAsistent = u"cbxAIAssistant"_s;
// Names of the phrases the two secrets are encrypted with. Writing and reading must pass the same
// name, or a stored secret no longer decrypts.
const QString FrazaEMail = u"ParolaEMail"_s, FrazaAsistent = u"CheieAsistentAI"_s;
// Stands in varParolaDL as long as no new password has been entered. SalveazaSetariINI writes the
// password file only when the field holds something else.
const QString ParolaNeschimbata = u"Password"_s;

// With major version 7, "nilvo" becomes "nilvo7", so each major version has a default database
// name of its own.
QString CuVersiuneMajora(const QString& nume) { return nume + QString::number(VersiuneProgram().Major); }

// The connection when "Local.INI" names none. Fields not set here keep the defaults of
// TValoriSetari. SalveazaSetariINI compares with the same database name to tell a default from a
// chosen one.
TValoriSetari ConexiuneImplicita() {
    TValoriSetari valori;
    valori.ConectareDateLocale_ServerType = u"SQLite"_s;
    valori.ConectareDateLocale_DataBase = CuVersiuneMajora(u"nilvo"_s);
    valori.ConectareDateLocale_SSLMode = u"smRequire"_s;
    return valori;
}

// The keys of the connection in one section of "Local.INI"; absent ones take the given values.
TSectiuniSetari CheiConexiune(const QString& sectiune, const TValoriSetari& implicite) {
    // The one member pointer gives both the field to fill and its default out of the given values,
    // so the two cannot get out of step.
    const auto cheie = [&](const QString& nume, auto camp) { return TCheieSetare{nume, camp, implicite.*camp}; };
    return {
        {sectiune,
         {cheie(u"ServerType"_s, &S::ConectareDateLocale_ServerType),
          cheie(CheieBazaDeDate, &S::ConectareDateLocale_DataBase),
          cheie(u"HostName"_s, &S::ConectareDateLocale_HostName),
          cheie(u"UserName"_s, &S::ConectareDateLocale_UserName), cheie(u"PortNum"_s, &S::ConectareDateLocale_PortNum),
          cheie(u"SSL"_s, &S::ConectareDateLocale_SSL), cheie(u"SSLMode"_s, &S::ConectareDateLocale_SSLMode),
          cheie(u"SSLCACert"_s, &S::ConectareDateLocale_SSLCACert),
          cheie(u"SSLTrustServerCert"_s, &S::ConectareDateLocale_SSLTrustServerCert)}}};
}

// The other keys of "Local.INI" that depend on the container or the program's version.
TSectiuniSetari CheiINIVariabile(const QString& container) {
    // Here the container's name extends the section, whereas CheiLocaleVariabile puts it in front
    // of the key.
    return {{u"ConectareDateNVTalvik"_s,
             {{CheieBazaDeDate, &S::ConectareDateNVTalvik_DataBase, CuVersiuneMajora(u"qjuad_fcgfmw"_s)}}},
            {MediuDeLucru + container,
             {{u"cbxPreluareBazaDeDate"_s, &S::MediuDeLucru_cbxPreluareBazaDeDate},
              {u"edtCalePreluareBazaDate"_s, &S::MediuDeLucru_edtCalePreluareBazaDate}}}};
}

// The workstation's keys whose defaults follow the rest of the mail account.
TSectiuniSetari CheileContului(const TValoriSetari& valori) {
    // The defaults are taken from the values at the time of the call, so the user name and the
    // password must have been read before. With a stored password the default is not to ask for it
    // on sending; with an empty one it is to ask.
    return {{SetariEMail,
             {{u"EMail_Name"_s, &S::SetariEMail_EMail_Name, valori.SetariEMail_EMail_UserName},
              {CheieCereParola, &S::SetariEMail_SCerePLaTrimitere, !valori.SetariEMail_EMail_Password.isEmpty()}}}};
}

TSectiuniSetari CheiLocaleVariabile(const QString& container) {
    return {
        {u"SetariDiverse"_s, {{container + u"cbxDeseneazaDescFero"_s, &S::SetariDiverse_cbxDeseneazaDescFero, true}}}};
}

// The lists of reports that are saved automatically: those kept on the server, or those kept on the workstation.
TSectiuniSetari CheiListeDeRapoarte(const TValoriSetari& valori, bool peServer) {
    // Each list has its own flag, and only the call whose peServer equals that flag includes it.
    // So a list belongs to exactly one of the two tables, and both flags must hold their final
    // values before this is called.
    std::vector<TCheieSetare> chei;
    if (valori.Rapoarte_cbxRetinePeServerListaDeRapoarteSalvateAutomatPtOferte == peServer)
        chei.push_back({u"memoRapoarteSalvateAutoOferte"_s,
                        &S::Rapoarte_memoRapoarteSalvateAutoOferte,
                        {},
                        TCheieSetare::FaraSpatii});
    // The choice to save reports on the move to production goes with the list for orders, and
    // changes its table together with it.
    if (valori.Rapoarte_cbxRetinePeServerListaDeRapoarteSalvateAutomatPtComenzi == peServer) {
        chei.push_back({u"memoRapoarteSalvateAutoComenzi"_s,
                        &S::Rapoarte_memoRapoarteSalvateAutoComenzi,
                        {},
                        TCheieSetare::FaraSpatii});
        chei.push_back(
            {u"cbxSalveazaRapoarteLaTrecereaInProd"_s, &S::Rapoarte_cbxSalveazaRapoarteLaTrecereaInProd, true});
    }
    return {{Rapoarte, chei}};
}

// All keys of "Local.INI", those of the connection in the section in use.
TSectiuniSetari ToateCheileINI(const QString& container, const QString& sectiuneConexiune) {
    // For writing and remembering only. CitesteSetariINI reads the connection in separate steps,
    // because there the defaults of the general section and of the container's section differ.
    return CheiINI() + CheiINIVariabile(container) + CheiConexiune(sectiuneConexiune, {});
}
// The keys of CheileContului are left out: RetineSetarileLocale has to treat them apart, and
// SalveazaSetariLocale adds them itself.
TSectiuniSetari ToateCheileLocale(const QString& container, const TValoriSetari& valori) {
    return CheiLocale() + CheiLocaleVariabile(container) + CheiListeDeRapoarte(valori, false);
}
// CheieOferteInFisiere is not among these, since its field also depends on the type of the server.
// The methods below read, remember and write it by hand.
TSectiuniSetari ToateCheileDateLoc(const TValoriSetari& valori) {
    return CheiDateLoc() + CheiListeDeRapoarte(valori, true);
}

// Only the address counts, as a mark for FCitite. It is that of a constant, so it can never equal
// the address of a settings table.
const void* const LocalINI = &ConectareDateLocale; // tells that file from the tables of settings

// Returns an empty text when no encrypted password is stored. The encrypted bytes are read with
// ReadValAnsiStr; a password in the clear lies under the same key but is read with ReadValStr.
QString CitesteParolaEMailCifrata(const TSetariDateCDS& setari) {
    const QByteArray stocata = setari.ReadValAnsiStr(SetariEMail, CheieParolaEMail);
    if (stocata.isEmpty()) return {};
    return DescifreazaSecretul(FrazaEMail, [&](const QString& fraza) { return TextUTF16DinXOR(stocata, fraza); });
}

} // namespace

// ---- "Local.INI" -----------------------------------------------------------------------------------------------------

void TSetariNV::CitesteSetariINI() {
    const auto ini = DeschideIniCuReincercare(FVarNV->sRootPath + u"Local.INI"_s);
    CitesteCheile(*this, CheiINI(), *ini);
    CitesteCheile(*this, CheiINIVariabile(NumeContainer()), *ini);
    // The general section is read first, with the built-in defaults. The container's section then
    // takes the values just read as its defaults: if the general one has HostName "srv1" and the
    // container's has no HostName, "srv1" stays.
    CitesteCheile(*this, CheiConexiune(ConectareDateLocale, ConexiuneImplicita()), *ini);
    if (ConectareDateLocale_PerContainer)
        CitesteCheile(*this, CheiConexiune(ConectareDateLocale + NumeContainer(), *this), *ini);
    // Both spellings become one before the values are remembered, so that this replacement does
    // not count as a change by the user.
    if (ConectareDateLocale_ServerType == u"SQLServer"_s) ConectareDateLocale_ServerType = u"SQL Server"_s;
    if (CaleExport_Pomex.isEmpty()) CaleExport_Pomex = FVarNV->sRootPath + u"ExportPomex\\"_s;
    varParolaDL = ParolaNeschimbata;
    const QString sectiune = ConectareDateLocale + (ConectareDateLocale_PerContainer ? NumeContainer() : QString());
    // Last, after the replaced and filled-in values above, so that a later save compares with what
    // the fields really held after reading.
    FCitite->Retine(LocalINI, *this, ToateCheileINI(NumeContainer(), sectiune));
}

void TSetariNV::SalveazaSetariINI() {
    if (TestHeadless()) return;
    const auto ini = DeschideIniCuReincercare(FVarNV->sRootPath + u"Local.INI"_s);
    // Empty when all containers share the connection. For a container "A" with its own one, the
    // section is "ConectareDateLocaleA" and the password file "LocalA.psw"; otherwise they are
    // "ConectareDateLocale" and "Local.psw".
    const QString container = ConectareDateLocale_PerContainer ? NumeContainer() : QString();
    const QString sectiune = ConectareDateLocale + container;
    // Without the key the connection opens "nilvo", not the name that is shown: writing that would change the database.
    const bool bazaNenumita = !ini->ValueExists(sectiune, CheieBazaDeDate) &&
                              !ini->ValueExists(ConectareDateLocale, CheieBazaDeDate) &&
                              ConectareDateLocale_DataBase == ConexiuneImplicita().ConectareDateLocale_DataBase;
    // The test for an unnamed database had to come before this writing, which may create the very
    // key it looks for. That key is then removed again. A name the user has changed differs from
    // the default and is kept.
    const TSectiuniSetari chei = ToateCheileINI(NumeContainer(), sectiune);
    ScrieCheile(*this, chei, *ini, *FCitite, LocalINI);
    if (bazaNenumita) ini->DeleteKey(sectiune, CheieBazaDeDate);

    // A new password is encrypted into the file. Without one, a container that has no password
    // file yet starts with a copy of the general one; in the remaining cases the file stays as it
    // is.
    const QString fisierParola = FVarNV->sRootPath + u"Local"_s + container + u".psw"_s;
    if (varParolaDL != ParolaNeschimbata)
        TDPAPI::EncryptStringToFile(varParolaDL, fisierParola);
    else if (!container.isEmpty() && !QFile::exists(CalePeDisc(fisierParola)))
        CopiazaFisier(FVarNV->sRootPath + u"Local.psw"_s, fisierParola);
    // Until here the keys were changed in memory only. The values are remembered after this step,
    // so that an exception while writing leaves them marked as changed for the next save.
    ini->UpdateFile();
    // The new password is on disk now; without this reset each further save would write it again.
    varParolaDL = ParolaNeschimbata;
    FCitite->Retine(LocalINI, *this, chei);
}

// ---- The workstation's settings --------------------------------------------------------------------------------------

void TSetariNV::CitesteSetariLocale() {
    // The order matters: the mail account and its password come before CheileContului, whose
    // defaults derive from them, and the lists of reports come after the other keys, since flags
    // decide where they are kept.
    const TSetariDateCDS& setari = SetariLocale();
    CitesteCheile(*this, CheiLocale(), setari);
    SetariEMail_EMail_Password = CitesteParolaEMailCifrata(setari);
    if (SetariEMail_EMail_Password.isEmpty()) // older versions stored it in the clear
        SetariEMail_EMail_Password = setari.ReadValStr(SetariEMail, CheieParolaEMail);
    CitesteCheile(*this, CheileContului(*this) + CheiLocaleVariabile(NumeContainer()), setari);
    CitesteCheile(*this, CheiListeDeRapoarte(*this, false), setari);
    RetineSetarileLocale();
    PredaValorileLocale();
}

// The password is written before the values are remembered, because ScrieParolaEMail compares it
// with the remembered one. Remembering follows SalveazaSetari, so that a save that throws leaves
// the changes pending.
void TSetariNV::SalveazaSetariLocale() {
    TSetariDateCDS& setari = SetariLocale();
    ScrieCheile(*this, ToateCheileLocale(NumeContainer(), *this) + CheileContului(*this), setari, *FCitite, &setari);
    ScrieParolaEMail();
    PredaValorileLocale();
    setari.SalveazaSetari();
    RetineSetarileLocale();
    PotrivesteTelemetrul();
}

// Records the present values as those stored, for the comparison at the next save. Called after
// reading and after saving.
void TSetariNV::RetineSetarileLocale() {
    const TSetariDateCDS& setari = SetariLocale();
    FCitite->Retine(&setari, *this, ToateCheileLocale(NumeContainer(), *this));
    // While these are absent, a change of the account would change them too: the first save writes them in any case.
    const auto cere = [&](bool implicit) { return setari.ReadValBool(SetariEMail, CheieCereParola, implicit); };
    // Asking with both defaults shows whether the key exists: a stored value comes back twice the
    // same, while an absent one gives false and then true. The one key stands for both of the
    // account, as they are written together.
    if (cere(false) == cere(true)) FCitite->Retine(&setari, *this, CheileContului(*this));
    // Remembered as plain text, the form in which ScrieParolaEMail compares it, and not as the
    // stored bytes.
    FCitite->Retine(&setari, SetariEMail, CheieParolaEMail, SetariEMail_EMail_Password);
}

// Stores the password encrypted and empties the value in the clear. A value in the clear forces
// this even when the user changed nothing, so the first save converts it.
void TSetariNV::ScrieParolaEMail() {
    TSetariDateCDS& setari = SetariLocale();
    const bool inClar = !setari.ReadValStr(SetariEMail, CheieParolaEMail).isEmpty();
    if (!inClar && !FCitite->Schimbata(&setari, SetariEMail, CheieParolaEMail, SetariEMail_EMail_Password)) return;
    // Skipped when the stored bytes already decrypt to this password, as when only the value in
    // the clear is left to remove.
    if (SetariEMail_EMail_Password != CitesteParolaEMailCifrata(setari)) {
        setari.WriteValAnsiStr(SetariEMail, CheieParolaEMail,
                               XORTextUTF16Cheie(SetariEMail_EMail_Password, FrazaInstalare(FrazaEMail)));
    }
    // Emptied and not deleted, since the encrypted bytes lie under the same section and key.
    setari.WriteValStr(SetariEMail, CheieParolaEMail, {});
}

// FVarNV holds copies of these two, so they are handed over after every reading and every saving;
// a change of the fields alone does not reach it.
void TSetariNV::PredaValorileLocale() {
    FVarNV->swInregistrareCopieInComenzi = MediuDeLucru_cbxInregistrareCopieInComenzi;
    FVarNV->swBuzaTocVizibila = SetariDiverse_cbxDeseneazaBuzaToculuiDeRenovare;
}

// Makes the running device match the setting. The same name leaves it running, another name stops
// it and starts the new one, and an empty name only stops it.
void TSetariNV::PotrivesteTelemetrul() {
    const QString& aparat = ConectareDate_cboxTelemetruLaser;
    if (FTelemetru && FTelemetru->DeviceName() == aparat) return;
    FTelemetru.reset(); // its thread has ended before the next one starts
    if (!aparat.isEmpty()) FTelemetru = std::make_unique<TTelemetruLaser>(aparat);
}

// ---- The local database's settings -----------------------------------------------------------------------------------

void TSetariNV::CitesteSetariDateLoc() {
    // A table on the server may have been changed by another workstation, so it is refreshed
    // before it is read.
    TSetariDateCDS& setari = SetariDateLoc();
    setari.ReimprospateazaDacaEstePeServer();
    CitesteCheile(*this, CheiDateLoc(), setari);
    CitesteCheile(*this, CheiListeDeRapoarte(*this, true), setari);
    // With a server type other than "SQLite" the field is false whatever is stored.
    // RetineSetarileDateLoc remembers that false, so a save does not overwrite the stored choice
    // unless the field itself changes.
    MediuDeLucru_SeLucreazaDoarCuFisiereDeOf =
        FVarNV->sDateLocalePeServerX == u"SQLite"_s && setari.ReadValBool(MediuDeLucru, CheieOferteInFisiere, true);
    RetineSetarileDateLoc();
    PredaFiltrareaTermopanelor();
}

// The counterpart of RetineSetarileLocale for this table, with the one key that ToateCheileDateLoc
// leaves out.
void TSetariNV::RetineSetarileDateLoc() {
    const TSetariDateCDS& setari = SetariDateLoc();
    FCitite->Retine(&setari, *this, ToateCheileDateLoc(*this));
    FCitite->Retine(&setari, MediuDeLucru, CheieOferteInFisiere, MediuDeLucru_SeLucreazaDoarCuFisiereDeOf);
}

// Refreshes first, so that the changed keys are written over the current state of the table. The
// values are remembered only once the table has been saved.
void TSetariNV::SalveazaSetariDateLoc() {
    TSetariDateCDS& setari = SetariDateLoc();
    setari.ReimprospateazaDacaEstePeServer();
    ScrieCheile(*this, ToateCheileDateLoc(*this), setari, *FCitite, &setari);
    if (FCitite->Schimbata(&setari, MediuDeLucru, CheieOferteInFisiere, MediuDeLucru_SeLucreazaDoarCuFisiereDeOf))
        setari.WriteValBool(MediuDeLucru, CheieOferteInFisiere, MediuDeLucru_SeLucreazaDoarCuFisiereDeOf);
    if (TDateList* listari = FNVEng->DateList()) listari->SeteazaIndex_cdsDimDebGen(); // they sort as the settings say
    PredaFiltrareaTermopanelor();
    setari.SalveazaSetari();
    RetineSetarileDateLoc();
}

// Does nothing while there is no FSelTermBaza. Called after reading and after saving, so that an
// existing one follows the setting.
void TSetariNV::PredaFiltrareaTermopanelor() {
    if (!FSelTermBaza) return;
    FSelTermBaza->SetFiltreazaTermopaneDupaFurnizorTermopan(Liste_cbxFiltreazaTermopaneDupaFurnizorTermopan);
    FSelTermBaza->SetFiltrareGrupeFiltru(true);
}

// ---- The AI assistant ------------------------------------------------------------------------------------------------

bool TSetariNV::Read_Administrator_cbxAIAssistantInBD() const {
    // This flag tells where the other values lie, so it is itself always on the workstation, with
    // the container's name in front of the key. Without a stored value the catalogue is chosen.
    return SetariLocale().ReadValBool(Administrator, NumeContainer() + u"cbxAIAssistantInBD"_s, true);
}

// Falls back to the workstation's table when the catalogue's settings are not there, even if AInBD
// asks for them.
TSetariDateCDS& TSetariNV::SetariAsistentAI(bool AInBD) const {
    return AInBD && FVarNV->SetariDate ? SetariCatalog() : SetariLocale();
}

void TSetariNV::CitesteSetariAsistentAI() {
    const bool inBD = Read_Administrator_cbxAIAssistantInBD();
    // The service comes first because the key and the model are stored under its name, so each
    // service keeps its own pair.
    const QString serviciu = SetariAsistentAI(inBD).ReadValStr(Administrator, u"cbxAIAssistantService"_s);
    Administrator_cbxAIAssistantInBD = inBD;
    Administrator_cbxAIAssistantService = serviciu;
    Administrator_cbxAIAssistantKey = Read_Administrator_cbxAIAssistantKey(serviciu, inBD);
    Administrator_cbxAIAssistantModel = Read_Administrator_cbxAIAssistantModel(serviciu, inBD);
}

void TSetariNV::SalveazaSetariAsistentAI() {
    const bool inBD = Administrator_cbxAIAssistantInBD;
    const QString& serviciu = Administrator_cbxAIAssistantService;
    // Must be asked before the next line overwrites the stored flag; afterwards the two would
    // always be equal.
    const bool locSchimbat = inBD != Read_Administrator_cbxAIAssistantInBD();
    SetariLocale().WriteValBool(Administrator, NumeContainer() + u"cbxAIAssistantInBD"_s, inBD);
    // On a change to the workstation nothing of the assistant stays in the catalogue, including
    // the keys and models of services not selected now.
    if (!inBD && FVarNV->SetariDate) SetariCatalog().DeleteVals(Administrator, PrefixAsistent);
    SetariAsistentAI(inBD).WriteValStr(Administrator, u"cbxAIAssistantService"_s, serviciu);
    Write_Administrator_cbxAIAssistantKey(serviciu, Administrator_cbxAIAssistantKey, inBD);
    Write_Administrator_cbxAIAssistantModel(serviciu, Administrator_cbxAIAssistantModel, inBD);
    // The workstation's table needs saving when it received the values or when the flag in it
    // changed. The catalogue's table is not saved here.
    if (!inBD || locSchimbat) SetariLocale().SalveazaSetari();
}

// Returns an empty text when the service has no stored key, without trying to decrypt.
QString TSetariNV::Read_Administrator_cbxAIAssistantKey(const QString& AService, bool AInBD) const {
    const QString stocata = SetariAsistentAI(AInBD).ReadValStr(Administrator, u"cbxAIAssistantKey_"_s + AService);
    if (stocata.isEmpty()) return {};
    return DescifreazaSecretul(FrazaAsistent,
                               [&](const QString& fraza) { return DecripteazaTextBase64(stocata, fraza); });
}

void TSetariNV::Write_Administrator_cbxAIAssistantKey(const QString& AService, const QString& AValue, bool AInBD) {
    // An unchanged key is not encrypted and written again.
    if (AValue == Read_Administrator_cbxAIAssistantKey(AService, AInBD)) return;
    SetariAsistentAI(AInBD).WriteValStr(Administrator, u"cbxAIAssistantKey_"_s + AService,
                                        CripteazaTextBase64(AValue, FrazaInstalare(FrazaAsistent)));
}

QString TSetariNV::Read_Administrator_cbxAIAssistantModel(const QString& AService, bool AInBD) const {
    return SetariAsistentAI(AInBD).ReadValStr(Administrator, u"cbxAIAssistantModel_"_s + AService);
}

// Spaces around the name are dropped: " m1 " is stored as "m1". Unlike the key, the model is
// stored as readable text.
void TSetariNV::Write_Administrator_cbxAIAssistantModel(const QString& AService, const QString& AValue, bool AInBD) {
    SetariAsistentAI(AInBD).WriteValStr(Administrator, u"cbxAIAssistantModel_"_s + AService,
                                        TrimText(AValue).toString());
}
