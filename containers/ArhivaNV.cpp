// The ZIP form of a container's archive: its files as entries, and the entry "!NV" with format version and checksum.
#include "containers/ArhivaNV.h"

#include "KSComponents/files/ZipMemorie.h"
#include "containers/FisierPartajat.h"
#include "platform/base/Cai.h"
#include "platform/base/NVLog.h"

#include <map>
#include <zlib.h>

namespace {

// Keeps a ZIP archive in memory and writes it back as a whole. Reading lists the entries in
// FIntrari with their places in the ZIP; a file's contents are unpacked from FZip when they are
// asked for. A changed entry carries its bytes in Nou, which then count instead of those in the
// ZIP. Salveaza builds the new archive from FBytes and the changed entries, replaces the file and
// reads its own result as the new state, so that the places are right again.
constexpr qint64 MarimeMaxima = 1 << 30; // of one entry
const QString NumeFormat = u"!NV"_s;
const QString LiniaVersiune = u"Version="_s, LiniaCRC = u"CRC="_s;

QString InArhiva(QString cale) { return cale.replace(u'\\', u'/'); }
QString DinArhiva(QString nume) { return nume.replace(u'/', u'\\'); }
QString Cheie(const QString& cale) { return InArhiva(cale).toLower(); }

quint32 CRC32(const QByteArray& bytes) {
    return quint32(crc32_z(0, reinterpret_cast<const Bytef*>(bytes.constData()), z_size_t(bytes.size())));
}
QString InHex(quint32 crc) { return u"%1"_s.arg(crc, 8, 16, QChar(u'0')).toUpper(); }

class TArhivaZipNV final : public IArhivaNV {
public:
    TArhivaZipNV(QString fisier, TFisierCitit citit) : FFisier(std::move(fisier)), FStare(citit.Stare) {
        CitesteCuprins(citit.Continut);
    }
    // FFisier is declared before FStare and is thus already set when the state is taken; the
    // parameter has been moved from by then. Being modified from the start, even an empty archive
    // is due for saving.
    TArhivaZipNV(QString fisier, int versiune)
        : FFisier(std::move(fisier)),
          FStare(StareFisier(CalePeDisc(FFisier))), FLinii{LiniaVersiune + QString::number(versiune)},
          FVersiune(versiune), FSumaBuna(true), FModificata(true) {}

    int Versiune() const override { return FVersiune; }
    bool Modificata() const override { return FModificata; }

    bool VerificaCRC() const override {
        if (!FSumaBuna) return false;
        try {
            for (const auto& [cheie, intrare] : FIntrari)
                if (!intrare.Nou) FZip->Citeste(intrare.Loc);
            return true;
        } catch (const Exception& e) {
            TNVLog::ScrieInLog(FFisier + u": "_s + e.Message());
            return false;
        }
    }

    QStringList Fisiere() const override {
        QStringList nume;
        for (const auto& [cheie, intrare] : FIntrari) nume.push_back(DinArhiva(intrare.Nume));
        nume.sort(Qt::CaseInsensitive);
        return nume;
    }

    std::optional<QByteArray> Citeste(const QString& cale) const override {
        const auto loc = FIntrari.find(Cheie(cale));
        if (loc == FIntrari.end()) return {};
        // Contents written as empty still count as a value in Nou. In an archive just created FZip
        // is null, but there each entry has Nou.
        return loc->second.Nou ? *loc->second.Nou : FZip->Citeste(loc->second.Loc);
    }

    TDateTime Data(const QString& cale) const override {
        const auto loc = FIntrari.find(Cheie(cale));
        return loc == FIntrari.end() ? TDateTime() : loc->second.Data;
    }

