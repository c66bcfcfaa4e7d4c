import { expect, test } from 'vitest';
import { estAbondable, net } from '../argent/abondement.ts';
import { fondsOf, idFondsDe } from '../argent/fonds.ts';
import { getPartVersee } from '../argent/levees.ts';
import { getCibles } from '../argent/pilotage.ts';
import { dansAnnees, fondsOuverts, montantOf, somme, toDispositif, valeurOf, verseOf } from '../argent/portefeuille.ts';
import { jour, minuit } from '../commun/jours.ts';
import { avoirsLibres, Ordre, planOf } from '../ordres/ordres.ts';
import { reequilibrer } from '../ordres/reequilibrer.ts';
import { SAVERS } from './index.ts';

test.each(Object.entries(SAVERS))('the figures of %s agree', (_login, { plans }) => {
  for (const plan of plans) {
    const { mtBrut, mtBrutDispo, positionsSalarieFondsDto } = toDispositif(plan);
    expect(mtBrut).toBe(somme(positionsSalarieFondsDto.map((position) => position.mtBrut)));
    expect(mtBrutDispo).toBeLessThanOrEqual(mtBrut);
    for (const position of positionsSalarieFondsDto) {
      const echeances = position.positionSalarieFondsEchDto;
      expect(position.mtBrut).toBe(somme(echeances.map((echeance) => echeance.mtBrut)));
      expect(position.nbParts).toBe(
        somme(
          echeances.map(({ nbParts }) => nbParts),
          position.precisionParts || 4,
        ),
      );
      expect(position.mtBrut).toBeCloseTo(position.nbParts * position.vl, 1);
    }
  }
});

test.each(Object.entries(SAVERS))(
  'what %s holds for retirement is in a pocket: its estimate counts no other',
  (_, saver) => {
    const retraite = saver.plans.filter(({ codeRegroupement = '' }) => ['ER', 'RC'].includes(codeRegroupement));
    expect(retraite.filter(({ naturePoche }) => !naturePoche)).toEqual([]);
  },
);

test('the usual saver holds what the dashboard is drawn with', () => {
  const [pee, per] = SAVERS['12345678'].plans.map((plan) => toDispositif(plan));
  expect([pee.mtBrut, pee.mtBrutDispo, per.mtBrut, per.mtBrutDispo]).toEqual([21_480.02, 12_104.55, 26_756.15, 0]);
});

test.each(Object.entries(SAVERS))('what %s holds is offered for payments only where it takes them', (_login, saver) => {
  const brouillon = structuredClone(saver);
  for (const plan of brouillon.plans) {
    const offerts = toDispositif(plan).positionsSalarieFondsDto.filter(({ vvautoriseC }) => vvautoriseC);
    for (const { idFonds = '' } of offerts) {
      new Ordre(brouillon).acheter({ idDispositif: plan.idDispositif, idFonds, montant: 10 });
    }
  }
});

test.each(Object.entries(SAVERS))('less risk sells the riskiest funds of %s', (_login, saver) => {
  for (const { idDispositif, profilePilotageDto: tenu, grillesPilotageDto: grilles = [] } of saver.plans) {
    const rang = grilles.findIndex(({ profilDeRisque }) => profilDeRisque === tenu?.profilDeRisque);
    for (const grille of grilles.slice(0, Math.max(0, rang))) {
      const brouillon = structuredClone(saver);
      const plan = planOf(brouillon, idDispositif);
      plan.profilePilotageDto = { ...tenu, ...grille };
      const { mouvements } = reequilibrer(brouillon, idDispositif, getCibles(plan));
      const [achetes, vendus] = [1, -1].map((sens) =>
        mouvements.filter(({ nbParts }) => nbParts * sens > 0).map(({ idFonds }) => fondsOf(idFonds).SRRI),
      );
      expect(Math.max(...achetes)).toBeLessThan(Math.max(...vendus));
    }
  }
});

test.each(Object.entries(SAVERS))('what the open orders of %s sell is there, and held back', (_login, saver) => {
  const { plans, operations = [] } = structuredClone(saver);
  const ventes = operations
    .filter(({ statut }) => ['FIN_SAISIE', 'VALIDE'].includes(statut))
    .flatMap(({ type, instructions = [] }) =>
      instructions.filter((ligne) => type.startsWith('RACH') || ligne.indicateurArbitrage === 'Source'),
    );
  for (const { idDispositif, avoirs } of plans) {
    const vendues = ventes.filter((vente) => vente.idDispositif === idDispositif);
    const libres = avoirsLibres(structuredClone(saver), idDispositif);
    const [tenues, restent] = [avoirs, libres].map((parts) =>
      somme(
        parts.map(({ nbParts }) => nbParts),
        4,
      ),
    );
    expect(restent).toBe(somme([tenues, ...vendues.map(({ nombreDeParts = 0 }) => -nombreDeParts)], 4));
  }
});

