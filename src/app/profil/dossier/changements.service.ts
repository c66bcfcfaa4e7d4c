import { type ComponentType } from '@angular/cdk/portal';
import { inject, Injectable, signal } from '@angular/core';
import { Router } from '@angular/router';
import { AppProvider } from '@app/core/app/app.provider';
import { type Envoi, Envois } from '@app/core/envoi';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { type ChangementDossier, DossierService } from '@app/shared/identite/dossier.service';

const ECHEC = 'profil#ui.page.profil.suite.echec';
/** What a refused consent says. */
export const ECHEC_ACCORD = 'simulateur#ui.page.simulateur_retraite.main_page.toast_message';

/** The saver's documents, by pack, and the bundle in which they were sent. */
export interface PapiersChoisis {
  choisis: Record<string, readonly File[]>;
  idLotUpload?: string;
  /** The saver left the form: what was typed waits for its next opening. */
  isQuitte?: boolean;
}

/**
 * How a page of the profile changes the saver's record, and what came of it. A page provides it for itself, and shows
 * `<app-suite-changement />`.
 */
@Injectable()
export class ChangementsService {
  private readonly app = inject(AppProvider);
  private readonly dialogs = inject(Dialogs);
  private readonly dossier = inject(DossierService);
  private readonly envois = inject(Envois);
  private readonly lieu = inject(Router).url.split('?')[0];

  readonly pending = signal(false);
  /** The outcome of the last change, as the end of a key. */
  readonly suite = signal<'' | 'accepte' | 'inconnu' | 'echec' | 'annule' | 'trop_tard' | 'preleve' | 'deja'>('');
  /** The box whose change was stored last. */
  readonly enregistre = signal('');
  /** What a refused change says, as a translation key. */
  readonly echec = signal(ECHEC);

  /** What was typed, by the name of the change, until one is accepted. */
  private readonly saisies = new Map<string, unknown>();

  /** `formulaire` is a dialog that opens with a `Reprise` and closes with what was typed. */
  async changer<S extends { papiers: PapiersChoisis }>({
    formulaire,
    ...changement
  }: Omit<ChangementDossier<S>, 'saisir'> & { formulaire: ComponentType<unknown> }): Promise<void> {
    this.suite.set('');
    const { nom } = changement;
    const saisir: ChangementDossier<S>['saisir'] = async (reprise) => {
      this.tag(nom, 'formulaire_modification');
      const data = { saisie: this.saisies.get(nom), ...reprise };
      // Why it came back stands above the fields: the first one would move it out of sight.
      const autoFocus = reprise.erreur ? 'first-heading' : 'first-tabbable';
      const saisie = await this.dialogs.open<S>(formulaire, { data, disableClose: true, autoFocus });
      if (saisie) this.saisies.set(nom, saisie);
      return saisie?.papiers.isQuitte ? undefined : saisie;
    };
    const issue = await this.dossier.changer({ ...changement, saisir }, this.pending);
    if (issue?.etat === 'accepte') this.saisies.delete(nom);
    // Why it was refused stood in the form.
    if (issue && issue.etat !== 'refuse') this.suite.set(issue.etat);
  }

  /** A change that nothing has to prove; of a box, with its name. Answers whether it was accepted while the page is open. */
  async appliquer(envoi: Envoi<unknown>, echec = ECHEC, nom = ''): Promise<boolean> {
    if (this.pending()) return false;
    this.suite.set('');
    this.enregistre.set('');
    this.echec.set(echec);
    this.pending.set(true);
    const issue = await this.envois.envoyer({ lieu: this.lieu, ...envoi });
    this.pending.set(false);
    if (issue?.etat === 'accepte') this.enregistre.set(nom);
    else if (issue) this.suite.set(issue.etat === 'refuse' ? 'echec' : 'inconnu');
    return issue?.etat === 'accepte';
  }

  /** Gives up an open request. */
  async annuler(idDemande: string): Promise<void> {
    this.suite.set('');
    this.suite.set(await this.dossier.annuler(idDemande, this.lieu, this.pending));
  }

  tag(name: string, chapter2?: string) {
    this.app.setTc_vars({
      name,
      chapter1: chapter2 ? 'modifier' : 'consulter',
      ...(chapter2 && { chapter2 }),
      level2: 3,
    });
  }
}
