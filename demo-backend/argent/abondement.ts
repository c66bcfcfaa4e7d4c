import type { LigneAbondement, SimulationAbondement } from '../../src/app/core/versement/abondement.model.ts';
import type { Frais, Operation } from '../../src/app/core/operation/operation.model.ts';
import type { PositionFonds } from '../../src/app/core/dispositifs/dispositifs.model.ts';
import type { GroupeFonds, ReglesAbondement } from '../../src/app/core/versement/regles-abondement.ts';
import { completer } from '../../libs/common/arrondis.ts';
import { getAnnee, joursOuvresApres } from '../commun/jours.ts';
import { modifier } from '../commun/modifier.ts';
import type { Plan, Saver } from '../commun/saver.ts';
import { fondsOf, prochaineVl } from './fonds.ts';
import { getAttente } from './moyens-paiement.ts';
import { fondsOuverts, isPilote, partager, round, somme } from './portefeuille.ts';

const groupe = (idsFonds: string[], rest: Omit<GroupeFonds, 'listeFondsDto'>): GroupeFonds => ({
  listeFondsDto: idsFonds.map((id) => ({ id, libelle: fondsOf(id).libelle })),
  ...rest,
});

/** Those of piloted plans too. */
const FONDS_ABONDES = ['101', '102', '103', '104', '105', '107', '108'];

const PEE: GroupeFonds[] = [
  groupe(FONDS_ABONDES, {
    abondementRegleDto: {
      id: 'R1',
      plafondRegle: 1000,
      listeAbondementRegleTrancheDto: [
        { codeLibelleTranche: 'TAUX_PREMIER', montantBorneInf: 0, montantBorneSup: 500, tauxBorneTranche: 100 },
        { codeLibelleTranche: 'TAUX', montantBorneInf: 500, montantBorneSup: 1500, tauxBorneTranche: 50 },
      ],
    },
  }),
  groupe(['106'], { flagSansAbondement: 'Y' }),
];

/** The one employer that tops up. */
export const REGLES: Record<string, ReglesAbondement> = {
  '501': { typeDispositif: 'PEE', listeAbondementGroupeFondsDto: PEE },
};

/** A special bonus earns an amount that does not depend on it. */
export const REGLES_EXCEPTIONNELLES: ReglesAbondement = {
  typeDispositif: 'PEE',
  listeAbondementGroupeFondsDto: [
    groupe(FONDS_ABONDES, {
      abondementRegleDto: {
        id: 'R2',
        oav: 'INT',
        listeAbondementRegleTrancheDto: [
          { codeLibelleTranche: 'FORFAIT', tauxBorneTranche: 0, forfaitBorneTranche: 300 },
        ],
      },
    }),
  ],
};

const PRELEVEMENTS_SOCIAUX = 0.097;
export const net = (brut: number) => round(brut * (1 - PRELEVEMENTS_SOCIAUX));

/** The social levies, as an operation lists them among what it costs. */
export const prelevementsOf = (montantTTC: number): Frais[] =>
  montantTTC ? [{ nomProduit: 'CRSA', type: 'TAXES', montantTTC }] : [];
const TRANCHES = PEE[0].abondementRegleDto!.listeAbondementRegleTrancheDto;

/** The top-up that payments earn from the first euro of the year on; `versePour` is the way back. */
export const gagne = (verse: number) =>
  somme(
    TRANCHES.map(({ montantBorneInf = 0, montantBorneSup = Infinity, tauxBorneTranche = 0 }) =>
      Math.max(0, ((Math.min(verse, montantBorneSup) - montantBorneInf) * tauxBorneTranche) / 100),
    ),
  );
export function versePour(abondement: number): number {
  let [verse, reste] = [0, abondement];
  for (const { montantBorneInf = 0, montantBorneSup = Infinity, tauxBorneTranche = 0 } of TRANCHES) {
    const part = Math.min((reste * 100) / tauxBorneTranche, montantBorneSup - montantBorneInf);
    verse += part;
    reste -= (part * tauxBorneTranche) / 100;
  }
  return round(verse);
}

