import { type ComponentType } from '@angular/cdk/portal';
import { HttpErrorResponse } from '@angular/common/http';
import { DestroyRef, inject, Injectable, signal, type TemplateRef } from '@angular/core';
import { ApresChangement } from '@app/core/app/apres-changement';
import { DemandesService } from '@app/core/demandes';
import { type OperationCode } from '@app/core/individu';
import { type CredentialOrSMSCode } from '@app/core/security';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { type Validation, ValidationDialogComponent } from '@app/shared/dialog/validation-dialog.component';
import { SecurisationService } from '@app/shared/flux/securisation/securisation.service';
import { firstValueFrom, type Observable, timeout } from 'rxjs';
import { AppProvider } from '@app/core/app/app.provider';

/** What the saver attached, by pack, and the bundle in which it was sent. */
export interface Papiers {
  choisis: Record<string, readonly File[]>;
  idLotUpload?: string;
}

/** What a form starts from when it opens again: what was typed, and why it came back, as the end of a key. */
export interface Reprise<S> {
  saisie?: S;
  erreur?: 'refus' | 'non_envoye';
}

export interface Changement<S extends { papiers: Papiers }> {
  /** Its name in the figures of use. */
  nom: string;
  /** A dialog that opens with a `Reprise` and closes with what was typed. */
  formulaire: ComponentType<unknown>;
  /** Without a code, nothing has to be proved. */
  code?: OperationCode;
  envoyer: (saisie: S, preuve?: CredentialOrSMSCode) => Observable<unknown>;
  /** What is being confirmed. */
  apercu?: (saisie: S) => TemplateRef<unknown>;
}

type Issue = 'accepte' | 'refus' | 'non_envoye' | 'inconnu' | 'retour';

const ANNULATION: Validation = {
  title: 'ui.component.annulation_operation.titre',
  text: 'ui.component.annulation_operation.texte',
  confirm: 'ui.button.confirm',
  cancel: 'ui.button.retour',
};

/** Without an answer for so long, nobody knows what became of the change. */
const SILENCE = 60_000;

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
  private readonly apresChangement = inject(ApresChangement);
  private isLeft = false;

  readonly pending = signal(false);
  /** What became of the last change, as the end of a key. */
  readonly suite = signal<'' | 'accepte' | 'inconnu' | 'echec' | 'annule' | 'trop_tard'>('');

  constructor() {
    inject(DestroyRef).onDestroy(() => (this.isLeft = true));
  }

  /** Who comes back from the proof, or is refused, finds the form as it was left. */
  async changer<S extends { papiers: Papiers }>(changement: Changement<S>): Promise<void> {
    this.suite.set('');
    let reprise: Reprise<S> = {};
    while (!this.isLeft) {
      this.tag(changement.nom, 'formulaire_modification');
      const saisie = await this.dialogs.open<S, Reprise<S>>(changement.formulaire, {
        data: reprise,
        disableClose: true,
      });
      if (!saisie) return;
      const issue = await this.envoyer(changement, saisie);
      if (issue === 'accepte' || issue === 'inconnu') return this.suite.set(issue);
      reprise = { saisie, erreur: issue === 'retour' ? undefined : issue };
      // A refused request keeps nothing, the next one brings its own papers.
      if (issue === 'refus') reprise.saisie = { ...saisie, papiers: { choisis: saisie.papiers.choisis } };
    }
  }

  private envoyer<S extends { papiers: Papiers }>(
    { nom, code, envoyer, apercu }: Changement<S>,
    saisie: S,
  ): Promise<Issue> {
    if (code) return this.prouver(nom, code, (preuve) => envoyer(saisie, preuve), apercu?.(saisie));
    return this.suivre(nom, async () => {
      try {
        await firstValueFrom(envoyer(saisie).pipe(timeout(SILENCE)), { defaultValue: undefined });
        return 'accepte';
      } catch (failure) {
        return isRefus(failure) ? 'refus' : 'inconnu';
      }
    });
  }

  /** Asks for the proof of a change, and sends it. */
  prouver(
    nom: string,
    code: OperationCode,
    envoyer: (preuve: CredentialOrSMSCode) => Observable<unknown>,
    apercu?: TemplateRef<unknown>,
  ): Promise<Issue> {
    this.tag(nom, 'formulaire_confirmation');
    return this.suivre(nom, async () => {
      try {
        const issue = await this.securisation.securiser(code, envoyer, apercu);
        if (!issue) return 'retour';
        return issue.etat === 'refuse' ? 'refus' : issue.etat;
      } catch {
        return 'non_envoye';
      }
    });
  }

  /** What may have changed is loaded anew. */
  private async suivre(nom: string, run: () => Promise<Issue>): Promise<Issue> {
    this.pending.set(true);
    const issue = await run();
    this.pending.set(false);
    if (issue === 'accepte') this.tag(nom, 'validation_demande');
    if (issue === 'accepte' || issue === 'inconnu') this.apresChangement.recharger('dossier');
    return issue;
  }

  /**
   * A change that nothing has to prove. Answers whether it was accepted. One that can't find out by itself whether it was
   * stored says with `relire` what loads anew where it would show.
   */
  async appliquer(changement$: Observable<unknown>, relire?: () => unknown): Promise<boolean> {
    if (this.pending()) return false;
    this.suite.set('');
    this.pending.set(true);
    try {
      await firstValueFrom(changement$, { defaultValue: undefined });
      return true;
    } catch (failure) {
      this.suite.set(relire && !isRefus(failure) ? 'inconnu' : 'echec');
      relire?.();
      return false;
    } finally {
      this.pending.set(false);
    }
  }

  /** Gives up an open request; what it asked for is undone. */
  async annuler(idDemande: string): Promise<void> {
    if (!(await this.dialogs.open<boolean, Validation>(ValidationDialogComponent, { data: ANNULATION }))) return;
    this.pending.set(true);
    this.suite.set('');
    try {
      await firstValueFrom(this.demandes.cancelDemande(idDemande), { defaultValue: undefined });
      this.suite.set('annule');
    } catch (failure) {
      this.suite.set(isTropTard(failure) ? 'trop_tard' : 'echec');
    }
    this.pending.set(false);
    this.apresChangement.recharger('dossier');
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

/** The back end has read the change, and said no. */
const isRefus = (failure: unknown) =>
  failure instanceof HttpErrorResponse && failure.status >= 400 && failure.status < 500 && failure.status !== 408;

const isTropTard = (failure: unknown) => failure instanceof HttpErrorResponse && failure.status === 409;
