import { Injectable } from '@angular/core';
import { Flux } from '@app/core/flux';
import { type Operation } from '@app/core/operation';
import { type Instruction } from '@app/core/operation/operation.model';
import { getRetenues } from '@app/core/operation/reglements';

/** Answers to letters that the saver has erased in this tab, by their letter: the next one is proposed from them. */
@Injectable({ providedIn: 'root' })
export class ChoixEffaces {
  private readonly flux = new Flux<Record<string, readonly Instruction[]>>('choix-effaces', {});

  /** What the saver placed, without what the employer added. */
  getLignes = (idOpeInd: string) => this.flux.reponses()[idOpeInd] ?? [];

  noter(lettre: Operation) {
    const lignes = getRetenues(lettre).filter(({ origineAvoirs }) => origineAvoirs !== 'ABD');
    this.flux.repondre({ [lettre.idOpeInd]: lignes });
  }
}
