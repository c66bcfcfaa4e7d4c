import { Component, computed, input, linkedSignal, output } from '@angular/core';
import { type Entreprise } from '@app/core/entreprise';
import { type BaseJuridique, isAchatLogement } from '@app/core/juridique';
import { getAujourdhui, getJour } from '@app/core/utils/dates';
import { ChampDateDirective } from '@app/shared/champs/champ-date.directive';
import { JourLuComponent } from '@app/shared/champs/jour-lu.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { NomCasPipe } from '@app/shared/texte/nom-cas.pipe';
import { environment } from '@env';
import { type EnMouvement } from '../en-mouvement';
import { EnMouvementComponent } from '../en-mouvement.component';
import { getFinEvenement } from '../deblocages';

export interface EvenementChoisi {
  idSousMotif: string;
  date: string;
  /** Of whose savings only; empty for all. */
  idEnt: string;
}

/** The year is typed digit by digit. */
const isDate = (jour: string) => jour > '1900';

const MOTIFS = 'quor-core:base-juridique#casdeblocage.motif_principal.';
const ICONES: Record<string, string> = {
  ACHAT_RESIDENCE_PRINCIPALE: 'house_grey.svg',
  AUTRES: 'suspension_points_grey.svg',
  MARIAGE_OU_PACS: 'wedding_ring_grey.svg',
  SORTIE_ENTREPRISE: 'figure_vanishing_grey.svg',
  TROISIEME_ENFANT: 'family_grey.svg',
};

/** An event that frees money: opened, it asks what exactly happened, and when. Its content says whose, by ear. */
@Component({
  selector: 'app-cas-rachat',
  imports: [ChampDateDirective, EnMouvementComponent, FormatPipe, JourLuComponent, NomCasPipe, TradComponent],
  template: `
    <button type="button" class="evenement ouvrir" [attr.aria-expanded]="ouvert()" (click)="basculer.emit(!ouvert())">
      @if (icone(); as icone) {
        <img [src]="icone" alt="" width="32" height="32" />
      }
      <span>
        <strong><trad [key]="code() === 'AUTRES' ? autre() : motifs + code()" [fallback]="autre()" /></strong>
        <ng-content />
        @if (cas().length === 1 || !ouvert()) {
          <br />
          <span class="doux petit">
            @for (sousCas of exemples(); track sousCas.idSousMotif) {
              {{ sousCas | nomCas }}{{ !$last ? ', ' : exemples().length < cas().length ? ', …' : '' }}
            }
          </span>
        }
      </span>
    </button>
    @if (ouvert()) {
      <form class="formulaire" (submit)="valider($event)">
        @if (cas().length > 1) {
          <fieldset class="champ">
            <legend><trad key="rachat#ui.page.rachat.accueil.sous_motif" /></legend>
            @for (sousCas of cas(); track sousCas.idSousMotif) {
              <label class="case">
                <input
                  type="radio"
                  [name]="'cas-' + code()"
                  [checked]="sousCas.idSousMotif === idSousMotif()"
                  (change)="choix.set(sousCas.idSousMotif)"
                />
                {{ sousCas | nomCas }}
              </label>
            }
          </fieldset>
        }
        @if (entreprises().length > 1) {
          <div class="champ">
            <label [for]="'entreprise-' + code()"><trad key="rachat#ui.page.rachat.accueil.entreprise" /></label>
            <select [id]="'entreprise-' + code()" (change)="idEnt.set($any($event.target).value)">
              <option value="">
                @if (!isDUneSeule()) {
                  <trad key="rachat#ui.page.rachat.accueil.toutes" />
                }
              </option>
              @for (entreprise of entreprises(); track entreprise.idEntreprise) {
                <option [value]="entreprise.idEntreprise" [selected]="entreprise.idEntreprise === idEnt()">
                  {{ entreprise.nomEntreprise }}
                </option>
              }
            </select>
          </div>
        }
        <div class="champ">
          <label [for]="'date-' + code()"
            ><trad [key]="'rachat#ui.page.art83.select_motif.date_' + (isAchat() ? 'achat' : 'motif')"
          /></label>
          <input
            type="date"
            [id]="'date-' + code()"
            [min]="minimum()"
            [max]="aujourdhui"
            [(appDate)]="date"
            [attr.aria-describedby]="'note-' + code()"
            [attr.aria-invalid]="!!erreur()"
          />
          <span [id]="'note-' + code()">
            @if (erreur(); as erreur) {
              <span class="petit erreur" role="alert"
                ><app-jour-lu [jour]="date()" /><trad
                  [key]="'rachat#ui.page.rachat.accueil.' + erreur"
                  [interpolation]="{ date: minimum() | format: 'date', fin: fin() | format: 'date' }"
              /></span>
            }
          </span>
        </div>
        @if (!isValid() && !erreur()) {
          <p class="doux petit" role="status" [id]="'raison-' + code()">
            <trad [key]="'rachat#ui.page.rachat.accueil.' + manque()" />
          </p>
        }
        @if (isVide()) {
          <div role="alert">
            <p class="message message--attention">
              <trad
                [key]="'rachat#ui.page.rachat.accueil.evenement_vide' + raisonVide()"
                [interpolation]="{ montant: disponible() | format: 'amount' }"
              />
            </p>
            <app-en-mouvement [mouvements]="enMouvement()" />
          </div>
        }
        @if (isEchec()) {
          <p class="message message--erreur" role="alert"><trad key="rachat#ui.page.rachat.accueil.echec" /></p>
        }
        <button
          class="bouton bouton--fort"
          [disabled]="!isValid() || pending()"
          [attr.aria-describedby]="isValid() ? null : 'raison-' + code()"
        >
          @if (pending()) {
            <span class="roue" aria-hidden="true"></span>
          }
          <trad [key]="'rachat#ui.page.rachats.btn_rachat_' + (isContrat() ? 'per' : 'vek')" />
        </button>
      </form>
    }
  `,
  styles: `
    :host {
      display: block;
    }
    :host(:not(:first-child)) {
      border-top: 1px solid var(--trait);
    }
    .evenement {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: var(--e4);
      width: 100%;
      min-height: 56px;
      padding: var(--e3) 0;
      border: 0;
      background: none;
      color: inherit;
      font: inherit;
      text-align: left;
      cursor: pointer;
    }
    .evenement > span {
      flex: 1 1 7em;
      min-width: 0;
    }
    form {
      padding: var(--e2) 0 var(--e4);
    }
    .case {
      min-height: 44px;
      align-items: center;
      font-weight: 400;
    }
  `,
})
export class CasRachatComponent {
  readonly code = input.required<string>();
  readonly cas = input.required<BaseJuridique[]>();
  /** There is no other one. */
  readonly isSeul = input(false);
  readonly entreprises = input<Pick<Entreprise, 'idEntreprise' | 'nomEntreprise'>[]>([]);
  /** It frees a retirement contract: its papers come next. */
  readonly isContrat = input(false);
  readonly ouvert = input(false);
  /** What was chosen here before. */
  readonly avant = input<Partial<EvenementChoisi>>();
  readonly pending = input(false);
  /** The chosen event frees nothing; other orders move what it could free. */
  readonly isVide = input(false);
  /** What it concerns, and is available already. */
  readonly disponible = input<number>();
  /** Nobody could tell what it frees. */
  readonly isEchec = input(false);
  readonly enMouvement = input<readonly EnMouvement[]>([]);
  readonly basculer = output<boolean>();
  readonly choisi = output<EvenementChoisi>();

