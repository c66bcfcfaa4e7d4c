import { computed, inject, Injectable, InjectionToken, signal } from '@angular/core';
import { APP_PROVIDER } from '@app/core/app/app.model';
import { type Alerte, Categorie } from '@app/core/alerte';
import {
  ArbitrageService,
  type AvoirsEligibles,
  type DispositifCible,
  type DispositifEligible,
  type FondsArbitrable,
  getInstructions,
  type LigneCible,
  type OrdreArbitrage,
  type ReponsesArbitrage,
  type Source,
  type SyntheseArbitrage,
} from '@app/core/arbitrage';
import { DispositifsState, NewDispositifRequest, type PositionFonds } from '@app/core/dispositifs';
import { EntrepriseService, EntrepriseState, GetALLEntrepriseRequest } from '@app/core/entreprise';
import { Flux } from '@app/core/flux';
import { IndividuState } from '@app/core/individu';
import { type CredentialOrSMSCode } from '@app/core/security';
import { getJour } from '@app/core/utils/dates';
import { getPrecisionParts, getSomme } from '@app/core/utils/money';
import { getEuros, type LigneRepartition } from '@app/core/utils/repartition';
import { MessagesService } from '@app/shared/messages/messages.service';
import { AvertissementsFondsService } from '@app/shared/fonds/avertissements-fonds.service';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { Store } from '@ngxs/store';
import { forkJoin, map, type Observable, of, switchMap, tap } from 'rxjs';

/** A plan to move from, with all that belongs to it. */
export interface Depart {
  /** Its business code and pocket. */
  cle: string;
  libelle: string;
  entreprise: string;
  dispositifs: DispositifEligible[];
}

/** What can be moved: a fund, or a piloted plan as a whole. */
export interface LigneSource {
  cle: string;
  idDispositif: string;
  /** Absent for a piloted plan. */
  idFonds?: string;
  libelle: string;
  fonds: FondsArbitrable[];
}

/** Plans that share a business code, to which money can go. */
export interface Cible {
  code: string;
  libelle: string;
  entreprise: string;
  dispositifs: DispositifCible[];
}

/** A line on which a target plan takes money. */
export interface LigneFonds extends LigneRepartition {
  idDispositif: string;
  idFonds: string;
}

/** What the back end recorded, and the price that it waits for. */
export type ArbitrageEnregistre = SyntheseArbitrage & { seuil?: number };

export const ETAPES = 6;
const PLACES = {
  bandeau: Categorie.ARBITRAGE_ACCUEIL_ALERTE,
  haut: Categorie.ARBITRAGE_ACCUEIL_SLIDER_TOP,
  popin: Categorie.ARBITRAGE_ACCUEIL_POPIN,
  fonds: Categorie.ARBITRAGE_FONDS_POPIN,
  recap: Categorie.ARBITRAGE_RECAP_SLIDER_BOTTOM,
};

/** A switch between funds, as its steps see it. */
@Injectable()
export class ArbitrageProviderImpl {
  private readonly store = inject(Store);
  private readonly arbitrageService = inject(ArbitrageService);
  private readonly entrepriseService = inject(EntrepriseService);
  private readonly dialogs = inject(Dialogs);
  private readonly app = inject(APP_PROVIDER);
  private readonly avertissements = inject(AvertissementsFondsService);
  private readonly messagesService = inject(MessagesService);

  readonly messages = signal<Record<keyof typeof PLACES, Alerte[]> | undefined>(undefined);
  readonly flux = new Flux<ReponsesArbitrage, ArbitrageEnregistre>('arbitrage', [
    'depart',
    'source',
    'dispositifs',
    'cibles',
  ]);
  readonly reponses = this.flux.reponses;
  private readonly eligibles = signal<DispositifEligible[]>([]);
  private readonly avoirs = signal<AvoirsEligibles[]>([]);
  private readonly entreprises = this.store.selectSignal(EntrepriseState.getAllEntreprises);
  private readonly entreprise = this.store.selectSignal(EntrepriseState.getEntrepriseIndividu);
  private readonly plans = this.store.selectSignal(DispositifsState.allDispositifs);
  private readonly individu = this.store.selectSignal(IndividuState.individu);

  load(): Observable<unknown> {
    return forkJoin([
      this.loadMessages(),
      this.arbitrageService.getDispositifsEligibles().pipe(tap((eligibles) => this.eligibles.set(eligibles))),
      this.store.dispatch(new GetALLEntrepriseRequest()),
      this.store.dispatch(new NewDispositifRequest()),
    ]).pipe(
      switchMap(() => {
        const depart = this.depart();
        return depart ? this.loadAvoirs(depart) : of(undefined);
      }),
    );
  }

  /** A switch goes on without them. */
  private async loadMessages() {
    this.messages.set(await this.messagesService.load(PLACES).catch(() => undefined));
  }

  // Who may switch

