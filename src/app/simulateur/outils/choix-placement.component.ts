import { Component, computed, inject, signal, viewChild } from '@angular/core';
import { RouterLink } from '@angular/router';
import { ApresChangement } from '@app/core/app/apres-changement';
import { DispositifsState, GetProjetsDivepRequest, NewDispositifRequest } from '@app/core/dispositifs';
import { type AbonnementConseil, DivepService, getAbonnements } from '@app/core/divep';
import { Envois, getRaison, type Issue, siFait } from '@app/core/envoi';
import { isAnnulable } from '@app/core/operation';
import { TemplateService } from '@app/core/template';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { type Validation, ValidationDialogComponent } from '@app/shared/dialog/validation-dialog.component';
import { InconnusComponent } from '@app/shared/messages/inconnus.component';
import { CloneurPermDirective } from '@app/shared/page/cloneur-perm.directive';
import { TradComponent } from '@app/shared/texte';
import { OrdresEnRouteComponent } from '@app/shared/operation/ordres-en-route.component';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { environment } from '@env';
import { Store } from '@ngxs/store';
import { map, type Observable, switchMap } from 'rxjs';

/** The ends of the texts that tell of orders under way. */
const EN_MOUVEMENT = '_en_mouvement';
const ANNULABLE = '_annulable';

/** How to choose where to invest, and the plans on which the saver is advised. */
@Component({
  selector: 'app-choix-placement',
  imports: [CloneurPermDirective, FormatPipe, InconnusComponent, OrdresEnRouteComponent, RouterLink, TradComponent],
  templateUrl: './choix-placement.component.html',
  host: { class: 'colonne' },
})
export class ChoixPlacementComponent {
  private readonly store = inject(Store);
  private readonly dialogs = inject(Dialogs);
  private readonly envois = inject(Envois);
  private readonly divep = inject(DivepService);
  private readonly apresChangement = inject(ApresChangement);
  protected readonly illustration = `${environment.path.image}lying-sofa.svg`;
  protected readonly guide = inject(TemplateService).getAddress('choix_placement_pdf');

  private readonly cartes = this.store.selectSignal(DispositifsState.getCartes);
  private readonly projets = this.store.selectSignal(DispositifsState.dispositifsDivep);
  /** Which plans are advised could not be loaded. */
  protected readonly isInconnu = signal(false);
  private readonly arretes = signal<string[]>([]);
  protected readonly abonnements = computed(() =>
    getAbonnements(this.cartes() ?? [], this.projets() ?? []).filter(
      ({ idDispositif }) => !this.arretes().includes(idDispositif),
    ),
  );
  /** An order that stopping the advice leaves as it is can be taken back here. */
  protected readonly isEnMouvement = computed(
    () => !!this.sort()?.suite || this.abonnements().some((abonnement) => abonnement.isEnMouvement),
  );
  private readonly enRoute = viewChild(OrdresEnRouteComponent);
  protected readonly pending = signal(false);
  /** The outcome of the last stop, with its plan. `suite`: its texts tell of orders that go on, `ordres` how many. */
  protected readonly sort = signal<
    | {
        etat: Issue<unknown>['etat'];
        suite: string;
        plan: string;
        raison: string;
        idDispositif: string;
        ordres: number;
      }
    | undefined
  >(undefined);
  /** An order that could be taken back below may be gone by now. */
  protected readonly suite = computed(() => {
    const { suite = '', idDispositif = '', ordres = 0 } = this.sort() ?? {};
    const restants = this.getOrdres(idDispositif);
    if (suite !== ANNULABLE || !restants || restants.length === ordres) return suite;
    return restants.length ? EN_MOUVEMENT : '';
  });

  constructor() {
    this.load();
  }

  /** The help is there without them. */
  protected load() {
    this.store
      .dispatch(new GetProjetsDivepRequest())
      .pipe(switchMap(() => this.store.dispatch(new NewDispositifRequest())))
      .subscribe({ next: () => this.isInconnu.set(false), error: () => this.isInconnu.set(true) });
  }

  protected async arreter({ idDispositif, plan, isEnMouvement }: AbonnementConseil) {
    const suite = isEnMouvement ? EN_MOUVEMENT : '';
    const ordres = this.getOrdres(idDispositif) ?? [];
    // All that goes on in the plan can be taken back in the list on this page.
    const annulable = isEnMouvement && ordres.length && ordres.every(Boolean) ? ANNULABLE : suite;
    const data: Validation = {
      title: 'mes-outils#ui.page.mes_outils.choix_placement.arret.titre',
      text: 'mes-outils#ui.page.mes_outils.choix_placement.arret.texte' + annulable,
      interpolation: { plan },
      confirm: 'mes-outils#ui.page.mes_outils.choix_placement.arret.confirmer',
    };
    if (this.pending() || !(await this.dialogs.open<boolean, Validation>(ValidationDialogComponent, { data }))) return;
    this.pending.set(true);
    this.sort.set(undefined);
    const issue = await this.envois.envoyer({
      envoyer: () => this.divep.arreter(idDispositif),
      chercher: siFait(() => this.isArrete(idDispositif)),
      change: 'conseil',
      lieu: '/mes-outils/choix-placement',
    });
    this.pending.set(false);
    if (issue?.etat === 'accepte') {
      this.arretes.update((arretes) => [...arretes, idDispositif]);
      this.apresChangement.reload('dossier');
    }
    const raison = issue?.etat === 'refuse' ? getRaison(issue.refus) : '';
    const dite = issue?.etat === 'accepte' ? annulable : suite;
    if (issue) {
      this.sort.set({ etat: issue.etat, suite: dite, plan, raison, idDispositif, ordres: ordres.length });
    }
  }

  /** For each order under way in the plan, whether it can be taken back. */
  private getOrdres(idDispositif: string): boolean[] | undefined {
    return this.enRoute()
      ?.enCours()
      ?.suivis.flatMap((suivi) => {
        if (!suivi.detail || !('operation' in suivi.detail)) return [];
        const { operation } = suivi.detail;
        const isSienne = operation.instructions?.some((ligne) => ligne.idDispositif === idDispositif);
        return isSienne ? isAnnulable(operation, suivi) : [];
      });
  }

  private isArrete(idDispositif: string): Observable<boolean> {
    return this.store
      .dispatch(new GetProjetsDivepRequest(true))
      .pipe(map(() => !this.abonnements().some((abonnement) => abonnement.idDispositif === idDispositif)));
  }
}
