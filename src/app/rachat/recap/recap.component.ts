import { Component, computed, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { type EffetOrdre } from '@app/core/flux';
import { groupBy } from '@app/core/utils/lists';
import { getSomme } from '@app/core/utils/money';
import { EffetOrdreComponent } from '@app/shared/flux/effet/effet-ordre.component';
import { EnvoiComponent } from '@app/shared/flux/envoi.component';
import { prevue } from '@app/shared/flux/prevue';
import { AdresseChequeComponent } from '@app/shared/identite/iban/adresse-cheque.component';
import { CompteAVerifierComponent } from '@app/shared/identite/iban/compte-a-verifier.component';
import { InconnusComponent } from '@app/shared/messages/inconnus.component';
import { MessagesComponent } from '@app/shared/messages/messages.component';
import { ChronologieOperationComponent } from '@app/shared/operation/detail/chronologie-operation.component';
import { LexivoDirective, TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { PriceDirective } from '@app/shared/texte/price.directive';
import { NEVER } from 'rxjs';
import { AccordRetraitComponent } from '../accord-retrait.component';
import { ArriveesRetraitComponent } from '../arrivees.component';
import { EnMouvementComponent } from '../en-mouvement.component';
import { getPartNotaire, getTexteManque, isVerse, type PrevisionRachat } from '../prevision';
import { RachatProvider } from '../rachat.provider';
import { EffetEvenementComponent } from '../effet-evenement.component';
import { SeuilsAttendusComponent } from '../seuils-attendus.component';
import { tagRachat } from '../tag';

/** The last step: what arrives, where, when, and what it costs; consent, proof, submission. */
@Component({
  selector: 'app-rachat-recap',
  imports: [
    AccordRetraitComponent,
    AdresseChequeComponent,
    ArriveesRetraitComponent,
    ChronologieOperationComponent,
    CompteAVerifierComponent,
    EffetEvenementComponent,
    EffetOrdreComponent,
    EnMouvementComponent,
    EnvoiComponent,
    FormatPipe,
    InconnusComponent,
    LexivoDirective,
    MessagesComponent,
    PriceDirective,
    RouterLink,
    SeuilsAttendusComponent,
    TradComponent,
  ],
  templateUrl: './recap.component.html',
  styles: `
    .montant--total {
      margin: var(--e1) 0;
    }
    .lieu {
      display: flex;
      justify-content: space-between;
      gap: var(--e3);
    }
    .liens {
      display: flex;
      flex-wrap: wrap;
      gap: 0 var(--e5);
    }
  `,
})
export class RachatRecapComponent {
  protected readonly provider = inject(RachatProvider);
  protected readonly getTexteManque = getTexteManque;
  protected readonly tag = tagRachat('recapitulatif');

  /** Nothing is simulated once the order has left. */
  protected readonly prevision = prevue(() => (this.provider.flux.isEnvoye() ? NEVER : this.provider.prevoir()));
  /** Known also once the order has left. */
  protected readonly isSansPapiers = computed(() => {
    const { retrait } = this.provider.reponses();
    return !!retrait?.isDebloque && !this.provider.preuve().documents?.idLotUpload;
  });
  /** No day, and no reason in short: the stages say more. */
  protected readonly isInconnu = computed(() =>
    this.prevision()?.arrivees.some(({ sansDate }) => sansDate === 'inconnue'),
  );
  /** Each once, with all that goes there: several payments may go to the same place. */
  protected readonly lieux = computed(() =>
    Object.values(groupBy(this.prevision()?.effet.arrivees ?? [], 'type')).map((arrivees) => ({
      ...arrivees[0],
      montant: getSomme(arrivees.map(({ montant }) => montant)),
    })),
  );
  protected readonly isVerse = computed(() => isVerse(this.prevision()));
  /** Where a notary is paid, or can take the place of an account that is being checked, there is more to choose than an account. */
  protected readonly changer = computed(() => {
    const destination = this.prevision()?.destination;
    if (destination === 'notaire' || !this.provider.paiement.isModifiable()) return 'ailleurs';
    return destination === 'cheque' ? 'ajouter' : 'changer';
  });
  protected readonly notaire = computed(() => getPartNotaire(this.prevision()));
  /** The day of the arrival stands under the amount. */
  protected readonly effet = computed((): EffetOrdre => {
    const { effet } = this.prevision() ?? {};
    return { ...effet, dates: { vente: effet?.dates?.vente } };
  });
  protected readonly isVariable = computed(() => !!this.prevision()?.suivis.some((suivi) => suivi.isVariable));
  /** Where the money goes stands in the forecast. */
  protected reessayer() {
    this.provider.situation.loadReglages().subscribe(() => this.prevision.charge.reload());
  }

  protected readonly signer = ({ suivis: _, ...prevision }: PrevisionRachat) => ({
    prevision,
    isComplet: !prevision.isSansPapiers,
    evenement: this.provider.deblocages.base(),
  });
}
