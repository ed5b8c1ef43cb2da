<?xml version="1.0" encoding="UTF-8"?>
<gml:FeatureCollection gml:id="all" xmlns:gml="http://www.opengis.net/gml/3.2" xmlns:xlink="http://www.w3.org/1999/xlink"
 xmlns:xsi="http://www.w3.org/2001/XMLSchema-instance"
 xmlns:egb="ewidencjaGruntowIBudynkow:1.0"
 xmlns:ot="bazaDanychObiektowTopograficznych500:1.0"
 xmlns:ges="geodezyjnaEwidencjaSieciUzbrojeniaTerenu:1.0"
 xmlns:gmd="http://www.isotc211.org/2005/gmd">
<gml:description>Ukl.Geod.</gml:description>
<gml:featureMember><egb:EGB_DzialkaEwidencyjna gml:id="PL.PZGiK.12.EGiB_00000000-0000-0000-0000-000000000001_2022-03-04T10-00-00">
  <egb:idIIP><egb:EGB_IdentyfikatorIIP><egb:lokalnyId>00000000-0000-0000-0000-000000000001</egb:lokalnyId><egb:przestrzenNazw>PL.PZGiK.12.EGiB</egb:przestrzenNazw><egb:wersjaId>2022-03-04T10:00:00</egb:wersjaId></egb:EGB_IdentyfikatorIIP></egb:idIIP>
  <egb:startObiekt>2022-03-04T10:00:00</egb:startObiekt>
  <egb:startWersjaObiekt>2022-03-04T10:00:00</egb:startWersjaObiekt>
  <egb:operatTechniczny2 xlink:href="#operat"/>
  <egb:idDzialki>120101_1.0001.15/2</egb:idDzialki>
  <egb:geometria><gml:Polygon gml:id="g2"><gml:exterior><gml:Ring><gml:curveMember><gml:Curve gml:id="g1"><gml:segments><gml:LineStringSegment><gml:posList>5800000.000 7500000.000 5800000.000 7500040.123</gml:posList></gml:LineStringSegment>
<gml:ArcString><gml:posList>5800000.000 7500040.123 5800009.250 7500044.500 5800040.000 7500040.123</gml:posList></gml:ArcString>
<gml:LineStringSegment><gml:posList>5800040.000 7500040.123 5800040.000 7500000.000 5800000.000 7500000.000</gml:posList></gml:LineStringSegment></gml:segments></gml:Curve></gml:curveMember></gml:Ring></gml:exterior>
<gml:interior><gml:LinearRing><gml:posList>5800002.000 7500002.000 5800002.000 7500005.000 5800005.000 7500005.000 5800005.000 7500002.000 5800002.000 7500002.000</gml:posList></gml:LinearRing></gml:interior></gml:Polygon></egb:geometria>
  <egb:numerKW>KR1/1</egb:numerKW>
  <egb:numerKW>KR1/2</egb:numerKW>
  <egb:poleEwidencyjne uom="ha">0.1600</egb:poleEwidencyjne>
  <egb:dokladnoscReprezentacjiPola>1</egb:dokladnoscReprezentacjiPola>
  <egb:klasouzytek><egb:EGB_Klasouzytek><egb:OFU>R</egb:OFU><egb:powierzchnia uom="ha">0.16</egb:powierzchnia></egb:EGB_Klasouzytek></egb:klasouzytek>
  <egb:dodatkoweInformacje>(a=1); b|c &amp; &lt;d&gt; "żółć" $geom #$7C egb:x&#10;druga linia</egb:dodatkoweInformacje>
  <egb:JRG2 xlink:href="#poza_plikiem"/>
  <egb:punktGranicyDzialki xlink:href="#pg1"/>
  <egb:punktGranicyDzialki xlink:href="#pg2"/>
  <egb:punktGranicyDzialki xlink:href="#pg3"/>
  <egb:lokalizacjaDzialki xlink:href="#obreb"/>
