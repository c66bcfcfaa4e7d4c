import { Component, computed, inject } from '@angular/core';
import { Router } from '@angular/router';
import { getAnneesJusqua, getMoisDansAnnees, getMoisOfferts } from '../horizon';
import { getAujourdhui } from '@app/core/utils/dates';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { TradComponent, TranslatePipe } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { getNomProjet, getTag } from '../tag';
import { DivepProvider } from '../divep.provider';

/** When is the money wanted? In so many years, or in a month of the calendar: each gives the other. */
@Component({
  selector: 'app-divep-echeance',
  imports: [EtapeComponent, FormatPipe, TradComponent, TranslatePipe],
  templateUrl: './divep-echeance.component.html',
  styles: `
    .mois {
      display: grid;
      grid-template-columns: 1fr 1fr;
      gap: var(--e3);
    }
  `,
})
export class DivepEcheanceComponent {
  private readonly router = inject(Router);
  protected readonly provider = inject(DivepProvider);
  protected readonly tag = getTag(
    'echeance_projet',
    this.provider.carte()?.codeRegroupement,
    this.provider.projet()?.nom,
  );

  private readonly aujourdhui = getAujourdhui();
  private readonly min = Number(this.provider.projet()?.low) || 1;
  private readonly max = Math.max(this.min, Number(this.provider.projet()?.high) || this.min);
  private readonly premier = getMoisDansAnnees(this.aujourdhui, this.min);
  private readonly dernier = getMoisDansAnnees(this.aujourdhui, this.max);

  protected readonly durees = Array.from({ length: this.max - this.min + 1 }, (_, i) => this.min + i);
  protected readonly annees = this.durees.map((duree) => this.aujourdhui.getUTCFullYear() + duree);
  /** Money put aside has no day on which it is wanted. */
  protected readonly avecDate = getNomProjet(this.provider.projet()?.nom) !== 'RES_ARG';

  /** The chosen date. A date that the project does not allow is none. */
  protected readonly horizon = computed(() => {
    const { horizon } = this.provider.reponses();
    return horizon && horizon.mois >= this.premier && horizon.mois <= this.dernier ? horizon : undefined;
  });
  protected readonly annee = computed(() => Number(this.horizon()?.mois.slice(0, 4)) || 0);
  protected readonly mois = computed(() =>
    this.annee() ? getMoisOfferts(this.annee(), this.premier, this.dernier) : [],
  );

  protected choisirDuree(duree: number) {
    this.provider.flux.repondre({ horizon: { duree, mois: getMoisDansAnnees(this.aujourdhui, duree) } });
  }

  /** The month stays where the other year has it. */
  protected choisirAnnee(annee: number) {
    const mois = `${annee}${this.horizon()?.mois.slice(4) ?? ''}`;
    const offerts = getMoisOfferts(annee, this.premier, this.dernier);
    this.choisirMois(offerts.includes(mois) ? mois : offerts[0]);
  }

  protected choisirMois(mois: string) {
    this.provider.flux.repondre({ horizon: { duree: getAnneesJusqua(this.aujourdhui, mois), mois } });
  }

  protected suivant() {
    if (this.horizon()) this.router.navigateByUrl('/divep/profil');
  }
}
