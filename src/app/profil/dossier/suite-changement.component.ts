import { afterRenderEffect, Component, ElementRef, inject } from '@angular/core';
import { OrdreAFinirComponent } from '@app/shared/flux/ordre-a-finir.component';
import { TelephoneComponent } from '@app/shared/messages/telephone.component';
import { SpinnerComponent } from '@app/shared/page/spinner.component';
import { TradComponent } from '@app/shared/texte';
import { ChangementsService } from './changements.service';

/** The outcome of the saver's last change on this page. */
@Component({
  selector: 'app-suite-changement',
  imports: [OrdreAFinirComponent, SpinnerComponent, TelephoneComponent, TradComponent],
  template: `
    @if (changements.pending()) {
      <app-spinner />
    }
    @switch (changements.suite()) {
      @case ('') {}
      @case ('accepte') {
        <p class="message message--succes" role="status"><trad key="profil#ui.page.profil.suite.accepte" /></p>
      }
      @case ('annule') {
        <p class="message message--succes" role="status"><trad key="profil#ui.page.profil.suite.annule" /></p>
      }
      @default {
        <div class="message message--attention" role="alert">
          <div>
            <p>
              <trad
                [key]="
                  changements.suite() === 'echec'
                    ? changements.echec()
                    : 'profil#ui.page.profil.suite.' + changements.suite()
                "
              />
            </p>
            <p><app-telephone /></p>
          </div>
        </div>
      }
    }
    <app-ordre-a-finir [isFait]="changements.suite() === 'accepte'" />
  `,
  // A wait stands over the page, and moves nothing below.
  styles: ':host { display: contents; }',
})
export class SuiteChangementComponent {
  protected readonly changements = inject(ChangementsService);

  constructor() {
    const elem = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    // What was changed may stand far below.
    afterRenderEffect(() => {
      if (this.changements.suite()) elem.querySelector('.message')?.scrollIntoView({ block: 'center' });
    });
  }
}
