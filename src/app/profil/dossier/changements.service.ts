import { type ComponentType } from '@angular/cdk/portal';
import { DestroyRef, inject, Injectable, signal, type TemplateRef } from '@angular/core';
import { Router } from '@angular/router';
import { type Activite, DemandesService } from '@app/core/demandes';
import { type Envoi, Envois } from '@app/core/envoi';
import { type OperationCode } from '@app/core/individu';
import { type CredentialOrSMSCode } from '@app/core/security';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { type Validation, ValidationDialogComponent } from '@app/shared/dialog/validation-dialog.component';
import { SecurisationService } from '@app/shared/flux/securisation/securisation.service';
import { EnvoiDossier } from '@app/shared/identite/envoi-dossier';
import { type Observable } from 'rxjs';
import { AppProvider } from '@app/core/app/app.provider';

/** What the saver attached, by pack, and the bundle in which it was sent. */
export interface PapiersChoisis {
  choisis: Record<string, readonly File[]>;
  idLotUpload?: string;
}

/** What a form starts from when it opens again: what was typed, and why it came back, as the end of a key. */
export interface Reprise<S> {
  saisie?: S;
  erreur?: 'refus' | 'non_envoye';
}

export interface ChangementDossier<S extends { papiers: PapiersChoisis }> {
  /** Its name in the figures of use. */
  nom: string;
  /** A dialog that opens with a `Reprise` and closes with what was typed. */
  formulaire: ComponentType<unknown>;
  /** What the request that it opens is about. */
  objet: keyof Activite;
  /** Without a code, nothing has to be proved. */
  code?: OperationCode;
  envoyer: (saisie: S, preuve?: CredentialOrSMSCode) => Observable<unknown>;
  /** What is being confirmed. */
  apercu?: (saisie: S) => TemplateRef<unknown>;
}

const ANNULATION: Validation = {
  title: 'ui.component.annulation_operation.titre',
  text: 'ui.component.annulation_operation.texte',
  confirm: 'ui.button.confirm',
  cancel: 'ui.button.retour',
};

/**
 * How a page of the profile changes the saver's record: form, papers, proof, sending, and what came of it. A page provides
 * it for itself, and shows `<app-suite-changement />`.
 */
@Injectable()
export class ChangementsService {
  private readonly app = inject(AppProvider);
  private readonly dialogs = inject(Dialogs);
  private readonly securisation = inject(SecurisationService);
  private readonly demandes = inject(DemandesService);
  private readonly envois = inject(Envois);
  private readonly lieu = inject(Router).url.split('?')[0];
  private isLeft = false;

  /** What this page has sent while nobody knows what became of it. */
  readonly envoi = new EnvoiDossier(this.lieu);

  readonly pending = signal(false);
  /** What became of the last change, as the end of a key. */
  readonly suite = signal<'' | 'accepte' | 'inconnu' | 'echec' | 'annule' | 'trop_tard'>('');

  constructor() {
    inject(DestroyRef).onDestroy(() => (this.isLeft = true));
  }

  /** Who comes back from the proof, or is refused, finds the form as it was left. */
  async changer<S extends { papiers: PapiersChoisis }>(changement: ChangementDossier<S>): Promise<void> {
    this.suite.set('');
    let reprise: Reprise<S> = {};
    while (!this.isLeft) {
      this.tag(changement.nom, 'formulaire_modification');
      const saisie = await this.dialogs.open<S, Reprise<S>>(changement.formulaire, {
        data: reprise,
        disableClose: true,
      });
      if (!saisie) return;
      const erreur = await this.envoyer(changement, saisie);
      if (erreur === 'fini') return;
      reprise = { saisie, erreur };
      // A refused request keeps nothing, the next one brings its own papers.
      if (erreur === 'refus') reprise.saisie = { ...saisie, papiers: { choisis: saisie.papiers.choisis } };
    }
  }

  /** Why the form opens again, if anything went wrong. */
  private async envoyer<S extends { papiers: PapiersChoisis }>(
    { nom, code, objet, envoyer, apercu }: ChangementDossier<S>,
    saisie: S,
  ): Promise<Reprise<S>['erreur'] | 'fini'> {
    const envoi = this.envoi.preparer(objet, this.lieu);
    this.pending.set(true);
    if (code) this.tag(nom, 'formulaire_confirmation');
    try {
      const issue = code
        ? await this.securisation.securiser(code, (preuve) => envoyer(saisie, preuve), apercu?.(saisie), envoi)
        : await this.envois.envoyer({ ...envoi, envoyer: () => envoyer(saisie) });
      if (issue?.etat === 'refuse') return 'refus';
      if (issue?.etat !== 'accepte') return issue && 'fini';
      this.envoi.flux.recommencer();
      this.suite.set('accepte');
      this.tag(nom, 'validation_demande');
      return 'fini';
    } catch {
      return 'non_envoye';
    } finally {
      this.pending.set(false);
    }
  }

  /** A change that nothing has to prove. Answers whether it was accepted while the page is open. */
  async appliquer(envoi: Envoi<unknown>): Promise<boolean> {
    if (this.pending()) return false;
    this.suite.set('');
    this.pending.set(true);
    const issue = await this.envois.envoyer({ ...envoi, lieu: this.lieu });
    this.pending.set(false);
    if (issue && issue.etat !== 'accepte') this.suite.set(issue.etat === 'refuse' ? 'echec' : 'inconnu');
    return issue?.etat === 'accepte';
  }

  /** Gives up an open request; what it asked for is undone. */
  async annuler(idDemande: string): Promise<void> {
    if (!(await this.dialogs.open<boolean, Validation>(ValidationDialogComponent, { data: ANNULATION }))) return;
    this.pending.set(true);
    this.suite.set('');
    const issue = await this.envois.envoyer({
      ...this.demandes.annulation(idDemande),
      lieu: this.lieu,
    });
    // What was found before is not there any more.
    if (issue?.etat === 'accepte') this.envoi.flux.recommencer();
    if (issue) this.suite.set(({ accepte: 'annule', refuse: 'trop_tard', inconnu: 'inconnu' } as const)[issue.etat]);
    this.pending.set(false);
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
