<?xml version="1.0" encoding="UTF-8"?>
<g:FeatureCollection g:id="all" xmlns:g="http://www.opengis.net/gml/3.2" xmlns:l="http://www.w3.org/1999/xlink"
 xmlns:e="ewidencjaGruntowIBudynkow:1.0" xmlns:t="bazaDanychObiektowTopograficznych500:1.0"
 xmlns:s="geodezyjnaEwidencjaSieciUzbrojeniaTerenu:1.0">
<g:featureMembers>
<e:EGB_Budynek g:id="B1"><e:idIIP><e:EGB_IdentyfikatorIIP><e:lokalnyId>00000000-0000-0000-0000-000000000001</e:lokalnyId><e:przestrzenNazw>PL.PZGiK.12.EGiB</e:przestrzenNazw><e:wersjaId>2022-03-04T10:00:00</e:wersjaId></e:EGB_IdentyfikatorIIP></e:idIIP>
<e:startObiekt>2022-03-04T10:00:00</e:startObiekt><e:startWersjaObiekt>2022-03-04T10:00:00</e:startWersjaObiekt>
<e:idBudynku>120101_1.0001.1_BUD</e:idBudynku>
<e:geometria><g:MultiSurface g:id="g5"><g:surfaceMember><g:Polygon g:id="g1" srsName="http://www.opengis.net/def/crs/EPSG/0/2178" srsDimension="3"><g:exterior><g:LinearRing><g:posList>5800000.000 7500000.000 210.00 5800000.000 7500020.125 212.00 5800020.125 7500020.125 214.00 5800020.125 7500000.000 216.00 5800000.000 7500000.000 210.00</g:posList></g:LinearRing></g:exterior>
<g:interior><g:LinearRing><g:posList>5800002.000 7500002.000 210.00 5800002.000 7500005.000 212.00 5800005.000 7500005.000 214.00 5800005.000 7500002.000 216.00 5800002.000 7500002.000 210.00</g:posList></g:LinearRing></g:interior></g:Polygon></g:surfaceMember>
<g:surfaceMember><g:Polygon g:id="g4"><g:exterior><g:Ring><g:curveMember><g:Curve g:id="g2"><g:segments><g:LineStringSegment><g:posList>5800000.000 7500030.000 5800000.000 7500050.000</g:posList></g:LineStringSegment>
<g:Arc><g:posList>5800000.000 7500050.000 5800004.500 7500053.250 5800020.000 7500050.000</g:posList></g:Arc>
<g:LineStringSegment><g:posList>5800020.000 7500050.000 5800020.000 7500030.000 5800000.000 7500030.000</g:posList></g:LineStringSegment></g:segments></g:Curve></g:curveMember></g:Ring></g:exterior>
<g:interior><g:Ring><g:curveMember><g:Curve g:id="g3"><g:segments><g:ArcString><g:posList>5800010.000 7500035.000 5800012.000 7500037.000 5800010.000 7500039.000 5800008.000 7500037.000 5800010.000 7500035.000</g:posList></g:ArcString></g:segments></g:Curve></g:curveMember></g:Ring></g:interior></g:Polygon></g:surfaceMember></g:MultiSurface></e:geometria>
<e:rodzajWgKST>m</e:rodzajWgKST>
<e:liczbaKondygnacjiNadziemnych>2</e:liczbaKondygnacjiNadziemnych>
<e:liczbaKondygnacjiPodziemnych>0</e:liczbaKondygnacjiPodziemnych>
<e:powZabudowy uom="m2">84</e:powZabudowy>
<e:dodatkoweInformacje>a;(&amp; \P "%s" %%d ^J {x} 'q' ŻÓŁĆ € Київ 😀	KOD=X;LINK=1)  koniecObiekt=1</e:dodatkoweInformacje>
<e:dzialkaZabudowana l:href="#ABC"/>
<e:adresBudynku l:href="#adres"/>
<e:adresBudynku l:href="#brama"/></e:EGB_Budynek>

