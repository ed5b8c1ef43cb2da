<?xml version="1.0" encoding="UTF-8"?>
<gml:FeatureCollection gml:id="all" xmlns:gml="http://www.opengis.net/gml/3.2" xmlns:xlink="http://www.w3.org/1999/xlink"
 xmlns:xsi="http://www.w3.org/2001/XMLSchema-instance"
 xmlns:egb="urn:gugik:specyfikacje:gmlas:ewidencjaGruntowBudynkow:1.0"
 xmlns:bdz="urn:gugik:specyfikacje:gmlas:bazaDanychObiektowTopograficznych500:1.0"
 xmlns:bt="urn:gugik:specyfikacje:gmlas:modelPodstawowy:1.0">
<gml:description>Ukl.Geod.</gml:description>
<gml:featureMember><egb:EGB_DzialkaEwidencyjna gml:id="PL.PZGiK.12.EGiB_00000000-0000-0000-0000-000000000001_2022-03-04T10-00-00">
  <gml:identifier codeSpace="http://iip.gov.pl">urn:pzgik:id:PL.PZGiK.12.EGiB:00000000-0000-0000-0000-000000000001:2022-03-04T10:00:00</gml:identifier>
  <egb:idIIP><bt:BT_Identyfikator><bt:lokalnyId>00000000-0000-0000-0000-000000000001</bt:lokalnyId><bt:przestrzenNazw>PL.PZGiK.12.EGiB</bt:przestrzenNazw><bt:wersjaId>2022-03-04T10:00:00</bt:wersjaId></bt:BT_Identyfikator></egb:idIIP>
  <egb:startObiekt>2022-03-04T10:00:00</egb:startObiekt>
  <egb:startWersjaObiekt>2022-03-04T10:00:00</egb:startWersjaObiekt>
  <egb:podstawaPrawnaUtworzeniaWersjiObiektu xlink:href="urn:pzgik:id:PL.PZGiK.12.EGiB:00000000-0000-0000-0000-000000000099"/>
  <egb:georeferencja><gml:Point gml:id="g1"><gml:pos>5800005.000 7500005.000</gml:pos></gml:Point></egb:georeferencja>
  <egb:idDzialki>120101_1.0001.7</egb:idDzialki>
  <egb:powierzchniaEwidencyjna uom="ha">0.01</egb:powierzchniaEwidencyjna>
  <egb:geometria><gml:Polygon gml:id="g2"><gml:exterior><gml:LinearRing><gml:posList>5800000.000 7500000.000 5800000.000 7500010.000 5800010.000 7500010.000 5800010.000 7500000.000 5800000.000 7500000.000</gml:posList></gml:LinearRing></gml:exterior></gml:Polygon></egb:geometria>
  <egb:waznoscOd xsi:nil="true" nilReason="unknown"></egb:waznoscOd>
  <egb:waznoscDo xsi:nil="true" nilReason="unknown"></egb:waznoscDo>
  <egb:wartoscGruntu xsi:nil="true" nilReason="unknown"></egb:wartoscGruntu>
  <egb:dataWyceny xsi:nil="true" nilReason="unknown"></egb:dataWyceny>
  <egb:informacjaODokladnReprezentacjiPola xsi:nil="true" nilReason="unknown"></egb:informacjaODokladnReprezentacjiPola>
  <egb:nrRejestruZabytkow xsi:nil="true" nilReason="unknown"></egb:nrRejestruZabytkow>
  <egb:idRejonuStatystycznego xsi:nil="true" nilReason="unknown"></egb:idRejonuStatystycznego>
  <egb:dzialkaObjetaFormaOchronyPrzyrody xsi:nil="true" nilReason="unknown"></egb:dzialkaObjetaFormaOchronyPrzyrody>
  <egb:lokalizacjaDzialki2 xlink:href="urn:pzgik:id:PL.PZGiK.12.EGiB:00000000-0000-0000-0000-000000000099"/>
  <egb:JRG2 xlink:href="urn:pzgik:id:PL.PZGiK.12.EGiB:00000000-0000-0000-0000-000000000099"/>
  <egb:klasouzytekWGranicachDzialki xlink:href="urn:pzgik:id:PL.PZGiK.12.EGiB:00000000-0000-0000-0000-000000000099"/>
  <egb:punktGranicyDzialki xlink:href="urn:pzgik:id:PL.PZGiK.12.EGiB:00000000-0000-0000-0000-000000000099"/>
  <egb:punktGranicyDzialki xlink:href="urn:pzgik:id:PL.PZGiK.12.EGiB:00000000-0000-0000-0000-000000000099"/>
  <egb:punktGranicyDzialki xlink:href="urn:pzgik:id:PL.PZGiK.12.EGiB:00000000-0000-0000-0000-000000000099"/>
