import { Component, computed, inject, input } from '@angular/core';
import { DispositifsState } from '@app/core/dispositifs';
import { type Operation } from '@app/core/operation';
import { getSansChoix } from '@app/core/operation/sans-choix';
import { Store } from '@ngxs/store';
import { ProfilRisquePipe } from '../fonds/profil-risque.pipe';
import { TelephoneComponent } from '../messages/telephone.component';
import { LexivoComponent, TradComponent } from '../texte';
import { BlocagePipe } from '../texte/blocage.pipe';

/** The default choice for a letter that is not answered: `<app-sans-choix [operation]="operation" />`. */
@Component({
  selector: 'app-sans-choix',
  imports: [BlocagePipe, LexivoComponent, TelephoneComponent, TradComponent],
  template: `<lexivo ns="bulletin,prime,amed,transfert-cet"
    ><ng-template>
      @for (texte of textes(); track $index) {
        <p>
          <trad [key]="texte.key" [interpolation]="texte.interpolation" />
          @if (texte.blocage; as jusque) {
            &ngsp;{{ jusque | blocage }}.
          }
        </p>
      } @empty {
        <p><trad key="bulletin#bulletin.accueil.sans_choix_inconnu" /></p>
        <p><app-telephone /></p>
      }</ng-template
  ></lexivo>`,
})
export class SansChoixComponent {
  private readonly profils = inject(ProfilRisquePipe);
  private readonly plans = inject(Store).selectSignal(DispositifsState.allDispositifs);

  readonly operation = input.required<Operation>();
  protected readonly textes = computed(() =>
    getSansChoix(this.operation(), this.plans() ?? [], (profil) => this.profils.transform(profil)),
  );
}
