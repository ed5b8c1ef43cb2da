<?xml version="1.0" encoding="UTF-8"?>
<!-- Ulica w Olszynku: przykład zmyślony w całości. -->
<gml:FeatureCollection gml:id="Olszynek" xmlns:gml="http://www.opengis.net/gml/3.2" xmlns:xlink="http://www.w3.org/1999/xlink" xmlns:xsi="http://www.w3.org/2001/XMLSchema-instance" xmlns:egb="ewidencjaGruntowIBudynkow:1.0" xmlns:ot="bazaDanychObiektowTopograficznych500:1.0" xmlns:ges="geodezyjnaEwidencjaSieciUzbrojeniaTerenu:1.0" xsi:schemaLocation="ewidencjaGruntowIBudynkow:1.0 EGIB.XSD bazaDanychObiektowTopograficznych500:1.0 BDOT500.XSD geodezyjnaEwidencjaSieciUzbrojeniaTerenu:1.0 GESUT.XSD">
 <gml:featureMember>
  <egb:EGB_PunktGraniczny gml:id="PL.PZGiK.9999.EGiB_bf3b2fad-5791-5b47-ab35-99ab4b12986e_2024-05-06T10-00-00">
   <egb:idIIP><egb:EGB_IdentyfikatorIIP><egb:lokalnyId>bf3b2fad-5791-5b47-ab35-99ab4b12986e</egb:lokalnyId><egb:przestrzenNazw>PL.PZGiK.9999.EGiB</egb:przestrzenNazw><egb:wersjaId>2024-05-06T10:00:00</egb:wersjaId></egb:EGB_IdentyfikatorIIP></egb:idIIP>
   <egb:startObiekt>2024-05-06T10:00:00</egb:startObiekt>
   <egb:startWersjaObiekt>2024-05-06T10:00:00</egb:startWersjaObiekt>
   <egb:geometria><gml:Point gml:id="g1" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796218.42 7483472.39</gml:pos></gml:Point></egb:geometria>
   <egb:idPunktu>999901_2.0001.501</egb:idPunktu>
   <egb:spelnienieWarunkowDokl>1</egb:spelnienieWarunkowDokl>
   <egb:rodzajStabilizacji>1</egb:rodzajStabilizacji>
  </egb:EGB_PunktGraniczny>
 </gml:featureMember>
 <gml:featureMember>
  <egb:EGB_PunktGraniczny gml:id="PL.PZGiK.9999.EGiB_92871898-572e-5e95-ae77-9b9a53ff0b4a_2024-05-06T10-00-00">
   <egb:idIIP><egb:EGB_IdentyfikatorIIP><egb:lokalnyId>92871898-572e-5e95-ae77-9b9a53ff0b4a</egb:lokalnyId><egb:przestrzenNazw>PL.PZGiK.9999.EGiB</egb:przestrzenNazw><egb:wersjaId>2024-05-06T10:00:00</egb:wersjaId></egb:EGB_IdentyfikatorIIP></egb:idIIP>
   <egb:startObiekt>2024-05-06T10:00:00</egb:startObiekt>
   <egb:startWersjaObiekt>2024-05-06T10:00:00</egb:startWersjaObiekt>
   <egb:geometria><gml:Point gml:id="g3" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796234.84 7483517.50</gml:pos></gml:Point></egb:geometria>
   <egb:idPunktu>999901_2.0001.502</egb:idPunktu>
   <egb:spelnienieWarunkowDokl>1</egb:spelnienieWarunkowDokl>
   <egb:rodzajStabilizacji>1</egb:rodzajStabilizacji>
  </egb:EGB_PunktGraniczny>
 </gml:featureMember>
 <gml:featureMember>
  <egb:EGB_PunktGraniczny gml:id="PL.PZGiK.9999.EGiB_1bf8cbd1-757b-5bde-8aaa-a5249c71bd08_2024-05-06T10-00-00">
   <egb:idIIP><egb:EGB_IdentyfikatorIIP><egb:lokalnyId>1bf8cbd1-757b-5bde-8aaa-a5249c71bd08</egb:lokalnyId><egb:przestrzenNazw>PL.PZGiK.9999.EGiB</egb:przestrzenNazw><egb:wersjaId>2024-05-06T10:00:00</egb:wersjaId></egb:EGB_IdentyfikatorIIP></egb:idIIP>
   <egb:startObiekt>2024-05-06T10:00:00</egb:startObiekt>
   <egb:startWersjaObiekt>2024-05-06T10:00:00</egb:startWersjaObiekt>
   <egb:geometria><gml:Point gml:id="g5" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796251.26 7483562.60</gml:pos></gml:Point></egb:geometria>
   <egb:idPunktu>999901_2.0001.503</egb:idPunktu>
   <egb:spelnienieWarunkowDokl>1</egb:spelnienieWarunkowDokl>
   <egb:rodzajStabilizacji>1</egb:rodzajStabilizacji>
  </egb:EGB_PunktGraniczny>
 </gml:featureMember>
 <gml:featureMember>
  <egb:EGB_PunktGraniczny gml:id="PL.PZGiK.9999.EGiB_cd4f7c26-6790-570d-9088-686a4fe9d25e_2024-05-06T10-00-00">
   <egb:idIIP><egb:EGB_IdentyfikatorIIP><egb:lokalnyId>cd4f7c26-6790-570d-9088-686a4fe9d25e</egb:lokalnyId><egb:przestrzenNazw>PL.PZGiK.9999.EGiB</egb:przestrzenNazw><egb:wersjaId>2024-05-06T10:00:00</egb:wersjaId></egb:EGB_IdentyfikatorIIP></egb:idIIP>
   <egb:startObiekt>2024-05-06T10:00:00</egb:startObiekt>
   <egb:startWersjaObiekt>2024-05-06T10:00:00</egb:startWersjaObiekt>
   <egb:geometria><gml:Point gml:id="g7" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796264.41 7483557.82</gml:pos></gml:Point></egb:geometria>
   <egb:idPunktu>999901_2.0001.504</egb:idPunktu>
   <egb:spelnienieWarunkowDokl>1</egb:spelnienieWarunkowDokl>
   <egb:rodzajStabilizacji>1</egb:rodzajStabilizacji>
  </egb:EGB_PunktGraniczny>
 </gml:featureMember>
 <gml:featureMember>
  <egb:EGB_PunktGraniczny gml:id="PL.PZGiK.9999.EGiB_0249e70a-fbce-5018-aea4-1de8a7175f8a_2024-05-06T10-00-00">
   <egb:idIIP><egb:EGB_IdentyfikatorIIP><egb:lokalnyId>0249e70a-fbce-5018-aea4-1de8a7175f8a</egb:lokalnyId><egb:przestrzenNazw>PL.PZGiK.9999.EGiB</egb:przestrzenNazw><egb:wersjaId>2024-05-06T10:00:00</egb:wersjaId></egb:EGB_IdentyfikatorIIP></egb:idIIP>
   <egb:startObiekt>2024-05-06T10:00:00</egb:startObiekt>
   <egb:startWersjaObiekt>2024-05-06T10:00:00</egb:startWersjaObiekt>
   <egb:geometria><gml:Point gml:id="g9" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796253.47 7483527.75</gml:pos></gml:Point></egb:geometria>
   <egb:idPunktu>999901_2.0001.505</egb:idPunktu>
   <egb:spelnienieWarunkowDokl>1</egb:spelnienieWarunkowDokl>
   <egb:rodzajStabilizacji>1</egb:rodzajStabilizacji>
  </egb:EGB_PunktGraniczny>
 </gml:featureMember>
 <gml:featureMember>
  <egb:EGB_PunktGraniczny gml:id="PL.PZGiK.9999.EGiB_ed93705f-a8ad-5a52-b1b4-a0676c864c7a_2024-05-06T10-00-00">
   <egb:idIIP><egb:EGB_IdentyfikatorIIP><egb:lokalnyId>ed93705f-a8ad-5a52-b1b4-a0676c864c7a</egb:lokalnyId><egb:przestrzenNazw>PL.PZGiK.9999.EGiB</egb:przestrzenNazw><egb:wersjaId>2024-05-06T10:00:00</egb:wersjaId></egb:EGB_IdentyfikatorIIP></egb:idIIP>
   <egb:startObiekt>2024-05-06T10:00:00</egb:startObiekt>
   <egb:startWersjaObiekt>2024-05-06T10:00:00</egb:startWersjaObiekt>
   <egb:geometria><gml:Point gml:id="g11" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796242.52 7483497.68</gml:pos></gml:Point></egb:geometria>
   <egb:idPunktu>999901_2.0001.506</egb:idPunktu>
   <egb:spelnienieWarunkowDokl>1</egb:spelnienieWarunkowDokl>
   <egb:rodzajStabilizacji>1</egb:rodzajStabilizacji>
  </egb:EGB_PunktGraniczny>
 </gml:featureMember>
 <gml:featureMember>
  <egb:EGB_PunktGraniczny gml:id="PL.PZGiK.9999.EGiB_140ebf10-a115-5349-a477-3937dd2fcbea_2024-05-06T10-00-00">
   <egb:idIIP><egb:EGB_IdentyfikatorIIP><egb:lokalnyId>140ebf10-a115-5349-a477-3937dd2fcbea</egb:lokalnyId><egb:przestrzenNazw>PL.PZGiK.9999.EGiB</egb:przestrzenNazw><egb:wersjaId>2024-05-06T10:00:00</egb:wersjaId></egb:EGB_IdentyfikatorIIP></egb:idIIP>
   <egb:startObiekt>2024-05-06T10:00:00</egb:startObiekt>
   <egb:startWersjaObiekt>2024-05-06T10:00:00</egb:startWersjaObiekt>
   <egb:geometria><gml:Point gml:id="g13" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796231.58 7483467.61</gml:pos></gml:Point></egb:geometria>
   <egb:idPunktu>999901_2.0001.507</egb:idPunktu>
   <egb:spelnienieWarunkowDokl>1</egb:spelnienieWarunkowDokl>
   <egb:rodzajStabilizacji>1</egb:rodzajStabilizacji>
  </egb:EGB_PunktGraniczny>
 </gml:featureMember>
 <gml:featureMember>
  <egb:EGB_DzialkaEwidencyjna gml:id="PL.PZGiK.9999.EGiB_d667fd89-f5ba-542e-8e6e-55a652317448_2024-05-06T10-00-00">
   <egb:idIIP><egb:EGB_IdentyfikatorIIP><egb:lokalnyId>d667fd89-f5ba-542e-8e6e-55a652317448</egb:lokalnyId><egb:przestrzenNazw>PL.PZGiK.9999.EGiB</egb:przestrzenNazw><egb:wersjaId>2024-05-06T10:00:00</egb:wersjaId></egb:EGB_IdentyfikatorIIP></egb:idIIP>
   <egb:startObiekt>2024-05-06T10:00:00</egb:startObiekt>
   <egb:startWersjaObiekt>2024-05-06T10:00:00</egb:startWersjaObiekt>
   <egb:idDzialki>999901_2.0001.120</egb:idDzialki>
   <egb:geometria><gml:Polygon gml:id="g15" srsName="urn:ogc:def:crs:EPSG::2178"><gml:exterior><gml:LinearRing><gml:posList>5796218.42 7483472.39 5796234.84 7483517.50 5796251.26 7483562.60 5796264.41 7483557.82 5796253.47 7483527.75 5796242.52 7483497.68 5796231.58 7483467.61 5796218.42 7483472.39</gml:posList></gml:LinearRing></gml:exterior></gml:Polygon></egb:geometria>
   <egb:poleEwidencyjne uom="ha">0.1344</egb:poleEwidencyjne>
   <egb:dokladnoscReprezentacjiPola>1</egb:dokladnoscReprezentacjiPola>
   <egb:klasouzytek><egb:EGB_Klasouzytek><egb:OFU>dr</egb:OFU><egb:powierzchnia uom="ha">0.1344</egb:powierzchnia></egb:EGB_Klasouzytek></egb:klasouzytek>
   <egb:JRG2 xlink:href="PL.PZGiK.9999.EGiB_jednostka"/>
   <egb:punktGranicyDzialki xlink:href="PL.PZGiK.9999.EGiB_bf3b2fad-5791-5b47-ab35-99ab4b12986e_2024-05-06T10-00-00"/>
   <egb:punktGranicyDzialki xlink:href="PL.PZGiK.9999.EGiB_92871898-572e-5e95-ae77-9b9a53ff0b4a_2024-05-06T10-00-00"/>
   <egb:punktGranicyDzialki xlink:href="PL.PZGiK.9999.EGiB_1bf8cbd1-757b-5bde-8aaa-a5249c71bd08_2024-05-06T10-00-00"/>
   <egb:punktGranicyDzialki xlink:href="PL.PZGiK.9999.EGiB_cd4f7c26-6790-570d-9088-686a4fe9d25e_2024-05-06T10-00-00"/>
   <egb:punktGranicyDzialki xlink:href="PL.PZGiK.9999.EGiB_0249e70a-fbce-5018-aea4-1de8a7175f8a_2024-05-06T10-00-00"/>
   <egb:punktGranicyDzialki xlink:href="PL.PZGiK.9999.EGiB_ed93705f-a8ad-5a52-b1b4-a0676c864c7a_2024-05-06T10-00-00"/>
   <egb:punktGranicyDzialki xlink:href="PL.PZGiK.9999.EGiB_140ebf10-a115-5349-a477-3937dd2fcbea_2024-05-06T10-00-00"/>
   <egb:lokalizacjaDzialki xlink:href="PL.PZGiK.9999.EGiB_obreb"/>
  </egb:EGB_DzialkaEwidencyjna>
 </gml:featureMember>
 <gml:featureMember>
  <egb:PrezentacjaGraficzna gml:id="p17">
   <egb:kodObiektu>EGDE</egb:kodObiektu>
   <egb:etykieta><egb:Etykieta><egb:geometria><gml:Point gml:id="g18" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796227.74 7483477.52</gml:pos></gml:Point></egb:geometria><egb:justyfikacja>5</egb:justyfikacja></egb:Etykieta></egb:etykieta>
   <egb:obiektPrzedstawiany xlink:href="PL.PZGiK.9999.EGiB_d667fd89-f5ba-542e-8e6e-55a652317448_2024-05-06T10-00-00"/>
  </egb:PrezentacjaGraficzna>
 </gml:featureMember>
 <gml:featureMember>
  <egb:EGB_PunktGraniczny gml:id="PL.PZGiK.9999.EGiB_b5c3b114-06e2-5d87-88da-a35a5e979f50_2024-05-06T10-00-00">
   <egb:idIIP><egb:EGB_IdentyfikatorIIP><egb:lokalnyId>b5c3b114-06e2-5d87-88da-a35a5e979f50</egb:lokalnyId><egb:przestrzenNazw>PL.PZGiK.9999.EGiB</egb:przestrzenNazw><egb:wersjaId>2024-05-06T10:00:00</egb:wersjaId></egb:EGB_IdentyfikatorIIP></egb:idIIP>
   <egb:startObiekt>2024-05-06T10:00:00</egb:startObiekt>
   <egb:startWersjaObiekt>2024-05-06T10:00:00</egb:startWersjaObiekt>
   <egb:geometria><gml:Point gml:id="g19" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796272.59 7483486.73</gml:pos></gml:Point></egb:geometria>
   <egb:idPunktu>999901_2.0001.508</egb:idPunktu>
   <egb:spelnienieWarunkowDokl>1</egb:spelnienieWarunkowDokl>
   <egb:rodzajStabilizacji>1</egb:rodzajStabilizacji>
  </egb:EGB_PunktGraniczny>
 </gml:featureMember>
 <gml:featureMember>
  <egb:EGB_PunktGraniczny gml:id="PL.PZGiK.9999.EGiB_9258ff03-2e5a-5522-adc1-d2d8f19bb03f_2024-05-06T10-00-00">
   <egb:idIIP><egb:EGB_IdentyfikatorIIP><egb:lokalnyId>9258ff03-2e5a-5522-adc1-d2d8f19bb03f</egb:lokalnyId><egb:przestrzenNazw>PL.PZGiK.9999.EGiB</egb:przestrzenNazw><egb:wersjaId>2024-05-06T10:00:00</egb:wersjaId></egb:EGB_IdentyfikatorIIP></egb:idIIP>
   <egb:startObiekt>2024-05-06T10:00:00</egb:startObiekt>
   <egb:startWersjaObiekt>2024-05-06T10:00:00</egb:startWersjaObiekt>
   <egb:geometria><gml:Point gml:id="g21" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796261.65 7483456.66</gml:pos></gml:Point></egb:geometria>
   <egb:idPunktu>999901_2.0001.509</egb:idPunktu>
   <egb:spelnienieWarunkowDokl>1</egb:spelnienieWarunkowDokl>
   <egb:rodzajStabilizacji>1</egb:rodzajStabilizacji>
  </egb:EGB_PunktGraniczny>
 </gml:featureMember>
 <gml:featureMember>
  <egb:EGB_DzialkaEwidencyjna gml:id="PL.PZGiK.9999.EGiB_e7dbfc2b-c1d4-5918-afae-56e69386319e_2024-05-06T10-00-00">
   <egb:idIIP><egb:EGB_IdentyfikatorIIP><egb:lokalnyId>e7dbfc2b-c1d4-5918-afae-56e69386319e</egb:lokalnyId><egb:przestrzenNazw>PL.PZGiK.9999.EGiB</egb:przestrzenNazw><egb:wersjaId>2024-05-06T10:00:00</egb:wersjaId></egb:EGB_IdentyfikatorIIP></egb:idIIP>
   <egb:startObiekt>2024-05-06T10:00:00</egb:startObiekt>
   <egb:startWersjaObiekt>2024-05-06T10:00:00</egb:startWersjaObiekt>
   <egb:idDzialki>999901_2.0001.121</egb:idDzialki>
   <egb:geometria><gml:Polygon gml:id="g23" srsName="urn:ogc:def:crs:EPSG::2178"><gml:exterior><gml:LinearRing><gml:posList>5796231.58 7483467.61 5796242.52 7483497.68 5796272.59 7483486.73 5796261.65 7483456.66 5796231.58 7483467.61</gml:posList></gml:LinearRing></gml:exterior></gml:Polygon></egb:geometria>
   <egb:poleEwidencyjne uom="ha">0.1024</egb:poleEwidencyjne>
   <egb:dokladnoscReprezentacjiPola>1</egb:dokladnoscReprezentacjiPola>
   <egb:klasouzytek><egb:EGB_Klasouzytek><egb:OFU>B</egb:OFU><egb:powierzchnia uom="ha">0.1024</egb:powierzchnia></egb:EGB_Klasouzytek></egb:klasouzytek>
   <egb:JRG2 xlink:href="PL.PZGiK.9999.EGiB_jednostka"/>
   <egb:punktGranicyDzialki xlink:href="PL.PZGiK.9999.EGiB_140ebf10-a115-5349-a477-3937dd2fcbea_2024-05-06T10-00-00"/>
   <egb:punktGranicyDzialki xlink:href="PL.PZGiK.9999.EGiB_ed93705f-a8ad-5a52-b1b4-a0676c864c7a_2024-05-06T10-00-00"/>
   <egb:punktGranicyDzialki xlink:href="PL.PZGiK.9999.EGiB_b5c3b114-06e2-5d87-88da-a35a5e979f50_2024-05-06T10-00-00"/>
   <egb:punktGranicyDzialki xlink:href="PL.PZGiK.9999.EGiB_9258ff03-2e5a-5522-adc1-d2d8f19bb03f_2024-05-06T10-00-00"/>
   <egb:lokalizacjaDzialki xlink:href="PL.PZGiK.9999.EGiB_obreb"/>
  </egb:EGB_DzialkaEwidencyjna>
 </gml:featureMember>
 <gml:featureMember>
  <egb:PrezentacjaGraficzna gml:id="p25">
   <egb:kodObiektu>EGDE</egb:kodObiektu>
   <egb:etykieta><egb:Etykieta><egb:geometria><gml:Point gml:id="g26" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796254.22 7483485.97</gml:pos></gml:Point></egb:geometria><egb:justyfikacja>5</egb:justyfikacja></egb:Etykieta></egb:etykieta>
   <egb:obiektPrzedstawiany xlink:href="PL.PZGiK.9999.EGiB_e7dbfc2b-c1d4-5918-afae-56e69386319e_2024-05-06T10-00-00"/>
  </egb:PrezentacjaGraficzna>
 </gml:featureMember>
 <gml:featureMember>
  <egb:EGB_Budynek gml:id="PL.PZGiK.9999.EGiB_eb36724e-1edc-5841-91b0-68e63450007d_2024-05-06T10-00-00">
   <egb:idIIP><egb:EGB_IdentyfikatorIIP><egb:lokalnyId>eb36724e-1edc-5841-91b0-68e63450007d</egb:lokalnyId><egb:przestrzenNazw>PL.PZGiK.9999.EGiB</egb:przestrzenNazw><egb:wersjaId>2024-05-06T10:00:00</egb:wersjaId></egb:EGB_IdentyfikatorIIP></egb:idIIP>
   <egb:startObiekt>2024-05-06T10:00:00</egb:startObiekt>
   <egb:startWersjaObiekt>2024-05-06T10:00:00</egb:startWersjaObiekt>
   <egb:idBudynku>999901_2.0001.121.1_BUD</egb:idBudynku>
   <egb:geometria><gml:MultiSurface gml:id="g28" srsName="urn:ogc:def:crs:EPSG::2178"><gml:surfaceMember><gml:Polygon gml:id="g27" srsName="urn:ogc:def:crs:EPSG::2178"><gml:exterior><gml:LinearRing><gml:posList>5796239.61 7483472.13 5796243.71 7483483.41 5796253.11 7483479.99 5796249.01 7483468.71 5796239.61 7483472.13</gml:posList></gml:LinearRing></gml:exterior></gml:Polygon></gml:surfaceMember></gml:MultiSurface></egb:geometria>
   <egb:rodzajWgKST>m</egb:rodzajWgKST>
   <egb:liczbaKondygnacjiNadziemnych>2</egb:liczbaKondygnacjiNadziemnych>
   <egb:liczbaKondygnacjiPodziemnych>0</egb:liczbaKondygnacjiPodziemnych>
   <egb:powZabudowy uom="m2">120</egb:powZabudowy>
   <egb:dzialkaZabudowana xlink:href="PL.PZGiK.9999.EGiB_e7dbfc2b-c1d4-5918-afae-56e69386319e_2024-05-06T10-00-00"/>
  </egb:EGB_Budynek>
 </gml:featureMember>
 <gml:featureMember>
  <egb:PrezentacjaGraficzna gml:id="p30">
   <egb:kodObiektu>EGBU</egb:kodObiektu>
   <egb:etykieta><egb:Etykieta><egb:geometria><gml:Point gml:id="g31" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796244.74 7483474.52</gml:pos></gml:Point></egb:geometria><egb:justyfikacja>5</egb:justyfikacja></egb:Etykieta></egb:etykieta>
   <egb:obiektPrzedstawiany xlink:href="PL.PZGiK.9999.EGiB_eb36724e-1edc-5841-91b0-68e63450007d_2024-05-06T10-00-00"/>
  </egb:PrezentacjaGraficzna>
 </gml:featureMember>
 <gml:featureMember>
  <egb:EGB_Budynek gml:id="PL.PZGiK.9999.EGiB_e8b0cbb1-0413-5110-8d29-1a0524148555_2024-05-06T10-00-00">
   <egb:idIIP><egb:EGB_IdentyfikatorIIP><egb:lokalnyId>e8b0cbb1-0413-5110-8d29-1a0524148555</egb:lokalnyId><egb:przestrzenNazw>PL.PZGiK.9999.EGiB</egb:przestrzenNazw><egb:wersjaId>2024-05-06T10:00:00</egb:wersjaId></egb:EGB_IdentyfikatorIIP></egb:idIIP>
   <egb:startObiekt>2024-05-06T10:00:00</egb:startObiekt>
   <egb:startWersjaObiekt>2024-05-06T10:00:00</egb:startWersjaObiekt>
   <egb:idBudynku>999901_2.0001.121.2_BUD</egb:idBudynku>
   <egb:geometria><gml:MultiSurface gml:id="g33" srsName="urn:ogc:def:crs:EPSG::2178"><gml:surfaceMember><gml:Polygon gml:id="g32" srsName="urn:ogc:def:crs:EPSG::2178"><gml:exterior><gml:LinearRing><gml:posList>5796259.43 7483479.81 5796262.17 7483487.33 5796267.81 7483485.28 5796265.07 7483477.76 5796259.43 7483479.81</gml:posList></gml:LinearRing></gml:exterior></gml:Polygon></gml:surfaceMember></gml:MultiSurface></egb:geometria>
   <egb:rodzajWgKST>g</egb:rodzajWgKST>
   <egb:liczbaKondygnacjiNadziemnych>1</egb:liczbaKondygnacjiNadziemnych>
   <egb:liczbaKondygnacjiPodziemnych>0</egb:liczbaKondygnacjiPodziemnych>
   <egb:powZabudowy uom="m2">48</egb:powZabudowy>
   <egb:dzialkaZabudowana xlink:href="PL.PZGiK.9999.EGiB_e7dbfc2b-c1d4-5918-afae-56e69386319e_2024-05-06T10-00-00"/>
  </egb:EGB_Budynek>
 </gml:featureMember>
 <gml:featureMember>
  <egb:PrezentacjaGraficzna gml:id="p35">
   <egb:kodObiektu>EGBU</egb:kodObiektu>
   <egb:etykieta><egb:Etykieta><egb:geometria><gml:Point gml:id="g36" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796263.62 7483482.55</gml:pos></gml:Point></egb:geometria><egb:justyfikacja>5</egb:justyfikacja></egb:Etykieta></egb:etykieta>
   <egb:obiektPrzedstawiany xlink:href="PL.PZGiK.9999.EGiB_e8b0cbb1-0413-5110-8d29-1a0524148555_2024-05-06T10-00-00"/>
  </egb:PrezentacjaGraficzna>
 </gml:featureMember>
 <gml:featureMember>
  <ot:OT_Ogrodzenia gml:id="PL.PZGiK.9999.BDOT500_b0331e09-da78-57bd-9336-09152a03858e_2024-05-06T10-00-00">
   <ot:idIIP><ot:OT_IdentyfikatorIIP><ot:lokalnyId>b0331e09-da78-57bd-9336-09152a03858e</ot:lokalnyId><ot:przestrzenNazw>PL.PZGiK.9999.BDOT500</ot:przestrzenNazw><ot:wersjaId>2024-05-06T10:00:00</ot:wersjaId></ot:OT_IdentyfikatorIIP></ot:idIIP>
   <ot:startObiekt>2024-05-06T10:00:00</ot:startObiekt>
   <ot:startWersjaObiekt>2024-05-06T10:00:00</ot:startWersjaObiekt>
   <ot:zrodlo>O</ot:zrodlo>
   <ot:geometria><gml:MultiCurve gml:id="g38" srsName="urn:ogc:def:crs:EPSG::2178"><gml:curveMember><gml:LineString gml:id="g37" srsName="urn:ogc:def:crs:EPSG::2178"><gml:posList>5796239.67 7483488.07 5796232.35 7483467.96 5796261.29 7483457.43 5796271.82 7483486.37 5796242.88 7483496.91 5796241.03 7483491.83</gml:posList></gml:LineString></gml:curveMember></gml:MultiCurve></ot:geometria>
   <ot:rodzajOgrodzenia>o</ot:rodzajOgrodzenia>
  </ot:OT_Ogrodzenia>
 </gml:featureMember>
 <gml:featureMember>
  <ot:OT_Ogrodzenia gml:id="PL.PZGiK.9999.BDOT500_a3672d11-7989-50e6-b5a6-05d457383e5c_2024-05-06T10-00-00">
   <ot:idIIP><ot:OT_IdentyfikatorIIP><ot:lokalnyId>a3672d11-7989-50e6-b5a6-05d457383e5c</ot:lokalnyId><ot:przestrzenNazw>PL.PZGiK.9999.BDOT500</ot:przestrzenNazw><ot:wersjaId>2024-05-06T10:00:00</ot:wersjaId></ot:OT_IdentyfikatorIIP></ot:idIIP>
   <ot:startObiekt>2024-05-06T10:00:00</ot:startObiekt>
   <ot:startWersjaObiekt>2024-05-06T10:00:00</ot:startWersjaObiekt>
   <ot:zrodlo>O</ot:zrodlo>
   <ot:geometria><gml:MultiCurve gml:id="g41" srsName="urn:ogc:def:crs:EPSG::2178"><gml:curveMember><gml:LineString gml:id="g40" srsName="urn:ogc:def:crs:EPSG::2178"><gml:posList>5796239.67 7483488.07 5796241.03 7483491.83</gml:posList></gml:LineString></gml:curveMember></gml:MultiCurve></ot:geometria>
   <ot:rodzajOgrodzenia>b</ot:rodzajOgrodzenia>
  </ot:OT_Ogrodzenia>
 </gml:featureMember>
 <gml:featureMember>
  <ot:OT_ZagospodarowanieTerenu gml:id="PL.PZGiK.9999.BDOT500_674059f1-2c33-5ce0-801f-77ce316bd2ae_2024-05-06T10-00-00">
   <ot:idIIP><ot:OT_IdentyfikatorIIP><ot:lokalnyId>674059f1-2c33-5ce0-801f-77ce316bd2ae</ot:lokalnyId><ot:przestrzenNazw>PL.PZGiK.9999.BDOT500</ot:przestrzenNazw><ot:wersjaId>2024-05-06T10:00:00</ot:wersjaId></ot:OT_IdentyfikatorIIP></ot:idIIP>
   <ot:startObiekt>2024-05-06T10:00:00</ot:startObiekt>
   <ot:startWersjaObiekt>2024-05-06T10:00:00</ot:startWersjaObiekt>
   <ot:zrodlo>O</ot:zrodlo>
   <ot:geometria><gml:Point gml:id="g43" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796256.78 7483463.75</gml:pos></gml:Point></ot:geometria>
   <ot:rodzajObiektu>l</ot:rodzajObiektu>
  </ot:OT_ZagospodarowanieTerenu>
 </gml:featureMember>
 <gml:featureMember>
  <ot:OT_ZagospodarowanieTerenu gml:id="PL.PZGiK.9999.BDOT500_701ccbe8-803e-5ee6-b43d-a7d13a98b97a_2024-05-06T10-00-00">
   <ot:idIIP><ot:OT_IdentyfikatorIIP><ot:lokalnyId>701ccbe8-803e-5ee6-b43d-a7d13a98b97a</ot:lokalnyId><ot:przestrzenNazw>PL.PZGiK.9999.BDOT500</ot:przestrzenNazw><ot:wersjaId>2024-05-06T10:00:00</ot:wersjaId></ot:OT_IdentyfikatorIIP></ot:idIIP>
   <ot:startObiekt>2024-05-06T10:00:00</ot:startObiekt>
   <ot:startWersjaObiekt>2024-05-06T10:00:00</ot:startWersjaObiekt>
   <ot:zrodlo>O</ot:zrodlo>
   <ot:geometria><gml:Point gml:id="g45" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796261.05 7483469.65</gml:pos></gml:Point></ot:geometria>
   <ot:rodzajObiektu>g</ot:rodzajObiektu>
  </ot:OT_ZagospodarowanieTerenu>
 </gml:featureMember>
 <gml:featureMember>
  <ot:OT_ZagospodarowanieTerenu gml:id="PL.PZGiK.9999.BDOT500_9310719e-684e-5e59-9125-97c10e8c866f_2024-05-06T10-00-00">
   <ot:idIIP><ot:OT_IdentyfikatorIIP><ot:lokalnyId>9310719e-684e-5e59-9125-97c10e8c866f</ot:lokalnyId><ot:przestrzenNazw>PL.PZGiK.9999.BDOT500</ot:przestrzenNazw><ot:wersjaId>2024-05-06T10:00:00</ot:wersjaId></ot:OT_IdentyfikatorIIP></ot:idIIP>
   <ot:startObiekt>2024-05-06T10:00:00</ot:startObiekt>
   <ot:startWersjaObiekt>2024-05-06T10:00:00</ot:startWersjaObiekt>
   <ot:zrodlo>O</ot:zrodlo>
   <ot:geometria><gml:Point gml:id="g47" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796246.79 7483491.87</gml:pos></gml:Point></ot:geometria>
   <ot:rodzajObiektu>l</ot:rodzajObiektu>
  </ot:OT_ZagospodarowanieTerenu>
 </gml:featureMember>
 <gml:featureMember>
  <egb:EGB_PunktGraniczny gml:id="PL.PZGiK.9999.EGiB_17db3c99-8ae7-54fd-b7d5-478e918d20c0_2024-05-06T10-00-00">
   <egb:idIIP><egb:EGB_IdentyfikatorIIP><egb:lokalnyId>17db3c99-8ae7-54fd-b7d5-478e918d20c0</egb:lokalnyId><egb:przestrzenNazw>PL.PZGiK.9999.EGiB</egb:przestrzenNazw><egb:wersjaId>2024-05-06T10:00:00</egb:wersjaId></egb:EGB_IdentyfikatorIIP></egb:idIIP>
   <egb:startObiekt>2024-05-06T10:00:00</egb:startObiekt>
   <egb:startWersjaObiekt>2024-05-06T10:00:00</egb:startWersjaObiekt>
   <egb:geometria><gml:Point gml:id="g49" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796283.54 7483516.80</gml:pos></gml:Point></egb:geometria>
   <egb:idPunktu>999901_2.0001.510</egb:idPunktu>
   <egb:spelnienieWarunkowDokl>1</egb:spelnienieWarunkowDokl>
   <egb:rodzajStabilizacji>1</egb:rodzajStabilizacji>
  </egb:EGB_PunktGraniczny>
 </gml:featureMember>
 <gml:featureMember>
  <egb:EGB_DzialkaEwidencyjna gml:id="PL.PZGiK.9999.EGiB_26af0683-da4e-5d58-a190-7420bf842ebb_2024-05-06T10-00-00">
   <egb:idIIP><egb:EGB_IdentyfikatorIIP><egb:lokalnyId>26af0683-da4e-5d58-a190-7420bf842ebb</egb:lokalnyId><egb:przestrzenNazw>PL.PZGiK.9999.EGiB</egb:przestrzenNazw><egb:wersjaId>2024-05-06T10:00:00</egb:wersjaId></egb:EGB_IdentyfikatorIIP></egb:idIIP>
   <egb:startObiekt>2024-05-06T10:00:00</egb:startObiekt>
   <egb:startWersjaObiekt>2024-05-06T10:00:00</egb:startWersjaObiekt>
   <egb:idDzialki>999901_2.0001.122</egb:idDzialki>
   <egb:geometria><gml:Polygon gml:id="g51" srsName="urn:ogc:def:crs:EPSG::2178"><gml:exterior><gml:LinearRing><gml:posList>5796242.52 7483497.68 5796253.47 7483527.75 5796283.54 7483516.80 5796272.59 7483486.73 5796242.52 7483497.68</gml:posList></gml:LinearRing></gml:exterior></gml:Polygon></egb:geometria>
   <egb:poleEwidencyjne uom="ha">0.1024</egb:poleEwidencyjne>
   <egb:dokladnoscReprezentacjiPola>1</egb:dokladnoscReprezentacjiPola>
   <egb:klasouzytek><egb:EGB_Klasouzytek><egb:OFU>B</egb:OFU><egb:powierzchnia uom="ha">0.1024</egb:powierzchnia></egb:EGB_Klasouzytek></egb:klasouzytek>
   <egb:JRG2 xlink:href="PL.PZGiK.9999.EGiB_jednostka"/>
   <egb:punktGranicyDzialki xlink:href="PL.PZGiK.9999.EGiB_ed93705f-a8ad-5a52-b1b4-a0676c864c7a_2024-05-06T10-00-00"/>
   <egb:punktGranicyDzialki xlink:href="PL.PZGiK.9999.EGiB_0249e70a-fbce-5018-aea4-1de8a7175f8a_2024-05-06T10-00-00"/>
   <egb:punktGranicyDzialki xlink:href="PL.PZGiK.9999.EGiB_17db3c99-8ae7-54fd-b7d5-478e918d20c0_2024-05-06T10-00-00"/>
   <egb:punktGranicyDzialki xlink:href="PL.PZGiK.9999.EGiB_b5c3b114-06e2-5d87-88da-a35a5e979f50_2024-05-06T10-00-00"/>
   <egb:lokalizacjaDzialki xlink:href="PL.PZGiK.9999.EGiB_obreb"/>
  </egb:EGB_DzialkaEwidencyjna>
 </gml:featureMember>
 <gml:featureMember>
  <egb:PrezentacjaGraficzna gml:id="p53">
   <egb:kodObiektu>EGDE</egb:kodObiektu>
   <egb:etykieta><egb:Etykieta><egb:geometria><gml:Point gml:id="g54" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796265.17 7483516.04</gml:pos></gml:Point></egb:geometria><egb:justyfikacja>5</egb:justyfikacja></egb:Etykieta></egb:etykieta>
   <egb:obiektPrzedstawiany xlink:href="PL.PZGiK.9999.EGiB_26af0683-da4e-5d58-a190-7420bf842ebb_2024-05-06T10-00-00"/>
  </egb:PrezentacjaGraficzna>
 </gml:featureMember>
 <gml:featureMember>
  <egb:EGB_Budynek gml:id="PL.PZGiK.9999.EGiB_e043fd16-b21d-586e-8476-998b8f5fc2e9_2024-05-06T10-00-00">
   <egb:idIIP><egb:EGB_IdentyfikatorIIP><egb:lokalnyId>e043fd16-b21d-586e-8476-998b8f5fc2e9</egb:lokalnyId><egb:przestrzenNazw>PL.PZGiK.9999.EGiB</egb:przestrzenNazw><egb:wersjaId>2024-05-06T10:00:00</egb:wersjaId></egb:EGB_IdentyfikatorIIP></egb:idIIP>
   <egb:startObiekt>2024-05-06T10:00:00</egb:startObiekt>
   <egb:startWersjaObiekt>2024-05-06T10:00:00</egb:startWersjaObiekt>
   <egb:idBudynku>999901_2.0001.122.1_BUD</egb:idBudynku>
   <egb:geometria><gml:MultiSurface gml:id="g56" srsName="urn:ogc:def:crs:EPSG::2178"><gml:surfaceMember><gml:Polygon gml:id="g55" srsName="urn:ogc:def:crs:EPSG::2178"><gml:exterior><gml:LinearRing><gml:posList>5796249.87 7483500.32 5796254.66 7483513.48 5796261.24 7483511.08 5796259.18 7483505.45 5796264.82 7483503.39 5796262.09 7483495.88 5796249.87 7483500.32</gml:posList></gml:LinearRing></gml:exterior></gml:Polygon></gml:surfaceMember></gml:MultiSurface></egb:geometria>
   <egb:rodzajWgKST>m</egb:rodzajWgKST>
   <egb:liczbaKondygnacjiNadziemnych>1</egb:liczbaKondygnacjiNadziemnych>
   <egb:liczbaKondygnacjiPodziemnych>0</egb:liczbaKondygnacjiPodziemnych>
   <egb:powZabudowy uom="m2">146</egb:powZabudowy>
   <egb:dzialkaZabudowana xlink:href="PL.PZGiK.9999.EGiB_26af0683-da4e-5d58-a190-7420bf842ebb_2024-05-06T10-00-00"/>
  </egb:EGB_Budynek>
 </gml:featureMember>
 <gml:featureMember>
  <egb:PrezentacjaGraficzna gml:id="p58">
   <egb:kodObiektu>EGBU</egb:kodObiektu>
   <egb:etykieta><egb:Etykieta><egb:geometria><gml:Point gml:id="g59" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796255.68 7483504.59</gml:pos></gml:Point></egb:geometria><egb:justyfikacja>5</egb:justyfikacja></egb:Etykieta></egb:etykieta>
   <egb:obiektPrzedstawiany xlink:href="PL.PZGiK.9999.EGiB_e043fd16-b21d-586e-8476-998b8f5fc2e9_2024-05-06T10-00-00"/>
  </egb:PrezentacjaGraficzna>
 </gml:featureMember>
 <gml:featureMember>
  <ot:OT_Ogrodzenia gml:id="PL.PZGiK.9999.BDOT500_e34dc07c-4ca0-5919-80fc-3a3bf6c98361_2024-05-06T10-00-00">
   <ot:idIIP><ot:OT_IdentyfikatorIIP><ot:lokalnyId>e34dc07c-4ca0-5919-80fc-3a3bf6c98361</ot:lokalnyId><ot:przestrzenNazw>PL.PZGiK.9999.BDOT500</ot:przestrzenNazw><ot:wersjaId>2024-05-06T10:00:00</ot:wersjaId></ot:OT_IdentyfikatorIIP></ot:idIIP>
   <ot:startObiekt>2024-05-06T10:00:00</ot:startObiekt>
   <ot:startWersjaObiekt>2024-05-06T10:00:00</ot:startWersjaObiekt>
   <ot:zrodlo>O</ot:zrodlo>
   <ot:geometria><gml:MultiCurve gml:id="g61" srsName="urn:ogc:def:crs:EPSG::2178"><gml:curveMember><gml:LineString gml:id="g60" srsName="urn:ogc:def:crs:EPSG::2178"><gml:posList>5796250.61 7483518.14 5796243.29 7483498.03</gml:posList></gml:LineString></gml:curveMember></gml:MultiCurve></ot:geometria>
   <ot:rodzajOgrodzenia>o</ot:rodzajOgrodzenia>
  </ot:OT_Ogrodzenia>
 </gml:featureMember>
 <gml:featureMember>
  <ot:OT_Ogrodzenia gml:id="PL.PZGiK.9999.BDOT500_53776ed4-1350-5124-88e3-d179a66368eb_2024-05-06T10-00-00">
   <ot:idIIP><ot:OT_IdentyfikatorIIP><ot:lokalnyId>53776ed4-1350-5124-88e3-d179a66368eb</ot:lokalnyId><ot:przestrzenNazw>PL.PZGiK.9999.BDOT500</ot:przestrzenNazw><ot:wersjaId>2024-05-06T10:00:00</ot:wersjaId></ot:OT_IdentyfikatorIIP></ot:idIIP>
   <ot:startObiekt>2024-05-06T10:00:00</ot:startObiekt>
   <ot:startWersjaObiekt>2024-05-06T10:00:00</ot:startWersjaObiekt>
   <ot:zrodlo>O</ot:zrodlo>
   <ot:geometria><gml:MultiCurve gml:id="g64" srsName="urn:ogc:def:crs:EPSG::2178"><gml:curveMember><gml:LineString gml:id="g63" srsName="urn:ogc:def:crs:EPSG::2178"><gml:posList>5796250.61 7483518.14 5796251.98 7483521.90</gml:posList></gml:LineString></gml:curveMember></gml:MultiCurve></ot:geometria>
   <ot:rodzajOgrodzenia>b</ot:rodzajOgrodzenia>
  </ot:OT_Ogrodzenia>
 </gml:featureMember>
 <gml:featureMember>
  <ot:OT_ZagospodarowanieTerenu gml:id="PL.PZGiK.9999.BDOT500_06f01e11-0bb2-56fc-84d6-1412967bd12d_2024-05-06T10-00-00">
   <ot:idIIP><ot:OT_IdentyfikatorIIP><ot:lokalnyId>06f01e11-0bb2-56fc-84d6-1412967bd12d</ot:lokalnyId><ot:przestrzenNazw>PL.PZGiK.9999.BDOT500</ot:przestrzenNazw><ot:wersjaId>2024-05-06T10:00:00</ot:wersjaId></ot:OT_IdentyfikatorIIP></ot:idIIP>
   <ot:startObiekt>2024-05-06T10:00:00</ot:startObiekt>
   <ot:startWersjaObiekt>2024-05-06T10:00:00</ot:startWersjaObiekt>
   <ot:zrodlo>O</ot:zrodlo>
   <ot:geometria><gml:Point gml:id="g66" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796267.72 7483493.82</gml:pos></gml:Point></ot:geometria>
   <ot:rodzajObiektu>l</ot:rodzajObiektu>
  </ot:OT_ZagospodarowanieTerenu>
 </gml:featureMember>
 <gml:featureMember>
  <ot:OT_ZagospodarowanieTerenu gml:id="PL.PZGiK.9999.BDOT500_2d7472f3-12eb-5287-aa9f-71f7cee819d8_2024-05-06T10-00-00">
   <ot:idIIP><ot:OT_IdentyfikatorIIP><ot:lokalnyId>2d7472f3-12eb-5287-aa9f-71f7cee819d8</ot:lokalnyId><ot:przestrzenNazw>PL.PZGiK.9999.BDOT500</ot:przestrzenNazw><ot:wersjaId>2024-05-06T10:00:00</ot:wersjaId></ot:OT_IdentyfikatorIIP></ot:idIIP>
   <ot:startObiekt>2024-05-06T10:00:00</ot:startObiekt>
   <ot:startWersjaObiekt>2024-05-06T10:00:00</ot:startWersjaObiekt>
   <ot:zrodlo>O</ot:zrodlo>
   <ot:geometria><gml:Point gml:id="g68" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796272.00 7483499.72</gml:pos></gml:Point></ot:geometria>
   <ot:rodzajObiektu>g</ot:rodzajObiektu>
  </ot:OT_ZagospodarowanieTerenu>
 </gml:featureMember>
 <gml:featureMember>
  <ot:OT_ZagospodarowanieTerenu gml:id="PL.PZGiK.9999.BDOT500_41905b27-67a7-5b84-a088-6cd4b059a8d6_2024-05-06T10-00-00">
   <ot:idIIP><ot:OT_IdentyfikatorIIP><ot:lokalnyId>41905b27-67a7-5b84-a088-6cd4b059a8d6</ot:lokalnyId><ot:przestrzenNazw>PL.PZGiK.9999.BDOT500</ot:przestrzenNazw><ot:wersjaId>2024-05-06T10:00:00</ot:wersjaId></ot:OT_IdentyfikatorIIP></ot:idIIP>
   <ot:startObiekt>2024-05-06T10:00:00</ot:startObiekt>
   <ot:startWersjaObiekt>2024-05-06T10:00:00</ot:startWersjaObiekt>
   <ot:zrodlo>O</ot:zrodlo>
   <ot:geometria><gml:Point gml:id="g70" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796257.74 7483521.94</gml:pos></gml:Point></ot:geometria>
   <ot:rodzajObiektu>l</ot:rodzajObiektu>
  </ot:OT_ZagospodarowanieTerenu>
 </gml:featureMember>
 <gml:featureMember>
  <egb:EGB_PunktGraniczny gml:id="PL.PZGiK.9999.EGiB_581541b2-ee7f-5720-b23a-0a061dbf99e7_2024-05-06T10-00-00">
   <egb:idIIP><egb:EGB_IdentyfikatorIIP><egb:lokalnyId>581541b2-ee7f-5720-b23a-0a061dbf99e7</egb:lokalnyId><egb:przestrzenNazw>PL.PZGiK.9999.EGiB</egb:przestrzenNazw><egb:wersjaId>2024-05-06T10:00:00</egb:wersjaId></egb:EGB_IdentyfikatorIIP></egb:idIIP>
   <egb:startObiekt>2024-05-06T10:00:00</egb:startObiekt>
   <egb:startWersjaObiekt>2024-05-06T10:00:00</egb:startWersjaObiekt>
   <egb:geometria><gml:Point gml:id="g72" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796294.48 7483546.87</gml:pos></gml:Point></egb:geometria>
   <egb:idPunktu>999901_2.0001.511</egb:idPunktu>
   <egb:spelnienieWarunkowDokl>1</egb:spelnienieWarunkowDokl>
   <egb:rodzajStabilizacji>1</egb:rodzajStabilizacji>
  </egb:EGB_PunktGraniczny>
 </gml:featureMember>
 <gml:featureMember>
  <egb:EGB_DzialkaEwidencyjna gml:id="PL.PZGiK.9999.EGiB_28b7b7eb-2a59-5c91-824f-a0da30ab3be6_2024-05-06T10-00-00">
   <egb:idIIP><egb:EGB_IdentyfikatorIIP><egb:lokalnyId>28b7b7eb-2a59-5c91-824f-a0da30ab3be6</egb:lokalnyId><egb:przestrzenNazw>PL.PZGiK.9999.EGiB</egb:przestrzenNazw><egb:wersjaId>2024-05-06T10:00:00</egb:wersjaId></egb:EGB_IdentyfikatorIIP></egb:idIIP>
   <egb:startObiekt>2024-05-06T10:00:00</egb:startObiekt>
   <egb:startWersjaObiekt>2024-05-06T10:00:00</egb:startWersjaObiekt>
   <egb:idDzialki>999901_2.0001.123</egb:idDzialki>
   <egb:geometria><gml:Polygon gml:id="g74" srsName="urn:ogc:def:crs:EPSG::2178"><gml:exterior><gml:LinearRing><gml:posList>5796253.47 7483527.75 5796264.41 7483557.82 5796294.48 7483546.87 5796283.54 7483516.80 5796253.47 7483527.75</gml:posList></gml:LinearRing></gml:exterior></gml:Polygon></egb:geometria>
   <egb:poleEwidencyjne uom="ha">0.1024</egb:poleEwidencyjne>
   <egb:dokladnoscReprezentacjiPola>1</egb:dokladnoscReprezentacjiPola>
   <egb:klasouzytek><egb:EGB_Klasouzytek><egb:OFU>B</egb:OFU><egb:powierzchnia uom="ha">0.1024</egb:powierzchnia></egb:EGB_Klasouzytek></egb:klasouzytek>
   <egb:JRG2 xlink:href="PL.PZGiK.9999.EGiB_jednostka"/>
   <egb:punktGranicyDzialki xlink:href="PL.PZGiK.9999.EGiB_0249e70a-fbce-5018-aea4-1de8a7175f8a_2024-05-06T10-00-00"/>
   <egb:punktGranicyDzialki xlink:href="PL.PZGiK.9999.EGiB_cd4f7c26-6790-570d-9088-686a4fe9d25e_2024-05-06T10-00-00"/>
   <egb:punktGranicyDzialki xlink:href="PL.PZGiK.9999.EGiB_581541b2-ee7f-5720-b23a-0a061dbf99e7_2024-05-06T10-00-00"/>
   <egb:punktGranicyDzialki xlink:href="PL.PZGiK.9999.EGiB_17db3c99-8ae7-54fd-b7d5-478e918d20c0_2024-05-06T10-00-00"/>
   <egb:lokalizacjaDzialki xlink:href="PL.PZGiK.9999.EGiB_obreb"/>
  </egb:EGB_DzialkaEwidencyjna>
 </gml:featureMember>
 <gml:featureMember>
  <egb:PrezentacjaGraficzna gml:id="p76">
   <egb:kodObiektu>EGDE</egb:kodObiektu>
   <egb:etykieta><egb:Etykieta><egb:geometria><gml:Point gml:id="g77" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796276.11 7483546.11</gml:pos></gml:Point></egb:geometria><egb:justyfikacja>5</egb:justyfikacja></egb:Etykieta></egb:etykieta>
   <egb:obiektPrzedstawiany xlink:href="PL.PZGiK.9999.EGiB_28b7b7eb-2a59-5c91-824f-a0da30ab3be6_2024-05-06T10-00-00"/>
  </egb:PrezentacjaGraficzna>
 </gml:featureMember>
 <gml:featureMember>
  <egb:EGB_Budynek gml:id="PL.PZGiK.9999.EGiB_1b56331c-22c5-5e6a-9d03-96367683fde7_2024-05-06T10-00-00">
   <egb:idIIP><egb:EGB_IdentyfikatorIIP><egb:lokalnyId>1b56331c-22c5-5e6a-9d03-96367683fde7</egb:lokalnyId><egb:przestrzenNazw>PL.PZGiK.9999.EGiB</egb:przestrzenNazw><egb:wersjaId>2024-05-06T10:00:00</egb:wersjaId></egb:EGB_IdentyfikatorIIP></egb:idIIP>
   <egb:startObiekt>2024-05-06T10:00:00</egb:startObiekt>
   <egb:startWersjaObiekt>2024-05-06T10:00:00</egb:startWersjaObiekt>
   <egb:idBudynku>999901_2.0001.123.1_BUD</egb:idBudynku>
   <egb:geometria><gml:MultiSurface gml:id="g79" srsName="urn:ogc:def:crs:EPSG::2178"><gml:surfaceMember><gml:Polygon gml:id="g78" srsName="urn:ogc:def:crs:EPSG::2178"><gml:exterior><gml:LinearRing><gml:posList>5796262.10 7483530.99 5796265.86 7483541.33 5796275.26 7483537.91 5796271.49 7483527.57 5796262.10 7483530.99</gml:posList></gml:LinearRing></gml:exterior></gml:Polygon></gml:surfaceMember></gml:MultiSurface></egb:geometria>
   <egb:rodzajWgKST>m</egb:rodzajWgKST>
   <egb:liczbaKondygnacjiNadziemnych>2</egb:liczbaKondygnacjiNadziemnych>
   <egb:liczbaKondygnacjiPodziemnych>0</egb:liczbaKondygnacjiPodziemnych>
   <egb:powZabudowy uom="m2">110</egb:powZabudowy>
   <egb:dzialkaZabudowana xlink:href="PL.PZGiK.9999.EGiB_28b7b7eb-2a59-5c91-824f-a0da30ab3be6_2024-05-06T10-00-00"/>
  </egb:EGB_Budynek>
 </gml:featureMember>
 <gml:featureMember>
  <egb:PrezentacjaGraficzna gml:id="p81">
   <egb:kodObiektu>EGBU</egb:kodObiektu>
   <egb:etykieta><egb:Etykieta><egb:geometria><gml:Point gml:id="g82" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796266.63 7483534.66</gml:pos></gml:Point></egb:geometria><egb:justyfikacja>5</egb:justyfikacja></egb:Etykieta></egb:etykieta>
   <egb:obiektPrzedstawiany xlink:href="PL.PZGiK.9999.EGiB_1b56331c-22c5-5e6a-9d03-96367683fde7_2024-05-06T10-00-00"/>
  </egb:PrezentacjaGraficzna>
 </gml:featureMember>
 <gml:featureMember>
  <egb:EGB_Budynek gml:id="PL.PZGiK.9999.EGiB_205b3c2f-2963-53ee-bfd6-2271d0b454d2_2024-05-06T10-00-00">
   <egb:idIIP><egb:EGB_IdentyfikatorIIP><egb:lokalnyId>205b3c2f-2963-53ee-bfd6-2271d0b454d2</egb:lokalnyId><egb:przestrzenNazw>PL.PZGiK.9999.EGiB</egb:przestrzenNazw><egb:wersjaId>2024-05-06T10:00:00</egb:wersjaId></egb:EGB_IdentyfikatorIIP></egb:idIIP>
   <egb:startObiekt>2024-05-06T10:00:00</egb:startObiekt>
   <egb:startWersjaObiekt>2024-05-06T10:00:00</egb:startWersjaObiekt>
   <egb:idBudynku>999901_2.0001.123.2_BUD</egb:idBudynku>
   <egb:geometria><gml:MultiSurface gml:id="g84" srsName="urn:ogc:def:crs:EPSG::2178"><gml:surfaceMember><gml:Polygon gml:id="g83" srsName="urn:ogc:def:crs:EPSG::2178"><gml:exterior><gml:LinearRing><gml:posList>5796281.32 7483539.96 5796284.06 7483547.47 5796289.70 7483545.42 5796286.96 7483537.90 5796281.32 7483539.96</gml:posList></gml:LinearRing></gml:exterior></gml:Polygon></gml:surfaceMember></gml:MultiSurface></egb:geometria>
   <egb:rodzajWgKST>g</egb:rodzajWgKST>
   <egb:liczbaKondygnacjiNadziemnych>1</egb:liczbaKondygnacjiNadziemnych>
   <egb:liczbaKondygnacjiPodziemnych>0</egb:liczbaKondygnacjiPodziemnych>
   <egb:powZabudowy uom="m2">48</egb:powZabudowy>
   <egb:dzialkaZabudowana xlink:href="PL.PZGiK.9999.EGiB_28b7b7eb-2a59-5c91-824f-a0da30ab3be6_2024-05-06T10-00-00"/>
  </egb:EGB_Budynek>
 </gml:featureMember>
 <gml:featureMember>
  <egb:PrezentacjaGraficzna gml:id="p86">
   <egb:kodObiektu>EGBU</egb:kodObiektu>
   <egb:etykieta><egb:Etykieta><egb:geometria><gml:Point gml:id="g87" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796285.51 7483542.69</gml:pos></gml:Point></egb:geometria><egb:justyfikacja>5</egb:justyfikacja></egb:Etykieta></egb:etykieta>
   <egb:obiektPrzedstawiany xlink:href="PL.PZGiK.9999.EGiB_205b3c2f-2963-53ee-bfd6-2271d0b454d2_2024-05-06T10-00-00"/>
  </egb:PrezentacjaGraficzna>
 </gml:featureMember>
 <gml:featureMember>
  <ot:OT_Ogrodzenia gml:id="PL.PZGiK.9999.BDOT500_a7008bb3-74d5-5176-8158-5dc2af3cb69e_2024-05-06T10-00-00">
   <ot:idIIP><ot:OT_IdentyfikatorIIP><ot:lokalnyId>a7008bb3-74d5-5176-8158-5dc2af3cb69e</ot:lokalnyId><ot:przestrzenNazw>PL.PZGiK.9999.BDOT500</ot:przestrzenNazw><ot:wersjaId>2024-05-06T10:00:00</ot:wersjaId></ot:OT_IdentyfikatorIIP></ot:idIIP>
   <ot:startObiekt>2024-05-06T10:00:00</ot:startObiekt>
   <ot:startWersjaObiekt>2024-05-06T10:00:00</ot:startWersjaObiekt>
   <ot:zrodlo>O</ot:zrodlo>
   <ot:geometria><gml:MultiCurve gml:id="g89" srsName="urn:ogc:def:crs:EPSG::2178"><gml:curveMember><gml:LineString gml:id="g88" srsName="urn:ogc:def:crs:EPSG::2178"><gml:posList>5796261.56 7483548.21 5796254.24 7483528.10 5796283.18 7483517.57 5796293.71 7483546.51 5796264.77 7483557.05 5796262.92 7483551.97</gml:posList></gml:LineString></gml:curveMember></gml:MultiCurve></ot:geometria>
   <ot:rodzajOgrodzenia>o</ot:rodzajOgrodzenia>
  </ot:OT_Ogrodzenia>
 </gml:featureMember>
 <gml:featureMember>
  <ot:OT_Ogrodzenia gml:id="PL.PZGiK.9999.BDOT500_50875627-c880-5c57-915a-0676c79fb952_2024-05-06T10-00-00">
   <ot:idIIP><ot:OT_IdentyfikatorIIP><ot:lokalnyId>50875627-c880-5c57-915a-0676c79fb952</ot:lokalnyId><ot:przestrzenNazw>PL.PZGiK.9999.BDOT500</ot:przestrzenNazw><ot:wersjaId>2024-05-06T10:00:00</ot:wersjaId></ot:OT_IdentyfikatorIIP></ot:idIIP>
   <ot:startObiekt>2024-05-06T10:00:00</ot:startObiekt>
   <ot:startWersjaObiekt>2024-05-06T10:00:00</ot:startWersjaObiekt>
   <ot:zrodlo>O</ot:zrodlo>
   <ot:geometria><gml:MultiCurve gml:id="g92" srsName="urn:ogc:def:crs:EPSG::2178"><gml:curveMember><gml:LineString gml:id="g91" srsName="urn:ogc:def:crs:EPSG::2178"><gml:posList>5796261.56 7483548.21 5796262.92 7483551.97</gml:posList></gml:LineString></gml:curveMember></gml:MultiCurve></ot:geometria>
   <ot:rodzajOgrodzenia>b</ot:rodzajOgrodzenia>
  </ot:OT_Ogrodzenia>
 </gml:featureMember>
 <gml:featureMember>
  <ot:OT_ZagospodarowanieTerenu gml:id="PL.PZGiK.9999.BDOT500_6e833b00-8d1d-59ae-ad8d-37998444af57_2024-05-06T10-00-00">
   <ot:idIIP><ot:OT_IdentyfikatorIIP><ot:lokalnyId>6e833b00-8d1d-59ae-ad8d-37998444af57</ot:lokalnyId><ot:przestrzenNazw>PL.PZGiK.9999.BDOT500</ot:przestrzenNazw><ot:wersjaId>2024-05-06T10:00:00</ot:wersjaId></ot:OT_IdentyfikatorIIP></ot:idIIP>
   <ot:startObiekt>2024-05-06T10:00:00</ot:startObiekt>
   <ot:startWersjaObiekt>2024-05-06T10:00:00</ot:startWersjaObiekt>
   <ot:zrodlo>O</ot:zrodlo>
   <ot:geometria><gml:Point gml:id="g94" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796278.67 7483523.89</gml:pos></gml:Point></ot:geometria>
   <ot:rodzajObiektu>l</ot:rodzajObiektu>
  </ot:OT_ZagospodarowanieTerenu>
 </gml:featureMember>
 <gml:featureMember>
  <ot:OT_ZagospodarowanieTerenu gml:id="PL.PZGiK.9999.BDOT500_c8894eb0-3b21-5f08-a465-4f1e9b6c6b8e_2024-05-06T10-00-00">
   <ot:idIIP><ot:OT_IdentyfikatorIIP><ot:lokalnyId>c8894eb0-3b21-5f08-a465-4f1e9b6c6b8e</ot:lokalnyId><ot:przestrzenNazw>PL.PZGiK.9999.BDOT500</ot:przestrzenNazw><ot:wersjaId>2024-05-06T10:00:00</ot:wersjaId></ot:OT_IdentyfikatorIIP></ot:idIIP>
   <ot:startObiekt>2024-05-06T10:00:00</ot:startObiekt>
   <ot:startWersjaObiekt>2024-05-06T10:00:00</ot:startWersjaObiekt>
   <ot:zrodlo>O</ot:zrodlo>
   <ot:geometria><gml:Point gml:id="g96" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796282.94 7483529.79</gml:pos></gml:Point></ot:geometria>
   <ot:rodzajObiektu>g</ot:rodzajObiektu>
  </ot:OT_ZagospodarowanieTerenu>
 </gml:featureMember>
 <gml:featureMember>
  <ot:OT_ZagospodarowanieTerenu gml:id="PL.PZGiK.9999.BDOT500_3652df55-4fce-5741-8f7a-04bba8c2261d_2024-05-06T10-00-00">
   <ot:idIIP><ot:OT_IdentyfikatorIIP><ot:lokalnyId>3652df55-4fce-5741-8f7a-04bba8c2261d</ot:lokalnyId><ot:przestrzenNazw>PL.PZGiK.9999.BDOT500</ot:przestrzenNazw><ot:wersjaId>2024-05-06T10:00:00</ot:wersjaId></ot:OT_IdentyfikatorIIP></ot:idIIP>
   <ot:startObiekt>2024-05-06T10:00:00</ot:startObiekt>
   <ot:startWersjaObiekt>2024-05-06T10:00:00</ot:startWersjaObiekt>
   <ot:zrodlo>O</ot:zrodlo>
   <ot:geometria><gml:Point gml:id="g98" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796268.68 7483552.01</gml:pos></gml:Point></ot:geometria>
   <ot:rodzajObiektu>l</ot:rodzajObiektu>
  </ot:OT_ZagospodarowanieTerenu>
 </gml:featureMember>
 <gml:featureMember>
  <egb:EGB_PunktGraniczny gml:id="PL.PZGiK.9999.EGiB_35c696a7-2911-5448-952c-a3190a23ed06_2024-05-06T10-00-00">
   <egb:idIIP><egb:EGB_IdentyfikatorIIP><egb:lokalnyId>35c696a7-2911-5448-952c-a3190a23ed06</egb:lokalnyId><egb:przestrzenNazw>PL.PZGiK.9999.EGiB</egb:przestrzenNazw><egb:wersjaId>2024-05-06T10:00:00</egb:wersjaId></egb:EGB_IdentyfikatorIIP></egb:idIIP>
   <egb:startObiekt>2024-05-06T10:00:00</egb:startObiekt>
   <egb:startWersjaObiekt>2024-05-06T10:00:00</egb:startWersjaObiekt>
   <egb:geometria><gml:Point gml:id="g100" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796192.11 7483481.97</gml:pos></gml:Point></egb:geometria>
   <egb:idPunktu>999901_2.0001.512</egb:idPunktu>
   <egb:spelnienieWarunkowDokl>1</egb:spelnienieWarunkowDokl>
   <egb:rodzajStabilizacji>1</egb:rodzajStabilizacji>
  </egb:EGB_PunktGraniczny>
 </gml:featureMember>
 <gml:featureMember>
  <egb:EGB_PunktGraniczny gml:id="PL.PZGiK.9999.EGiB_94c71836-9960-5902-b1ee-b575f8b6ec20_2024-05-06T10-00-00">
   <egb:idIIP><egb:EGB_IdentyfikatorIIP><egb:lokalnyId>94c71836-9960-5902-b1ee-b575f8b6ec20</egb:lokalnyId><egb:przestrzenNazw>PL.PZGiK.9999.EGiB</egb:przestrzenNazw><egb:wersjaId>2024-05-06T10:00:00</egb:wersjaId></egb:EGB_IdentyfikatorIIP></egb:idIIP>
   <egb:startObiekt>2024-05-06T10:00:00</egb:startObiekt>
   <egb:startWersjaObiekt>2024-05-06T10:00:00</egb:startWersjaObiekt>
   <egb:geometria><gml:Point gml:id="g102" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796208.53 7483527.08</gml:pos></gml:Point></egb:geometria>
   <egb:idPunktu>999901_2.0001.513</egb:idPunktu>
   <egb:spelnienieWarunkowDokl>1</egb:spelnienieWarunkowDokl>
   <egb:rodzajStabilizacji>1</egb:rodzajStabilizacji>
  </egb:EGB_PunktGraniczny>
 </gml:featureMember>
 <gml:featureMember>
  <egb:EGB_DzialkaEwidencyjna gml:id="PL.PZGiK.9999.EGiB_40014c42-62f3-55e0-b26b-9681d5a5ba30_2024-05-06T10-00-00">
   <egb:idIIP><egb:EGB_IdentyfikatorIIP><egb:lokalnyId>40014c42-62f3-55e0-b26b-9681d5a5ba30</egb:lokalnyId><egb:przestrzenNazw>PL.PZGiK.9999.EGiB</egb:przestrzenNazw><egb:wersjaId>2024-05-06T10:00:00</egb:wersjaId></egb:EGB_IdentyfikatorIIP></egb:idIIP>
   <egb:startObiekt>2024-05-06T10:00:00</egb:startObiekt>
   <egb:startWersjaObiekt>2024-05-06T10:00:00</egb:startWersjaObiekt>
   <egb:idDzialki>999901_2.0001.124/1</egb:idDzialki>
   <egb:geometria><gml:Polygon gml:id="g104" srsName="urn:ogc:def:crs:EPSG::2178"><gml:exterior><gml:LinearRing><gml:posList>5796192.11 7483481.97 5796208.53 7483527.08 5796234.84 7483517.50 5796218.42 7483472.39 5796192.11 7483481.97</gml:posList></gml:LinearRing></gml:exterior></gml:Polygon></egb:geometria>
   <egb:poleEwidencyjne uom="ha">0.1344</egb:poleEwidencyjne>
   <egb:dokladnoscReprezentacjiPola>1</egb:dokladnoscReprezentacjiPola>
   <egb:klasouzytek><egb:EGB_Klasouzytek><egb:OFU>Bi</egb:OFU><egb:powierzchnia uom="ha">0.1344</egb:powierzchnia></egb:EGB_Klasouzytek></egb:klasouzytek>
   <egb:JRG2 xlink:href="PL.PZGiK.9999.EGiB_jednostka"/>
   <egb:punktGranicyDzialki xlink:href="PL.PZGiK.9999.EGiB_35c696a7-2911-5448-952c-a3190a23ed06_2024-05-06T10-00-00"/>
   <egb:punktGranicyDzialki xlink:href="PL.PZGiK.9999.EGiB_94c71836-9960-5902-b1ee-b575f8b6ec20_2024-05-06T10-00-00"/>
   <egb:punktGranicyDzialki xlink:href="PL.PZGiK.9999.EGiB_92871898-572e-5e95-ae77-9b9a53ff0b4a_2024-05-06T10-00-00"/>
   <egb:punktGranicyDzialki xlink:href="PL.PZGiK.9999.EGiB_bf3b2fad-5791-5b47-ab35-99ab4b12986e_2024-05-06T10-00-00"/>
   <egb:lokalizacjaDzialki xlink:href="PL.PZGiK.9999.EGiB_obreb"/>
  </egb:EGB_DzialkaEwidencyjna>
 </gml:featureMember>
 <gml:featureMember>
  <egb:PrezentacjaGraficzna gml:id="p106">
   <egb:kodObiektu>EGDE</egb:kodObiektu>
   <egb:etykieta><egb:Etykieta><egb:geometria><gml:Point gml:id="g107" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796218.01 7483515.11</gml:pos></gml:Point></egb:geometria><egb:justyfikacja>5</egb:justyfikacja></egb:Etykieta></egb:etykieta>
   <egb:obiektPrzedstawiany xlink:href="PL.PZGiK.9999.EGiB_40014c42-62f3-55e0-b26b-9681d5a5ba30_2024-05-06T10-00-00"/>
  </egb:PrezentacjaGraficzna>
 </gml:featureMember>
 <gml:featureMember>
  <egb:EGB_Budynek gml:id="PL.PZGiK.9999.EGiB_db6f31b9-83ec-5409-8dd5-5afa3d73f420_2024-05-06T10-00-00">
   <egb:idIIP><egb:EGB_IdentyfikatorIIP><egb:lokalnyId>db6f31b9-83ec-5409-8dd5-5afa3d73f420</egb:lokalnyId><egb:przestrzenNazw>PL.PZGiK.9999.EGiB</egb:przestrzenNazw><egb:wersjaId>2024-05-06T10:00:00</egb:wersjaId></egb:EGB_IdentyfikatorIIP></egb:idIIP>
   <egb:startObiekt>2024-05-06T10:00:00</egb:startObiekt>
   <egb:startWersjaObiekt>2024-05-06T10:00:00</egb:startWersjaObiekt>
   <egb:idBudynku>999901_2.0001.124/1.1_BUD</egb:idBudynku>
   <egb:geometria><gml:MultiSurface gml:id="g109" srsName="urn:ogc:def:crs:EPSG::2178"><gml:surfaceMember><gml:Polygon gml:id="g108" srsName="urn:ogc:def:crs:EPSG::2178"><gml:exterior><gml:LinearRing><gml:posList>5796199.55 7483487.78 5796207.75 7483510.33 5796223.73 7483504.52 5796215.52 7483481.96 5796199.55 7483487.78</gml:posList></gml:LinearRing></gml:exterior><gml:interior><gml:LinearRing><gml:posList>5796206.98 7483493.59 5796210.40 7483502.98 5796216.98 7483500.59 5796213.56 7483491.19 5796206.98 7483493.59</gml:posList></gml:LinearRing></gml:interior></gml:Polygon></gml:surfaceMember></gml:MultiSurface></egb:geometria>
   <egb:rodzajWgKST>k</egb:rodzajWgKST>
   <egb:liczbaKondygnacjiNadziemnych>2</egb:liczbaKondygnacjiNadziemnych>
   <egb:liczbaKondygnacjiPodziemnych>0</egb:liczbaKondygnacjiPodziemnych>
   <egb:powZabudowy uom="m2">338</egb:powZabudowy>
   <egb:dzialkaZabudowana xlink:href="PL.PZGiK.9999.EGiB_40014c42-62f3-55e0-b26b-9681d5a5ba30_2024-05-06T10-00-00"/>
  </egb:EGB_Budynek>
 </gml:featureMember>
 <gml:featureMember>
  <egb:PrezentacjaGraficzna gml:id="p111">
   <egb:kodObiektu>EGBU</egb:kodObiektu>
   <egb:etykieta><egb:Etykieta><egb:geometria><gml:Point gml:id="g112" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796209.37 7483488.46</gml:pos></gml:Point></egb:geometria><egb:justyfikacja>5</egb:justyfikacja></egb:Etykieta></egb:etykieta>
   <egb:obiektPrzedstawiany xlink:href="PL.PZGiK.9999.EGiB_db6f31b9-83ec-5409-8dd5-5afa3d73f420_2024-05-06T10-00-00"/>
  </egb:PrezentacjaGraficzna>
 </gml:featureMember>
 <gml:featureMember>
  <egb:EGB_PunktGraniczny gml:id="PL.PZGiK.9999.EGiB_6426abba-5e46-5a18-8fb8-abe463bb6554_2024-05-06T10-00-00">
   <egb:idIIP><egb:EGB_IdentyfikatorIIP><egb:lokalnyId>6426abba-5e46-5a18-8fb8-abe463bb6554</egb:lokalnyId><egb:przestrzenNazw>PL.PZGiK.9999.EGiB</egb:przestrzenNazw><egb:wersjaId>2024-05-06T10:00:00</egb:wersjaId></egb:EGB_IdentyfikatorIIP></egb:idIIP>
   <egb:startObiekt>2024-05-06T10:00:00</egb:startObiekt>
   <egb:startWersjaObiekt>2024-05-06T10:00:00</egb:startWersjaObiekt>
   <egb:geometria><gml:Point gml:id="g113" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796224.94 7483572.18</gml:pos></gml:Point></egb:geometria>
   <egb:idPunktu>999901_2.0001.514</egb:idPunktu>
   <egb:spelnienieWarunkowDokl>1</egb:spelnienieWarunkowDokl>
   <egb:rodzajStabilizacji>1</egb:rodzajStabilizacji>
  </egb:EGB_PunktGraniczny>
 </gml:featureMember>
 <gml:featureMember>
  <egb:EGB_DzialkaEwidencyjna gml:id="PL.PZGiK.9999.EGiB_61953fdf-1f53-54e5-9939-a338889be2ce_2024-05-06T10-00-00">
   <egb:idIIP><egb:EGB_IdentyfikatorIIP><egb:lokalnyId>61953fdf-1f53-54e5-9939-a338889be2ce</egb:lokalnyId><egb:przestrzenNazw>PL.PZGiK.9999.EGiB</egb:przestrzenNazw><egb:wersjaId>2024-05-06T10:00:00</egb:wersjaId></egb:EGB_IdentyfikatorIIP></egb:idIIP>
   <egb:startObiekt>2024-05-06T10:00:00</egb:startObiekt>
   <egb:startWersjaObiekt>2024-05-06T10:00:00</egb:startWersjaObiekt>
   <egb:idDzialki>999901_2.0001.124/2</egb:idDzialki>
   <egb:geometria><gml:Polygon gml:id="g115" srsName="urn:ogc:def:crs:EPSG::2178"><gml:exterior><gml:LinearRing><gml:posList>5796208.53 7483527.08 5796224.94 7483572.18 5796251.26 7483562.60 5796234.84 7483517.50 5796208.53 7483527.08</gml:posList></gml:LinearRing></gml:exterior></gml:Polygon></egb:geometria>
   <egb:poleEwidencyjne uom="ha">0.1344</egb:poleEwidencyjne>
   <egb:dokladnoscReprezentacjiPola>1</egb:dokladnoscReprezentacjiPola>
   <egb:klasouzytek><egb:EGB_Klasouzytek><egb:OFU>R</egb:OFU><egb:powierzchnia uom="ha">0.1344</egb:powierzchnia></egb:EGB_Klasouzytek></egb:klasouzytek>
   <egb:JRG2 xlink:href="PL.PZGiK.9999.EGiB_jednostka"/>
   <egb:punktGranicyDzialki xlink:href="PL.PZGiK.9999.EGiB_94c71836-9960-5902-b1ee-b575f8b6ec20_2024-05-06T10-00-00"/>
   <egb:punktGranicyDzialki xlink:href="PL.PZGiK.9999.EGiB_6426abba-5e46-5a18-8fb8-abe463bb6554_2024-05-06T10-00-00"/>
   <egb:punktGranicyDzialki xlink:href="PL.PZGiK.9999.EGiB_1bf8cbd1-757b-5bde-8aaa-a5249c71bd08_2024-05-06T10-00-00"/>
   <egb:punktGranicyDzialki xlink:href="PL.PZGiK.9999.EGiB_92871898-572e-5e95-ae77-9b9a53ff0b4a_2024-05-06T10-00-00"/>
   <egb:lokalizacjaDzialki xlink:href="PL.PZGiK.9999.EGiB_obreb"/>
  </egb:EGB_DzialkaEwidencyjna>
 </gml:featureMember>
 <gml:featureMember>
  <egb:PrezentacjaGraficzna gml:id="p117">
   <egb:kodObiektu>EGDE</egb:kodObiektu>
   <egb:etykieta><egb:Etykieta><egb:geometria><gml:Point gml:id="g118" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796222.37 7483547.58</gml:pos></gml:Point></egb:geometria><egb:justyfikacja>5</egb:justyfikacja></egb:Etykieta></egb:etykieta>
   <egb:obiektPrzedstawiany xlink:href="PL.PZGiK.9999.EGiB_61953fdf-1f53-54e5-9939-a338889be2ce_2024-05-06T10-00-00"/>
  </egb:PrezentacjaGraficzna>
 </gml:featureMember>
 <gml:featureMember>
  <ot:OT_Skarpa gml:id="PL.PZGiK.9999.BDOT500_6a85a52d-110f-561b-9bbc-a4623311bacd_2024-05-06T10-00-00">
   <ot:idIIP><ot:OT_IdentyfikatorIIP><ot:lokalnyId>6a85a52d-110f-561b-9bbc-a4623311bacd</ot:lokalnyId><ot:przestrzenNazw>PL.PZGiK.9999.BDOT500</ot:przestrzenNazw><ot:wersjaId>2024-05-06T10:00:00</ot:wersjaId></ot:OT_IdentyfikatorIIP></ot:idIIP>
   <ot:startObiekt>2024-05-06T10:00:00</ot:startObiekt>
   <ot:startWersjaObiekt>2024-05-06T10:00:00</ot:startWersjaObiekt>
   <ot:zrodlo>O</ot:zrodlo>
   <ot:geometria><gml:Polygon gml:id="g119" srsName="urn:ogc:def:crs:EPSG::2178"><gml:exterior><gml:LinearRing><gml:posList>5796224.68 7483527.58 5796228.95 7483545.18 5796237.93 7483561.07 5796242.63 7483559.36 5796235.53 7483542.79 5796230.31 7483525.53 5796224.68 7483527.58</gml:posList></gml:LinearRing></gml:exterior></gml:Polygon></ot:geometria>
   <ot:rodzajSkarpy>k</ot:rodzajSkarpy>
   <ot:poczatekGorySkarpy><gml:Point gml:id="g120" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796242.63 7483559.36</gml:pos></gml:Point></ot:poczatekGorySkarpy>
   <ot:koniecGorySkarpy><gml:Point gml:id="g121" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796230.31 7483525.53</gml:pos></gml:Point></ot:koniecGorySkarpy>
  </ot:OT_Skarpa>
 </gml:featureMember>
 <gml:featureMember>
  <ot:OT_Komunikacja gml:id="PL.PZGiK.9999.BDOT500_628712fc-86f0-5173-ac93-53282a5344b3_2024-05-06T10-00-00">
   <ot:idIIP><ot:OT_IdentyfikatorIIP><ot:lokalnyId>628712fc-86f0-5173-ac93-53282a5344b3</ot:lokalnyId><ot:przestrzenNazw>PL.PZGiK.9999.BDOT500</ot:przestrzenNazw><ot:wersjaId>2024-05-06T10:00:00</ot:wersjaId></ot:OT_IdentyfikatorIIP></ot:idIIP>
   <ot:startObiekt>2024-05-06T10:00:00</ot:startObiekt>
   <ot:startWersjaObiekt>2024-05-06T10:00:00</ot:startWersjaObiekt>
   <ot:zrodlo>O</ot:zrodlo>
   <ot:geometria><gml:Polygon gml:id="g123" srsName="urn:ogc:def:crs:EPSG::2178"><gml:exterior><gml:LinearRing><gml:posList>5796222.18 7483471.03 5796255.01 7483561.24 5796260.65 7483559.18 5796227.82 7483468.97 5796222.18 7483471.03</gml:posList></gml:LinearRing></gml:exterior></gml:Polygon></ot:geometria>
   <ot:rodzajObiektu>j</ot:rodzajObiektu>
  </ot:OT_Komunikacja>
 </gml:featureMember>
 <gml:featureMember>
  <ot:OT_Komunikacja gml:id="PL.PZGiK.9999.BDOT500_b3af37df-4d78-5434-91e1-dcb1309e547b_2024-05-06T10-00-00">
   <ot:idIIP><ot:OT_IdentyfikatorIIP><ot:lokalnyId>b3af37df-4d78-5434-91e1-dcb1309e547b</ot:lokalnyId><ot:przestrzenNazw>PL.PZGiK.9999.BDOT500</ot:przestrzenNazw><ot:wersjaId>2024-05-06T10:00:00</ot:wersjaId></ot:OT_IdentyfikatorIIP></ot:idIIP>
   <ot:startObiekt>2024-05-06T10:00:00</ot:startObiekt>
   <ot:startWersjaObiekt>2024-05-06T10:00:00</ot:startWersjaObiekt>
   <ot:zrodlo>O</ot:zrodlo>
   <ot:geometria><gml:Polygon gml:id="g125" srsName="urn:ogc:def:crs:EPSG::2178"><gml:exterior><gml:LinearRing><gml:posList>5796229.32 7483468.43 5796262.16 7483558.64 5796263.85 7483558.02 5796231.01 7483467.81 5796229.32 7483468.43</gml:posList></gml:LinearRing></gml:exterior></gml:Polygon></ot:geometria>
   <ot:rodzajObiektu>c</ot:rodzajObiektu>
  </ot:OT_Komunikacja>
 </gml:featureMember>
 <gml:featureMember>
  <ges:GES_PrzewodWodociagowy gml:id="PL.PZGiK.9999.GESUT_bba0d98b-447c-5375-b61f-154278175d8e_2024-05-06T10-00-00">
   <ges:idIIP><ges:GES_IdentyfikatorIIP><ges:lokalnyId>bba0d98b-447c-5375-b61f-154278175d8e</ges:lokalnyId><ges:przestrzenNazw>PL.PZGiK.9999.GESUT</ges:przestrzenNazw><ges:wersjaId>2024-05-06T10:00:00</ges:wersjaId></ges:GES_IdentyfikatorIIP></ges:idIIP>
   <ges:startObiekt>2024-05-06T10:00:00</ges:startObiekt>
   <ges:startWersjaObiekt>2024-05-06T10:00:00</ges:startWersjaObiekt>
   <ges:zrodlo>O</ges:zrodlo>
   <ges:status>i</ges:status>
   <ges:geometria><gml:LineString gml:id="g127" srsName="urn:ogc:def:crs:EPSG::2178"><gml:posList>5796221.05 7483471.44 5796237.47 7483516.54 5796253.89 7483561.65</gml:posList></gml:LineString></ges:geometria>
   <ges:srednica>110</ges:srednica>
  </ges:GES_PrzewodWodociagowy>
 </gml:featureMember>
 <gml:featureMember>
  <ges:PrezentacjaGraficzna gml:id="p129">
   <ges:kodObiektu>SUWP</ges:kodObiektu>
   <ges:etykieta><ges:Etykieta><ges:geometria><gml:Point gml:id="g130" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796231.97 7483499.39</gml:pos></gml:Point></ges:geometria><ges:justyfikacja>5</ges:justyfikacja><ges:katObrotu>0.3491</ges:katObrotu></ges:Etykieta></ges:etykieta>
   <ges:obiektPrzedstawiany xlink:href="PL.PZGiK.9999.GESUT_bba0d98b-447c-5375-b61f-154278175d8e_2024-05-06T10-00-00"/>
  </ges:PrezentacjaGraficzna>
 </gml:featureMember>
 <gml:featureMember>
  <ges:GES_PrzewodKanalizacyjny gml:id="PL.PZGiK.9999.GESUT_3b32dc02-7c70-5d84-9a38-0907f8f7ba09_2024-05-06T10-00-00">
   <ges:idIIP><ges:GES_IdentyfikatorIIP><ges:lokalnyId>3b32dc02-7c70-5d84-9a38-0907f8f7ba09</ges:lokalnyId><ges:przestrzenNazw>PL.PZGiK.9999.GESUT</ges:przestrzenNazw><ges:wersjaId>2024-05-06T10:00:00</ges:wersjaId></ges:GES_IdentyfikatorIIP></ges:idIIP>
   <ges:startObiekt>2024-05-06T10:00:00</ges:startObiekt>
   <ges:startWersjaObiekt>2024-05-06T10:00:00</ges:startWersjaObiekt>
   <ges:zrodlo>O</ges:zrodlo>
   <ges:status>i</ges:status>
   <ges:geometria><gml:LineString gml:id="g131" srsName="urn:ogc:def:crs:EPSG::2178"><gml:posList>5796225.75 7483469.73 5796242.17 7483514.83 5796258.59 7483559.94</gml:posList></gml:LineString></ges:geometria>
   <ges:srednica>200</ges:srednica>
  </ges:GES_PrzewodKanalizacyjny>
 </gml:featureMember>
 <gml:featureMember>
  <ges:PrezentacjaGraficzna gml:id="p133">
   <ges:kodObiektu>SUKP</ges:kodObiektu>
   <ges:etykieta><ges:Etykieta><ges:geometria><gml:Point gml:id="g134" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796241.46 7483510.83</gml:pos></gml:Point></ges:geometria><ges:justyfikacja>5</ges:justyfikacja><ges:katObrotu>0.3491</ges:katObrotu></ges:Etykieta></ges:etykieta>
   <ges:obiektPrzedstawiany xlink:href="PL.PZGiK.9999.GESUT_3b32dc02-7c70-5d84-9a38-0907f8f7ba09_2024-05-06T10-00-00"/>
  </ges:PrezentacjaGraficzna>
 </gml:featureMember>
 <gml:featureMember>
  <ges:GES_PrzewodGazowy gml:id="PL.PZGiK.9999.GESUT_4c735250-c4b9-5da6-bd0b-2ef9368c2281_2024-05-06T10-00-00">
   <ges:idIIP><ges:GES_IdentyfikatorIIP><ges:lokalnyId>4c735250-c4b9-5da6-bd0b-2ef9368c2281</ges:lokalnyId><ges:przestrzenNazw>PL.PZGiK.9999.GESUT</ges:przestrzenNazw><ges:wersjaId>2024-05-06T10:00:00</ges:wersjaId></ges:GES_IdentyfikatorIIP></ges:idIIP>
   <ges:startObiekt>2024-05-06T10:00:00</ges:startObiekt>
   <ges:startWersjaObiekt>2024-05-06T10:00:00</ges:startWersjaObiekt>
   <ges:zrodlo>O</ges:zrodlo>
   <ges:status>i</ges:status>
   <ges:geometria><gml:LineString gml:id="g135" srsName="urn:ogc:def:crs:EPSG::2178"><gml:posList>5796219.55 7483471.98 5796235.97 7483517.09 5796252.38 7483562.19</gml:posList></gml:LineString></ges:geometria>
   <ges:srednica>63</ges:srednica>
  </ges:GES_PrzewodGazowy>
 </gml:featureMember>
 <gml:featureMember>
  <ges:PrezentacjaGraficzna gml:id="p137">
   <ges:kodObiektu>SUGP</ges:kodObiektu>
   <ges:etykieta><ges:Etykieta><ges:geometria><gml:Point gml:id="g138" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796241.41 7483530.01</gml:pos></gml:Point></ges:geometria><ges:justyfikacja>5</ges:justyfikacja><ges:katObrotu>0.3491</ges:katObrotu></ges:Etykieta></ges:etykieta>
   <ges:obiektPrzedstawiany xlink:href="PL.PZGiK.9999.GESUT_4c735250-c4b9-5da6-bd0b-2ef9368c2281_2024-05-06T10-00-00"/>
  </ges:PrezentacjaGraficzna>
 </gml:featureMember>
 <gml:featureMember>
  <ges:GES_PrzewodWodociagowy gml:id="PL.PZGiK.9999.GESUT_b60d3141-9b5a-5a24-a66b-b0cc6f75d5d4_2024-05-06T10-00-00">
   <ges:idIIP><ges:GES_IdentyfikatorIIP><ges:lokalnyId>b60d3141-9b5a-5a24-a66b-b0cc6f75d5d4</ges:lokalnyId><ges:przestrzenNazw>PL.PZGiK.9999.GESUT</ges:przestrzenNazw><ges:wersjaId>2024-05-06T10:00:00</ges:wersjaId></ges:GES_IdentyfikatorIIP></ges:idIIP>
   <ges:startObiekt>2024-05-06T10:00:00</ges:startObiekt>
   <ges:startWersjaObiekt>2024-05-06T10:00:00</ges:startWersjaObiekt>
   <ges:zrodlo>O</ges:zrodlo>
   <ges:status>i</ges:status>
   <ges:geometria><gml:LineString gml:id="g139" srsName="urn:ogc:def:crs:EPSG::2178"><gml:posList>5796226.18 7483485.53 5796242.35 7483479.65</gml:posList></gml:LineString></ges:geometria>
   <ges:srednica>32</ges:srednica>
  </ges:GES_PrzewodWodociagowy>
 </gml:featureMember>
 <gml:featureMember>
  <ges:GES_UrzadzeniaSiecElektroenergetyczna gml:id="PL.PZGiK.9999.GESUT_0fb853a0-8752-586a-98ba-007c71a0ef9d_2024-05-06T10-00-00">
   <ges:idIIP><ges:GES_IdentyfikatorIIP><ges:lokalnyId>0fb853a0-8752-586a-98ba-007c71a0ef9d</ges:lokalnyId><ges:przestrzenNazw>PL.PZGiK.9999.GESUT</ges:przestrzenNazw><ges:wersjaId>2024-05-06T10:00:00</ges:wersjaId></ges:GES_IdentyfikatorIIP></ges:idIIP>
   <ges:startObiekt>2024-05-06T10:00:00</ges:startObiekt>
   <ges:startWersjaObiekt>2024-05-06T10:00:00</ges:startWersjaObiekt>
   <ges:zrodlo>O</ges:zrodlo>
   <ges:status>i</ges:status>
   <ges:geometria><gml:Point gml:id="g141" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796235.41 7483487.49</gml:pos></gml:Point></ges:geometria>
   <ges:rodzajUrzadzenia>o</ges:rodzajUrzadzenia>
  </ges:GES_UrzadzeniaSiecElektroenergetyczna>
 </gml:featureMember>
 <gml:featureMember>
  <ges:GES_PrzewodWodociagowy gml:id="PL.PZGiK.9999.GESUT_8218c27a-80fb-5708-a6ce-8be187af1ede_2024-05-06T10-00-00">
   <ges:idIIP><ges:GES_IdentyfikatorIIP><ges:lokalnyId>8218c27a-80fb-5708-a6ce-8be187af1ede</ges:lokalnyId><ges:przestrzenNazw>PL.PZGiK.9999.GESUT</ges:przestrzenNazw><ges:wersjaId>2024-05-06T10:00:00</ges:wersjaId></ges:GES_IdentyfikatorIIP></ges:idIIP>
   <ges:startObiekt>2024-05-06T10:00:00</ges:startObiekt>
   <ges:startWersjaObiekt>2024-05-06T10:00:00</ges:startWersjaObiekt>
   <ges:zrodlo>O</ges:zrodlo>
   <ges:status>i</ges:status>
   <ges:geometria><gml:LineString gml:id="g143" srsName="urn:ogc:def:crs:EPSG::2178"><gml:posList>5796237.13 7483515.60 5796253.29 7483509.72</gml:posList></gml:LineString></ges:geometria>
   <ges:srednica>32</ges:srednica>
  </ges:GES_PrzewodWodociagowy>
 </gml:featureMember>
 <gml:featureMember>
  <ges:GES_UrzadzeniaSiecElektroenergetyczna gml:id="PL.PZGiK.9999.GESUT_aadf00dd-f056-5420-9df9-028e33e2b673_2024-05-06T10-00-00">
   <ges:idIIP><ges:GES_IdentyfikatorIIP><ges:lokalnyId>aadf00dd-f056-5420-9df9-028e33e2b673</ges:lokalnyId><ges:przestrzenNazw>PL.PZGiK.9999.GESUT</ges:przestrzenNazw><ges:wersjaId>2024-05-06T10:00:00</ges:wersjaId></ges:GES_IdentyfikatorIIP></ges:idIIP>
   <ges:startObiekt>2024-05-06T10:00:00</ges:startObiekt>
   <ges:startWersjaObiekt>2024-05-06T10:00:00</ges:startWersjaObiekt>
   <ges:zrodlo>O</ges:zrodlo>
   <ges:status>i</ges:status>
   <ges:geometria><gml:Point gml:id="g145" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796246.36 7483517.56</gml:pos></gml:Point></ges:geometria>
   <ges:rodzajUrzadzenia>o</ges:rodzajUrzadzenia>
  </ges:GES_UrzadzeniaSiecElektroenergetyczna>
 </gml:featureMember>
 <gml:featureMember>
  <ges:GES_PrzewodWodociagowy gml:id="PL.PZGiK.9999.GESUT_267c5326-0b9c-5838-a01e-d69bbc940bbc_2024-05-06T10-00-00">
   <ges:idIIP><ges:GES_IdentyfikatorIIP><ges:lokalnyId>267c5326-0b9c-5838-a01e-d69bbc940bbc</ges:lokalnyId><ges:przestrzenNazw>PL.PZGiK.9999.GESUT</ges:przestrzenNazw><ges:wersjaId>2024-05-06T10:00:00</ges:wersjaId></ges:GES_IdentyfikatorIIP></ges:idIIP>
   <ges:startObiekt>2024-05-06T10:00:00</ges:startObiekt>
   <ges:startWersjaObiekt>2024-05-06T10:00:00</ges:startWersjaObiekt>
   <ges:zrodlo>O</ges:zrodlo>
   <ges:status>i</ges:status>
   <ges:geometria><gml:LineString gml:id="g147" srsName="urn:ogc:def:crs:EPSG::2178"><gml:posList>5796248.07 7483545.67 5796265.18 7483539.45</gml:posList></gml:LineString></ges:geometria>
   <ges:srednica>32</ges:srednica>
  </ges:GES_PrzewodWodociagowy>
 </gml:featureMember>
 <gml:featureMember>
  <ges:GES_UrzadzeniaSiecElektroenergetyczna gml:id="PL.PZGiK.9999.GESUT_088fcd58-3319-52aa-86e4-e4e61d0b156c_2024-05-06T10-00-00">
   <ges:idIIP><ges:GES_IdentyfikatorIIP><ges:lokalnyId>088fcd58-3319-52aa-86e4-e4e61d0b156c</ges:lokalnyId><ges:przestrzenNazw>PL.PZGiK.9999.GESUT</ges:przestrzenNazw><ges:wersjaId>2024-05-06T10:00:00</ges:wersjaId></ges:GES_IdentyfikatorIIP></ges:idIIP>
   <ges:startObiekt>2024-05-06T10:00:00</ges:startObiekt>
   <ges:startWersjaObiekt>2024-05-06T10:00:00</ges:startWersjaObiekt>
   <ges:zrodlo>O</ges:zrodlo>
   <ges:status>i</ges:status>
   <ges:geometria><gml:Point gml:id="g149" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796257.30 7483547.63</gml:pos></gml:Point></ges:geometria>
   <ges:rodzajUrzadzenia>o</ges:rodzajUrzadzenia>
  </ges:GES_UrzadzeniaSiecElektroenergetyczna>
 </gml:featureMember>
 <gml:featureMember>
  <ges:GES_PrzewodElektroenergetyczny gml:id="PL.PZGiK.9999.GESUT_9bb115ca-51de-515e-878d-7242bbe482e0_2024-05-06T10-00-00">
   <ges:idIIP><ges:GES_IdentyfikatorIIP><ges:lokalnyId>9bb115ca-51de-515e-878d-7242bbe482e0</ges:lokalnyId><ges:przestrzenNazw>PL.PZGiK.9999.GESUT</ges:przestrzenNazw><ges:wersjaId>2024-05-06T10:00:00</ges:wersjaId></ges:GES_IdentyfikatorIIP></ges:idIIP>
   <ges:startObiekt>2024-05-06T10:00:00</ges:startObiekt>
   <ges:startWersjaObiekt>2024-05-06T10:00:00</ges:startWersjaObiekt>
   <ges:zrodlo>O</ges:zrodlo>
   <ges:status>i</ges:status>
   <ges:geometria><gml:LineString gml:id="g151" srsName="urn:ogc:def:crs:EPSG::2178"><gml:posList>5796228.57 7483468.70 5796261.40 7483558.91</gml:posList></gml:LineString></ges:geometria>
  </ges:GES_PrzewodElektroenergetyczny>
 </gml:featureMember>
 <gml:featureMember>
  <ges:GES_UrzadzeniaSiecWodociagowa gml:id="PL.PZGiK.9999.GESUT_96f6c02e-bde8-57a6-b45b-611803cce9a0_2024-05-06T10-00-00">
   <ges:idIIP><ges:GES_IdentyfikatorIIP><ges:lokalnyId>96f6c02e-bde8-57a6-b45b-611803cce9a0</ges:lokalnyId><ges:przestrzenNazw>PL.PZGiK.9999.GESUT</ges:przestrzenNazw><ges:wersjaId>2024-05-06T10:00:00</ges:wersjaId></ges:GES_IdentyfikatorIIP></ges:idIIP>
   <ges:startObiekt>2024-05-06T10:00:00</ges:startObiekt>
   <ges:startWersjaObiekt>2024-05-06T10:00:00</ges:startWersjaObiekt>
   <ges:zrodlo>O</ges:zrodlo>
   <ges:status>i</ges:status>
   <ges:geometria><gml:Point gml:id="g153" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796240.21 7483524.06</gml:pos></gml:Point></ges:geometria>
   <ges:rodzajUrzadzenia>h</ges:rodzajUrzadzenia>
  </ges:GES_UrzadzeniaSiecWodociagowa>
 </gml:featureMember>
 <gml:featureMember>
  <ges:GES_UrzadzeniaSiecKanalizacyjna gml:id="PL.PZGiK.9999.GESUT_633a601e-1e0f-57c9-a115-199eb872da2b_2024-05-06T10-00-00">
   <ges:idIIP><ges:GES_IdentyfikatorIIP><ges:lokalnyId>633a601e-1e0f-57c9-a115-199eb872da2b</ges:lokalnyId><ges:przestrzenNazw>PL.PZGiK.9999.GESUT</ges:przestrzenNazw><ges:wersjaId>2024-05-06T10:00:00</ges:wersjaId></ges:GES_IdentyfikatorIIP></ges:idIIP>
   <ges:startObiekt>2024-05-06T10:00:00</ges:startObiekt>
   <ges:startWersjaObiekt>2024-05-06T10:00:00</ges:startWersjaObiekt>
   <ges:zrodlo>O</ges:zrodlo>
   <ges:status>i</ges:status>
   <ges:geometria><gml:Point gml:id="g201" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796233.27 7483490.40</gml:pos></gml:Point></ges:geometria>
   <ges:rodzajUrzadzenia>s</ges:rodzajUrzadzenia>
  </ges:GES_UrzadzeniaSiecKanalizacyjna>
 </gml:featureMember>
 <gml:featureMember>
  <ges:GES_UrzadzeniaSiecKanalizacyjna gml:id="PL.PZGiK.9999.GESUT_f4336c34-b52e-57c7-8f28-bbdd2f748174_2024-05-06T10-00-00">
   <ges:idIIP><ges:GES_IdentyfikatorIIP><ges:lokalnyId>f4336c34-b52e-57c7-8f28-bbdd2f748174</ges:lokalnyId><ges:przestrzenNazw>PL.PZGiK.9999.GESUT</ges:przestrzenNazw><ges:wersjaId>2024-05-06T10:00:00</ges:wersjaId></ges:GES_IdentyfikatorIIP></ges:idIIP>
   <ges:startObiekt>2024-05-06T10:00:00</ges:startObiekt>
   <ges:startWersjaObiekt>2024-05-06T10:00:00</ges:startWersjaObiekt>
   <ges:zrodlo>O</ges:zrodlo>
   <ges:status>i</ges:status>
   <ges:geometria><gml:Point gml:id="g203" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796245.59 7483524.23</gml:pos></gml:Point></ges:geometria>
   <ges:rodzajUrzadzenia>s</ges:rodzajUrzadzenia>
  </ges:GES_UrzadzeniaSiecKanalizacyjna>
 </gml:featureMember>
 <gml:featureMember>
  <ges:GES_UrzadzeniaSiecKanalizacyjna gml:id="PL.PZGiK.9999.GESUT_4b54f2c2-7e26-568e-9981-7c7ac3ed88f8_2024-05-06T10-00-00">
   <ges:idIIP><ges:GES_IdentyfikatorIIP><ges:lokalnyId>4b54f2c2-7e26-568e-9981-7c7ac3ed88f8</ges:lokalnyId><ges:przestrzenNazw>PL.PZGiK.9999.GESUT</ges:przestrzenNazw><ges:wersjaId>2024-05-06T10:00:00</ges:wersjaId></ges:GES_IdentyfikatorIIP></ges:idIIP>
   <ges:startObiekt>2024-05-06T10:00:00</ges:startObiekt>
   <ges:startWersjaObiekt>2024-05-06T10:00:00</ges:startWersjaObiekt>
   <ges:zrodlo>O</ges:zrodlo>
   <ges:status>i</ges:status>
   <ges:geometria><gml:Point gml:id="g205" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796256.53 7483554.30</gml:pos></gml:Point></ges:geometria>
   <ges:rodzajUrzadzenia>s</ges:rodzajUrzadzenia>
  </ges:GES_UrzadzeniaSiecKanalizacyjna>
 </gml:featureMember>
 <gml:featureMember>
  <ot:OT_Rzedna gml:id="PL.PZGiK.9999.BDOT500_f72bcd9f-59de-5a0b-8b8b-174a32d1fa1f_2024-05-06T10-00-00">
   <ot:idIIP><ot:OT_IdentyfikatorIIP><ot:lokalnyId>f72bcd9f-59de-5a0b-8b8b-174a32d1fa1f</ot:lokalnyId><ot:przestrzenNazw>PL.PZGiK.9999.BDOT500</ot:przestrzenNazw><ot:wersjaId>2024-05-06T10:00:00</ot:wersjaId></ot:OT_IdentyfikatorIIP></ot:idIIP>
   <ot:startObiekt>2024-05-06T10:00:00</ot:startObiekt>
   <ot:startWersjaObiekt>2024-05-06T10:00:00</ot:startWersjaObiekt>
   <ot:zrodlo>O</ot:zrodlo>
   <ot:geometria><gml:Point gml:id="g207" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796253.60 7483470.23</gml:pos></gml:Point></ot:geometria>
   <ot:rodzajRzednej>n</ot:rodzajRzednej>
   <ot:rzedna>112.4</ot:rzedna>
  </ot:OT_Rzedna>
 </gml:featureMember>
 <gml:featureMember>
  <ot:PrezentacjaGraficzna gml:id="p209">
   <ot:etykieta><ot:Etykieta><ot:geometria><gml:Point gml:id="g210" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796253.62 7483470.87</gml:pos></gml:Point></ot:geometria><ot:justyfikacja>4</ot:justyfikacja></ot:Etykieta></ot:etykieta>
   <ot:obiektPrzedstawiany xlink:href="PL.PZGiK.9999.BDOT500_f72bcd9f-59de-5a0b-8b8b-174a32d1fa1f_2024-05-06T10-00-00"/>
  </ot:PrezentacjaGraficzna>
 </gml:featureMember>
 <gml:featureMember>
  <ot:OT_Rzedna gml:id="PL.PZGiK.9999.BDOT500_e5737517-bdf1-5351-8904-7f5b3c55054f_2024-05-06T10-00-00">
   <ot:idIIP><ot:OT_IdentyfikatorIIP><ot:lokalnyId>e5737517-bdf1-5351-8904-7f5b3c55054f</ot:lokalnyId><ot:przestrzenNazw>PL.PZGiK.9999.BDOT500</ot:przestrzenNazw><ot:wersjaId>2024-05-06T10:00:00</ot:wersjaId></ot:OT_IdentyfikatorIIP></ot:idIIP>
   <ot:startObiekt>2024-05-06T10:00:00</ot:startObiekt>
   <ot:startWersjaObiekt>2024-05-06T10:00:00</ot:startWersjaObiekt>
   <ot:zrodlo>O</ot:zrodlo>
   <ot:geometria><gml:Point gml:id="g211" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796271.47 7483510.55</gml:pos></gml:Point></ot:geometria>
   <ot:rodzajRzednej>n</ot:rodzajRzednej>
   <ot:rzedna>112.9</ot:rzedna>
  </ot:OT_Rzedna>
 </gml:featureMember>
 <gml:featureMember>
  <ot:PrezentacjaGraficzna gml:id="p213">
   <ot:etykieta><ot:Etykieta><ot:geometria><gml:Point gml:id="g214" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796271.49 7483511.19</gml:pos></gml:Point></ot:geometria><ot:justyfikacja>4</ot:justyfikacja></ot:Etykieta></ot:etykieta>
   <ot:obiektPrzedstawiany xlink:href="PL.PZGiK.9999.BDOT500_e5737517-bdf1-5351-8904-7f5b3c55054f_2024-05-06T10-00-00"/>
  </ot:PrezentacjaGraficzna>
 </gml:featureMember>
 <gml:featureMember>
  <ot:OT_Rzedna gml:id="PL.PZGiK.9999.BDOT500_c22e108a-5413-533d-8ba4-489b2ba9ec40_2024-05-06T10-00-00">
   <ot:idIIP><ot:OT_IdentyfikatorIIP><ot:lokalnyId>c22e108a-5413-533d-8ba4-489b2ba9ec40</ot:lokalnyId><ot:przestrzenNazw>PL.PZGiK.9999.BDOT500</ot:przestrzenNazw><ot:wersjaId>2024-05-06T10:00:00</ot:wersjaId></ot:OT_IdentyfikatorIIP></ot:idIIP>
   <ot:startObiekt>2024-05-06T10:00:00</ot:startObiekt>
   <ot:startWersjaObiekt>2024-05-06T10:00:00</ot:startWersjaObiekt>
   <ot:zrodlo>O</ot:zrodlo>
   <ot:geometria><gml:Point gml:id="g215" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796276.77 7483530.97</gml:pos></gml:Point></ot:geometria>
   <ot:rodzajRzednej>n</ot:rodzajRzednej>
   <ot:rzedna>113.3</ot:rzedna>
  </ot:OT_Rzedna>
 </gml:featureMember>
 <gml:featureMember>
  <ot:PrezentacjaGraficzna gml:id="p217">
   <ot:etykieta><ot:Etykieta><ot:geometria><gml:Point gml:id="g218" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796276.79 7483531.60</gml:pos></gml:Point></ot:geometria><ot:justyfikacja>4</ot:justyfikacja></ot:Etykieta></ot:etykieta>
   <ot:obiektPrzedstawiany xlink:href="PL.PZGiK.9999.BDOT500_c22e108a-5413-533d-8ba4-489b2ba9ec40_2024-05-06T10-00-00"/>
  </ot:PrezentacjaGraficzna>
 </gml:featureMember>
 <gml:featureMember>
  <ot:OT_Rzedna gml:id="PL.PZGiK.9999.BDOT500_13ce2ab8-adc7-5eb1-8e6b-aa0f41a0d1f6_2024-05-06T10-00-00">
   <ot:idIIP><ot:OT_IdentyfikatorIIP><ot:lokalnyId>13ce2ab8-adc7-5eb1-8e6b-aa0f41a0d1f6</ot:lokalnyId><ot:przestrzenNazw>PL.PZGiK.9999.BDOT500</ot:przestrzenNazw><ot:wersjaId>2024-05-06T10:00:00</ot:wersjaId></ot:OT_IdentyfikatorIIP></ot:idIIP>
   <ot:startObiekt>2024-05-06T10:00:00</ot:startObiekt>
   <ot:startWersjaObiekt>2024-05-06T10:00:00</ot:startWersjaObiekt>
   <ot:zrodlo>O</ot:zrodlo>
   <ot:geometria><gml:Point gml:id="g219" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796226.87 7483510.82</gml:pos></gml:Point></ot:geometria>
   <ot:rodzajRzednej>n</ot:rodzajRzednej>
   <ot:rzedna>111.8</ot:rzedna>
  </ot:OT_Rzedna>
 </gml:featureMember>
 <gml:featureMember>
  <ot:PrezentacjaGraficzna gml:id="p221">
   <ot:etykieta><ot:Etykieta><ot:geometria><gml:Point gml:id="g222" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796226.89 7483511.46</gml:pos></gml:Point></ot:geometria><ot:justyfikacja>4</ot:justyfikacja></ot:Etykieta></ot:etykieta>
   <ot:obiektPrzedstawiany xlink:href="PL.PZGiK.9999.BDOT500_13ce2ab8-adc7-5eb1-8e6b-aa0f41a0d1f6_2024-05-06T10-00-00"/>
  </ot:PrezentacjaGraficzna>
 </gml:featureMember>
 <gml:featureMember>
  <ot:OT_Rzedna gml:id="PL.PZGiK.9999.BDOT500_217121bc-99bf-5a8d-b95a-83eb861a85f7_2024-05-06T10-00-00">
   <ot:idIIP><ot:OT_IdentyfikatorIIP><ot:lokalnyId>217121bc-99bf-5a8d-b95a-83eb861a85f7</ot:lokalnyId><ot:przestrzenNazw>PL.PZGiK.9999.BDOT500</ot:przestrzenNazw><ot:wersjaId>2024-05-06T10:00:00</ot:wersjaId></ot:OT_IdentyfikatorIIP></ot:idIIP>
   <ot:startObiekt>2024-05-06T10:00:00</ot:startObiekt>
   <ot:startWersjaObiekt>2024-05-06T10:00:00</ot:startWersjaObiekt>
   <ot:zrodlo>O</ot:zrodlo>
   <ot:geometria><gml:Point gml:id="g223" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796209.62 7483516.04</gml:pos></gml:Point></ot:geometria>
   <ot:rodzajRzednej>n</ot:rodzajRzednej>
   <ot:rzedna>111.2</ot:rzedna>
  </ot:OT_Rzedna>
 </gml:featureMember>
 <gml:featureMember>
  <ot:PrezentacjaGraficzna gml:id="p225">
   <ot:etykieta><ot:Etykieta><ot:geometria><gml:Point gml:id="g226" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796209.63 7483516.67</gml:pos></gml:Point></ot:geometria><ot:justyfikacja>4</ot:justyfikacja></ot:Etykieta></ot:etykieta>
   <ot:obiektPrzedstawiany xlink:href="PL.PZGiK.9999.BDOT500_217121bc-99bf-5a8d-b95a-83eb861a85f7_2024-05-06T10-00-00"/>
  </ot:PrezentacjaGraficzna>
 </gml:featureMember>
 <gml:featureMember>
  <ot:OT_Rzedna gml:id="PL.PZGiK.9999.BDOT500_1679102d-c489-5958-b0e1-729e87cd551b_2024-05-06T10-00-00">
   <ot:idIIP><ot:OT_IdentyfikatorIIP><ot:lokalnyId>1679102d-c489-5958-b0e1-729e87cd551b</ot:lokalnyId><ot:przestrzenNazw>PL.PZGiK.9999.BDOT500</ot:przestrzenNazw><ot:wersjaId>2024-05-06T10:00:00</ot:wersjaId></ot:OT_IdentyfikatorIIP></ot:idIIP>
   <ot:startObiekt>2024-05-06T10:00:00</ot:startObiekt>
   <ot:startWersjaObiekt>2024-05-06T10:00:00</ot:startWersjaObiekt>
   <ot:zrodlo>O</ot:zrodlo>
   <ot:geometria><gml:Point gml:id="g227" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796216.71 7483532.61</gml:pos></gml:Point></ot:geometria>
   <ot:rodzajRzednej>n</ot:rodzajRzednej>
   <ot:rzedna>109.6</ot:rzedna>
  </ot:OT_Rzedna>
 </gml:featureMember>
 <gml:featureMember>
  <ot:PrezentacjaGraficzna gml:id="p229">
   <ot:etykieta><ot:Etykieta><ot:geometria><gml:Point gml:id="g230" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796216.73 7483533.25</gml:pos></gml:Point></ot:geometria><ot:justyfikacja>4</ot:justyfikacja></ot:Etykieta></ot:etykieta>
   <ot:obiektPrzedstawiany xlink:href="PL.PZGiK.9999.BDOT500_1679102d-c489-5958-b0e1-729e87cd551b_2024-05-06T10-00-00"/>
  </ot:PrezentacjaGraficzna>
 </gml:featureMember>
 <gml:featureMember>
  <ot:OT_Rzedna gml:id="PL.PZGiK.9999.BDOT500_c8d39b9c-f1ad-50b2-b483-0f231ebf708c_2024-05-06T10-00-00">
   <ot:idIIP><ot:OT_IdentyfikatorIIP><ot:lokalnyId>c8d39b9c-f1ad-50b2-b483-0f231ebf708c</ot:lokalnyId><ot:przestrzenNazw>PL.PZGiK.9999.BDOT500</ot:przestrzenNazw><ot:wersjaId>2024-05-06T10:00:00</ot:wersjaId></ot:OT_IdentyfikatorIIP></ot:idIIP>
   <ot:startObiekt>2024-05-06T10:00:00</ot:startObiekt>
   <ot:startWersjaObiekt>2024-05-06T10:00:00</ot:startWersjaObiekt>
   <ot:zrodlo>O</ot:zrodlo>
   <ot:geometria><gml:Point gml:id="g231" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796226.97 7483560.80</gml:pos></gml:Point></ot:geometria>
   <ot:rodzajRzednej>n</ot:rodzajRzednej>
   <ot:rzedna>109.9</ot:rzedna>
  </ot:OT_Rzedna>
 </gml:featureMember>
 <gml:featureMember>
  <ot:PrezentacjaGraficzna gml:id="p233">
   <ot:etykieta><ot:Etykieta><ot:geometria><gml:Point gml:id="g234" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796226.99 7483561.44</gml:pos></gml:Point></ot:geometria><ot:justyfikacja>4</ot:justyfikacja></ot:Etykieta></ot:etykieta>
   <ot:obiektPrzedstawiany xlink:href="PL.PZGiK.9999.BDOT500_c8d39b9c-f1ad-50b2-b483-0f231ebf708c_2024-05-06T10-00-00"/>
  </ot:PrezentacjaGraficzna>
 </gml:featureMember>
 <gml:featureMember>
  <ot:OT_Rzedna gml:id="PL.PZGiK.9999.BDOT500_d3b00013-7d5a-5dd2-8951-d2dace5ed930_2024-05-06T10-00-00">
   <ot:idIIP><ot:OT_IdentyfikatorIIP><ot:lokalnyId>d3b00013-7d5a-5dd2-8951-d2dace5ed930</ot:lokalnyId><ot:przestrzenNazw>PL.PZGiK.9999.BDOT500</ot:przestrzenNazw><ot:wersjaId>2024-05-06T10:00:00</ot:wersjaId></ot:OT_IdentyfikatorIIP></ot:idIIP>
   <ot:startObiekt>2024-05-06T10:00:00</ot:startObiekt>
   <ot:startWersjaObiekt>2024-05-06T10:00:00</ot:startWersjaObiekt>
   <ot:zrodlo>O</ot:zrodlo>
   <ot:geometria><gml:Point gml:id="g235" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796237.73 7483537.73</gml:pos></gml:Point></ot:geometria>
   <ot:rodzajRzednej>n</ot:rodzajRzednej>
   <ot:rzedna>112.1</ot:rzedna>
  </ot:OT_Rzedna>
 </gml:featureMember>
 <gml:featureMember>
  <ot:PrezentacjaGraficzna gml:id="p237">
   <ot:etykieta><ot:Etykieta><ot:geometria><gml:Point gml:id="g238" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796237.75 7483538.37</gml:pos></gml:Point></ot:geometria><ot:justyfikacja>4</ot:justyfikacja></ot:Etykieta></ot:etykieta>
   <ot:obiektPrzedstawiany xlink:href="PL.PZGiK.9999.BDOT500_d3b00013-7d5a-5dd2-8951-d2dace5ed930_2024-05-06T10-00-00"/>
  </ot:PrezentacjaGraficzna>
 </gml:featureMember>
 <gml:featureMember>
  <egb:EGB_AdresNieruchomosci gml:id="PL.PZGiK.9999.EGiB_051cfd30-f195-54d8-b301-503b20d0fece_2024-05-06T10-00-00">
   <egb:idIIP><egb:EGB_IdentyfikatorIIP><egb:lokalnyId>051cfd30-f195-54d8-b301-503b20d0fece</egb:lokalnyId><egb:przestrzenNazw>PL.PZGiK.9999.EGiB</egb:przestrzenNazw><egb:wersjaId>2024-05-06T10:00:00</egb:wersjaId></egb:EGB_IdentyfikatorIIP></egb:idIIP>
   <egb:startObiekt>2024-05-06T10:00:00</egb:startObiekt>
   <egb:startWersjaObiekt>2024-05-06T10:00:00</egb:startWersjaObiekt>
   <egb:nazwaMiejscowosci>Olszynek</egb:nazwaMiejscowosci>
   <egb:nazwaUlicy>Olchowa</egb:nazwaUlicy>
   <egb:numerPorzadkowy>1</egb:numerPorzadkowy>
   <egb:geometria><gml:Point gml:id="g239" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796237.41 7483474.00</gml:pos></gml:Point></egb:geometria>
  </egb:EGB_AdresNieruchomosci>
 </gml:featureMember>
 <gml:featureMember>
  <egb:PrezentacjaGraficzna gml:id="p241">
   <egb:etykieta><egb:Etykieta><egb:geometria><gml:Point gml:id="g242" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796237.43 7483474.63</gml:pos></gml:Point></egb:geometria><egb:justyfikacja>4</egb:justyfikacja></egb:Etykieta></egb:etykieta>
   <egb:obiektPrzedstawiany xlink:href="PL.PZGiK.9999.EGiB_051cfd30-f195-54d8-b301-503b20d0fece_2024-05-06T10-00-00"/>
  </egb:PrezentacjaGraficzna>
 </gml:featureMember>
 <gml:featureMember>
  <egb:EGB_AdresNieruchomosci gml:id="PL.PZGiK.9999.EGiB_9a9a0dc1-e1e7-532f-8e19-ec319ceb442b_2024-05-06T10-00-00">
   <egb:idIIP><egb:EGB_IdentyfikatorIIP><egb:lokalnyId>9a9a0dc1-e1e7-532f-8e19-ec319ceb442b</egb:lokalnyId><egb:przestrzenNazw>PL.PZGiK.9999.EGiB</egb:przestrzenNazw><egb:wersjaId>2024-05-06T10:00:00</egb:wersjaId></egb:EGB_IdentyfikatorIIP></egb:idIIP>
   <egb:startObiekt>2024-05-06T10:00:00</egb:startObiekt>
   <egb:startWersjaObiekt>2024-05-06T10:00:00</egb:startWersjaObiekt>
   <egb:nazwaMiejscowosci>Olszynek</egb:nazwaMiejscowosci>
   <egb:nazwaUlicy>Olchowa</egb:nazwaUlicy>
   <egb:numerPorzadkowy>3</egb:numerPorzadkowy>
   <egb:geometria><gml:Point gml:id="g243" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796248.36 7483504.07</gml:pos></gml:Point></egb:geometria>
  </egb:EGB_AdresNieruchomosci>
 </gml:featureMember>
 <gml:featureMember>
  <egb:PrezentacjaGraficzna gml:id="p245">
   <egb:etykieta><egb:Etykieta><egb:geometria><gml:Point gml:id="g246" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796248.38 7483504.70</gml:pos></gml:Point></egb:geometria><egb:justyfikacja>4</egb:justyfikacja></egb:Etykieta></egb:etykieta>
   <egb:obiektPrzedstawiany xlink:href="PL.PZGiK.9999.EGiB_9a9a0dc1-e1e7-532f-8e19-ec319ceb442b_2024-05-06T10-00-00"/>
  </egb:PrezentacjaGraficzna>
 </gml:featureMember>
 <gml:featureMember>
  <egb:EGB_AdresNieruchomosci gml:id="PL.PZGiK.9999.EGiB_ba73f7fc-705b-5434-bee3-1a6c9a7e9fe7_2024-05-06T10-00-00">
   <egb:idIIP><egb:EGB_IdentyfikatorIIP><egb:lokalnyId>ba73f7fc-705b-5434-bee3-1a6c9a7e9fe7</egb:lokalnyId><egb:przestrzenNazw>PL.PZGiK.9999.EGiB</egb:przestrzenNazw><egb:wersjaId>2024-05-06T10:00:00</egb:wersjaId></egb:EGB_IdentyfikatorIIP></egb:idIIP>
   <egb:startObiekt>2024-05-06T10:00:00</egb:startObiekt>
   <egb:startWersjaObiekt>2024-05-06T10:00:00</egb:startWersjaObiekt>
   <egb:nazwaMiejscowosci>Olszynek</egb:nazwaMiejscowosci>
   <egb:nazwaUlicy>Olchowa</egb:nazwaUlicy>
   <egb:numerPorzadkowy>5</egb:numerPorzadkowy>
   <egb:geometria><gml:Point gml:id="g247" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796259.30 7483534.14</gml:pos></gml:Point></egb:geometria>
  </egb:EGB_AdresNieruchomosci>
 </gml:featureMember>
 <gml:featureMember>
  <egb:PrezentacjaGraficzna gml:id="p249">
   <egb:etykieta><egb:Etykieta><egb:geometria><gml:Point gml:id="g250" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796259.32 7483534.77</gml:pos></gml:Point></egb:geometria><egb:justyfikacja>4</egb:justyfikacja></egb:Etykieta></egb:etykieta>
   <egb:obiektPrzedstawiany xlink:href="PL.PZGiK.9999.EGiB_ba73f7fc-705b-5434-bee3-1a6c9a7e9fe7_2024-05-06T10-00-00"/>
  </egb:PrezentacjaGraficzna>
 </gml:featureMember>
 <gml:featureMember>
  <egb:EGB_AdresNieruchomosci gml:id="PL.PZGiK.9999.EGiB_312b7083-1d4b-5b3e-9249-6f7211f483fe_2024-05-06T10-00-00">
   <egb:idIIP><egb:EGB_IdentyfikatorIIP><egb:lokalnyId>312b7083-1d4b-5b3e-9249-6f7211f483fe</egb:lokalnyId><egb:przestrzenNazw>PL.PZGiK.9999.EGiB</egb:przestrzenNazw><egb:wersjaId>2024-05-06T10:00:00</egb:wersjaId></egb:EGB_IdentyfikatorIIP></egb:idIIP>
   <egb:startObiekt>2024-05-06T10:00:00</egb:startObiekt>
   <egb:startWersjaObiekt>2024-05-06T10:00:00</egb:startWersjaObiekt>
   <egb:nazwaMiejscowosci>Olszynek</egb:nazwaMiejscowosci>
   <egb:nazwaUlicy>Olchowa</egb:nazwaUlicy>
   <egb:numerPorzadkowy>2</egb:numerPorzadkowy>
   <egb:geometria><gml:Point gml:id="g251" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796221.57 7483490.41</gml:pos></gml:Point></egb:geometria>
  </egb:EGB_AdresNieruchomosci>
 </gml:featureMember>
 <gml:featureMember>
  <egb:PrezentacjaGraficzna gml:id="p253">
   <egb:etykieta><egb:Etykieta><egb:geometria><gml:Point gml:id="g254" srsName="urn:ogc:def:crs:EPSG::2178"><gml:pos>5796221.59 7483491.04</gml:pos></gml:Point></egb:geometria><egb:justyfikacja>4</egb:justyfikacja></egb:Etykieta></egb:etykieta>
   <egb:obiektPrzedstawiany xlink:href="PL.PZGiK.9999.EGiB_312b7083-1d4b-5b3e-9249-6f7211f483fe_2024-05-06T10-00-00"/>
  </egb:PrezentacjaGraficzna>
 </gml:featureMember>
</gml:FeatureCollection>
