import { type Plan } from '../dispositifs/dispositifs.model';
import { type Texte } from '../flux/effet';
import { type Achat, type Mouvement } from '../operation/mouvement';
import { type Operation } from '../operation/operation.model';
import { getJour } from '../utils/dates';
import { getSeul } from '../utils/lists';
import { getSomme } from '../utils/money';
import { type ProgrammeLimite, type RachatProgramme } from './rachat.model';
import { isMemeMontant, isPartage, limiterProgrammes } from './reste-programme';

interface Formater {
  transform(valeur: unknown, type: 'amount' | 'date', format?: string): string | null;
}

/** A regular withdrawal without the order, and with it. */
interface Change {
  avant: ProgrammeLimite;
  apres: ProgrammeLimite;
}

/**
 * What an order will change about regular withdrawals, as sentences: some may stop, since nothing is left to them, or end
 * earlier, and the next payment of others may be smaller, or left out.
 */
export function getEffetProgrammes(
  ordre: Mouvement,
  programmes: readonly RachatProgramme[],
  plans: readonly Plan[],
  operations: readonly Operation[],
  format: Formater,
  /** The employer whose plans will get more savings, nobody knows when. */
  rejoint?: string,
  /** Regular payments come into what it draws on: they may keep it going, nobody counts how long. */
  isAlimente: (programme: ProgrammeLimite) => boolean = () => false,
): Texte[] {
  const achats = ordre.achats.flatMap((achat) => placer(achat, plans));
  const apres = limiterProgrammes(programmes, plans, operations, [{ ...ordre, achats }]);
  const changes = limiterProgrammes(programmes, plans, operations).map((avant, i) => ({ avant, apres: apres[i] }));
  // Those that share money are counted together: what one of them loses, another may get.
  const getSiens = ({ avant }: Change) =>
    changes.filter((autre) => autre.avant === avant || isPartage(avant, [autre.avant], plans));
  const isEcourte = (change: Change) => {
    const [avant, apres] = (['avant', 'apres'] as const).map((quand) =>
      getSomme(getSiens(change).map((un) => un[quand].nombreRestant)),
    );
    return apres < avant;
  };
  // What comes in for one of them leaves more to the others, as long as these go on.
  const isNourri = (change: Change) =>
    (change.apres.nombreRestant ? getSiens(change) : [change]).some(({ apres }) => isAlimente(apres));
  const suites = changes
    .filter(({ avant }) => avant.nombreRestant)
    .map((change) => ({ ...change, ...getDit(change, isEcourte(change), isNourri(change)) }));
  const [arretes, suspendus, ecourtes, incertains] = (
    ['arret', 'arret_ferme', 'plus_tot', 'plus_tot_selon_versement'] as const
  ).map((nom) => suites.filter(({ ensuite }) => ensuite === nom));
  const fin = ecourtes.every((suite) => getSiens(suite).length === 1 && !suite.apres.isSelonCourrier)
    ? getSeul(ecourtes.map(({ apres }) => format.transform(apres.dernier, 'date', 'MMMM yyyy') ?? ''))
    : undefined;
  const dire = (nom: string, siens: readonly unknown[], interpolation?: Texte['interpolation']): Texte => ({
    key: `ui.component.effet.reguliers.${nom}${siens.length < programmes.length ? '_partie' : ''}`,
    interpolation,
  });
  // Nobody knows when that money arrives.
  const attendus = [
    { nom: 'transfert', isPour: ({ apres }: Change) => apres.idEnt === rejoint },
    { nom: 'versement', isPour: ({ apres }: Change) => apres.isSelonVersement },
  ];
  const decisif = arretes.length ? attendus.find(({ isPour }) => arretes.every(isPour))?.nom : undefined;
  const textes = [
    ...(arretes.length ? [dire(decisif ? `arret_sans_${decisif}` : 'arret', arretes)] : []),
    ...(suspendus.length ? [dire('arret_ferme', suspendus)] : []),
    ...suites
      .filter(({ prochain }) => prochain)
      .map(({ avant, apres, prochain }) => ({
        key: `ui.component.effet.reguliers.${prochain}`,
        interpolation: {
          date: format.transform(avant.dateProchaineExecution, 'date'),
          montant: format.transform(avant.prochainMontant, 'amount'),
          reduit: format.transform(apres.prochainMontant, 'amount'),
          suivant: format.transform(apres.dateProchaineExecution, 'date'),
        },
      })),
    ...suites
      .filter(({ ensuite }) => ensuite === 'reduit')
      .map(({ avant, apres }) => ({
        key: 'ui.component.effet.reguliers.reduit',
        interpolation: {
          date: format.transform(apres.dernier, 'date'),
          montant: format.transform(avant.dernierMontant, 'amount'),
          reduit: format.transform(apres.dernierMontant, 'amount'),
        },
      })),
    ...(ecourtes.length ? [dire(fin ? 'plus_tot_vers' : 'plus_tot', ecourtes, { fin })] : []),
    ...(incertains.length ? [dire('plus_tot_selon_versement', incertains)] : []),
  ];
  const autres = attendus.filter(({ nom, isPour }) => nom !== decisif && suites.some(isPour));
  return textes.length ? [...textes, ...autres.map(({ nom }) => ({ key: `ui.component.effet.reguliers.${nom}` }))] : [];
}