</egb:EGB_DzialkaEwidencyjna></gml:featureMember>
<gml:featureMember><bt:KR_ObiektKarto gml:id="k1">
  <bt:mianownikSkali>500</bt:mianownikSkali>
  <bt:kodKarto>EGDE01</bt:kodKarto>
  <bt:etykieta><bt:KR_Etykieta>
  <bt:tekst>7</bt:tekst>
  <bt:geometriaKarto><gml:Point gml:id="g3"><gml:pos>5800006.000 7500005.000</gml:pos></gml:Point></bt:geometriaKarto>
  <bt:odnosnik><gml:Curve gml:id="g4"><gml:segments><gml:LineStringSegment><gml:posList>5800001.000 7500001.000 5800005.000 7500004.000 5800005.000 7500006.000</gml:posList></gml:LineStringSegment></gml:segments></gml:Curve></bt:odnosnik>
  <bt:katObrotu>30</bt:katObrotu>
  <bt:justyfikacja>1</bt:justyfikacja></bt:KR_Etykieta></bt:etykieta>
  <bt:obiektPrzedstawiany><bt:BT_ReferencjaDoObiektu><bt:idIIP><bt:BT_Identyfikator><bt:lokalnyId>00000000-0000-0000-0000-000000000001</bt:lokalnyId><bt:przestrzenNazw>PL.PZGiK.12.EGiB</bt:przestrzenNazw><bt:wersjaId>2022-03-04T10:00:00</bt:wersjaId></bt:BT_Identyfikator></bt:idIIP></bt:BT_ReferencjaDoObiektu></bt:obiektPrzedstawiany>
</bt:KR_ObiektKarto></gml:featureMember>
<gml:featureMember><bdz:BDZ_BudowlaZiemna gml:id="PL.PZGiK.12.BDOT500_00000000-0000-0000-0000-000000000002_2022-03-04T10-00-00">
  <gml:identifier codeSpace="http://iip.gov.pl">urn:pzgik:id:PL.PZGiK.12.BDOT500:00000000-0000-0000-0000-000000000002:2022-03-04T10:00:00</gml:identifier>
  <bdz:idIIP><bt:BT_Identyfikator><bt:lokalnyId>00000000-0000-0000-0000-000000000002</bt:lokalnyId><bt:przestrzenNazw>PL.PZGiK.12.BDOT500</bt:przestrzenNazw><bt:wersjaId>2022-03-04T10:00:00</bt:wersjaId></bt:BT_Identyfikator></bdz:idIIP>
  <bdz:startObiekt>2022-03-04</bdz:startObiekt>
  <bdz:cyklZyciaObiektu><bt:BT_CyklZyciaInfo><bt:poczatekWersjiObiektu>2022-03-04T10:00:00</bt:poczatekWersjiObiektu></bt:BT_CyklZyciaInfo></bdz:cyklZyciaObiektu>
  <bdz:zrodlo>pomiarNaOsnowe</bdz:zrodlo>
  <bdz:idMaterialu><bt:BT_IdMaterialu>
  <bt:pierwszyCzlon>P</bt:pierwszyCzlon>
  <bt:drugiCzlon>1201</bt:drugiCzlon>
  <bt:trzeciCzlon>2020</bt:trzeciCzlon>
  <bt:czwartyCzlon>5</bt:czwartyCzlon></bt:BT_IdMaterialu></bdz:idMaterialu>
  <bdz:geometria><gml:Polygon gml:id="g5"><gml:exterior><gml:LinearRing><gml:posList>5800000.000 7500020.000 5800000.000 7500025.000 5800005.000 7500025.000 5800005.000 7500020.000 5800000.000 7500020.000</gml:posList></gml:LinearRing></gml:exterior></gml:Polygon></bdz:geometria>
  <bdz:rodzajBudZiemn>skarpaUmocniona</bdz:rodzajBudZiemn>
  <bdz:rodzajMatBudZiemn xsi:nil="true" nilReason="unknown"></bdz:rodzajMatBudZiemn>
  <bdz:poczatekGorySkarpy>5800000.000 7500020.000</bdz:poczatekGorySkarpy>
  <bdz:koniecGorySkarpy>5800000.000 7500025.000</bdz:koniecGorySkarpy>
</bdz:BDZ_BudowlaZiemna></gml:featureMember>
<gml:featureMember><bt:KR_Opis gml:id="opis">
  <bt:idOpisu>1</bt:idOpisu>
  <bt:opis>Polna</bt:opis>
  <bt:geometriaKarto><gml:Point gml:id="g6"><gml:pos>5799997.000 7500001.000</gml:pos></gml:Point></bt:geometriaKarto>
  <bt:geometriaKarto><gml:Point gml:id="g7"><gml:pos>5799997.000 7500009.000</gml:pos></gml:Point></bt:geometriaKarto>
</bt:KR_Opis></gml:featureMember>
</gml:FeatureCollection>
