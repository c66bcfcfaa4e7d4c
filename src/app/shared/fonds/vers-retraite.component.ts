import { Component, computed, inject, input } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { RouterLink } from '@angular/router';
import { DemandesState, getDemandesParActivite, isPourRente } from '@app/core/demandes';
import {
  DispositifsState,
  getDisponibilites,
  getEnUneFois,
  NewDispositifRequest,
  type Plan,
} from '@app/core/dispositifs';
import { IndividuContratsPerRequest, IndividuState } from '@app/core/individu';
import { filterContratsPer } from '@app/core/individu/contrats-per';
import { ActivationsService, OrganisationEnum } from '@app/core/organisation';
import { optionnel, optionnels } from '@app/core/utils/optionnel';
import { Store } from '@ngxs/store';
import { forkJoin, map } from 'rxjs';
import { DemandesInconnuesComponent } from '../messages/demandes-inconnues.component';
import { TelephoneComponent } from '../messages/telephone.component';
import { CloneurPermDirective } from '../page/cloneur-perm.directive';
import { LexivoDirective, TradComponent } from '../texte';
import { FormatPipe } from '../texte/format.pipe';
import { demanderRetraite, peutDeclarerRetraite } from './retraite';

/** How money comes free at retirement, or is paid out as an income, for those who hold some and to whom a way is open. */
@Component({
  selector: 'app-vers-retraite',
  imports: [
    CloneurPermDirective,
    DemandesInconnuesComponent,
    FormatPipe,
    LexivoDirective,
    RouterLink,
    TelephoneComponent,
    TradComponent,
  ],
  template: `
    @if (isDemande() && (attendRetraite() || canDemander())) {
      <app-demandes-inconnues />
    }
    @if (demande(); as demande) {
      <ng-container *lexivo="'profil'">
        <div [class]="'message formulaire message--' + (demande.state === 2 ? 'info' : 'attention')">
          <p><trad [key]="'profil#ui.page.profil.statut_professionnel.alerte_retraite.etat_' + demande.state" /></p>
          <a class="bouton bouton--clair" routerLink="/upload" [queryParams]="{ reference: demande.element.id }">
            <trad key="ui.component.vers_retraite.demande" />
          </a>
        </div>
      </ng-container>
    } @else if (canDeclarer()) {
      <a
        #droit="cloneurPerm"
        class="bouton bouton--lien"
        [appCloneurPerm]="['dateRetraite.modifier']"
        [routerLink]="droit.unAuthorized() ? null : '/profil/entreprises'"
      >
        <trad key="ui.component.vers_retraite.declarer" />
      </a>
    }
    @if (canDemander() && renteDemandee(); as rente) {
      <a class="bouton bouton--lien" routerLink="/upload" [queryParams]="{ reference: rente.id }">
        <trad key="ui.component.vers_retraite.rente_demandee" />
      </a>
    } @else if (canDemander()) {
      @if (enUneFois(); as montant) {
        <div class="message message--attention">
          <span>
            <trad
              key="ui.component.vers_retraite.en_une_fois"
              [interpolation]="{ montant: montant | format: 'amount' }"
            /><br />
            <app-telephone />
          </span>
        </div>
      }
      <a class="bouton bouton--lien" routerLink="/demande-rente"><trad key="ui.component.vers_retraite.rente" /></a>
    } @else if (isParTelephone()) {
      <app-telephone question="ui.component.vers_retraite.par_telephone" />
    }
  `,
  styles: ':host:empty { display: none; }',
  host: { class: 'colonne colonne--serree' },
})
export class VersRetraiteComponent {
  private readonly store = inject(Store);
  /** The plans that the page is about: all unless told. */
  readonly plans = input<readonly Plan[]>();

  private readonly tous = this.store.selectSignal(DispositifsState.allDispositifs);
  protected readonly concernes = computed(() => this.plans() ?? this.tous() ?? []);
  protected readonly enUneFois = computed(() => getEnUneFois(this.concernes()));
  private readonly peutDeclarer = this.store.selectSignal(peutDeclarerRetraite);
  private readonly demandes = this.store.selectSignal(DemandesState.getDemandes);
  protected readonly attendRetraite = computed(() => this.isTenu(({ isContrat }) => !isContrat));
  protected readonly canDeclarer = computed(() => this.isDemande() && this.peutDeclarer() && this.attendRetraite());
  /** The date of retirement is declared, and not settled yet. */
  protected readonly demande = computed(() =>
    this.attendRetraite() ? getDemandesParActivite(this.demandes() ?? []).dateRetraite : undefined,
  );
  /** Once asked for, the retirement contracts that are paid out as an income: `null` where they did not answer. */
  private readonly contrats = toSignal(
    optionnel(
      forkJoin([
        inject(ActivationsService).forRetraite(OrganisationEnum.ACTIVATION_RENTE_PER),
        this.store.dispatch(new IndividuContratsPerRequest()),
      ]),
    ).pipe(
      map((connus) => {
        if (!connus) return null;
        const contrats = connus[0] && this.store.selectSnapshot(IndividuState.contratsPer);
        return contrats ? filterContratsPer(false, contrats).map(({ idContrat }) => String(idContrat)) : [];
      }),
    ),
  );
  protected readonly canDemander = computed(() => {
    const contrats = this.contrats();
    return this.isTenu(
      ({ idContratPER }) => !!idContratPER && (contrats === null || !!contrats?.includes(String(idContratPER))),
    );
  });
  /** No contract takes such a request online. */
  protected readonly isParTelephone = computed(
    () => this.contrats() !== undefined && this.isTenu(({ isContrat }) => isContrat),
  );
  /** A request does not tell its contract: with several, another annuity can be asked for. */
  protected readonly renteDemandee = computed(() =>
    this.contrats()?.length === 1 ? this.demandes()?.filter(isPourRente).at(-1) : undefined,
  );

  /** All was asked for, be it answered or not. */
  protected readonly isDemande = toSignal(
    optionnels([new NewDispositifRequest(), ...demanderRetraite()].map((une) => this.store.dispatch(une))).pipe(
      map(() => true),
    ),
  );

  /** Some money in such plans waits for retirement. */
  private isTenu(isSien: (plan: Plan) => boolean) {
    const listeDispositifsDto = this.concernes().filter(isSien);
    return getDisponibilites([{ listeDispositifsDto }]).some(({ quand }) =>
      ['retraite', 'capital', 'rente'].includes(quand),
    );
  }
}
