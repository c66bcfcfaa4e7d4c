import { Component, computed, inject } from '@angular/core';
import { IndividuState } from '@app/core/individu';
import { CloneurPermDirective } from '@app/shared/page/cloneur-perm.directive';
import { TradComponent } from '@app/shared/texte';
import { Store } from '@ngxs/store';
import { ChangementsService } from '../dossier/changements.service';
import { SuiteChangementComponent } from '../dossier/suite-changement.component';
import { AppProvider } from '@app/core/app/app.provider';
import { IndividuProvider } from '@app/core/individu/individu.provider';

/** A second account of the saver, which the home screen shows beside this one. */
@Component({
  selector: 'app-profil-visionagregee',
  imports: [CloneurPermDirective, SuiteChangementComponent, TradComponent],
  providers: [ChangementsService],
  template: `
    <app-suite-changement />
    <section class="carte formulaire">
      <h2><trad key="profil#ui.page.profil.vision_agregee.titre" /></h2>
      @if (login()) {
        <p><trad [key]="'profil#ui.page.profil.vision_agregee.texte' + suffixe()" /></p>
      }
      <label class="case">
        <input
          #droit="cloneurPerm"
          type="checkbox"
          role="switch"
          [appCloneurPerm]="['individuOperation.valider']"
          [checked]="!!login()"
          [disabled]="!login() || changements.pending()"
          (click)="unlink($event)"
        />
        <span>
          @if (login(); as login) {
            <trad key="profil#ui.page.profil.vision_agregee.lie" [interpolation]="{ login }" />
            @if (droit.unAuthorized()) {
              <br /><span class="doux petit"><trad key="ui.component.sans_droit" /></span>
            }
          } @else {
            <trad [key]="'profil#ui.page.profil.vision_agregee.aucun' + suffixe()" />
          }
        </span>
      </label>
    </section>
  `,
  host: { class: 'colonne' },
})
export class VisionAgregeePageComponent {
  private readonly app = inject(AppProvider);
  private readonly provider = inject(IndividuProvider);
  protected readonly changements = inject(ChangementsService);
  private readonly individu = inject(Store).selectSignal(IndividuState.individu);
  protected readonly login = computed(() => this.individu()?.loginVisionAgregee);
  /** The home shows it only where the employer offers it. */
  protected readonly suffixe = computed(() => (this.individu()?.estVisionAgregeeActiveeEnt ? '' : '_indisponible'));

  /** The switch moves once the account is no longer linked. */
  protected async unlink(event: Event) {
    event.preventDefault();
    if (!(await this.changements.appliquer(this.provider.unlinkAccount()))) return;
    this.app.showSnackBar({ message: 'ui.page.error.demande_acceptee', opts: { duration: 5000, isFait: true } });
  }
}
