#pragma once
#include <QString>
#include <cstdint>
#include <memory>
#include <vector>

namespace cad {

struct TLDfElement {
    std::int8_t Kind = 0;
    double X = 0, Y = 0;
};

// The repeating pattern of one line style.
struct TLDf {
    QString name;
    double size = 0;  // length of one repetition, in drawing units
    std::vector<TLDfElement> ElLLst;
    bool Ext = false, Req = false;
};

// A linetype and the layers that show it share one definition.
using PLDf = std::shared_ptr<TLDf>;

}  // namespace cad
