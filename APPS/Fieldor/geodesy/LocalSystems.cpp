#include "APPS/Fieldor/geodesy/LocalSystems.h"

#include <QLibrary>

#include "COMMON/GisCommons/kernel/ConformalPolynomial.h"
#include "PLATFORM/system/Folders.h"

using namespace Qt::StringLiterals;
using gis::Real;

namespace fieldor {
namespace {

using Step = gis::ConformalPolynomial<std::array<gis::Complex, 5>>;

constexpr Step kWarszawa75ToZone65{{-1842.61381L, -9483.65276L},
                                   0.0000181843788142297L,
                                   {5719435.1836L, 4560072.00643L},
                                   {{{-0.054191747666407L, -0.0123723893531243L},
                                     {54982.3018964264L, 375.010218070956L},
                                     {-1.68452311036343L, 0.438218895438575L},
                                     {0.266405085621886L, 0.0684420246242408L},
                                     {0.0364317081931616L, -0.0199333304380028L}}}};
constexpr Step kZone65ToWarszawa75{{5719435.1836L, 4560072.00643L},
                                   0.0000181871590573957L,
                                   {-1842.61381L, -9483.65276L},
                                   {{{0.0542831787750892L, 0.0120042466808813L},
                                     {54991.2439637898L, -375.071207651465L},
                                     {1.67548360313169L, -0.472672228846565L},
                                     {-0.268122466779359L, -0.0612177886055516L},
                                     {-0.0357817910333897L, 0.0211686302832859L}}}};
constexpr Step kWarszawa25ToZone65{{-1091.63793L, 1284.89655L},
                                   0.000028684390384993L,
                                   {5720112.62709L, 4570843.75398L},
                                   {{{-0.00156803293927984L, -0.0102142291014706L},
                                     {34856.4324693305L, 237.381787622804L},
                                     {-0.495621779639346L, 0.132059484214224L},
                                     {0.229734901604121L, 0.272853185303606L},
                                     {-0.0852816294448183L, -0.271304398024448L}}}};
constexpr Step kZone65ToWarszawa25{{5720112.62709L, 4570843.75398L},
                                   0.0000286887228202585L,
                                   {-1091.63793L, 1284.89655L},
                                   {{{0.00163771199816032L, 0.010204720865166L},
                                     {34861.0194895757L, -237.413025869405L},
                                     {0.49288109805116L, -0.142172821052764L},
                                     {-0.237088442704323L, -0.266533376936279L},
                                     {0.0944717687530856L, 0.268253855094477L}}}};
constexpr Step kKrakowToZone65{{-30499.582446294L, 291170.645544327L},
                               0.00005L,
                               {5403753.614184258L, 4557547.720304683L},
                               {{{-0.002451885L, 0.025207622L},
                                 {-19980.957931998L, 787.187411196L},
                                 {-0.142013088L, 0.237426081L},
                                 {-0.013977786L, 0.015577072L},
                                 {-0.05160323L, 0.021457184L}}}};
constexpr Step kZone65ToKrakow{{5403753.614184258L, 4557547.720304683L},
                               0.00005L,
                               {-30499.582446294L, 291170.645544327L},
                               {{{-0.003442949L, 0.025095877L},
                                 {-19988.03649961L, -787.466284294L},
                                 {-0.169095306L, 0.219150942L},
                                 {0.016261637L, -0.01319496L},
                                 {-0.054854651L, 0.010956698L}}}};

// Within one and a half times the distance for which a step was fitted it and its way back agree to a millimetre.
Converted<PlaneXY> Apply(const Step& step, const PlaneXY& point) {
    if (!(std::abs(step.Scaled(point)) <= 1.5L)) return std::unexpected(kOutsideZone);
    return step(point);
}

// The factors of 1, c, d, cd, c² and d² in the new X and Y, where c and d are the distances from the centre.
struct Quadratic {
    PlaneXY centre;
    Real x[6], y[6];
};
constexpr Quadratic kPL2000ToKrakow{
    {5546593.135L, 7428523.5957619L},
    {-30441.921733075714245L, -0.999238831112797L, 0.040552798698992L, -0.00000000179373803212077L,
     8.17930699051973e-12L, 0.0000000000823924531799838L},
    {289030.96408395620162L, -0.0405533815784912L, -0.999238725183983L, -0.0000000000395006285976627L,
     0.000000000885994881201426L, -0.000000000962263012910464L}};
constexpr Quadratic kKrakowToPL2000{
    {-30441.9376190476L, 289030.878571429L},
    {5546593.154339735685L, -0.999116145001792L, -0.0405478239231928L, -0.00000000178758424056985L,
     0.000000000116743446233638L, -0.0000000000293683383577532L},
    {7428523.680554861526L, 0.0405484068171915L, -0.999116250713227L, 0.000000000183035468184418L,
     0.00000000088039253534285L, -0.000000000960253551298488L}};

Converted<PlaneXY> Apply(const Quadratic& step, const PlaneXY& point) {
    const Real c = point.X - step.centre.X, d = point.Y - step.centre.Y;
    if (!(std::hypot(c, d) <= 30000)) return std::unexpected(kOutsideZone);
    const auto sum = [&](const Real(&k)[6]) {
        return k[0] + k[1] * c + k[2] * d + k[3] * c * d + k[4] * c * c + k[5] * d * d;
    };
    return PlaneXY{sum(step.x), sum(step.y)};
}

#ifdef Q_OS_WIN32
#define STANDARD_CALL __stdcall
#else
#define STANDARD_CALL
#endif
struct Library {
    void(STANDARD_CALL* init)(qint32 mode) = nullptr;
    void(STANDARD_CALL* trans)(double X, double Y, double* newX, double* newY) = nullptr;

