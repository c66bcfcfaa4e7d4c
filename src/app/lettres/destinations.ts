import { type Blocage } from '@app/core/flux';
import { type Plan, type PositionFonds } from '@app/core/dispositifs/dispositifs.model';
import { type DispositifsEntreprise } from '@app/core/entreprise/entreprise.model';
import { type JourPrix } from '@app/core/fonds/fonds.model';
import { type FondsOffert, getCleFonds, prendArgent } from '@app/core/fonds/fonds-offerts';
import { type Instruction } from '@app/core/operation/operation.model';
import { getGestion } from '@app/core/dispositifs/plan';
import { comparerPlans, type Rang, trierFonds } from '@app/core/dispositifs/familles';
import { nommerPlan } from '@app/core/dispositifs/noms';
import { getTypePlan } from '@app/core/dispositifs/types';
import { getPrixMinimal } from '@app/core/utils/money';
import { getBlocageFonds, type Retraite, type Support } from '@app/core/versement';
import { type Ecartes, type PartageFonds, partagerCommeAvoirs } from '@app/shared/fonds/choix-fonds/comme-avoirs';

/** `nomEntreprise`: who offers it. */
export type DispositifOffert = DispositifsEntreprise['dispositifs'][number] & { nomEntreprise?: string };

/** A fund in a letter. */
export interface SupportLettre extends Support {
  /** The pocket of the plan that holds it. */
  poche?: string;
  /** The line that a maturity has for it. */
  idInstruction?: string;
}

/** Plans that the saver sees as one, with the funds that take money here. */
export interface Destination extends Rang {
  /** Their business code; names the page of its funds. */
  cle: string;
  libelle: string;
  nom: string;
  typeDispositif: string;
  flagDeployePacte?: boolean;
  /** An insurer holds it. */
  isAssure?: boolean;
  isContrat?: boolean;
  /** In years, of new money; `blocage` tells until when. */
  dureeBlocage?: number;
  blocage?: Blocage;
  /** The least that it takes, and each of its funds. */
  seuil?: number;
  /** A piloted plan stands with its first fund, before the others. */
  fonds: SupportLettre[];
  pilotes: Plan[];
  /** Held there, in what takes no money: company shares, money lent to the employer, a closed fund. */
  fermes: PositionFonds[];
}

/** A record of a plan, with what a form offers of it. */
export interface Offre {
  idDispositif: string;
  fonds: readonly (FondsOffert & Pick<SupportLettre, 'idInstruction'>)[];
}

/** In the order of the home. A piloted plan whose profile can't be known is not offered. `jours`: when each fund is bought. */
export function getDestinations(
  offres: readonly Offre[],
  dispositifs: readonly DispositifOffert[],
  tenus: readonly Plan[],
  epargnant?: Retraite,
  jours?: ReadonlyMap<string, JourPrix>,
): Destination[] {
  const destinations = new Map<string, Destination>();
  // A pocket that takes nothing tells what is held there, in a plan that has another.
  const ouvertes = offres.filter(({ fonds }) => fonds.length);
  for (const { idDispositif, fonds } of [...ouvertes, ...offres.filter((offre) => !ouvertes.includes(offre))]) {
    const offert = dispositifs.find((dispositif) => dispositif.idDispositif === idDispositif);
    const tenu = tenus.find((dispositif) => dispositif.idDispositif === idDispositif);
    const isPilote = fonds.length > 0 && (tenu?.gestion ?? getGestion(offert?.modeDeGestion)) === 'pilote';
    const cle = tenu?.codeDispositifMetier ?? (offert?.codeDispositifMetier || idDispositif);
    if (!(offert ?? tenu) || (isPilote && !tenu) || !(fonds.length || destinations.has(cle))) continue;
    const libelle = offert?.libelleDispositifMetier || (tenu?.libelleDispositifMetier ?? '');
    const typeDispositif = offert?.typeDeDispositif ?? tenu?.typeDispositif ?? '';
    const codeRegroupement = tenu?.codeRegroupement ?? getTypePlan(typeDispositif).groupe;
    const prix = fonds.map((fond) => getPrixMinimal(fond.vl, fond));
    const destination = destinations.get(cle) ?? {
      cle,
      libelle,
      nom: tenu?.nom ?? nommerPlan(offert!, tenus),
      typeDispositif,
      flagDeployePacte: offert?.flagDeployePacte ?? tenu?.flagDeployePacte,
      isAssure: tenu?.isAssurantiel,
      isContrat: tenu?.isContrat,
      dureeBlocage: tenu?.dureeBlocage ?? offert?.dureeBlocage,
      seuil: tenu?.seuilSouscriptionParFonds,
      fonds: [],
      pilotes: [],
      fermes: [],
      codeRegroupement,
    };
    const lignes = (isPilote ? fonds.slice(0, 1) : fonds).map((fond, i) => {
      const tenue = tenu?.positionsSalarieFondsDto.find(isSame(fond));
      return {
        ...fond,
        idDispositif,
        poche: tenu?.nomExact ?? offert?.titreDuDispositif,
        aLire: isPilote ? fonds.map((un) => ({ ...un, idDispositif })) : undefined,
        min: isPilote ? Math.max(...prix) : prix[i],
        mtBrut: isPilote ? tenu?.mtBrut : tenue?.mtBrut,
        ordreAffichage: tenue?.ordreAffichage ?? fond.ordreAffichage,
      };
    });
    destinations.set(cle, {
      ...destination,
      fonds: isPilote ? [...lignes, ...destination.fonds] : [...destination.fonds, ...trierFonds(lignes, tenu)],
      pilotes: isPilote ? [...destination.pilotes, tenu!] : destination.pilotes,
      fermes: [
        ...destination.fermes,
        ...(isPilote ? [] : (tenu?.positionsSalarieFondsDto ?? [])).filter(
          (position) => position.mtBrut && !fonds.some(isSame(position)),
        ),
      ],
      ordreAffichage: Math.max(destination.ordreAffichage ?? 0, tenu?.ordreAffichageDispositif ?? 0),
    });
  }
  return [...destinations.values()]
    .map((plan) => ({
      ...plan,
      blocage: getBlocageFonds(
        { ...plan, codeDispositifMetier: plan.cle },
        tenus,
        epargnant,
        plan.fonds.flatMap(({ aLire, ...fond }) => aLire ?? [fond]).map(({ idFonds }) => jours?.get(idFonds)?.jour),
      ),
      fonds: nommerPoches(plan.fonds),
      seuil: Math.max(plan.seuil ?? 0, getMinimumOffert(plan)),
    }))
    .sort((a, b) => comparerPlans(a, b));
}

