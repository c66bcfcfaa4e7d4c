import { inject, Injectable } from '@angular/core';
import { isNaissanceAttendue } from '@app/core/individu/naissance';
import { getCompte } from '@app/core/individu/comptes';
import { attendEpargnant, type Demande, DemandesService, getDemandesParActivite } from '@app/core/demandes';
import { type Texte } from '@app/core/flux';
import { FondService, type FondVl } from '@app/core/fonds';
import { IndividuState } from '@app/core/individu';
import {
  type ContexteOperation,
  getDossier,
  getGenre,
  getSuite,
  getVenus,
  hasPaiement,
  isCompteAttendu,
  isComptabilisee,
  isDispoNotaire,
  isFini,
  isParCheque,
  isPrimeOuJours,
  isRembourse,
  isVersCarte,
  type Operation,
  type Reglement,
  type Suivi,
} from '@app/core/operation';
import { isRetraitBloque } from '@app/core/operation/ordres-ouverts';
import { getNombre, isActif, OrganisationRequest, OrganisationState } from '@app/core/organisation';
import { isParti, SalarieContributionRequest, SalarieState } from '@app/core/entreprise/salaries.state';
import { getAujourdhui, getJour } from '@app/core/utils/dates';
import { isEtranger } from '@app/core/utils/iban';
import { optionnel, optionnels } from '@app/core/utils/optionnel';
import { Store } from '@ngxs/store';
import { forkJoin, map, type Observable, of } from 'rxjs';

/** The situation of some operations: the saver's open requests, the next prices, what may hold payments back. */
export interface ContexteOperations {
  /** Absent where they could not be asked for. */
  demandes?: Demande[];
  fondsVl?: FondVl[];
  /** Absent where they could not be asked for. */
  retenues?: typeof SANS_RETENUE;
}

export const SANS_RETENUE = { isAlertOfac: false, mtRetentionRachat: 0 };

const RETENUES = ['SEUIL_RETENTION_RACHAT_COMMUNICATION', 'ACTIVATION_OFAC'] as const;

const OP = 'journal#ui.page.journal.op.';

/** What the page of an operation that goes on does without, as the keys of its texts. */
export function getInconnus(contexte: ContexteOperation, suivi: Suivi): string[] {
  // Nobody can tell a day before the papers are there.
  if (isFini(suivi) || suivi.etat === 'papiers') return [];
  if (contexte.isDemandeInconnue) return [`${OP}documents_inconnus`];
  return contexte.isInconnu || !contexte.fondsVl ? [`${OP}jours_inconnus`] : [];
}

const hasDemande = (operation: Operation) => !!operation.idDS || !!operation.referenceDS || isDispoNotaire(operation);

@Injectable({ providedIn: 'root' })
export class ContexteOperationService {
  private readonly store = inject(Store);
  private readonly demandes = inject(DemandesService);
  private readonly fonds = inject(FondService);

  /** Asks only what these operations need. What does not answer is left out: the rest is shown all the same. */
  load(operations: Operation[]): Observable<ContexteOperations> {
    const arbitrages = operations.filter((operation) => getGenre(operation).etapes === 'arbitrage');
    const isDemande = this.isOfacAttendu() || operations.some((une) => hasDemande(une) || isCompteAttendu(une));
    return forkJoin({
      demandes: isDemande ? optionnel(this.demandes.getDemandes()) : of([]),
      fondsVl: this.loadFondsVl(arbitrages.filter((arbitrage) => !isComptabilisee(arbitrage))),
      retenues: operations.some((une) => hasPaiement(une) || this.isRenduRetenable(une))
        ? this.loadRetenues()
        : of(SANS_RETENUE),
    });
  }

