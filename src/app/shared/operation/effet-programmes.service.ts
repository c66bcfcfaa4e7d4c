import { inject, Injectable } from '@angular/core';
import { DemandesRequest, employeurRejoint } from '@app/core/demandes';
import { DispositifsState, type Plan } from '@app/core/dispositifs';
import { type EffetOrdre, type Texte } from '@app/core/flux';
import { type JoursEchange } from '@app/core/fonds/fonds.model';
import { IndividuState } from '@app/core/individu';
import { getGenre, type Operation, OperationService } from '@app/core/operation';
import { getPageBulletin, getPrime, isLimitePassee } from '@app/core/operation/lettres';
import { type Mouvement } from '@app/core/operation/mouvement';
import { getFondsRepris, getLettresVers } from '@app/core/operation/parts-demandees';
import { getRetenues } from '@app/core/operation/reglements';
import { getEffetProgrammes, getMouvement, isVerse, type RachatProgramme, RachatService } from '@app/core/rachat';
import { addWorkingDaysToDate, getAujourdhui, getJour, getLatest } from '@app/core/utils/dates';
import { optionnel } from '@app/core/utils/optionnel';
import { type VersementProgramme, VersementService } from '@app/core/versement/versement.service';
import { Store } from '@ngxs/store';
import { forkJoin, map, type Observable, of, switchMap, tap } from 'rxjs';
import { FormatPipe } from '../texte/format.pipe';

type Connus = [RachatProgramme[], Operation[], VersementProgramme[]];

/** Regular withdrawals, which may draw on the money that an order moves, and what else takes some of it. */
@Injectable({ providedIn: 'root' })
export class EffetProgrammesService {
  private readonly store = inject(Store);
  private readonly rachats = inject(RachatService);
  private readonly versements = inject(VersementService);
  private readonly operations = inject(OperationService);
  private readonly format = inject(FormatPipe);
  /** Absent where they could not be asked for. */
  private connus?: Connus;
  /** Regular payments, for who leaves a fund. Absent where they could not be asked for. */
  private reguliers?: VersementProgramme[] = [];

  /** An order goes on without them. The pages before have mostly asked for the letters. */
  load(isQuitte = false): Observable<unknown> {
    const connus$ = this.rachats
      .getProgrammes()
      .pipe(switchMap((programmes) => (programmes.length ? this.loadAutres(programmes) : of<Connus>([[], [], []]))));
    return forkJoin([
      optionnel(connus$).pipe(tap((connus) => (this.connus = connus))),
      this.operations.enCours() ? of(undefined) : optionnel(this.operations.getEnCours()),
      (isQuitte ? optionnel(this.versements.getVVP()) : of([])).pipe(tap((reguliers) => (this.reguliers = reguliers))),
    ]);
  }
  /** The orders under way, regular payments, and a transfer that is asked for. */
  private loadAutres(programmes: RachatProgramme[]): Observable<Connus> {
    const demandes$ = this.store.dispatch(new DemandesRequest());
    return forkJoin([this.operations.getEnCours(), this.versements.getVVP(), demandes$]).pipe(
      map(([operations, versements]) => [programmes, operations, versements]),
    );
  }

  isInconnu() {
    return !this.connus;
  }
  isVersementsInconnus() {
    return !this.reguliers;
  }
  /** Of the orders under way, letters among them. */
  isOrdresInconnus() {
    return !this.operations.enCours();
  }

