import { Injectable } from '@angular/core';
import { Flux } from '@app/core/flux';
import { type Operation } from '@app/core/operation';
import { type Instruction } from '@app/core/operation/operation.model';
import { getMontantInstruction, getRetenues } from '@app/core/operation/reglements';
import { getReste, getSomme } from '@app/core/utils/money';

interface ChoixEfface {
  /** What the saver chose, without what the employer added. */
  lignes: readonly Instruction[];
  /** What was to be paid out. */
  recu: number;
  /** Of savings that fall due: what was to stay as it is. */
  garde: number;
  /** The saver's days, and those of the employer. */
  jours: number;
  joursAbd: number;
}

const AUCUN: ChoixEfface = { lignes: [], recu: 0, garde: 0, jours: 0, joursAbd: 0 };

/** Answers to letters that the saver has erased in this tab, by their letter: the next one is proposed from them. */
@Injectable({ providedIn: 'root' })
export class ChoixEffaces {
  private readonly flux = new Flux<Record<string, ChoixEfface>>('choix-effaces', {});

  lire = (idOpeInd: string): ChoixEfface => this.flux.reponses()[idOpeInd] ?? AUCUN;

  noter(lettre: Operation) {
    const { specifiqueEcheanceLegale: echue, cetNbJoursSaisi: jours = 0, cetNbJoursAbdSaisi: joursAbd = 0 } = lettre;
    const retenues = getRetenues(lettre).filter(({ origineAvoirs }) => origineAvoirs !== 'ABD');
    // These may tell shares alone.
    const montants = echue ? retenues.map((ligne) => getMontantInstruction(ligne, lettre)) : [];
    const lignes = retenues.map((ligne, i) => ({ ...ligne, montantNet: montants[i] ?? ligne.montantNet }));
    const garde = getReste(Number(echue?.montantSource ?? 0), montants);
    const recu = getSomme((lettre.reglements ?? []).map(({ montant }) => montant));
    this.flux.repondre({ [lettre.idOpeInd]: { lignes, recu, garde, jours, joursAbd } });
    // No order is begun by it: what has to be read first waits for none.
    this.flux.laisser();
  }
}
