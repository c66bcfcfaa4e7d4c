import { Component, computed, inject, signal } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { RiskBulletComponent } from '@app/shared/fonds/risk-bullet.component';
import { SansChangementComponent } from '../sans-changement.component';
import { RouterLink } from '@angular/router';
import { type Source } from '../arbitrage.model';
import { type Seuil } from '@app/core/dispositifs';
import { FondService, isQuotidien } from '@app/core/fonds';
import { getAujourdhui, getJour, getLatest } from '@app/core/utils/dates';
import { getSomme } from '@app/core/utils/money';
import { optionnel } from '@app/core/utils/optionnel';
import { preremplir } from '@app/core/utils/repartition';
import { parTranches } from '@app/core/utils/tranches';
import { ChampMontantComponent } from '@app/shared/champs/champ-montant.component';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { FichesFondsService } from '@app/shared/fonds/fiche-fond/fiches-fonds.service';
import { PhraseSeuilComponent } from '@app/shared/flux/phrase-seuil.component';
import { SeuilDialogComponent, type SeuilDialogData } from '@app/shared/flux/seuil-dialog.component';
import { AnnoncesComponent } from '@app/shared/messages/annonces.component';
import { QuestionsFrequentesComponent } from '@app/shared/messages/questions-frequentes/questions-frequentes.component';
import { EmpechementComponent } from '@app/shared/operation/empechement.component';
import { apresOrdre } from '@app/shared/operation/apres-ordre';
import { OrdresEnRouteComponent } from '@app/shared/operation/ordres-en-route.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { ArbitrageProvider } from '../arbitrage.provider';
import { getMinimumSource, getMontantArbitrable, getPartsSource, type LigneSource } from '../depart';
import { RetenuComponent } from './retenu.component';

const getFondsRares = ({ fonds }: LigneSource) =>
  fonds.filter(({ periodiciteVlFonds }) => !isQuotidien(periodiciteVlFonds)).map(({ idFonds }) => idFonds);

/** The second step: what is moved, and how much of it? */
@Component({
  selector: 'app-arbitrage-source',
  imports: [
    AnnoncesComponent,
    EmpechementComponent,
    ChampMontantComponent,
    EtapeComponent,
    FormatPipe,
    OrdresEnRouteComponent,
    PhraseSeuilComponent,
    SansChangementComponent,
    QuestionsFrequentesComponent,
    RetenuComponent,
    RiskBulletComponent,
    RouterLink,
    TradComponent,
  ],
  templateUrl: './arbitrage-source.component.html',
  styleUrl: './arbitrage-source.component.css',
})
export class ArbitrageSourceComponent {
  private readonly dialogs = inject(Dialogs);
  private readonly fonds = inject(FondService);
  protected readonly provider = inject(ArbitrageProvider);
  protected readonly fiches = inject(FichesFondsService);
  protected readonly tag = { name: 'choix_fonds_depart', chapter1: 'modifier_mes_placements', level2: 2 };

  private readonly stored = this.provider.reponses().source;
  private readonly cle = signal(this.provider.ligneSource()?.cle);
  /** What it can give may change meanwhile. */
  protected readonly ligne = computed(() => this.provider.lignesSource().find(({ cle }) => cle === this.cle()));
  /** The amount as it was typed, or all that can be moved. */
  protected readonly saisi = signal<number | 'tout' | undefined>(this.stored?.isTout ? 'tout' : this.stored?.montant);
  protected readonly montant = computed(() => {
    const saisi = this.saisi();
    return saisi === 'tout' ? this.arbitrable() : saisi && Math.min(saisi, this.arbitrable());
  });
  protected readonly seuil = signal<Seuil | undefined>(this.stored?.seuil);
  /** The days whose money may be moved; all of them when there is none. */
  protected readonly jours = signal<string[]>(this.stored?.echeances ?? []);
  protected readonly isParDates: boolean;
  /** The line whose notice is not known yet, or not accepted: nobody goes on before. */
  protected readonly demandee = signal<LigneSource | undefined>(undefined);

