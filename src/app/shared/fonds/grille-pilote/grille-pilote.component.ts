import { Component, computed, inject, signal } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { MAT_DIALOG_DATA, MatDialogModule, MatDialogRef, MatDialogState } from '@angular/material/dialog';
import { Categorie } from '@app/core/alerte';
import { Presence } from '@app/core/app/presence.service';
import { type Plan, DispositifsState, isGestionProfilee, NewDispositifRequest } from '@app/core/dispositifs';
import { EntrepriseService } from '@app/core/entreprise';
import { Envois, type Issue, siFait } from '@app/core/envoi';
import { type Texte } from '@app/core/flux';
import { prendArgent } from '@app/core/fonds/fonds-offerts';
import { GraphePiloteService } from '@app/core/fonds/graphe-pilote.service';
import { getMontantEnRoute } from '@app/core/operation/parts-demandees';
import { RepartitionTenueService } from '@app/core/operation/repartition-tenue.service';
import { getAujourdhui } from '@app/core/utils/dates';
import { getReste, getSommeEntiere } from '@app/core/utils/money';
import { getFamilleAffichee } from '@app/core/dispositifs/types';
import { format } from '@app/core/utils/format';
import { optionnel } from '@app/core/utils/optionnel';
import { Store } from '@ngxs/store';
import { needed } from '@vek/calls';
import { CENTS_PERDUS, removeDuplicates } from '@vek/common';
import { LexivoState } from '@vek/texts';
import { map } from 'rxjs';
import { ReposComponent } from '../../flux/repos.component';
import { AttenteComponent } from '../../page/attente.component';
import { CloneurPermDirective } from '../../page/cloneur-perm.directive';
import { TradComponent, TranslatePipe } from '../../texte';
import { FormatPipe } from '../../texte/format.pipe';
import { type Accords, AvertissementsFondsService } from '../avertissements-fonds.service';
import { GrapheGrilleComponent } from './graphe-grille.component';
import { getActionProfil } from './grille';
import { AppProvider } from '@app/core/app/app.provider';
import { ProfilRisquePipe } from '../profil-risque.pipe';

type Choix = Record<'profil' | 'horizon', string>;

export interface PlansPilotes {
  /** They change together: the first one stands for them. */
  plans: readonly Plan[];
  /** Of the switch in which they change. */
  accords?: Accords;
}

/** The plan has this risk and this date already. */
function isPilote({ profilePilotageDto: pilotage }: Pick<Plan, 'profilePilotageDto'>, { profil, horizon }: Choix) {
  const [annee, mois] = (pilotage?.dateHorizonPlacement ?? '').split('-');
  return pilotage?.profilDeRisque === profil && (!horizon || `${mois}/${annee}` === horizon);
}

const piloter = (plan: Plan, { profil, horizon }: Choix): Plan => ({
  ...plan,
  profilePilotageDto: {
    ...plan.profilePilotageDto,
    profilDeRisque: profil,
    ...(horizon && { dateHorizonPlacement: horizon.split('/').reverse().join('-') }),
  },
});

/**
 * Lets the saver try other risk profiles and horizons for piloted plans, and keep one. Closes with `true` once all have
 * changed.
 */
@Component({
  selector: 'app-grille-pilote',
  imports: [
    AttenteComponent,
    CloneurPermDirective,
    FormatPipe,
    GrapheGrilleComponent,
    MatDialogModule,
    ProfilRisquePipe,
    ReposComponent,
    TradComponent,
    TranslatePipe,
  ],
  templateUrl: './grille-pilote.component.html',
  styles: `
    .deux {
      display: grid;
      grid-template-columns: 1fr 1fr;
      gap: var(--e3);
    }
  `,
})
export class GrillePiloteComponent {
  private readonly profils = inject(ProfilRisquePipe);
  private readonly format = inject(FormatPipe);
  private readonly service = inject(GraphePiloteService);
  private readonly store = inject(Store);
  private readonly app = inject(AppProvider);
  private readonly envois = inject(Envois);
  private readonly dialog = inject<MatDialogRef<GrillePiloteComponent, boolean>>(MatDialogRef);
  private readonly presence = inject(Presence);
  private readonly entreprises = inject(EntrepriseService);
  private readonly avertissements = inject(AvertissementsFondsService);
  private readonly tenue = inject(RepartitionTenueService);
  private readonly data = inject<PlansPilotes>(MAT_DIALOG_DATA);
  private readonly dispositifs = signal(this.data.plans);
  protected readonly dispositif = this.dispositifs()[0];

