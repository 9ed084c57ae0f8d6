// The records of an enhanced metafile: their numbers, and a view of one record that cannot be read past its end.
// A file is a run of little-endian records: type, size in bytes (a multiple of 4, these 8 included), fields.
// Offsets count from the record's start.
#pragma once

#include "platform/base/Exception.h"

#include <QByteArrayView>
#include <QPointF>
#include <QRectF>
#include <QtEndian>
#include <cmath>

enum EmfRecordType : quint32 {
    emrHeader = 1,
    emrPolyBezier = 2, // 2 to 8 have twins with 16-bit points, from emrPolyBezier16 on
    emrPolygon = 3,
    emrPolyline = 4,
    emrPolyBezierTo = 5,
    emrPolylineTo = 6,
    emrPolyPolyline = 7,
    emrPolyPolygon = 8,
    emrWindowExtent = 9,
    emrWindowOrigin = 10,
    emrViewportExtent = 11,
    emrViewportOrigin = 12,
    emrEof = 14,
    emrSetPixel = 15,
    emrMapMode = 17,
    emrBackgroundMode = 18,
    emrFillRule = 19,
    emrRasterOperation = 20,
    emrTextAlign = 22,
    emrTextColor = 24,
    emrBackgroundColor = 25,
    emrMoveTo = 27,
    emrExcludeClipRect = 29,
    emrIntersectClipRect = 30,
    emrSave = 33,
    emrRestore = 34,
    emrSetWorldTransform = 35,
    emrModifyWorldTransform = 36,
    emrSelectObject = 37,
    emrCreatePen = 38,
    emrCreateBrush = 39,
    emrDeleteObject = 40,
    emrEllipse = 42,
    emrRectangle = 43,
    emrRoundRect = 44,
    emrArc = 45,
    emrChord = 46,
    emrPie = 47,
    emrLineTo = 54,
    emrArcTo = 55,
    emrArcDirection = 57,
    emrBeginPath = 59,
    emrEndPath = 60,
    emrCloseFigure = 61,
    emrFillPath = 62,
    emrStrokeAndFillPath = 63,
    emrStrokePath = 64,
    emrSelectClipPath = 67,
    emrAbortPath = 68,
    emrSelectClipRegion = 75,
    emrBitBlt = 76,
    emrStretchBlt = 77,
    emrSetDIBitsToDevice = 80,
    emrStretchDIBits = 81,
    emrCreateFont = 82,
    emrTextA = 83,
    emrTextW = 84,
    emrPolyBezier16 = 85,
    emrPolyPolygon16 = 91,
    emrCreatePictureBrush = 94,
    emrCreateExtPen = 95,
    emrSmallText = 108,
    emrAlphaBlend = 114,
};

constexpr quint32 EmfSignature = 0x464D4520;   // " EMF"
constexpr quint32 EmfStockObject = 0x80000000; // handles from here on name the objects that exist always
enum EmfStock : quint32 { emfStockNoBrush = 5, emfStockBlackPen = 7, emfStockNoPen = 8, emfStockFont = 13 };

enum EmfPenStyle : quint32 { // a line's style, plus its caps and joins
    emfPenStyleMask = 0xF,
    emfPenNone = 5,
    emfPenUserDashes = 7,
    emfPenCapMask = 0xF00,
    emfPenCapSquare = 0x100,
    emfPenCapFlat = 0x200,
    emfPenJoinMask = 0xF000,
    emfPenJoinBevel = 0x1000,
    emfPenJoinMitre = 0x2000,
    emfPenGeometric = 0x10000, // as wide as it says; without the bit one pixel
};

enum EmfRasterOperation : quint32 {
    ropBlack = 1,
    ropNot = 6,
    ropXor = 7,
    ropAnd = 9,
    ropNothing = 11,
    ropCopy = 13,
    ropOr = 15,
    ropWhite = 16
};
enum EmfPictureOperation : quint32 {
    picBlack = 0x00000042,
    picInvert = 0x00550009,
    picAnd = 0x008800C6,
    picCopy = 0x00CC0020,
    picOr = 0x00EE0086,
    picBrush = 0x00F00021,
    picWhite = 0x00FF0062,
};
enum EmfTextAlign : quint32 {
    emfTextUpdatesPosition = 1,
    emfTextHorizontal = 6,
    emfTextRight = 2,
    emfTextCenter = 6,
    emfTextVertical = 24,
    emfTextBottom = 8,
    emfTextBaseline = 24
};

NV_EXCEPTION(EEmfRecord, Exception); // a record's fields contradict its length; caught by the player

// One record of a file. Reading past its end raises EEmfRecord.
class EmfRecord {
public:
    EmfRecord(quint32 type, QByteArrayView bytes) : FType(type), FBytes(bytes) {}

    quint32 Type() const { return FType; }
    quint32 Size() const { return quint32(FBytes.size()); }

    QByteArrayView Bytes(quint32 offset, quint64 count) const {
        if (quint64(offset) + count > quint64(FBytes.size()))
            throw EEmfRecord(u"%1 bytes at %2 leave the record of %3"_s.arg(count).arg(offset).arg(Size()));
        return FBytes.sliced(offset, qsizetype(count));
    }
    quint32 U32(quint32 offset) const { return qFromLittleEndian<quint32>(Bytes(offset, 4).data()); }
    qint32 I32(quint32 offset) const { return qint32(U32(offset)); }
    qint16 I16(quint32 offset) const { return qFromLittleEndian<qint16>(Bytes(offset, 2).data()); }
    quint8 U8(quint32 offset) const { return quint8(Bytes(offset, 1)[0]); }
    float F32(quint32 offset) const { return qFromLittleEndian<float>(Bytes(offset, 4).data()); }
    QPointF Point(quint32 offset) const { return {double(I32(offset)), double(I32(offset + 4))}; }
    QPointF Point16(quint32 offset) const { return {double(I16(offset)), double(I16(offset + 2))}; }
    QRectF Rect(quint32 offset) const { return QRectF(Point(offset), Point(offset + 8)); }

private:
    quint32 FType;
    QByteArrayView FBytes;
};
