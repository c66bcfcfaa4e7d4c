/*
 * Shows the received or sent messages page by page and handles what follows from opening one.
 * `boite` and `page` make up the request, so the resource loads again when either changes.
 * `ouvrir` waits for the dialog and then acts in a fixed order: it reloads the list if no message
 * came, deletes if asked to, and proposes the survey last. What was opened is kept in `lus`,
 * beside the list, so reading a message needs no reload.
 */
import { Component, DestroyRef, inject, linkedSignal, signal } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { type Boite, type Message } from './messagerie.model';
import { getDateMessage } from './messages';
import { MessagerieService } from './messagerie.service';
import { ReponsesNonLuesRequest } from '@app/core/alerte';
import { EntrepriseState } from '@app/core/entreprise';
import { Envois, siFait } from '@app/core/envoi';
import { AuthState, hasDroit } from '@app/core/security';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { TelephoneComponent } from '@app/shared/messages/telephone.component';
import { AttenteComponent } from '@app/shared/page/attente.component';
import { IconeComponent } from '@app/shared/page/icone.component';
import { TradComponent, TranslatePipe } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { Store } from '@ngxs/store';
import { map } from 'rxjs';
import { PagesComponent } from '../pages.component';
import { EcrireComponent } from './ecrire.component';
import { AppProvider } from '@app/core/app/app.provider';
import { Presence } from '@app/core/app/presence.service';

/** The messages between the saver and customer service. */
@Component({
  selector: 'app-messagerie',
  imports: [
    AttenteComponent,
    EcrireComponent,
    FormatPipe,
    IconeComponent,
    PagesComponent,
    TelephoneComponent,
    TradComponent,
    TranslatePipe,
  ],
  templateUrl: './messagerie.component.html',
  host: { class: 'colonne' },
})
export class MessagerieComponent {
  private readonly messagerie = inject(MessagerieService);
  private readonly envois = inject(Envois);
  private readonly app = inject(AppProvider);
  private readonly dialogs = inject(Dialogs);
  private readonly store = inject(Store);
  private readonly destroyRef = inject(DestroyRef);
  private readonly presence = inject(Presence);
  /**
   * A field, because the template can reach only members of the class.
   */
  protected readonly getDate = getDateMessage;
  protected readonly boites: { boite: Boite; key: string }[] = [
    { boite: 'received', key: 'customer-service#component.customer-service.messagerie.received-messages' },
    { boite: 'sent', key: 'customer-service#component.customer-service.messagerie.sent-messages' },
  ];

  protected readonly hasMessagerie = this.store.selectSignal(EntrepriseState.hasMessagerie);
  protected readonly boite = signal<Boite>('received');
  /**
   * Goes back to the first page whenever the box changes, as a position in one box means nothing
   * in the other. Within a box it can still be set.
   */
  protected readonly page = linkedSignal({ source: this.boite, computation: () => 0 });
  protected readonly messages = rxResource({
    // Pages count from 0 here and from 1 in the request: `page` 0 asks for page 1. Without
    // `hasMessagerie` the params are undefined and nothing is requested.
    params: () => (this.hasMessagerie() ? { boite: this.boite(), page: this.page() + 1 } : undefined),
    stream: ({ params }) => this.messagerie.getMessages(params.boite, params.page),
  });
  /** Opened on this page, by id. */
  protected readonly lus = signal<string[]>([]);

  constructor() {
    this.app.setTc_vars({ name: 'messagerie', chapter1: 'contact', level2: 5 });
  }

  /** Shows the sent messages to savers who don't know whether theirs has left. */
  protected readonly relireEnvoyes = () => {
    // Nothing to do while the received messages are shown: changing to the sent ones loads them
    // anyway.
    if (this.boite() === 'sent') this.messages.reload();
  };

  /** The box anew, from its first page. */
  protected ouvrirBoite(boite: Boite) {
    // Setting a signal to the value it already has triggers nothing, so the first page of the
    // current box needs an explicit reload. From `page` 2 of the same box, the change to 0 below
    // is enough.
    if (boite === this.boite() && this.page() === 0) this.messages.reload();
    this.boite.set(boite);
    this.page.set(0);
  }