  readonly blocage = computed<'' | 'opposition' | 'us_person' | 'rien'>(() => {
    const individu = this.individu();
    if (individu?.oppositionIndividu && !individu.oppositionArbitrageAutorise) return 'opposition';
    const isAmerican = individu?.adressePrincipaleDto?.pays === 'ETATS-UNIS';
    if (isAmerican && this.displayCheckUsPerson()) return 'us_person';
    return this.departs().length ? '' : 'rien';
  });

  /** The declaration is asked for unless the employer is known not to need it. */
  readonly displayCheckUsPerson = computed(() => {
    const entreprise = this.entreprise();
    return !entreprise || !!entreprise.habilitationEntreprise.flagBlocageDoddFrank;
  });

  // From where

  readonly departs = computed<Depart[]>(() => {
    const open = new Set(
      this.entreprises()
        .filter(({ habilitationEntreprise }) => habilitationEntreprise.flagInternetARB)
        .map(({ idEntreprise }) => idEntreprise),
    );
    const departs = new Map<string, Depart>();
    for (const dispositif of this.eligibles()) {
      const { codeDispositifMetier, naturePoche = '', libelleNaturePoche, flagArbitrage, flagTransfert } = dispositif;
      if (!open.has(dispositif.idEntreprise) || !(flagArbitrage || flagTransfert)) continue;
      const cle = `${codeDispositifMetier}/${naturePoche}`;
      const depart = departs.get(cle) ?? {
        cle,
        libelle: [this.libelleOf(dispositif.idDispositif), libelleNaturePoche].filter(Boolean).join(' - '),
        entreprise: dispositif.libelleEntreprise,
        dispositifs: [],
      };
      departs.set(cle, { ...depart, dispositifs: [...depart.dispositifs, dispositif] });
    }
    return [...departs.values()];
  });
  readonly depart = computed(() => this.departs().find(({ cle }) => cle === this.reponses().depart));

  private libelleOf(id: string) {
    const plan = this.plans()?.find(({ idDispositif }) => idDispositif === id);
    return plan?.libelleDispositifMetier ?? plan?.libelleDispositif;
  }

  loadAvoirs({ dispositifs }: Depart): Observable<unknown> {
    return forkJoin(dispositifs.map(({ idDispositif }) => this.arbitrageService.getAvoirsEligibles(idDispositif))).pipe(
      tap((avoirs) => this.avoirs.set(avoirs)),
    );
  }

  readonly lignesSource = computed<LigneSource[]>(() =>
    (this.depart()?.dispositifs ?? []).flatMap(({ idDispositif, pilote }): LigneSource[] => {
      const fonds = this.avoirs().find((avoirs) => avoirs.idDispositif === idDispositif)?.fonds ?? [];
      if (!pilote) {
        return fonds.map((fond) => ({
          cle: `${idDispositif}-${fond.idFonds}`,
          idDispositif,
          idFonds: fond.idFonds,
          libelle: fond.libelleFonds,
          fonds: [fond],
        }));
      }
      const libelle = this.libelleOf(idDispositif) ?? '';
      return fonds.length ? [{ cle: `${idDispositif}-pilote`, idDispositif, libelle, fonds }] : [];
    }),
  );

  ligneOf(source?: Source) {
    return this.lignesSource().find(
      ({ idDispositif, idFonds }) => idDispositif === source?.idDispositif && idFonds === source.idFonds,
    );
  }
  readonly ligneSource = computed(() => this.ligneOf(this.reponses().source));

  // To where

  /** The plans that take what was chosen, by business code. */
  readonly cibles = computed<Cible[]>(() => {
    const source = this.reponses().source;
    const eligible = this.eligibles().find(({ idDispositif }) => idDispositif === source?.idDispositif);
    const fond =
      eligible?.fonds.find(({ id }) => id === source?.idFonds) ?? (source?.idFonds ? undefined : eligible?.fonds.at(0));
    const cibles = new Map<string, Cible>();
    for (const dispositif of fond?.dispositifsCible.dispositifs ?? []) {
      const code = dispositif.codeDispositifMetier;
      const cible = cibles.get(code) ?? {
        code,
        libelle: dispositif.libelleDispositifMetier,
        entreprise: dispositif.libelleEntreprise,
        dispositifs: [],
      };
      cibles.set(code, { ...cible, dispositifs: [...cible.dispositifs, dispositif] });
    }
    return [...cibles.values()];
  });
  /** Those that were given some money, in their order. */
  readonly ciblesActives = computed(() => this.cibles().filter(({ code }) => this.reponses().dispositifs?.[code]));

  /** A piloted plan takes money as a whole: its first fund stands for it. */
  lignesCible({ dispositifs }: Cible): LigneFonds[] {
    const min = this.getMinimum();
    return dispositifs.flatMap(({ idDispositif, pilote, fonds, libelleDispositifMetier }) =>
      (pilote ? fonds.slice(0, 1) : fonds).map(({ id, libelle }) => ({
        cle: `${idDispositif}-${pilote ? 'pilote' : id}`,
        libelle: pilote ? libelleDispositifMetier : libelle,
        idDispositif,
        idFonds: id,
        min,
      })),
    );
  }