    void Scrie(const QString& cale, const QByteArray& continut) override {
        const QString cheie = Cheie(cale);
        // Tested before the map is touched, so a refused write leaves no empty entry behind. The
        // name of the format entry is reserved in any letter case, since Salveaza writes that
        // entry itself.
        if (!EsteCaleSigura(cale) || cheie.endsWith(u'/') || cheie == NumeFormat.toLower())
            throw Exception(cale + u": not a file name for an archive"_s);
        if (continut.size() > MarimeMaxima) throw Exception(cale + u": larger than 1 GB"_s);
        TIntrare& intrare = FIntrari[cheie];
        if (intrare.Nume.isEmpty()) intrare.Nume = InArhiva(cale);
        // TDateTime counts in days. A second write within the same millisecond, or after the clock
        // was set back, still gets a later date.
        constexpr double milisecunda = 1.0 / 86'400'000;
        intrare.Data = std::max(TDateTime::Now(), intrare.Data + milisecunda);
        intrare.Marime = continut.size();
        intrare.CRC = CRC32(continut);
        intrare.Nou = continut;
        FModificata = true;
    }

    void Sterge(const QString& cale) override { FModificata |= FIntrari.erase(Cheie(cale)) > 0; }

    void Salveaza() override {
        // A second archive over the same bytes: if a step fails before the file is written, FZip
        // and FIntrari are as they were.
        TZipMemorie zip(FBytes);
        std::vector<bool> ramane(std::size_t(zip.Count()));
        for (const auto& [cheie, intrare] : FIntrari)
            if (!intrare.Nou) ramane[std::size_t(intrare.Loc)] = true;
        // Deletes what no unchanged entry claims: removed and rewritten files, folders, earlier
        // entries of the same name and the old format entry. Deleting does not shift the other
        // indices. It comes before adding, so that new entries do not meet their old namesakes.
        for (int i = 0; i < int(ramane.size()); ++i)
            if (!ramane[std::size_t(i)] && zip_delete(zip.Zip(), zip_uint64_t(i)) != 0) zip.Greseala(FFisier);
        for (const auto& [cheie, intrare] : FIntrari) {
            if (!intrare.Nou) continue;
            const int loc = zip.Adauga(intrare.Nume, *intrare.Nou);
            const time_t data = time_t(intrare.Data.ToQDateTime().toSecsSinceEpoch());
            if (zip_file_set_mtime(zip.Zip(), zip_uint64_t(loc), data, 0) != 0) zip.Greseala(intrare.Nume);
        }
        QStringList linii = FLinii;
        linii.push_back(LiniaCRC + InHex(Suma()));
        zip.Adauga(NumeFormat, (linii.join(u'\n') + u'\n').toUtf8());

        const QByteArray bytes = zip.Inchide();
        // A file that has vanished is written anew; one that exists must still be in the state
        // noted in FStare, which changes only after success.
        FStare = ScrieFisierPartajat(CalePeDisc(FFisier), bytes, [this](const TStareFisier& acum) {
            if (acum.Exista() && acum != FStare)
                throw EFisierSchimbat(FFisier + u": replaced by another program since it was read"_s);
        });
        const std::map<QString, TIntrare> scrise = std::move(FIntrari);
        CitesteCuprins(bytes);
        // Who compares dates must not take a saved entry for a changed one: ZIP knows only every second second.
        for (auto& [cheie, intrare] : FIntrari) intrare.Data = scrise.at(cheie).Data;
    }

private:
    struct TIntrare {
        QString Nume; // as in the archive
        int Loc = -1; // in the archive as read
        TDateTime Data;
        qint64 Marime = 0;
        quint32 CRC = 0;
        std::optional<QByteArray> Nou; // not saved yet
    };

