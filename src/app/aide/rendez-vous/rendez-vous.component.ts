/*
 * Lets the saver book, move or cancel the half-day of a call. The id in the route loads the
 * appointment, and its booked half together with the availabilities makes the calendar. Booking
 * and cancelling both go through envoyer, which differs only in the request and in the check that
 * tells whether it took hold. Success leaves for the dashboard; a refusal or an unknown outcome
 * shows a text and loads both resources again.
 */
import { Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { rxResource, toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router, RouterLink } from '@angular/router';
import { DispositifsState, NewDispositifRequest } from '@app/core/dispositifs';
import { Envois, getRaison, siFait } from '@app/core/envoi';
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
import { LexivoProvider } from '@vek/texts';
import { map, type Observable, tap } from 'rxjs';
import { type ChoixCreneau, getCalendrier, isMeme } from './calendrier';
import { AppProvider } from '@app/core/app/app.provider';

/**
 * Any status outside these three counts as closed: arriver then leaves the page, and a
 * cancellation counts as done. A new open status has to be added here.
 */
const isOuvert = ({ sousStatut }: RendezVous) => ['LIEN_ENVOYE', 'EN_ATTENTE', 'UCCE'].includes(sousStatut);

/** The half-day that is booked. */
const getReserve = ({ jourRdv, numeroCreneau = 0 }: Partial<RendezVous> = {}): ChoixCreneau | undefined =>
  jourRdv ? { jour: getJour(jourRdv), numCreneau: numeroCreneau } : undefined;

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
  private readonly envois = inject(Envois);
  private readonly store = inject(Store);
  private readonly router = inject(Router);
  private readonly dialogs = inject(Dialogs);
  private readonly app = inject(AppProvider);
  private readonly lexivo = inject(LexivoProvider);
  private readonly format = inject(FormatPipe);
  /** A second link may lead to another appointment. */
  private readonly id = toSignal(inject(ActivatedRoute).paramMap.pipe(map((params) => params.get('idRdv')!)), {
    requireSync: true,
  });
  private readonly individu = this.store.selectSignal(IndividuState.individu);
  private readonly plans = this.store.selectSignal(DispositifsState.allDispositifs);

  /**
   * The tap runs on each load, so a reload that finds the appointment closed leaves the page too.
   */
  protected readonly rendezVous = rxResource({
    params: () => this.id(),
    stream: ({ params }) => this.service.getRendezVous(params).pipe(tap((rendezVous) => this.arriver(rendezVous))),
  });
  /**
   * Undefined while loading, after a failure and for an unknown appointment.
   */
  protected readonly recu = computed(() => (this.rendezVous.hasValue() ? this.rendezVous.value() : undefined));
  protected readonly reserve = computed(() => getReserve(this.recu()));
  protected readonly disponibilites = rxResource({ stream: () => this.service.getDisponibilites() });
  /**
   * Depends on both resources: when the appointment arrives after the availabilities, the days are
   * worked out again and its booked half stops being free.
   */
  protected readonly jours = computed(() =>
    this.disponibilites.hasValue() ? getCalendrier(this.disponibilites.value(), this.reserve()) : [],
  );
  /**
   * Waits for the availabilities, so that loading does not pass for fully booked. An empty list
   * counts as full, and so does one whose last free half is the saver's own.
   */
  protected readonly isComplet = computed(
    () => this.disponibilites.hasValue() && !this.jours().some(({ libres }) => libres.includes(true)),
  );
  protected readonly demi = [0, 1] as const;

  protected readonly choisi = linkedSignal<string, ChoixCreneau | undefined>({
    source: this.id,
    // The choice is dropped when the id changes, as the component may stay in place for another
    // appointment.
    computation: () => undefined,
  });
  /** The consent belongs to one choice. */
  protected readonly isAccepte = linkedSignal({ source: this.choisi, computation: () => false });
  protected readonly pending = signal(false);
  /** Why nothing has changed, or may not have: the key of a text, and the reason that the back end gives. */
  protected readonly echec = signal<{ texte: string; raison?: string } | undefined>(undefined);

  protected readonly mobile = computed(() => this.individu()?.individuProfilDto.telPortable);
  /**
   * A plan counts as blocked when part of its amount is not available, such as mtBrut 1000 with
   * mtBrutDispo 800. Blocked contracts and other plans together give ZARV_REMB_VEK_RC; one kind
   * alone, or none, gives ZARV_REMB_VEK. Until the plans arrive, none is blocked. isMono83 is read
   * as a snapshot, so its change alone does not update the result.
   */
  protected readonly faq = computed(() => {
    if (this.recu()?.priorite !== 'RACHAT') return 'ZARV_WEB';
    if (this.store.selectSnapshot(IndividuState.isMono83)) return 'ZARV_REMB_RC';
    const bloques = (this.plans() ?? []).filter(({ mtBrut, mtBrutDispo }) => mtBrut > mtBrutDispo);
    const hasContrat = bloques.some(({ isContrat }) => isContrat);
    const hasPlan = bloques.some(({ isContrat }) => !isContrat);
    return hasContrat && hasPlan ? 'ZARV_REMB_VEK_RC' : 'ZARV_REMB_VEK';
  });

  constructor() {
    // Asks for the plans that faq looks at. A failure is ignored, as booking does not depend on
    // them.
    this.store.dispatch(new NewDispositifRequest()).subscribe({ error: () => undefined });
  }

  /** A past or cancelled appointment leads home. */
  private arriver(rendezVous?: RendezVous) {
    // An unknown appointment does not lead home; it stays undefined.
    if (rendezVous && !isOuvert(rendezVous)) this.partir('clos');
  }

  protected isChoisi(jour: string, numCreneau: DemiJournee) {
    return isMeme(this.choisi(), { jour, numCreneau });
  }

  protected async reserver() {
    const choisi = this.choisi();
    if (!choisi || !this.isAccepte() || this.pending()) return;
    const date = toDateQuery(choisi.jour);
    // A half that is already booked makes this a move, otherwise it is a first booking.
    const action = this.reserve() ? 'modifier' : 'enregistrer';
    // The last function judges an appointment read afresh: the booking took hold if it is open and
    // holds exactly the chosen half.
    await this.envoyer(
      choisi,
      (id) => this.service.reserver(id, { date, numCreneau: choisi.numCreneau, action }),
      (rendezVous) => !!rendezVous && isOuvert(rendezVous) && isMeme(getReserve(rendezVous), choisi),
    );
  }

  protected async annuler({ jour, numCreneau }: ChoixCreneau) {
    const dialog = import('@app/shared/dialog/validation-dialog.component').then((m) => m.ValidationDialogComponent);
    const data = {
      title: 'callBack#ui.page.callBack.modal.titre_supprimer',
      text: `callBack#ui.page.callBack.modal.supprimer_${numCreneau}`,
      interpolation: { jour: this.format.transform(jour, 'date', 'fullDate') },
      confirm: 'callBack#ui.page.callBack.modal.confirmer_supprimer',
      cancel: 'callBack#ui.page.callBack.modal.garder',
    };
    if (!(await this.dialogs.open(dialog, { data }))) return;
    // Here an appointment that is gone counts as cancelled, just like one that is closed.
    await this.envoyer(
      'annule',
      (id) => this.service.annuler(id),
      (rendezVous) => !rendezVous || !isOuvert(rendezVous),
    );
  }

  private async envoyer(
    fin: ChoixCreneau | 'annule',
    envoyer: (id: string) => Observable<unknown>,
    isFait: (rendezVous?: RendezVous) => boolean,
  ) {
    // Kept for the whole sending: the route may change during the wait, and the request and the
    // check have to concern the same appointment.
    const id = this.id();
    this.pending.set(true);
    this.echec.set(undefined);
    const issue = await this.envois.envoyer({
      envoyer: () => envoyer(id),
      chercher: siFait(() => this.service.getRendezVous(id).pipe(map(isFait))),
      lieu: `/rendez-vous/${id}`,
    });
    // pending stays true here, so nothing more can be sent while the page is being left.
    if (issue?.etat === 'accepte') return this.partir(fin);
    this.pending.set(false);
    // Without an outcome the page becomes usable again, with the choice kept and no text shown.
    if (!issue) return;
    const raison = issue.etat === 'refuse' ? getRaison(issue.refus) : '';
    // A booking refused without a reason is reported as a half-day taken meanwhile, the case for
    // which RendezVousService.reserver throws a bare 422. A cancellation, or a refusal with a
    // reason, gets the general text.
    const isPris = fin !== 'annule' && !raison;
    if (issue.etat === 'inconnu') this.echec.set({ texte: 'callBack#ui.page.callBack.erreur_inconnu' });
    else
      this.echec.set({ texte: isPris ? 'callBack#ui.page.callBack.erreur_pris' : 'ui.component.envoi.refus', raison });
    // From now on the page shows the appointment of the back end.
    this.choisi.set(undefined);
    // The calendar is made from both answers, so both are fetched again. The choice was dropped
    // first, and the consent with it, since that half may no longer be free.
    this.rendezVous.reload();
    this.disponibilites.reload();
  }

  /** The day of a call has no time limit. */
  private partir(fin: ChoixCreneau | 'annule' | 'clos') {
    const isReserve = typeof fin === 'object';
    // An afternoon without a mobile number gives "reserve_sans_mobile_1"; "annule" and "clos" are
    // used as they are.
    const cas = isReserve ? (`reserve${this.mobile() ? '' : '_sans_mobile'}_${fin.numCreneau}` as const) : fin;
    const message = this.lexivo.translateKey(`callBack#ui.page.callBack.fin.${cas}`, {
      jour: this.format.transform(isReserve ? fin.jour : undefined, 'date', 'fullDate'),
      mobile: this.format.transform(this.mobile(), 'telephone'),
    });
    this.app.showSnackBar({ message, opts: { duration: isReserve ? 0 : 6000, isFait: true } });
    // Replaces the entry in the history, so going back does not return to an appointment that is
    // settled.
    this.router.navigateByUrl('/dashboard', { replaceUrl: true });
  }

  protected ouvrirConditions() {
    const dialog = import('./conditions-dialog.component').then((m) => m.ConditionsDialogComponent);
    this.dialogs.open(dialog, { panelClass: ['mat-vek-dialog', 'mat-fullscreen-modal'] });
  }
}
