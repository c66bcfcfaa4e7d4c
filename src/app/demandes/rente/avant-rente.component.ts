import { Component, computed, inject } from '@angular/core';
import { AppProvider } from '@app/core/app/app.provider';
import { getEnUneFois, getSortie } from '@app/core/dispositifs';
import { TelephoneComponent } from '@app/shared/messages/telephone.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { RenteProvider } from './rente.provider';

/** What to know of the chosen contract before an annuity: what could be paid at once, and who tells its amount. */
@Component({
  selector: 'app-avant-rente',
  imports: [FormatPipe, TelephoneComponent, TradComponent],
  template: `
    <h2><trad [key]="page + 'simulateur.titre'" /></h2>
    <p><trad key="demande-rente#demande_rente.upload_page.suite" /></p>
    @if (enUneFois(); as montant) {
      <p>
        <trad key="ui.component.vers_retraite.en_une_fois" [interpolation]="{ montant: montant | format: 'amount' }" />
      </p>
    } @else if (isRenteSeule()) {
      <p><trad [key]="page + 'rente_seule'" /></p>
    }
    @if (simulateur(); as adresse) {
      <p><trad [key]="page + 'simulateur.texte'" /></p>
      <button type="button" class="bouton bouton--clair" (click)="app.navigateExternal(adresse)">
        <trad [key]="page + 'simulateur.bouton'" />
      </button>
    } @else {
      <p><trad [key]="page + 'simulateur.telephone'" /></p>
    }
    @if (enUneFois() || !simulateur()) {
      <p><app-telephone /></p>
    }
  `,
  host: { class: 'carte formulaire' },
})
export class AvantRenteComponent {
  private readonly provider = inject(RenteProvider);
  protected readonly app = inject(AppProvider);
  protected readonly page = 'demande-rente#demande_rente.main_page.';

  private readonly plans = computed(() => this.provider.getPlans(this.provider.contrat()));
  /** Not told while some of it is in no plan. */
  protected readonly enUneFois = computed(() =>
    this.provider.isEpargneInconnue() || this.provider.isEnRoute(this.provider.contrat())
      ? 0
      : getEnUneFois(this.plans()),
  );
  protected readonly isRenteSeule = computed(
    () => this.plans().length > 0 && this.plans().every((plan) => getSortie(plan) === 'rente'),
  );
  /** Only a web page opens outside. */
  protected readonly simulateur = computed(() => {
    const adresse = this.provider.entreprise()?.urlSimulateurRente ?? '';
    return /^https?:\/\//i.test(adresse) ? adresse : '';
  });
}