export const REGLE_PEE = PEE[0].abondementRegleDto!;
const SANS_ABONDEMENT = PEE.filter(({ flagSansAbondement }) => flagSansAbondement === 'Y').flatMap(
  ({ listeFondsDto }) => listeFondsDto.map(({ id }) => id),
);

/** Payments into a plan of the rules' type earn a top-up, but for some funds. */
export const estAbondable = ({ idEntreprise, typeDispositif }: Plan, idFonds = '') =>
  typeDispositif === REGLES[idEntreprise]?.typeDispositif && !SANS_ABONDEMENT.includes(idFonds);

/** The funds of a plan, with those that earn a top-up marked. */
export const marquer = (plan: Plan, positions: PositionFonds[]): PositionFonds[] =>
  positions.map((position) => {
    const isAbonde = estAbondable(plan, position.idFonds);
    return { ...position, flagAbondableVV: isAbonde, flagAbondableINT: isAbonde, flagAbondableRSP: isAbonde };
  });

/** Who has left an employer earns nothing more with payments: a last bonus is topped up all the same. */
export const estParti = ({ emplois }: Saver, idEnt: string) =>
  emplois.some(({ idEntreprise, statut }) => idEntreprise === idEnt && ['SORTI', 'RETRAITE'].includes(statut));

interface Ligne {
  idDispositif?: string;
  idFonds?: string;
}

/**
 * The year in which what goes into these funds is booked: it counts for that one. A piloted plan, for which its first fund
 * stands, buys all of its own. `depuis`: when an order does not run from today on.
 */
const anneePlacement = ({ plans }: Saver, lignes: readonly Ligne[], depuis?: string) =>
  Math.max(
    ...lignes
      .flatMap(({ idDispositif, idFonds }) => {
        const pilote = plans.find((plan) => plan.idDispositif === idDispositif && isPilote(plan));
        return pilote ? fondsOuverts(pilote) : (idFonds ?? []);
      })
      .map((id) => Number(joursOuvresApres(prochaineVl(id, depuis).execution, 1).slice(0, 4))),
  );

/**
 * The year for which the top-up of an order counts: that in which it is booked. Money that is awaited may come in another one:
 * what was told when it was sent holds.
 */
const anneeOf = (saver: Saver, operation: Operation) => {
  const { dateComptabilisation, datePrevComptaFCP, dateDeLaDemande, reglements = [], instructions = [] } = operation;
  const isAttendu = reglements.some(({ type }) => getAttente(type));
  const jour = isAttendu ? undefined : (dateComptabilisation ?? datePrevComptaFCP);
  return jour ? Number(jour.slice(0, 4)) : anneePlacement(saver, instructions, dateDeLaDemande);
};

const ajoutOf = (operations: readonly Operation[]) =>
  somme(operations.map(({ montantBrutAbondement = 0 }) => montantBrutAbondement));

/** The orders to which the employer adds, in any year or in one, though nothing may have been left for them. */
export const getAbondes = (saver: Saver, annee?: number) =>
  (saver.operations ?? []).filter(
    (operation) =>
      operation.montantBrutAbondement !== undefined &&
      !['EN_COURS', 'ANNULE'].includes(operation.statut) &&
      (!annee || anneeOf(saver, operation) === annee),
  );

/** The top-up of those that are still to be booked, from a year on. */
const getPromis = (saver: Saver, depuis = getAnnee()) =>
  ajoutOf(
    getAbondes(saver).filter((operation) => saver.ordres?.[operation.idOpeInd] && anneeOf(saver, operation) >= depuis),
  );

