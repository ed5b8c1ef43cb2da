#include "PLATFORM/text/PointReader.h"

#include <gtest/gtest.h>

#include "PLATFORM/text/PointTitles.h"

using namespace platform;

namespace {

// "number/code X Y H|" of each point, and "!3" for line 3 that was refused.
std::string Read(PointTextFormat format, std::string_view text) {
    PointReader reader(std::move(format));
    const auto shown = [](const std::optional<double>& value) {
        return value ? QString::number(*value, 'g', 12).toStdString() : std::string("-");
    };
    std::string all;
    while (!text.empty()) {
        const auto read = reader.Read(TakeLine(text));
        if (!read)
            all += '!' + std::to_string(read.error().line);
        else if (const PointText* point = *read)
            (((all += point->number) += '/') += point->code) +=
                ' ' + shown(point->X) + ' ' + shown(point->Y) + ' ' + shown(point->H) + '|';
    }
    return reader.Finish() ? all : all + '!';
}

struct Layout {
    const char *name, *text, *points;
};

}  // namespace

TEST(PointReader, FindsTheLayoutByItself) {
    const std::string national = "101/ 5796218.9 7483453.27 118.97|";
    const Layout cases[] = {
        {"titles in another order", "Nr;Y;X;H\n101;7483453.27;5796218.90;118.97", nullptr},
        {"an ordinal", "Lp.;Nr pkt;X;Y;H\n1;101;5796218.90;7483453.27;118.97", nullptr},
        {"English titles", "Name,Easting,Northing,Elevation\n101,7483453.27,5796218.90,118.97", nullptr},
        {"N is north here", "ID\tN\tE\tZ\n101\t5796218,90\t7483453,27\t118,97", nullptr},
        {"titles between blanks", "Nr pkt  X [m]  Y [m]  H [m]\n101  5796218.90  7483453.27  118.97", nullptr},
        {"titles that name systems", "Nr;X PL-2000;Y 2000;H_EVRF2007 (m)\n101;5796218.90;7483453.27;118.97", nullptr},
        {"titles of two words", "Point Name E N\n101 7483453.27 5796218.90 118.97", nullptr},
        {"degrees beside metres", "Name,Lat,Lon,N,E,H\n101,52.3,20.7,5796218.90,7483453.27,118.97", nullptr},
        {"units and numbers below", "Nr;X;Y;H\n;[m];[m];[m]\n1;2;3;4\n101;5796218.90;7483453.27;118.97", nullptr},
        {"easting first: only the size tells", "101 7483453.27 5796218.90 118.97", nullptr},
        {"thousands by blanks", "101;5 796 218,90;7 483 453,27;118,97", nullptr},
        {"thousands by no-break blanks", "101\t5\u00A0796\u00A0218,90\t7\u00A0483\u00A0453,27\t118,97", nullptr},
        {"thousands by commas", "101,\"5,796,218.90\",\"7,483,453.27\",118.97", nullptr},
        {"a zone that stands apart", "101;5796218.90;7 483453.27;118.97", nullptr},
        {"a comma and a blank", "101, 5796218,90, 7483453,27, 118,97", nullptr},
        {"what a spreadsheet does to texts", "=\"101\";5796218.90;7483453.27;118.97", nullptr},
        {"old ends of lines", "Wykaz punktów 12.05.2024\r101 5796218.90 7483453.27 118.97\r", nullptr},
        {"a typographic minus", "7;-12.50;-7.25;\u22121.30", "7/ -12.5 -7.25 -1.3|"},
        {"code behind the number", "7;OSP;1.25;2.50;3.75\n8;;1.25;2.50;3.75\n9;211;1.25;2.50;3.75",
         "7/OSP 1.25 2.5 3.75|8/ 1.25 2.5 3.75|9/211 1.25 2.5 3.75|"},
        {"a code in front", "Kod Nr X Y\nOSP 7 1.25 2.50", "7/OSP 1.25 2.5 -|"},
        {"numbers and codes of two words", "St 1;1.25;2.50;3.75;dąb 30", "St 1/dąb 30 1.25 2.5 3.75|"},
        {"whole metres", "1, 100, 200\n2, 101, 201", "1/ 100 200 -|2/ 101 201 -|"},
        {"whole metres and codes", "1,5796218,7483453,118,211", "1/211 5796218 7483453 118|"},
        {"a section along an axis", "1;0;10.25;3.50\n2;0;12.25;3.50", "1/ 0 10.25 3.5|2/ 0 12.25 3.5|"},
        {"benchmarks", "Rp1 - - 118.97\nRp2;;;118.97", "Rp1/ - - 118.97|Rp2/ - - 118.97|"},
        {"no height", "7 1.25 2.50 - OSP\n8 1.25 2.50 OSP\n9 1.25 2.50 * OSP",
         "7/OSP 1.25 2.5 -|8/OSP 1.25 2.5 -|9/OSP 1.25 2.5 -|"},
        {"longitude first", "Name,Longitude,Latitude\nP,20.754428705,52.304217405", "P/ 52.304217405 20.754428705 -|"},
        {"long titles between commas",
         "Nr punktu,Współrzędna X [m],Współrzędna Y [m],Wysokość [m],Kod\n7,1.25,2.50,3.75,OSP",
         "7/OSP 1.25 2.5 3.75|"},
        {"no X", "7 \"\" 7483453.27 118.97", "7/ - 7483453.27 118.97|"},
        {"all in quotes", "\"101\",\"5796218,90\",\"7483453,27\",\"118,97\"", nullptr},
        {"quotes for the commas alone", "101,\"5,5\",7,\"9,25\"", "101/ 5.5 7 9.25|"},
        {"titles over two rows", "Nr;Kod;Współrzędne;;H\n;;X;Y;\n;;Osnowa;;\n101;;5796218.90;7483453.27;118.97",
         nullptr},
        {"the next page has titles, too", "Nr X Y\n7 1.25 2.50\nNr Y X\n1 2 3\n8 2.50 1.25\nSporządził: Jan Nowak",
         "7/ 1.25 2.5 -|8/ 1.25 2.5 -|"},
        {"no code in front", "Nr Kod X Y\n7  1.25 2.50", "7/ 1.25 2.5 -|"},
        {"no code in front of the number", "Kod Nr X Y H\n 7 1.25 2.50 3.75", "7/ 1.25 2.5 3.75|"},
        {"no height before codes", "Nr  X  Y  H  Kod\n7  1,25  2,50    30\n8  1,25  2,50    dąb 30",
         "7/30 1.25 2.5 -|8/dąb 30 1.25 2.5 -|"},
        {"no code, two blanks between all", "Nr  Kod  X  Y  H\n7    1,25  2,50  3,75", "7/ 1.25 2.5 3.75|"},
        {"codes under a title that nobody knows", "Nr;X;Y;H;Rodzaj\n7;1.25;2.50;3.75;dąb 30\n8;1.25;2.50;3.75;211",
         "7/dąb 30 1.25 2.5 3.75|8/211 1.25 2.5 3.75|"},
        {"such codes behind mean errors", "Nr;X;Y;H;mp;Typ;Data\n7;1.25;2.50;3.75;0.01;OSP;2024-05-12",
         "7/OSP 1.25 2.5 3.75|"},
        {"such codes behind a date", "Nr;X;Y;H;Data;Rodzaj\n7;1.25;2.50;3.75;2024-05-12;OSP", "7/OSP 1.25 2.5 3.75|"},
        {"titles of one letter", "D,P,N,E,Z\nOSP,7,1.25,2.50,3.75", "7/OSP 1.25 2.5 3.75|"},
        {"titles of two words, in columns",
         "PointID  Feature Code  North  East  Height\n      7  OSP            1.25  2.50    3.75",
         "7/OSP 1.25 2.5 3.75|"},
        {"a code that begins where its title ends", "Nr Kod X Y H\n10101 SU 5796218.90 7483453.27 118.97",
         "10101/SU 5796218.9 7483453.27 118.97|"},
        {"an easting that begins below its title by chance",
         "Nr pkt X [m] Y [m] H [m] Kod\n1 5788012.34 7498345.12 101.20", "1/ 5788012.34 7498345.12 101.2|"},
        {"an easting that ends below its title by chance, behind wide gaps",
         "Nr pkt  X [m]  Y2000  H  Opis\n1  5514431.22  7416132.73  151.58", "1/ 5514431.22 7416132.73 151.58|"},
        {"an easting that begins below its title by chance, behind a padded number",
         "Pkt Wsp. X Wsp. Y Wys. Kod\n10001    456.70 623.55 97.37", "10001/ 456.7 623.55 97.37|"},
        {"titles on the left of their columns, heights on the right",
         "Nr     X          Y          H        Kod\n1      5788012.34 7498345.12   101.20",
         "1/ 5788012.34 7498345.12 101.2|"},
        {"neither height nor code, in columns",
         "Nr punktu   X (m)      Y          H (m)    Kod\n56          4700.920   6201.530", "56/ 4700.92 6201.53 -|"},
        {"no code in front, in columns",
         " Nr  Kod     X     Y     H\n  7  OSP  1.25  2.50  3.75\n  8       1.25  2.50  3.75",
         "7/OSP 1.25 2.5 3.75|8/ 1.25 2.5 3.75|"},
        {"points of a local system among the others", "7;5796218.90;7483453.27\n7L;1487.63;5011.55",
         "7/ 5796218.9 7483453.27 -|7L/ 1487.63 5011.55 -|"},
        {"tabs and blanks", "7\t1.25 2.50\t3.75\tOSP", "7/OSP 1.25 2.5 3.75|"},
        {"marks in a code", "7 1.25 2.50 3.75 a;b;c;d\n8 1.25 2.50 3.75 a, b, c, d",
         "7/a;b;c;d 1.25 2.5 3.75|8/a, b, c, d 1.25 2.5 3.75|"},
        {"quotes", "\"a b\" 1.25 2.50 \"\" \"1.5\"", "a b/1.5 1.25 2.5 -|"},
        {"no height, in columns",
         "  7  1.25  2.50  3.75  OSP\n 18  1.25  2.50        211\n 19  1.25  2.50        2 dęby",
         "7/OSP 1.25 2.5 3.75|18/211 1.25 2.5 -|19/2 dęby 1.25 2.5 -|"},
        {"no height below the titles", " Nr     X     Y     H  Kod\n  7  1.25  2.50        211", "7/211 1.25 2.5 -|"},
        {"words for no height", "7;1.25;2.50;b.d.;OSP\n8 1.25 2.50 -9999.00 OSP", "7/OSP 1.25 2.5 -|8/OSP 1.25 2.5 -|"},
        {"a thickness behind a whole height", "7;1.25;2.50;3;0.30", "7/0.30 1.25 2.5 3|"},
        {"codes below the titles", "Nr;X;Y;H;Kod\n7;125;250;3.75;0.30\nNr X Y H Kod\n12 125 250 2xfi50",
         "7/0.30 125 250 3.75|12/2xfi50 125 250 -|"},
        {"12.100 beside a code", "12.100;1.255;2.505;;OSP", "12.100/OSP 1.255 2.505 -|"},
        {"wide gaps", "7      1.25   2.50               OSP", "7/OSP 1.25 2.5 -|"},
        {"a code and its attribute", "7 1.25 2.50 3.75 12 4\n8,1.25,2.50,3.75,12 4",
         "7/12 4 1.25 2.5 3.75|8/12 4 1.25 2.5 3.75|"},
        {"a printed list", "Obręb 141204_5.0004\n7 1.25 2.50\nStrona 2 z 12\n8 1.25 2.50\nRazem punktów: 2",
         "7/ 1.25 2.5 -|8/ 1.25 2.5 -|"},
        {"areas and versions",
         "Program obliczeniowy 10.25\nSkala: 0.99992\nDziałka 123/4 pow. 0.1234 ha\n7 1.25 2.50\nDziałka 123/5\n8 1.25 "
         "2.50",
         "7/ 1.25 2.5 -|8/ 1.25 2.5 -|"},
        {"a list in frames", "+---+---+\n| Nr | X | Y |\n|---+---|\n| 7 | 1.25 | 2.50 |\n+---+---+", "7/ 1.25 2.5 -|"},
        {"titles over two rows between blanks",
         "  Nr      Współrzędne     Wysokość\npunktu    X     Y          H\n101 5796218.90 7483453.27 118.97", nullptr},
        {"no code between number and X", "101;;5796218.90;7483453.27;118.97", nullptr},
        {"a height that its column can't hold", "7 1.25 2.50 ***** OSP", "7/OSP 1.25 2.5 -|"},
        {"heights that a spreadsheet shortened", "7;1.25;2.5;3\n8;1.25;2.5;4.5", "7/ 1.25 2.5 3|8/ 1.25 2.5 4.5|"},
        {"heights that a program shortened", "7 1.25 2.50 3\n8 1.25 2.50 4.5\n9 1.25 2.50 5",
         "7/ 1.25 2.5 3|8/ 1.25 2.5 4.5|9/ 1.25 2.5 5|"},
        {"a whole X behind codes", "7;OSP;1.25;2.50;3.75\n8;;2;2.50;3.75", "7/OSP 1.25 2.5 3.75|8/ 2 2.5 3.75|"},
        {"whole heights, and a code", "7 1.25 2.50 3 OSP\n8 1.25 2.50 4", "7/OSP 1.25 2.5 3|8/ 1.25 2.5 4|"},
        {"titles of the next page, in columns",
         "Nr      X     Y    H Kod\n 7   1.25  2.50 3.75 OSP\nNr      X     Y    H Kod\n 8   1.25  2.50 3.75",
         "7/OSP 1.25 2.5 3.75|8/ 1.25 2.5 3.75|"},
        {"no height behind an ordinal, in columns", "Lp. Nr     X     Y     H  Kod\n  1 18  1.25  2.50        211",
         "18/211 1.25 2.5 -|"},
        {"eastings of the system 1965 first", "7 4583453.27 5576218.90\n8 4583453.27 5796218.90",
         "7/ 5576218.9 4583453.27 -|8/ 5796218.9 4583453.27 -|"},
        {"no code behind the number", "7;;1.25;2.50;3.00", "7/ 1.25 2.5 3|"},
        {"serial numbers", "Instrument: 1234567\nID,N,E\n7,1.25,2.50", "7/ 1.25 2.5 -|"},
        {"heights and codes like mean errors, with titles", "Nr X Y H Kod\n7 1.25 2.50 0.02 0.01",
         "7/0.01 1.25 2.5 0.02|"},
        {"a tree at a height of 2 cm", "7 1.25 2.50 0.02 0.15\n8 1.25 2.50 1.20 0.15",
         "7/0.15 1.25 2.5 0.02|8/0.15 1.25 2.5 1.2|"},
        {"a whole height without a code", "7 1.25 2.50 3 -\n8 1.25 2.50 3.75 30 dąb\n9 1.25 2.50 - 211",
         "7/ 1.25 2.5 3|8/30 dąb 1.25 2.5 3.75|9/211 1.25 2.5 -|"},
        {"a low height between codes", "7 1.25 2.50 0.92 OSP\n8 1.25 2.50 3.75 0.30 dąb",
         "7/OSP 1.25 2.5 0.92|8/0.30 dąb 1.25 2.5 3.75|"},
        {"low heights with thicknesses", "7 1.25 2.50 1.75\n8 1.25 2.50 3.75 0.30",
         "7/ 1.25 2.5 1.75|8/0.30 1.25 2.5 3.75|"},
        {"whole numbers that a program shortened", "7 1.25 2.5 119\n8 1.25 2.50 118.97 211",
         "7/ 1.25 2.5 119|8/211 1.25 2.5 118.97|"},
        {"what the questions advise",
         "7 1.25 2.50 - 211\n8;1.25;2.50;119;OSP\n9 1.25 2.50 118.97 0.30\n10 1.25 2.50 - 0.3",
         "7/211 1.25 2.5 -|8/OSP 1.25 2.5 119|9/0.30 1.25 2.5 118.97|10/0.3 1.25 2.5 -|"},
        {"ordinals, as a question advises", "Lp Nr X Y\n1 7 1.25 2.50\n2 8 2.25 2.50", "7/ 1.25 2.5 -|8/ 2.25 2.5 -|"},
        {"a whole height under titles without a code", "Nr X Y H\n7 1.25 2.50 3\n8 1.25 2.50 3.75",
         "7/ 1.25 2.5 3|8/ 1.25 2.5 3.75|"},
        {"a whole height that was typed", "7 1.25 2.50 3 OSP\n8 1.25 2.50 3.75 OSP",
         "7/OSP 1.25 2.5 3|8/OSP 1.25 2.5 3.75|"},
        {"0 for no height", "7 1.25 2.50 0.000\n8 1.25 2.50 3.750 0.30", "7/ 1.25 2.5 0|8/0.30 1.25 2.5 3.75|"},
        {"titles of two words between single blanks",
         "Nr punktu Współrzędna X Współrzędna Y Wysokość Feature Code\n7 1.25 2.50 3.75 OSP", "7/OSP 1.25 2.5 3.75|"},
        {"neither height nor code between others", "7 1.25 2.50 3.75 OSP\n8 1.25 2.50  \n9 1.25 2.50 3.75 SL",
         "7/OSP 1.25 2.5 3.75|8/ 1.25 2.5 -|9/SL 1.25 2.5 3.75|"},
        {"a whole height in its column", "Nr     X     Y       H\n71  1.25  2.50  118.97\n72  1.25  2.50     120",
         "71/ 1.25 2.5 118.97|72/ 1.25 2.5 120|"},
        {"a local point where degrees could be", "7 20.25 50.50", "7/ 20.25 50.5 -|"},
        {"a terrain model", "494033.25 619801.25 118\n494034.25 619801.25 119.25",
         "/ 494033.25 619801.25 118|/ 494034.25 619801.25 119.25|"},
        {"a terrain model in whole metres", "494033.25 619801.25 118\n494034.25 619801.25 119",
         "/ 494033.25 619801.25 118|/ 494034.25 619801.25 119|"},
    };
    for (const Layout& c : cases) EXPECT_EQ(Read({}, c.text), c.points ? c.points : national) << c.name;
}

