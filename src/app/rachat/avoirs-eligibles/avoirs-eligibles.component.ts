import { Component, computed, inject } from '@angular/core';
import { type DonneesImmobilise } from '../accueil/liste-immobilise.component';
import { toSignal } from '@angular/core/rxjs-interop';
import { type CarteRachat } from '../avoirs';
import { EnMouvementComponent } from '../en-mouvement.component';
import { getImmobilise, getMontantNonEligible, getPochesFermees } from '../immobilise';
import { isVolontaire } from '@app/core/dispositifs';
import { isAchatLogement } from '@app/core/juridique';
import { getAujourdhui } from '@app/core/utils/dates';
import { getReste, getSomme } from '@app/core/utils/money';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { InconnusComponent } from '@app/shared/messages/inconnus.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { PriceDirective } from '@app/shared/texte/price.directive';
import { catchError, of } from 'rxjs';
import { ReglagesInconnusComponent } from '../documents/reglages-inconnus.component';
import { tagRachat } from '../tag';
import { NomCasPipe } from '@app/shared/texte/nom-cas.pipe';
import { RachatProvider } from '../rachat.provider';

/** The money that an event frees, plan by plan, and the papers that prove it. */
@Component({
  selector: 'app-rachat-avoirs-eligibles',
  imports: [
    EnMouvementComponent,
    EtapeComponent,
    FormatPipe,
    InconnusComponent,
    NomCasPipe,
    PriceDirective,
    ReglagesInconnusComponent,
    TradComponent,
  ],
  template: `<app-etape
    [titre]="provider.deblocages.base() | nomCas"
    [tag]="tag"
    [raison]="provider.deblocages.isSansReglages() ? 'ui.component.inconnus.raison' : ''"
    (suivant)="provider.chemin.avancer()"
  >
    <section class="carte formulaire">
      <div>
        <h2 class="doux petit"><trad key="rachat#ui.page.rachat.avoirs_elig.total_brut_indicatif" /></h2>
        <p class="montant--total" appPrice [price]="provider.eligibles.max()"></p>
        <p>
          @if (provider.eligibles.debloque(); as montant) {
            <trad
              key="rachat#ui.page.rachat.avoirs_elig.mt_eligible"
              [interpolation]="{ montant: montant | format: 'amount' }"
            />
          } @else {
            <trad key="rachat#ui.page.rachat.avoirs_elig.no_avoirs" />
          }
          @if (dispo(); as montant) {
            &ngsp;<trad
              key="rachat#ui.page.rachat.avoirs_elig.sans_lui"
              [interpolation]="{ montant: montant | format: 'amount' }"
            />
          }
          @if (ailleurs(); as montant) {
            &ngsp;<trad
              key="rachat#ui.page.rachat.avoirs_elig.en_plus"
              [interpolation]="{ montant: montant | format: 'amount' }"
            />
          }
        </p>
        @let estime = net();
        @if (estime?.montant; as montant) {
          <p class="doux petit">
            <trad
              [key]="'rachat#ui.page.rachat.avoirs_elig.net' + (estime?.dettes ? '_dettes' : '')"
              [interpolation]="{ montant: montant | format: 'amount' }"
            />
          </p>
        }
        @if (ordre().impots; as impots) {
          <p class="doux petit">
            <trad [key]="impots" [interpolation]="{ montant: ordre().imposable | format: 'amount' }" />
          </p>
        }
        @if (isContratAPart()) {
          <p><trad key="rachat#ui.page.rachat.avoirs_elig.contrat_a_part" /></p>
        }
        <app-en-mouvement [mouvements]="mouvements()" />
      </div>
      <ul class="lignes">
        @for (ligne of lignes(); track ligne.carte.code) {
          <li>
            <span>
              <strong>{{ ligne.carte.nom }}</strong>
              @if (ligne.dispo) {
                <br />
                <span class="doux petit">
                  <trad
                    key="rachat#ui.page.rachat.avoirs_elig.dont_dispo"
                    [interpolation]="{ montant: ligne.dispo | format: 'amount' }"
                  />
                </span>
              }
            </span>
            <span class="montant">{{ ligne.carte.max | format: 'amount' }}&nbsp;€</span>
            <details>
              <summary class="petit">
                <trad key="ui.button.voir_en_detail" /><span class="sr">&nbsp;: {{ ligne.carte.nom }}</span>
              </summary>
              <ul class="lignes petit">
                <li>
                  <trad key="rachat#ui.page.rachat.avoirs_elig.deja_dispo" />
                  <span class="montant">{{ ligne.dispo | format: 'amount' }}&nbsp;€</span>
                </li>
                <li>
                  <trad key="rachat#ui.page.rachat.avoirs_elig.rendu_dispo" />
                  <span class="montant">{{ ligne.indispo | format: 'amount' }}&nbsp;€</span>
                </li>
                @if (ligne.reste) {
                  <li>
                    <button
                      type="button"
                      class="bouton bouton--lien petit"
                      (click)="openImmobilise(ligne.carte, ligne.reste)"
                    >
                      <trad key="rachat#ui.page.rachat.avoirs_elig.reste_bloque" />
                    </button>
                    <span class="montant">{{ ligne.reste | format: 'amount' }}&nbsp;€</span>
                  </li>
                }
              </ul>
            </details>
          </li>
        }
      </ul>
    </section>
    <section class="carte formulaire">
      <h2><trad key="rachat#ui.page.rachat.avoirs_elig.papiers" /></h2>
      <app-reglages-inconnus />
      <app-inconnus
        [textes]="provider.deblocages.isModeleInconnu() ? ['rachat#ui.page.rachat.doc_requis.modele_inconnu'] : []"
        (reessayer)="provider.deblocages.loadModele().subscribe()"
      />
      @for (packs of provider.deblocages.isSansReglages() ? [] : preuves(); track $index) {
        @if (!$first) {
          <p class="doux"><trad key="ui.label.or" /></p>
        }
        <ul class="lignes">
          @for (pack of packs; track pack.id) {
            <li>
              <span>
                @for (piece of pack.listePiecesJointes; track piece.id) {
                  @if (!$first) {
                    &ngsp;<trad key="ui.label.or" />&ngsp;
                  }
                  <trad
                    [key]="'quor-core:base-juridique#piecesJustif.name.' + piece.code"
                    fallback="quor-core:base-juridique#piecesJustif.autre"
                  />
                }
              </span>
            </li>
          }
        </ul>
      }
      @if (provider.deblocages.isAttestationOfferte() && !provider.deblocages.isSansReglages()) {
        <p class="doux petit">
          <trad
            [key]="provider.deblocages.texteAttestation()"
            fallback="rachat#ui.page.rachat.doc_requis.attestEtPj.autre"
          />
        </p>
      }
      @if (provider.deblocages.isNotairePossible()) {
        <p class="doux petit"><trad key="rachat#ui.page.rachat.doc_requis.notaire" /></p>
      }
      <p class="doux petit"><trad key="rachat#ui.page.rachat.avoirs_elig.une_fois" /></p>
    </section>
  </app-etape>`,
  styles: `
    .montant--total {
      margin: var(--e1) 0 var(--e2);
    }
    details {
      flex: 1 1 100%;
    }
    summary {
      color: var(--marque-sombre);
      text-decoration: underline;
    }
  `,
})
export class RachatAvoirsEligiblesComponent {
  private readonly dialogs = inject(Dialogs);
  protected readonly provider = inject(RachatProvider);
  protected readonly tag = tagRachat('montant_eligibles');

