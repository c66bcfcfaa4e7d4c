import { Component, computed, inject, input } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { getSomme } from '@app/core/utils/money';
import { type PartSupport } from '@app/core/versement';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { delay, of, switchMap } from 'rxjs';
import { ABONDEMENT_INCONNU } from '../offre-versement.service';
import { VersementProvider } from '../versement.provider';

/** Time that a saver has to go on typing before the employer's part is asked for. */
const PAUSE = 300;

/** The employer's top-up of a payment, as it is shared out. */
@Component({
  selector: 'app-ajout-entreprise',
  imports: [FormatPipe, TradComponent],
  template: `@if (parts().length) {
    <p role="status">
      @if (ajout.error()) {
        <trad key="ui.component.envoi.inconnus.ajout" />
      } @else if (ajout.isLoading() && !montant()) {
        <trad key="versement#ui.page.versement.abondement.attente" />
      } @else {
        <span>
          <trad
            [key]="'versement#ui.page.versement.abondement.' + cle()"
            [interpolation]="{ montant: montant() | format: 'amount', total: total() | format: 'amount' }"
          />
          @if (possible(); as possible) {
            &ngsp;<trad
              [key]="'versement#ui.page.versement.abondement.' + (montant() ? 'possible' : 'ailleurs')"
              [interpolation]="{ montant: possible | format: 'amount' }"
            />
          } @else if (suffisant(); as suffisant) {
            &ngsp;<trad
              key="versement#ui.page.versement.abondement.suffisant"
              [interpolation]="{
                versement: suffisant.versement | format: 'amount',
                plans: suffisant.plans | format: 'noms',
              }"
            />
          } @else if (proposes.error()) {
            &ngsp;<trad [key]="abondementInconnu" />
          }
        </span>
      }
    </p>
  }`,
})
export class AjoutEntrepriseComponent {
  private readonly provider = inject(VersementProvider);
  readonly parts = input.required<readonly PartSupport[]>();

  protected readonly ajout = rxResource({
    params: () => (this.parts().length ? this.parts() : undefined),
    stream: ({ params }) =>
      of(params).pipe(
        delay(PAUSE),
        switchMap((parts) => this.provider.simuler(parts)),
      ),
  });
  protected readonly montant = computed(() => (this.ajout.hasValue() ? this.ajout.value()?.mtAbondementNet : 0));
  /** What reaches the plans, after fees. */
  protected readonly total = computed(() => getSomme([...this.parts().map(({ net }) => net), this.montant()]));

  private readonly idEntreprise = this.provider.reponses().rythme?.idEntreprise ?? '';
  protected readonly proposes = rxResource({
    stream: () => this.provider.offre.getProposes(this.idEntreprise, 'abondement'),
  });
  protected readonly abondementInconnu = ABONDEMENT_INCONNU;
  /** What payments can still earn; absent where nobody knows. */
  private readonly gagnable = computed(() =>
    this.provider.offre.getGagnable(this.idEntreprise, this.proposes.hasValue() ? this.proposes.value() : undefined),
  );
  /** The most of it, where this payment earns less. */
  protected readonly possible = computed(() => {
    const gagnable = this.gagnable() ?? 0;
    return gagnable > (this.montant() ?? 0) ? gagnable : undefined;
  });
  /** The payment that earns as much, where more than that is paid: a limit that plans share is told for none of them. */
  protected readonly suffisant = computed(() => {
    const lignes = this.ajout.hasValue() ? (this.ajout.value()?.listeAbondementSimulationDetails ?? []) : [];
    const abondes = lignes.filter(({ mtAbondementNet }) => mtAbondementNet).map(({ idDispositif }) => idDispositif);
    const verse = getSomme(this.parts().map(({ idDispositif, net }) => (abondes.includes(idDispositif) ? net : 0)));
    const proposes = this.provider.offre.getGagnables(
      this.idEntreprise,
      this.proposes.hasValue() ? this.proposes.value() : undefined,
    );
    const versement = getSomme(proposes.map(({ mtVersement }) => mtVersement));
    const plans = [...new Set(proposes.map(({ libelleDispositifMetier }) => libelleDispositifMetier))];
    return versement && verse > versement && this.montant() === this.gagnable() ? { versement, plans } : undefined;
  });
  /** Why nothing is added: where more is possible, that is told. */
  protected readonly cle = computed(() => {
    if (this.montant()) return 'ajout';
    return this.gagnable() === 0 ? 'aucun_reste' : 'aucun';
  });
}