<e:PrezentacjaGraficzna g:id="p1">
<e:etykieta><e:Etykieta>
<e:geometria><g:Point g:id="g6"><g:pos>5800010.000 7500010.000</g:pos></g:Point></e:geometria>
<e:justyfikacja>5</e:justyfikacja>
<e:katObrotu>-0.7</e:katObrotu></e:Etykieta></e:etykieta>
<e:etykieta><e:Etykieta>
<e:geometria><g:Point g:id="g7"><g:pos>5800001.000 7500012.000</g:pos></g:Point></e:geometria>
<e:justyfikacja>1</e:justyfikacja>
<e:tekst>Żółć; (a) \P %%d &amp;</e:tekst></e:Etykieta></e:etykieta>
<e:obiektPrzedstawiany l:href="#B1"/></e:PrezentacjaGraficzna>

<e:EGB_AdresNieruchomosci g:id="adres"><e:idIIP><e:EGB_IdentyfikatorIIP><e:lokalnyId>00000000-0000-0000-0000-000000000002</e:lokalnyId><e:przestrzenNazw>PL.PZGiK.12.EGiB</e:przestrzenNazw><e:wersjaId>2022-03-04T10:00:00</e:wersjaId></e:EGB_IdentyfikatorIIP></e:idIIP>
<e:startObiekt>2022-03-04T10:00:00</e:startObiekt><e:startWersjaObiekt>2022-03-04T10:00:00</e:startWersjaObiekt>
<e:nazwaMiejscowosci>Łódź</e:nazwaMiejscowosci>
<e:idMiejscowosci>0957650</e:idMiejscowosci>
<e:numerPorzadkowy>7a</e:numerPorzadkowy></e:EGB_AdresNieruchomosci>

<e:EGB_AdresNieruchomosci g:id="brama"><e:idIIP><e:EGB_IdentyfikatorIIP><e:lokalnyId>00000000-0000-0000-0000-000000000019</e:lokalnyId><e:przestrzenNazw>PL.PZGiK.12.EGiB</e:przestrzenNazw><e:wersjaId>2022-03-04T10:00:00</e:wersjaId></e:EGB_IdentyfikatorIIP></e:idIIP>
<e:startObiekt>2022-03-04T10:00:00</e:startObiekt><e:startWersjaObiekt>2022-03-04T10:00:00</e:startWersjaObiekt>
<e:nazwaMiejscowosci>Łódź</e:nazwaMiejscowosci>
<e:idMiejscowosci>0957650</e:idMiejscowosci>
<e:numerPorzadkowy>7b</e:numerPorzadkowy>
<e:geometria><g:Point g:id="g45"><g:pos>5800310.000 7500010.000</g:pos></g:Point></e:geometria></e:EGB_AdresNieruchomosci>

<e:EGB_OsobaFizyczna g:id="osoba"><e:idIIP><e:EGB_IdentyfikatorIIP><e:lokalnyId>00000000-0000-0000-0000-000000000003</e:lokalnyId><e:przestrzenNazw>PL.PZGiK.12.EGiB</e:przestrzenNazw><e:wersjaId>2022-03-04T10:00:00</e:wersjaId></e:EGB_IdentyfikatorIIP></e:idIIP>
<e:startObiekt>2022-03-04T10:00:00</e:startObiekt><e:startWersjaObiekt>2022-03-04T10:00:00</e:startWersjaObiekt>
<e:pierwszeImie>Józef</e:pierwszeImie>
<e:pierwszyCzlonNazwiska>d'Arc</e:pierwszyCzlonNazwiska>
<e:plec>1</e:plec>
<e:status>1</e:status></e:EGB_OsobaFizyczna>