  /** All of it is taken. */
  protected readonly ordre = computed(() => this.provider.getOrdre({ choix: 'TOTAL' }));
  /** Its net amount; a help that the page does without. */
  protected readonly net = toSignal(this.provider.estimerNet().pipe(catchError(() => of(undefined))));

  /** What was available and changes funds needs no event either, once that is over. */
  protected readonly mouvements = computed(() => [
    ...this.provider.getEnMouvement(),
    ...this.provider.getEnMouvement({ parcours: 'DISPO' }).map((un) => ({ ...un, suite: 'sans_lui' as const })),
  ]);
  private readonly plans = computed(() => this.provider.situation.plans() ?? []);
  protected readonly lignes = computed(() =>
    this.provider.eligibles.cartes().flatMap((carte) => {
      if (!carte.max) return [];
      const fonds = carte.plans.flatMap((plan) => plan.fonds);
      return {
        carte,
        dispo: getSomme(fonds.map(({ mtBrutDispo }) => mtBrutDispo)),
        indispo: getSomme(fonds.map(({ mtBrutIndispo }) => mtBrutIndispo)),
        reste: getMontantNonEligible(
          this.plans().filter(({ codeDispositifMetier }) => codeDispositifMetier === carte.code),
          carte.plans,
          false,
        ),
      };
    }),
  );
  /** Of the total, what needs no event. */
  protected readonly dispo = computed(() => getSomme(this.lignes().map(({ dispo }) => dispo)));
  /** What needs none either, and is no part of it: in plans that the event does not free, or of another employer. */
  protected readonly ailleurs = computed(() =>
    Math.max(0, getReste(this.provider.eligibles.dispo().mtBrutDispoTot, [this.dispo()])),
  );
  /** A home frees the saver's own payments into a contract too, unless another request takes them out. */
  protected readonly isContratAPart = computed(
    () =>
      !(this.provider.demandeContrat.isSeul() && this.provider.demandeContrat.dejaOuverte()) &&
      isAchatLogement(this.provider.deblocages.base()?.codeSousMotif) &&
      this.provider.deblocages
        .contrats()
        .some(
          ({ contrat: { idContrat }, cas }) =>
            cas?.some(({ codeSousMotif }) => isAchatLogement(codeSousMotif)) &&
            this.plans().some((plan) => plan.idContratPER === idContrat && isVolontaire(plan) && plan.mtBrut),
        ),
  );
  /** The certificate, where there is one, as the next page asks for it first; or the papers that it stands for. */
  protected readonly preuves = computed(() => {
    const { deblocages } = this.provider;
    return [...(deblocages.isAttestationOfferte() ? [deblocages.getPacks(true)] : []), deblocages.getPacks()];
  });

  protected async openImmobilise(carte: CarteRachat, montant: number) {
    const fermees = getPochesFermees(carte, this.plans(), this.provider.situation.operations());
    const plans = [...fermees, ...this.plans()];
    const evenement = this.provider.deblocages.getEvenement(this.provider.reponses().depart, this.plans());
    const groupes = [...carte.plans, ...fermees].map((plan) => ({
      ...getImmobilise(plan, plans, this.provider.situation.mouvements() ?? [], false, getAujourdhui()),
      isLibere: evenement?.plans.some(({ idDispositif }) => idDispositif === plan.idDispositif),
    }));
    this.dialogs.open(
      import('../accueil/liste-immobilise.component').then((m) => m.ListeImmobiliseComponent),
      { data: { montant, groupes } satisfies DonneesImmobilise },
    );
  }
}
