import { Component, computed, inject, signal } from '@angular/core';
import { type EffetOrdre } from '@app/core/flux';
import { type CredentialOrSMSCode } from '@app/core/security';
import { TemplateService } from '@app/core/template';
import { EffetOrdreComponent } from '@app/shared/flux/effet/effet-ordre.component';
import { EnvoiComponent } from '@app/shared/flux/envoi.component';
import { AccordFondsComponent } from '@app/shared/fonds/accord-fonds.component';
import { ChargeComponent } from '@app/shared/page/charge.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { switchMap, tap } from 'rxjs';
import { FraisConseilComponent } from '../proposition/frais-conseil.component';
import { ResumeProjetComponent } from '../proposition/resume-projet.component';
import { getTag } from '../tag';
import { DivepProvider } from '../divep.provider';

/** The last step: what is sold and bought, what the saver agrees to, and the order leaves. */
@Component({
  selector: 'app-divep-validation',
  imports: [
    AccordFondsComponent,
    ChargeComponent,
    EffetOrdreComponent,
    EnvoiComponent,
    FormatPipe,
    FraisConseilComponent,
    ResumeProjetComponent,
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

  protected readonly effet = signal<EffetOrdre>({});
  protected readonly fonds = computed(() => this.provider.mouvements().achats.map(({ fonds }) => fonds));
  protected readonly groupes = computed(() => {
    const { ventes, achats } = this.provider.mouvements();
    return [
      { nom: 'ventes', lignes: ventes },
      { nom: 'achats', lignes: achats },
    ].filter(({ lignes }) => lignes.length);
  });
  protected readonly accepte = signal(false);
  protected readonly lu = signal(false);
  protected readonly raison = computed(() => {
    if (!this.provider.isProfilPermis()) return 'divep#ui.page.divep.profil.raison';
    // Another proposal than the one that was looked at.
    if (this.provider.proposition()?.cibles[0].idLigne !== this.provider.reponses().proposition) {
      return 'divep#ui.page.divep.validation.raison_proposition';
    }
    if (this.fonds().length && !this.lu()) return 'ui.component.accord_fonds.raison';
    return this.accepte() ? '' : 'divep#ui.page.divep.validation.raison';
  });

  protected readonly charger = () =>
    this.provider.loadProposition().pipe(
      switchMap(() => this.provider.getEffetDate()),
      tap((effet) => this.effet.set(effet)),
    );
  protected readonly envoyer = (proof: CredentialOrSMSCode) => this.provider.envoyer(proof);
}
