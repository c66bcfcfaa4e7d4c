import { Component, computed, inject, input, output } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { DispositifsState } from '@app/core/dispositifs';
import {
  getEffetPer,
  getEtapesPer,
  getEtat,
  getLigneEtat,
  getMoyen,
  hasBordereau,
  isPreleve,
  isRecuPer,
  type OperationPer,
  type OperationPerResume,
  OperationPerService,
  sansDemande,
} from '@app/core/operation';
import { PerServices } from '@app/core/versement/per.service';
import { Store } from '@ngxs/store';
import { LexivoProvider } from '@vek/texts';
import { forkJoin, map, of, tap } from 'rxjs';
import { EffetOrdreComponent } from '../../flux/effet/effet-ordre.component';
import { InconnusComponent } from '../../messages/inconnus.component';
import { AttenteComponent } from '../../page/attente.component';
import { TelephoneComponent } from '../../messages/telephone.component';
import { TradComponent } from '../../texte';
import { loadNamespaces } from '../../texte/namespaces';
import { PriceDirective } from '../../texte/price.directive';
import { EtatComponent } from '../etat.component';
import { JustificatifCompteComponent } from '../justificatif-compte.component';
import { TelechargementService } from '../telechargement.service';
import { ChronologieOperationComponent } from './chronologie-operation.component';
import { LignesDetailComponent } from './lignes-detail.component';
import { getLignesPer, getTitreMontantPer, sansEtapes } from './lignes-operation';

/** An operation of a retirement contract: a payment into it, or a switch inside it. */
@Component({
  selector: 'app-details-operations-pel',
  imports: [
    AttenteComponent,
    ChronologieOperationComponent,
    EffetOrdreComponent,
    EtatComponent,
    InconnusComponent,
    JustificatifCompteComponent,
    LignesDetailComponent,
    PriceDirective,
    TelephoneComponent,
    TradComponent,
  ],
  templateUrl: './details-operations-pel.component.html',
  styleUrl: './detail-operation.component.css',
})
export class DetailsOperationsPelComponent {
  private readonly operations = inject(OperationPerService);
  private readonly per = inject(PerServices);
  private readonly lexivo = inject(LexivoProvider);
  protected readonly telechargement = inject(TelechargementService);
  private readonly plans = inject(Store).selectSignal(DispositifsState.allDispositifs);

  readonly op = input.required<OperationPerResume>();
  readonly chargee = output<OperationPer>();

  protected readonly operation = rxResource({
    params: () => this.op(),
    stream: ({ params }) =>
      forkJoin([this.operations.getOperation(params), loadNamespaces(this.lexivo, ['journal', 'quor-core:bdb'])]).pipe(
        map(([operation]) => operation),
        tap((operation) => this.chargee.emit(operation)),
      ),
  });
  protected readonly detail = computed(() => (this.operation.hasValue() ? this.operation.value() : undefined));
  protected readonly effet = computed(() => getEffetPer(this.detail() ?? {}, this.plans()));
  protected readonly etapes = computed(() => getEtapesPer(this.detail() ?? {}, this.op()));
  protected readonly etat = computed(() => {
    const { versement, arbitrage } = this.detail() ?? {};
    const etat = getEtat((versement ?? arbitrage)?.codeStatutDemande);
    return isRecuPer({ versement }) ? sansDemande(etat) : etat;
  });
  protected readonly hasEffet = computed(() => !getLigneEtat(this.etat()).isSansEffet);
  protected readonly titre = computed(() => getTitreMontantPer(this.detail() ?? {}));
  protected readonly lignes = computed(() => sansEtapes(getLignesPer(this.detail() ?? {}, this.op()), this.etapes()));

  /** The account is new, and its proof may not have arrived: nobody knows until the payment is booked. */
  private readonly compteNouveau = computed(() => {
    const { codeModePaiement, mandat } = this.detail()?.versement ?? {};
    const isAttendu = isPreleve(codeModePaiement) && ['enregistree', 'acceptee'].includes(this.etat());
    return isAttendu ? mandat?.iban : undefined;
  });
  protected readonly init = rxResource({
    params: () => (this.compteNouveau() ? this.op() : undefined),
    stream: ({ params: { idContrat, numAffilie } }) => this.per.getInitVersement(idContrat, numAffilie),
  });
  protected readonly attendJustificatif = computed(() => {
    const { iban, codeStatutMandat } = (this.init.hasValue() ? this.init.value().mandat : undefined) ?? {};
    return codeStatutMandat === 'ATT' && iban === this.compteNouveau();
  });

  /** The form that goes with a cheque which has not arrived yet. */
  private readonly attendCheque = computed(
    () =>
      hasBordereau(this.op()) &&
      getMoyen(this.detail()?.versement?.codeModePaiement)?.avecBordereau &&
      this.etat() === 'enregistree',
  );
  protected readonly bordereau = rxResource({
    params: () => (this.attendCheque() ? this.op() : undefined),
    stream: ({ params }) => (params ? this.operations.getBordereauCheque(params) : of(undefined)),
  });
}