<t:OT_Ogrodzenia g:id="plot"><t:idIIP><t:OT_IdentyfikatorIIP><t:lokalnyId>00000000-0000-0000-0000-000000000004</t:lokalnyId><t:przestrzenNazw>PL.PZGiK.12.BDOT500</t:przestrzenNazw><t:wersjaId>2022-03-04T10:00:00</t:wersjaId></t:OT_IdentyfikatorIIP></t:idIIP>
<t:startObiekt>2022-03-04T10:00:00</t:startObiekt><t:startWersjaObiekt>2022-03-04T10:00:00</t:startWersjaObiekt><t:zrodlo>O</t:zrodlo>
<t:informacjaDodatkowa>długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; długi opis; koniec</t:informacjaDodatkowa>
<t:geometria><g:MultiCurve g:id="g11"><g:curveMember><g:LineString g:id="g8"><g:posList>5800030.000 7500000.000
5800030.000 7500010.000
5800040.000 7500010.000
5800030.000 7500000.000</g:posList></g:LineString></g:curveMember>
<g:curveMember><g:LineString g:id="g9"><g:posList>5800031.000 7500007.000
5800031.000 7500009.000
5800033.000 7500009.000
5800031.000 7500007.000</g:posList></g:LineString></g:curveMember>
<g:curveMember><g:Curve g:id="g10"><g:segments><g:Arc><g:posList>5800030.000 7500020.000 5800032.000 7500021.000 5800030.000 7500026.000</g:posList></g:Arc></g:segments></g:Curve></g:curveMember></g:MultiCurve></t:geometria>
<t:rodzajOgrodzenia>o</t:rodzajOgrodzenia></t:OT_Ogrodzenia>

<t:OT_Ogrodzenia g:id="stary"><t:idIIP><t:OT_IdentyfikatorIIP><t:lokalnyId>00000000-0000-0000-0000-000000000005</t:lokalnyId><t:przestrzenNazw>PL.PZGiK.12.BDOT500</t:przestrzenNazw><t:wersjaId>2022-03-04T10:00:00</t:wersjaId></t:OT_IdentyfikatorIIP></t:idIIP>
<t:startObiekt>2022-03-04T10:00:00</t:startObiekt><t:startWersjaObiekt>2022-03-04T10:00:00</t:startWersjaObiekt><t:koniecObiekt>2023-01-01T00:00:00</t:koniecObiekt><t:zrodlo>O</t:zrodlo>
<t:geometria><g:MultiCurve g:id="g14"><g:curveMember><g:LineString g:id="g12"><g:posList>5800045.000 7500000.000
5800045.000 7500010.000
5800045.000 7500010.000
5800046.000 7500020.000</g:posList></g:LineString></g:curveMember>
<g:curveMember><g:LineString g:id="g13"><g:posList>5800046.000 7500020.000
5800045.000 7500030.000</g:posList></g:LineString></g:curveMember></g:MultiCurve></t:geometria>
<t:rodzajOgrodzenia>o</t:rodzajOgrodzenia></t:OT_Ogrodzenia>

<t:OT_Budowle g:id="zbiornik"><t:idIIP><t:OT_IdentyfikatorIIP><t:lokalnyId>00000000-0000-0000-0000-000000000006</t:lokalnyId><t:przestrzenNazw>PL.PZGiK.12.BDOT500</t:przestrzenNazw><t:wersjaId>2022-03-04T10:00:00</t:wersjaId></t:OT_IdentyfikatorIIP></t:idIIP>
<t:startObiekt>2022-03-04T10:00:00</t:startObiekt><t:startWersjaObiekt>2022-03-04T10:00:00</t:startWersjaObiekt><t:zrodlo>O</t:zrodlo>
<t:geometria><g:Polygon g:id="g16"><g:exterior><g:LinearRing><g:posList>5800000.000 7500055.000 5800000.000 7500075.000 5800020.000 7500075.000 5800020.000 7500055.000 5800000.000 7500055.000</g:posList></g:LinearRing></g:exterior>
<g:interior><g:Ring><g:curveMember><g:Curve g:id="g15"><g:segments><g:Circle><g:posList>5800010.000 7500060.000 5800015.000 7500065.000 5800010.000 7500070.000</g:posList></g:Circle></g:segments></g:Curve></g:curveMember></g:Ring></g:interior></g:Polygon></t:geometria>
<t:rodzajBudowli>z</t:rodzajBudowli></t:OT_Budowle>

