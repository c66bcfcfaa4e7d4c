import { Component, computed, inject, signal, viewChild } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router, RouterLink } from '@angular/router';
import { IndividuState } from '@app/core/individu';
import { isAnnulable, isParEntreprise, isPreleve } from '@app/core/operation';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { optionnel } from '@app/core/utils/optionnel';
import { isUnDe } from '@app/core/versement/versement.service';
import { Store } from '@ngxs/store';
import { map, tap } from 'rxjs';
import { InconnusComponent } from '@app/shared/messages/inconnus.component';
import { TelephoneComponent } from '@app/shared/messages/telephone.component';
import { apresOrdre } from '@app/shared/operation/apres-ordre';
import { OrdresEnRouteComponent } from '@app/shared/operation/ordres-en-route.component';
import { ChargeComponent } from '@app/shared/page/charge.component';
import { CarteProgrammeComponent } from './carte-programme.component';
import { nommerPage } from './nommer-page';
import { isAttendue, type OperationProgrammee, type TypeProgramme } from './programmes';
import { ProgrammesService } from './programmes.service';

/** The saver's scheduled payments, or withdrawals. */
@Component({
  selector: 'app-profil-operations-list',
  imports: [
    CarteProgrammeComponent,
    ChargeComponent,
    FormatPipe,
    InconnusComponent,
    OrdresEnRouteComponent,
    RouterLink,
    TelephoneComponent,
    TradComponent,
  ],
  template: `
    <!-- Payments and withdrawals are two lists. -->
    @for (type of [type()]; track type) {
      <app-charge [load]="load"
        ><ng-template>
          @if (arretee?.type === type) {
            <p class="message message--succes">
              <span>
                <!-- Which ones, where others go on. -->
                <span role="status"
                  ><trad
                    [key]="'profil#ui.page.profil.suite.arrete_' + type + (operations().length ? '_lesquels' : '')"
                    [interpolation]="{ lesquels: lesquels() }"
                /></span>
                <!-- It may be known later, and is said by itself. -->
                @if (type === 'versement' && debits().length) {
                  &ngsp;<span role="status"
                    ><trad
                      key="profil#ui.page.profil.suite.encore_preleve_montant"
                      [interpolation]="{ montant: arretee?.montantNet | format: 'amount' }"
                    />
                    @if (!debits().includes(false)) {
                      &ngsp;<trad key="profil#ui.page.profil.suite.encore_annulable" />
                    }
                  </span>
                }
              </span>
            </p>
            @if (arretee && type === 'versement' && !operations().length && service.isRenouvelable(arretee)) {
              <a class="bouton bouton--lien" routerLink="/versement" [queryParams]="{ regulier: true }"
                ><trad key="profil#ui.page.profil.operations_programmes.nouveau_versement"
              /></a>
            }
          }
          @if (type === 'retrait' && operations().some(isAttendue)) {
            <p><trad key="profil#ui.page.profil.operations_programmes.info_retraits" /></p>
          }
          <app-inconnus [textes]="inconnus()" (reessayer)="reessayer()" />
          <div class="colonne">
            @for (operation of operations(); track operation.idOperation) {
              <section class="carte formulaire">
                <app-carte-programme [operation]="operation" />
                <a
                  class="bouton bouton--clair"
                  [routerLink]="['/profil/operations', operation.idOperation]"
                  [queryParams]="{ type: operation.type }"
                  ><trad
                    [key]="
                      'profil#ui.page.profil.operations_programmes.' +
                      (service.isRenouvelable(operation) ? 'changer' : 'supprimer_' + operation.type)
                    "
                  /><span class="sr"
                    >&nbsp;: {{ operation.plans | format: 'noms' }},
                    {{ operation.montantNet | format: 'amount' }}&nbsp;€</span
                  ></a
                >
              </section>
            }
            <!-- Nobody lists those into a contract: none that is known is not none. -->
            @let isContrat = type === 'versement' && hasContrat;
            @if (!operations().length) {
              <p>
                <trad
                  [key]="
                    'profil#ui.page.profil.operations_programmes.aucun_' + (isContrat ? 'versement_hors_contrat' : type)
                  "
                />
              </p>
              @if (!arretee && service.isPremierOffert(type)) {
                <a
                  class="bouton bouton--clair"
                  [routerLink]="type === 'retrait' ? '/rachat' : '/versement'"
                  [queryParams]="{ regulier: true }"
                  ><trad [key]="'profil#ui.page.profil.operations_programmes.premier_' + type"
                /></a>
              }
            }
            <!-- Single payments stand there too. -->
            <app-ordres-en-route
              [genres]="[type]"
              [titre]="
                'profil#ui.page.profil.operations_programmes.' + (type === 'versement' ? 'pas_place' : 'pas_arrive')
              "
              [isSansReguliers]="true"
            />
            @if (isContrat) {
              <p><trad key="profil#ui.page.profil.operations_programmes.contrat" /></p>
              <p><app-telephone /></p>
              <a class="bouton bouton--lien" routerLink="/operations"><trad key="ui.button.operations" /></a>
            }
          </div>
        </ng-template>
      </app-charge>
    }
  `,
  host: { class: 'colonne' },
})
export class ProgrammesListComponent {
  protected readonly service = inject(ProgrammesService);
  private readonly store = inject(Store);
  private readonly format = inject(FormatPipe);
  protected readonly hasContrat = this.store.selectSnapshot(IndividuState.individu)?.estIndividuPER;

  /** Those that the saver has just stopped. */
  protected readonly arretee = inject(Router).currentNavigation()?.extras.info as OperationProgrammee | undefined;

  /** As their card tells them: two can be of one amount. */
  protected readonly lesquels = computed(() => {
    const { montantNet, plans = [], nomEntreprise } = this.arretee ?? {};
    const isAilleurs = this.operations().some((autre) => autre.nomEntreprise !== nomEntreprise);
    const noms = [this.format.transform(plans.filter(Boolean), 'noms'), isAilleurs && nomEntreprise].filter(Boolean);
    return [...noms, `${this.format.transform(montantNet, 'amount')}\u00a0€`].join(', ');
  });

  /** Anything else than payments means withdrawals. */
  protected readonly type = toSignal(
    inject(ActivatedRoute).queryParams.pipe(
      map(({ type }): TypeProgramme => (type === 'versement' ? 'versement' : 'retrait')),
    ),
    { requireSync: true },
  );
  private readonly lues = signal<OperationProgrammee[]>([]);
  protected readonly operations = computed(() => this.lues().map(this.service.nommer));
  protected readonly isAttendue = isAttendue;
  private readonly enRoute = viewChild(OrdresEnRouteComponent);
  /** Whether each payment of the stopped ones that is still to be debited can be cancelled. */
  protected readonly debits = computed(() =>
    (this.enRoute()?.enCours()?.suivis ?? []).flatMap((suivi) => {
      const { detail } = suivi;
      if (!detail || !('operation' in detail)) return [];
      const { operation } = detail;
      const isDebite = operation.reglements?.some((un) => isPreleve(un.type) && !isParEntreprise(un));
      const versement = this.arretee?.versement;
      return isDebite && versement && isUnDe(versement, operation) ? isAnnulable(operation, suivi) : [];
    }),
  );
  protected readonly inconnus = computed(() => this.service.getInconnus(this.operations()));

  constructor() {
    nommerPage(this.type);
    // A cancelled order leaves more to them.
    apresOrdre(this.load);
  }

  protected readonly load = () => this.service.getAll(this.type()).pipe(tap((operations) => this.lues.set(operations)));
  protected reessayer() {
    optionnel(this.load()).subscribe();
  }
}