/** An order names one fund for a piloted plan, which buys about what it holds: some of that may be closed to withdrawals. */
function placer(achat: Achat, plans: readonly Plan[]): Achat[] {
  const pilote = plans.find(({ idDispositif, gestion }) => idDispositif === achat.idDispositif && gestion === 'pilote');
  if (!pilote?.mtBrut) return [achat];
  return pilote.positionsSalarieFondsDto.map(({ idFonds, mtBrut }) => ({
    ...achat,
    idFonds,
    montant: (achat.montant * mtBrut) / pilote.mtBrut,
  }));
}

/** The sentences about one of them: what becomes of its next payment, and of those after it. */
function getDit(change: Change, isEcourte: boolean, isNourri: boolean) {
  const prochain = getSuiteProchain(change);
  if (isNourri) {
    // What comes in may make the next one whole, and put off the end that the order leaves.
    const isPetit = prochain === 'reduit' || prochain === 'dernier' || prochain === 'dernier_ferme';
    return {
      prochain: prochain && !isPetit ? 'incertain' : undefined,
      ensuite: isEcourte || isPetit || isDernierReduit(change) ? 'plus_tot_selon_versement' : undefined,
    };
  }
  // What is closed to withdrawals may open again.
  if (change.apres.isFerme && change.apres.nombreRestant && isEcourte)
    return { prochain, ensuite: prochain === 'dernier_ferme' ? undefined : 'plus_tot_selon_versement' };
  if (!change.apres.nombreRestant) return { ensuite: change.apres.isFerme ? 'arret_ferme' : 'arret' };
  if (isEcourte) return { prochain, ensuite: prochain === 'dernier' ? undefined : 'plus_tot' };
  return { prochain, ensuite: isDernierReduit(change) ? 'reduit' : undefined };
}

const isMoins = (montant: number, avant: number) => montant < avant && !isMemeMontant(montant, avant);

/** The last of a number of them comes on its day, and brings less. */
const isDernierReduit = ({ avant, apres }: Change) =>
  apres.nombreRestant > 1 &&
  !!apres.dernier &&
  apres.dernier === avant.dernier &&
  isMoins(apres.dernierMontant ?? 0, avant.dernierMontant ?? 0);

/** What becomes of the next payment, where that changes. */
function getSuiteProchain({ avant, apres }: Change) {
  const [prevu, suivant] = [avant, apres].map((un) => un.dateProchaineExecution);
  if (!prevu || !apres.nombreRestant) return undefined;
  if (!suivant) return 'attend';
  if (getJour(suivant) !== getJour(prevu)) return 'reporte';
  if (apres.isIncertain) return avant.isIncertain ? undefined : 'incertain';
  if (!isMoins(apres.prochainMontant, avant.prochainMontant)) return undefined;
  if (apres.nombreRestant > 1 || avant.nombreRestant === 1) return 'reduit';
  return apres.isFerme ? 'dernier_ferme' : 'dernier';
}