    // Only where the program and the system keep their libraries: the current folder may be somebody else's job.
    Library() {
        using enum platform::SpecialFolder;
        for (const QString& folder : {platform::ProgramFolder(), platform::PathOf(SystemPrograms)}) {
            const QString path = folder + u"/TransWawa.dll"_s;
            init = reinterpret_cast<decltype(init)>(QLibrary::resolve(path, "TransWawa_Init"));
            trans = reinterpret_cast<decltype(trans)>(QLibrary::resolve(path, "TransWawa_Trans"));
            if (init && trans) return;
        }
    }
};
Library& TheLibrary() {
    static Library library;
    return library;
}

}  // namespace

Converted<PlaneXY> Warszawa75ToZone65(const PlaneXY& point) { return Apply(kWarszawa75ToZone65, point); }
Converted<PlaneXY> Zone65ToWarszawa75(const PlaneXY& point) { return Apply(kZone65ToWarszawa75, point); }
Converted<PlaneXY> Warszawa25ToZone65(const PlaneXY& point) { return Apply(kWarszawa25ToZone65, point); }
Converted<PlaneXY> Zone65ToWarszawa25(const PlaneXY& point) { return Apply(kZone65ToWarszawa25, point); }
Converted<PlaneXY> KrakowToZone65(const PlaneXY& point) { return Apply(kKrakowToZone65, point); }
Converted<PlaneXY> Zone65ToKrakow(const PlaneXY& point) { return Apply(kZone65ToKrakow, point); }
Converted<PlaneXY> PL2000ToKrakow(const PlaneXY& point) { return Apply(kPL2000ToKrakow, point); }
Converted<PlaneXY> KrakowToPL2000(const PlaneXY& point) { return Apply(kKrakowToPL2000, point); }

bool LoadTransWawa() { return TheLibrary().init && TheLibrary().trans; }
void ReloadTransWawa() { TheLibrary() = {}; }

Converted<PlaneXY> TransWawaConvert(TransWawaMode mode, const PlaneXY& point) {
    double X = double(point.X), Y = double(point.Y);
    TheLibrary().init(qint32(mode));
    TheLibrary().trans(double(point.X), double(point.Y), &X, &Y);
    if (!std::isfinite(X) || !std::isfinite(Y)) return std::unexpected(kOutsideZone);
    return PlaneXY{X, Y};
}

}  // namespace fieldor
