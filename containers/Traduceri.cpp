// Reads translation tables and finds texts in them.
#include "containers/Traduceri.h"

#include "platform/base/Cai.h"
#include "platform/data/DataPacket.h"
#include "platform/data/DatabaseError.h"

#include <QFile>
#include <QFileInfo>
#include <map>
#include <mutex>

std::vector<TRandTraducere> CitesteRanduriTraducere(const TDataPacket& tabel) {
    const auto coloana = [&tabel](const char* nume, TCellKind fel) -> const TColumn* {
        const int i = tabel.Fields.IndexOf(QLatin1String(nume));
        return i >= 0 && tabel.Rows.Column(i).Kind() == fel ? &tabel.Rows.Column(i) : nullptr;
    };
    const TColumn* nume = coloana("Nume", ckText);
    const TColumn* text = coloana("Text", ckText);
    const TColumn* traducere = coloana("Traducere", ckText);
    const TColumn* categorie = coloana("Categorie", ckWhole);
    const TColumn* origine = coloana("Origine", ckText);
    if (!text || !traducere) throw EDatabaseError(DatabaseText(DatabaseTexts::FieldNotFound, u"Text;Traducere"_s));

    std::vector<TRandTraducere> randuri;
    randuri.reserve(std::size_t(tabel.Rows.Count()));
    for (const TRow rand : tabel.Rows.InOrder())
        randuri.push_back({nume ? nume->Text(rand) : QString(), text->Text(rand), traducere->Text(rand),
                           categorie ? int(categorie->Whole(rand)) : ttNu, origine ? origine->Text(rand) : QString()});
    return randuri;
}

TTabelTraduceri::TTabelTraduceri(const std::vector<TRandTraducere>& randuri) {
    for (const TRandTraducere& rand : randuri) Adauga(rand);
}

void TTabelTraduceri::Adauga(const TRandTraducere& rand) {
    if (rand.Categorie < 0 || rand.Categorie > CategorieTraducereMaxima) return;
    if (!rand.Nume.isEmpty()) {
        QString& tradus = FNume[rand.Nume.toLower()];
        if (tradus.isEmpty()) tradus = rand.Traducere;
        if (rand.Categorie == ttNu) return;
    }
    if (rand.Text.isEmpty()) return;
    const auto pune = [&rand](TPerechi& perechi, const QString& cheie, const QString& text) {
        for (auto [i, sfarsit] = perechi.equal_range(cheie); i != sfarsit; ++i) {
            if (i->Categorie != rand.Categorie) continue;
            if (i->Text.isEmpty()) i->Text = text;
            return;
        }
        perechi.insert(cheie, {rand.Categorie, text});
    };
    pune(FTexte, rand.Text, rand.Traducere);
    if (rand.Categorie != ttNu && !rand.Traducere.isEmpty()) pune(FTraduse, rand.Traducere, rand.Text);
}

const QString* TTabelTraduceri::DupaNume(const QString& nume) const {
    const auto gasit = FNume.constFind(nume.toLower());
    return gasit == FNume.constEnd() ? nullptr : &*gasit;
}

const QString* TTabelTraduceri::Gaseste(const TRandTraducere& rand) const {
    if (!rand.Nume.isEmpty()) return DupaNume(rand.Nume);
    return DupaText({TCategorieTraducereBazaDate(rand.Categorie)}, rand.Text);
}

const QString* TTabelTraduceri::DupaText(const TCategoriiTraducere& categorii, const QString& text) const {
    return Cauta(FTexte, categorii, text);
}

const QString* TTabelTraduceri::TextRO(TCategorieTraducereBazaDate categorie, const QString& tradus) const {
    return Cauta(FTraduse, {categorie}, tradus);
}

const QString* TTabelTraduceri::Cauta(const TPerechi& perechi, const TCategoriiTraducere& categorii,
                                      const QString& cheie) {
    const TPereche* gasita = nullptr;
    for (auto [i, sfarsit] = perechi.equal_range(cheie); i != sfarsit; ++i) {
        if (!categorii.Contains(TCategorieTraducereBazaDate(i->Categorie))) continue;
        if (!gasita || gasita->Text.isEmpty() || (!i->Text.isEmpty() && i->Categorie < gasita->Categorie)) gasita = &*i;
    }
    return gasita ? &gasita->Text : nullptr;
}

namespace {

std::optional<QString> PrimaTraducere(const QString* adaugat, const QString* standard) {
    if (adaugat && !adaugat->isEmpty()) return *adaugat;
    if (standard && !standard->isEmpty()) return *standard;
    return {};
}

} // namespace

std::optional<QString> TTraduceri::DupaNume(const QString& nume) const {
    return PrimaTraducere(Adaugiri.DupaNume(nume), Standard ? Standard->DupaNume(nume) : nullptr);
}

std::optional<QString> TTraduceri::DupaText(const TCategoriiTraducere& categorii, const QString& text) const {
    return PrimaTraducere(Adaugiri.DupaText(categorii, text), Standard ? Standard->DupaText(categorii, text) : nullptr);
}

std::optional<QString> TTraduceri::TextRO(TCategorieTraducereBazaDate categorie, const QString& tradus) const {
    return PrimaTraducere(Adaugiri.TextRO(categorie, tradus), Standard ? Standard->TextRO(categorie, tradus) : nullptr);
}

bool TTraduceri::AreRand(const TRandTraducere& rand) const {
    return Adaugiri.Gaseste(rand) || (Standard && Standard->Gaseste(rand));
}

bool TTraduceri::EsteTradus(const TRandTraducere& rand) const {
    return PrimaTraducere(Adaugiri.Gaseste(rand), Standard ? Standard->Gaseste(rand) : nullptr).has_value();
}

std::shared_ptr<const TTabelTraduceri> TabelTraduceriStandard(const QString& fisier) {
    struct TCitit {
        QDateTime Data;
        std::shared_ptr<const TTabelTraduceri> Tabel;
    };
    static std::mutex lacat;
    static std::map<QString, TCitit> citite;

    const QString cale = CalePeDisc(fisier);
    const std::lock_guard blocat(lacat);
    TCitit& citit = citite[cale];
    const QDateTime data = QFileInfo(cale).lastModified();
    if (citit.Tabel && citit.Data == data) return citit.Tabel;

    QFile intrare(cale);
    if (!intrare.open(QIODevice::ReadOnly)) throw Exception(fisier + u": "_s + intrare.errorString());
    TDataPacket randuri;
    CitesteDataPacket(intrare, randuri);
    citit = {data, std::make_shared<const TTabelTraduceri>(CitesteRanduriTraducere(randuri))};
    return citit.Tabel;
}
