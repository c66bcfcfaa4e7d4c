import { type PieceFournie } from '../juridique/juridique.model';
import { type Droit } from '../security/auth.model';

/** The kinds of service requests: each is the key of its activity. */
export enum DemandeServiceEnum {
  ADRESSE_INDIVIDU = 'adresseIndividu',
  ETAT_CIVIL = 'etatCivil',
  IBAN_VIREMENT = 'ibanVirement',
  IBAN_PRELEVEMENT = 'ibanPrelevement',
  FISCAL_INDIVIDU = 'fiscalIndividu',
  DATE_RETRAITE = 'dateRetraite',
  RACHAT = 'rachat',
}

/** An activity is one thing that a request asks for: the key that it has names its kind. */
export interface Activite extends Partial<
  Record<Exclude<`${DemandeServiceEnum}`, 'fiscalIndividu' | 'rachat'>, object>
> {
  fiscalIndividu?: { idPco: string };
  /** `idOi` is the withdrawal's operation. */
  rachat?: { idOi: string; idSsMotif: string; codeSsMotif: string; dateDemande: string };
  /** The legal basis. */
  codeSousMotif?: string;
  piecesJustif?: PieceFournie[];
}

/** A file that the back office opens for a change that needs a check or documents. */
export interface Demande {
  id: string;
  type?: string;
  /** The name of its form. */
  codeProduit?: string;
  statut: 'INIT' | 'ATT_CAPS' | 'A_TRAITER' | 'ATT_PJ' | 'EN_COURS';
  /** The supporting documents have been sent. */
  flagUpload?: boolean;
  /** As in the operation that it belongs to. */
  referenceDS?: string;
  /** There is a cover sheet, with which documents may go by post. */
  affichageBordereau?: boolean;
  /** The answer of the back office about the whole request. */
  globalComment?: string;
  activites: Activite[];
}

/** An open request with where it stands: 1 waits for documents, 2 is being processed, 3 wants documents again. */
export interface DemandeObj {
  element: Demande;
  state: 1 | 2 | 3;
}

/** Papers were refused, or are missing. */
export const attendPapiers = ({ statut }: Partial<Pick<Demande, 'statut'>>) => statut === 'ATT_PJ';

/** Its papers are for an operation: once that is over, nothing waits for them. */
export const isPourOperation = ({ activites }: Demande) => activites.some(({ rachat }) => !!rachat?.idOi);

/** It brings a new account. */
export const isPourCompte = ({ activites }: Pick<Demande, 'activites'>) =>
  activites.some(({ ibanVirement, ibanPrelevement }) => ibanVirement ?? ibanPrelevement);

/** It turns a retirement contract into an annuity. */
export const isPourRente = ({ type }: Pick<Demande, 'type'>) => type === 'GED_PER_RENTE';

/** It empties the plans of a former employer into those of the main one. */
export const isPourTransfertIci = ({ type }: Pick<Demande, 'type'>) => type === 'GED_TRSF_VEK_INTRA_TC';

/** It takes money out of a retirement contract early. A withdrawal of savings has an operation. */
export const isRachatContrat = ({ rachat }: Activite) => !!rachat && !rachat.idOi;

/** It takes the money out of a retirement contract: as an annuity, or early. */
export const isSortieContrat = ({ type, activites }: Demande) =>
  isPourRente({ type }) || activites.some(isRachatContrat);

/** It changes the saver's record. */
export const isChangement = ({ activites }: Demande) =>
  Object.values(DemandeServiceEnum).some(
    (genre) => genre !== DemandeServiceEnum.RACHAT && activites.some((activite) => activite[genre]),
  );

/** Its papers are there: it is the account keeper's turn. */
export const hasPapiers = ({ statut, flagUpload }: Demande) =>
  ['A_TRAITER', 'EN_COURS'].includes(statut) || (!!flagUpload && ['INIT', 'ATT_CAPS'].includes(statut));

/** It is the saver's turn. */
export const attendEpargnant = (demande?: DemandeObj) => !!demande && demande.state !== 2;

/** Nothing of one that does not say where it stands. */
function toDemandeObj(element: Demande): DemandeObj | undefined {
  if (attendPapiers(element)) return { element, state: 3 };
  if (hasPapiers(element)) return { element, state: 2 };
  return ['INIT', 'ATT_CAPS'].includes(element.statut) ? { element, state: 1 } : undefined;
}

/** The saver's open requests by what they are about; the last of a kind counts. */
export function getDemandesParActivite(demandes: Demande[]): Partial<Record<DemandeServiceEnum, DemandeObj>> {
  const kinds = Object.values(DemandeServiceEnum);
  return Object.fromEntries(
    demandes.flatMap((demande) =>
      demande.activites.flatMap((activite) =>
        kinds.filter((kind) => activite[kind]).map((kind) => [kind, toDemandeObj(demande)]),
      ),
    ),
  );
}

/** What comes back once a change is given up. Two accounts that were changed with one code have a request each. */
export function getTexteAnnulation(demande: Demande, demandes: readonly Demande[]): string {
  const isAutreCompte = demandes.some((autre) => autre.id !== demande.id && isPourCompte(autre));
  const quoi = isPourCompte(demande) ? (isAutreCompte ? 'un_compte' : 'compte') : 'texte';
  return `ui.component.annulation_changement.${quoi}`;
}

/** Why it can't be given up, as the end of a key: regular payments are still debited from the account that it brings. */
export const getRefusAnnulation = ({ status }: { status: number }) => (status === 412 ? 'preleve' : 'trop_tard');

/** What an advisor needs to give it up for the saver: the right of the page that asked for it. */
export function getDroitAnnulation(demande?: Demande): Droit {
  const activites = demande?.activites ?? [];
  if (isPourCompte({ activites })) return 'iban.controler';
  return activites.some(({ dateRetraite }) => dateRetraite) ? 'dateRetraite.modifier' : 'individuOperation.valider';
}
