import { Component, computed, inject, input } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { type OperationPer, type OperationPerResume, OperationPerService, type SupportPer } from '@app/core/operation';
import { masquerIban } from '@app/core/utils/iban';
import { LexivoProvider } from '@vek/texts';
import { forkJoin, map, of } from 'rxjs';
import { TradComponent } from '../../texte';
import { loadNamespaces } from '../../texte/namespaces';
import { FormatPipe } from '../../texte/format.pipe';
import { PriceDirective } from '../../texte/price.directive';
import { TelechargementService } from '../telechargement.service';
import { EtatComponent } from '../etat.component';
import { LignesDetailComponent } from './lignes-detail.component';
import { getLignesPer } from './lignes-operation';

const AVEC_BORDEREAU = ['PDF', 'ALL'];

interface Partage {
  titre: string;
  supports: SupportPer[];
}

/** An operation of a retirement contract: a payment into it, or a switch inside it. */
@Component({
  selector: 'app-details-operations-pel',
  imports: [EtatComponent, FormatPipe, LignesDetailComponent, PriceDirective, TradComponent],
  templateUrl: './details-operations-pel.component.html',
  styleUrl: './detail-operation.component.css',
})
export class DetailsOperationsPelComponent {
  private readonly operations = inject(OperationPerService);
  private readonly lexivo = inject(LexivoProvider);
  protected readonly telechargement = inject(TelechargementService);

  readonly op = input.required<OperationPerResume>();

  protected readonly operation = rxResource({
    params: () => this.op(),
    stream: ({ params }) =>
      forkJoin([this.operations.getOperation(params), loadNamespaces(this.lexivo, ['journal', 'quor-core:bdb'])]).pipe(
        map(([operation]) => operation),
      ),
  });
  protected readonly detail = computed(() => (this.operation.hasValue() ? this.operation.value() : undefined));
  protected readonly iban = computed(() => masquerIban(this.detail()?.versement?.mandat?.iban ?? ''));
  protected readonly lignes = computed(() => getLignesPer(this.detail() ?? {}));
  protected readonly partages = computed(() => getPartages(this.detail() ?? {}));

  /** The form that goes with a cheque which has not arrived yet. */
  private readonly attendCheque = computed(() => {
    const { codeModePaiement, codeStatutDemande } = this.detail()?.versement ?? {};
    const hasBordereau = AVEC_BORDEREAU.includes(this.op().codeDetailOperation ?? '');
    return hasBordereau && codeModePaiement === 'CHQ' && codeStatutDemande !== 'CPTA';
  });
  protected readonly bordereau = rxResource({
    params: () => (this.attendCheque() ? this.op() : undefined),
    stream: ({ params }) => (params ? this.operations.getBordereauCheque(params) : of(undefined)),
  });
}

function getPartages({ repartitionVersement, arbitrage }: OperationPer): Partage[] {
  const versement = repartitionVersement?.listeSupport.supports.map(({ montantNetSupport, ...support }) => ({
    ...support,
    montantSupport: montantNetSupport,
  }));
  return [
    { titre: 'repartition', supports: versement ?? [] },
    { titre: 'de', supports: arbitrage?.listeSupportDesinvestissement?.supports ?? [] },
    { titre: 'vers', supports: arbitrage?.listeSupportInvestissement?.supports ?? [] },
  ].filter(({ supports }) => supports.length);
}
