// Exchange rates, zones, sub-series, losses and text lists.
#include "design/definitions/engine/FunctiiSimple.h"

#include "KSComponents/text/ListeTexte.h"
#include "KSComponents/text/Numere.h"
#include "KSComponents/text/Texte.h"
#include "platform/data/ClientDataSet.h"

// Answers small questions from the arguments alone, with no state kept between calls. The text
// routines at the end carry the list handling: ImparteTextInListaCurata cuts lists of profiles and
// of window types into trimmed lines, which are then matched one by one. The dataset routines
// differ in effect: one reads through a clone, the other writes a percentage into the row it is
// given.
static QString Trim(QStringView text) { return TrimText(text).toString(); }

// ---- Exchange rates ----

bool CursBNRNecesitaDescarcare(TDateTime acum, TDateTime ultimaCerere, TDateTime dataCurs) {
    constexpr int OraPublicarii = 13, Vineri = 5;
    const TDateTime azi = acum.Date(), ziCurs = dataCurs.Date();
    const int ora = acum.Parti().Hour;
    if (ziCurs >= azi) return false;
    // Friday's rates count as the newest until Monday 13:00. Without this, the weekend and Monday
    // morning would cause useless requests.
    if (ziCurs.ToQDateTime().date().dayOfWeek() == Vineri &&
        (azi < ziCurs + 3 || (azi == ziCurs + 3 && ora < OraPublicarii)))
        return false; // the next rates come on Monday
    // Date differences are in days, hence the factor 24 * 60: at least 10 minutes must lie between
    // two requests.
    if (std::abs(acum - ultimaCerere) * 24 * 60 < 10) return false;

    const bool cerutAzi = ultimaCerere.Date() == azi;
    // Before 13:00 yesterday's rates are enough. Older ones cause one request that day: on
    // Wednesday at 9:00, Monday's rates do, Tuesday's do not.
    if (ora < OraPublicarii) return ziCurs < azi - 1 && !cerutAzi;
    // On a holiday no rates are published. When a request after 14 o'clock has brought none, nothing more is asked from
    // 15 o'clock on.
    return !(cerutAzi && ultimaCerere.Parti().Hour >= 14 && ora >= 15);
}

// ---- Offer zones ----

bool ZoneComune(const QString& zoneBaza, const QString& zone) {
    return zoneBaza.isEmpty() || zone.isEmpty() ||
           std::any_of(zoneBaza.begin(), zoneBaza.end(), [&](QChar zona) { return zone.contains(zona); });
}

// The zones in force are tested for emptiness first, because ZoneComune takes an empty text as a
// match.
bool ZoneOfertareInLista(const QString& zoneInVigoare, const QString& restrictie) {
    return restrictie.isEmpty() || (!zoneInVigoare.isEmpty() && ZoneComune(zoneInVigoare, restrictie));
}

// ---- Profiles and types ----

static bool ProfilInLista(const QString& lista, const QString& cod, const QString& varianta) {
    for (const QString& rand : ImparteTextInListaCurata(lista)) {
        if (rand.startsWith(u"//"_s)) continue;
        const qsizetype virgula = rand.indexOf(u',');
        // A line without a comma admits each variant of the code; "A12,X" matches only variant X.
        // Case counts.
        if (Trim(QStringView(rand).first(virgula < 0 ? rand.size() : virgula)) == cod &&
            (virgula < 0 || Trim(QStringView(rand).mid(virgula + 1)) == varianta))
            return true;
    }
    return false;
}

// A blank list of accepted profiles admits all of them, and an exclusion wins over an acceptance.
bool VerificaProfilInSubSerie(const QString& acceptate, const QString& excluse, const QString& cod,
                              const QString& varianta) {
    return (TrimText(acceptate).isEmpty() || ProfilInLista(acceptate, cod, varianta)) &&
           !ProfilInLista(excluse, cod, varianta);
}