<t:OT_Budowle g:id="komin"><t:idIIP><t:OT_IdentyfikatorIIP><t:lokalnyId>00000000-0000-0000-0000-000000000007</t:lokalnyId><t:przestrzenNazw>PL.PZGiK.12.BDOT500</t:przestrzenNazw><t:wersjaId>2022-03-04T10:00:00</t:wersjaId></t:OT_IdentyfikatorIIP></t:idIIP>
<t:startObiekt>2022-03-04T10:00:00</t:startObiekt><t:startWersjaObiekt>2022-03-04T10:00:00</t:startWersjaObiekt><t:zrodlo>O</t:zrodlo>
<t:geometria><g:Polygon g:id="g18"><g:exterior><g:Ring><g:curveMember><g:Curve g:id="g17"><g:segments><g:Circle><g:posList>5800010.000 7500080.001 5800013.100 7500083.337 5800010.000 7500086.250</g:posList></g:Circle></g:segments></g:Curve></g:curveMember></g:Ring></g:exterior></g:Polygon></t:geometria>
<t:rodzajBudowli>k</t:rodzajBudowli></t:OT_Budowle>

<t:OT_Wody g:id="staw"><t:idIIP><t:OT_IdentyfikatorIIP><t:lokalnyId>00000000-0000-0000-0000-000000000008</t:lokalnyId><t:przestrzenNazw>PL.PZGiK.12.BDOT500</t:przestrzenNazw><t:wersjaId>2022-03-04T10:00:00</t:wersjaId></t:OT_IdentyfikatorIIP></t:idIIP>
<t:startObiekt>2022-03-04T10:00:00</t:startObiekt><t:startWersjaObiekt>2022-03-04T10:00:00</t:startWersjaObiekt><t:zrodlo>O</t:zrodlo>
<t:geometria><g:MultiSurface g:id="g21"><g:surfaceMember><g:Polygon g:id="g19"><g:exterior><g:LinearRing><g:posList>5800000.000 7500100.000 5800000.000 7500110.000 5800010.000 7500110.000 5800010.000 7500100.000 5800000.000 7500100.000</g:posList></g:LinearRing></g:exterior></g:Polygon></g:surfaceMember>
<g:surfaceMember><g:Polygon g:id="g20"><g:exterior><g:LinearRing><g:posList>5800000.000 7500120.000 5800000.000 7500130.000 5800010.000 7500130.000 5800010.000 7500120.000 5800000.000 7500120.000</g:posList></g:LinearRing></g:exterior>
<g:interior><g:LinearRing><g:posList>5800002.000 7500122.000 5800002.000 7500124.000 5800004.000 7500124.000 5800004.000 7500122.000 5800002.000 7500122.000</g:posList></g:LinearRing></g:interior></g:Polygon></g:surfaceMember></g:MultiSurface></t:geometria>
<t:rodzajObiektu>s</t:rodzajObiektu>
<t:nazwaWlasna>Staw „Żabi” (mały)</t:nazwaWlasna></t:OT_Wody>

<t:PrezentacjaGraficzna g:id="p2">
<t:etykieta><t:Etykieta>
<t:geometria><g:Point g:id="g22"><g:pos>5800005.000 7500105.000</g:pos></g:Point></t:geometria>
<t:justyfikacja>9</t:justyfikacja>
<t:odnosnik><g:Point g:id="g23"><g:pos>5800001.000 7500101.000</g:pos></g:Point></t:odnosnik></t:Etykieta></t:etykieta>
<t:obiektPrzedstawiany l:href="#staw"/></t:PrezentacjaGraficzna>

<t:OT_Skarpa g:id="skarpa"><t:idIIP><t:OT_IdentyfikatorIIP><t:lokalnyId>00000000-0000-0000-0000-000000000009</t:lokalnyId><t:przestrzenNazw>PL.PZGiK.12.BDOT500</t:przestrzenNazw><t:wersjaId>2022-03-04T10:00:00</t:wersjaId></t:OT_IdentyfikatorIIP></t:idIIP>
<t:startObiekt>2022-03-04T10:00:00</t:startObiekt><t:startWersjaObiekt>2022-03-04T10:00:00</t:startWersjaObiekt><t:zrodlo>O</t:zrodlo>
<t:geometria><g:Polygon g:id="g24"><g:exterior><g:LinearRing><g:posList>5800060.000 7500000.000 5800065.000 7500000.000 5800066.000 7500020.000 5800060.000 7500020.000 5800060.000 7500000.000</g:posList></g:LinearRing></g:exterior></g:Polygon></t:geometria>
<t:rodzajSkarpy>u</t:rodzajSkarpy>
<t:poczatekGorySkarpy><g:Point g:id="g25"><g:pos>5800065.000 7500000.000</g:pos></g:Point></t:poczatekGorySkarpy>
<t:koniecGorySkarpy><g:Point g:id="g26"><g:pos>5800066.000 7500020.000</g:pos></g:Point></t:koniecGorySkarpy></t:OT_Skarpa>