  protected readonly aujourdhui = getJour(getAujourdhui());
  /** The days that can be chosen: all that have passed are one choice. */
  protected readonly dates = computed(() => {
    const echeances = this.provider.lignesSource().flatMap(({ fonds }) => fonds.flatMap((fond) => fond.echeances));
    const jours = echeances.filter((e) => e.nbPartsArbitrable).map((e) => getJour(e.dateEcheance));
    const tous = [...new Set(jours)].sort();
    const passes = tous.filter((jour) => jour <= this.aujourdhui);
    return [...(passes.length ? [passes] : []), ...tous.slice(passes.length).map((jour) => [jour])];
  });
  /** One date is left, and it stays. */
  protected readonly isSeule = computed(() => this.dates().filter((date) => this.isEnJeu(date)).length === 1);
  /** The next prices of funds that do not have one each day. */
  private readonly prix = rxResource({
    params: () => this.provider.lignesSource().flatMap(getFondsRares),
    stream: ({ params }) => optionnel(this.fonds.getFondsVl([...new Set(params)])),
  });
  protected readonly lignes = computed(() =>
    this.provider.lignesSource().map((ligne) => {
      const arbitrable = getMontantArbitrable(ligne, this.jours());
      const cibles = this.provider.getCibles(ligne, arbitrable).length;
      const rares = getFondsRares(ligne);
      const prix = this.prix.value()?.filter(({ fondsDto }) => rares.includes(String(fondsDto.id))) ?? [];
      const prochainPrix = getLatest(prix.map(({ dateProchaineVL }) => dateProchaineVL));
      const isHorsDates = !arbitrable && getMontantArbitrable(ligne, []) > 0;
      return { ligne, arbitrable, isHorsDates, cibles, prochainPrix };
    }),
  );
  protected readonly dessinees = parTranches(this.lignes);
  /** Worked out once: a tick draws hundreds of lines. */
  protected readonly aLire = computed(
    () => new Set(this.provider.lignesSource().filter((ligne) => this.provider.isALire(ligne))),
  );
  /** Nothing of this plan can be moved, whatever the days. */
  protected readonly rien = computed(
    () =>
      !this.provider.lignesSource().some((ligne) => {
        const arbitrable = getMontantArbitrable(ligne, []);
        return arbitrable > 0 && this.provider.getCibles(ligne, arbitrable).length > 0;
      }),
  );
  /** What says more than the orders that hold the others, which stand below. */
  protected readonly retenues = computed(() =>
    this.dessinees().filter(
      ({ ligne, arbitrable }) => arbitrable || ligne.fonds.some(({ blocages }) => blocages.length),
    ),
  );
  protected readonly arbitrable = computed(() => {
    const ligne = this.ligne();
    return ligne ? getMontantArbitrable(ligne, this.jours()) : 0;
  });
  protected readonly montantGlobal = computed(() => getSomme(this.lignes().map(({ arbitrable }) => arbitrable)));
  protected readonly parts = computed(() => {
    const ligne = this.ligne();
    return ligne && getPartsSource(ligne, this.jours(), this.montant());
  });
  /** The smallest part of what is sold, or of what it buys. */
  protected readonly minimum = computed(() => {
    const ligne = this.ligne();
    if (!ligne) return 0;
    const cibles = this.provider.getCibles(ligne, this.arbitrable());
    return Math.max(getMinimumSource(ligne, this.arbitrable()), Math.min(...cibles.map(({ min }) => min)));
  });
  protected readonly isTropPetit = computed(() => !!this.montant() && this.montant()! < this.minimum());
  protected readonly raison = computed(() => {
    if (!this.ligne()) return 'arbitrage#ui.page.arbitrage.raison.fonds';
    if (!this.arbitrable()) return 'arbitrage#ui.page.arbitrage.raison.dates';
    if (this.isTropPetit()) return 'ui.component.repartition.raison.minimum';
    return this.montant() ? '' : 'arbitrage#ui.page.arbitrage.raison.montant';
  });
  /** A threshold watches one fund, never a piloted plan. */
  protected readonly instruments = computed(() => {
    const ligne = this.ligne();
    return (ligne?.idFonds && ligne.fonds[0].instrumentsDeclenchement) || [];
  });

  constructor() {
    this.provider.flux.retenir('source', this.cle, this.saisi, this.seuil, this.jours);
    this.isParDates = this.jours().length > 0;
    apresOrdre(this.provider.actualiser);
  }

  /** A line starts with all that can be moved of it. */
  protected async choisir(ligne: LigneSource) {
    this.cle.set(ligne.cle);
    this.saisi.set('tout');
    this.seuil.set(undefined);
    if (!(await this.accepter(ligne)) && this.cle() === ligne.cle) this.cle.set(undefined);
  }

  private async accepter(ligne: LigneSource) {
    this.demandee.set(ligne);
    try {
      return await this.provider.accepter(ligne, () => this.cle() === ligne.cle);
    } finally {
      if (this.demandee() === ligne) this.demandee.set(undefined);
    }
  }

  protected saisir(montant?: number) {
    this.saisi.set(montant === this.arbitrable() ? 'tout' : montant);
  }

  protected changeDate(date: readonly string[], champ: Pick<HTMLInputElement, 'checked'>) {
    const tous = this.dates().flat();
    const autres = (this.jours().length ? this.jours() : tous).filter((jour) => !date.includes(jour));
    const choisis = champ.checked || !autres.length ? [...autres, ...date] : autres;
    champ.checked = choisis.includes(date[0]);
    this.jours.set(choisis.length === tous.length ? [] : choisis.sort());
  }

  protected isEnJeu([jour]: readonly string[]) {
    return !this.jours().length || this.jours().includes(jour);
  }

  protected async openSeuil() {
    const data: SeuilDialogData = {
      instruments: this.instruments(),
      seuil: this.seuil(),
      vl: this.ligne()?.fonds[0].vl,
      chapter1: 'modifier_mes_placements',
    };
    const answer = await this.dialogs.open<Seuil | 'supprimer'>(SeuilDialogComponent, { data });
    if (answer) this.seuil.set(answer === 'supprimer' ? undefined : answer);
  }

  protected async next() {
    const ligne = this.ligne();
    const montant = this.montant();
    if (!ligne || !montant) return;
    if (!(await this.accepter(ligne))) return this.cle.set(undefined);
    const { idDispositif, idFonds } = ligne;
    const isTout = montant === this.arbitrable();
    const source: Source = { idDispositif, idFonds, montant, isTout, echeances: this.jours(), seuil: this.seuil() };
    this.provider.flux.repondre({ source });
    // The usual case is the short one: another plan is asked for on the next page.
    const cible = this.provider.proposee();
    if (cible && !this.provider.reponses().dispositifs) {
      const { lignes: dispositifs, proposee } = preremplir({ unite: 'euros', lignes: { [cible.code]: montant } });
      this.provider.flux.repondre({ dispositifs, proposee });
    }
    return this.provider.chemin.avancer();
  }
}