</egb:EGB_DzialkaEwidencyjna></gml:featureMember>
<gml:featureMember><egb:PrezentacjaGraficzna gml:id="p4">
  <egb:kodObiektu>EGDE</egb:kodObiektu>
  <egb:etykieta><egb:Etykieta>
  <egb:geometria><gml:Point gml:id="g3"><gml:pos>5800030.000 7500020.000</gml:pos></gml:Point></egb:geometria>
  <egb:justyfikacja>5</egb:justyfikacja>
  <egb:katObrotu>0.1234567</egb:katObrotu>
  <egb:parametrPrzeskalowania>0.75</egb:parametrPrzeskalowania>
  <egb:tekst>15/2</egb:tekst>
  <egb:nazwaAtrybutu>idDzialki</egb:nazwaAtrybutu></egb:Etykieta></egb:etykieta>
  <egb:obiektPrzedstawiany xlink:href="#PL.PZGiK.12.EGiB_00000000-0000-0000-0000-000000000001_2022-03-04T10-00-00"/>
</egb:PrezentacjaGraficzna></gml:featureMember>
<gml:featureMember><egb:EGB_OperatTechniczny gml:id="operat">
  <egb:idIIP><egb:EGB_IdentyfikatorIIP><egb:lokalnyId>00000000-0000-0000-0000-000000000002</egb:lokalnyId><egb:przestrzenNazw>PL.PZGiK.12.EGiB</egb:przestrzenNazw><egb:wersjaId>2022-03-04T10:00:00</egb:wersjaId></egb:EGB_IdentyfikatorIIP></egb:idIIP>
  <egb:startObiekt>2022-03-04T10:00:00</egb:startObiekt>
  <egb:dataPrzyjeciaDoPZGIK>2022-01-02</egb:dataPrzyjeciaDoPZGIK>
  <egb:dataSporzadzenia>2022-01-01</egb:dataSporzadzenia>
  <egb:identyfikatorOperatuWgPZGIK>P.1201.2022.1</egb:identyfikatorOperatuWgPZGIK>
  <egb:zasobSieciowy><gmd:linkage><gmd:URL>http://example.org/a?b=1&amp;c</gmd:URL></gmd:linkage></egb:zasobSieciowy>
</egb:EGB_OperatTechniczny></gml:featureMember>
<gml:featureMember><egb:EGB_Budynek gml:id="budynek">
  <egb:idIIP><egb:EGB_IdentyfikatorIIP><egb:lokalnyId>00000000-0000-0000-0000-000000000003</egb:lokalnyId><egb:przestrzenNazw>PL.PZGiK.12.EGiB</egb:przestrzenNazw><egb:wersjaId>2022-03-04T10:00:00</egb:wersjaId></egb:EGB_IdentyfikatorIIP></egb:idIIP>
  <egb:startObiekt>2022-03-04T10:00:00</egb:startObiekt>
  <egb:startWersjaObiekt>2022-03-04T10:00:00</egb:startWersjaObiekt>
  <egb:idBudynku>120101_1.0001.1_BUD</egb:idBudynku>
  <egb:geometria><gml:MultiSurface gml:id="g7">