<t:OT_ZagospodarowanieTerenu g:id="drzewo"><t:idIIP><t:OT_IdentyfikatorIIP><t:lokalnyId>00000000-0000-0000-0000-000000000010</t:lokalnyId><t:przestrzenNazw>PL.PZGiK.12.BDOT500</t:przestrzenNazw><t:wersjaId>2022-03-04T10:00:00</t:wersjaId></t:OT_IdentyfikatorIIP></t:idIIP>
<t:startObiekt>2022-03-04T10:00:00</t:startObiekt><t:startWersjaObiekt>2022-03-04T10:00:00</t:startWersjaObiekt><t:zrodlo>O</t:zrodlo>
<t:geometria><g:MultiPoint g:id="g28"><g:pointMember><g:Point g:id="g27"><g:pos>5800060.000 7500040.000</g:pos></g:Point></g:pointMember></g:MultiPoint></t:geometria>
<t:rodzajObiektu>z</t:rodzajObiektu></t:OT_ZagospodarowanieTerenu>

<s:GES_PrzewodWodociagowy g:id="woda"><s:idIIP><s:GES_IdentyfikatorIIP><s:lokalnyId>00000000-0000-0000-0000-000000000011</s:lokalnyId><s:przestrzenNazw>PL.PZGiK.12.GESUT</s:przestrzenNazw><s:wersjaId>2022-03-04T10:00:00</s:wersjaId></s:GES_IdentyfikatorIIP></s:idIIP>
<s:startObiekt>2022-03-04T10:00:00</s:startObiekt><s:startWersjaObiekt>2022-03-04T10:00:00</s:startWersjaObiekt><s:zrodlo>O</s:zrodlo>
<s:status>i</s:status>
<s:rzednaObiektu l:href="#r1"/>
<s:rzednaObiektu l:href="#r2"/>
<s:geometria><g:LineString g:id="g29" srsDimension="3"><g:posList>5799995.000 7500000.000 208.00
5799994.500 7500020.000 210.00
5799993.000 7500040.000 212.00</g:posList></g:LineString></s:geometria>
<s:srednica>110</s:srednica></s:GES_PrzewodWodociagowy>

<s:PrezentacjaGraficzna g:id="p3">
<s:etykieta><s:Etykieta>
<s:geometria><g:Point g:id="g30"><g:pos>5799995.000 7500010.000</g:pos></g:Point></s:geometria>
<s:katObrotu>6.2</s:katObrotu></s:Etykieta></s:etykieta>
<s:obiektPrzedstawiany l:href="#woda"/></s:PrezentacjaGraficzna>

<s:GES_PrzewodWodociagowy g:id="luk"><s:idIIP><s:GES_IdentyfikatorIIP><s:lokalnyId>00000000-0000-0000-0000-000000000012</s:lokalnyId><s:przestrzenNazw>PL.PZGiK.12.GESUT</s:przestrzenNazw><s:wersjaId>2022-03-04T10:00:00</s:wersjaId></s:GES_IdentyfikatorIIP></s:idIIP>
<s:startObiekt>2022-03-04T10:00:00</s:startObiekt><s:startWersjaObiekt>2022-03-04T10:00:00</s:startWersjaObiekt><s:zrodlo>O</s:zrodlo>
<s:status>i</s:status>
<s:geometria><g:Curve g:id="g31"><g:segments><g:Arc><g:posList>5799980.000 7500000.000 5799990.000 7500010.000 5799980.000 7500020.000</g:posList></g:Arc></g:segments></g:Curve></s:geometria></s:GES_PrzewodWodociagowy>