/** What an order places where the employer adds to it, without what is added. */
export const getAbondable = ({ plans }: Saver, { instructions = [], montantNetAbondement = 0 }: Operation) =>
  somme([
    ...instructions
      .filter(({ idDispositif, idFonds }) =>
        plans.some((plan) => plan.idDispositif === idDispositif && estAbondable(plan, idFonds)),
      )
      .map(({ montantNet = 0 }) => montantNet),
    -montantNetAbondement,
  ]);

/** What was paid in a year: its orders tell it. Of a top-up that came before them, only its amount is known. */
function getVerse(saver: Saver, annee: number, percu: number) {
  const abondes = getAbondes(saver, annee);
  const avant = versePour(Math.max(0, somme([percu, -ajoutOf(abondes)])));
  return somme([avant, ...abondes.map((operation) => getAbondable(saver, operation))]);
}

/**
 * What the employer has given and still gives in the year for which a payment counts, and what was paid then: next year begins
 * anew.
 */
export function droitsOf(saver: Saver, lignes: readonly Ligne[], depuis?: string) {
  const { percu = 0, restant = 0 } = saver.abondement ?? {};
  const annee = anneePlacement(saver, lignes, depuis);
  const prochaine = getAnnee() + 1;
  const promis = getPromis(saver, prochaine);
  const donne = annee === prochaine ? promis : somme([percu, -promis]);
  return { percu: donne, restant: somme([percu, restant, -donne]), verse: getVerse(saver, annee, donne) };
}

/** The employer's top-up of some payments: the rule counts them together, and each line gets its share. */
export function abonder(
  saver: Saver,
  instructions: readonly { idDispositif: string; idFonds: string; valeur: number }[],
  depuis?: string,
): SimulationAbondement {
  const { plans } = saver;
  const { percu, restant, verse } = droitsOf(saver, instructions, depuis);
  const poids = instructions.map(({ idDispositif, idFonds, valeur }) => {
    const plan = plans.find((autre) => autre.idDispositif === idDispositif);
    return plan && estAbondable(plan, idFonds) ? valeur : 0;
  });
  const paye = somme(poids);
  // What an order that was given up leaves can be earned again, but by no payment more than it would earn alone.
  const mtAbondementBrut = Math.max(0, Math.min(gagne(paye), somme([gagne(verse + paye), -percu]), restant));
  const mtAbondementNet = net(mtAbondementBrut);
  const bruts = partager(mtAbondementBrut, poids);
  const nets = completer(mtAbondementNet, bruts.map(net));
  return {
    mtAbondementBrut,
    mtAbondementNet,
    listeAbondementSimulationDetails: instructions.map(({ idDispositif, idFonds }, i) => ({
      idDispositif,
      idDispositifGenerateur: idDispositif,
      idFonds,
      mtAbondementBrut: bruts[i],
      mtAbondementNet: nets[i],
    })),
  };
}

/** What of the employer's top-up for this year was paid. */
export const abondementVerse = (saver: Saver) => somme([saver.abondement?.percu ?? 0, -getPromis(saver)]);

/**
 * What was paid this year, by the plan that got it and by what has earned it: a cheque of December brings it in January. What came
 * before the orders went into `idPlan`.
 */
