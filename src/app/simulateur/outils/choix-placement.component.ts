import { Component, computed, inject, signal } from '@angular/core';
import { RouterLink } from '@angular/router';
import { ApresChangement } from '@app/core/app/apres-changement';
import { DispositifsState, GetProjetsDivepRequest, NewDispositifRequest } from '@app/core/dispositifs';
import { type AbonnementConseil, DivepService, getAbonnements } from '@app/core/divep';
import { TemplateService } from '@app/core/template';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { type Validation, ValidationDialogComponent } from '@app/shared/dialog/validation-dialog.component';
import { CloneurPermDirective } from '@app/shared/page/cloneur-perm.directive';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { Store } from '@ngxs/store';
import { catchError, finalize, switchMap, tap } from 'rxjs';

/** How to choose where to invest, and the plans on which the saver is advised. */
@Component({
  selector: 'app-choix-placement',
  imports: [CloneurPermDirective, FormatPipe, RouterLink, TradComponent],
  templateUrl: './choix-placement.component.html',
  host: { class: 'colonne' },
})
export class ChoixPlacementComponent {
  private readonly store = inject(Store);
  private readonly dialogs = inject(Dialogs);
  private readonly divep = inject(DivepService);
  private readonly apresChangement = inject(ApresChangement);
  protected readonly guide = inject(TemplateService).getAddress('choix_placement_pdf');

  private readonly cartes = this.store.selectSignal(DispositifsState.getCartes);
  private readonly projets = this.store.selectSignal(DispositifsState.dispositifsDivep);
  private readonly arretes = signal<string[]>([]);
  protected readonly abonnements = computed(() =>
    getAbonnements(this.cartes() ?? [], this.projets() ?? []).filter(
      ({ idDispositif }) => !this.arretes().includes(idDispositif),
    ),
  );
  protected readonly pending = signal(false);
  /** What came of the last stop, and of which plan. */
  protected readonly sort = signal<{ type: 'succes' | 'erreur'; plan: string } | undefined>(undefined);

  constructor() {
    // The help is there without them.
    this.store
      .dispatch(new GetProjetsDivepRequest())
      .pipe(switchMap(() => this.store.dispatch(new NewDispositifRequest())))
      .subscribe({ error: () => undefined });
  }

  protected async arreter({ idDispositif, plan }: AbonnementConseil) {
    const data: Validation = {
      title: 'mes-outils#ui.page.mes_outils.choix_placement.arret.titre',
      text: 'mes-outils#ui.page.mes_outils.choix_placement.arret.texte',
      interpolation: { plan },
      confirm: 'mes-outils#ui.page.mes_outils.choix_placement.arret.confirmer',
    };
    if (this.pending() || !(await this.dialogs.open<boolean, Validation>(ValidationDialogComponent, { data }))) return;
    this.pending.set(true);
    this.sort.set(undefined);
    this.divep
      .arreter(idDispositif)
      .pipe(
        catchError((error) => this.verifier(idDispositif, error)),
        finalize(() => this.pending.set(false)),
      )
      .subscribe({
        error: () => this.sort.set({ type: 'erreur', plan }),
        complete: () => {
          this.arretes.update((arretes) => [...arretes, idDispositif]);
          this.sort.set({ type: 'succes', plan });
          this.apresChangement.recharger('conseil', 'dossier');
        },
      });
  }

  /** The answer may have been lost on its way: whether the advice has ended says the list. */
  private verifier(idDispositif: string, error: unknown) {
    return this.store.dispatch(new GetProjetsDivepRequest(true)).pipe(
      tap(() => {
        if (this.abonnements().some((abonnement) => abonnement.idDispositif === idDispositif)) throw error;
      }),
    );
  }
}
