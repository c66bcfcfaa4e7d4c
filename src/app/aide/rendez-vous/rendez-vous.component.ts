import { Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { rxResource, toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router, RouterLink } from '@angular/router';
import { DispositifsState, NewDispositifRequest } from '@app/core/dispositifs';
import { IndividuState } from '@app/core/individu';
import { type DemiJournee, type RendezVous, RendezVousService } from './rendez-vous.service';
import { getJour, toDateQuery } from '@app/core/utils/dates';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { QuestionsFrequentesComponent } from '@app/shared/messages/questions-frequentes/questions-frequentes.component';
import { TelephoneComponent } from '@app/shared/messages/telephone.component';
import { AttenteComponent } from '@app/shared/page/attente.component';
import { CloneurPermDirective } from '@app/shared/page/cloneur-perm.directive';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { Store } from '@ngxs/store';
import { map, tap } from 'rxjs';
import { type Choix, getCalendrier, isMeme } from './calendrier';
import { AppProvider } from '@app/core/app/app.provider';

const OUVERTS = ['LIEN_ENVOYE', 'EN_ATTENTE', 'UCCE'];

/** When customer service calls back: a half-day is booked, moved or given up. */
@Component({
  selector: 'app-rendez-vous',
  imports: [
    AttenteComponent,
    CloneurPermDirective,
    FormatPipe,
    QuestionsFrequentesComponent,
    RouterLink,
    TelephoneComponent,
    TradComponent,
  ],
  templateUrl: './rendez-vous.component.html',
  styles: `
    .jours {
      display: grid;
      grid-template-columns: repeat(auto-fill, minmax(min(100%, 260px), 1fr));
      gap: var(--e3);
    }
    .jours .boites {
      flex-wrap: nowrap;
    }
    .jours .bouton {
      flex: 1;
      padding: 0 var(--e2);
    }
  `,
  host: { class: 'colonne' },
})
export class RendezVousComponent {
  private readonly service = inject(RendezVousService);
  private readonly store = inject(Store);
  private readonly router = inject(Router);
  private readonly dialogs = inject(Dialogs);
  private readonly app = inject(AppProvider);
  /** A second link may lead to another appointment. */
  private readonly id = toSignal(inject(ActivatedRoute).paramMap.pipe(map((params) => params.get('idRdv')!)), {
    requireSync: true,
  });
  private readonly individu = this.store.selectSignal(IndividuState.individu);
  private readonly plans = this.store.selectSignal(DispositifsState.allDispositifs);

  protected readonly rendezVous = rxResource({
    params: () => this.id(),
    stream: ({ params }) => this.service.getRendezVous(params).pipe(tap((rendezVous) => this.arriver(rendezVous))),
  });
  protected readonly recu = computed(() => (this.rendezVous.hasValue() ? this.rendezVous.value() : undefined));
  protected readonly reserve = computed((): Choix | undefined => {
    const { jourRdv, numeroCreneau = 0 } = this.recu() ?? {};
    return jourRdv ? { jour: getJour(jourRdv), numCreneau: numeroCreneau } : undefined;
  });
  protected readonly disponibilites = rxResource({ stream: () => this.service.getDisponibilites() });
  protected readonly jours = computed(() =>
    this.disponibilites.hasValue() ? getCalendrier(this.disponibilites.value(), this.reserve()) : [],
  );
  protected readonly isComplet = computed(
    () => this.disponibilites.hasValue() && !this.jours().some(({ libres }) => libres.includes(true)),
  );
  protected readonly demi = [0, 1] as const;

  protected readonly choisi = linkedSignal<string, Choix | undefined>({
    source: this.id,
    computation: () => undefined,
  });
  /** Another choice is accepted anew. */
  protected readonly isAccepte = linkedSignal({ source: this.choisi, computation: () => false });
  protected readonly envoi = signal<'' | 'en-cours' | 'pris' | 'echec'>('');

  protected readonly mobile = computed(() => this.individu()?.individuProfilDto.telPortable);
  protected readonly faq = computed(() => {
    if (this.recu()?.priorite !== 'RACHAT') return 'ZARV_WEB';
    if (this.store.selectSnapshot(IndividuState.isMono83)) return 'ZARV_REMB_RC';
    const bloques = (this.plans() ?? []).filter(({ mtBrut, mtBrutDispo }) => mtBrut > mtBrutDispo);
    const hasContrat = bloques.some(({ codeRegroupement }) => codeRegroupement === 'RC');
    const hasPlan = bloques.some(({ codeRegroupement }) => codeRegroupement !== 'RC');
    return hasContrat && hasPlan ? 'ZARV_REMB_VEK_RC' : 'ZARV_REMB_VEK';
  });

  constructor() {
    this.store.dispatch(new NewDispositifRequest()).subscribe({ error: () => undefined });
  }

  /** What is over, or was given up, leads home. */
  private arriver(rendezVous?: RendezVous) {
    if (rendezVous && !OUVERTS.includes(rendezVous.sousStatut)) this.partir('clos');
  }

  protected isChoisi(jour: string, numCreneau: DemiJournee) {
    return isMeme(this.choisi(), { jour, numCreneau });
  }

  protected reserver() {
    const choisi = this.choisi();
    if (!choisi || !this.isAccepte() || this.envoi() === 'en-cours') return;
    this.envoi.set('en-cours');
    const date = toDateQuery(choisi.jour);
    const action = this.reserve() ? 'modifier' : 'enregistrer';
    this.service.reserver(this.id(), { date, numCreneau: choisi.numCreneau, action }).subscribe({
      next: (isPris) => (isPris ? this.partir('reserve') : this.recharger('pris')),
      error: () => this.recharger('echec'),
    });
  }

  protected async annuler() {
    const { ValidationDialogComponent } = await import('@app/shared/dialog/validation-dialog.component');
    const data = {
      title: 'callBack#ui.page.callBack.modal.titre_supprimer',
      text: 'callBack#ui.page.callBack.modal.supprimer',
      confirm: 'callBack#ui.page.callBack.modal.confirmer_supprimer',
      cancel: 'callBack#ui.page.callBack.modal.garder',
    };
    if (!(await this.dialogs.open(ValidationDialogComponent, { data }))) return;
    this.envoi.set('en-cours');
    this.service.annuler(this.id()).subscribe({
      next: () => this.partir('annule'),
      error: () => this.recharger('echec'),
    });
  }

  /** What is shown afterwards is what the back end holds. */
  private recharger(envoi: 'pris' | 'echec') {
    this.envoi.set(envoi);
    this.choisi.set(undefined);
    this.rendezVous.reload();
    this.disponibilites.reload();
  }

  private partir(message: 'reserve' | 'annule' | 'clos') {
    this.app.showSnackBar({ message: `callBack#ui.page.callBack.fin.${message}`, opts: { duration: 6000 } });
    this.router.navigateByUrl('/dashboard', { replaceUrl: true });
  }

  protected async ouvrirConditions() {
    const { ConditionsDialogComponent } = await import('./conditions-dialog.component');
    this.dialogs.open(ConditionsDialogComponent, { panelClass: ['mat-vek-dialog', 'mat-fullscreen-modal'] });
  }
}