<gml:surfaceMember><gml:Polygon gml:id="g5"><gml:exterior><gml:LinearRing><gml:posList>5800010.000 7500010.000 5800010.000 7500022.000 5800022.000 7500022.000 5800022.000 7500010.000 5800010.000 7500010.000</gml:posList></gml:LinearRing></gml:exterior>
<gml:interior><gml:LinearRing><gml:posList>5800012.000 7500012.000 5800012.000 7500020.000 5800020.000 7500020.000 5800020.000 7500012.000 5800012.000 7500012.000</gml:posList></gml:LinearRing></gml:interior></gml:Polygon></gml:surfaceMember>
<gml:surfaceMember><gml:Polygon gml:id="g6"><gml:exterior><gml:LinearRing><gml:posList>5800014.000 7500014.000 5800014.000 7500016.000 5800016.000 7500016.000 5800016.000 7500014.000 5800014.000 7500014.000</gml:posList></gml:LinearRing></gml:exterior></gml:Polygon></gml:surfaceMember></gml:MultiSurface></egb:geometria>
  <egb:rodzajWgKST>m</egb:rodzajWgKST>
  <egb:liczbaKondygnacjiNadziemnych>2</egb:liczbaKondygnacjiNadziemnych>
  <egb:liczbaKondygnacjiPodziemnych>0</egb:liczbaKondygnacjiPodziemnych>
  <egb:powZabudowy uom="m2">84</egb:powZabudowy>
  <egb:dzialkaZabudowana xlink:href="#PL.PZGiK.12.EGiB_00000000-0000-0000-0000-000000000001_2022-03-04T10-00-00"/>
</egb:EGB_Budynek></gml:featureMember>
<gml:featureMember><egb:PrezentacjaGraficzna gml:id="p9">
  <egb:etykieta><egb:Etykieta>
  <egb:geometria><gml:Point gml:id="g8"><gml:pos>5800011.000 7500011.000</gml:pos></gml:Point></egb:geometria></egb:Etykieta></egb:etykieta>
  <egb:obiektPrzedstawiany xlink:href="#budynek"/>
</egb:PrezentacjaGraficzna></gml:featureMember>
<gml:featureMember><ot:OT_Ogrodzenia gml:id="PL.PZGiK.12.BDOT500_00000000-0000-0000-0000-000000000004_2022-03-04T10-00-00">
  <ot:idIIP><ot:OT_IdentyfikatorIIP><ot:lokalnyId>00000000-0000-0000-0000-000000000004</ot:lokalnyId><ot:przestrzenNazw>PL.PZGiK.12.BDOT500</ot:przestrzenNazw><ot:wersjaId>2022-03-04T10:00:00</ot:wersjaId></ot:OT_IdentyfikatorIIP></ot:idIIP>
  <ot:startObiekt>2022-03-04T10:00:00</ot:startObiekt>
  <ot:startWersjaObiekt>2022-03-04T10:00:00</ot:startWersjaObiekt>
  <ot:zrodlo>O</ot:zrodlo>
  <ot:geometria><gml:MultiCurve gml:id="g12"><gml:curveMember><gml:Curve gml:id="g10"><gml:segments><gml:LineStringSegment><gml:posList>5800050.000 7500000.000 5800050.000 7500005.000</gml:posList></gml:LineStringSegment>
<gml:ArcString><gml:posList>5800050.000 7500005.000 5800053.000 7500008.000 5800050.000 7500011.000</gml:posList></gml:ArcString></gml:segments></gml:Curve></gml:curveMember><gml:curveMember><gml:Curve gml:id="g11"><gml:segments><gml:LineStringSegment><gml:posList>5800050.000 7500020.000 5800050.000 7500030.000</gml:posList></gml:LineStringSegment></gml:segments></gml:Curve></gml:curveMember></gml:MultiCurve></ot:geometria>
  <ot:rodzajOgrodzenia>o</ot:rodzajOgrodzenia>
</ot:OT_Ogrodzenia></gml:featureMember>
<gml:featureMember><ot:PrezentacjaGraficzna gml:id="p15">
  <ot:geometria><gml:Polygon gml:id="g13"><gml:exterior><gml:LinearRing><gml:posList>5800051.000 7500001.000 5800051.000 7500002.000 5800052.000 7500002.000 5800052.000 7500001.000 5800051.000 7500001.000</gml:posList></gml:LinearRing></gml:exterior></gml:Polygon></ot:geometria>
  <ot:etykieta><ot:Etykieta>
  <ot:geometria><gml:Point gml:id="g14"><gml:pos>5800051.000 7500003.000</gml:pos></gml:Point></ot:geometria></ot:Etykieta></ot:etykieta>
  <ot:obiektPrzedstawiany xlink:href="#PL.PZGiK.12.BDOT500_00000000-0000-0000-0000-000000000004_2022-03-04T10-00-00"/>
