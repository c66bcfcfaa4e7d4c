import { Component, computed, inject } from '@angular/core';
import { EntrepriseState } from '@app/core/entreprise';
import { getTelephone } from '@app/core/utils/telephone';
import { Store } from '@ngxs/store';
import { LexivoProvider } from '@vek/texts';
import { TradComponent } from '../texte';

/** A person to call, beside each refusal, block and doubt: `<app-telephone />`. */
@Component({
  selector: 'app-telephone',
  imports: [TradComponent],
  template: `
    <trad key="ui.component.telephone.question" />&ngsp;
    <a [href]="telephone().lien">{{ telephone().texte }}</a>
    @if (!propre()) {
      <br /><span class="petit doux"><trad key="ui.component.telephone.heures" /></span>
    }
  `,
})
export class TelephoneComponent {
  private readonly lexivo = inject(LexivoProvider);
  private readonly entreprise = inject(Store).selectSignal(EntrepriseState.getEntrepriseIndividu);

  /** The employer's own line, whose hours are not known. */
  protected readonly propre = computed(() => this.entreprise()?.telephonePlateform);
  protected readonly telephone = computed(() => {
    const lng = this.lexivo.langue();
    return getTelephone(this.propre() ?? this.lexivo.translateText('ui.component.telephone.numero'), lng);
  });
}
