import { Component, computed, inject, input, output, signal } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { getFamilleAffichee } from '@app/core/dispositifs/types';
import { type FondsOffert } from '@app/core/fonds';
import { getSeul } from '@app/core/utils/lists';
import { getReste } from '@app/core/utils/money';
import { IndividuState } from '@app/core/individu';
import { Store } from '@ngxs/store';
import { map } from 'rxjs';
import { type FraisVersement } from './suivi-frais';
import { getDureeBlocage, isSplitFixe } from '@app/core/versement';
import { getRefusContrat, isSousMinimum, type SaisiePlan } from './montants';
import { RefusContratComponent } from './refus-contrat.component';
import { isAbondementDit, isRegleDite } from '@app/core/versement/regles-abondement';
import { ChampMontantComponent } from '@app/shared/champs/champ-montant.component';
import { AbondeComponent } from '@app/shared/fonds/choix-fonds/abonde.component';
import { InfosFondsComponent } from '@app/shared/fonds/choix-fonds/infos-fonds.component';
import { LienDeblocageComponent } from '@app/shared/fonds/deblocage/lien-deblocage.component';
import { AttenteComponent } from '@app/shared/page/attente.component';
import { ProfilRisquePipe } from '@app/shared/fonds/profil-risque.pipe';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { ArgentBloqueComponent } from '../argent-bloque.component';
import { RepartitionContratComponent } from '../repartition-contrat.component';
import { VersementProvider } from '../versement.provider';
import { ConfigProvider } from '@app/core/config/config.provider';

/** The payment into one plan: the amount, whether it is deducted from the income, and its fee. */
@Component({
  selector: 'app-plan-montant',
  imports: [
    AbondeComponent,
    ArgentBloqueComponent,
    AttenteComponent,
    ChampMontantComponent,
    FormatPipe,
    InfosFondsComponent,
    LienDeblocageComponent,
    RefusContratComponent,
    RepartitionContratComponent,
    TradComponent,
  ],
  templateUrl: './plan-montant.component.html',
  styles: `
    .saisie {
      display: flex;
      flex-wrap: wrap;
      gap: var(--e3);
    }
    .saisie label {
      flex: 1 1 8em;
    }
    .euros {
      display: grid;
      grid-template-columns: 1fr auto;
      flex: 0 1 10rem;
      column-gap: var(--e2);
    }
    .euros > [aria-hidden] {
      line-height: 52px;
    }
    .choix label {
      min-height: 44px;
    }
    .note:empty {
      display: none;
    }
  `,
  // What the amount is for stands in the question of the step alone.
  host: {
    '[class]': '"carte dispositif famille--" + famille()',
    '[attr.data-a-remplir]': "defaut() === 'vide' ? '' : null",
    role: 'group',
    'aria-labelledby': 'question',
  },
})
export class PlanMontantComponent {
  readonly saisie = input.required<SaisiePlan>();
  /** What the step still asks for. */
  readonly defaut = input('');
  readonly frais = input<FraisVersement | undefined>();
  /** The payment that earns all that the employer still adds here; 0 where none is proposed. */
  readonly abonde = input(0);
  readonly montant = output<number | undefined>();
  readonly deductible = output<boolean>();
  readonly reessayer = output();

  private readonly provider = inject(VersementProvider);
  private readonly offre = this.provider.offre;
  protected readonly question =
    'versement#ui.page.versement.supports.' + inject(ConfigProvider).edition.questionDeductible;
  protected readonly plan = computed(() => this.saisie().plan);
  protected readonly id = computed(() => `montant-${this.plan().codeDispositifMetier}`);
  protected readonly famille = computed(() => getFamilleAffichee(this.plan()));
  private readonly individu = inject(Store).selectSignal(IndividuState.individu);
  protected readonly blocage = computed(() => getDureeBlocage(this.plan(), this.individu()));
  private readonly profils = inject(ProfilRisquePipe);
  /** Each pocket may have its own. */
  protected readonly profil = computed(() => {
    const noms = this.plan().listDispos.map(({ profilePilotageDto }) =>
      this.profils.transform(profilePilotageDto?.profilDeRisque, 'ui.label.a_choisir'),
    );
    return [...new Set(noms)].join(', ');
  });
  /** How the money is managed: a plan of which a part is piloted stands here twice. */
  protected readonly gestion = computed(() => {
    const gestion = getSeul(this.plan().listDispos.map((poche) => poche.gestion));
    // A contract or an insured plan chooses the funds of a payment itself.
    return gestion === 'libre' && isSplitFixe(this.plan()) ? undefined : gestion;
  });
  private readonly abondement = computed(() =>
    this.offre.getAbondement(this.plan().idEntreprise, [this.plan()], this.provider.reponses().rythme?.frequence),
  );
  protected readonly isRegleDite = computed(() => isRegleDite(this.abondement()));
  /** The fund that takes all: no page will ask for it, nor show it. */
  protected readonly seul = computed(() => {
    const { plan, choix, deductible } = this.saisie();
    if (this.isSplitFixe()) return undefined;
    const possibles = deductible === undefined && choix.length ? choix : [deductible];
    const [fonds, ...autres] = possibles.map((deductible) => this.provider.getSupportSeul({ plan, deductible }));
    if (!fonds || autres.some((autre) => autre?.idFonds !== fonds.idFonds)) return undefined;
    return { ...fonds, isAbonde: isAbondementDit(this.abondement()) && !!fonds.flagAbondableVV };
  });
  protected readonly montrerRegle = ({ idDispositif = '', idFonds }: Partial<FondsOffert>) =>
    this.provider.montrerRegle(this.plan(), idDispositif, idFonds);
  /** Other payments for retirement lower taxes: this page has said so, or the one before. */
  protected readonly isSeulSansEffet = computed(
    () => this.famille() === 'er' && !this.saisie().choix.length && this.offre.reduitImpot(this.plan().idEntreprise),
  );
  protected readonly isSplitFixe = computed(() => isSplitFixe(this.plan()));
  /** Whether the payment is deducted is still to be said. */
  protected readonly isChoixAttendu = computed(() => {
    const { montant, choix, deductible } = this.saisie();
    return montant > 0 && choix.length > 1 && deductible === undefined;
  });
  protected readonly isSousMinimum = computed(() => isSousMinimum(this.saisie()));
  protected readonly enTrop = computed(() => (this.abonde() ? getReste(this.saisie().montant, [this.abonde()]) : 0));
  protected readonly net = computed(() => {
    const frais = this.frais();
    return frais?.etat === 'connu' ? getReste(frais.montant, [frais.frais]) : undefined;
  });

  // How the insurer would share it out

  protected readonly isRepartitionVoulue = signal(false);
  private readonly code = computed(() => this.plan().codeDispositifMetier);
  private readonly isDeduit = computed(() => this.saisie().deductible);
  protected readonly init = rxResource({
    params: () => (this.isRepartitionVoulue() ? { code: this.code(), deductible: this.isDeduit() } : undefined),
    stream: ({ params }) => this.provider.getInits([params]).pipe(map((inits) => inits[params.code])),
  });
  protected readonly refus = computed(() => {
    const rythme = this.provider.reponses().rythme!;
    return this.init.hasValue() ? getRefusContrat(this.init.value(), rythme, this.saisie().montant) : undefined;
  });
}
