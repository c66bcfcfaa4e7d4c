import { computed, inject, Injectable, type ResourceRef, signal } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import {
  ArbitragePerService,
  type ContratsArbitrables,
  ContratsArbitrablesService,
  FluxArbitragePer,
  getBlocageCompartiment,
  type ReponsesArbitragePer,
} from '@app/core/arbitrage-per';
import { getOrdrePer, getPlacements, getPlacementsGrille, getSupportsTenus, getVentes } from './ordre-per';
import { DispositifsState, NewDispositifRequest } from '@app/core/dispositifs';
import { type EffetOrdre, getRisque } from '@app/core/flux';
import { EntrepriseService } from '@app/core/entreprise';
import { type FondsOffert } from '@app/core/fonds';
import { IndividuState } from '@app/core/individu';
import { type CredentialOrSMSCode } from '@app/core/security';
import { getRepartition, getSomme } from '@app/core/utils/money';
import { Store } from '@ngxs/store';
import { catchError, forkJoin, map, type Observable, of, switchMap, tap } from 'rxjs';

export type Page = 'pel-mode-gestion' | 'pel-choix-source' | 'pel-choix-cible' | 'pel-recap';

/** The steps that the saver's choice of management leads through. */
export function getChemin({ gestion }: ReponsesArbitragePer): Page[] {
  if (gestion?.codeInvestissement !== 'LS') return ['pel-mode-gestion', 'pel-recap'];
  const source: Page[] = gestion.codeTypeArbitrage === 'ARB' ? ['pel-choix-source'] : [];
  return ['pel-mode-gestion', ...source, 'pel-choix-cible', 'pel-recap'];
}

/** The mode is chosen with all that it asks for. */
export const isGestionComplete = ({ gestion }: ReponsesArbitragePer) =>
  !!gestion && !!(gestion.codeInvestissement === 'LS' ? gestion.codeTypeArbitrage : gestion.codeProfilInvestissement);

/** A switch inside a retirement contract, as its steps see it. */
@Injectable()
export class ArbitragePerProvider {
  private readonly store = inject(Store);
  private readonly service = inject(ArbitragePerService);
  private readonly arbitrables = inject(ContratsArbitrablesService);
  private readonly entreprises = inject(EntrepriseService);

  readonly flux = inject(FluxArbitragePer);
  readonly reponses = this.flux.reponses;
  private readonly contrats = signal<ContratsArbitrables>({ contrats: [], isIncomplet: false });
  private readonly plans = this.store.selectSignal(DispositifsState.allDispositifs);
  private readonly individu = this.store.selectSignal(IndividuState.individu);
  readonly email = computed(() => this.individu()?.individuProfilDto.email);
  /** The funds of the contract that the employer tells of: their sheets and documents. */
  private readonly fondsConnus = signal<readonly FondsOffert[]>([]);

  load(): Observable<unknown> {
    return forkJoin([this.arbitrables.load(), this.store.dispatch(new NewDispositifRequest())]).pipe(
      tap(([contrats]) => {
        this.contrats.set(contrats);
        if (!this.compartiment() && contrats.isIncomplet) throw new Error('The contract could not be loaded');
      }),
      switchMap(() => this.loadFonds()),
    );
  }

  /** A switch goes on without them. */
  private loadFonds(): Observable<unknown> {
    const plan = this.plan();
    if (!plan) return of(undefined);
    return this.entreprises.getDispositifs(plan.idEntreprise, { statut: 'Actif', typeBO: 'VV' }).pipe(
      tap(({ dispositifs }) => {
        const siens = dispositifs.filter((dispositif) => dispositif.codeDispositifMetier === plan.codeDispositifMetier);
        const offerts = siens.flatMap(({ fondsAutorises }) => fondsAutorises);
        this.fondsConnus.set([...plan.positionsSalarieFondsDto, ...offerts]);
      }),
      catchError(() => of(undefined)),
    );
  }

  // Where the switch starts