</ot:PrezentacjaGraficzna></gml:featureMember>
<gml:featureMember><ot:OT_Wody gml:id="PL.PZGiK.12.BDOT500_00000000-0000-0000-0000-000000000005_2022-03-04T10-00-00">
  <ot:idIIP><ot:OT_IdentyfikatorIIP><ot:lokalnyId>00000000-0000-0000-0000-000000000005</ot:lokalnyId><ot:przestrzenNazw>PL.PZGiK.12.BDOT500</ot:przestrzenNazw><ot:wersjaId>2022-03-04T10:00:00</ot:wersjaId></ot:OT_IdentyfikatorIIP></ot:idIIP>
  <ot:startObiekt>2022-03-04T10:00:00</ot:startObiekt>
  <ot:startWersjaObiekt>2022-03-04T10:00:00</ot:startWersjaObiekt>
  <ot:zrodlo>O</ot:zrodlo>
  <ot:geometria><gml:Polygon gml:id="g16"><gml:exterior><gml:LinearRing><gml:posList>5800000.000 7500050.000 5800000.000 7500060.000 5800010.000 7500060.000 5800010.000 7500050.000 5800000.000 7500050.000</gml:posList></gml:LinearRing></gml:exterior></gml:Polygon></ot:geometria>
  <ot:rodzajObiektu>p</ot:rodzajObiektu>
  <ot:poczatekGorySkarpy><gml:Point gml:id="g17"><gml:pos>5800000.000 7500050.000</gml:pos></gml:Point></ot:poczatekGorySkarpy>
  <ot:poczatekGorySkarpy><gml:Point gml:id="g18"><gml:pos>5800010.000 7500060.000</gml:pos></gml:Point></ot:poczatekGorySkarpy>
  <ot:koniecGorySkarpy><gml:Point gml:id="g19"><gml:pos>5800000.000 7500060.000</gml:pos></gml:Point></ot:koniecGorySkarpy>
  <ot:koniecGorySkarpy><gml:Point gml:id="g20"><gml:pos>5800010.000 7500050.000</gml:pos></gml:Point></ot:koniecGorySkarpy>
</ot:OT_Wody></gml:featureMember>
<gml:featureMember><ot:OT_ZagospodarowanieTerenu gml:id="PL.PZGiK.12.BDOT500_00000000-0000-0000-0000-000000000006_2022-03-04T10-00-00">
  <ot:idIIP><ot:OT_IdentyfikatorIIP><ot:lokalnyId>00000000-0000-0000-0000-000000000006</ot:lokalnyId><ot:przestrzenNazw>PL.PZGiK.12.BDOT500</ot:przestrzenNazw><ot:wersjaId>2022-03-04T10:00:00</ot:wersjaId></ot:OT_IdentyfikatorIIP></ot:idIIP>
  <ot:startObiekt>2022-03-04T10:00:00</ot:startObiekt>
  <ot:startWersjaObiekt>2022-03-04T10:00:00</ot:startWersjaObiekt>
  <ot:zrodlo>O</ot:zrodlo>
  <ot:geometria><gml:MultiPoint gml:id="g23"><gml:pointMember><gml:Point gml:id="g21"><gml:pos>5800000.000 7500070.000</gml:pos></gml:Point></gml:pointMember><gml:pointMember><gml:Point gml:id="g22"><gml:pos>5800005.000 7500071.000</gml:pos></gml:Point></gml:pointMember></gml:MultiPoint></ot:geometria>
  <ot:rodzajObiektu>z</ot:rodzajObiektu>
