import { inject, Injectable } from '@angular/core';
import { AppProvider } from '@app/core/app/app.provider';
import { getNumeroPage } from '@app/core/app/numero-page';
import { Presence } from '@app/core/app/presence.service';
import { type Chercher, Envois, type Issue } from '@app/core/envoi';
import { Flux } from '@app/core/flux';
import { IndividuService, IndividuState, IndividuSuccess } from '@app/core/individu';
import { PcoService } from '@app/core/individu/pco.service';
import { getAujourdhui } from '@app/core/utils/dates';
import { Store } from '@ngxs/store';
import { map } from 'rxjs';
import { Dialogs } from '../dialog/dialogs';
import { ConsentementQuestionnaireComponent } from './consentement-questionnaire.component';
import { type ResultatQuestionnaire, type Survey } from './questionnaire.model';
import { QuestionnaireService } from './questionnaire.service';
import { type ChoixFaits, type EtapeQuestionnaire, getEtapeManquante } from './questions';
import { remplir } from './remplir';

const CONSENTEMENT = 'CONSENTEMENT-PROFIL-RISQUE';

/** An attempt: its answers are nobody's profile before the back end has stored the result. */
interface Tentative {
  survey: Survey;
  /** The number of the page that has asked for it, or for the first of those given up before. */
  page: number;
  /** yyyy-MM-dd */
  naissance: string;
  choix: ChoixFaits;
  avecComplements: boolean;
  /** Two answers contradict each other. */
  isIncoherent: boolean;
  /** The saver has seen it, and keeps them. */
  isVerifie: boolean;
}

@Injectable({ providedIn: 'root' })
export class QuestionnaireProvider {
  private readonly app = inject(AppProvider);
  private readonly store = inject(Store);
  private readonly dialogs = inject(Dialogs);
  private readonly envois = inject(Envois);
  private readonly presence = inject(Presence);
  private readonly pcoService = inject(PcoService);
  private readonly individuService = inject(IndividuService);
  private readonly service = inject(QuestionnaireService);

  readonly flux = new Flux<Tentative, ResultatQuestionnaire>('questionnaire', {
    survey: false,
    page: false,
    naissance: false,
    choix: false,
    avecComplements: false,
    isIncoherent: false,
    isVerifie: false,
  });
  readonly reponses = this.flux.reponses;
  /** The answers have become the saver's profile. */
  readonly isEnregistre = this.flux.isAccepte;

  /** Asks whether the answers may be used, and loads the questions. False when the saver does not want to. */
  async commencer(): Promise<boolean> {
    const statut = await this.dialogs.open<boolean>(ConsentementQuestionnaireComponent);
    if (typeof statut !== 'boolean') return false;
    this.app.oublierEchec();
    const consentement = { codeProduit: CONSENTEMENT, nomProduit: CONSENTEMENT, statut };
    const enregistrement = this.presence.attendre(this.individuService.putConsentementsCommunication(consentement));
    if (!statut) {
      const message = 'profil-epargnant#ui.page.profil-epargnant.echec_refus';
      await enregistrement.catch(() => this.app.showSnackBar({ message, opts: { duration: 10_000 } }));
      return false;
    }
    await enregistrement;
    const survey = await this.presence.attendre(this.service.getQuestionnaire());
    const page = Math.min(getNumeroPage(), this.reponses().page ?? Infinity);
    this.flux.recommencer();
    this.flux.repondre({ survey, page });
    return true;
  }

  repondre(reponse: Pick<Partial<Tentative>, 'naissance' | 'choix'>) {
    this.flux.repondre({ ...reponse, choix: { ...this.reponses().choix, ...reponse.choix } });
  }

  getManquante(path: string) {
    return getEtapeManquante(path, this.reponses());
  }

  isPosee({ path, isComplement }: EtapeQuestionnaire): boolean {
    const { avecComplements, isIncoherent, isVerifie } = this.reponses();
    if (path === 'coherence') return !!isIncoherent && !isVerifie;
    return !isComplement || !!avecComplements;
  }

  /** Ends a step: its answers may bring further questions. */
  async finir(path: string): Promise<void> {
    if (path === 'supports') {
      this.flux.repondre({
        avecComplements: await this.presence.attendre(this.service.hasComplements(this.remplir())),
      });
    }
    if (path === 'scenarios') {
      this.flux.repondre({ isIncoherent: await this.presence.attendre(this.service.isAVerifier(this.remplir())) });
    }
  }

  private remplir(): Survey {
    const { survey, naissance, choix = {} } = this.reponses();
    return remplir(survey!, naissance, choix);
  }

  // The result

  calculer(): Promise<ResultatQuestionnaire> {
    return this.presence.attendre(this.service.getResultat(this.remplir()));
  }

  readonly chercher: Chercher = () =>
    this.pcoService.getPco('profilRisque').pipe(map((pcos) => pcos.map(({ id }) => ({ idOpeInd: id }))));

  /** A day takes few questionnaires. */
  async enregistrer(resultat: ResultatQuestionnaire): Promise<Issue<ResultatQuestionnaire> | undefined> {
    const issue = await this.envois.envoyer({
      envoyer: () => this.service.enregistrer(resultat).pipe(map(() => resultat)),
      chercher: this.chercher,
      flux: this.flux,
      change: 'dossier',
      lieu: '/profil/epargnant',
    });
    if (issue?.etat === 'accepte') this.noter(resultat);
    return issue;
  }

  /** For the page of the result, which stands after the questions: Back then leads to the one before them. */
  oublierQuestions() {
    const questions = getNumeroPage() - this.reponses().page! - 1;
    // The first of them leads to the result as well, and takes its place.
    if (questions > 0) history.go(-questions);
  }

  /** The record shows it at once, also when it can't be loaded anew just now. */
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
