// The selected bar of a window as properties: its profile, steel, colour, arch and angle.
#pragma once

#include "KSComponents/data/KSClientDataSet.h"

class TFereastraUsa;
class TProprietati;
class TStringTreeNode;

// Without a selected bar the writers do nothing.
class TProprietatiBandou {
public:
    struct TProfilSiOtel {
        QString Cod, Varianta, CodOtel;
    };

    explicit TProprietatiBandou(TProprietati& Parent);

    TFereastraUsa* FerUsa() const { return FFerUsa; }
    void SetFerUsa(TFereastraUsa* v); // a window without a selected bar counts as none
    bool BandouSelectatValid() const;

    // The profiles that the bar may take, standing on its own; the steels of the current one; the colours of the series.
    TKSClientDataSet FcdsBandou, FcdsOtel, FcdsCulori, FcdsCuloriPlc;

    TProfilSiOtel GetProfilSiOtel() const;
    // Has the window rebuilt with that profile of the list, as one step of the history. Messages are shown at once.
    void SetProfil(const QString& Cod, const QString& Varianta);
    void SetOtel(const QString& Cod, const QString& FunctieDXF); // the function is not used
    QStringList CompleteazaListaProfile();                       // the list as lines "code, name"
    int IndexProfilSelectat();                                   // the line of the current profile; -1 without a list
    void SetProfilDupaIndex(int IndexClonaBandou);

    const QString& Culoare() const { return FCuloare; } // base colour
    void SetCuloare(const QString& v);
    float UnghiAbsolut() const; // degrees
    void SetUnghiAbsolut(float v);
    float HBolta() const; // height of its arch, mm, with the sign of its direction
    void SetHBolta(float v);

private:
    void RefaceTabelele();
    void RefaceOtel();
    bool FaraStulp() const;
    void SchimbaProfilul(TStringTreeNode& nod);
    void CuMesaje(const std::function<void(TStringTreeNode&)>& schimba);

    TProprietati& FPropParinte;
    TFereastraUsa* FFerUsa = nullptr;
    TKSClientDataSet FcdsProfile;     // all of the series
    TKSClientDataSet FcdsClonaBandou; // a second cursor on the list, which numbers its lines
    QString FCuloare, FCatCuloare;    // base colour and its category
};
