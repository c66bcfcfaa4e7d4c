import { inject, Injectable, signal } from '@angular/core';
import { Router } from '@angular/router';
import { AppProvider } from '@app/core/app/app.provider';
import { ToastService } from '@app/core/app/toast.service';
import { Envois, getRaison, siFait } from '@app/core/envoi';
import { type Texte } from '@app/core/flux';
import {
  getCleGenre,
  getCleLibelle,
  getGenre,
  getMontantConnu,
  getSuite,
  getVenus,
  isEnLigne,
  isPaiementAttendu,
  isPeutEtreRegulier,
  isRepris,
  type Operation,
  OperationService,
} from '@app/core/operation';
import { getLimite, getPageBulletin } from '@app/core/operation/lettres';
import { type RachatProgramme } from '@app/core/rachat';
import { optionnel } from '@app/core/utils/optionnel';
import { type VersementProgramme } from '@app/core/versement/versement.service';
import { LexivoProvider } from '@vek/texts';
import { firstValueFrom, map, switchMap } from 'rxjs';
import { ComptePaiementService } from '../identite/iban/compte-paiement.service';
import { FormatPipe } from '../texte/format.pipe';
import { JusquePipe } from '../texte/jusque.pipe';
import { ChoixEffaces } from './choix-effaces';
import { ContexteOperationService } from './detail/contexte-operation.service';

const ANNULATION = 'journal#ui.page.journal.annulation.';

/** The page on which regular payments or withdrawals are stopped: a cancellation takes back one of them only. */
export interface Arret {
  texte: string;
  page: string[];
  queryParams: { type?: 'retrait' };
}

export function getArret(
  versement?: VersementProgramme | null,
  retraits: readonly Pick<RachatProgramme, 'id'>[] = [],
): Arret | undefined {
  const ids = versement ? [versement.idOperation] : retraits.map(({ id }) => id);
  if (!ids.length) return undefined;
  return {
    texte: `journal#ui.page.journal.op.arreter${versement ? '' : '_retraits'}`,
    page: ['/profil/operations', ...(ids.length === 1 ? ids : [])],
    queryParams: versement ? {} : { type: 'retrait' },
  };
}

/** Takes an operation back, once. Goes on when the screen that asked is gone. */
@Injectable({ providedIn: 'root' })
export class AnnulationService {
  private readonly app = inject(AppProvider);
  private readonly router = inject(Router);
  private readonly toast = inject(ToastService);
  private readonly envois = inject(Envois);
  private readonly effaces = inject(ChoixEffaces);
  private readonly lexivo = inject(LexivoProvider);
  private readonly format = inject(FormatPipe);
  private readonly jusque = inject(JusquePipe);
  private readonly operations = inject(OperationService);
  private readonly contexte = inject(ContexteOperationService);
  private readonly paiement = inject(ComptePaiementService);
  private readonly ids = signal<readonly string[]>([]);

  isEnRoute = (id: string) => this.ids().includes(id);

  /**
   * What a cancellation leaves: the savings as they were, the next payments of a regular one, or money on its way back.
   * `programme`: null where the payment comes once, undefined as long as nobody knows. `suites`: what else it leaves.
   */
  direSuite(operation: Operation, programme?: VersementProgramme | null, suites: readonly Texte[] = []): string {
    const isVente = ['retrait', 'arbitrage'].includes(getGenre(operation).ordre ?? '');
    const isSansVersement = isVente || getPageBulletin(operation);
    return [
      ...(isSansVersement ? [] : [this.direVersement(operation, programme)]),
      ...suites.map(({ key, interpolation }) => this.lexivo.translateText(key, interpolation)),
    ].join(' ');
  }
  private dire(nom: string) {
    return this.lexivo.translateText(ANNULATION + nom);
  }
  private direVersement(operation: Operation, programme?: VersementProgramme | null): string {
    const { reglements = [] } = operation;
    const rendus = getVenus(operation).flatMap(({ nom, retour, montant }) => [
      this.lexivo.translateText(`${ANNULATION}rendu_${nom}`, { montant: this.format.transform(montant, 'amount') }),
      ...(retour === 'CHQOUT' && this.paiement.isAdresseDouteuse()
        ? ['npai', 'npai_verifier'].map((cle) => this.lexivo.translateText(`ui.component.compte_ou_cheque.${cle}`))
        : []),
    ]);
    if (rendus.length) return rendus.join(' ');
    // The bank may still say that the card has paid, and the cheque may be in the post.
    if (isPaiementAttendu(operation))
      return this.dire(reglements.some(({ type }) => isEnLigne(type)) ? 'rendu_peut_etre' : 'cheque_attendu');
    const isUnique = !isPeutEtreRegulier(operation) || programme === null;
    return this.dire(isUnique ? 'avant' : programme ? 'continue' : 'continue_peut_etre');
  }