  protected readonly titre = getActionProfil(this.dispositif);
  private readonly pilotage = this.dispositif.profilePilotageDto;
  protected readonly isGestionProfilee = isGestionProfilee(this.dispositif);
  protected readonly famille = getFamilleAffichee(this.dispositif);
  protected readonly grilles = this.dispositif.grillesPilotageDto ?? [];

  /** One that is offered no more is to be chosen anew. */
  protected readonly profil = signal(
    this.grilles.find(({ profilDeRisque }) => profilDeRisque === this.pilotage?.profilDeRisque)?.profilDeRisque ?? '',
  );
  private readonly prendProfil = ({ grillesPilotageDto: grilles }: Plan) =>
    !!grilles?.some((grille) => grille.profilDeRisque === this.profil());
  /** Those that can have the chosen risk, and don't have it yet: the others keep theirs. */
  private readonly concernes = computed(() => {
    const choix = this.choix();
    return this.dispositifs()
      .filter(this.prendProfil)
      .filter((plan) => !choix || !isPilote(plan, choix));
  });
  protected readonly inchanges = computed(() =>
    this.dispositifs().flatMap((plan) => (plan.mtBrut && !this.prendProfil(plan) ? plan.nomExact : [])),
  );
  /** With what is on its way there, which follows; absent where some of it is not known. */
  protected readonly montant = computed(() => {
    const concernes = this.concernes();
    const enRoute = this.tenue.isInconnue() ? undefined : getMontantEnRoute(this.tenue.getVers(concernes));
    return getSommeEntiere([enRoute, ...concernes.map(({ mtBrut }) => mtBrut)]);
  });
  private readonly partants = computed(() => this.tenue.getPartants(this.concernes()));
  /** Without what orders under way take elsewhere. */
  protected readonly montantChange = computed(() => {
    const [montant, partants] = [this.montant(), this.partants().map((un) => un.montant)];
    const reste = montant === undefined ? undefined : getReste(montant, partants);
    return reste !== undefined && reste <= CENTS_PERDUS ? 0 : reste;
  });
  protected readonly restent = computed(() =>
    [...new Set(this.partants().map(({ isRetrait }) => (isRetrait ? 'retrait' : 'ailleurs')))].map(
      (ordre) => `ui.component.part_pilotee.sans_${ordre}`,
    ),
  );
  protected readonly confirmation = computed(() => {
    const montant = this.montantChange();
    return `ui.component.part_pilotee.confirmation${montant === undefined ? '_inconnue' : montant ? '' : '_vide'}`;
  });
  protected readonly mois = signal(this.pilotage?.dateHorizonPlacement?.slice(5, 7) ?? '');
  protected readonly annee = signal(this.pilotage?.dateHorizonPlacement?.slice(0, 4) ?? '');
  protected readonly listMonths = this.getListMonth();
  protected readonly listYear = Array.from({ length: 100 }, (_, i) => String(getAujourdhui().getUTCFullYear() + i));

  /** The month and the year are chosen both or neither. */
  private readonly manque = computed(() => {
    if (!this.profil()) return 'sans_profil';
    return this.isGestionProfilee || (this.mois() && this.annee()) ? '' : 'sans_horizon';
  });
  protected readonly isPast = computed(
    () => !!this.mois() && !!this.annee() && new Date(`${this.annee()}-${this.mois()}-01`) < getAujourdhui(),
  );
  private readonly choix = computed(() =>
    !this.manque() && !this.isPast()
      ? { profil: this.profil(), horizon: this.mois() && `${this.mois()}/${this.annee()}` }
      : undefined,
  );
  /** Why the saver can't go on yet. */
  protected readonly raison = computed(() => (this.choix() && !this.concernes().length ? 'actuel' : this.manque()));
  /** The grid of what is chosen now. */
  protected readonly grille = rxResource({
    params: () => this.choix(),
    stream: ({ params: { profil, horizon } }) =>
      this.service.getGraphPilote(this.dispositif.idDispositif, profil, horizon && `01/${horizon}`).pipe(map(needed)),
  });
  protected readonly aConfirmer = signal(false);
  protected readonly pending = signal(false);
  protected readonly echec = signal<Texte | undefined>(undefined);

  constructor() {
    this.tenue.load();
  }

  private getListMonth() {
    const lng = this.store.selectSnapshot(LexivoState.activeLng);
    return Array.from({ length: 12 }, (_, i) => {
      const value = String(i + 1).padStart(2, '0');
      return { value, name: format(`2000-${value}-01`, 'date', lng, 'MMMM') };
    });
  }

