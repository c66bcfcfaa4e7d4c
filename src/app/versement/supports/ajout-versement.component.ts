import { Component, computed, inject, input, viewChild } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { getSomme } from '@app/core/utils/money';
import { type PartSupport } from '@app/core/versement';
import { AjoutEntrepriseComponent } from '@app/shared/fonds/ajout-entreprise.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { ABONDEMENT_INCONNU } from '../offre-versement.service';
import { VersementProvider } from '../versement.provider';

/** The employer's top-up of a payment, as it is shared out, and what else it could add. */
@Component({
  selector: 'app-ajout-versement',
  imports: [AjoutEntrepriseComponent, FormatPipe, TradComponent],
  template: `<app-ajout-entreprise
    [textes]="textes"
    [rien]="gagnable() === 0 ? 'aucun_reste' : 'aucun'"
    [lignes]="parts()"
    [simuler]="simuler"
    [place]="place()"
  >
    @if (possible(); as possible) {
      &ngsp;<trad
        [key]="textes + (ajout().montant() ? 'possible' : 'ailleurs')"
        [interpolation]="{ montant: possible | format: 'amount' }"
      />
    } @else if (suffisant(); as suffisant) {
      &ngsp;<trad
        [key]="textes + 'suffisant'"
        [interpolation]="{
          versement: suffisant.versement | format: 'amount',
          plans: suffisant.plans | format: 'noms',
        }"
      />
    } @else if (proposes.error()) {
      &ngsp;<trad [key]="abondementInconnu" />
    }
  </app-ajout-entreprise>`,
})
export class AjoutVersementComponent {
  private readonly provider = inject(VersementProvider);
  protected readonly textes = 'versement#ui.page.versement.abondement.';
  readonly parts = input.required<readonly PartSupport[]>();
  protected readonly place = computed(() => getSomme(this.parts().map(({ net }) => net)));
  protected readonly simuler = (parts: readonly PartSupport[]) => this.provider.simuler(parts);
  protected readonly ajout = viewChild.required(AjoutEntrepriseComponent);

  private readonly idEntreprise = this.provider.reponses().rythme?.idEntreprise ?? '';
  protected readonly proposes = rxResource({
    stream: () => this.provider.offre.getProposes(this.idEntreprise, 'abondement'),
  });
  protected readonly abondementInconnu = ABONDEMENT_INCONNU;
  /** What payments can still earn; absent where nobody knows. */
  protected readonly gagnable = computed(() =>
    this.provider.offre.getGagnable(this.idEntreprise, this.proposes.hasValue() ? this.proposes.value() : undefined),
  );
  /** The most of it, where this payment earns less. */
  protected readonly possible = computed(() => {
    const gagnable = this.gagnable() ?? 0;
    return gagnable > this.ajout().montant() ? gagnable : undefined;
  });
  /** The payment that earns as much, where more than that is paid: a limit that plans share is told for none of them. */
  protected readonly suffisant = computed(() => {
    const abondes = this.ajout()
      .details()
      .filter(({ mtAbondementNet }) => mtAbondementNet)
      .map(({ idDispositif }) => idDispositif);
    const verse = getSomme(this.parts().map(({ idDispositif, net }) => (abondes.includes(idDispositif) ? net : 0)));
    const proposes = this.provider.offre.getGagnables(
      this.idEntreprise,
      this.proposes.hasValue() ? this.proposes.value() : undefined,
    );
    const versement = getSomme(proposes.map(({ mtVersement }) => mtVersement));
    const plans = [...new Set(proposes.map(({ libelleDispositifMetier }) => libelleDispositifMetier))];
    return versement && verse > versement && this.ajout().montant() === this.gagnable()
      ? { versement, plans }
      : undefined;
  });
}
