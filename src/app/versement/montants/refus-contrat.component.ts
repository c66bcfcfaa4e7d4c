import { Component, inject, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { TelephoneComponent } from '@app/shared/messages/telephone.component';
import { TradComponent, TranslatePipe } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { type RefusContrat } from './montants';

/** Why a contract does not take this payment. */
@Component({
  selector: 'app-refus-contrat',
  imports: [FormatPipe, RouterLink, TelephoneComponent, TradComponent],
  template: `@let r = refus();
    <p class="message message--erreur" role="alert">
      @if ('motif' in r) {
        <span>
          {{ getMotif(r.motif) }} <trad key="versement#ui.page.versement.choix_dispositif.refus" /><br />
          <app-telephone />
        </span>
      } @else if ('rythmes' in r) {
        <span>
          <trad
            key="versement#ui.page.versement.choix_dispositif.rythmes"
            [interpolation]="{ rythmes: getRythmes(r.rythmes) }"
          /><br /><a routerLink="/versement/frequence-versement">
            <trad key="versement#ui.page.versement.choix_dispositif.changer_rythme" />
          </a>
        </span>
      } @else {
        <trad
          key="versement#ui.page.versement.choix_dispositif.error_msg_pel"
          [interpolation]="{ montantMin: r.montantMin | format: 'amount', montantMax: r.montantMax | format: 'amount' }"
        />
      }
    </p>`,
})
export class RefusContratComponent {
  private readonly translate = inject(TranslatePipe);

  readonly refus = input.required<RefusContrat>();

  /** The back end's reason, where it has a text. */
  protected getMotif(motif: string) {
    const texte = this.translate.transform(`versement#ui.page.versement-pel.libelleMotifRejet_${motif}`);
    return motif && !texte.includes('libelleMotifRejet_') ? texte : '';
  }

  protected getRythmes = (rythmes: readonly string[]) =>
    rythmes
      .map((rythme) => this.translate.transform(`ui.label.frequence.${rythme.toLowerCase()}`).toLowerCase())
      .join(', ');
}
