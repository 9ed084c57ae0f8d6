// One HTTP request as a record that describes it and takes its outcome, and the executor that carries it out in the
// caller's thread, with its retries.
#pragma once

#include "platform/base/DateTime.h"
#include "platform/net/HttpClient.h"

#include <QStringList>
#include <atomic>

class QIODevice;

enum TTransmisionType {
    ttNo,
    ttPostBodyStream,         // BodyStream, with Headers
    ttPostBody,               // Body as a form, with Headers
    ttPostBodyAndFile,        // Body and a file as a multipart form
    ttPostBodyAndStream,      // the same with SendFile_Stream
    ttPostBodyToDownloadFile, // Body as a form, with DownloadRetryCount more attempts
    ttGetFile                 // of URL itself, in up to four attempts
};

struct TExecHttpParametrs;
using TOnHttpThread = std::function<void(TExecHttpParametrs&)>;

struct TExecHttpParametrs {
    // ---- The request ----
    TTransmisionType TransmisionType = ttNo;
    QString URLBase, URL;
    QString ComandaPHP; // a command behind URL
    QStringList Body;   // "name=value"
    QByteArray BodyStream;
    THttpPairs Headers;
    QString SendFile_Param, SendFile_FileName, SendFile_ContentType; // of the uploaded part
    QString SendFile_PartFileName;                                   // when set, uploaded in place of that file
    QIODevice* SendFile_Stream = nullptr;                            // not owned
    bool AllowHttpFallback = false;                                  // an https address may be tried in the clear
    int DownloadRetryCount = 0;
    int ReadTimeOut = 60000;          // ms
    std::atomic<bool> Cancel = false; // any thread may set it
    TOnHttpThread OnEnd;              // called after every run; it asks for another by setting Retry
    bool Retry = false;

    // ---- The outcome ----
    bool CommunicationErr = false; // no response, or a status other than 200
    bool ResponseStatusCode200 = false, UsedHttpFallback = false;
    int StatusCode = -1; // of the last response that came
    QString StatusText;
    QByteArray ResponseStream;
    QString ResponseMD5;        // of a download
    QString Msg;                // the error; after ExtrageMesaj the response's last line
    int MsgID = -1;             // the number that begins that line
    QStringList ResponseParams; // the lines before it

    // ---- Kept for callers that transfer in packets or run the executor themselves ----
    TDateTime ReceiveFile_LastStartTime, SendFile_LastStartTime;
    int ReceiveFile_PacketSize = 0, ReceiveFile_Length = 0, SendFile_PacketSize = 102400, SendFile_NextPosition = 0;
    bool SendFile_DeleteAfterComplete = false;
    TOnHttpThread OnStart, OnEnd2;
    QString Container;

    QString CompleteURL() const; // with the command
    void ExtrageMesaj();         // derives Msg, MsgID and ResponseParams from the response
};

class TExecHttp {
public:
    explicit TExecHttp(TExecHttpParametrs& parametri); // which outlive it

    // Asked with the address whether a certificate that fails validation is accepted, for that request. Set at start.
    static inline std::function<bool(const QString& url)> AcceptaCertificat;

    void Execute(); // failures stand in the parameters; only what OnEnd throws comes out
    bool Finished() const { return FFinished; }

private:
    void ExecutaCuFallback();
    bool ExecutaCerere();
    THttpResponse Trimite();
    THttpResponse Descarca(int reincercari, const std::function<THttpResponse()>& cerere);

    TExecHttpParametrs& FExecParam;
    THttpClient FHTTPClient;
    bool FFinished = false;
};