export function getOriginesVersees(saver: Saver, idPlan: string) {
  const verses = getAbondes(saver).filter(({ idOpeInd }) => !saver.ordres?.[idOpeInd]);
  const deLAnnee = verses.filter((operation) => anneeOf(saver, operation) === getAnnee());
  const lignes = verses
    .filter(({ dateComptabilisation }) => dateComptabilisation?.startsWith(`${getAnnee()}`))
    .flatMap(({ casDeGestion, montantBrutAbondement = 0, instructions = [] }) => {
      const ajouts = instructions.filter(({ origineAvoirs }) => origineAvoirs === 'ABD');
      const montants = partager(
        montantBrutAbondement,
        ajouts.map(({ montantNet = 0 }) => montantNet),
      );
      const oav: LigneAbondement['oav'] = casDeGestion === 'INT' || casDeGestion === 'RSP' ? casDeGestion : 'VV';
      return ajouts.map(({ idDispositif, montantNet = 0 }, i) => {
        return { idDispositif, oav, montantBrut: montants[i], montantNet };
      });
    });
  const avant = somme([abondementVerse(saver), -ajoutOf(deLAnnee)]);
  const toutes = [{ idDispositif: idPlan, oav: 'VV' as const, montantBrut: avant, montantNet: net(avant) }, ...lignes];
  const plans = [...new Set(toutes.map(({ idDispositif }) => idDispositif))];
  return plans
    .flatMap((idDispositif) =>
      (['VV', 'INT', 'RSP'] as const).map((oav) => {
        const siennes = toutes.filter((ligne) => ligne.idDispositif === idDispositif && ligne.oav === oav);
        const montantBrut = somme(siennes.map(({ montantBrut }) => montantBrut));
        const montantNet = somme(siennes.map(({ montantNet }) => montantNet));
        return { idDispositif, oav, cadre: 'NORMAL' as const, montantBrut, montantNet };
      }),
    )
    .filter(({ montantBrut }) => montantBrut > 0);
}

/** What an employer has added to days this year: no part of its top-up of payments, and not levied. */
export const getJoursVerses = ({ operations = [] }: Saver, idEnt: string) =>
  operations
    .filter((une) => une.idEnt === idEnt && une.cetNbJoursAbdSaisi && une.statut === 'CPTA')
    .filter(({ dateComptabilisation }) => dateComptabilisation?.startsWith(`${getAnnee()}`))
    .flatMap(({ instructions = [], operationCollective }) =>
      instructions
        .filter(({ origineAvoirs }) => origineAvoirs === 'ABD')
        .map(({ idDispositif, montantNet = 0 }) => ({
          idDispositif,
          oav: 'VV' as const,
          cadre: operationCollective?.cadre as LigneAbondement['cadre'],
          montantBrut: montantNet,
          montantNet,
        })),
    );

/** What the employer gives is counted anew each year, with what was promised for the new one. */
export function commencerAnnee(saver: Saver) {
  const { abondement } = saver;
  const promis = getPromis(saver);
  if (abondement) {
    saver.abondement = { percu: promis, restant: somme([abondement.percu, abondement.restant, -promis]) };
  }
  for (const { contributionsEntrepriseModel: contributions } of saver.emplois) {
    if (contributions) modifier(contributions, { montantNetInvesti: 0, montantNetPercu: 0 });
  }
}

/** A bonus counts among what the employer has given this year: what was placed of it, and what has been paid out. */
export function compterPrime(
  saver: Saver,
  { idEnt, casDeGestion }: Operation,
  { place = 0, paye = 0 }: { place?: number; paye?: number },
) {
  const emploi = saver.emplois.find(({ idEntreprise }) => idEntreprise === idEnt);
  if (!emploi || !['INT', 'RSP'].includes(casDeGestion ?? '')) return;
  const contributions = (emploi.contributionsEntrepriseModel ??= { montantNetInvesti: 0, montantNetPercu: 0 });
  contributions.montantNetPercu = somme([contributions.montantNetPercu, paye]);
  contributions.montantNetInvesti = somme([contributions.montantNetInvesti, place]);
}

/** Counts a top-up that was promised, which nothing else can earn again. */
export function consommer(saver: Saver, { mtAbondementBrut }: Pick<SimulationAbondement, 'mtAbondementBrut'>) {
  const { percu = 0, restant = 0 } = saver.abondement ?? {};
  if (!mtAbondementBrut) return;
  saver.abondement = { percu: somme([percu, mtAbondementBrut]), restant: somme([restant, -mtAbondementBrut]) };
}

/** The top-up of an order that was given up can be earned again, while its year lasts. */
export function rendreAbondement(saver: Saver, operation: Operation) {
  if (anneeOf(saver, operation) < getAnnee()) return;
  consommer(saver, { mtAbondementBrut: -(operation.montantBrutAbondement ?? 0) });
}
