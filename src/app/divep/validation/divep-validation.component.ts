import { Component, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { TemplateService } from '@app/core/template';
import { AccordComponent } from '@app/shared/flux/accord.component';
import { EffetOrdreComponent } from '@app/shared/flux/effet/effet-ordre.component';
import { EnvoiComponent } from '@app/shared/flux/envoi.component';
import { prevue } from '@app/shared/flux/prevue';
import { AccordFondsComponent } from '@app/shared/fonds/accord-fonds.component';
import { TradComponent } from '@app/shared/texte';
import { FraisConseilComponent } from '../proposition/frais-conseil.component';
import { ResumeProjetComponent } from '../proposition/resume-projet.component';
import { getTag } from '../tag';
import { DivepProvider } from '../divep.provider';

/** The last step: what is sold and bought, what the saver agrees to, and the order leaves. */
@Component({
  selector: 'app-divep-validation',
  imports: [
    AccordComponent,
    AccordFondsComponent,
    EffetOrdreComponent,
    EnvoiComponent,
    FraisConseilComponent,
    ResumeProjetComponent,
    RouterLink,
    TradComponent,
  ],
  templateUrl: './divep-validation.component.html',
})
export class DivepValidationComponent {
  protected readonly provider = inject(DivepProvider);
  protected readonly tag = getTag(
    'recapitulatif',
    this.provider.carte()?.codeRegroupement,
    this.provider.projet()?.nom,
  );
  protected readonly convention = inject(TemplateService).getAddress('convention_de_conseil_pdf');

  protected readonly prevision = prevue(() => this.provider.prevoir());
}
