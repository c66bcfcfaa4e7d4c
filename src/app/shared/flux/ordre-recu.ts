import { computed, inject, Injectable } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { type EffetOrdre, type Flux, type OrdreSigne, type Trace } from '@app/core/flux';
import { getEffet, getEffetPer, isRepris, OperationPerService, OperationService, signer } from '@app/core/operation';
import { LexivoProvider } from '@vek/texts';
import { forkJoin, map, type Observable } from 'rxjs';
import { loadNamespaces } from '../texte/namespaces';

/** The source of a confirmation: the recorded order, only the signed one, or an order that was taken back since. */
export type EtatRecu = 'lu' | 'signe' | 'annule';

interface OrdreLu {
  effet: EffetOrdre;
  statut?: string;
}

@Injectable({ providedIn: 'root' })
export class OrdresRecus {
  private readonly operations = inject(OperationService);
  private readonly operationsPer = inject(OperationPerService);
  private readonly lexivo = inject(LexivoProvider);

  /** The recorded effect of an order, and the state of its operation. Its notes are words of the journal. */
  lire(trace: Trace, signe: EffetOrdre): Observable<OrdreLu> {
    return forkJoin([this.lireOrdre(trace), loadNamespaces(this.lexivo, ['journal'])]).pipe(
      map(([lu]) => ({ ...lu, effet: signer(lu.effet, signe) })),
    );
  }

  private lireOrdre(trace: Trace): Observable<OrdreLu> {
    const { idOpeInd, idContrat, numAffilie = '', typeReferenceOperation } = trace;
    if (!idContrat) {
      return this.operations
        .getOperation(idOpeInd)
        .pipe(map((operation) => ({ effet: getEffet(operation), statut: operation.statut })));
    }
    return this.operationsPer
      .getOperation({ idContrat, numAffilie, typeReferenceOperation, referenceOperation: idOpeInd })
      .pipe(
        map((operation) => ({
          effet: getEffetPer(operation),
          statut: (operation.versement ?? operation.arbitrage)?.codeStatutDemande,
        })),
      );
  }
}

export const getEtatRecu = (statut?: string, isIllisible = false): EtatRecu => {
  if (isRepris({ statut })) return 'annule';
  return isIllisible ? 'signe' : 'lu';
};

/**
 * The order of a confirmation: as it was signed until its operation is read, then as it was recorded.
 *
 *     readonly recu = ordreRecu(this.provider.flux);
 */
export function ordreRecu<S extends OrdreSigne>(flux: Flux<object, S>) {
  const ordres = inject(OrdresRecus);
  const lu = rxResource({
    params: () => flux.resultat()?.traces?.at(0),
    stream: ({ params }) => ordres.lire(params, flux.resultat()!.effet),
  });
  return computed(() => {
    const signe = flux.resultat();
    const { effet = signe?.effet, statut } = (lu.hasValue() ? lu.value() : undefined) ?? {};
    return signe && { ...signe, effet: effet!, etat: getEtatRecu(statut, !!lu.error()) };
  });
}
