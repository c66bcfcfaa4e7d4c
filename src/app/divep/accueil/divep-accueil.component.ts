import { Location } from '@angular/common';
import { Component, computed, inject, signal } from '@angular/core';
import { rxResource, takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router } from '@angular/router';
import { TemplateService } from '@app/core/template';
import { getPoche } from '@app/core/dispositifs';
import { getFamilleAffichee } from '@app/core/dispositifs/types';
import { CartesChoixComponent, type Choix } from '@app/shared/champs/cartes-choix.component';
import { ReposComponent } from '@app/shared/flux/repos.component';
import { RetourSyntheseComponent } from '@app/shared/flux/retour-synthese.component';
import { DejaVenduComponent } from '@app/shared/operation/deja-vendu.component';
import { EmpechementComponent } from '@app/shared/operation/empechement.component';
import { HelpTabsComponent } from '@app/shared/messages/help-tabs.component';
import { TelephoneComponent } from '@app/shared/messages/telephone.component';
import { InconnusComponent } from '@app/shared/messages/inconnus.component';
import { SubnavComponent } from '@app/shared/page/subnav.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { LexivoProvider } from '@vek/texts';
import { getTag } from '../tag';
import { Presence } from '@app/core/app/presence.service';
import { AppProvider } from '@app/core/app/app.provider';
import { DivepProvider } from '../divep.provider';

/** Which savings to be advised on: what can be moved, what it costs, what stands against it. */
@Component({
  selector: 'app-divep-accueil',
  imports: [
    EmpechementComponent,
    CartesChoixComponent,
    DejaVenduComponent,
    FormatPipe,
    HelpTabsComponent,
    ReposComponent,
    RetourSyntheseComponent,
    SubnavComponent,
    InconnusComponent,
    TelephoneComponent,
    TradComponent,
  ],
  templateUrl: './divep-accueil.component.html',
  styles: `
    .jauge i {
      background: var(--famille);
    }
    .lignes span {
      flex: 1 1 8em;
    }
    .bornes {
      display: flex;
      justify-content: space-between;
    }
  `,
})
export class DivepAccueilComponent {
  private readonly app = inject(AppProvider);
  private readonly router = inject(Router);
  private readonly presence = inject(Presence);
  private readonly lexivo = inject(LexivoProvider);
  private readonly format = inject(FormatPipe);
  protected readonly provider = inject(DivepProvider);
  protected readonly convention = inject(TemplateService).getAddress('convention_de_conseil_pdf');

  protected readonly carte = this.provider.carte;
  protected readonly famille = computed(() => getFamilleAffichee(this.carte()));
  /** Of a plan with several pockets, advice moves what comes from employee savings. */
  protected readonly aide = computed(() => {
    const poches = this.carte()?.listeDispositifsDto.map(getPoche) ?? [];
    if (poches.length > 1 && poches.some((poche) => poche !== 'ES')) return 'poche';
    return this.famille() === 'er' ? 'er' : 'es';
  });
  protected readonly enRoute = computed(() => this.provider.tenue.getVers(this.carte()?.listeDispositifsDto ?? []));
  protected readonly choix = computed(() =>
    this.provider.cartes().map((carte): Choix => {
      const depuis = this.format.transform(carte.projet?.dtPremiereCompta, 'date');
      const etat = depuis
        ? this.lexivo.translateText('divep#ui.page.divep.accueil.depuis', { date: depuis })
        : carte.projet && this.lexivo.translateText('divep#ui.page.divep.accueil.en_cours');
      return {
        valeur: carte.codeDispositifMetier,
        text: carte.libelleCarte,
        detail: [carte.nomEntreprise, etat].filter(Boolean).join(' · '),
        montant: this.provider.getTotal(carte),
        alerte: carte.isDerivee || carte.isTropRisquee ? 'divep#ui.page.divep.accueil.a_revoir' : undefined,
      };
    }),
  );
  protected readonly resultat = rxResource({
    params: () => this.carte(),
    stream: ({ params }) => this.provider.loadMontant(params),
  });
  /** The amount that advice may move; absent while it is not known. */
  protected readonly montant = computed(() => (this.resultat.hasValue() ? this.resultat.value() : undefined));
  protected readonly raison = computed(() => {
    const carte = this.carte();
    return carte ? this.provider.getRaison(carte) : this.provider.raisonPersonne();
  });
  /** Nothing of this plan can be moved, and nothing is on its way there. */
  protected readonly isSansMontant = computed(() => this.montant() === 0 && !this.enRoute().length);
  /** No project can begin; one that is there can be looked at all the same. */
  protected readonly isFerme = computed(() => !this.carte()?.projet && (!!this.raison() || this.isSansMontant()));
  /** A project would be new, and its employer did not answer. */
  protected readonly isOuvertureInconnue = computed(
    () => !!this.carte() && !this.carte()?.projet && !this.raison() && !this.provider.entreprise(),
  );
  protected readonly pending = signal(false);
  protected readonly echec = signal(false);

  constructor() {
    this.app.setTc_vars(getTag('choix_dispositifs'));
    const location = inject(Location);
    inject(ActivatedRoute)
      .queryParamMap.pipe(takeUntilDestroyed())
      .subscribe((parametres) => {
        const code = parametres.get('code');
        // The link counts once: a reload, or the way back, keeps what was chosen since.
        if (code) location.replaceState('/divep', '', history.state);
        const cartes = this.provider.cartes();
        const choisie = cartes.length > 1 ? cartes.find((carte) => carte.codeDispositifMetier === code) : cartes[0];
        if (choisie) this.provider.choisirCarte(choisie.codeDispositifMetier);
      });
  }

  protected compterVideo() {
    this.app.tag.click({ name: 'lancement_video', chapter1: 'robo-advisor', level2: '2', type: 'action' });
  }

  /** To a new project, or to the one that the plan has. */
  protected async continuer() {
    const carte = this.carte();
    if (!carte || this.pending() || this.isFerme()) return;
    this.pending.set(true);
    this.echec.set(false);
    try {
      await this.presence.attendre(this.provider.admettre());
      // The amount may have come late.
      if (this.isFerme()) return;
      if (!carte.projet) this.provider.flux.repondre({ contexte: 'INIT' });
      await this.router.navigateByUrl(carte.projet ? '/divep/consultation' : '/divep/projet');
    } catch {
      this.echec.set(true);
    } finally {
      this.pending.set(false);
    }
  }
}