test.each(Object.entries(SAVERS))(
  'the open withdrawals of %s are taxed on the gain that the fund shows',
  (_login, saver) => {
    const { plans, operations = [] } = saver;
    const retraits = operations.filter(
      ({ type, statut }) => type.startsWith('RACH') && ['FIN_SAISIE', 'VALIDE'].includes(statut),
    );
    for (const retrait of retraits) {
      for (const { idDispositif, idFonds, dateEcheance = '' } of retrait.instructions ?? []) {
        const avoir = plans
          .find((plan) => plan.idDispositif === idDispositif)!
          .avoirs.find((un) => un.idFonds === idFonds && (!un.echeance || dateEcheance.startsWith(un.echeance)))!;
        expect(verseOf(avoir) / montantOf(avoir)).toBeCloseTo(getPartVersee(retrait), 3);
      }
    }
  },
);

test.each(Object.entries(SAVERS))('what %s reads of money to come can happen', (_login, saver) => {
  const { plans, operations = [], demandes = [], versementsProgrammes = [], rachatsProgrammes = [], individu } = saver;
  const { rachatProgrammeAgeLegal, dtNaissance = '' } = individu;
  // Money comes back regularly to who is old enough, or has retired.
  if (rachatsProgrammes.length) expect(rachatProgrammeAgeLegal || individu.flagRetraiteJustifiee).toBe(true);
  if (rachatProgrammeAgeLegal) expect(dtNaissance <= minuit(dansAnnees(-63, jour().slice(5)))).toBe(true);
  for (const { frequence, dateProchaineExecution } of rachatsProgrammes)
    if (frequence === 'Mensuelle') expect(dateProchaineExecution.slice(0, 10) <= jour(35)).toBe(true);
  // Each month the same account is debited, for funds that take money.
  if (versementsProgrammes.length) expect(individu.ibanDto?.some(({ mandatDto }) => mandatDto)).toBe(true);
  for (const { idDispositif, nomFonds } of versementsProgrammes.flatMap((un) => un.vvpInstruction ?? [])) {
    const plan = plans.find((autre) => autre.idDispositif === idDispositif)!;
    expect(fondsOuverts(plan)).toContain(idFondsDe(nomFonds));
  }
  // The page of its papers tells the day on which a withdrawal was asked for.
  for (const { rachat } of demandes.flatMap(({ activites }) => activites)) {
    const retrait = operations.find(({ idOpeInd }) => idOpeInd === rachat?.idOi);
    if (retrait) expect(rachat?.dateDemande?.slice(0, 10)).toBe(retrait.dateDeLaDemande?.slice(0, 10));
  }
  // The tax return asks where the money of days has come from.
  const jours = operations.filter(({ casDeGestion }) => casDeGestion === 'VVENT');
  for (const { origineAvoirs } of jours.flatMap(({ instructions = [] }) => instructions))
    expect(origineAvoirs).toBeTruthy();
  const primes = operations.filter(({ casDeGestion = '' }) => ['INT', 'RSP'].includes(casDeGestion));
  for (const { statut, datePrevComptaFCP } of primes) expect(statut !== 'EN_COURS' || datePrevComptaFCP).toBeTruthy();
  // What the employer will add to an order counts in the year in which it is placed.
  const ajoutees = operations.filter(
    ({ statut, montantNetAbondement }) => montantNetAbondement && ['FIN_SAISIE', 'VALIDE'].includes(statut),
  );
  for (const { idOpeInd, montantBrutAbondement = 0, montantNetAbondement } of ajoutees) {
    expect(net(montantBrutAbondement)).toBe(montantNetAbondement);
    expect(saver.ordres).toHaveProperty(idOpeInd);
  }
  // So does what it has added this year already: a plan holds it.
  const promis = somme(ajoutees.map(({ montantBrutAbondement = 0 }) => montantBrutAbondement));
  const recents = plans
    .filter((plan) => estAbondable(plan))
    .flatMap(({ avoirs }) => avoirs.filter(({ echeance = '' }) => echeance >= dansAnnees(5)));
  expect(valeurOf(recents)).toBeGreaterThanOrEqual(net(somme([saver.abondement?.percu ?? 0, -promis])));
  // Who is asked for the notary's account is not paid himself.
  for (const { rachat, piecesJustif = [] } of demandes.flatMap(({ activites }) => activites)) {
    const retrait = operations.find(({ idOpeInd }) => idOpeInd === rachat?.idOi);
    const isDemande = piecesJustif.some(({ codePiece }) => codePiece === 'RIB_NOTAIRE');
    if (retrait) expect(!!retrait.evenementMotifDto?.flagReglementTiers).toBe(isDemande);
  }
});