  protected readonly motifs = MOTIFS;
  /** The most common ones come first. */
  protected readonly exemples = computed(() => this.cas().slice(0, 4));
  protected readonly autre = computed(() =>
    this.isSeul() ? 'rachat#ui.page.rachat.accueil.evenement' : `${MOTIFS}AUTRES`,
  );
  /** Those of a contract have none. */
  protected readonly icone = computed(() => {
    const nom = !this.isContrat() && ICONES[this.code()];
    return nom && environment.path.icon + nom;
  });
  protected readonly aujourdhui = getJour(getAujourdhui());
  protected readonly choix = linkedSignal(() => this.avant()?.idSousMotif);
  protected readonly idSousMotif = computed(() => {
    const [seul, autre] = this.cas();
    return seul && !autre ? seul.idSousMotif : (this.choix() ?? '');
  });
  protected readonly idEnt = linkedSignal(() => this.avant()?.idEnt ?? '');
  /** That of another event is not its date. */
  private readonly dateAvant = computed(() => {
    const avant = this.avant();
    return avant?.idSousMotif === this.idSousMotif() ? avant?.date : undefined;
  });
  protected readonly date = linkedSignal(() => this.dateAvant() ?? '');
  /** A home is bought on the day on which its sale was agreed. */
  protected readonly isAchat = computed(() =>
    isAchatLogement(this.cas().find(({ idSousMotif }) => idSousMotif === this.idSousMotif())?.codeSousMotif),
  );
  /** The first day of an event that still frees money. */
  protected readonly minimum = computed(() => {
    const cas = this.cas().find(({ idSousMotif }) => idSousMotif === this.idSousMotif());
    return cas?.dateMinimaleMotif && getJour(cas.dateMinimaleMotif);
  });
  private readonly isFuture = computed(() => this.date() > getJour(getAujourdhui()));
  /** Until when an event that is still to come will free money. */
  protected readonly fin = computed(() => {
    const minimum = this.minimum();
    return this.isFuture() && minimum ? getFinEvenement(this.date(), minimum) : undefined;
  });
  protected readonly erreur = computed(() => {
    if (this.isFuture()) return this.isAchat() ? 'date_future_achat' : `date_future${this.fin() ? '_fin' : ''}`;
    return isDate(this.date()) && this.date() < (this.minimum() ?? '') ? 'date_ancienne' : '';
  });
  /** Who leaves an employer frees nothing with the others. */
  protected readonly isDUneSeule = computed(() => this.code() === 'SORTIE_ENTREPRISE' && this.entreprises().length > 1);
  protected readonly manque = computed(() => {
    if (!this.idSousMotif()) return 'motif_manque';
    if (this.isDUneSeule() && !this.idEnt()) return 'entreprise_manque';
    return isDate(this.date()) ? '' : 'date_manque';
  });
  /** Of one employer among several, nothing is said of the others. */
  protected readonly raisonVide = computed(() => {
    if (this.idEnt() && this.entreprises().length > 1 && !this.isDUneSeule()) return '_entreprise';
    if (this.enMouvement().at(0)?.montant) return '_mouvement';
    return this.disponible() ? '_disponible' : '';
  });
  protected readonly isValid = computed(() => !this.manque() && !this.erreur());

  protected valider(event: Event) {
    event.preventDefault();
    if (!this.isValid() || this.pending()) return;
    this.choisi.emit({ idSousMotif: this.idSousMotif(), date: this.date(), idEnt: this.idEnt() });
  }
}
