import { Component, computed, inject, input } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { RouterLink } from '@angular/router';
import { DemandesState, getDemandesParActivite } from '@app/core/demandes';
import { type Disponibilite, DispositifsState, getDisponibilites, type Plan } from '@app/core/dispositifs';
import { IndividuContratsPerRequest, IndividuState } from '@app/core/individu';
import { filterContratsPer } from '@app/core/individu/contrats-per';
import { ActivationsService, OrganisationEnum } from '@app/core/organisation';
import { optionnel } from '@app/core/utils/optionnel';
import { Store } from '@ngxs/store';
import { forkJoin, map } from 'rxjs';
import { CloneurPermDirective } from '../page/cloneur-perm.directive';
import { LexivoComponent, TradComponent } from '../texte';
import { demanderRetraite, peutDeclarerRetraite } from './retraite';

type Quand = Disponibilite['quand'];

/** How money comes free at retirement, or is paid out as an income, for those who hold some and to whom a way is open. */
@Component({
  selector: 'app-vers-retraite',
  imports: [CloneurPermDirective, LexivoComponent, RouterLink, TradComponent],
  template: `
    @if (demande(); as demande) {
      <lexivo ns="profil"
        ><ng-template>
          <div [class]="'message formulaire message--' + (demande.state === 2 ? 'info' : 'attention')">
            @if (demande.state; as state) {
              <p><trad [key]="'profil#ui.page.profil.statut_professionnel.alerte_retraite.etat_' + state" /></p>
            }
            <a class="bouton bouton--clair" routerLink="/upload" [queryParams]="{ reference: demande.element.id }">
              <trad key="ui.component.vers_retraite.demande" />
            </a>
          </div> </ng-template
      ></lexivo>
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
    @if (canDemander() && !sansRente()) {
      <a class="bouton bouton--lien" routerLink="/demande-rente"><trad key="ui.component.vers_retraite.rente" /></a>
    }
  `,
  styles: ':host:empty { display: none; }',
  host: { class: 'colonne colonne--serree' },
})
export class VersRetraiteComponent {
  private readonly store = inject(Store);
  /** What the money beside it waits for. A contract may name a day: once it has come, only an income is paid. */
  readonly quand = input<Quand[]>(['date', 'retraite', 'inconnu']);
  /** The way to an income stands on this page already. */
  readonly sansRente = input(false);

  private readonly plans = this.store.selectSignal(DispositifsState.allDispositifs);
  private readonly peutDeclarer = this.store.selectSignal(peutDeclarerRetraite);
  private readonly demandes = this.store.selectSignal(DemandesState.getDemandes);
  private readonly attendRetraite = computed(
    () => this.quand().includes('retraite') && this.isTenu(['retraite'], ({ isContrat }) => !isContrat),
  );
  protected readonly canDeclarer = computed(() => this.peutDeclarer() && this.attendRetraite());
  /** The date of retirement is declared, and not settled yet. */
  protected readonly demande = computed(() =>
    this.attendRetraite() ? getDemandesParActivite(this.demandes()).dateRetraite : undefined,
  );
  /** The retirement contracts that are paid out as an income. */
  private readonly contrats = toSignal(
    optionnel(
      forkJoin([
        inject(ActivationsService).forRetraite(OrganisationEnum.ACTIVATION_RENTE_PER),
        this.store.dispatch(new IndividuContratsPerRequest()),
      ]),
    ).pipe(
      map((connus) => {
        const contrats = connus?.[0] && this.store.selectSnapshot(IndividuState.contratsPer);
        return contrats ? filterContratsPer(false, contrats).map(({ idContrat }) => String(idContrat)) : [];
      }),
    ),
    { initialValue: [] },
  );
  readonly canDemander = computed(() =>
    this.isTenu(this.quand(), ({ idContratPER }) => this.contrats().includes(String(idContratPER))),
  );

  constructor() {
    optionnel(this.store.dispatch(demanderRetraite())).subscribe();
  }

  private isTenu(quand: Quand[], isSien: (plan: Plan) => boolean) {
    const listeDispositifsDto = (this.plans() ?? []).filter(isSien);
    return getDisponibilites([{ listeDispositifsDto }]).some((avoirs) => quand.includes(avoirs.quand));
  }
}
