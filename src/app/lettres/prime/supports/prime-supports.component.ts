import { Component, computed, inject, viewChild } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { FondsBulletinComponent } from '../../fonds-bulletin.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { LexivoProvider } from '@vek/texts';
import { delay, of, switchMap } from 'rxjs';
import { PrimeProvider } from '../prime.provider';

/** Time that a saver has to go on typing before the employer's part is asked for. */
const PAUSE = 300;

/** The funds of one plan, with what the employer adds to all that is placed. */
@Component({
  selector: 'app-prime-supports',
  imports: [FondsBulletinComponent, FormatPipe, TradComponent],
  template: `<app-fonds-bulletin>
    @if (type(); as type) {
      <section avant class="message message--info formulaire">
        <strong><trad [key]="textes + 'title.' + type" /></strong>
        <p><trad [key]="textes + 'body.' + type" /></p>
      </section>
    }
    @if (provider.isAbonde()) {
      <p class="message message--info" aria-live="polite">
        @if (ajout.error()) {
          <trad key="prime#prime.abondement.inconnu" />
        } @else if (montant(); as montant) {
          <trad key="prime#prime.abondement.ajout" [interpolation]="{ montant: montant | format: 'amount' }" />
        } @else {
          <trad [key]="'prime#prime.abondement.' + (ajout.isLoading() ? 'attente' : 'aucun')" />
        }
      </p>
      @if (provider.ouverte(); as plan) {
        <button
          type="button"
          class="bouton bouton--lien"
          (click)="provider.afficherRegles({ idDispositif: plan.fonds[0].idDispositif, titreDispositif: plan.libelle })"
        >
          <trad key="prime#prime.abondement.regles" />
        </button>
      }
    }
  </app-fonds-bulletin>`,
})
export class PrimeSupportsComponent {
  protected readonly provider = inject(PrimeProvider);
  private readonly lexivo = inject(LexivoProvider);
  /** Notices of the account keeper about some types of plan. */
  protected readonly textes = 'prime#ui.page.prime.supports.dispos.alerte-';
  protected readonly type = computed(() => {
    this.lexivo.langue();
    const type = this.provider.ouverte()?.typeDispositif ?? '';
    return this.lexivo.translateKey(`${this.textes}body.${type}`).endsWith(`alerte-body.${type}`) ? '' : type;
  });
  private readonly fonds = viewChild.required(FondsBulletinComponent);

  protected readonly ajout = rxResource({
    params: () => {
      const instructions = this.provider.isAbonde() ? this.provider.getInstructions(this.fonds().repartition()) : [];
      return instructions.length ? instructions : undefined;
    },
    stream: ({ params }) =>
      of(params).pipe(
        delay(PAUSE),
        switchMap((instructions) => this.provider.simuler(instructions)),
      ),
  });
  protected readonly montant = computed(() => (this.ajout.hasValue() ? this.ajout.value()?.mtAbondementNet : 0));
}
