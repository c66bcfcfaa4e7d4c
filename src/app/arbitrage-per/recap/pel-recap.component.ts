import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject, linkedSignal } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { IndividuState } from '@app/core/individu';
import { OperationPerService } from '@app/core/operation';
import { type CredentialOrSMSCode } from '@app/core/security';
import { EffetOrdreComponent } from '@app/shared/flux/effet/effet-ordre.component';
import { EnvoiComponent } from '@app/shared/flux/envoi.component';
import { AccordFondsComponent } from '@app/shared/fonds/accord-fonds.component';
import { AccuseReceptionMailComponent } from '@app/shared/identite/email/accuse-reception-mail.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { Store } from '@ngxs/store';
import { map } from 'rxjs';
import { ArbitragePerProvider } from '../arbitrage-per.provider';

const TEXTE = 'arbitrage#ui.page.arbitrage.';
/** The switches among the operations of a contract. */
const TYPES = ['ARB', 'GES', 'PAR'];

/** The last step: what will be done, consent, proof, submission. */
@Component({
  selector: 'app-pel-recap',
  imports: [
    AccordFondsComponent,
    AccuseReceptionMailComponent,
    EffetOrdreComponent,
    EnvoiComponent,
    FormatPipe,
    NgTemplateOutlet,
    TradComponent,
  ],
  templateUrl: './pel-recap.component.html',
})
export class PelRecapComponent {
  private readonly operations = inject(OperationPerService);
  private readonly idInd = inject(Store).selectSnapshot(IndividuState.individu)!.id;
  protected readonly provider = inject(ArbitragePerProvider);
  protected readonly tag = { name: 'recapitulatif', chapter1: 'modifier_mes_placements', level2: 2 };

  protected readonly resultat = rxResource({ stream: () => this.provider.prevoir() });
  protected readonly prevision = computed(() => (this.resultat.hasValue() ? this.resultat.value() : undefined));

  /** Given for one order: another is agreed to anew. */
  protected readonly accord = linkedSignal({ source: this.prevision, computation: () => false });
  protected readonly raison = computed(() => {
    if (!this.prevision()?.isReparti) return `${TEXTE}pel.raison.supports_changes`;
    if (!this.provider.email()) return `${TEXTE}pel.raison.email`;
    return this.accord() ? '' : `${TEXTE}raison.consentement`;
  });

  protected readonly envoyer = (proof: CredentialOrSMSCode) => this.provider.envoyer(this.prevision()!, proof);

  protected readonly chercher = () =>
    this.operations.getOperations(this.idInd, 0).pipe(
      map((operations) =>
        operations
          .filter(
            ({ idContrat, codeRegroupementOperation }) =>
              idContrat === this.provider.reponses().depart?.idContrat && TYPES.includes(codeRegroupementOperation),
          )
          .map(({ referenceOperation, dateOperation, montantOperation }) => ({
            idOpeInd: referenceOperation,
            dateDeLaDemande: dateOperation,
            montantBrut: montantOperation,
          })),
      ),
    );
}
