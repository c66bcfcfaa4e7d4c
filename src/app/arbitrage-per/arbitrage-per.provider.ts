import { computed, inject, Injectable, signal } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import {
  ArbitragePerService,
  type ContratsArbitrables,
  ContratsArbitrablesService,
  FluxArbitragePer,
  getEmpechementCompartiment,
  type ReponsesArbitragePer,
  type SupportContrat,
} from '@app/core/arbitrage-per';
import { DemandesRequest } from '@app/core/demandes';
import { type DocumentEntreprise, DocumentsService } from '@app/core/documents/documents.service';
import { DispositifsState, NewDispositifRequest } from '@app/core/dispositifs';
import { Chemin, type Texte, type Trace } from '@app/core/flux';
import { EntrepriseService } from '@app/core/entreprise';
import { type FondsOffert } from '@app/core/fonds';
import { IndividuState } from '@app/core/individu';
import { getEtat, getOrdrePer, OperationPerService } from '@app/core/operation';
import { type CredentialOrSMSCode } from '@app/core/security';
import { enMinuscule } from '@app/core/utils/format';
import { getSomme } from '@app/core/utils/money';
import { ProfilRisquePipe } from '@app/shared/fonds/profil-risque.pipe';
import { TranslatePipe } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { optionnel } from '@app/core/utils/optionnel';
import { Store } from '@ngxs/store';
import { forkJoin, map, type Observable, of, switchMap, tap } from 'rxjs';
import {
  getLibelleGestion,
  getPlacementsPer,
  getPlacementsGrille,
  getSupportsTenus,
  getVentes,
  isGestionActuelle,
  type PlacementPer,
} from './ordre-per';
import { getPrevisionPer, type PrevisionPer } from './prevision-per';

