import { type HttpErrorResponse } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { Flux } from '@app/core/flux';
import { IndividuRequest, IndividuService, IndividuState, IndividuSuccess } from '@app/core/individu';
import { type ChoixFaits, ETAPES, getEtapeManquante } from './questions';
import { QuestionnaireService } from './questionnaire.service';
import { remplir } from './remplir';
import { type ResultatQuestionnaire, type Survey } from './questionnaire.model';
import { getAujourdhui } from '@app/core/utils/dates';
import { Store } from '@ngxs/store';
import { catchError, firstValueFrom, of } from 'rxjs';
import { Dialogs } from '../dialog/dialogs';
import { ConsentementQuestionnaireComponent } from './consentement-questionnaire.component';

const CONSENTEMENT = 'CONSENTEMENT-PROFIL-RISQUE';

/** One attempt: its answers are nobody's profile before the back end has stored what came of them. */
interface Tentative {
  survey: Survey;
  /** yyyy-MM-dd */
  naissance: string;
  choix: ChoixFaits;
  avecComplements: boolean;
  /** The saver has seen that two answers contradict each other, and keeps them. */
  isVerifie: boolean;
  /** A result that has left, and the saver's profile before it. */
  envoi?: { resultat: ResultatQuestionnaire; avant: string };
}

@Injectable({ providedIn: 'root' })
export class QuestionnaireProvider {
  private readonly store = inject(Store);
  private readonly dialogs = inject(Dialogs);
  private readonly individuService = inject(IndividuService);
  private readonly service = inject(QuestionnaireService);

  readonly flux = new Flux<Tentative, ResultatQuestionnaire>('questionnaire', []);
  readonly reponses = this.flux.reponses;

  /** Asks whether the answers may be used, and loads the questions. False when the saver does not want to. */
  async commencer(): Promise<boolean> {
    const statut = await this.dialogs.open<boolean>(ConsentementQuestionnaireComponent);
    if (typeof statut !== 'boolean') return false;
    const consentement = { codeProduit: CONSENTEMENT, nomProduit: CONSENTEMENT, statut };
    await firstValueFrom(this.individuService.putConsentementsCommunication(consentement));
    if (!statut) return false;
    const survey = await firstValueFrom(this.service.getQuestionnaire());
    this.flux.recommencer();
    this.flux.repondre({ survey });
    return true;
  }

  /** Another answer is another result. */
  repondre(reponse: Pick<Partial<Tentative>, 'naissance' | 'choix'>) {
    const choix = { ...this.reponses().choix, ...reponse.choix };
    this.flux.repondre({ ...reponse, choix, envoi: undefined });
  }

  getManquante(path: string) {
    return getEtapeManquante(path, this.reponses());
  }

  getPrecedente(path: string): string | undefined {
    const avant = ETAPES.slice(
      0,
      ETAPES.findIndex((etape) => etape.path === path),
    );
    return avant.filter((etape) => this.isPosee(etape)).at(-1)?.path;
  }

  /** Ends a step: the next one, or nothing when the result is stored. */
  async avancer(path: string): Promise<string | undefined> {
    if (path === 'supports') {
      const avecComplements = await firstValueFrom(this.service.hasComplements(this.remplir()));
      this.flux.repondre({ avecComplements });
    }
    if (path === 'scenarios') {
      const isAVerifier = await firstValueFrom(this.service.isAVerifier(this.remplir()));
      if (isAVerifier && !this.reponses().isVerifie) return 'coherence';
    }
    if (path === 'coherence') this.flux.repondre({ isVerifie: true });
    if (path === 'situation') return this.terminer();
    const index = ETAPES.findIndex((etape) => etape.path === path);
    return ETAPES.slice(index + 1).find((etape) => this.isPosee(etape))?.path;
  }

  private isPosee({ path, isComplement }: (typeof ETAPES)[number]) {
    return path !== 'coherence' && (!isComplement || !!this.reponses().avecComplements);
  }

  private remplir(): Survey {
    const { survey, naissance, choix = {} } = this.reponses();
    return remplir(survey!, naissance, choix);
  }

  /** A day takes few questionnaires: what may have been stored is looked for before it is sent again. */
  private async terminer(): Promise<undefined> {
    const deja = this.reponses().envoi;
    if (deja && (await this.isEnregistre())) return this.accepter(deja.resultat);
    const resultat = await firstValueFrom(this.service.getResultat(this.remplir()));
    this.flux.repondre({ envoi: { resultat, avant: this.getProfil() } });
    try {
      await firstValueFrom(this.service.enregistrer(resultat));
    } catch (error) {
      if ((error as HttpErrorResponse).status === 422 || !(await this.isEnregistre())) throw error;
      return this.accepter(resultat);
    }
    await firstValueFrom(
      this.store.dispatch(new IndividuRequest(true)).pipe(catchError(() => of(this.noter(resultat)))),
    );
    return this.accepter(resultat);
  }

  private accepter(resultat: ResultatQuestionnaire): undefined {
    this.flux.accepter(resultat);
  }

  private async isEnregistre(): Promise<boolean> {
    await firstValueFrom(this.store.dispatch(new IndividuRequest(true)));
    const { resultat, avant } = this.reponses().envoi!;
    const individu = this.store.selectSnapshot(IndividuState.individu);
    return individu?.individuProfilDto.codeQuestionnaire === resultat.codeQuestionnaire && this.getProfil() !== avant;
  }

  /** What each stored questionnaire changes. */
  private getProfil(): string {
    const { nbPcoMifDateDuJour, individuProfilDto } = this.store.selectSnapshot(IndividuState.individu)!;
    const { codeQuestionnaire, dateQuestionnaire } = individuProfilDto;
    return [nbPcoMifDateDuJour, codeQuestionnaire, dateQuestionnaire].join('/');
  }

  /** It is stored, and the record can't be loaded anew just now. */
  private noter({ codeQuestionnaire }: ResultatQuestionnaire) {
    const { nbPcoMifDateDuJour = 0, individuProfilDto } = this.store.selectSnapshot(IndividuState.individu)!;
    const dateQuestionnaire = getAujourdhui().toISOString();
    this.store.dispatch(
      new IndividuSuccess({
        statutPcoMif: 'INTEG',
        nbPcoMifDateDuJour: nbPcoMifDateDuJour + 1,
        individuProfilDto: { ...individuProfilDto, codeQuestionnaire, dateQuestionnaire },
      }),
    );
  }
}
