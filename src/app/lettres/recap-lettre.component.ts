import { Component, computed, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { isPrete } from '@app/core/fonds/fonds.model';
import { type CredentialOrSMSCode } from '@app/core/security';
import { AccordFondsComponent } from '@app/shared/fonds/accord-fonds.component';
import { InfosFondsComponent } from '@app/shared/fonds/choix-fonds/infos-fonds.component';
import { AdresseChequeComponent } from '@app/shared/identite/iban/adresse-cheque.component';
import { CompteAVerifierComponent } from '@app/shared/identite/iban/compte-a-verifier.component';
import { MessagesComponent } from '@app/shared/messages/messages.component';
import { OppositionComponent } from '@app/shared/messages/opposition.component';
import { LexivoDirective, TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { JusquePipe } from '@app/shared/texte/jusque.pipe';
import { EffetOrdreComponent } from '@app/shared/flux/effet/effet-ordre.component';
import { AccordComponent } from '@app/shared/flux/accord.component';
import { EnvoiComponent } from '@app/shared/flux/envoi.component';
import { prevue } from '@app/shared/flux/prevue';
import { LettreProvider } from './lettre.provider';
import { getCleJour, type PrevisionLettre } from './prevision';

/** The last step: what the answer does to the saver's money, consent, proof, submission. */
@Component({
  selector: 'app-recap-lettre',
  imports: [
    AccordComponent,
    AccordFondsComponent,
    AdresseChequeComponent,
    CompteAVerifierComponent,
    EffetOrdreComponent,
    EnvoiComponent,
    FormatPipe,
    InfosFondsComponent,
    JusquePipe,
    LexivoDirective,
    MessagesComponent,
    OppositionComponent,
    RouterLink,
    TradComponent,
  ],
  templateUrl: './recap-lettre.component.html',
})
export class RecapLettreComponent {
  protected readonly provider = inject(LettreProvider);
  protected readonly lettre = this.provider.lettre;
  protected readonly getCleJour = getCleJour;

  private readonly jusque = inject(JusquePipe);

  /** A letter takes one answer: who gives another makes no second one, and has until the deadline. */
  protected readonly sansReponse = computed(() => ({
    key: 'bulletin#bulletin.recap.peut_etre',
    interpolation: { jusque: this.jusque.transform(this.lettre.limite()) },
  }));
  protected readonly prevision = prevue(() => this.provider.prevoir());
  protected readonly fonds = computed(
    () => this.prevision()?.placements.flatMap(({ fonds }) => fonds.flatMap((fond) => fond.aLire ?? [fond])) ?? [],
  );
  /** Neither money that is lent to the employer nor a guaranteed fund loses value. */
  protected readonly canBaisser = computed(() => this.fonds().some((fond) => !isPrete(fond) && !fond.vlGarantie));

  /** The answer can be changed from its confirmation. */
  protected readonly signer = () => ({ isOuvert: true });
  protected readonly envoyer = ({ ordre }: PrevisionLettre, proof: CredentialOrSMSCode) =>
    this.provider.envoyer(ordre, proof);
}