  /** The situation of one operation. */
  getContexteRachat(operation: Operation, contexte: ContexteOperations): ContexteOperation {
    const { reglements = [], evenementMotifDto } = operation;
    const compte = getCompte(this.store.selectSnapshot(IndividuState.individu), 'VIR');
    // The order's own account counts: the saver's may have changed since.
    const vire = reglements.find(({ type, bban }) => type === 'VIROUT' && bban);
    const iban = vire ? (vire.iso ?? '') : (compte?.iban ?? '');
    // Cheques, cards, and what is paid to somebody else, need no account of the saver.
    const isSansCompte = isParCheque(operation) || isVersCarte(operation) || evenementMotifDto?.flagReglementTiers;
    const { demandes = [] } = contexte;
    const isDemandeInconnue = !contexte.demandes && hasDemande(operation);
    // Nobody holds back what an employer pays of a bonus.
    const isLibre = isPrimeOuJours(operation) && reglements.every(({ type }) => type === 'ENTPAY');
    const isRetenueInconnue = !contexte.retenues && !isLibre;
    const { fiscalIndividu, ibanVirement } = getDemandesParActivite(demandes);
    return {
      fondsVl: contexte.fondsVl,
      ...contexte.retenues,
      isAlertOfac: !!contexte.retenues?.isAlertOfac && !isLibre,
      isOppose: this.store.selectSnapshot(isRetraitBloque) && !isPrimeOuJours(operation) && !isRembourse(operation),
      ds: getDossier(operation, demandes),
      isDemandeInconnue,
      isInconnu: isRetenueInconnue || isDemandeInconnue || (!contexte.demandes && isCompteAttendu(operation)),
      isOfacInconnu: isRetenueInconnue && this.isOfacAttendu(),
      isOfacVerifie: fiscalIndividu?.state === 2,
      warningIban: !compte && !isSansCompte,
      isCompteAVerifier: !!compte && !isSansCompte && !!ibanVirement,
      isCompteSansPapiers: attendEpargnant(ibanVirement),
      isPremierCompte: this.store.selectSnapshot(IndividuState.isPremierCompte),
      warningIbanInter: !isSansCompte && isEtranger(iban),
    };
  }

  /** What has come for a payment goes back once that is cancelled: no account has to be there, but the saver may be checked. */
  private isRenduRetenable(versement: Operation) {
    return this.isOfacAttendu() && getVenus(versement).length > 0;
  }

  /** Why that money would be held, were the payment cancelled now. On which day it leaves is known only then. */
  getRetenueRendu(versement: Operation, contexte: ContexteOperations): Texte[] {
    const rendus = getVenus(versement).map(({ retour, montant }): Reglement => ({
      type: retour,
      nomBeneficiaire: '',
      montant,
    }));
    if (!rendus.length) return [];
    const annule: Operation = {
      ...versement,
      statut: 'ANNULE',
      reglements: [...versement.reglements!, ...rendus],
      datePrevReglementFCP: getJour(getAujourdhui()),
    };
    const suite = getSuite(annule, this.getContexteRachat(annule, contexte));
    return suite && !suite.date ? [suite] : [];
  }

  private loadFondsVl(arbitrages: Operation[]): Observable<FondVl[] | undefined> {
    const ids = arbitrages.flatMap(({ instructions = [] }) => instructions.flatMap(({ idFonds }) => idFonds || []));
    return ids.length ? optionnel(this.fonds.getFondsVl([...new Set(ids)])) : of([]);
  }

  /** Only such a saver can be held by that check. */
  isOfacAttendu() {
    return isNaissanceAttendue(this.store.selectSnapshot(IndividuState.individu));
  }

  /** Payments wait for a check when the birth data of a saver who is gone from every employer are still to be checked. */
  loadRetenues() {
    return optionnels([
      this.store.dispatch(new OrganisationRequest(...RETENUES)),
      this.store.dispatch(new SalarieContributionRequest()),
    ]).pipe(
      map((isConnu) => {
        if (!isConnu) return undefined;
        const [retention, ofac] = RETENUES.map((nom) => this.store.selectSnapshot(OrganisationState.getParamOrga(nom)));
        const emplois = this.store.selectSnapshot(SalarieState.salarieDto) ?? [];
        return {
          isAlertOfac: isActif(ofac!) && this.isOfacAttendu() && emplois.every(isParti),
          mtRetentionRachat: getNombre(retention) ?? 0,
        };
      }),
    );
  }
}
