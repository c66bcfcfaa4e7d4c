import { Component, inject, input } from '@angular/core';
import { AppProvider } from '@app/core/app/app.provider';
import { type MandatContrat } from '@app/core/versement/per.service';
import { Dialogs } from '../../dialog/dialogs';
import { TradComponent } from '../../texte';

/** Leads to the mandate with which an account is debited: the saver's own, or that of a retirement contract. */
@Component({
  selector: 'app-voir-mandat',
  imports: [TradComponent],
  template: `<button type="button" class="bouton bouton--lien" (click)="voir()">
    <trad key="profil#ui.page.profil.donnees_bancaires.mandat.voir" /><span class="sr"
      >&nbsp;:
      <trad
        [key]="
          'profil#ui.page.profil.donnees_bancaires.' + (contrat() ? 'contrat_retraite' : (pour() ?? 'prelevement'))
        "
    /></span>
  </button>`,
  host: { class: 'centre' },
})
export class VoirMandatComponent {
  private readonly app = inject(AppProvider);
  private readonly dialogs = inject(Dialogs);

  readonly contrat = input<MandatContrat>();
  /** What the saver's own pays here, where that is no payment into a plan. */
  readonly pour = input<'analyse'>();

  protected voir() {
    const data = this.contrat();
    this.app.setTc_vars({ name: data ? 'mandatPer' : 'mandat', chapter1: 'consulter', level2: 3 });
    return this.dialogs.open<void, MandatContrat | undefined>(
      import('./mandat.component').then((m) => m.MandatComponent),
      { data },
    );
  }
}