  /**
   * What a switch changes about them, or the answer to a letter about savings that fall due. The money can be sold again once
   * its last price is known; some has no day yet. An order holds what it takes from now on, a request does not (`isTenu`).
   */
  getEffet(ordre: Mouvement | Operation, jours?: JoursEchange, isTenu = true): Texte[] {
    const [programmes, operations, versements] = this.connus ?? [[], [], []];
    if (!programmes.length) return [];
    const plans = this.store.selectSnapshot(DispositifsState.allDispositifs) ?? [];
    const mouvement = 'achats' in ordre ? ordre : getMouvement(ordre, plans);
    if (!mouvement) return [];
    const dernier = getLatest([...(jours?.achats.values() ?? [])].map(({ jour }) => jour));
    const achats = mouvement.achats.map((achat) => {
      const prix = jours?.achats.get(achat.idFonds ?? '') ?? jours?.achats.get(achat.idDispositif);
      const jour = prix?.jour ?? dernier;
      return { ...achat, fin: jour && getJour(addWorkingDaysToDate(jour, 1)) };
    });
    // Once it is sent, a transfer is no other one that may come first.
    const rejoint = isTenu ? this.store.selectSnapshot(employeurRejoint) : undefined;
    const individu = this.store.selectSnapshot(IndividuState.individu);
    return getEffetProgrammes({ ...mouvement, achats }, programmes, plans, operations, this.format, rejoint, (un) =>
      isVerse(isTenu ? un : { ...un, fin: undefined }, plans, versements, individu),
    );
  }

  /** Letters that pay no more what an order takes, or a request (`parti`), if it comes first. Absent where not known. */
  getCourriers({ ventes }: Pick<Mouvement, 'ventes'>, suite: 'repris' | 'parti' = 'repris'): Texte[] | undefined {
    const plans = this.store.selectSnapshot(DispositifsState.allDispositifs) ?? [];
    const operations = this.operations.enCours();
    const repris = operations && getFondsRepris(ventes, operations, plans, getAujourdhui());
    return repris?.map((fonds) => ({ key: `ui.component.effet.courrier.${suite}`, interpolation: { fonds } }));
  }

  /**
   * Bonuses, days, savings that fall due, and regular payments, which still buy the fund, or the piloted plan, that an order
   * leaves.
   */
  getPrimes(quitte: { idDispositif: string; idFonds?: string; libelle: string }): EffetOrdre['primes'] {
    const lettres = getLettresVers(quitte, this.operations.enCours() ?? []).map((operation) => {
      const { lettre } = getGenre(operation);
      return {
        key: `ui.component.effet.prime.${lettre === 'prime' ? getPrime(operation) : lettre}`,
        interpolation: { fonds: quitte.libelle },
        page: isLimitePassee(operation) ? undefined : getPageBulletin(operation),
      };
    });
    const versements = (this.reguliers ?? [])
      .filter(({ vvpInstruction }) =>
        vvpInstruction?.some(
          ({ idDispositif, nomFonds }) =>
            idDispositif === quitte.idDispositif && (!quitte.idFonds || nomFonds === quitte.libelle),
        ),
      )
      .map(({ idOperation, montantNet }) => ({
        key: 'ui.component.effet.prime.versement',
        interpolation: { montant: this.format.transform(montantNet, 'amount'), fonds: quitte.libelle },
        page: ['/profil/operations', idOperation],
      }));
    return [...lettres, ...versements];
  }

  /** What else goes once these plans are emptied, and what is left to regular withdrawals. */
  getEffetSortie(plans: readonly Plan[]): Texte[] {
    // What is available, and what is not.
    const ventes = [false, true].flatMap((isLibere) =>
      plans.flatMap(({ idDispositif, positionsSalarieFondsDto: fonds }) =>
        fonds.map(({ idFonds, mtBrut: montant }) => ({ idDispositif, idFonds, montant, isLibere })),
      ),
    );
    return [
      ...(isAttendu(plans, this.operations.enCours()) ? [{ key: 'ui.component.effet.en_plus' }] : []),
      ...(this.getCourriers({ ventes }, 'parti') ?? []),
      ...this.getEffet({ ventes, achats: [] }, undefined, false),
    ];
  }
}

/** Savings that move, or that a letter's answer keeps, will be in one of these plans. */
const isAttendu = (plans: readonly Plan[], operations: readonly Operation[] = []) =>
  operations
    .filter((operation) => getGenre(operation).de === 'epargne')
    .flatMap(getRetenues)
    .some(
      ({ indicateurArbitrage, idDispositif }) =>
        indicateurArbitrage === 'Cible' && plans.some((plan) => plan.idDispositif === idDispositif),
    );
