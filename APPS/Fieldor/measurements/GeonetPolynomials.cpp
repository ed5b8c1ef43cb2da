/*
 * Reads a pair of complex polynomials from a text file and converts plane points with them in both
 * directions. ValueLines takes one line per call, so the order of the calls in ReadGeonetFile is
 * the file's format. Its failures travel as exceptions up to ReadGeonetFile, which hands them back
 * as an unexpected value. A point becomes a complex number with X as the real and Y as the
 * imaginary part.
 */
#include "APPS/Fieldor/measurements/GeonetPolynomials.h"

#include "PLATFORM/text/Numbers.h"
#include "PLATFORM/text/Tokenizer.h"

namespace fieldor {
namespace {

using platform::ReadError;

constexpr int kHighestDegree = 100;

// The values at the start of each line; what follows them is a remark.
class ValueLines {
public:
    explicit ValueLines(platform::TextReader& file) : fReader(file) {}

    QString Word() { return NextLine().NextToken(u" "); }
    long double Number() {
        platform::Tokenizer line = NextLine();
        return NumberIn(line);
    }
    std::complex<long double> Pair() {
        platform::Tokenizer line = NextLine();
        const long double first = NumberIn(line);
        return {first, NumberIn(line)};
    }
    int Degree() {
        const auto degree = platform::ReadInt(Word());
        if (!degree || *degree < 0 || *degree > kHighestDegree) Fail(QStringLiteral("błędny stopień wielomianu"));
        // Fail doesn't return, so the degree holds a value within the limits here.
        return *degree;
    }

private:
    platform::Tokenizer NextLine() {
        // Kept before the end is tested, so that Fail has a line to name for a file that stops too
        // early as well.
        fLine = fReader.LineNumber();
        if (fReader.AtEnd()) Fail(QStringLiteral("plik parametrów jest niepełny"));
        return platform::Tokenizer(fReader.ReadLine());
    }
    double NumberIn(platform::Tokenizer& line) {
        const QString token = line.NextToken(u" ");
        const auto value = platform::ReadNumber(token, platform::DecimalMark::Either);
        if (!value) Fail(QStringLiteral("błędna liczba \"%1\"").arg(token));
        return *value;
    }
    [[noreturn]] void Fail(const QString& what) const { throw ReadError{what, fLine}; }

    platform::TextReader& fReader;
    int fLine = 0;
};

}  // namespace

std::expected<GeonetPolynomials, ReadError> GeonetPolynomials::ReadGeonetFile(platform::TextReader file) try {
    ValueLines lines(file);
    GeonetPolynomials read;
    read.fDescription = lines.Word();
    // This line isn't used, but it must be consumed for the degree to be read from the next one.
    lines.Word();
    const int degree = lines.Degree();
    read.fCentre65 = lines.Pair();
    read.fCentre = lines.Pair();
    // Both directions share the degree; each has its own scale, followed by degree + 1
    // coefficients.
    for (Direction* direction : {&read.fForward, &read.fInverse}) {
        direction->scale = lines.Number();
        for (int i = 0; i <= degree; ++i) direction->coefficients.push_back(lines.Pair());
    }
    return read;
} catch (const ReadError& error) {
    return std::unexpected(error);
}

// A polynomial of degree 0 is a mere shift.
GeonetPolynomials::Complex GeonetPolynomials::Direction::Value(Complex z) const {
    z *= scale;
    if (coefficients.size() == 1) return coefficients[0] + z;
    Complex w;
    // Horner's scheme from the highest power down: coefficients 1, 2, 3 at z = 2 give 3, then 3 *
    // 2 + 2 = 8, then 8 * 2 + 1 = 17.
    for (auto c = coefficients.rbegin(); c != coefficients.rend(); ++c) w = w * z + *c;
    return w;
}

PointXY GeonetPolynomials::GeonetForward(PointXY point) const {
    // The polynomial works on differences from the centre in the source system and yields
    // differences from the one in the target system. The inverse swaps the two centres.
    const Complex w = fForward.Value(Complex(point.X, point.Y) - fCentre65) + fCentre;
    return {double(w.real()), double(w.imag())};
}

PointXY GeonetPolynomials::GeonetInverse(PointXY point) const {
    const Complex w = fInverse.Value(Complex(point.X, point.Y) - fCentre) + fCentre65;
    return {double(w.real()), double(w.imag())};
}

}  // namespace fieldor
