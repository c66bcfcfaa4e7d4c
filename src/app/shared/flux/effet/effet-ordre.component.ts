import { NgTemplateOutlet } from '@angular/common';
import { booleanAttribute, Component, computed, inject, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { type EffetOrdre, getFinAnnulation } from '@app/core/flux';
import { getAujourdhui, getJour, isLoinDeParis } from '@app/core/utils/dates';
import { groupBy } from '@app/core/utils/lists';
import { getSomme } from '@app/core/utils/money';
import { TradComponent } from '../../texte';
import { BlocagePipe } from '../../texte/blocage.pipe';
import { FormatPipe } from '../../texte/format.pipe';
import { RiskBulletComponent } from '../../fonds/risk-bullet.component';
import { PhraseSeuilComponent } from '../phrase-seuil.component';
import { AccordComponent } from '../accord.component';
import { ApresLeveesComponent } from './apres-levees.component';
import { EcheancesVenduesComponent } from './echeances-vendues.component';
import { PartFondsComponent } from './part-fonds.component';
import { PhraseRisqueComponent } from './phrase-risque.component';
import { PrixFondsComponent } from './prix-fonds.component';
import { ProfilRisquePipe } from '../../fonds/profil-risque.pipe';

type Arrivee = NonNullable<EffetOrdre['arrivees']>[number];
type Sorte = NonNullable<EffetOrdre['depart']>['type'] | Arrivee['type'];
const FAITS: Partial<Record<Sorte, 'place_fait' | 'prelevement_fait'>> = {
  place: 'place_fait',
  prelevement: 'prelevement_fait',
};
/** The texts that name the plan, or the employer, and those in their place where the record does not. */
const SANS_NOM = {
  place: 'place_sans_nom',
  place_fait: 'place_fait_sans_nom',
  garde: 'garde_sans_nom',
  employeur: 'employeur_sans_nom',
} as const;

/**
 * Shows the effect of an order on the saver's money: `<app-effet-ordre [effet]="effet()" />` in the confirmation,
 * `[compact]="true"` beside the choice that causes it. In the recap, `aComprendre` has the saver
 * accept what gets worse; other consents stand inside, beside the money. What comes
 * before the money is its `avant`, with `class="cote--haut"` on this: on a wide screen the consents begin beside that.
 */
@Component({
  selector: 'app-effet-ordre',
  imports: [
    AccordComponent,
    ApresLeveesComponent,
    BlocagePipe,
    ProfilRisquePipe,
    EcheancesVenduesComponent,
    FormatPipe,
    NgTemplateOutlet,
    PartFondsComponent,
    PhraseRisqueComponent,
    PhraseSeuilComponent,
    PrixFondsComponent,
    RiskBulletComponent,
    RouterLink,
    TradComponent,
  ],
  templateUrl: './effet-ordre.component.html',
  styles: `
    .sous {
      padding-left: var(--e4);
      border: 0;
    }
    .plus {
      color: var(--succes);
    }
    .pire {
      border-color: var(--attention);
    }
    .lignes li > :first-child {
      flex: 1 1 7em;
      min-width: 0;
    }
    .lignes li > :is(:last-child, strong):where(:not(:first-child)) {
      margin-left: auto;
      white-space: nowrap;
    }
    .lignes .phrase > strong {
      white-space: normal;
    }
    .lignes li > .note,
    .lignes .large > :last-child {
      flex: 1 1 100%;
      white-space: normal;
    }
  `,
  host: { '[class]': "isDeuxColonnes() ? 'cote' : 'colonne'" },
})
export class EffetOrdreComponent {
  private readonly blocages = inject(BlocagePipe);
  private readonly format = inject(FormatPipe);
  readonly effet = input<EffetOrdre>({});
  /** Only what changes for the saver, without the way there. */
  readonly compact = input(false);
  /** The saver has to accept that available money will be locked. */
  readonly aComprendre = input(false, { transform: booleanAttribute });

  /** The way of the money; a flow that tells it itself gives none. */
  protected readonly hasMouvements = computed(() => {
    const { depart, ajout, prelevements, frais, arrivees, impots } = this.effet();
    return !!depart || !!ajout || !!prelevements || frais !== undefined || !!arrivees?.length || !!impots;
  });
  /** What is sold, under the name of its plan where there are several. Its sum is known with all of its prices. */
  protected readonly plansVendus = computed(() => {
    const ventes = (this.effet().depart?.ventes ?? []).map((vente) => ({ ...vente, plan: vente.plan ?? '' }));
    return Object.entries(groupBy(ventes, 'plan')).map(([nom, ventes]) => {
      const montants = ventes.map(({ montant }) => montant);
      return { nom, ventes, montant: montants.every(Boolean) ? getSomme(montants) : 0 };
    });
  });
  /** Their names stand above what is sold from each. */
  protected readonly isPlansDits = computed(() => {
    const noms = this.plansVendus().map(({ nom }) => nom);
    return noms.length > 1 && noms.join(', ') === this.effet().depart?.libelle;
  });
  protected readonly isDeuxColonnes = computed(() => !this.compact() && this.hasMouvements());
  protected readonly hasDates = computed(
    () => !this.compact() && Object.values(this.effet().dates ?? {}).some(Boolean),
  );
  /** Money that is available today, and will not be. */
  protected readonly pire = computed(() => {
    const { jusque, disponible } = this.effet().blocage ?? {};
    if (!jusque || !disponible) return undefined;
    return {
      jusque,
      texte: this.blocages.getTexte('pire', jusque, { montant: this.format.transform(disponible, 'amount') }),
    };
  });
  /** Of all the money, where it is not told otherwise. */
  protected readonly blocage = computed(() => {
    const isDit = this.compact() ? this.pire() : this.effet().arrivees?.some((arrivee) => arrivee.blocage);
    return isDit ? undefined : this.effet().blocage;
  });

  protected readonly hasAjout = ({ fonds = [] }: Arrivee) => fonds.some(({ ajout }) => ajout);

  protected readonly annulable = computed(() => getFinAnnulation(this.effet()));
  /** Far from Paris that day ends at another hour. */
  protected readonly isCeJour = computed(() => this.annulable() === getJour(getAujourdhui()) && !isLoinDeParis());

  /** A movement that is still to come is not told as done. */
  protected getCle(type: Sorte, libelle?: string) {
    const nom = (this.effet().isFait && FAITS[type]) || type;
    return `ui.component.effet.${libelle === '' && nom in SANS_NOM ? SANS_NOM[nom as keyof typeof SANS_NOM] : nom}`;
  }
}
