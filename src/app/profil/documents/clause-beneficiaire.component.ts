import { Component, inject } from '@angular/core';
import { ConfigState } from '@app/core/config';
import { environment } from '@env';
import { Store } from '@ngxs/store';
import { LexivoState } from '@vek/texts';
import { ContenuComponent } from '@app/shared/texte/contenu.component';
import { AppProvider } from '@app/core/app/app.provider';

/** Explains who receives the savings when the saver dies, and how to name somebody. */
@Component({
  selector: 'app-clause-beneficiaire',
  imports: [ContenuComponent],
  template: `<app-contenu nom="clause_beneficiaire" [donnees]="donnees" />`,
  host: { class: 'colonne' },
})
export class ClauseBeneficiaireComponent {
  private readonly app = inject(AppProvider);
  private readonly store = inject(Store);
  private readonly lng = this.store.selectSnapshot(LexivoState.activeLng);
  private readonly config = this.store.selectSnapshot(ConfigState.config)!;

  protected readonly donnees = {
    // The edition's own pages in a language: its name stands behind the language.
    baseUrlCms: this.config.baseUrlCms.replace(`${this.config.tcc}/`, `${this.lng}/${this.config.tcc}/`),
    authenticated: this.app.isAuthenticated,
    pathIcon: environment.path.icon,
  };

  constructor() {
    this.app.setTc_vars({ name: 'clause_beneficiaire', chapter1: 'consulter', level2: 3 });
  }
}
