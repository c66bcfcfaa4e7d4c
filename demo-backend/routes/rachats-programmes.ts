/*
 * Sets up, lists and stops withdrawals that repeat. What a saver may schedule is worked out by
 * programmablesOf, which serves both the page and the checks on a new programme, so the two follow
 * the same rules. A request goes through toProgramme, which either throws a refusal or returns a
 * complete programme; the route then stores it and writes the event in the journal. Stopping a
 * programme removes it from the saver and is written there too.
 */
import { randomUUID } from 'node:crypto';
import { soumettre } from '../acces/securisation.ts';
import { MOIS } from '../../libs/common/periodicite.ts';
import type { FastifyInstance } from 'fastify';
import type { DemandeProgramme, PositionsProgramme, RachatProgramme } from '../../src/app/core/rachat/rachat.model.ts';
import { somme } from '../argent/portefeuille.ts';
import type { Demo } from '../commun/demo.ts';
import { jour, minuit, prochainDuMois } from '../commun/jours.ts';
import { Refus, trouve } from '../commun/refus.ts';
import { type Saver, saverOf } from '../commun/saver.ts';
import { raconter } from '../courrier/journal.ts';
import { isTire, naturesOf } from '../ordres/programmes.ts';
import { compteOf, positionsOf, refuserOpposition } from '../ordres/rachats.ts';
import { parametresOf } from '../reglages/parametres.ts';

/**
 * prochain relies on this being before the 28th; a later day would break its step from month to
 * month.
 */
const JOUR_RETRAIT = 15;

/** The next 15th, of a given month where there is one. */
function prochain(mois?: number): string {
  let date = prochainDuMois(JOUR_RETRAIT);
  // Moves on one month at a time until the month fits. The slice keeps "2025-01-" and adding 28
  // gives 2025-01-28, which exists in every month and lies after the 15th, so the next 15th is in
  // February. Asked for March in early January, it passes 15 January and 15 February and stops at
  // 15 March. Without a month the first date stands.
  while (mois && Number(date.slice(5, 7)) !== mois) date = prochainDuMois(JOUR_RETRAIT, date.slice(0, 8) + 28);
  return minuit(date);
}

/** Retired savers, or those old enough, take out what is available. */
function programmablesOf(saver: Saver): PositionsProgramme[] {
  const { flagRetraiteJustifiee, rachatProgrammeAgeLegal } = saver.individu;
  // Either flag is enough; with neither, nothing can be scheduled.
  if (!flagRetraiteJustifiee && !rachatProgrammeAgeLegal) return [];
  const eligibles = positionsOf(saver, {}).dispositifs.filter(({ mtBrutDispoTot }) => mtBrutDispoTot > 0);
  // One group per employer, in order of first appearance. Plans with nothing available are already
  // gone, so no group is empty.
  return [...new Set(eligibles.map(({ idEnt }) => idEnt))].map((idEnt) => ({
    idEnt,
    dateProchainRachat: prochain(),
    dispositifs: eligibles
      .filter((dispositif) => dispositif.idEnt === idEnt)
      .map((plan) => ({
        idDispositif: plan.idDispositif,
        montantEligible: plan.mtBrutDispoTot,
        naturePocheDispositif: plan.naturePoche,
        naturesFiscalesDispositif: naturesOf(plan),
      })),
  }));
}

/** Withdrawals that come back regularly. */
export function rachatsProgrammesCalls(app: FastifyInstance, demo: Demo) {
  app.get('/api/individu/rachatsProgrammes/positionEligibles', (request) => programmablesOf(saverOf(request)));
  app.get('/api/individu/rachatsProgrammes/programmes', (request) => saverOf(request).rachatsProgrammes ?? []);

  app.post<{ Body: DemandeProgramme }>('/api/individu/rachatsProgrammes/programmes', (request) =>
    soumettre(demo, request, 'REMBOURSEMENT', (saver) => {
      // Built before the list is touched: a refusal throws here, and neither the programme nor its
      // event is recorded.
      const programme = toProgramme(saver, request.body);
      saver.rachatsProgrammes = [...(saver.rachatsProgrammes ?? []), programme];
      raconter(saver, 'EVT-IND-RACH-PROG-MISE-EN-PLACE', programme.montant, {
        entiteRattachement: 'OPERATION_PROG',
        idEntiteRattachement: programme.id,
        natureEntite: 'RACHAT_PROG',
      });
      return programme;
    }),
  );

  app.delete<{ Params: { id: string } }>('/api/individu/rachatsProgrammes/:id/programmes', (request) => {
    const saver = saverOf(request);
    const { id } = request.params;
    // The amount is taken before the programme is removed, because the journal entry needs it.
    const { montant } = trouve(
      saver.rachatsProgrammes?.find((programme) => programme.id === id),
      'Programme inconnu',
    );
    raconter(saver, 'EVT-IND-RACH-PROG-ARRET', montant);
    saver.rachatsProgrammes = saver.rachatsProgrammes?.filter((programme) => programme.id !== id);
    return {};
  });
}

