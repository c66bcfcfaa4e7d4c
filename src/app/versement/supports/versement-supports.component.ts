import { Component, computed, inject, signal } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { type FondsOffert, getCleFonds } from '@app/core/fonds';
import { getSomme } from '@app/core/utils/money';
import { changerUnite, getUniteChoisie, preremplir, type Repartition, RIEN_REPARTI } from '@app/core/utils/repartition';
import { getPartsVersement, getPochesVisees, type Support } from '@app/core/versement';
import { isAbondementDit, isRegleDite } from '@app/core/versement/regles-abondement';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { ChoixFondsComponent } from '@app/shared/fonds/choix-fonds/choix-fonds.component';
import { partagerCommeAvoirs, type SansPart } from '@app/shared/fonds/choix-fonds/comme-avoirs';
import { InconnusComponent } from '@app/shared/messages/inconnus.component';
import { QuestionsFrequentesComponent } from '@app/shared/messages/questions-frequentes/questions-frequentes.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { ABONDEMENT_INCONNU } from '../offre-versement.service';
import { NOTICES } from '../versement.provider';
import { AjoutVersementComponent } from './ajout-versement.component';
import { VersementProvider } from '../versement.provider';

/** The fourth step, once for each plan that leaves a choice: into which funds? */
@Component({
  selector: 'app-versement-supports',
  imports: [
    AjoutVersementComponent,
    ChoixFondsComponent,
    EtapeComponent,
    FormatPipe,
    InconnusComponent,
    QuestionsFrequentesComponent,
    TradComponent,
  ],
  template: `@if (choisi(); as choisi) {
    <app-etape
      titre="versement#ui.page.versement.supports.question"
      [tag]="{ name: 'choix_supports', chapter1: 'versement', level2: 2 }"
      [raison]="choix.raison()"
      (suivant)="next()"
    >
      <p sousTitre class="doux">
        <trad
          key="versement#ui.page.versement.supports.explication"
          [interpolation]="{ montant: choisi.montant | format: 'amount', plan: choisi.plan.nom }"
        />
      </p>
      @if (offersAvoirs()) {
        <button type="button" class="bouton bouton--clair avoirs" (click)="repartirCommeAvoirs()">
          <trad key="versement#ui.page.versement.supports.comme_avoirs" />
        </button>
      }
      <app-choix-fonds
        #choix
        [total]="choisi.montant"
        [fonds]="fonds()"
        [montrerRegle]="isRegleDite() ? montrerRegle : undefined"
        [getRegles]="isRegleDite() ? provider.getRegles : undefined"
        [pilote]="supports().pilote"
        [categorie]="notices"
        [flux]="provider.flux"
        [sans]="sans()"
        [(repartition)]="repartition"
      />
      <app-inconnus
        [textes]="ailleurs() === 'inconnu' ? [abondementInconnu] : []"
        (reessayer)="provider.offre.loadSalaries().subscribe()"
      />
      @if (ailleurs() === 'chiffre' && isToutReparti()) {
        <app-ajout-versement pied class="petit" [parts]="parts()" />
      }
      <app-questions-frequentes [type]="isAbonde() ? 'ZARV_VV_REPART,ZARV_ABO' : 'ZARV_VV_REPART'" />
    </app-etape>
  }`,
  styles: `
    .avoirs {
      justify-self: start;
    }
  `,
})
export class VersementSupportsComponent {
  protected readonly provider = inject(VersementProvider);
  private readonly code = inject(ActivatedRoute).snapshot.paramMap.get('code') ?? '';
  protected readonly notices = NOTICES;

  protected readonly choisi = computed(() => this.provider.choisis().find(({ code }) => code === this.code));
  protected readonly supports = computed(() => {
    const choisi = this.choisi();
    return choisi ? this.provider.getSupports(choisi) : { fonds: [] };
  });
  protected readonly repartition = signal<Repartition>(
    this.provider.reponses().supports?.[this.code] ?? {
      ...RIEN_REPARTI,
      unite: getUniteChoisie(this.provider.reponses().supports),
    },
  );