<s:PrezentacjaGraficzna g:id="p6">
<s:etykieta><s:Etykieta>
<s:geometria><g:Point g:id="g46"><g:pos>5799980.000 7500170.000</g:pos></g:Point></s:geometria></s:Etykieta></s:etykieta>
<s:obiektPrzedstawiany l:href="#luk"/></s:PrezentacjaGraficzna>

<s:GES_PrzewodWodociagowy g:id="petla"><s:idIIP><s:GES_IdentyfikatorIIP><s:lokalnyId>00000000-0000-0000-0000-000000000013</s:lokalnyId><s:przestrzenNazw>PL.PZGiK.12.GESUT</s:przestrzenNazw><s:wersjaId>2022-03-04T10:00:00</s:wersjaId></s:GES_IdentyfikatorIIP></s:idIIP>
<s:startObiekt>2022-03-04T10:00:00</s:startObiekt><s:startWersjaObiekt>2022-03-04T10:00:00</s:startWersjaObiekt><s:zrodlo>O</s:zrodlo>
<s:status>p</s:status>
<s:geometria><g:LineString g:id="g32"><g:posList>5799980.000 7500030.000
5799980.000 7500040.000
5799970.000 7500040.000
5799980.000 7500030.000</g:posList></g:LineString></s:geometria></s:GES_PrzewodWodociagowy>

<s:GES_Rzedna g:id="r1"><s:idIIP><s:GES_IdentyfikatorIIP><s:lokalnyId>00000000-0000-0000-0000-000000000014</s:lokalnyId><s:przestrzenNazw>PL.PZGiK.12.GESUT</s:przestrzenNazw><s:wersjaId>2022-03-04T10:00:00</s:wersjaId></s:GES_IdentyfikatorIIP></s:idIIP>
<s:startObiekt>2022-03-04T10:00:00</s:startObiekt><s:startWersjaObiekt>2022-03-04T10:00:00</s:startWersjaObiekt><s:zrodlo>O</s:zrodlo>
<s:geometria><g:Point g:id="g33"><g:pos>5799995.000 7500000.000 208.00</g:pos></g:Point></s:geometria>
<s:rzednaGory>208.00</s:rzednaGory></s:GES_Rzedna>

<s:PrezentacjaGraficzna g:id="p4">
<s:katObrotu>1.25</s:katObrotu>
<s:etykieta><s:Etykieta>
<s:geometria><g:Point g:id="g34"><g:pos>5799997.000 7500001.000</g:pos></g:Point></s:geometria>
<s:justyfikacja>1</s:justyfikacja>
<s:odnosnik><g:Point g:id="g35"><g:pos>5799995.000 7500000.000</g:pos></g:Point></s:odnosnik></s:Etykieta></s:etykieta>
<s:obiektPrzedstawiany l:href="#r1"/></s:PrezentacjaGraficzna>

<s:GES_Rzedna g:id="r2"><s:idIIP><s:GES_IdentyfikatorIIP><s:lokalnyId>00000000-0000-0000-0000-000000000015</s:lokalnyId><s:przestrzenNazw>PL.PZGiK.12.GESUT</s:przestrzenNazw><s:wersjaId>2022-03-04T10:00:00</s:wersjaId></s:GES_IdentyfikatorIIP></s:idIIP>
<s:startObiekt>2022-03-04T10:00:00</s:startObiekt><s:startWersjaObiekt>2022-03-04T10:00:00</s:startWersjaObiekt><s:zrodlo>O</s:zrodlo>
<s:geometria><g:Point g:id="g36"><g:pos>5799993.000 7500040.000</g:pos></g:Point></s:geometria>
<s:rzednaGory>212.00</s:rzednaGory>
<s:rzednaDolu>211.10</s:rzednaDolu></s:GES_Rzedna>

<s:PrezentacjaGraficzna g:id="p5">
<s:etykieta><s:Etykieta>
<s:geometria><g:Point g:id="g37"><g:pos>5799995.000 7500041.000</g:pos></g:Point></s:geometria></s:Etykieta></s:etykieta>
<s:etykieta><s:Etykieta>
<s:geometria><g:Point g:id="g38"><g:pos>5799992.000 7500041.000</g:pos></g:Point></s:geometria></s:Etykieta></s:etykieta>
<s:obiektPrzedstawiany l:href="#r2"/></s:PrezentacjaGraficzna>

