import { Injectable } from '@angular/core';
import { Flux } from '@app/core/flux';
import { type Operation } from '@app/core/operation';
import { type Instruction } from '@app/core/operation/operation.model';
import { getRetenues } from '@app/core/operation/reglements';
import { getSomme } from '@app/core/utils/money';

interface ChoixEfface {
  /** What the saver chose, without what the employer added. */
  lignes: readonly Instruction[];
  /** What was to be paid out. */
  recu: number;
}

/** Answers to letters that the saver has erased in this tab, by their letter: the next one is proposed from them. */
@Injectable({ providedIn: 'root' })
export class ChoixEffaces {
  private readonly flux = new Flux<Record<string, ChoixEfface>>('choix-effaces', {});

  lire = (idOpeInd: string): ChoixEfface => this.flux.reponses()[idOpeInd] ?? { lignes: [], recu: 0 };

  noter(lettre: Operation) {
    const lignes = getRetenues(lettre).filter(({ origineAvoirs }) => origineAvoirs !== 'ABD');
    const recu = getSomme((lettre.reglements ?? []).map(({ montant }) => montant));
    this.flux.repondre({ [lettre.idOpeInd]: { lignes, recu } });
    // No order is begun by it: what has to be read first waits for none.
    this.flux.laisser();
  }
}
