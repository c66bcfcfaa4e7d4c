import { isVolontaire } from '../../src/app/core/dispositifs/poches.ts';
import type { Evenement, Operation } from '../../src/app/core/operation/operation.model.ts';
import { getAnnee, jour, minuit } from '../commun/jours.ts';
import { bilingue } from '../commun/langue.ts';
import type { Saver } from '../commun/saver.ts';

/** The day of the year on which the statements of the last one come. */
const JOUR = '01-20';

interface Releve {
  categoriePortail: string;
  code: string;
  type: string;
  nom: string;
}

const ANNUEL: Releve = {
  categoriePortail: 'DOC_RDC',
  code: 'RELEVE',
  type: 'RELEVE_ANNUEL',
  nom: bilingue('Relevé annuel', 'Annual statement'),
};
const FISCAL: Releve = {
  categoriePortail: 'DOC_FISC',
  code: 'DOCINT_IFU',
  type: 'IFU',
  nom: bilingue('Imprimé fiscal unique', 'Yearly tax statement'),
};

/** The last year of which the statements have come, on a day. */
const anneeReleve = (jour: string) => Number(jour.slice(0, 4)) - (jour.slice(5) < JOUR ? 2 : 1);

/** The day on which they came. */
export const getJourReleve = () => `${anneeReleve(jour()) + 1}-${JOUR}`;

/** What the saver had paid in for retirement is taxed when it comes back, unless an accident of life has freed it. */
const isImpose = ({ type, statut, typeAvoirs, codeMotifDeblocage, instructions = [] }: Operation) =>
  type.startsWith('RACH') &&
  statut === 'CPTA' &&
  (typeAvoirs === 'DISPO' || !codeMotifDeblocage || codeMotifDeblocage === 'HA_RESIDENCE_PRINCIPALE') &&
  instructions.some(isVolontaire);

/** What was taken out of a contract is no operation: its letter tells it. */
const isContratImpose = ({ codeProduit, data = '{}' }: Evenement) =>
  codeProduit === 'EVT-PER-RACHAT-ACCEPTE' && JSON.parse(data).FLAG_IMPOSE;

/** Once a year the statements come: of all savings, and of what is taxed with the income. */
export function envoyerReleves(saver: Saver, vecuLe: string) {
  const annee = anneeReleve(jour());
  if (annee === anneeReleve(vecuLe)) return;
  envoyer(saver, annee, ANNUEL);
  const isDeLAnnee = (jour = '') => jour.startsWith(String(annee));
  const isRentier = saver.plans.some(({ dateRente }) => dateRente && Number(dateRente.slice(0, 4)) <= annee);
  if (
    isRentier ||
    saver.operations?.some((operation) => isDeLAnnee(operation.dateComptabilisation) && isImpose(operation)) ||
    saver.evenements?.some((evenement) => isDeLAnnee(evenement.creDate) && isContratImpose(evenement))
  ) {
    envoyer(saver, annee, FISCAL);
  }
}

function envoyer(saver: Saver, annee: number, { categoriePortail, code, type, nom }: Releve) {
  const codeProduit = `EVT-EDITIQUE-ARCHIVE-${code}`;
  const { evenements = [] } = saver;
  if (evenements.some((un) => un.codeProduit === codeProduit && un.creDate.startsWith(String(getAnnee())))) return;
  const id = `${type}-${annee}`;
  saver.documents = { ...saver.documents, [id]: nom };
  saver.evenements = [
    {
      id: `E-${id}`,
      categoriePortail,
      creDate: minuit(jour()),
      codeProduit,
      entiteDeclenchement: 'RELEVE_UNITAIRE',
      idEntiteDeclenchement: id,
      data: JSON.stringify({ EDI_TYPE_RELEVE: type }),
    },
    ...evenements,
  ];
}