  readonly contrat = computed(() =>
    this.contrats().contrats.find(({ idContrat }) => idContrat === this.reponses().depart?.idContrat),
  );
  readonly compartiment = computed(() =>
    this.contrat()?.compartiments.find(
      ({ codeCompartiment }) => codeCompartiment === this.reponses().depart?.codeCompartiment,
    ),
  );
  /** False once a switch has begun elsewhere. */
  readonly isOuvert = () => {
    const compartiment = this.compartiment();
    return !!compartiment && !getBlocageCompartiment(compartiment);
  };
  /** The compartment among the saver's plans, which tells what it holds; a contract may have only one. */
  private readonly plan = computed(() => {
    const plans = this.plans()?.filter(({ idContratPER }) => idContratPER === this.contrat()?.idContrat) ?? [];
    const code = this.compartiment()?.codeCompartiment;
    const seul = plans.length === 1 && this.contrat()?.compartiments.length === 1 ? plans[0] : undefined;
    return plans.find(({ codePocheEpargneRetraite }) => codePocheEpargneRetraite === code) ?? seul;
  });
  readonly libelle = computed(() =>
    [this.compartiment()?.libelleCompartiment, this.contrat()?.libelleContrat, this.contrat()?.nomEntreprise]
      .filter((texte, i, textes) => texte && textes.indexOf(texte) === i)
      .join(', '),
  );

  // What the back end offers for the answers given so far. What nobody asks for yet is not loaded.

  private readonly depart = computed(() => {
    const [contrat, compartiment] = [this.contrat(), this.compartiment()];
    return contrat && compartiment && { contrat, compartiment };
  });
  readonly gestions = rxResource({
    params: this.depart,
    stream: ({ params: { contrat, compartiment } }) => this.service.getGestions(contrat, compartiment),
  });
  readonly stocks = rxResource({
    params: this.depart,
    stream: ({ params: { contrat, compartiment } }) => this.service.getStocks(contrat, compartiment),
  });
  private readonly gestion = computed(() => (isGestionComplete(this.reponses()) ? this.reponses().gestion : undefined));
  /** How the money is placed under a mode that decides it. */
  readonly grille = rxResource({
    params: () => {
      const [depart, gestion] = [this.depart(), this.gestion()];
      const { codeInvestissement = 'LS', codeProfilInvestissement = '' } = gestion ?? {};
      return depart && codeInvestissement !== 'LS'
        ? { ...depart, codeInvestissement, codeProfilInvestissement }
        : undefined;
    },
    stream: ({ params: { contrat, compartiment, ...gestion } }) =>
      this.service.getGrille(contrat, { ...compartiment, ...gestion }),
  });
  /** The supports that take what the saver moves. */
  readonly eligibles = rxResource({
    params: () => {
      const [depart, gestion, source] = [this.depart(), this.gestion(), this.reponses().source?.codeSupport];
      const isAttendu = gestion?.codeInvestissement === 'LS' && (gestion.codeTypeArbitrage !== 'ARB' || source);
      return depart && isAttendu ? { ...depart, source } : undefined;
    },
    stream: ({ params: { contrat, compartiment, source } }) =>
      this.service.getSupportsEligibles(contrat, { ...compartiment, codeInvestissement: 'LS' }, source),
  });

  // The steps

  readonly chemin = computed(() => getChemin(this.reponses()));
  /** After the page on which all switches begin. */
  readonly total = computed(() => this.chemin().length + 1);
  numero = (page: Page) => this.chemin().indexOf(page) + 2;
  precedente = (page: Page) => {
    const place = this.chemin().indexOf(page);
    return place > 0 ? `/arbitrage/${this.chemin()[place - 1]}` : '/arbitrage';
  };
  suivante = (page: Page) => `/arbitrage/${this.chemin()[this.chemin().indexOf(page) + 1]}`;

  // What the order does

  readonly tenus = computed(() => (this.stocks.hasValue() ? getSupportsTenus(this.stocks.value(), this.plan()) : []));
  readonly ventes = computed(() => getVentes(this.reponses(), this.tenus()));
  readonly montant = computed(() => getSomme(this.ventes().map(({ montant }) => montant)));
  readonly placements = computed(() => {
    if (this.gestion()?.codeInvestissement === 'LS') {
      return this.eligibles.hasValue() ? getPlacements(this.reponses(), this.eligibles.value()) : [];
    }
    const grille = this.grille.hasValue() ? this.grille.value().arbitrageHorizon : undefined;
    return grille ? getPlacementsGrille(grille) : [];
  });
  /** The funds that take the money, with what each gets of it today. */
  readonly fonds = computed(() => {
    const montants = getRepartition(
      this.montant(),
      this.placements().map(({ part }) => part),
    );
    return this.placements().map((placement, i) => ({ ...this.toFonds(placement), montant: montants[i] }));
  });