function toProgramme(saver: Saver, demande: DemandeProgramme): RachatProgramme {
  const { idEnt, frequence, natureFiscale, montant, nombreOccurrences, moisExecution } = demande;
  refuserOpposition(saver);
  // May be undefined. That does not throw here, so that the first refusal below can explain it;
  // the sums that follow then work on an empty list.
  const position = programmablesOf(saver).find((found) => found.idEnt === idEnt);
  const plans = saver.plans.filter((plan) => plan.idEntreprise === idEnt && isTire(natureFiscale, plan));
  // Keeps the eligible plans that the chosen tax nature draws on. Their total is the ceiling for
  // the whole programme.
  const tires = (position?.dispositifs ?? []).filter(({ idDispositif }) =>
    plans.some((plan) => plan.idDispositif === idDispositif),
  );
  const epargne = somme(tires.map(({ montantEligible }) => montantEligible));
  const parametres = parametresOf(saver);
  // The minimum grows with the interval: if the setting is 50 and the frequency counts 3 months,
  // each withdrawal is at least 150. An unknown frequency gives NaN.
  const minimum = Number(parametres['MONTANT-MIN-RACHAT-PROG']) * (MOIS[frequence] ?? NaN);
  // The order decides which message the saver sees, since the loop below throws at the first true
  // condition. The amount is tested as !(montant >= minimum) because any comparison with NaN is
  // false, so an unknown frequency is refused as well. Without a number of withdrawals, a single
  // one has to fit in the savings; with 12 of 100, the savings have to reach 1200. A month is
  // required for a yearly programme and refused for any other.
  const refus: [boolean, francais: string, anglais: string][] = [
    [!position, "Rien n'est disponible dans cette entreprise.", 'Nothing is available with this employer.'],
    [
      !(montant >= minimum),
      `Chaque retrait est de ${minimum}\u00a0€ au moins.`,
      `Each withdrawal is at least ${minimum}\u00a0€.`,
    ],
    [
      nombreOccurrences !== undefined && nombreOccurrences < Number(parametres['DUREE-MIN-RACHAT-PROG']),
      'Demandez plus de retraits.',
      'Ask for more withdrawals.',
    ],
    [
      montant * (nombreOccurrences ?? 1) > epargne,
      'Vous demandez plus que votre épargne.',
      'You are asking for more than your savings.',
    ],
    [
      (frequence === 'Annuelle') !== !!moisExecution,
      'Choisissez un mois pour un retrait annuel.',
      'Choose a month for a yearly withdrawal.',
    ],
    [!tires.length, "Choisissez l'épargne à retirer.", 'Choose the savings to withdraw.'],
    [!compteOf(saver), 'Ajoutez un compte bancaire.', 'Add a bank account.'],
  ];
  for (const [isVrai, francais, anglais] of refus) if (isVrai) throw new Refus(422, francais, anglais);
  // With a number of withdrawals, what remains is their total, such as 12 times 100 making 1200;
  // without one, it is all the eligible savings. The id is the first eight characters of a UUID,
  // in capitals.
  return {
    id: randomUUID().slice(0, 8).toUpperCase(),
    statut: 'VALIDE',
    idEnt,
    frequence,
    natureFiscale,
    montant,
    montantRestant: nombreOccurrences ? somme([montant * nombreOccurrences]) : epargne,
    nombreOccurrencesDemande: nombreOccurrences,
    nombreRachatsGeneres: 0,
    dateProchaineExecution: prochain(moisExecution),
    dateMiseEnPlace: minuit(jour()),
    instructionsProgramme: plans.map(({ libelleDispositifMetier = '' }) => ({ libelleDispositifMetier })),
  };
}