/** Pockets are named where they offer the same: a fund, or to manage it for the saver. */
function nommerPoches(fonds: SupportLettre[]): SupportLettre[] {
  const offerts = fonds.map(({ aLire, idFonds }) => (aLire ? 'pilote' : idFonds));
  return new Set(offerts).size < offerts.length ? fonds.map((fond) => ({ ...fond, groupe: fond.poche })) : fonds;
}

/** What buys a part of some fund. */
export const getMinimumOffert = ({ fonds }: Pick<Destination, 'fonds'>) => Math.min(...fonds.map(({ min = 0 }) => min));

const isSame = (fond: FondsOffert) => (autre: FondsOffert) => autre.idFonds === fond.idFonds;

/** The employer's plans with their funds that are open: to a bonus, when it says which. */
export const getOffres = (dispositifs: readonly DispositifOffert[], prime?: 'INT' | 'RSP'): Offre[] =>
  dispositifs.map(({ idDispositif, fondsAutorises }) => ({
    idDispositif,
    fonds: fondsAutorises.filter((fonds) => prendArgent(fonds, prime)),
  }));

/** The offers of a maturity: its own lines into funds, by plan. */
export function getOffresEcheance(
  instructions: readonly Instruction[],
  type: 'REINV' | 'ARB',
  dispositifs: readonly DispositifOffert[],
): Offre[] {
  const cibles = instructions.filter((ligne) => ligne.type === type && ligne.indicateurArbitrage === 'Cible');
  return [...new Set(cibles.map(({ idDispositif }) => idDispositif))].map((idDispositif) => {
    const connus = dispositifs.find((plan) => plan.idDispositif === idDispositif)?.fondsAutorises ?? [];
    const fonds = cibles
      .filter((ligne) => ligne.idDispositif === idDispositif && ligne.idFonds)
      .map(({ idInstruction, idFonds = '', nomFonds = idFonds, fondsRisque }) => ({
        SRRI: fondsRisque,
        libelleFonds: nomFonds,
        ...connus.find((fond) => fond.idFonds === idFonds),
        idInstruction,
        idFonds,
      }));
    return { idDispositif, fonds };
  });
}

/** The first split of the funds: as today, else where a bonus goes without a choice, else nothing. */
export function proposerFonds(
  total: number,
  fonds: readonly Support[],
  defaut: 'pourcentageDefautINT' | 'pourcentageDefautRSP',
  ecartes: Ecartes = {},
): PartageFonds {
  const ouverts = fonds.filter((fond) => !ecartes.getRaison?.(fond));
  if (ouverts.some(({ mtBrut }) => mtBrut)) {
    return partagerCommeAvoirs(total, fonds, { ...ecartes, isFermeLaisse: true });
  }
  const parDefaut = ouverts.find((fond) => fond[defaut] === 100) ?? (ouverts.length === 1 ? ouverts[0] : undefined);
  return { lignes: parDefaut ? { [getCleFonds(parDefaut)]: total } : {}, sans: [] };
}
