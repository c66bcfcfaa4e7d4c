import { inject, Injectable } from '@angular/core';
import { getEtat, getTypes, isAcceptee, isEnLigne, OperationPerService, OperationService } from '@app/core/operation';
import { isActif } from '@app/core/organisation';
import { getLatest } from '@app/core/utils/dates';
import { LexivoState } from '@vek/texts';
import { type AccesCarte, PrestaCbService } from '@app/core/versement/presta-cb.service';
import { Store } from '@ngxs/store';
import { forkJoin, map, type Observable, of, switchMap } from 'rxjs';
import { VersementProvider } from '../versement.provider';
import { type Carte } from './retour';

export type SortCarte = 'paye' | 'abandonne' | 'inconnu';

/** A payment by card that the operations tell of. */
export interface PaiementTrouve {
  reference: string;
  montant: number;
  jour: string;
  sort: SortCarte;
  isContrat?: true;
}

export const getSort = (statut?: string): SortCarte =>
  isAcceptee({ statut }) ? 'paye' : getEtat(statut) === 'annulee' ? 'abandonne' : 'inconnu';

const toJour = (date = '') => date.slice(0, 10);

const getDuDernierJour = (paiements: readonly PaiementTrouve[]) => {
  const dernier = getLatest(paiements.map(({ jour }) => jour));
  return paiements.filter(({ jour }) => jour === dernier);
};

/** The card that pays a recorded payment. Only the form is asked for again, never the payment. */
@Injectable()
export class PaiementCarte {
  private readonly provider = inject(VersementProvider);
  private readonly presta = inject(PrestaCbService);
  private readonly operations = inject(OperationService);
  private readonly operationsPer = inject(OperationPerService);
  private readonly store = inject(Store);

  private get prestataire() {
    return this.provider.offre.parametre('PRESTA_CB')?.valeur ?? '';
  }
  /** The card's form stands in our own page. */
  get isEmbarque() {
    const isTessaro = isActif(this.provider.offre.parametre('VV_CB_WEX_TESSARO_V_3_0'));
    return this.prestataire === 'ATOS' && isTessaro && !this.provider.recu()?.contrat;
  }

  get carte(): Carte {
    const { flux, recu } = this.provider;
    if (flux.isPerdu()) return 'perdue';
    if (!isEnLigne(recu()?.mode)) return 'aucune';
    return recu()?.isParti ? 'ouverte' : 'a_payer';
  }

  /** A form to post, or what the embedded one needs. */
  ouvrir(): Observable<string | AccesCarte> {
    const { reference, contrat, montant, compteReflet = '' } = this.provider.recu()!;
    const email = this.provider.individu()?.individuProfilDto.email ?? '';
    if (!contrat) {
      const langue = this.prestataire === 'PAYBOX' ? 'FRA' : this.store.selectSnapshot(LexivoState.activeLng).slice(3);
      return this.presta.callPrestaCB(reference, this.prestataire, langue, email, this.isEmbarque);
    }
    const { idContrat, numAffilie } = contrat;
    return this.presta.callPrestaCBPel(reference, 'FRA', { email, montant, numAffilie, idContrat, compteReflet });
  }

  /** All payments by card of the last day that had one: another tab may have made one too. */
  getDerniers(): Observable<PaiementTrouve[]> {
    return this.getListes().pipe(map((listes) => getDuDernierJour(listes.flat())));
  }

  /** Into plans and into contracts, the newest first. */
  private getListes(): Observable<PaiementTrouve[][]> {
    const { id = '', estIndividuPER } = this.provider.individu() ?? {};
    const plans$ = this.operations.getOperations({ typeOI: getTypes('versement'), offset: 0, limit: 20 }).pipe(
      map((operations) =>
        operations
          .filter(({ reglements }) => reglements?.some(({ type }) => isEnLigne(type)))
          .map(({ idOpeInd, montantBrut = 0, dateDeLaDemande, statut }): PaiementTrouve => {
            return { reference: idOpeInd, montant: montantBrut, jour: toJour(dateDeLaDemande), sort: getSort(statut) };
          }),
      ),
    );
    return forkJoin([plans$, estIndividuPER ? this.getDerniersPer(id) : of([])]);
  }

  /** Whether the payment that the tab knows is the last one, and the only one of that day. One that was refused has no reference. */
  isDernier(): Observable<boolean> {
    const { flux, recu } = this.provider;
    return this.getListes().pipe(
      map((listes) => getDuDernierJour(listes.flatMap(([dernier]) => dernier ?? []))),
      map((derniers) =>
        flux.isPerdu()
          ? derniers.every(({ sort }) => sort === 'abandonne')
          : derniers.length === 1 && derniers[0].reference === recu()?.reference,
      ),
    );
  }

  /** Only the operation itself tells how it is paid: those of the last day are asked for. */
  private getDerniersPer(idInd: string): Observable<PaiementTrouve[]> {
    return this.operationsPer.getOperations(idInd, 0, 'VVL').pipe(
      map((resumes) => resumes.filter(({ dateOperation: le }) => toJour(le) === toJour(resumes[0].dateOperation))),
      switchMap((resumes) =>
        resumes.length ? forkJoin(resumes.map((resume) => this.operationsPer.getOperation(resume))) : of([]),
      ),
      map((operations) =>
        operations.flatMap(({ versement }) => {
          if (!versement || !isEnLigne(versement.codeModePaiement)) return [];
          const { referenceOperation: reference, montantVersementBrut: montant, dateDemandeVersement } = versement;
          const sort = getSort(versement.codeStatutDemande);
          return [{ reference, montant, jour: toJour(dateDemandeVersement), sort, isContrat: true as const }];
        }),
      ),
    );
  }
}
