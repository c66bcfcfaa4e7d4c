import { Component, computed, effect, inject, input, model, output, untracked } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { type Categorie } from '@app/core/alerte';
import { isGestionProfilee, isProfilComplet, type Plan } from '@app/core/dispositifs';
import { type Flux } from '@app/core/flux';
import { type FondsOffert, getCleFonds } from '@app/core/fonds';
import { getSeul } from '@app/core/utils/lists';
import {
  getRaisonRepartition,
  getReparti,
  getResteARepartir,
  type LigneRepartition,
  type Repartition,
  RIEN_REPARTI,
} from '@app/core/utils/repartition';
import { type ReglesAbondement } from '@app/core/versement/regles-abondement';
import { RepartitionComponent } from '../../flux/repartition/repartition.component';
import { AttenteComponent } from '../../page/attente.component';
import { TradComponent } from '../../texte';
import { FormatPipe } from '../../texte/format.pipe';
import { map, type Observable } from 'rxjs';
import { AvertissementsFondsService } from '../avertissements-fonds.service';
import { PlanPiloteComponent } from '../grille-pilote/plan-pilote.component';
import { AbondeComponent } from './abonde.component';
import { type SansPart } from './comme-avoirs';
import { InfosFondsComponent } from './infos-fonds.component';
import { ProfilRisquePipe } from '../profil-risque.pipe';

/**
 * Into which funds of one plan? A fund that has a notice is closed until the saver has accepted it, and nothing goes on
 * while the notices are not known. What can take all alone does.
 *
 * `<app-choix-fonds #choix [total]="800" [fonds]="fonds()" [categorie]="place" [flux]="flux"
 * [(repartition)]="repartition" />`, then `choix.raison()` for why the saver can't go on, `getFondsChoisis` for the order.
 */
@Component({
  selector: 'app-choix-fonds',
  imports: [
    AbondeComponent,
    AttenteComponent,
    FormatPipe,
    InfosFondsComponent,
    PlanPiloteComponent,
    RepartitionComponent,
    TradComponent,
  ],
  template: `
    @if (sans().length) {
      <p class="message message--info" role="status">
        <span>
          @for (un of sans(); track un.fonds) {
            <trad
              [key]="'ui.component.choix_fonds.sans_' + un.raison"
              [interpolation]="{ fonds: un.fonds }"
            />&ngsp;<br />
          }
          @if (hasReste()) {
            <trad key="ui.component.choix_fonds.reste" />
          }
        </span>
      </p>
    }
    @if (!charge.hasValue()) {
      <app-attente [de]="charge" erreur="ui.component.choix_fonds.erreur" />
    } @else if (seule(); as seule) {
      <section class="carte">
        <ul class="lignes">
          <li>
            <strong>{{ seule.libelle }}</strong>
            <span class="montant">{{ total() | format: 'amount' }}&nbsp;€</span>
          </li>
        </ul>
        @if (!isToutAbonde()) {
          <app-abonde [fonds]="parCle().get(seule.cle)!" [nom]="seule.libelle" [montrerRegle]="regleParFonds()" />
        }
        @if (!pilotesActifs().length) {
          <app-infos-fonds [fonds]="parCle().get(seule.cle)!" />
        }
      </section>
    } @else {
      <app-repartition
        [total]="total()"
        [lignes]="lignes()"
        [offersPourcentage]="total() !== undefined && lignes().length > 1"
        [(repartition)]="repartition"
        (approche)="ouvrir($event)"
      >
        <ng-template #sousLigne let-cle let-nom="nom">
          @let offert = parCle().get(cle)!;
          @if (!isToutAbonde()) {
            <app-abonde [fonds]="offert" [nom]="nom" [montrerRegle]="regleParFonds()" />
          }
          @if (!piloteOf(offert)) {
            <app-infos-fonds [fonds]="offert" />
          }
        </ng-template>
      </app-repartition>
    }
    @for (plan of pilotesActifs(); track plan.idDispositif) {
      <app-plan-pilote
        [dispositif]="plan"
        [nom]="pilotesActifs().length > 1 || plan.nomExact !== plan.nom ? plan.nomExact : ''"
        [accords]="categorie() === 'ARBITRAGE_FONDS_POPIN' ? flux() : undefined"
        (modifier)="modifierProfil.emit($event)"
      />
    }
    @if (regleSeule(); as idDispositif) {
      <button type="button" class="bouton bouton--lien regle" (click)="montrerRegle()?.({ idDispositif })">
        <trad key="ui.component.choix_fonds.regle" />
      </button>
    }
  `,
  styles: `
    .regle {
      justify-self: start;
    }
  `,
  host: { class: 'colonne' },
})
export class ChoixFondsComponent {
  private readonly profils = inject(ProfilRisquePipe);
  private readonly avertissements = inject(AvertissementsFondsService);

