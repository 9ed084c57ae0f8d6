// Reads hardware sets for the cutting calculation: their rows, the pins of a rod, the bottom hinge.
#include "design/calculation/cutting/RanduriFeronerie.h"

#include "KSComponents/text/Texte.h"
#include "design/bom/ColoaneConsum.h"
#include "platform/base/Formate.h"

// Copies a hardware table into plain rows and answers two questions from such rows.
// PozitiiPiniPeTija works on rows that its caller has already copied, while CautaCodBalamaJosCcv
// takes the table and makes the copy itself. Both go through the rows in table order, so that
// order decides how pins are listed and which hinge is found.
std::vector<TRandFeronerie> RanduriFeronerie(TDataSet* SetFer) {
    // The tests run from left to right, so a null table is not dereferenced and only an open one
    // is asked for its row count.
    if (!SetFer || !SetFer->Active() || SetFer->RecordCount() == 0) return {};
    const auto camp = [&](const QString& nume) { return TCampCatalog(SetFer, nume); };
    const TCampCatalog cod = camp(u"Cod"_s), denumire = camp(u"Denumire"_s), tip = camp(u"TipArticol"_s),
                       um = camp(u"UM"_s), cantitate = camp(u"Cantitate"_s), initiala = camp(u"CantitateInit"_s),
                       inactiv = camp(u"CanatInactiv"_s), afisat = camp(u"AfisCotaInDeb"_s), loc = camp(u"LocMontaj"_s),
                       latura = camp(u"Latura"_s), referinta = camp(u"Referinta"_s), pozitie = camp(u"PozProfilRO"_s),
                       punctX = camp(u"PunctX"_s), punctY = camp(u"PunctY"_s), lungime = camp(u"LungDinDesen"_s),
                       inceput = camp(u"X1DirCeasPeFalt"_s), directie = camp(u"Dir1Piesa"_s),
                       blocatori = camp(u"BlocList"_s), coduriBlocatori = camp(u"CoduriBlocatori"_s);

    std::vector<TRandFeronerie> randuri;
    for (int nr = 1; nr <= SetFer->RecordCount(); ++nr) {
        // The look at row nr must exist before the fields are read, as the readers take no row
        // number. Rows count from 1.
        const TRowLook rand(*SetFer, nr);
        // Designated initialisers must keep the order in which the struct declares its fields.
        randuri.push_back({.Cod = cod.Text(),
                           .Denumire = denumire.Text(),
                           .TipArticol = tip.Text(),
                           .UM = um.Text(),
                           .Cantitate = cantitate.Real(),
                           .CantitateInit = initiala.Real(),
                           .CanatInactiv = inactiv.Bifat(),
                           .AfisCotaInDeb = afisat.Bifat(),
                           .PeToc = loc.Text().toUpper() == u'T',
                           .Latura = latura.Text(),
                           .Referinta = referinta.Text(),
                           .PozProfilRO = pozitie.Text(),
                           .PunctX = punctX.Real(),
                           .PunctY = punctY.Real(),
                           .LungDinDesen = lungime.Real(),
                           .X1DirCeasPeFalt = inceput.Real(),
                           .InversCeasului = directie.Intreg() == 1,
                           .BlocList = blocatori.Text(),
                           .CoduriBlocatori = coduriBlocatori.Text()});
    }
    return randuri;
}

TPiniPeTija PozitiiPiniPeTija(const TRandFeronerie& Tija, const std::vector<TRandFeronerie>& Set) {
    if (Tija.TipArticol != u"TijaCremon"_s || Tija.LungDinDesen <= 0) return {};
    QStringList cote, piese;
    for (const TRandFeronerie& pin : Set) {
        // A row with no quantity now gives no pin, even if it was placed with some.
        if (&pin == &Tija || pin.Cantitate <= 0) continue;
        if (pin.CanatInactiv != Tija.CanatInactiv || pin.PozProfilRO != Tija.PozProfilRO) continue;
        if (pin.TipArticol != u"PinPeTija"_s && pin.TipArticol != u"Cremon"_s) continue;
        // A pin at 900 on a counter-clockwise rod that starts at 1200 lies at (900 - 1200) * -1 =
        // 300; on a clockwise rod it would give -300 and be dropped.
        const double cota = (pin.X1DirCeasPeFalt - Tija.X1DirCeasPeFalt) * (Tija.InversCeasului ? -1 : 1);
        // Both ends are excluded: a pin exactly at the start or at the full length doesn't count.
        if (cota <= 0 || cota >= Tija.LungDinDesen) continue;
        cote += FormatFloat(u"0.0"_s, cota);
        // Both lists grow together, so line n of one belongs to line n of the other.
        piese += pin.Cod + u", "_s + pin.Denumire;
    }
    return {cote.join(u"\r\n"_s), TrimText(piese.join(u"\r\n"_s)).toString()};
}

QString CautaCodBalamaJosCcv(TDataSet* SetFer, bool Inactiv, const QStringList& Coduri) {
    if (Coduri.isEmpty()) return {};
    // The first matching row in the table wins; the order of Coduri has no influence.
    for (const TRandFeronerie& rand : RanduriFeronerie(SetFer))
        if (rand.CanatInactiv == Inactiv && rand.Cantitate > 0 && Coduri.contains(rand.Cod)) return rand.Cod;
    return {};
}
