import { MOIS, PERIODICITES, type Periodicite } from '../../libs/common/periodicite.ts';
import { isDeduite, isVolontaire } from '../../src/app/core/dispositifs/poches.ts';
import { taxeOf } from '../argent/levees.ts';
import { montantOf, round, somme, valeurOf, verseOf } from '../argent/portefeuille.ts';
import { jour, jourDansMois, joursOuvresApres, veille } from '../commun/jours.ts';
import { bilingue, enEuros } from '../commun/langue.ts';
import { modifier } from '../commun/modifier.ts';
import type { DemandeTenue, Saver } from '../commun/saver.ts';
import { annoncer, ecrire } from '../courrier/nouvelles.ts';
import { verserInterets } from './fin-annee.ts';
import { avoirsLibres, deplacer } from './ordres.ts';
import { annulerPer } from './versements-per.ts';

/** What a year of annuity pays of the savings. It is less where it goes on for the husband or wife. */
const TAUX = { seul: 0.04, reversible: 0.034 };

/** Buying a home takes the saver's own payments only. */
const ACHAT = 'PER_RESIDENCE_PRINCIPALE';

export const pochesOf = ({ plans }: Saver, idContrat?: string) =>
  plans.filter((plan) => plan.idContratPER === idContrat);

const enChiffres = (date: string) => date.split('-').reverse().join('/');

const RYTHMES: Record<Periodicite, [francais: string, anglais: string]> = {
  Mensuelle: ['par mois', 'a month'],
  Trimestrielle: ['par trimestre', 'a quarter'],
  Semestrielle: ['par semestre', 'every six months'],
  Annuelle: ['par an', 'a year'],
};

/** A retirement contract is paid out as an income: it stays, empty and closed, and what was still to come in it ends. */
export function verserRente(saver: Saver, { idContrat, rente }: DemandeTenue) {
  const siennes = pochesOf(saver, idContrat);
  for (const plan of siennes) verserInterets(saver, plan);
  const rythme = PERIODICITES.find((periodicite) => periodicite[0] === rente?.periodicite) ?? 'Mensuelle';
  const taux = rente?.isReversible ? TAUX.reversible : TAUX.seul;
  const brut = valeurOf(siennes.flatMap(({ avoirs }) => avoirs));
  const montant = round((brut * taux * MOIS[rythme]) / 12);
  // The letter that tells the amount leaves two weeks to refuse it.
  const dateRente = jourDansMois(1, `${jour(14).slice(0, 7)}-01`);
  const [francais, anglais] = RYTHMES[rythme];
  ecrire(
    saver,
    `EVT-PER-RENTE-${rythme.toUpperCase()}`,
    [
      `Votre rente du contrat ${siennes[0]?.numeroContratPER}`,
      `${enEuros(montant, 'fr-FR')} ${francais}, toute votre vie`,
      `Premier jour : ${enChiffres(dateRente)}`,
      `Pour refuser, appelez-nous avant le ${enChiffres(dateRente)}`,
    ],
    [
      `Your annuity from contract ${siennes[0]?.numeroContratPER}`,
      `${enEuros(montant, 'en-GB')} ${anglais}, for life`,
      `First day: ${enChiffres(dateRente)}`,
      `To refuse it, call us before ${enChiffres(dateRente)}`,
    ],
    { MT_BRUT: brut, MT_RENTE: montant, DT_RENTE: dateRente },
  );
  // The contract is empty by now.
  annoncer(
    saver,
    veille(dateRente),
    bilingue(
      `Votre rente : ${enEuros(montant, 'fr-FR')} ${francais}`,
      `Your annuity: ${enEuros(montant, 'en-GB')} ${anglais}`,
    ),
    bilingue(
      `<p>Elle commence le ${enChiffres(dateRente)}. Pour la refuser, appelez-nous avant ce jour. La lettre est dans « Mes opérations ».</p>`,
      `<p>It starts on ${enChiffres(dateRente)}. To refuse it, call us before that day. The letter is in “My transactions”.</p>`,
    ),
  );
  saver.individu.estIndividuRentier = true;
  for (const plan of siennes) modifier(plan, { avoirs: [], flagDispositifSousAutorise: false, dateRente });
  for (const operation of saver.operationsPer ?? [])
    if (operation.idContrat === idContrat) annulerPer(saver, operation);
}

/** An early release is accepted: all that the event frees is paid. */
export function debloquerContrat(saver: Saver, { idContrat, activites }: DemandeTenue) {
  const isAchat = activites.some(({ rachat }) => rachat?.codeSsMotif === ACHAT);
  const siennes = pochesOf(saver, idContrat).filter(({ naturePoche }) => !isAchat || naturePoche !== 'CO');
  for (const plan of siennes) verserInterets(saver, plan);
  const ventes = siennes.flatMap((plan) => avoirsLibres(saver, plan.idDispositif).map((avoir) => ({ plan, avoir })));
  if (!ventes.length) {
    return ecrire(
      saver,
      'EVT-PER-RACHAT-REFUSE',
      ['Votre retrait anticipé est refusé', 'Votre contrat ne contient rien que cet événement débloque.'],
      ['Your early withdrawal is refused', 'Your contract holds nothing that this event unlocks.'],
    );
  }
  const net = somme(
    ventes.flatMap(({ avoir }) => {
      const montant = montantOf(avoir);
      return [montant, -taxeOf({ montant, verse: verseOf(avoir) })];
    }),
  );
  const brut = somme(ventes.map(({ avoir }) => montantOf(avoir)));
  // An accident of life frees it of income tax.
  const imposes = isAchat ? ventes.map(({ plan }) => plan).filter(isVolontaire) : [];
  const isDeduit = imposes.some(isDeduite);
  for (const { plan, avoir } of ventes) deplacer(plan.avoirs, { ...avoir, nbParts: -avoir.nbParts });
  const arrivee = joursOuvresApres(jour(), 2);
  annoncer(
    saver,
    arrivee,
    bilingue(
      `Votre retrait de ${enEuros(net, 'fr-FR')} est accepté`,
      `Your withdrawal of ${enEuros(net, 'en-GB')} is accepted`,
    ),
    bilingue(
      `<p>L'argent arrive sur le compte de votre formulaire au plus tard le ${enChiffres(arrivee)}.</p>`,
      `<p>The money will be in the account on your form by ${enChiffres(arrivee)}.</p>`,
    ),
  );
  ecrire(
    saver,
    'EVT-PER-RACHAT-ACCEPTE',
    [
      'Votre retrait anticipé est accepté',
      `${enEuros(net, 'fr-FR')} après prélèvements, sur le compte de votre formulaire`,
      `Arrivée au plus tard le ${enChiffres(arrivee)}`,
      ...(isDeduit ? ['Vos versements déduits de vos impôts sont imposés avec vos revenus'] : []),
    ],
    [
      'Your early withdrawal is accepted',
      `${enEuros(net, 'en-GB')} after levies, to the account on your form`,
      `It arrives by ${enChiffres(arrivee)}`,
      ...(isDeduit ? ['The payments that you deducted from your taxable income are taxed with your income'] : []),
    ],
    { MT_BRUT: brut, MT_NET: net, DT_ARRIVEE: arrivee, FLAG_IMPOSE: imposes.length > 0 },
  );
}
