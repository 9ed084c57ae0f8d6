// Port knocking: a firewall opens the database port to who has touched some other ports in the right order.
#pragma once

#include <QString>
#include <vector>

struct TPorturi {
    int Port = 0; // of the database
    std::vector<int> DeBatut;
};

// "7000, 7001, 3306": the last item is the database port, those before it are knocked in order. An item that is no
// number is 0.
TPorturi ParseazaPorturi(const QString& text);

// A TCP connect to each port in order, given up after 100 ms. Failures are ignored.
void BatePorturi(const QString& host, const std::vector<int>& porturi);