  protected async ouvrir({ activityid, boite }: Message) {
    const dialog = import('./message-dialog.component').then((m) => m.MessageDialogComponent);
    const ref = { activityid, boite };
    // Filled by `recu` while the dialog is open and read after it has closed. Still undefined
    // then, the message didn't arrive or is gone.
    let message: Message | undefined;
    const isASupprimer = await this.dialogs.open<boolean>(dialog, {
      panelClass: ['mat-vek-dialog', 'mat-fullscreen-modal'],
      data: {
        ref,
        boite: this.boite(),
        recu: (recu?: Message) => {
          // Kept before the advisor is sorted out, so that the steps after the dialog know the
          // message in that case too.
          message = recu;
          // An advisor reads, and the message stays new for the saver.
          if (this.store.selectSnapshot(AuthState.isAgentCloneur)) return;
          this.lus.update((lus) => [...lus, activityid]);
          // A failure is swallowed here: the message can be read without this refresh, and an
          // error without a handler would be reported as unhandled.
          this.store.dispatch(new ReponsesNonLuesRequest()).subscribe({ error: () => undefined });
        },
      },
    });
    // The list may still show a message that no longer exists.
    if (!message) this.messages.reload();
    // Works with `ref`, which is there even when the message never arrived.
    if (isASupprimer) await this.supprimer(ref);
    // `isRead` tells how the message was when it was loaded: one that had been read before brings
    // no survey.
    if (message && !message.isRead) await this.proposerEnquete(message);
  }

  private async supprimer(ref: Pick<Message, 'activityid' | 'boite'>) {
    // `chercher` looks for the message itself: if `getMessage` finds none, the deletion counts as
    // done.
    const issue = await this.envois.envoyer({
      envoyer: () => this.messagerie.supprimer(ref),
      chercher: siFait(() => this.messagerie.getMessage(ref).pipe(map((message) => !message))),
      lieu: '/customerService/mailbox',
    });
    // Without an issue there is nothing to tell, and the list stays as it is.
    if (!issue) return;
    // Turns the outcome into the end of a text key: `inconnu` becomes `maybe-deleted` and so
    // `msg-maybe-deleted`.
    const fin = ({ accepte: 'deleted', refuse: 'not-deleted', inconnu: 'maybe-deleted' } as const)[issue.etat];
    this.app.showSnackBar({
      message: `customer-service#component.customer-service.messagerie.msg-${fin}`,
      opts: issue.etat === 'accepte' ? { duration: 3000, isFait: true } : {},
    });
    // Done whatever the outcome: after `inconnu`, the fresh list can show whether the message is
    // still there.
    this.ouvrirBoite(this.boite());
  }

  /** Asks how good the answer was, where a survey runs. It is no loss when it can't. */
  private async proposerEnquete(message: Message) {
    const session = this.store.selectSnapshot(AuthState.authentication);
    // The saver may have left the page while the dialog was open or the deletion was running; no
    // survey follows them.
    if (this.destroyRef.destroyed || !hasDroit(session, 'enquete.repondre')) return;
    try {
      const enquete = await this.presence.attendre(this.messagerie.getEnqueteEnCours());
      // The place for the answers is created only once a survey is known to run, so none is
      // created in vain. That is why the two calls follow each other and don't run side by side.
      const reponse = enquete && (await this.presence.attendre(this.messagerie.creerReponse(message)));
      // Who has gone on to something else meanwhile is not asked.
      if (!reponse || this.dialogs.isOpen()) return;
      const dialog = import('./enquete-dialog.component').then((m) => m.EnqueteDialogComponent);
      // The dialog needs both values: `enquete` to fetch the questions and `reponse` to send the
      // answers.
      await this.dialogs.open(dialog, { data: { enquete, reponse }, disableClose: true });
    } catch {
      return;
    }
  }
}