  /** A payment for the employer's top-up is shared out over the funds that earn it. */
  private readonly sert = ({ flagAbondableVV }: Pick<Support, 'flagAbondableVV'>) =>
    this.provider.reponses().type !== 'abondement' || !!flagAbondableVV;
  /** A split like that of the money already there needs some, and none that is changing funds. */
  protected readonly offersAvoirs = computed(() => {
    const { fonds, pilote } = this.supports();
    const hasAvoirs = fonds.some((f) => f.mtBrut && this.sert(f));
    return !pilote && fonds.length > 1 && hasAvoirs && this.provider.tenue.isConnue(fonds);
  });
  /** The funds that are held, and take nothing of the proposed split. */
  protected readonly sans = signal<readonly SansPart[]>([]);
  protected async repartirCommeAvoirs() {
    const { montant = 0 } = this.choisi() ?? {};
    const offerts = this.supports().fonds.filter(this.sert);
    const fermes = this.getFermes(offerts);
    const refuses: string[] = [];
    const getRaison = ({ idFonds }: Support) => (refuses.includes(idFonds) ? 'refuse' : undefined);
    for (;;) {
      const { lignes, sans } = partagerCommeAvoirs(montant, offerts, { fermes, getRaison });
      const refuse = await this.getRefuse(offerts.filter((fonds) => getCleFonds(fonds) in lignes));
      if (refuse) refuses.push(refuse.idFonds);
      else return this.proposer(montant, lignes, sans);
    }
  }

  /** The first fund whose notice the saver does not accept. */
  private async getRefuse(supports: readonly Support[]) {
    for (const fonds of supports) if (!(await this.provider.accepter(fonds))) return fonds;
    return undefined;
  }

  /** What is held there in funds that take nothing; of a payment for the top-up, what earns it. */
  private getFermes(offerts: readonly Support[]) {
    const choisi = this.choisi();
    const poches = choisi ? getPochesVisees(choisi.plan, this.rythme?.frequence ?? 'unique', choisi.deductible) : [];
    const cles = offerts.map(getCleFonds);
    return this.provider.offre
      .dispositifs()
      .filter((plan) => poches.some(({ idDispositif }) => idDispositif === plan.idDispositif))
      .flatMap(({ idDispositif, positionsSalarieFondsDto }) =>
        positionsSalarieFondsDto.filter((f) => this.sert(f) && !cles.includes(getCleFonds({ ...f, idDispositif }))),
      );
  }

  private proposer(montant: number, lignes: Record<string, number>, sans: readonly SansPart[]) {
    this.sans.set(sans);
    if (!Object.keys(lignes).length) return;
    const repartition: Repartition = { unite: 'euros', lignes };
    const isEnEuros = this.repartition().unite === 'euros';
    this.repartition.set(preremplir(isEnEuros ? repartition : changerUnite(montant, repartition)));
  }

  private readonly rythme = this.provider.reponses().rythme;
  private readonly abondement = computed(() => this.provider.getAbondement());
  protected readonly isAbonde = computed(() => isAbondementDit(this.abondement()));
  /** Also where this payment earns nothing: another one may. */
  protected readonly ailleurs = computed(() => this.provider.getAbondementAilleurs());
  protected readonly abondementInconnu = ABONDEMENT_INCONNU;
  protected readonly isRegleDite = computed(() => isRegleDite(this.abondement()));
  protected readonly fonds = computed(() =>
    this.supports().fonds.map((fonds) => ({ ...fonds, isAbonde: this.isAbonde() && !!fonds.flagAbondableVV })),
  );
  protected readonly montrerRegle = ({ idDispositif = '', idFonds }: Partial<FondsOffert>) =>
    this.provider.montrerRegle(this.choisi()!.plan, idDispositif, this.supports().pilote ? undefined : idFonds);
  /** All plans count: what one of them earns, the others can't. */
  protected readonly parts = computed(() =>
    this.provider
      .choisis()
      .flatMap((autre) =>
        autre.code === this.choisi()?.code
          ? getPartsVersement(autre, this.supports().fonds, this.repartition())
          : autre.parts,
      ),
  );

  /** The top-up of a part of the payment says nothing of the whole. */
  protected readonly isToutReparti = computed(
    () => getSomme(this.parts().map(({ brut }) => brut)) === this.provider.montant(),
  );

  constructor() {
    this.provider.flux.retenir('supports', this.repartition, this.sans);
  }

  protected next() {
    if (!this.choisi()) return;
    this.provider.flux.repondre({
      supports: { ...this.provider.reponses().supports, [this.code]: this.repartition() },
    });
    this.provider.chemin.avancer();
  }
}