  protected readonly avantApres = computed(() => {
    const horizon = (date?: string) =>
      date
        ? format(`${date.slice(0, 7)}-01`, 'date', this.store.selectSnapshot(LexivoState.activeLng), 'MMMM yyyy')
        : '';
    const avant = this.concernes().at(0)?.profilePilotageDto;
    return [
      {
        cle: 'profil',
        avant: this.profils.transform(avant?.profilDeRisque),
        apres: this.profils.transform(this.profil()),
      },
      {
        cle: 'horizon',
        avant: horizon(avant?.dateHorizonPlacement),
        apres: horizon(this.mois() && `${this.annee()}-${this.mois()}`),
      },
    ].filter(({ apres }) => apres);
  });

  /** The first time shows what will change, the second changes it. */
  protected async onSubmit(event: Event) {
    event.preventDefault();
    const choix = this.choix();
    if (!choix || this.pending()) return;
    this.pending.set(true);
    this.echec.set(undefined);
    if (!this.aConfirmer()) {
      try {
        this.aConfirmer.set(await this.accepter());
      } finally {
        this.pending.set(false);
      }
      return;
    }
    const plans = this.concernes();
    const issues = await Promise.all(plans.map((plan) => this.changer(plan, choix)));
    this.pending.set(false);
    const restants = plans.filter((_, i) => issues[i]?.etat !== 'accepte');
    if (!restants.length) {
      this.app.showSnackBar({
        message: `ui.component.part_pilotee.change${this.montantChange() === 0 ? '_vide' : ''}`,
        opts: { isFait: true },
      });
      return this.dialog.close(true);
    }
    const isFait = (plan: Plan) => plans.includes(plan) && !restants.includes(plan);
    this.dispositifs.update((tous) => tous.map((plan) => (isFait(plan) ? piloter(plan, choix) : plan)));
    if (issues.every(Boolean)) this.echec.set(this.getEchec(issues, restants, choix));
  }

  private readonly lus = signal<string[]>([]);
  private readonly accords = this.data.accords ?? {
    avertis: this.lus,
    avertir: (idFonds: string) => this.lus.update((lus) => [...lus, idFonds]),
  };
  /** What is there changes funds, and may buy any that its plans offer: the saver reads first what is said of them. */
  private async accepter(): Promise<boolean> {
    if (this.montant() === 0) return true;
    const isOuvert = () => this.dialog.getState() === MatDialogState.OPEN;
    const ids = this.concernes().map(({ idDispositif }) => idDispositif);
    this.app.oublierEchec();
    const offre$ = optionnel(this.entreprises.getDispositifs(this.dispositif.idEntreprise));
    const offre = await this.presence.attendre(offre$);
    if (!offre) {
      if (isOuvert()) this.app.showSnackBar({ message: 'ui.component.fond_recyclage.erreur' });
      return false;
    }
    const siens = offre.dispositifs.filter(({ idDispositif }) => ids.includes(idDispositif));
    const offerts = siens.flatMap(({ fondsAutorises }) => fondsAutorises).filter((fonds) => prendArgent(fonds));
    const aLire = removeDuplicates(offerts, 'idFonds');
    const support = { ...aLire[0], aLire };
    return !!(await this.avertissements.accepter(support, Categorie.ARBITRAGE_FONDS_POPIN, this.accords, isOuvert));
  }

  /** Those that have changed are not asked for again: the others are named. */
  private getEchec(issues: readonly (Issue<unknown> | undefined)[], restants: readonly Plan[], choix: Choix): Texte {
    if (issues.some((issue) => issue?.etat === 'inconnu')) return { key: 'ui.component.envoi.sans_reponse' };
    if (!this.dispositifs().some((plan) => isPilote(plan, choix))) return { key: 'ui.component.part_pilotee.refuse' };
    const noms = restants.map(({ nomExact }) => nomExact);
    return {
      key: 'ui.component.part_pilotee.refuse_partie',
      interpolation: { plans: this.format.transform(noms, 'noms') },
    };
  }

  private changer({ idDispositif }: Plan, { profil, horizon }: Choix) {
    return this.envois.envoyer({
      envoyer: () => this.service.putOptionsPilotage(idDispositif, { profil, horizon: horizon || undefined }),
      chercher: siFait(() =>
        this.store.dispatch(new NewDispositifRequest(true)).pipe(
          map(() => {
            const plans = this.store.selectSnapshot(DispositifsState.allDispositifs) ?? [];
            return plans.some((plan) => plan.idDispositif === idDispositif && isPilote(plan, { profil, horizon }));
          }),
        ),
      ),
      change: 'operation',
      lieu: '/dashboard',
    });
  }
}
