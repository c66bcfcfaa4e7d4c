import { Component, computed, inject, input, output } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { isGestionProfilee, isProfilComplet, type Plan } from '@app/core/dispositifs';
import { GraphePiloteService } from '@app/core/fonds/graphe-pilote.service';
import { getFamilleAffichee } from '@app/core/dispositifs/types';
import { map } from 'rxjs';
import { Dialogs } from '../../dialog/dialogs';
import { TelephoneComponent } from '../../messages/telephone.component';
import { AttenteComponent } from '../../page/attente.component';
import { TradComponent } from '../../texte';
import { FormatPipe } from '../../texte/format.pipe';
import { type Accords } from '../avertissements-fonds.service';
import { GrapheGrilleComponent } from './graphe-grille.component';
import { getActionProfil, hasProfils, isFixe } from './grille';
import { ProfilRisquePipe } from '../profil-risque.pipe';

/** How a piloted plan places what it gets, and the way to change that: `<app-plan-pilote [dispositif]="plan" />`. */
@Component({
  selector: 'app-plan-pilote',
  imports: [AttenteComponent, ProfilRisquePipe, FormatPipe, GrapheGrilleComponent, TelephoneComponent, TradComponent],
  template: `
    <section class="carte formulaire">
      <h2>
        <trad [key]="'ui.component.choix_fonds.plan_pilote.' + (isFixe() ? 'titre_fixe' : 'titre')" />
        @if (nom()) {
          <br /><span class="doux petit">{{ nom() }}</span>
        }
      </h2>
      <ul class="lignes">
        @if (dispositif().profilePilotageDto?.profilDeRisque; as profil) {
          <li>
            <trad key="ui.component.choix_fonds.plan_pilote.profil" /><strong>{{ profil | profilRisque }}</strong>
          </li>
        }
        @if (dispositif().profilePilotageDto?.dateHorizonPlacement; as horizon) {
          <li>
            <trad key="ui.component.choix_fonds.plan_pilote.horizon" />
            <strong>{{ horizon | format: 'date' : 'MMMM yyyy' }}</strong>
          </li>
        }
      </ul>
      @if (grille.hasValue()) {
        <app-graphe-grille [grille]="grille.value()" [famille]="famille()" />
      } @else {
        <app-attente [de]="grille" erreur="ui.component.part_pilotee.erreur" [hauteur]="260" />
      }
      @if (hasProfils(dispositif())) {
        <button type="button" class="bouton bouton--clair" (click)="changer()">
          <trad [key]="getActionProfil(dispositif())" />
          @if (nom()) {
            <span class="sr">&nbsp;: {{ nom() }}</span>
          }
        </button>
      } @else if (!isProfilComplet(dispositif())) {
        <app-telephone />
      }
    </section>
  `,
})
export class PlanPiloteComponent {
  private readonly service = inject(GraphePiloteService);
  private readonly dialogs = inject(Dialogs);

  protected readonly isProfilComplet = isProfilComplet;
  protected readonly hasProfils = hasProfils;
  protected readonly getActionProfil = getActionProfil;
  readonly dispositif = input.required<Plan>();
  /** What tells it from others beside it. */
  readonly nom = input('');
  /** What a switch has accepted of its funds. */
  readonly accords = input<Accords>();
  /** The saver opens the choice of another profile, and has changed it. */
  readonly modifier = output<'modifier' | 'valider'>();

  protected readonly famille = computed(() => getFamilleAffichee(this.dispositif()));
  /** Nothing where the back end knows of none. */
  protected readonly grille = rxResource({
    params: () => this.dispositif(),
    stream: ({ params }) => this.service.getPilotage(params).pipe(map(({ grille }) => grille)),
  });

  protected readonly isFixe = computed(
    () => isGestionProfilee(this.dispositif()) || (this.grille.hasValue() && isFixe(this.grille.value().series)),
  );

  protected async changer() {
    this.modifier.emit('modifier');
    const isChange = await this.dialogs.open<boolean>(
      import('./grille-pilote.component').then((m) => m.GrillePiloteComponent),
      { data: { plans: [this.dispositif()], accords: this.accords() } },
    );
    if (isChange) this.modifier.emit('valider');
  }
}
