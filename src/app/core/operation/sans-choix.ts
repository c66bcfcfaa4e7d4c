import { type Blocage } from '../flux/effet';
import { type Interpolation } from '@vek/texts';
import { type Plan } from '../dispositifs';
import { nommerPlan } from '../dispositifs/noms';
import { getGestion } from '../dispositifs/plan';
import { type DispositifsEntreprise } from '../entreprise/entreprise.model';
import { type JourPrix } from '../fonds/fonds.model';
import { prendArgent } from '../fonds/fonds-offerts';
import { getBlocageFonds, type Retraite } from '../versement/plans';
import { getGenre } from './genres';
import { getPrime } from './lettres';
import { type Operation } from './operation.model';

/** A sentence on what becomes of the money. */
export interface SansChoix {
  key: string;
  interpolation?: Interpolation;
  blocage?: Blocage;
}

const OPTIONS = ['REMB', 'MAINT_DISPO'];
const PRIME = 'prime#ui.page.prime.dispo.';

/** The plans that take a bonus, or days, as their letter asks the employer for them. */
export const getParametresPlans = (operation: Operation) => {
  const { casDeGestion: typeBO, idOpeCol: idOc, idInd } = operation;
  return { statut: 'Actif', ...(getGenre(operation).lettre === 'jours' ? { typeBO: 'CET' } : { typeBO, idOc, idInd }) };
};

/** What the employer offers, held or not, and the days on which each fund is bought. */
export interface OffreLettre extends DispositifsEntreprise {
  jours?: ReadonlyMap<string, JourPrix>;
}

/** The default choice, for a saver who lets the deadline of a letter pass; nothing where it is not known. */
export function getSansChoix(
  operation: Operation,
  { dispositifs, jours }: OffreLettre,
  tenus: readonly Plan[],
  epargnant?: Retraite,
  nommer = (profil: string) => profil,
): SansChoix[] {
  const { operationCollective } = operation;
  const { lettre } = getGenre(operation);
  if (lettre === 'jours') {
    const { cetNbJoursTransferables: siens, cetNbJoursTransferablesAbd: ajoutes } = operation;
    // Nobody can ask for them where no plan takes any.
    const isPerdu = !!ajoutes && dispositifs.some(({ fondsAutorises }) => fondsAutorises.some((un) => prendArgent(un)));
    return [
      ...(siens === 0 && isPerdu ? [] : [{ key: 'transfert-cet#transfert-cet.sans_choix' }]),
      ...(isPerdu ? [{ key: 'transfert-cet#transfert-cet.ajout_perdu' }] : []),
    ];
  }
  if (lettre === 'echeance') {
    const { optionDefautEcheanceLegale: option, libelleFonds1: libelleFonds } = operationCollective ?? {};
    const blocage = option === 'MAINT_DISPO' ? 'disponible' : undefined;
    return option && OPTIONS.includes(option)
      ? [{ key: `amed#amed.sans_choix.${option}`, interpolation: { libelleFonds }, blocage }]
      : [];
  }
  const parts = dispositifs.map((offert) => getPart(offert, jours, tenus, operation, epargnant, nommer));
  // One part alone would pass for all of the bonus.
  return parts.includes('inconnu') ? [] : parts.filter((part) => typeof part === 'object');
}

/** Where a plan puts the part of a bonus that it takes, if any. */
function getPart(
  offert: OffreLettre['dispositifs'][number],
  jours: OffreLettre['jours'],
  tenus: readonly Plan[],
  operation: Operation,
  epargnant: Retraite | undefined,
  nommer: (profil: string) => string,
): SansChoix | 'inconnu' | undefined {
  const tenu = tenus.find(({ idDispositif }) => idDispositif === offert.idDispositif);
  const prime = getPrime(operation);
  const parts = offert.fondsAutorises.flatMap(({ libelleFonds, ...fonds }) => {
    const part = fonds[`pourcentageDefaut${prime}`];
    return fonds[`flag${prime}`] && part ? [{ libelleFonds, part, idFonds: fonds.idFonds }] : [];
  });
  if (!parts.length) return undefined;
  const { codeDispositifMetier, typeDeDispositif: typeDispositif, dureeBlocage } = offert;
  const gestion = tenu?.gestion ?? getGestion(offert.modeDeGestion);
  const nomEntreprise = operation.operationCollective?.nomEntreprise;
  const plan = { titreDispo: tenu?.nom ?? nommerPlan({ ...offert, nomEntreprise }, tenus) };
  // A piloted plan buys all of its funds.
  const achetes = gestion === 'pilote' ? offert.fondsAutorises : parts;
  const blocage = getBlocageFonds(
    { codeDispositifMetier, typeDispositif, dureeBlocage, ...tenu },
    tenus,
    epargnant,
    achetes.map(({ idFonds }) => jours?.get(idFonds)?.jour),
    // Until the deadline other money may come, and set the day of an empty plan.
    false,
  );
  if (gestion === 'pilote') {
    const profil =
      tenu?.profilePilotageDto?.profilDeRisque ||
      offert.profilDeRisque ||
      tenu?.grillesPilotageDto?.[0]?.profilDeRisque;
    const profilRisque = profil && nommer(profil).toLowerCase();
    const cas = profil ? 'profil_risque' : 'no_profil';
    return { key: `${PRIME}cas2.pilote.${cas}`, interpolation: { ...plan, profilRisque }, blocage };
  }
  const entier = parts.find(({ part }) => part === 100);
  if (!entier) return 'inconnu';
  const fonds = { libelleFonds: entier.libelleFonds, modeGestionDispositif: gestion };
  return { key: `${PRIME}fonds`, interpolation: { ...plan, ...fonds }, blocage };
}