</ot:OT_ZagospodarowanieTerenu></gml:featureMember>
<gml:featureMember><ges:GES_PrzewodWodociagowy gml:id="PL.PZGiK.12.GESUT_00000000-0000-0000-0000-000000000007_2022-03-04T10-00-00">
  <ges:idIIP><ges:GES_IdentyfikatorIIP><ges:lokalnyId>00000000-0000-0000-0000-000000000007</ges:lokalnyId><ges:przestrzenNazw>PL.PZGiK.12.GESUT</ges:przestrzenNazw><ges:wersjaId>2022-03-04T10:00:00</ges:wersjaId></ges:GES_IdentyfikatorIIP></ges:idIIP>
  <ges:startObiekt>2022-03-04T10:00:00</ges:startObiekt>
  <ges:startWersjaObiekt>2022-03-04T10:00:00</ges:startWersjaObiekt>
  <ges:zrodlo>O</ges:zrodlo>
  <ges:status>i</ges:status>
  <ges:rzednaObiektu xlink:href="#PL.PZGiK.12.GESUT_00000000-0000-0000-0000-000000000008_2022-03-04T10-00-00"/>
  <ges:geometria><gml:Curve gml:id="g24"><gml:segments><gml:LineStringSegment><gml:posList>5799995.000 7500000.000 5799995.000 7500020.000 5799994.000 7500040.000</gml:posList></gml:LineStringSegment></gml:segments></gml:Curve></ges:geometria>
  <ges:srednica>110</ges:srednica>
</ges:GES_PrzewodWodociagowy></gml:featureMember>
<gml:featureMember><ges:GES_Rzedna gml:id="PL.PZGiK.12.GESUT_00000000-0000-0000-0000-000000000008_2022-03-04T10-00-00">
  <ges:idIIP><ges:GES_IdentyfikatorIIP><ges:lokalnyId>00000000-0000-0000-0000-000000000008</ges:lokalnyId><ges:przestrzenNazw>PL.PZGiK.12.GESUT</ges:przestrzenNazw><ges:wersjaId>2022-03-04T10:00:00</ges:wersjaId></ges:GES_IdentyfikatorIIP></ges:idIIP>
  <ges:startObiekt>2022-03-04T10:00:00</ges:startObiekt>
  <ges:startWersjaObiekt>2022-03-04T10:00:00</ges:startWersjaObiekt>
  <ges:zrodlo>O</ges:zrodlo>
  <ges:geometria><gml:Point gml:id="g25"><gml:pos>5799995.000 7500020.000</gml:pos></gml:Point></ges:geometria>
  <ges:rzednaGory>210.15</ges:rzednaGory>
  <ges:rzednaDolu>208.40</ges:rzednaDolu>
</ges:GES_Rzedna></gml:featureMember>
<gml:featureMember><ges:PrezentacjaGraficzna gml:id="p28">
  <ges:katObrotu>0.5</ges:katObrotu>
  <ges:etykieta><ges:Etykieta>
  <ges:geometria><gml:Point gml:id="g27"><gml:pos>5799998.000 7500024.000</gml:pos></gml:Point></ges:geometria>
  <ges:justyfikacja>8</ges:justyfikacja>
  <ges:odnosnik><gml:Point gml:id="g26"><gml:pos>5799995.000 7500020.000</gml:pos></gml:Point></ges:odnosnik></ges:Etykieta></ges:etykieta>
  <ges:obiektPrzedstawiany xlink:href="#PL.PZGiK.12.GESUT_00000000-0000-0000-0000-000000000008_2022-03-04T10-00-00"/>
</ges:PrezentacjaGraficzna></gml:featureMember>
<gml:featureMember><ot:PrezentacjaGraficzna gml:id="p30">
  <ot:kodObiektu>ULIC</ot:kodObiektu>
  <ot:etykieta><ot:Etykieta>
  <ot:geometria><gml:Point gml:id="g29"><gml:pos>5799991.000 7500005.000</gml:pos></gml:Point></ot:geometria></ot:Etykieta></ot:etykieta>
</ot:PrezentacjaGraficzna></gml:featureMember>
</gml:FeatureCollection>