TEST(PointReader, RefusesWhatItWouldReadWrongly) {
    const Layout cases[] = {
        {"a benchmark in the heading", "Rp1 118.97\n1 1.25 2.50", "!11/ 1.25 2.5 -|"},
        {"a slip in the first line", "101;10O;200;7\n102;112;215;6", "!1102/ 112 215 6|"},
        {"an unreadable first line", "101;########;########;118.97", "!1"},
        {"a record name", "PKT;101;5796218.90;7483453.27;118.97", "!1"},
        {"an ordinal, local system", "1;101;100.25;200.50\n2;102;101.25;201.50",
         "1/ 101 100.25 200.5|2/ 102 101.25 201.5|!"},
        {"a blank in the number", "St 1 5796218.90 7483453.27 118.97", "!1"},
        {"an error before the height", "101;5796218.90;7483453.27;0.012;118.97", "!1"},
        {"all by commas", "7,100,25,200,50", "!1"},
        {"thousands between blanks", "101 5 796 218,90 7 483 453,27 118,97 OSP", "!1"},
        {"shortened by a narrow column", "101;5,79622E+06;7,48345E+06;118,97", "!1"},
        {"degrees and minutes", "P1 52 18 15.18 20 45 15.94 118.97", "!1"},
        {"no numbers, local system", "100.25 200.50 7.10", "!1"},
        {"no numbers, whole metres", "494034 619801 118.97\n494035;619801;1897.50", "!1!2"},
        {"a height behind the code", "7 1.25 2.50 OSP 118.97", "!1"},
        {"accuracies in place of the code", "7;1.25;2.50;3.75;0.01;0.02", "!1"},
        {"a title of unknown words", "Nazwa osnowy X Y H\n7 1.25 2.50 3.75", "!2"},
        {"a code of two words in front", "Nr Kod X Y H\n7 dąb 30 1.2 2.5 3.7", "!2"},
        {"whole metres, no height, a code like one", "7\t5796219\t7483453\t\t0.30", "!1"},
        {"a height behind the code, with titles", "Nr X Y H Kod\n7 1.25 2.50 OSP 118.97", "!2"},
        {"marks of boundary points", "7;1.25;2.50;1;3;x\n8 1.25 2.50 1 1 3 1\n9 1.25 2.50 1 3 1", "!1!2!3"},
        {"heights or codes", "7 1.25 2.50 211\n8 1.25 2.50 OSP", "7/ 1.25 2.5 211|8/OSP 1.25 2.5 -|!"},
        {"a height that may be X", "Rp 118.97 -", "!1"},
        {"heights or codes in whole numbers", "7 1.25 2.50 211\n8 1.25 2.50 212", "7/ 1.25 2.5 211|8/ 1.25 2.5 212|!"},
        {"heights or codes, in columns", "7  1.25  2.50         116\n8  1.25  2.50         112\n9  1.25  2.50  11.50",
         "7/ 1.25 2.5 116|8/ 1.25 2.5 112|9/ 1.25 2.5 11.5|!"},
        {"one height or code", "7;1.25;2.50;211\n8;1.25;2.50;", "7/ 1.25 2.5 211|8/ 1.25 2.5 -|!"},
        {"two systems of heights", "Nr;X;Y;H Kronsztadt;H EVRF2007\n7;1.25;2.50;3.75;3.92", "!1!2"},
        {"two heights of another name", "Nr;X;Y;H projektowana;H pomierzona\n7;1.25;2.50;3.75;3.92", "!1!2"},
        {"two points in a line", "7;494033.81;619801.70;118.97;8;494033.81;619801.70;118.97", "!1"},
        {"mean errors behind a code, in columns", "7  1.25 2.50 110.12 211    0.01 0.01", "!1"},
        {"codes in place of X", "7 211 1.25 2.50\n8 OSP 1.25 2.50 3.75", "7/ 211 1.25 2.5|8/OSP 1.25 2.5 3.75|!"},
        {"half a point, or no code", "7;;1.25;2.50", "!1"},
        {"a code of two words in front, in columns", "Kod    Nr    X    Y    H\ndąb 30   7.1  1.25  2.50  3.75", "!2"},
        {"coordinates behind a gap", "7    d30   100.25 200.50", "!1"},
        {"a number like the coordinates, by commas", "12.100, 169,440, 1278,280", "!1"},
        {"a telephone", "tel. 600 100 200", "!1"},
        {"mean errors of X and Y", "7 1.25 2.50 0.02 0.01\n8 1.25 2.50 0.00 0.00",
         "7/0.01 1.25 2.5 0.02|8/0.00 1.25 2.5 0|!"},
        {"a title for the number in the row above", "Nr  Współrzędne\n    X  Y\n7 1.25 2.50", "!3"},
        {"no height before a code that is a number", "7 1.25 2.50 211\n8 1.25 2.50 3.75 211",
         "7/ 1.25 2.5 211|8/211 1.25 2.5 3.75|!"},
        {"no height before a code that is a number, once", "7 1.25 2.50 211\n8 1.25 2.50 3.75 OSP",
         "7/ 1.25 2.5 211|8/OSP 1.25 2.5 3.75|!"},
        {"no height before a code that begins with a number", "7 1.25 2.50 0.30 dąb\n8 1.25 2.50 118.97 0.30 dąb",
         "7/dąb 1.25 2.5 0.3|8/0.30 dąb 1.25 2.5 118.97|!"},
        {"no height before a thickness, beside heights alone", "7 1.25 2.50 0.30\n8 1.25 2.50 118.97",
         "7/ 1.25 2.5 0.3|8/ 1.25 2.5 118.97|!"},
        {"no height before a code, beside rounded heights", "7 1.25 2.50 21\n8 1.25 2.50 3.7 21\n9 1.25 2.50 1",
         "7/ 1.25 2.5 21|8/21 1.25 2.5 3.7|9/ 1.25 2.5 1|!"},
        {"no height before a thickness in centimetres", "7 1.25 2.50 30 dąb\n8 1.25 2.50 3.75 25 dąb",
         "7/dąb 1.25 2.5 30|8/25 dąb 1.25 2.5 3.75|!"},
        {"no height before a mean error", "7 1.25 2.50 3.75 0.02\n8 1.25 2.50 0.02",
         "7/0.02 1.25 2.5 3.75|8/ 1.25 2.5 0.02|!"},
        {"no height before a mean error, in columns", "7  1.25  2.50        0.02\n8  1.25  2.50  3.75  0.02",
         "7/ 1.25 2.5 0.02|8/0.02 1.25 2.5 3.75|!"},
        {"no height below titles", "Nr  X     Y     H     Kod\n7  1.25  2.50        211\n8  1.25  2.50  3.75  211",
         "7/ 1.25 2.5 211|8/211 1.25 2.5 3.75|!"},
        {"mean errors alone", "7;1.25;2.50;0.10\n8;1.25;2.50;0.10", "7/ 1.25 2.5 0.1|8/ 1.25 2.5 0.1|!"},
        {"places that can't be right beside the first one",
         "7;5796218.90;7483453.27\n8;5796260.20;74835\n9;579626.20;7483562.08\n10;494033.81;619801.70",
         "7/ 5796218.9 7483453.27 -|!2!3!4"},
        {"a place in one column", "WKT,nr,kod,h\n\"POINT (7483453.27 5796218.90)\",7,OSP,118.97", "!2"},
        {"a place in one column, without titles", "\"POINT (7483453.27 5796218.90)\",1,7", "!1"},
        {"a place and its height in one column", "WKT,id,name\n\"POINT Z (7483453.27 5796218.90 118.97)\",1,7", "!2"},
        {"columns that touch", "7 5796218.907483453.27118.97", "!1"},
        {"a thickness behind the code, before X", "7 ks 0.20 1487.63 5011.55 108.76", "!1"},
        {"a letter O", "1 1.25 2.50\n101;5796218.9O;7483453.27", "1/ 1.25 2.5 -|!2"},
    };
    for (const Layout& c : cases) EXPECT_EQ(Read({}, c.text), c.points) << c.name;
}

