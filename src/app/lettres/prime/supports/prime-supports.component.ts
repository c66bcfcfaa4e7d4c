import { Component, computed, inject, viewChild } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { FondsLettreComponent } from '../../fonds-lettre.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { LexivoProvider } from '@vek/texts';
import { switchMap, timer } from 'rxjs';
import { PAUSE } from '../abondement-prime';
import { getLignes, PrimeProvider } from '../prime.provider';

/** The funds of one plan, with what the employer adds to all that is placed. */
@Component({
  selector: 'app-prime-supports',
  imports: [FondsLettreComponent, FormatPipe, TradComponent],
  template: `<app-fonds-lettre [faq]="'ZARV_VV_REPART' + (provider.abondement.isDit() ? ',ZARV_ABO' : '')">
    @if (type(); as type) {
      <section avant class="message message--info formulaire">
        <strong><trad [key]="textes + 'title.' + type" /></strong>
        <p><trad [key]="textes + 'body.' + type" /></p>
      </section>
    }
    @if (provider.abondement.isDit()) {
      <p class="message message--info" role="status">
        @if (ajout.error()) {
          <trad key="prime#prime.abondement.inconnu" />
        } @else if (montant(); as montant) {
          <trad key="prime#prime.abondement.ajout" [interpolation]="{ montant: montant | format: 'amount' }" />
        } @else {
          <trad [key]="'prime#prime.abondement.' + (ajout.isLoading() ? 'attente' : 'aucun')" />
        }
      </p>
      @if (provider.parcours.ouverte(); as plan) {
        <button
          type="button"
          class="bouton bouton--lien"
          (click)="
            provider.abondement.afficherRegles(
              { idDispositif: plan.fonds[0].idDispositif, titreDispositif: plan.libelle },
              provider.lettre.operation()?.operationCollective?.cadre
            )
          "
        >
          <trad key="prime#prime.abondement.regles" />
        </button>
      }
    }
  </app-fonds-lettre>`,
})
export class PrimeSupportsComponent {
  protected readonly provider = inject(PrimeProvider);
  private readonly lexivo = inject(LexivoProvider);
  /** Notices of the account keeper about some types of plan. */
  protected readonly textes = 'prime#ui.page.prime.supports.dispos.alerte-';
  protected readonly type = computed(() => {
    this.lexivo.langue();
    const type = this.provider.parcours.ouverte()?.typeDispositif ?? '';
    return this.lexivo.translateKey(`${this.textes}body.${type}`).endsWith(`alerte-body.${type}`) ? '' : type;
  });
  private readonly fonds = viewChild.required(FondsLettreComponent);

  /** What is placed in all plans; the one that is being shared out counts as it stands. */
  private getLignes() {
    const { reponse, parcours } = this.provider;
    const ouverte = parcours.ouverte();
    return getLignes(
      reponse.placements().map((placement) => {
        const isOuverte = placement.destination === ouverte;
        return isOuverte ? { ...placement, fonds: reponse.getFonds(ouverte, this.fonds().repartition()) } : placement;
      }),
    );
  }
  protected readonly ajout = rxResource({
    params: () => {
      const instructions = this.provider.abondement.isDit() ? this.getLignes() : [];
      return instructions.length ? instructions : undefined;
    },
    stream: ({ params }) =>
      timer(PAUSE).pipe(switchMap(() => this.provider.abondement.simuler(this.provider.reponse.aPlacer(), params))),
  });
  protected readonly montant = computed(() => (this.ajout.hasValue() ? this.ajout.value()?.mtAbondementNet : 0));
}