  /** Money that had come leaves on a day that the record tells once it is cancelled. */
  private async direRendu({ idOpeInd }: Operation): Promise<string> {
    const suite$ = this.operations
      .getOperation(idOpeInd)
      .pipe(
        switchMap((annulee) =>
          this.contexte
            .load([annulee])
            .pipe(map((autour) => getSuite(annulee, this.contexte.getContexteRachat(annulee, autour)))),
        ),
      );
    // Who leaves the page meanwhile ends that, and is told the rest.
    const suite = await firstValueFrom(optionnel(suite$), { defaultValue: undefined });
    const dites = [suite, suite?.aussi].flatMap((une) => {
      if (!une) return [];
      const { key, date, montant } = une;
      const valeurs = { date: this.format.transform(date, 'date'), montant: this.format.transform(montant, 'amount') };
      // Some are whole sentences.
      return this.lexivo.translateText(key, valeurs).replace(/\.?$/, '.');
    });
    return dites.join(' ');
  }

  /** Ends when it is known what became of it, and the saver was told. `arret`: of the regular ones that go on. */
  async annuler(operation: Operation, suite: string, arret?: Arret) {
    const { idOpeInd } = operation;
    if (this.isEnRoute(idOpeInd)) return;
    this.ids.update((ids) => [...ids, idOpeInd]);
    if (getPageBulletin(operation)) this.effaces.noter(operation);
    const direFait = (suite: string): Texte => ({
      key: ANNULATION + (getPageBulletin(operation) ? 'efface_suite' : 'fait'),
      interpolation: { quoi: this.nommer(operation), jusque: this.jusque.transform(getLimite(operation)), suite },
    });
    const issue = await this.envois.envoyer({
      envoyer: () => this.operations.cancelOp(idOpeInd),
      chercher: siFait(() => this.operations.getOperation(idOpeInd).pipe(map(isRepris))),
      refus: [409],
      change: 'operation',
      fait: direFait(suite),
    });
    const rendu = issue?.etat === 'accepte' && getVenus(operation).length ? await this.direRendu(operation) : '';
    this.ids.update((ids) => ids.filter((id) => id !== idOpeInd));
    if (issue?.etat === 'accepte') {
      // Why it is held was told before.
      const fait = direFait(suite.includes(rendu) ? suite : `${suite} ${rendu}`.trim());
      if (arret) await this.proposerArret(fait, arret);
      else this.say(fait, true);
    } else if (issue?.etat === 'refuse') {
      const raison = getRaison(issue.refus) || this.lexivo.translateText(`${ANNULATION}trop_tard`);
      this.say({ key: `${ANNULATION}refus`, interpolation: { raison } });
    } else if (issue) this.say({ key: `${ANNULATION}inconnu` });
  }

  private nommer(operation: Operation): string {
    const { montant } = getMontantConnu(operation);
    const nom = this.lexivo.translateText(getCleLibelle(operation, 'details'), {
      defaultValue: this.lexivo.translateText(getCleGenre(operation)),
    });
    return montant ? `${nom}, ${this.format.transform(montant, 'amount')}\u00a0€` : nom;
  }

  /** This one is cancelled: the next ones are stopped on a page of their own. */
  private async proposerArret({ key, interpolation }: Texte, { texte, page, queryParams }: Arret) {
    const toast = await this.toast.showLink(
      this.lexivo.translateText(key, interpolation),
      {
        texte: this.lexivo.translateText(texte),
        open: () => this.router.navigate(page, { queryParams }),
      },
      this.lexivo.translateText('ui.button.close'),
    );
    this.toast.fermerAvecPage(toast);
  }

  private say({ key, interpolation }: Texte, isFait = false) {
    const message = this.lexivo.translateText(key, interpolation);
    this.app.showSnackBar({ message, opts: { isFait, isSort: !isFait } });
  }
}