  /** Euros; absent when the funds make the total. */
  readonly total = input<number | undefined>();
  readonly fonds = input<readonly FondsOffert[]>([]);
  /** Where the notices of this flow stand. */
  readonly categorie = input.required<Categorie>();
  readonly modifierProfil = output<'modifier' | 'valider'>();
  /** Opens the employer's rule, where it tells how it tops up a fund. */
  readonly montrerRegle = input<(fonds: Partial<FondsOffert>) => void>();
  /** The employer's rules about a plan. */
  readonly getRegles = input<(idDispositif: string) => Observable<ReglesAbondement>>();
  /** The plan, where it is piloted: its first fund stands for all of it. */
  readonly pilote = input<Plan | undefined>();
  /** Piloted plans beside free ones: each stands with its first fund. */
  readonly pilotes = input<readonly Plan[]>([]);
  /** Those that take nothing of the split that was proposed. */
  readonly sans = input<readonly SansPart[]>([]);
  /** Some of the money is shared out, and some is not. */
  protected readonly hasReste = computed(
    () => getReparti(this.repartition()) > 0 && getResteARepartir(this.total(), this.repartition()) > 0,
  );
  readonly repartition = model<Repartition>(RIEN_REPARTI);
  /** Keeps the notices that the saver has accepted. */
  readonly flux = input.required<Flux>();

  /** The notices. */
  protected readonly charge = rxResource({
    params: () => this.categorie(),
    stream: ({ params }) => this.avertissements.load(params).pipe(map(() => true)),
  });
  protected readonly parCle = computed(() => new Map(this.fonds().map((fonds) => [getCleFonds(fonds), fonds])));
  protected readonly lignes = computed<LigneRepartition[]>(() => {
    if (!this.charge.hasValue()) return [];
    return (this.pilote() ? this.fonds().slice(0, 1) : this.fonds()).map((fonds) => ({
      cle: getCleFonds(fonds),
      libelle: this.nommer(fonds),
      groupe: fonds.groupe,
      min: fonds.min,
      max: fonds.max,
      isFermee: this.avertissements.isFerme(fonds, this.categorie(), this.flux()),
    }));
  });
  /** The plan whose funds earn a top-up, where there are several in one. */
  private readonly planAbonde = computed(() => {
    const abondes = this.fonds().filter(({ isAbonde }) => isAbonde);
    return abondes.length > 1 ? getSeul(abondes.map(({ idDispositif }) => idDispositif)) : undefined;
  });
  private readonly regles = rxResource({
    params: () => {
      const [getRegles, plan] = [this.getRegles(), this.planAbonde()];
      return getRegles && plan ? { getRegles, plan } : undefined;
    },
    stream: ({ params: { getRegles, plan } }) => getRegles(plan),
  });
  /** The plan of which one rule holds for all funds, as most times: it stands once, below them. */
  protected readonly regleSeule = computed(() => {
    const { listeAbondementGroupeFondsDto: groupes = [] } = this.regles.hasValue() ? this.regles.value() : {};
    const isSeule = !!this.getRegles() && groupes.filter(({ abondementRegleDto }) => abondementRegleDto).length < 2;
    return isSeule ? this.planAbonde() : undefined;
  });
  protected readonly regleParFonds = computed(() => (this.regleSeule() ? undefined : this.montrerRegle()));
  protected readonly isToutAbonde = computed(
    () => !!this.regleSeule() && this.fonds().every((fonds) => fonds.isAbonde),
  );
  protected piloteOf({ idDispositif }: FondsOffert) {
    return this.pilote() ?? this.pilotes().find((plan) => plan.idDispositif === idDispositif);
  }
  protected nommer(fonds: FondsOffert) {
    const plan = this.piloteOf(fonds);
    return plan ? this.profils.nommer(plan.profilePilotageDto?.profilDeRisque) : fonds.libelleFonds;
  }
  /** The piloted plans that take something. */
  protected readonly pilotesActifs = computed(() => {
    const { lignes } = this.repartition();
    const actifs = this.fonds().filter((fonds) => this.seule() || lignes[getCleFonds(fonds)] > 0);
    const seul = this.pilote();
    return seul ? [seul] : actifs.flatMap((fonds) => this.piloteOf(fonds) ?? []);
  });
  /** The only line, which takes all. */
  protected readonly seule = computed(() => {
    const [ligne, autre] = this.lignes();
    return ligne && !autre && !ligne.isFermee && this.total() !== undefined ? ligne : undefined;
  });

  /** The key of what keeps the saver from going on; empty when nothing does. */
  readonly raison = computed(() => {
    if (!this.charge.hasValue()) return 'ui.component.choix_fonds.verification';
    const aChoisir = this.pilotesActifs().filter((plan) => !isProfilComplet(plan));
    if (aChoisir.length) {
      const isRisqueSeul = aChoisir.every(isGestionProfilee);
      return `ui.component.${isRisqueSeul ? 'part_pilotee.sans_profil' : 'choix_fonds.plan_pilote.a_choisir'}`;
    }
    return getRaisonRepartition(this.total(), this.repartition(), this.lignes());
  });

  constructor() {
    effect(() => {
      const [seule, total] = [this.seule(), this.total()];
      if (!seule || !total || untracked(this.repartition).lignes[seule.cle] === total) return;
      this.repartition.set({ unite: 'euros', lignes: { [seule.cle]: total } });
    });
  }

  /** The fund that was asked for last. */
  private demande?: string;
  /** Once the notice is accepted, the saver goes on at the field that it held back. */
  protected async ouvrir(cle: string) {
    const choisi = this.parCle().get(cle);
    if (!choisi) return;
    this.demande = cle;
    const isDemande = () => this.demande === cle;
    const fonds = { ...choisi, isSeul: this.lignes().length === 1 };
    if (!(await this.avertissements.accepter(fonds, this.categorie(), this.flux(), isDemande))) return;
    setTimeout(() => document.getElementById(`montant-${cle}`)?.focus());
  }
}
