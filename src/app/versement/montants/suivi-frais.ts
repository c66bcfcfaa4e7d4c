import { signal } from '@angular/core';
import { type DispositifMetier } from '@app/core/dispositifs/dispositifs-metier';
import { isSplitFixe } from '@app/core/versement/plans';
import { type Observable, type Subscription, switchMap, timer } from 'rxjs';

/** The payment whose fee was asked for. */
export interface DemandeFrais {
  montant: number;
  deductible?: boolean;
}

/** A payment costs something where it can be deducted from the income, or could be, and where an insurer takes it. */
export const isPayant = (plan: DispositifMetier, { montant, deductible }: DemandeFrais) =>
  montant > 0 && (deductible !== undefined || isSplitFixe(plan));

export type FraisVersement = DemandeFrais & ({ etat: 'attente' | 'echec' } | { etat: 'connu'; frais: number });

/** Time that a saver has to go on typing before the fee is asked for. */
const PAUSE = 300;

/** The fee of each plan, as amounts are typed. An answer counts only for the amount that still stands there. */
export class SuiviFrais {
  private readonly etats = signal<Record<string, FraisVersement | undefined>>({});
  private readonly demandes = new Map<string, Subscription>();
  readonly frais = this.etats.asReadonly();

  constructor(private readonly demander: (code: string, demande: DemandeFrais) => Observable<number>) {}

  /** Without a demand the plan has no fee. */
  suivre(code: string, demande?: DemandeFrais) {
    const connu = this.etats()[code];
    if (connu?.montant === demande?.montant && connu?.deductible === demande?.deductible) return;
    this.demandes.get(code)?.unsubscribe();
    if (demande) this.lancer(code, demande);
    else this.noter(code, undefined);
  }

  reessayer(code: string) {
    const { montant, deductible } = this.etats()[code] ?? {};
    if (montant) this.lancer(code, { montant, deductible });
  }

  arreter() {
    for (const demande of this.demandes.values()) demande.unsubscribe();
  }

  private lancer(code: string, demande: DemandeFrais) {
    this.noter(code, { ...demande, etat: 'attente' });
    const reponse$ = timer(PAUSE).pipe(switchMap(() => this.demander(code, demande)));
    const demandee = reponse$.subscribe({
      next: (frais) => this.noter(code, { ...demande, etat: 'connu', frais }),
      error: () => this.noter(code, { ...demande, etat: 'echec' }),
    });
    this.demandes.set(code, demandee);
  }

  private noter(code: string, frais: FraisVersement | undefined) {
    this.etats.update((etats) => ({ ...etats, [code]: frais }));
  }
}
