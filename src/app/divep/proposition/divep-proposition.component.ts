import { Component, computed, inject } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { InconnusComponent } from '@app/shared/messages/inconnus.component';
import { AttenteComponent } from '@app/shared/page/attente.component';
import { TradComponent } from '@app/shared/texte';
import { ConeComponent } from '../cone/cone.component';
import { RepartitionConseilComponent } from '../repartition/repartition-conseil.component';
import { getTag } from '../tag';
import { FraisConseilComponent } from './frais-conseil.component';
import { getRisquesConseil } from './prevision';
import { PropositionService } from './proposition.service';
import { ResumeProjetComponent } from './resume-projet.component';
import { DivepProvider } from '../divep.provider';

/** The advised funds, their possible gains, and the price of the advice. */
@Component({
  selector: 'app-divep-proposition',
  imports: [
    AttenteComponent,
    ConeComponent,
    EtapeComponent,
    FraisConseilComponent,
    InconnusComponent,
    RepartitionConseilComponent,
    ResumeProjetComponent,
    TradComponent,
  ],
  template: `<app-etape
    titre="divep#ui.page.divep.repartition.proposition_titre"
    [tag]="tag"
    [raison]="raison()"
    (suivant)="suivant()"
  >
    <app-resume-projet [proposition]="proposition()" />
    @if (proposition(); as proposition) {
      @if (proposition.montant) {
        <app-repartition-conseil [proposition]="proposition" />
        @if (serie.hasValue() && serie.value().length) {
          <app-divep-cone [cone]="{ serie: serie.value(), duree, montant: proposition.montant }" />
        } @else if (serie.hasValue()) {
          <p class="message message--info"><trad key="divep#ui.page.divep.repartition.cone.absent" /></p>
        }
        <app-inconnus
          [textes]="serie.error() ? ['divep#ui.page.divep.repartition.cone.absent'] : []"
          (reessayer)="serie.reload()"
        />
        <app-frais-conseil [frais]="proposition.frais" [tarif]="provider.tarif()" />
      }
    } @else {
      <app-attente [de]="resultat" [hauteur]="480" />
    }
    @if (isGarantiePerdue()) {
      <p pied class="petit">
        <strong><trad key="ui.component.effet.garantie_perdue" /></strong>
      </p>
    }
  </app-etape>`,
})
export class DivepPropositionComponent {
  private readonly propositions = inject(PropositionService);
  protected readonly provider = inject(DivepProvider);
  protected readonly tag = getTag('proposition', this.provider.carte()?.codeRegroupement, this.provider.projet()?.nom);

  protected readonly resultat = rxResource({ stream: () => this.provider.proposer() });
  protected readonly proposition = computed(() => (this.resultat.hasValue() ? this.resultat.value() : undefined));
  protected readonly isGarantiePerdue = computed(
    () => getRisquesConseil(this.proposition()?.placements ?? []).isGarantiePerdue,
  );
  protected readonly raison = computed(() => {
    const proposition = this.proposition();
    if (!proposition) return 'divep#ui.page.divep.repartition.raison';
    return proposition.montant ? '' : 'divep#ui.page.divep.accueil.sans_montant_explication';
  });
  protected readonly duree = this.provider.reponses().horizon!.duree;
  protected readonly serie = rxResource({
    params: () => this.proposition(),
    stream: ({ params }) => this.propositions.loadProjection(params, this.duree),
  });

  protected suivant() {
    const proposition = this.proposition();
    if (!proposition?.montant) return;
    const { cibles, montant } = proposition;
    this.provider.flux.repondre({ proposition: { ligne: cibles[0].idLigne, montant } });
    this.provider.chemin.avancer();
  }
}
