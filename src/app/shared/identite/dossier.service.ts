import { inject, Injectable, type TemplateRef, type WritableSignal } from '@angular/core';
import { Router } from '@angular/router';
import { AppProvider } from '@app/core/app/app.provider';
import { Presence } from '@app/core/app/presence.service';
import {
  type Demande,
  DemandesService,
  DemandesState,
  getDroitAnnulation,
  getRefusAnnulation,
  getTexteAnnulation,
  isPourCompte,
} from '@app/core/demandes';
import { Envois, getRaison, type Issue } from '@app/core/envoi';
import { type Texte } from '@app/core/flux';
import { IndividuState, type OperationCode } from '@app/core/individu';
import { getCompte } from '@app/core/individu/comptes';
import { type EnvoiDossier } from '@app/core/individu/individu.provider';
import { attendReponse, getChequesPartis, OperationService } from '@app/core/operation';
import { optionnel } from '@app/core/utils/optionnel';
import { Store } from '@ngxs/store';
import { forkJoin } from 'rxjs';
import { Dialogs } from '../dialog/dialogs';
import { type Validation, ValidationDialogComponent } from '../dialog/validation-dialog.component';
import { SecurisationService } from '../flux/securisation/securisation.service';
import { FormatPipe } from '../texte/format.pipe';
import { direCompteEnRoute, getComptesEnRoute } from './iban/comptes-en-route';

/** The state of a form that opens again: its fields, and why it came back. */
export interface Reprise<S> {
  saisie?: S;
  /** `double`: nobody knows, and a second one would stand beside it. */
  erreur?: 'refuse' | 'inconnu' | 'double' | 'non_envoye';
  /** The back end's reason for a refusal. */
  raison?: string;
  /** The change was sent, and its documents with it: the next one brings its own. */
  isParti?: boolean;
}

export interface ChangementDossier<S> {
  /** The name of the change in the figures of use. */
  nom: string;
  /** Asks for it, and answers nothing when the saver gives it up. */
  saisir: (reprise: Reprise<S>) => Promise<S | undefined>;
  /** A second one does not take the place of the first. */
  peutDoubler?: boolean;
  /** Without a code, nothing has to be proved. */
  code?: OperationCode;
  /** Nothing when it has become needless. */
  preparer: (saisie: S) => EnvoiDossier | Promise<EnvoiDossier | undefined>;
  /** Shows the change that is being confirmed. */
  apercu?: (saisie: S) => TemplateRef<unknown>;
}

/** How savers change what opens a request: form, proof, sending; and how they give the request up. */
@Injectable({ providedIn: 'root' })
export class DossierService {
  private readonly app = inject(AppProvider);
  private readonly store = inject(Store);
  private readonly router = inject(Router);
  private readonly dialogs = inject(Dialogs);
  private readonly securisation = inject(SecurisationService);
  private readonly demandes = inject(DemandesService);
  private readonly envois = inject(Envois);
  private readonly presence = inject(Presence);
  private readonly operations = inject(OperationService);
  private readonly format = inject(FormatPipe);

