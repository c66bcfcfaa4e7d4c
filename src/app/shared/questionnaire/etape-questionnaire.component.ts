import { Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router, RouterLink } from '@angular/router';
import { enHaut } from '@app/core/app/page-quittee';
import { Presence } from '@app/core/app/presence.service';
import { getRaison } from '@app/core/envoi';
import { Chemin } from '@app/core/flux';
import { IndividuState } from '@app/core/individu';
import { AuthState, hasDroit } from '@app/core/security';
import { getAujourdhui, getJour } from '@app/core/utils/dates';
import { Store } from '@ngxs/store';
import { CartesChoixComponent } from '../champs/cartes-choix.component';
import { ChampDateDirective } from '../champs/champ-date.directive';
import { type Avis, EnvoiAvisComponent } from '../flux/envoi-avis.component';
import { EtapeComponent } from '../flux/etape.component';
import { IssueEnvoiComponent } from '../flux/issue-envoi.component';
import { LexivoDirective, TradComponent } from '../texte';
import { MONTAGE } from './montage';
import { QuestionnaireProvider } from './questionnaire.provider';
import { DERNIERE, type EtapeQuestionnaire, getQuestionsRisque } from './questions';
import { getQuestion } from './textes';

const NAISSANCE_MIN = '1800-01-31';

/** A step of the questionnaire, with one question a screen. */
@Component({
  selector: 'app-etape-questionnaire',
  imports: [
    CartesChoixComponent,
    ChampDateDirective,
    EtapeComponent,
    IssueEnvoiComponent,
    LexivoDirective,
    RouterLink,
    EnvoiAvisComponent,
    TradComponent,
  ],
  templateUrl: './etape-questionnaire.component.html',
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class EtapeQuestionnaireComponent {
  private readonly router = inject(Router);
  private readonly store = inject(Store);
  private readonly route = inject(ActivatedRoute);
  protected readonly provider = inject(QuestionnaireProvider);
  protected readonly montage = inject(MONTAGE);
  private readonly page = inject(Presence).page;

  protected readonly chemin =
    this.montage.chemin ??
    new Chemin(
      () => getQuestionsRisque(this.montage.racine, (etape) => this.provider.isPosee(etape)),
      () => this.montage.depart,
      // Its first question: an earlier step that lacks an answer takes its place.
      () => `${this.montage.racine}/${DERNIERE}`,
    );
  protected readonly etape = this.route.snapshot.data['etape'] as EtapeQuestionnaire;
  protected readonly tag = { name: this.etape.tag, chapter1: 'modifier', level2: 3 };
  private readonly query = toSignal(this.route.queryParamMap, { requireSync: true });
  private readonly index = computed(() => {
    const numero = Number(this.query().get('question')) || 1;
    return Math.min(Math.max(Math.trunc(numero), 1), this.etape.questions.length || 1) - 1;
  });
  private readonly code = computed(() => this.etape.questions.at(this.index()));
  protected readonly question = computed(() => {
    const code = this.code();
    return code && getQuestion(code);
  });
  protected readonly choisi = computed(() => {
    const code = this.code();
    return code && this.provider.reponses().choix?.[code];
  });
  protected readonly affirmations = (['stabilite', 'baisse'] as const).map((code) => {
    const { titre, choix } = getQuestion(code);
    const reponse = choix.find(({ valeur }) => valeur === this.provider.reponses().choix?.[code]);
    return { titre, reponse: reponse?.text ?? '' };
  });

  protected readonly minDate = NAISSANCE_MIN;
  protected readonly maxDate = getJour(getAujourdhui());
  protected readonly naissance = signal(this.provider.reponses().naissance ?? this.getNaissanceConnue());

  /** Both are those of the question that is open. */
  protected readonly pending = linkedSignal({ source: this.page, computation: () => false });
  protected readonly avis = linkedSignal<number, Avis | undefined>({ source: this.page, computation: () => undefined });

  protected readonly titre = computed(
    () => this.question()?.titre ?? `profil-epargnant#ui.page.profil-epargnant.titre_${this.etape.path}`,
  );
  private readonly isDerniere = computed(() => this.index() >= this.etape.questions.length - 1);
  private readonly isFin = computed(() => this.etape.path === DERNIERE && this.isDerniere());
  protected readonly action = computed(() => {
    if (this.isFin()) return 'profil-epargnant#ui.page.profil-epargnant.decouvrir';
    return this.etape.path === 'coherence' ? 'profil-epargnant#ui.page.profil-epargnant.garder' : 'ui.button.continuer';
  });
  private readonly isPermis = hasDroit(
    this.store.selectSnapshot(AuthState.authentication),
    'individuProfilRisque.valider',
  );
  protected readonly raison = computed(() => {
    if (this.isFin() && !this.isPermis) return 'profil-epargnant#ui.page.profil-epargnant.raison_droit';
    if (this.etape.path === 'date-naissance') {
      const isDate = this.naissance() >= this.minDate && this.naissance() <= this.maxDate;
      return isDate ? '' : 'profil-epargnant#ui.page.profil-epargnant.raison_date';
    }
    return this.question() && !this.choisi() ? 'profil-epargnant#ui.page.profil-epargnant.raison' : '';
  });

  constructor() {
    this.provider.flux.retenir('naissance', this.naissance);
  }

  private getNaissanceConnue(): string {
    const dtNaissance = this.store.selectSnapshot(IndividuState.individu)?.dtNaissance;
    return dtNaissance ? getJour(dtNaissance) : '';
  }

  protected choisir(valeur?: string) {
    const code = this.code();
    if (code) this.provider.repondre({ choix: { [code]: valeur } });
  }

  protected async suivant() {
    if (this.raison() || this.pending()) return;
    if (this.etape.path === 'date-naissance') this.provider.repondre({ naissance: this.naissance() });
    if (!this.isDerniere()) return void this.chemin.avancer();
    this.pending.set(true);
    this.avis.set(undefined);
    try {
      if (this.isFin()) await this.enregistrer();
      else {
        await this.provider.finir(this.etape.path);
        await this.chemin.avancer();
        // The way back no longer leads there.
        if (this.etape.path === 'coherence') this.provider.flux.repondre({ isVerifie: true });
      }
    } catch {
      this.avis.set({ key: 'profil-epargnant#ui.page.profil-epargnant.echec' });
    } finally {
      this.pending.set(false);
    }
  }

  private async enregistrer() {
    const resultat = await this.provider.calculer();
    const issue = await this.provider.enregistrer(resultat);
    if (issue?.etat === 'refuse') {
      this.avis.set({ key: 'ui.component.envoi.refus', raison: getRaison(issue.refus) });
    }
    if (issue?.etat === 'accepte')
      await this.router.navigateByUrl(this.montage.fin, { ...enHaut, replaceUrl: true }).catch(() => 0);
  }
}