TEST(PointReader, KeepsToTheColumnsThatItIsTold) {
    const struct {
        const char *columns, *text, *points;
        DecimalMark mark = DecimalMark::Either;
    } cases[] = {
        {"NXYH", "Nr;X;Y;H\n1;5 796 218,90;7 483 453,27;118,97", "1/ 5796218.9 7483453.27 118.97|"},
        {"NXYH", "Nr;Y;X;H\n1;619801.70;494033.81;118.97", "!11/ 619801.7 494033.81 118.97|"},  // only the user knows
        {"NXYH", "Nr;X;Y;mp;H\n1;1.25;2.50;0.01;3.75", "!11/ 1.25 2.5 0.01|"},
        {"NXYH", "1 7483453.27 5796218.90 118.97", "!1"},
        {"NXYH", "Rp1 118.97", "!1"},
        {"NXYHK", "1 1.25 2.50 3.75 dąb 30", "1/dąb 30 1.25 2.5 3.75|"},
        {"NXYHK", "7 1.25 2.50 dąb 30\n8 1.25 2.50 OSP 118.97", "7/dąb 30 1.25 2.5 -|!2"},
        {"NXYHK", "7 1.25 2.50 * OSP\n8;1.25;2.50;*;OSP", "7/OSP 1.25 2.5 -|8/OSP 1.25 2.5 -|"},
        {"NXYH", "| 7 | 1.25 | 2.50 | |", "7/ 1.25 2.5 -|"},
        {"PNXYH", "| 1 | 7 | 1.25 | 2.50 | 3.75 |", "7/ 1.25 2.5 3.75|"},
        {"NPXY", "1,x;1.25:2.50", "1/ 1.25 2.5 -|"},
        {"NXYH", "12,SL 500.25 600.25\n12,1 500.25 600.25", "12,SL/ 500.25 600.25 -|12,1/ 500.25 600.25 -|"},
        {"NXYH", "Wykaz punktów\nSkala 1:500\n1:100:200:10", "1/ 100 200 10|"},
        {"NXYH", "12,1 100,3 200,5", "12,1/ 100.3 200.5 -|"},  // not 1 100 and 3 200
        {"NXYH", "7\t100\t201\t\t0.30", "7/ 100 201 -|"},
        {"NXYH", "7  1.25  2.50  3.75  211\n8  1.25  2.50  3.75\n9  1.25  2.50        211",
         "7/ 1.25 2.5 3.75|8/ 1.25 2.5 3.75|9/ 1.25 2.5 -|"},
        {"NXYH", "Nr X Y H Kod\n7 1.25 2.50 211\n8 1.25 2.50 3.75 211", "7/ 1.25 2.5 211|8/ 1.25 2.5 3.75|!"},
        {"NXYK", "Nr     X     Y     H  Kod\n 7  1.25  2.50        dąb 30", "7/dąb 30 1.25 2.5 -|"},
        {"NXYHK", "7 100.25 200.50  15\n8 100,25 200,50  OSP", "7/15 100.25 200.5 -|8/OSP 100.25 200.5 -|"},
        {"NYXHK", "7 100.25 200.50  15", "7/15 200.5 100.25 -|"},
        {"NXYH", "7 100.25 200.50  15", "7/ 100.25 200.5 -|"},  // 15 is the code
        {"NXYHK", "12,1, 500.25, 600.25, 7.10", "12,1/ 500.25 600.25 7.1|"},
        {"NXYHK", "p.15, 500,25, 600,25, x", "!1"},  // not 500 and 25
        {"NKXYH", "12,SL 30 100.3 200.5 7", "!1"},
        {"NKXYH", "12,1 d.3 500,123 600,450 118,97", "!1"},  // not 123 600 and 450 118
        {"NKXYH", "12  500.25 600.25 7.10\n12 0.30 500.25 600.25", "12/ 500.25 600.25 7.1|12/0.30 500.25 600.25 -|"},
        {"NXY", "1 5,25 6", "1/ 5.25 6 -|", DecimalMark::Comma},
        {"NXY", "1 5.25 6", "!1", DecimalMark::Comma},
        {"NK", "1 OSP", "1/OSP - - -|"},
        {"NH", "Reper ścienny 118.9", "!1"},
        {"NXYHK", "1 100.3 200.5 7.1\nReper ścienny 100.3 200.5 7.1 OSP", "1/ 100.3 200.5 7.1|!2"},
        {"NXYH", "OSNOWA;;;\nDziałka 123/4;;;\n1;1.25;2.50;\n2;;;\n;;;\nSporządził: Jan Nowak;;;",
         "1/ 1.25 2.5 -|2/ - - -|"},  // as a spreadsheet fills up its rows
        {"NXYH", "Obręb: 0012 Olszynek\n1 1.25 2.50 3.75", "1/ 1.25 2.5 3.75|"},
        {"NXYHK", "St 1 5796218.90 7483453.27 118.97", "!1"},
        {"NXYHK", "  7  100  200  3.75  OSP\n 18  100  200        30 40", "7/OSP 100 200 3.75|18/30 40 100 200 -|"},
        {"NXYH", "494033.81 619801.70 118.97\n12.10 2.50 3.75", "!112.10/ 2.5 3.75 -|"},
        {"NXYH", "12.10 67.89 101.20\n12.11 67.89 101.21", "12.10/ 67.89 101.2 -|12.11/ 67.89 101.21 -|"},
        {"NXYH", "1 0.00 0.00 210.25\n2 20.00 0.00 213.31\n3 40.00 0.00 216.27",  // along a road
         "1/ 0 0 210.25|2/ 20 0 213.31|3/ 40 0 216.27|"},
        {"NXYH", "7 494033.81 619801.70 118.97 8 494033.81 619801.70 118.97", "!1"},        // two points
        {"NXYHK", "7 1.25 2.50 4\n8  1.25  2.50  5", "7/ 1.25 2.5 4|8/ 1.25 2.5 5|!"},      // codes?
        {"NYXH", "7;1.25;2.50;211\n8;1.25;2.50;211", "7/ 2.5 1.25 211|8/ 2.5 1.25 211|!"},  // codes?
        {"NYXH", "Nr;Y;X;H\n7;1.25;2.50;211\n8;1.25;2.50;211", "7/ 2.5 1.25 211|8/ 2.5 1.25 211|"},
        {"NXYHK", "A;;;;OSP", "A/OSP - - -|"},           // a code for a point that is there
        {"NXYH", "7;1,234;2.50", "!1"},                  // 1234 m
        {"NXYH", "7  619801.70 118.97", "!1"},           // two blanks stand for X
        {"NKXY", "7 k 0.30 494033.81 619801.70", "!1"},  // not at 0.30
        {"NKYXH", "12  500.25 600.25 7.10", "12/ 600.25 500.25 7.1|"},
        {"KNXYH", "OSP 7 1.25 2.50 3.75\n    8 100.25 200.50 3.75",
         "7/OSP 1.25 2.5 3.75|!2"},  // not 100.25 at X = 200.5
        {"NXYH", "Nr\tH\tKod\n7\t3.75\tOSP", "!1!2"},
        {"NXYK", "Nr   X    Y\n7   1.25 2.50 stary dąb", "7/stary dąb 1.25 2.5 -|"},
        {"KNXYH", "Razem: 5\nDziałka 123/4\nOSP 7 1.25 2.50 3.75", "7/OSP 1.25 2.5 3.75|"},
        {"NXYH", "7 1.25 2.50 0.012 0.015 0.019", "7/ 1.25 2.5 0.012|!"},                   // mean errors
        {"NXYH", "1 101 1.25 2.50\n2 102 1.25 2.50", "1/ 101 1.25 2.5|2/ 102 1.25 2.5|!"},  // ordinals
        {"NXYHK", "Nr X Y H Kod mp\n7 1.25 2.50 3.75 OSP 0.01", "7/OSP 1.25 2.5 3.75|"},
        {"NXYH", "* Nr X Y H\n7 1.25 2.50 3.75", "7/ 1.25 2.5 3.75|"},
        {"NXYH", "Nr X Y mp\n7 1.25 2.50 0.012", "!17/ 1.25 2.5 0.012|"},
        {"NXYH", "Nr;X;Y;Kod\n7;1.25;2.50;211", "!17/ 1.25 2.5 211|"},
        {"NXYHK", "7 1.25 2.50 3.75 118.97 117.20", "7/118.97 117.20 1.25 2.5 3.75|"},
        // A spreadsheet leaves out the decimals of whole metres.
        {"NXYH", "Nr;X;Y;H;Kod;mp\n7;5796219;7483453,25;119;OSP;0,01", "7/ 5796219 7483453.25 119|"},
        {"NXY", "7;5796219;7483453,25;118,97", "7/ 5796219 7483453.25 -|"},
        {"NXYH", "Lp;Nr;X;Y;H\n1;7;1,25;2,50;3,75", "!11/ 7 1.25 2.5|"},
        {"NXYHK", "7,\"1,25\",\"2,50\",\"3,75\",\"dąb, stary\"", "7/dąb, stary 1.25 2.5 3.75|", DecimalMark::Comma},
    };
    for (const auto& c : cases) EXPECT_EQ(Read({.columns = c.columns, .mark = c.mark}, c.text), c.points) << c.text;
}