  /** What the smallest part of the source is worth: less can't be moved. */
  private getMinimum(): number {
    const values = (this.ligneSource()?.fonds ?? []).map((fond) =>
      fond.nbPartsArbitrable ? fond.mntArbitrable / fond.nbPartsArbitrable / 10 ** getPrecisionParts(fond) : 0,
    );
    return Math.max(0.01, Math.ceil(Math.max(0, ...values) * 100) / 100);
  }

  /** True when nothing stands against the fund, or the saver has accepted it in this switch. */
  async accepter(fonds: Pick<FondsArbitrable, 'idFonds' | 'libelleFonds'> & Partial<FondsArbitrable>) {
    if (this.flux.avertis().includes(fonds.idFonds)) return true;
    const isAccepted = await this.avertissements.accepter(fonds, PLACES.fonds);
    if (isAccepted) this.flux.avertir(fonds.idFonds);
    return isAccepted;
  }

  /** What a plan holds of a fund, or the fund as the employer offers it. */
  private getFond(idDispositif: string, id?: string): Observable<PositionFonds | undefined> {
    const plan = this.plans()?.find((dispositif) => dispositif.idDispositif === idDispositif);
    const isAsked = ({ idFonds }: PositionFonds) => idFonds === id;
    const held = plan?.positionsSalarieFondsDto.find(isAsked);
    if (held || !plan) return of(held);
    return this.entrepriseService
      .getDispositifs(plan.idEntreprise, { statut: 'Actif', typeBO: 'VV' })
      .pipe(map(({ dispositifs }) => dispositifs.flatMap(({ fondsAutorises }) => fondsAutorises).find(isAsked)));
  }

  openFond(idDispositif: string, id?: string) {
    this.getFond(idDispositif, id).subscribe({
      next: async (data) => {
        const { ModalFondComponent } = await import('@app/shared/fonds/fiche-fond/modal-fond.component');
        if (data) this.dialogs.open(ModalFondComponent, { data });
      },
      error: () => this.app.showSnackBar({}),
    });
  }

  // The order

  /** Euros for each line of each target. */
  readonly ventilation = computed(() =>
    this.ciblesActives().map((cible) => {
      const { dispositifs = {}, cibles = {} } = this.reponses();
      const repartition = cibles[cible.code] ?? { unite: 'euros', lignes: {} };
      const euros = getEuros(dispositifs[cible.code], repartition);
      const lignes = this.lignesCible(cible)
        .filter(({ cle }) => euros[cle])
        .map((ligne) => ({ ...ligne, montant: euros[ligne.cle], saisi: repartition.lignes[ligne.cle] }));
      return { cible, lignes, unite: repartition.unite, montant: dispositifs[cible.code] };
    }),
  );

  getOrdre(): OrdreArbitrage {
    const source = this.reponses().source!;
    const { idDispositif, idFonds, echeances, seuil } = source;
    const cibles: LigneCible[] = this.ventilation().flatMap(({ lignes }) => lignes);
    const fonds = this.ligneSource()!.fonds.map((fond) => ({ ...fond, echeances: enJeu(fond, echeances) }));
    return {
      dispositifs: getInstructions(idDispositif, fonds, cibles, {
        pilote: !idFonds,
        avecEcheances: !idFonds || echeances.length > 0,
      }),
      ...(seuil && {
        seuil: {
          idFonds,
          idDispositif,
          idInstrumentDeclenchement: seuil.instrument.id,
          sensPlancher: !!seuil.instrument.sensPlancher,
          type: seuil.instrument.type,
          seuil: seuil.seuil,
        },
      }),
    };
  }

  postArbitrage(proof: CredentialOrSMSCode): Observable<ArbitrageEnregistre> {
    const seuil = this.reponses().source?.seuil?.seuil;
    return this.arbitrageService
      .postArbitragesEtendus(this.getOrdre(), proof)
      .pipe(map((synthese) => ({ ...synthese, seuil })));
  }

  nomEntreprise(id: string) {
    return this.entreprises().find(({ idEntreprise }) => idEntreprise === id)?.nomEntreprise;
  }
}

/** The due dates of a fund that may give: all, unless some days were chosen. */
export const enJeu = ({ echeances }: FondsArbitrable, jours: readonly string[]) =>
  jours.length ? echeances.filter(({ dateEcheance }) => jours.includes(getJour(dateEcheance))) : echeances;

export const getMontantArbitrable = ({ fonds }: LigneSource, jours: readonly string[]) =>
  getSomme(fonds.flatMap((fond) => enJeu(fond, jours).map(({ mntArbitrable }) => mntArbitrable)));

export const ARBITRAGE_PROVIDER = new InjectionToken<ArbitrageProviderImpl>('ARBITRAGE_PROVIDER');
