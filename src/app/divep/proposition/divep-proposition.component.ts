import { Component, computed, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import { type Projection } from '@app/core/divep';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { ChargeComponent } from '@app/shared/page/charge.component';
import { TradComponent } from '@app/shared/texte';
import { catchError, of, tap } from 'rxjs';
import { ConeComponent } from '../cone/cone.component';
import { RepartitionConseilComponent } from '../repartition/repartition-conseil.component';
import { getTag } from '../tag';
import { FraisConseilComponent } from './frais-conseil.component';
import { ResumeProjetComponent } from './resume-projet.component';
import { DivepProvider } from '../divep.provider';

/** What is advised, what it could bring, and what it costs. */
@Component({
  selector: 'app-divep-proposition',
  imports: [
    ChargeComponent,
    ConeComponent,
    EtapeComponent,
    FraisConseilComponent,
    RepartitionConseilComponent,
    ResumeProjetComponent,
    TradComponent,
  ],
  template: `<app-etape
    [numero]="0"
    [total]="0"
    titre="divep#ui.page.divep.repartition.proposition_titre"
    retour="/divep/profil"
    [tag]="tag"
    [raison]="provider.proposition() ? '' : 'divep#ui.page.divep.repartition.raison'"
    (suivant)="suivant()"
  >
    <app-resume-projet />
    <app-charge [charger]="charger" [hauteur]="480">
      <ng-template>
        @if (provider.proposition(); as proposition) {
          <app-repartition-conseil [proposition]="proposition" />
          @if (cone(); as cone) {
            <app-divep-cone [cone]="cone" />
          } @else if (isSansCone()) {
            <p class="message message--info"><trad key="divep#ui.page.divep.repartition.cone.absent" /></p>
          }
          <app-frais-conseil [frais]="proposition.frais" [tarif]="provider.tarif()" />
        }
      </ng-template>
    </app-charge>
  </app-etape>`,
})
export class DivepPropositionComponent {
  private readonly router = inject(Router);
  protected readonly provider = inject(DivepProvider);
  protected readonly tag = getTag('proposition', this.provider.carte()?.codeRegroupement, this.provider.projet()?.nom);

  private readonly serie = signal<Projection['serie']>([]);
  protected readonly isSansCone = signal(false);
  private readonly duree = this.provider.reponses().horizon!.duree;
  protected readonly cone = computed(() => {
    const serie = this.serie();
    return serie.length ? { serie, duree: this.duree, montant: this.provider.carte()!.mtBrutDivep } : undefined;
  });
  protected readonly charger = () =>
    this.provider.loadProposition().pipe(
      tap((proposition) =>
        this.provider
          .loadProjection(proposition, this.duree)
          .pipe(catchError(() => of([])))
          .subscribe((serie) => {
            this.serie.set(serie);
            this.isSansCone.set(!serie.length);
          }),
      ),
    );

  protected suivant() {
    const proposition = this.provider.proposition();
    if (!proposition) return;
    this.provider.flux.repondre({ proposition: proposition.cibles[0].idLigne });
    this.router.navigateByUrl('/divep/validation');
  }
}