TEST(PointTitles, TellTheColumns) {
    const struct {
        const char *titles, *columns;
    } cases[] = {
        {"Nr punktu granicznego;X;Y;Wys. norm.", "NXYH"},
        {"Lp.;Słupek;X;Y", "PNXY"},
        {"Nr;X;Y;H;Nazwa", "NXYHK"},
        {"Point ID;Easting;Northing;Ortho. Height;Code", "NYXHK"},
        {"Point;X (Easting);Y (Northing);Antenna Height", "NYX?"},
        {"Name;B;L;H;N;E;Z", "NPPPXYH"},
        {"Name;Grid Northing (m);Grid Easting (m);Elevation (m)", "NXYH"},
        {"Nr reperu;H", "NH"},
        {"Nr;X;Y;Wysokość n.p.m.", "NXYH"},
        {"Nr;Współrzędna X;Współrzędna Y;Wysokość H [m]", "NXYH"},
        {"Nr;wspX;wspY;H", "NXYH"},
        {"Nr;aX;aY;H", ""},
        {"PointID;Easting;Northing;OrthoHeight;FeatureCode", "NYXHK"},
        {"Nr;mX;X;mY;Y", "N?X?Y"},
        {"id;nr;x;y", "PNXY"},
        {";x;y", "NXY"},
        {"Hektometr;X;Y;H", "NXYH"},
        {"Nr;X;Y;Wysokość nad poziomem morza", "NXYH"},
        {"Nr;X;Y;Hnorm", "NXYH"},
        {"Nr;X;Y;Hkr86", "NXYH"},
        {"Nr;X;Y;Hproj", "NXYH"},
        {"Nr;X;Y;H proj.;H pom.", "NXYhh"},
        {"Nr;X;Y;H anteny", "NXYh"},
        {"Nr;X;Y;H;HRMS", "NXYH?"},
        {"Punkt-Nr.;Rechtswert;Hochwert;Höhe", "NYXH"},
        {"fid;nr;xcoord;ycoord", "PNYX"},
        {"Nr;Y lokalne;X lokalne;H;Kod obiektu", "NYXHK"},
        {"Nr;X lokalne;Y lokalne;X 2000;Y 2000", "N??XY"},
        {"Nr;X proj.;Y proj.;X pom.;Y pom.", ""},
    };
    for (const auto& c : cases) {
        std::vector<std::string_view> titles;
        for (std::string_view rest = c.titles; titles.empty() || !rest.empty();) {
            titles.push_back(rest.substr(0, rest.find(';')));
            rest.remove_prefix(std::min(titles.back().size() + 1, rest.size()));
        }
        EXPECT_EQ(ColumnsByTitles(titles), c.columns) << c.titles;
    }
}