QString GrupaTipFereastra(const QString& tipuri, const QStringList& grupe) {
    QStringList rezultat;
    for (const QString& tip : ImparteTextInListaCurata(tipuri)) {
        QString inlocuitor = tip;
        for (const QString& grupa : grupe) {
            QStringList membri = grupa.split(u',');
            for (QString& membru : membri) membru = Trim(membru);
            if (!membri.contains(tip, Qt::CaseInsensitive)) continue;
            // The first group that holds the type wins. With the group "A, B", the types "b" and
            // "A" both become "A,B", which removeDuplicates later reduces to one line.
            inlocuitor = membri.join(u',');
            break;
        }
        rezultat += inlocuitor;
    }
    rezultat.removeDuplicates();
    rezultat.sort();
    return UnesteCuCRLF(rezultat);
}

// ---- Datasets and numbers ----

bool CampBifatDupaCheie(TClientDataSet& ds, const QString& campCheie, const QVariant& cheie, const QString& campBifa) {
    TClientDataSet clona; // has the orders of its rows, and a row of its own
    clona.CloneCursor(ds, true);
    // The key search needs this index; set on the clone, it leaves the caller's order alone.
    clona.SetIndexFieldNames(campCheie);
    return clona.FindKey({cheie}) && !clona.FieldByName(campBifa).AsString().isEmpty();
}

void RecalculeazaProcentPierdereLaAdaugare(TDataSet& rand, double pierdereAdaugata, double cantitateAdaugata) {
    constexpr double Toleranta = 1e-9;
    TField& procent = rand.FieldByName(u"ProcentPierdere"_s);
    const double pierdere = procent.AsFloat(), cantitate = rand.FieldByName(u"Cantitate"_s).AsFloat();
    const double total = cantitate + cantitateAdaugata;
    // Equal losses need no change; a loss of -100 % or a zero total would lead to a division by
    // zero.
    if (std::abs(pierdere - pierdereAdaugata) < Toleranta || std::abs(pierdere + 100) < Toleranta ||
        std::abs(pierdereAdaugata + 100) < Toleranta || std::abs(total) < Toleranta)
        return;
    // Each quantity is brought back to its net value. 110 at 10 % and 60 at 20 % give 100 + 50 =
    // 150 net, so the new loss is 170 / 150 - 1, about 13.33 %.
    const double faraPierdere = cantitate * 100 / (pierdere + 100) + cantitateAdaugata * 100 / (pierdereAdaugata + 100);
    if (std::abs(faraPierdere) < 1e-12 || (faraPierdere > 0) != (total > 0)) return;
    procent.SetAsFloat((total / faraPierdere - 1) * 100);
}

double RotunjesteLa2ZecimaleSauIntreg(bool intreg, double valoare) { return RotunjesteLa(intreg ? 0 : -2, valoare); }

// ---- Texts ----

std::pair<QString, QString> ImparteInDouaLaPunctSiVirgula(const QString& text) {
    const qsizetype loc = text.indexOf(u';');
    if (loc < 0) return {text, {}};
    // Later semicolons stay in the second part: "a;b;c" gives "a" and "b;c".
    return {text.first(loc), text.mid(loc + 1)};
}

QStringList ImparteTextInListaCurata(const QString& text, const QString& separator) {
    QString linii = text;
    // CRLF, CR and LF all end a line this way; the empty part that CRLF leaves is dropped below.
    if (separator.isEmpty()) linii.replace(u'\r', u'\n');
    QStringList lista;
    for (QStringView parte :
         QStringView(linii).split(separator.isEmpty() ? QStringView(u"\n") : QStringView(separator)))
        if (QString curata = Trim(parte); !curata.isEmpty()) lista += curata;
    return lista;
}

bool ContineTextCaseIns(const QStringList& texte, const QString& text) {
    const QStringView cautat = TrimText(text);
    return std::any_of(texte.begin(), texte.end(),
                       [&](const QString& t) { return TrimText(t).compare(cautat, Qt::CaseInsensitive) == 0; });
}

QString UnesteCuCRLF(const QStringList& texte) { return texte.join(u"\r\n"_s); }