<t:OT_Wody g:id="pusty"><t:idIIP><t:OT_IdentyfikatorIIP><t:lokalnyId>00000000-0000-0000-0000-000000000016</t:lokalnyId><t:przestrzenNazw>PL.PZGiK.12.BDOT500</t:przestrzenNazw><t:wersjaId>2022-03-04T10:00:00</t:wersjaId></t:OT_IdentyfikatorIIP></t:idIIP>
<t:startObiekt>2022-03-04T10:00:00</t:startObiekt><t:startWersjaObiekt>2022-03-04T10:00:00</t:startWersjaObiekt><t:zrodlo>O</t:zrodlo>
<t:informacjaDodatkowa> spacja </t:informacjaDodatkowa>
<t:geometria><g:MultiGeometry g:id="g42"><g:geometryMember><g:Point g:id="g39"><g:pos>5800100.000 7500000.000</g:pos></g:Point></g:geometryMember>
<g:geometryMember><g:LineString g:id="g40"><g:posList>5800100.000 7500001.000
5800100.000 7500005.000</g:posList></g:LineString></g:geometryMember>
<g:geometryMember><g:Polygon g:id="g41"><g:exterior><g:LinearRing><g:posList>5800100.000 7500010.000 5800100.000 7500015.000 5800105.000 7500015.000 5800105.000 7500010.000 5800100.000 7500010.000</g:posList></g:LinearRing></g:exterior>
<g:interior><g:LinearRing><g:posList>5800101.000 7500011.000 5800101.000 7500012.000 5800102.000 7500012.000 5800102.000 7500011.000 5800101.000 7500011.000</g:posList></g:LinearRing></g:interior></g:Polygon></g:geometryMember></g:MultiGeometry></t:geometria>
<t:rodzajObiektu>p</t:rodzajObiektu></t:OT_Wody>

<t:OT_Wody g:id="plaski"><t:idIIP><t:OT_IdentyfikatorIIP><t:lokalnyId>00000000-0000-0000-0000-000000000017</t:lokalnyId><t:przestrzenNazw>PL.PZGiK.12.BDOT500</t:przestrzenNazw><t:wersjaId>2022-03-04T10:00:00</t:wersjaId></t:OT_IdentyfikatorIIP></t:idIIP>
<t:startObiekt>2022-03-04T10:00:00</t:startObiekt><t:startWersjaObiekt>2022-03-04T10:00:00</t:startWersjaObiekt><t:zrodlo>O</t:zrodlo>
<t:informacjaDodatkowa></t:informacjaDodatkowa>
<t:geometria><g:Curve g:id="g43"><g:segments><g:Arc><g:posList>5800120.000 7500000.000 5800120.001 7500050.000 5800120.000 7500100.000</g:posList></g:Arc>
<g:LineStringSegment><g:posList>5800120.000 7500100.000 5800120.000 7500100.002</g:posList></g:LineStringSegment></g:segments></g:Curve></t:geometria>
<t:rodzajObiektu>m</t:rodzajObiektu></t:OT_Wody>

<t:OT_Wody g:id="plaski2"><t:idIIP><t:OT_IdentyfikatorIIP><t:lokalnyId>00000000-0000-0000-0000-000000000018</t:lokalnyId><t:przestrzenNazw>PL.PZGiK.12.BDOT500</t:przestrzenNazw><t:wersjaId>2022-03-04T10:00:00</t:wersjaId></t:OT_IdentyfikatorIIP></t:idIIP>
<t:startObiekt>2022-03-04T10:00:00</t:startObiekt><t:startWersjaObiekt>2022-03-04T10:00:00</t:startWersjaObiekt><t:zrodlo>O</t:zrodlo>
<t:informacjaDodatkowa>a\</t:informacjaDodatkowa>
<t:geometria><g:Curve g:id="g44"><g:segments><g:Arc><g:posList>5800130.000 7500000.000 5800130.000 7500010.000 5800135.000 7500005.000</g:posList></g:Arc></g:segments></g:Curve></t:geometria>
<t:rodzajObiektu>m</t:rodzajObiektu></t:OT_Wody>
</g:featureMembers>
</g:FeatureCollection>