    void CitesteCuprins(const QByteArray& bytes) {
        auto zip = std::make_unique<TZipMemorie>(bytes);
        std::map<QString, TIntrare> intrari;
        int format = -1;
        zip_uint64_t total = 0;
        for (int i = 0; i < zip->Count(); ++i) {
            const zip_stat_t stare = zip->Stare(i);
            const QString nume = QString::fromUtf8(stare.name);
            const auto refuza = [&nume](const char* ce) {
                throw Exception(u"the entry \"%1\" %2"_s.arg(nume.left(100), QLatin1String(ce)));
            };
            if (!EsteCaleSigura(nume)) refuza("has a name that leads out of its folder");
            if (stare.encryption_method != ZIP_EM_NONE) refuza("is encrypted");
            if (stare.size > zip_uint64_t(MarimeMaxima)) refuza("is larger than 1 GB");
            total += stare.comp_size;
            // Overlapping entries claim more than the file holds: in 1000 bytes, two of 600 make
            // 1200, and the second is refused. The single size is tested too, because a huge one
            // could wrap the total round to a small number.
            if (stare.comp_size > zip_uint64_t(bytes.size()) || total > zip_uint64_t(bytes.size()))
                refuza("shares its bytes with others");
            const QString cheie = Cheie(nume);  // some programs write "\\"
            if (cheie.endsWith(u'/')) continue; // a folder
            if (cheie == NumeFormat.toLower()) {
                format = i;
                continue;
            }
            // Of several names that differ only in letter case or slashes, the last one counts.
            intrari[cheie] = {
                nume,      i, TDateTime::FromQDateTime(QDateTime::fromSecsSinceEpoch(stare.mtime)), qint64(stare.size),
                stare.crc, {}};
        }
        if (format < 0) throw EFormatArhiva(u"Not a database archive"_s);
        // The new entries are passed along because FIntrari still holds the old ones. Members are
        // set after the last check that can refuse the archive.
        CitesteFormat(QString::fromUtf8(zip->Citeste(format)), intrari);
        FIntrari = std::move(intrari);
        FBytes = bytes;
        FZip = std::move(zip);
        FModificata = false;
    }

    void CitesteFormat(const QString& text, const std::map<QString, TIntrare>& intrari) {
        QStringList linii;
        QString suma;
        int versiune = -1;
        for (const QString& rand : text.split(u'\n')) {
            const QString linie = rand.trimmed();
            if (linie.startsWith(LiniaCRC)) {
                suma = linie.mid(LiniaCRC.size());
                continue;
            }
            if (linie.startsWith(LiniaVersiune)) {
                bool numar = false;
                versiune = linie.mid(LiniaVersiune.size()).toInt(&numar);
                if (!numar) versiune = -1;
            }
            // Lines with unknown keys are kept and written again by Salveaza. The sum is left out,
            // as a fresh one is appended there.
            if (!linie.isEmpty()) linii.push_back(linie);
        }
        if (versiune < 0 || versiune > 255) throw EFormatArhiva(u"Not a database archive"_s);
        FVersiune = versiune;
        FLinii = std::move(linii);
        // A missing or wrong sum does not stop the reading; it makes VerificaCRC answer false.
        FSumaBuna = suma.compare(InHex(Suma(intrari)), Qt::CaseInsensitive) == 0;
    }

    // Over names, sizes and sums of all entries, so that a missing or added one shows.
    quint32 Suma() const { return Suma(FIntrari); }
    static quint32 Suma(const std::map<QString, TIntrare>& intrari) {
        QList<QByteArray> linii;
        for (const auto& [cheie, intrare] : intrari)
            linii.push_back(u"%1:%2:%3\n"_s.arg(cheie, QString::number(intrare.Marime), InHex(intrare.CRC)).toUtf8());
        // Lines sort differently from keys: "a" comes before "a b" as a key, but "a b:" before
        // "a:" as a line. Sorting frees the sum from the order of the map. Dates are not part of
        // it.
        std::sort(linii.begin(), linii.end());
        return CRC32(linii.join());
    }

    QString FFisier;
    TStareFisier FStare; // of the file when it was read
    QByteArray FBytes;
    std::unique_ptr<TZipMemorie> FZip;    // over FBytes
    std::map<QString, TIntrare> FIntrari; // by name in lower case
    QStringList FLinii;                   // of the format entry, without the sum
    int FVersiune = 0;
    bool FSumaBuna = false;
    bool FModificata = false;
};

} // namespace

std::unique_ptr<IArhivaNV> CitesteArhivaNV(const QString& fisier) {
    TFisierCitit citit = CitesteFisierPartajat(CalePeDisc(fisier));
    // The marks of a first entry and of a ZIP without entries. The latter passes here, but
    // CitesteCuprins raises the same exception for want of "!NV".
    if (!citit.Continut.startsWith("PK\3\4") && !citit.Continut.startsWith("PK\5\6"))
        throw EFormatArhiva(u"Not a database archive"_s);
    return std::make_unique<TArhivaZipNV>(fisier, std::move(citit));
}

std::unique_ptr<IArhivaNV> ArhivaNVNoua(const QString& fisier, int versiune) {
    return std::make_unique<TArhivaZipNV>(fisier, versiune);
}
