import { type DejaRegulier } from '@app/core/operation/deja-regulier';
import { isLent, isPreleve } from '@app/core/operation/reglements';
import { type OrdreSigne, type Signe, type Texte, type Trace } from '@app/core/flux';
import { getPremierPlacement } from '@app/core/versement/encore-abonde';
import { type Rythme } from '@app/core/versement/versement.model';
import { type ModeReglement } from '@app/core/versement/versement.service';
import { addMonthsToDate, getAujourdhui, getJour } from '@app/core/utils/dates';
import { type TranslatePipe } from '@app/shared/texte';
import { type FormatPipe } from '@app/shared/texte/format.pipe';

export const REGLEMENT = 'versement#ui.page.versement.mode_reglement.';

/** The signed payment, with its outcome since. One by card is open until its operation says that it is paid. */
export interface VersementSigne extends OrdreSigne {
  mode: ModeReglement;
  montant: number;
  rythme: Rythme;
  /** The card's page or form has opened: only the operation tells whether it is paid. */
  isParti?: boolean;
  /** The bank has left that open: who then cancels the payment is not told that no card was debited. */
  isSansReponse?: boolean;
  /** The contract's own account, which a card pays into: the contract may close before it has paid. */
  compteReflet?: string;
  /** Regular payments into the same plans, which go on beside it. */
  deja?: DejaRegulier;
  /** A new account's proof follows the payment. */
  justificatif?: 'attendu' | 'envoye';
}

/** The payment, with the references that the back end gave it. */
export type VersementRecu = ReturnType<typeof toRecu>;

export function toRecu({ traces = [], ...signe }: VersementSigne & Signe) {
  const { idOpeInd: reference = '', idEnt, idDS, prochain, ...trace }: Partial<Trace> = traces.at(0) ?? {};
  const { idContrat, numAffilie = '', typeReferenceOperation } = trace;
  // A payment into a contract has an operation of its own kind.
  const contrat = idContrat && { idContrat, numAffilie, typeReferenceOperation, referenceOperation: reference };
  const isAjoutInconnu = signe.inconnus?.includes('ajout');
  return { ...signe, isAjoutInconnu, reference, idEnt, idDS, prochain, contrat: contrat || undefined };
}

/** What the saver does after the order. A debit asks for nothing. */
export const getSuiteReglement = (mode?: ModeReglement) =>
  mode && !isPreleve(mode) ? `${REGLEMENT}suite_${mode}` : undefined;

/** What the year of a payment matters for: the income that it is deducted from, else what the employer adds. */
export type EnjeuAnnee = 'impots' | 'ajout';

/**
 * Said of a means of payment, or of regular payments, where these may count for another year than this one.
 * `placement`: the day on which it would be placed, given today.
 */
export function getAvisAnnee(
  mode: ModeReglement | 'programme',
  placement: string | undefined,
  enjeu: EnjeuAnnee | undefined,
  format: FormatPipe,
): Texte | undefined {
  const aujourdhui = getAujourdhui();
  if (!enjeu) return undefined;
  // A cheque of December may be placed in January: its top-up stays that of the day on which it is sent.
  const plusTard = enjeu === 'impots' ? addMonthsToDate(aujourdhui, 1) : (placement ?? getPremierPlacement());
  const jour = isLent(mode) ? getJour(plusTard) : placement;
  const annee = jour?.slice(0, 4);
  if (!annee || annee === getJour(aujourdhui).slice(0, 4)) return undefined;
  const date = format.transform(placement, 'date', 'jour');
  // The employer adds to payments that are made once.
  const cas = mode === 'programme' ? mode : (`${mode}_${enjeu}` as const);
  return { key: `${REGLEMENT}annee_${cas}`, interpolation: { annee, date } };
}

/** The payment in whole sentences. */
export function getPhraseVersement(
  { mode, rythme, deja, effet: { depart, ajout } }: Pick<VersementSigne, 'mode' | 'rythme' | 'deja' | 'effet'>,
  format: FormatPipe,
  translate: TranslatePipe,
): Texte {
  const ajoute = ajout?.net ?? ajout?.montant;
  // The employer adds to payments that are made once.
  const isParEntreprise = depart?.type === 'entreprise';
  const cas = rythme.periodicite
    ? (`${rythme.periodicite}_${isParEntreprise ? 'entreprise' : 'compte'}` as const)
    : ajoute
      ? (`${mode}_ajout` as const)
      : mode;
  const plus =
    deja && deja.montant !== 0
      ? translate.transform(`versement#ui.page.versement.phrase.en_plus${deja.montant ? '' : '_autre_rythme'}`, {
          deja: format.transform(deja.montant, 'amount'),
        })
      : '';
  return {
    key: `versement#ui.page.versement.phrase.${cas}`,
    interpolation: {
      montant: format.transform(depart!.montant, 'amount'),
      plus,
      compte: depart!.libelle,
      ajout: format.transform(ajoute, 'amount'),
    },
  };
}