  /**
   * Asks for a change, its proof, and sends it. After a refusal or without an answer the form comes back as it was
   * left: a change that is sent again is the newer one, which holds. `pending` tells while it is on its way. Answers
   * the outcome of the last change that was sent while the page is open.
   */
  async changer<S>(
    { nom, saisir, code, preparer, apercu, peutDoubler }: ChangementDossier<S>,
    pending: WritableSignal<boolean>,
  ): Promise<Issue<unknown> | undefined> {
    if (pending() || this.securisation.isEnCours()) return undefined;
    const { url } = this.router;
    const page = this.presence.page();
    const tag = (chapter2: string) => this.app.setTc_vars({ name: nom, chapter1: 'modifier', chapter2, level2: 3 });
    let reprise: Reprise<S> = {};
    let issue: Issue<unknown> | undefined;
    while (this.router.url === url && issue?.etat !== 'accepte') {
      const saisie = await saisir(reprise);
      if (!saisie) return issue;
      reprise = { saisie };
      pending.set(true);
      try {
        const preparation = Promise.resolve(preparer(saisie));
        await preparation.catch(() => undefined);
        if (await this.presence.isQuittee(page)) return void this.envois.quitter(url);
        const envoi = await preparation;
        if (!envoi) return issue;
        if (code) tag('formulaire_confirmation');
        const suite = code
          ? await this.securisation.securiser(code, envoi.envoyer, apercu?.(saisie), envoi)
          : await this.envois.envoyer({ ...envoi, envoyer: () => envoi.envoyer() });
        // Only from the code there is a way back to the form: this page was left, though it may be open again.
        if (!suite && !code) return issue;
        issue = suite ?? issue;
        if (!suite || suite.etat === 'accepte') continue;
        const raison = suite.etat === 'refuse' ? getRaison(suite.refus) : '';
        const erreur = suite.etat === 'inconnu' && peutDoubler ? 'double' : suite.etat;
        reprise = { saisie, erreur, raison, isParti: true };
      } catch {
        reprise.erreur = 'non_envoye';
      } finally {
        pending.set(false);
      }
    }
    if (issue?.etat === 'accepte') tag('validation_demande');
    return issue;
  }

  /** What an account or an address still gets, or pays, that is given up with its request. For who leaves meanwhile, nothing. */
  async loadSuites(demande: Demande): Promise<Texte[]> {
    const isAdresse = demande.activites.some(({ adresseIndividu }) => adresseIndividu);
    const hasOperations = !this.store.selectSnapshot(IndividuState.isMono83);
    if (!hasOperations || !(isAdresse || isPourCompte(demande))) return [];
    const operations$ = forkJoin([this.operations.getEnCours(), this.operations.getDerniersPaiements()]);
    const lues = await this.presence.attendre(optionnel(operations$));
    const dire = (nom: string, date?: string): Texte => ({
      key: `profil#ui.page.profil.abandon.${nom}`,
      interpolation: { date: this.format.transform(date, 'date') },
    });
    if (!lues) return [dire(isAdresse ? 'adresse_inconnue' : 'compte_inconnu')];
    const operations = lues.flat().filter((operation) => !attendReponse(operation));
    if (isAdresse) return getChequesPartis(operations).map((date) => dire('cheque', date));
    const type = demande.activites.some(({ ibanPrelevement }) => ibanPrelevement) ? 'PREL' : 'VIR';
    const abandonne = getCompte(this.store.selectSnapshot(IndividuState.individu), type)?.iban;
    return getComptesEnRoute(operations, type)
      .filter(({ iban }) => iban === abandonne)
      .map((compte) => direCompteEnRoute(compte, this.format));
  }

  /** Gives up an open request, what it asked for is undone. Answers what became of it, as the end of a key. */
  async annuler(
    idDemande: string,
    lieu: string,
    pending: WritableSignal<boolean>,
  ): Promise<'' | 'annule' | 'trop_tard' | 'preleve' | 'inconnu'> {
    const demandes = this.store.selectSnapshot(DemandesState.getDemandes) ?? [];
    const demande = demandes.find(({ id }) => id === idDemande);
    if (!demande || pending()) return '';
    pending.set(true);
    const suites = await this.loadSuites(demande);
    pending.set(false);
    const data = {
      title: 'ui.component.annulation_changement.titre',
      text: getTexteAnnulation(demande, demandes),
      suites,
      confirm: 'ui.button.confirm',
      droit: getDroitAnnulation(demande),
    };
    if (!(await this.dialogs.open<boolean, Validation>(ValidationDialogComponent, { data }))) return '';
    pending.set(true);
    const issue = await this.envois.envoyer({ ...this.demandes.annulation(demande), lieu });
    pending.set(false);
    if (issue?.etat === 'refuse') return getRefusAnnulation(issue.refus);
    return issue ? ({ accepte: 'annule', inconnu: 'inconnu' } as const)[issue.etat] : '';
  }
}