/** Only a part of what one support holds moves. */
export const isPartie = ({ gestion }: ReponsesArbitragePer) =>
  gestion?.codeInvestissement === 'LS' && gestion.codeTypeArbitrage === 'ARB';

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
  private readonly operations = inject(OperationPerService);
  private readonly documents = inject(DocumentsService);
  private readonly format = inject(FormatPipe);
  private readonly profils = inject(ProfilRisquePipe);
  private readonly translate = inject(TranslatePipe);

  readonly flux = inject(FluxArbitragePer);
  readonly reponses = this.flux.reponses;
  private readonly contrats = signal<ContratsArbitrables>({ contrats: [], isIncomplet: false });
  private readonly plans = this.store.selectSignal(DispositifsState.allDispositifs);
  private readonly individu = this.store.selectSignal(IndividuState.individu);
  readonly email = computed(() => this.individu()?.individuProfilDto.email);
  /** The funds of the contract that the employer tells of. Absent where they could not be loaded. */
  private readonly offerts = signal<readonly FondsOffert[] | undefined>(undefined);
  /** The contracts into which a payment is under way. Absent where they could not be asked for. */
  private readonly verses = signal<readonly string[] | undefined>(undefined);

  load(): Observable<unknown> {
    return forkJoin([
      this.arbitrables.load(),
      this.store.dispatch(new NewDispositifRequest()),
      optionnel(this.store.dispatch(new DemandesRequest())),
      this.loadVersements(),
    ]).pipe(
      tap(([contrats]) => {
        this.contrats.set(contrats);
        if (!this.compartiment() && contrats.isIncomplet) throw new Error('The contract could not be loaded');
      }),
      switchMap(() => this.loadFonds()),
    );
  }

  /** Those that are accepted stay as they were signed. */
  private loadVersements(): Observable<unknown> {
    return optionnel(this.operations.getRecentes(this.individu()!.id)).pipe(
      tap((recentes) => {
        const verses = recentes?.filter(
          ({ codeRegroupementOperation: code, codeStatutOperation: statut }) =>
            getOrdrePer(code) === 'versement' && getEtat(statut) === 'enregistree',
        );
        this.verses.set(verses?.map(({ idContrat }) => idContrat));
      }),
    );
  }

  /** A switch goes on without them. */
  loadFonds(): Observable<unknown> {
    const plan = this.plan();
    const offerts$ = plan ? this.entreprises.getFondsOfferts(plan.idEntreprise, plan.codeDispositifMetier) : of([]);
    return optionnel(offerts$).pipe(tap((offerts) => this.offerts.set(offerts)));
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
  readonly isOffert = () => {
    const compartiment = this.compartiment();
    return !!compartiment && !getEmpechementCompartiment(compartiment);
  };
  /**
   * The compartment among the saver's plans, which tell what it holds: one for deducted payments, another for the others. A
   * contract may have only one.
   */
  private readonly parts = computed(() => {
    const plans = this.plans()?.filter(({ idContratPER }) => idContratPER === this.contrat()?.idContrat) ?? [];
    const code = this.compartiment()?.codeCompartiment;
    const parts = plans.filter(({ codePocheEpargneRetraite }) => codePocheEpargneRetraite === code);
    const isSeul = plans.length === 1 && this.contrat()?.compartiments.length === 1;
    return isSeul ? plans : parts;
  });
  private readonly plan = computed(() => this.parts().at(0));
  /** Which money it is, for who has several contracts, or parts of one. */
  private readonly nomExact = computed(() =>
    this.parts().length === 1
      ? this.plan()!.nomExact
      : [this.plan()?.nom ?? this.contrat()?.libelleContrat, this.compartiment()?.libelleCompartiment]
          .filter(Boolean)
          .join(', '),
  );
  readonly libelle = computed(() => {
    const [nom, entreprise = ''] = [this.nomExact(), this.contrat()?.nomEntreprise];
    return nom.includes(entreprise) ? nom : `${nom}, ${entreprise}`;
  });

  // Choices that the back end offers for the answers given so far. Each is loaded when it is first asked for.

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
  /** Why the chosen mode changes nothing, as far as that is known. */
  readonly raisonGestion = computed(() => {
    const grille = this.grille.hasValue() ? this.grille.value().arbitrageHorizon : undefined;
    return grille && this.stocks.hasValue() ? this.getRaison(this.stocks.value(), getPlacementsGrille(grille)) : '';
  });
  private getRaison(...argent: [tenus: readonly SupportContrat[], placements: readonly PlacementPer[]]) {
    const compartiment = this.compartiment();
    const isActuelle = !!compartiment && isGestionActuelle(this.reponses(), compartiment, ...argent);
    return isActuelle ? 'ui.component.part_pilotee.actuel' : '';
  }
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

  // The way. It begins on the page where all switches do.

  readonly chemin = new Chemin(() => {
    const { codeInvestissement, codeTypeArbitrage } = this.reponses().gestion ?? {};
    return [
      ['/arbitrage'],
      ['/arbitrage/pel-mode-gestion'],
      [
        ...(isPartie(this.reponses()) ? ['/arbitrage/pel-choix-source'] : []),
        ...(codeInvestissement === 'LS' && codeTypeArbitrage ? ['/arbitrage/pel-choix-cible'] : []),
      ],
      ['/arbitrage/pel-recap'],
    ];
  });

  // The money that moves, as the steps show it

  readonly tenus = computed(() => (this.stocks.hasValue() ? getSupportsTenus(this.stocks.value(), this.parts()) : []));
  readonly ventes = computed(() => getVentes(this.reponses(), this.tenus()));
  readonly montant = computed(() => getSomme(this.ventes().map(({ montant }) => montant)));

  /** The funds with their sheets and documents. */
  private readonly fondsConnus = computed((): readonly FondsOffert[] => [
    ...this.parts().flatMap(({ positionsSalarieFondsDto }) => positionsSalarieFondsDto),
    ...(this.offerts() ?? []),
  ]);
  /** Some of these may have a sheet that could not be loaded. */
  readonly isInconnus = (fonds: readonly FondsOffert[]) => !this.offerts() && fonds.some(({ sansFiche }) => sansFiche);
  /** Members that a fund does not tell are not offered to read. */
  toFonds({ codeSupport, nomSupport, risque }: { codeSupport: string; nomSupport: string; risque?: number }) {
    const connu = this.fondsConnus().find(({ libelleFonds }) => libelleFonds === nomSupport);
    return {
      idFonds: codeSupport,
      sansFiche: !connu,
      ...connu,
      idDispositif: this.plan()?.idDispositif,
      libelleFonds: nomSupport,
      SRRI: risque,
    } as FondsOffert;
  }

  /** The type of the order: a part moves, all, only later payments, or the whole under a grid. */
  readonly type = computed(() => {
    const { codeInvestissement = 'LS', codeTypeArbitrage = 'GES' } = this.reponses().gestion ?? {};
    return codeInvestissement === 'LS' ? codeTypeArbitrage : 'GRILLE';
  });
  /** Where nobody knows how much it is, its sentence names no amount. */
  getCas(montant = 0) {
    return this.type() + (this.type() === 'PAR' || montant ? '' : '_inconnu');
  }
  private getPhrase({ montant, source, gestion, placements }: PrevisionPer): Texte {
    const cle = 'arbitrage#ui.page.arbitrage.pel.phrase.';
    const ordre = this.translate.transform(cle + this.getCas(montant), {
      montant: this.format.transform(montant, 'amount'),
      part: this.format.transform(this.reponses().source?.pourcentage, 'percent'),
      source: this.format.transform([source], 'noms'),
      gestion: this.format.transform([gestion], 'noms'),
      cibles: this.format.transform(
        placements.map(({ nomSupport, part }) =>
          this.type() === 'ARB' || part === 100 ? nomSupport : `${nomSupport} (${this.format.transform(part, 'taux')})`,
        ),
        'noms',
      ),
    });
    const phrase = {
      key: `${cle}lieu`,
      interpolation: { lieu: this.nomExact(), ordre: enMinuscule(ordre) },
    };
    const quitte = this.quitte();
    if (!quitte?.phrase) return phrase;
    return {
      key: cle + quitte.phrase,
      interpolation: { ...quitte.interpolation, phrase: this.translate.transform(phrase.key, phrase.interpolation) },
    };
  }

  /** The management of today. A profile left from before says nothing of free management. */
  readonly gestionActuelle = computed(() => {
    const { codeInvestissement, libelleInvestisssement, libelleProfilInvestissement } = this.compartiment() ?? {};
    const profil = codeInvestissement === 'DR' && this.profils.transform(libelleProfilInvestissement);
    return [libelleInvestisssement, profil].filter(Boolean).join(', ');
  });

  /** The saver gives up the management of today to choose the funds alone: all leaves it, also what does not move. */
  readonly quitte = computed(() => {
    const { codeInvestissement, libelleInvestisssement: gestion, libelleCompartiment } = this.compartiment() ?? {};
    const choisie = this.reponses().gestion;
    if (choisie?.codeInvestissement !== 'LS' || codeInvestissement === 'LS' || !gestion) return undefined;
    const textes = { ARB: ['quitte_tout', 'quitte'], PAR: ['quitte_versements', 'quitte_versements'], GES: ['quitte'] };
    const [mode, phrase] = textes[choisie.codeTypeArbitrage ?? 'GES'];
    return {
      /** What the order's sentence adds, where some of it does not move. */
      phrase,
      key: `arbitrage#ui.page.arbitrage.pel.mode.${mode}`,
      interpolation: { gestion, compartiment: libelleCompartiment },
    };
  });

  /** What savers pay in, none of it compulsory, is placed as later payments are, also when it is under way: a text's key. */
  readonly suite = computed(() => {
    if (this.type() === 'ARB' || this.plan()?.naturePoche === 'CO') return '';
    if (this.verses()?.includes(this.contrat()?.idContrat ?? '') === false) return '';
    return `arbitrage#ui.page.arbitrage.pel.recap.deja_demande${this.verses() ? '' : '_inconnu'}`;
  });

  // The order

  /** The documents that say what it costs. Absent where they could not be loaded. */
  readonly notices = signal<readonly DocumentEntreprise[] | undefined>(undefined);
  loadNotices(): Observable<unknown> {
    const { idEntreprise, idContrat } = this.contrat()!;
    return optionnel(
      this.documents.getDocumentsContractuels(idEntreprise, { type: '', idContrat, metier: 'ERE' }),
    ).pipe(tap((documents) => this.notices.set(documents?.filter(({ type }) => type === 'NOTICE'))));
  }

  /** From what is held and offered now. */
  prevoir(): Observable<PrevisionPer> {
    const { contrat, compartiment } = this.depart()!;
    const reponses = this.reponses();
    const { codeInvestissement, codeProfilInvestissement = '' } = reponses.gestion!;
    const source = isPartie(reponses) ? reponses.source?.codeSupport : undefined;
    const placements =
      codeInvestissement === 'LS'
        ? this.service
            .getSupportsEligibles(contrat, { ...compartiment, codeInvestissement }, source)
            .pipe(map((offerts) => getPlacementsPer(reponses, offerts)))
        : this.service
            .getGrille(contrat, { ...compartiment, codeInvestissement, codeProfilInvestissement })
            .pipe(map(({ arbitrageHorizon: grille }) => (grille ? getPlacementsGrille(grille) : [])));
    return forkJoin({
      gestions: this.service.getGestions(contrat, compartiment),
      stocks: this.service.getStocks(contrat, compartiment),
      placements,
      plans: this.store.dispatch(new NewDispositifRequest(true)),
      offerts: this.offerts() ? of(undefined) : this.loadFonds(),
      notices: this.loadNotices(),
    }).pipe(
      map((recus) =>
        getPrevisionPer(reponses, {
          compartiment: this.nomExact(),
          gestion: getLibelleGestion(reponses, recus.gestions, (profil) => this.profils.transform(profil)),
          tenus: getSupportsTenus(recus.stocks, this.parts()),
          placements: recus.placements,
          fonds: recus.placements.map((placement) => this.toFonds(placement)),
        }),
      ),
      map((prevision) => ({
        ...prevision,
        raison: prevision.raison || this.getRaison(prevision.tenus, prevision.placements),
        effet: { ...prevision.effet, phrase: this.getPhrase(prevision) },
        inconnus: { fonds: this.isInconnus(prevision.fonds) },
      })),
    );
  }

  readonly envoyer = ({ ordre }: PrevisionPer, proof: CredentialOrSMSCode): Observable<Trace[]> => {
    const { idContrat, numeroAffilieRetraite: numAffilie } = this.contrat()!;
    return this.service
      .postArbitrage(this.contrat()!, ordre, this.email() ?? '', proof)
      .pipe(map(({ referenceOperation }) => [{ idOpeInd: referenceOperation, idContrat, numAffilie }]));
  };
}
