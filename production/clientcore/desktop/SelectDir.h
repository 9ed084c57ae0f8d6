// Asks for a folder, chosen in the tree of all drives and folders.
#pragma once

#include <QDialog>
#include <QPersistentModelIndex>
#include <memory>

class QFileIconProvider;
class QFileSystemModel;
class QTreeView;

class TFormSelectDir : public QDialog {
public:
    explicit TFormSelectDir(QWidget* parinte = nullptr);
    ~TFormSelectDir() override;

    // Before the window shows: where the tree opens, or the nearest folder above that is there; empty: nothing is selected.
    // Once accepted: the chosen folder, which ends with a separator.
    QString sSelectedPath;

    void accept() override;

protected:
    void showEvent(QShowEvent* e) override;

private:
    void Deschide(const QString& cale);

    std::unique_ptr<QFileIconProvider> FSemne; // outlives the folders, which ask for icons in the background
    std::unique_ptr<QFileSystemModel> FFoldere;
    QList<QPersistentModelIndex> FDeCitit; // folders above the one where the tree opened, until they have been read
    QTreeView* cxShellTreeView1;
};