  /** What is not known of a support is not offered to read. */
  toFonds({ codeSupport, nomSupport, risque }: { codeSupport: string; nomSupport: string; risque?: number }) {
    const connu = this.fondsConnus().find(({ libelleFonds }) => libelleFonds === nomSupport);
    return { idFonds: codeSupport, sansFiche: !connu, ...connu, libelleFonds: nomSupport, SRRI: risque } as FondsOffert;
  }

  /** What is sold: one support, or all that the compartment holds. */
  readonly source = computed(() => {
    const isPartie = this.reponses().gestion?.codeTypeArbitrage === 'ARB';
    return (isPartie && this.ventes().at(0)?.nomSupport) || (this.compartiment()?.libelleCompartiment ?? '');
  });

  private readonly destination = computed(() =>
    this.gestion()?.codeInvestissement === 'LS'
      ? (this.compartiment()?.libelleCompartiment ?? '')
      : this.libelleGestion(),
  );

  /** What the order moves: a part, all, only later payments, or the whole under a grid. */
  readonly type = computed(() => {
    const { codeInvestissement = 'LS', codeTypeArbitrage = 'GES' } = this.reponses().gestion ?? {};
    return codeInvestissement === 'LS' ? codeTypeArbitrage : 'GRILLE';
  });
  /** The sentence that says it. Where nobody knows how much it is, it names no amount. */
  readonly phrase = computed(
    () =>
      `arbitrage#ui.page.arbitrage.pel.ordre.${this.type()}${this.type() === 'PAR' || this.montant() ? '' : '_inconnu'}`,
  );

  /** The management that the saver gives up to choose the funds alone. */
  readonly gestionQuittee = computed(() => {
    const { codeInvestissement, libelleInvestisssement = '' } = this.compartiment() ?? {};
    return this.reponses().gestion?.codeInvestissement === 'LS' && codeInvestissement !== 'LS'
      ? libelleInvestisssement
      : '';
  });

  readonly effet = computed((): EffetOrdre => {
    const avant = getRisque(this.ventes().map(({ montant, risque }) => ({ montant, SRRI: risque })));
    const apres = getRisque(this.fonds());
    return {
      depart: { type: 'vente', montant: this.montant(), libelle: this.source() },
      arrivees: [{ type: 'place', montant: this.montant(), libelle: this.destination(), fonds: this.fonds() }],
      risque: avant && apres ? { avant, apres } : undefined,
      annulable: 'non',
    };
  });

  readonly libelleGestion = computed(() => {
    const { codeInvestissement, codeProfilInvestissement } = this.reponses().gestion ?? {};
    const mode = this.gestions.hasValue()
      ? this.gestions.value().find((gestion) => gestion.codeInvestissement === codeInvestissement)
      : undefined;
    const profil = mode?.listeProfilInvestissement?.profilInvestissements.find(
      (autre) => autre.codeProfilInvestissement === codeProfilInvestissement,
    );
    return [mode?.libelleInvestissement, profil?.libelleProfilInvestissement].filter(Boolean).join(', ');
  });

  /** All that the order is made of is there. */
  private readonly attendues = computed((): ResourceRef<unknown>[] => [
    this.gestions,
    this.stocks,
    this.gestion()?.codeInvestissement === 'LS' ? this.eligibles : this.grille,
  ]);
  readonly isPret = computed(() => this.attendues().every((reponse) => reponse.hasValue()));
  /** The supports may have changed since they were chosen: what is sold is still held, and all of it goes somewhere. */
  readonly isReparti = computed(() => {
    const { codeInvestissement, codeTypeArbitrage } = this.gestion() ?? {};
    if (codeInvestissement !== 'LS') return true;
    const isTenu = codeTypeArbitrage !== 'ARB' || !!this.ventes().length;
    return isTenu && getSomme(this.placements().map(({ part }) => part)) === 100;
  });
  readonly isEnEchec = computed(() => this.attendues().some((reponse) => reponse.error()));
  recharger() {
    for (const reponse of this.attendues()) if (reponse.error()) reponse.reload();
  }

  envoyer(proof: CredentialOrSMSCode) {
    const ordre = getOrdrePer(this.reponses(), this.placements());
    const effet = this.montant() ? this.effet() : undefined;
    return this.service
      .postArbitrage(this.contrat()!, ordre, this.email() ?? '', proof)
      .pipe(map((synthese) => ({ ...synthese, effet })));
  }
}
