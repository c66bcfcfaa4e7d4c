import { Component, inject, signal } from '@angular/core';
import { RouterLink } from '@angular/router';
import { type Operation, OperationService } from '@app/core/operation';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { LexivoComponent, TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { BulletinProvider } from './bulletin.provider';
import { AppProvider } from '@app/core/app/app.provider';

/** The answer is recorded, and can be changed until the deadline. Another letter may wait. */
@Component({
  selector: 'app-synthese-bulletin',
  imports: [FormatPipe, LexivoComponent, RouterLink, TradComponent],
  template: `<lexivo ns="bulletin,quor-core:operations"
    ><ng-template>
      @if (recu(); as recu) {
        <main class="page">
          <h1><trad key="bulletin#bulletin.synthese.titre" /></h1>
          <p class="message message--succes" role="status">
            <trad
              [key]="'bulletin#bulletin.synthese.' + (email ? 'suite' : 'suite_sans_email')"
              [interpolation]="{ email }"
            />
          </p>
          @if (provider.isOfacAttendu()) {
            <p class="message message--attention"><trad key="bulletin#bulletin.synthese.ofac" /></p>
          }
          @for (autre of autres(); track autre.idOpeInd) {
            <section class="carte formulaire">
              <h2><trad key="bulletin#bulletin.synthese.autre" /></h2>
              <p><trad [key]="'quor-core:operations#operation.codeLibelleComm.' + autre.codeLibelleComm" /></p>
              <a class="bouton bouton--fort" [routerLink]="['/prime', autre.idOpeInd]">
                <trad key="bulletin#bulletin.synthese.repondre" />
              </a>
            </section>
          }
          <section class="carte">
            <ul class="lignes">
              <li>
                <trad key="ui.label.statut" />
                <strong><trad [key]="'quor-core:operations#operation.statut.' + recu.statut" /></strong>
              </li>
              <li>
                <trad key="ui.label.reference" /><strong>{{ recu.idOpeInd }}</strong>
              </li>
              <li>
                <trad key="ui.label.entreprise" /><strong>{{ recu.nomEntreprise ?? provider.nomEntreprise() }}</strong>
              </li>
              @if (provider.comptabilisation(); as jour) {
                <li>
                  <trad key="bulletin#bulletin.synthese.comptabilisation" />
                  <strong>{{ jour | format: 'date' : 'longDate' }}</strong>
                </li>
              }
            </ul>
          </section>
          <button type="button" class="bouton bouton--clair" (click)="modifier(recu.idOpeInd)">
            <trad key="bulletin#bulletin.accueil.modifier" />
          </button>
          <a [class]="'bouton bouton--' + (autres().length ? 'clair' : 'fort')" routerLink="/dashboard">
            <trad key="ui.button.back_dashboard" />
          </a>
        </main>
      }</ng-template
  ></lexivo>`,
})
export class SyntheseBulletinComponent {
  private readonly app = inject(AppProvider);
  private readonly dialogs = inject(Dialogs);
  protected readonly provider = inject(BulletinProvider);
  protected readonly recu = this.provider.flux.resultat;
  protected readonly email = this.provider.individu()?.individuProfilDto.email;
  protected readonly autres = signal<readonly Operation[]>([]);

  constructor() {
    this.app.setTc_vars({ name: 'confirmation', chapter1: this.provider.page, level2: 2 });
    this.app.clearHistory();
    if (this.provider.page !== 'prime') return;
    inject(OperationService)
      .getOperationsConcomitantes(this.provider.id())
      .subscribe({ next: (autres) => this.autres.set(autres), error: () => undefined });
  }

  protected async modifier(idOp: string) {
    const { BoModifierComponent } = await import('@app/shared/operation/bo-modifier.component');
    await this.dialogs.open(BoModifierComponent, { data: { idOp } });
  }
}
