import { computed, inject, Injectable, signal } from '@angular/core';
import { type Alerte, Categorie } from '@app/core/alerte';
import { ArbitrageService } from './arbitrage.service';
import {
  type AvoirsEligibles,
  type DispositifCible,
  type DispositifEligible,
  type FondsArbitrable,
  type OrdreArbitrage,
  type ReponsesArbitrage,
  type Source,
  type SyntheseArbitrage,
} from './arbitrage.model';
import { getInstructions, type LigneCible } from './ordre';
import { type ContratsArbitrables, ContratsArbitrablesService } from '@app/core/arbitrage-per';
import { DispositifsState, NewDispositifRequest } from '@app/core/dispositifs';
import { EntrepriseState, GetALLEntrepriseRequest } from '@app/core/entreprise';
import { type EffetOrdre, Flux, getPartDisponible, getRisque } from '@app/core/flux';
import { FondService, type FondsOffert, getFondsChoisis } from '@app/core/fonds';
import { getMotifBlocage, IndividuState, isDeclarationUsDemandee, type MotifBlocage } from '@app/core/individu';
import { type CredentialOrSMSCode } from '@app/core/security';
import { getAujourdhui, getJour, getLatest } from '@app/core/utils/dates';
import { isEpargneRetraite } from '@app/core/dispositifs/familles';
import { calculPartsWithPrecision, getArrondisInf, getPrecisionParts, getReste, getSomme } from '@app/core/utils/money';
import { type Repartition, RIEN_REPARTI } from '@app/core/utils/repartition';
import { MessagesService } from '@app/shared/messages/messages.service';
import { AvertissementsFondsService } from '@app/shared/fonds/avertissements-fonds.service';
import { Store } from '@ngxs/store';
import { LexivoProvider } from '@vek/comp';
import { catchError, forkJoin, map, type Observable, of, switchMap, tap } from 'rxjs';

/** A plan to move from, with all that belongs to it. */
export interface Depart {
  /** Its business code and pocket. */
  cle: string;
  libelle: string;
  entreprise: string;
  /** All that it holds, in euros. */
  montant: number;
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
  /** All that is held of it, in euros. */
  montant: number;
}

/** Plans that share a business code, to which money can go. */
export interface Cible {
  code: string;
  libelle: string;
  entreprise: string;
  dispositifs: DispositifCible[];
}

/** A fund of a target plan, or the first of a piloted one, which stands for all of it. */
export type FondsCible = FondsOffert & { idDispositif: string };

/** What the back end recorded, and what the saver had agreed to. */
export type ArbitrageEnregistre = SyntheseArbitrage & { effet?: EffetOrdre };

export const ETAPES = 4;
const PLACES = {
  bandeau: Categorie.ARBITRAGE_ACCUEIL_ALERTE,
  haut: Categorie.ARBITRAGE_ACCUEIL_SLIDER_TOP,
  popin: Categorie.ARBITRAGE_ACCUEIL_POPIN,
  fonds: Categorie.ARBITRAGE_FONDS_POPIN,
  recap: Categorie.ARBITRAGE_RECAP_SLIDER_BOTTOM,
};

/** A switch between funds, as its steps see it. */
@Injectable()
export class ArbitrageProvider {
  private readonly store = inject(Store);
  private readonly arbitrageService = inject(ArbitrageService);
  private readonly arbitrables = inject(ContratsArbitrablesService);
  private readonly avertissements = inject(AvertissementsFondsService);
  private readonly messagesService = inject(MessagesService);
  private readonly fondService = inject(FondService);
  private readonly lexivo = inject(LexivoProvider);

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
  /** Retirement contracts, inside which the switch goes another way. */
  readonly contrats = signal<ContratsArbitrables>({ contrats: [], isIncomplet: false });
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
      this.loadContrats(),
    ]).pipe(
      switchMap(() => {
        const depart = this.depart();
        return depart ? this.loadAvoirs(depart) : of(undefined);
      }),
    );
  }

  loadContrats(): Observable<unknown> {
    return this.arbitrables.load().pipe(tap((contrats) => this.contrats.set(contrats)));
  }

  /** A switch goes on without them. */
  private async loadMessages() {
    this.messages.set(await this.messagesService.load(PLACES).catch(() => undefined));
  }

  // Who may switch

  readonly blocage = computed<MotifBlocage | 'rien' | ''>(() => {
    const individu = this.individu();
    const motif = individu && getMotifBlocage('arbitrage', individu, this.entreprise());
    const { contrats, isIncomplet } = this.contrats();
    return motif || (this.departs().length || contrats.length || isIncomplet ? '' : 'rien');
  });
  readonly displayCheckUsPerson = computed(() => isDeclarationUsDemandee(this.entreprise()));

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
        montant: 0,
        dispositifs: [],
      };
      departs.set(cle, {
        ...depart,
        montant: getSomme([depart.montant, this.planOf(dispositif.idDispositif)?.mtBrut]),
        dispositifs: [...depart.dispositifs, dispositif],
      });
    }
    return [...departs.values()];
  });
  /** There is nothing to choose. */
  readonly isSeul = computed(() => {
    const { contrats, isIncomplet } = this.contrats();
    return this.departs().length === 1 && !contrats.length && !isIncomplet;
  });
  readonly depart = computed(() => this.departs().find(({ cle }) => cle === this.reponses().depart));

  private planOf(id: string) {
    return this.plans()?.find(({ idDispositif }) => idDispositif === id);
  }

  private libelleOf(id: string) {
    const plan = this.planOf(id);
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
      const positions = this.planOf(idDispositif)?.positionsSalarieFondsDto ?? [];
      if (!pilote) {
        return fonds.map((fond) => ({
          cle: `${idDispositif}-${fond.idFonds}`,
          idDispositif,
          idFonds: fond.idFonds,
          libelle: fond.libelleFonds,
          fonds: [fond],
          montant: positions.find(({ idFonds }) => idFonds === fond.idFonds)?.mtBrut ?? fond.mntArbitrable,
        }));
      }
      const libelle = this.libelleOf(idDispositif) ?? '';
      const montant = getSomme(positions.map(({ mtBrut }) => mtBrut));
      return fonds.length ? [{ cle: `${idDispositif}-pilote`, idDispositif, libelle, fonds, montant }] : [];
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
  readonly cibles = computed<Cible[]>(() => this.getCibles(this.reponses().source));

  getCibles(source?: Pick<Source, 'idDispositif' | 'idFonds'>): Cible[] {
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
  }

  /** Where all goes unless the saver asks for more: to the only plan, or it stays in the one that it comes from. */
  proposerDispositifs(): Record<string, number> | undefined {
    const codes = this.cibles().map(({ code }) => code);
    const depart = this.depart()?.dispositifs[0].codeDispositifMetier;
    const code = codes.length === 1 ? codes[0] : codes.find((cle) => cle === depart);
    return code ? { [code]: this.reponses().source!.montant } : undefined;
  }

  /** The saver has left that as it is. */
  readonly isPropose = computed(
    () =>
      Object.keys(this.proposerDispositifs() ?? {}).join() ===
      this.ciblesActives()
        .map(({ code }) => code)
        .join(),
  );

  /** Those that were given some money, in their order. */
  readonly ciblesActives = computed(() => this.cibles().filter(({ code }) => this.reponses().dispositifs?.[code]));

  fondsCible({ dispositifs }: Cible): FondsCible[] {
    const min = this.getMinimum();
    return dispositifs.flatMap(({ idDispositif, pilote, fonds, libelleDispositifMetier }) =>
      (pilote ? fonds.slice(0, 1) : fonds).map(({ id, libelle, periodiciteVl, ...fond }) => ({
        ...fond,
        idFonds: id,
        libelleFonds: pilote ? libelleDispositifMetier : libelle,
        periodiciteVlFonds: periodiciteVl,
        // One fund's risk and document say nothing of a plan that moves between several.
        SRRI: pilote ? undefined : fond.SRRI,
        urlFicheFonds: pilote ? undefined : this.getPosition(id)?.urlFicheFonds,
        idDispositif,
        min,
        // Pockets of one plan offer the same funds.
        groupe: dispositifs.length > 1 ? this.planOf(idDispositif)?.libelleDispositif : undefined,
      })),
    );
  }

  /** The plan, where it takes money as a whole. */
  getPilote({ dispositifs: [premier, autre] }: Cible) {
    return premier.pilote && !autre ? this.planOf(premier.idDispositif) : undefined;
  }

  private getProfil(cible: Cible) {
    const profil = this.getPilote(cible)?.profilePilotageDto?.profilDeRisque;
    return profil && this.lexivo.translateText('arbitrage#ui.page.arbitrage.recap.profil', { profil });
  }

  /** What the saver reads before he agrees: of a piloted plan, all that it places money in. */
  readonly aLire = computed<FondsOffert[]>(() =>
    this.ventilation().flatMap(({ cible, fonds }) =>
      fonds.flatMap((choisi): FondsOffert[] => {
        const plan = cible.dispositifs.find(({ idDispositif }) => idDispositif === choisi.idDispositif);
        if (!plan?.pilote) return [choisi];
        return plan.fonds.map(({ id, libelle, SRRI }) => ({
          idFonds: id,
          libelleFonds: libelle,
          SRRI,
          urlFicheFonds: this.getPosition(id)?.urlFicheFonds,
        }));
      }),
    ),
  );

  /** The piloted ones among several pockets, that were given some money. */
  getPilotes({ dispositifs }: Cible, lignes: Repartition['lignes']) {
    if (dispositifs.length < 2) return [];
    return dispositifs
      .filter((d) => d.pilote && d.fonds[0] && lignes[`${d.idDispositif}-${d.fonds[0].id}`])
      .flatMap(({ idDispositif }) => this.planOf(idDispositif) ?? []);
  }

  /** What the saver holds of a fund anywhere. */
  getPosition(id?: string) {
    return this.plans()
      ?.flatMap(({ positionsSalarieFondsDto }) => positionsSalarieFondsDto)
      .find(({ idFonds }) => idFonds === id);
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

  // The order

  /** Euros for each fund of each target. */
  readonly ventilation = computed(() =>
    this.ciblesActives().map((cible) => {
      const { dispositifs = {}, cibles = {} } = this.reponses();
      const montant = dispositifs[cible.code];
      const fonds = getFondsChoisis(montant, cibles[cible.code] ?? RIEN_REPARTI, this.fondsCible(cible));
      return { cible, fonds, montant };
    }),
  );

  /** Money that can be taken out today, and can't any more in a retirement plan. */
  getBlocage(montants: Record<string, number> = {}): EffetOrdre['blocage'] {
    const { echeances: jours = [] } = this.reponses().source ?? {};
    const retraite = this.cibles().filter(
      ({ code, dispositifs }) => montants[code] && isEpargneRetraite(dispositifs[0].typeDeDispositif),
    );
    if (!retraite.length || isEpargneRetraite(this.depart()?.dispositifs[0].typeDeDispositif)) return undefined;
    const echeances = (this.ligneSource()?.fonds ?? []).flatMap((fond) =>
      enJeu(fond, jours).map(({ dateEcheance, mntArbitrable }) => ({ dateEcheance, montant: mntArbitrable })),
    );
    const montant = getSomme(retraite.map(({ code }) => montants[code]));
    return { jusque: 'retraite', disponible: getPartDisponible(montant, echeances, getJour(getAujourdhui())) };
  }

  /** Risk classes, before and with these funds. */
  getRisque(fonds: readonly (FondsOffert & { montant: number })[]): EffetOrdre['risque'] {
    const avant = getRisque(
      (this.ligneSource()?.fonds ?? []).map(({ idFonds, mntArbitrable }) => ({
        montant: mntArbitrable,
        SRRI: this.getPosition(idFonds)?.SRRI,
      })),
    );
    const apres = getRisque(fonds);
    return avant && apres ? { avant, apres } : undefined;
  }

  readonly effet = computed<EffetOrdre>(() => {
    const { source, dispositifs } = this.reponses();
    const ligne = this.ligneSource();
    const parts = ligne && getParts(ligne, source!.echeances, source!.montant);
    return {
      depart: {
        type: 'vente',
        montant: source?.montant ?? 0,
        libelle: [ligne?.libelle, this.depart()?.libelle, this.depart()?.entreprise].filter(Boolean).join(', '),
        parts,
      },
      arrivees: this.ventilation().map(({ cible, fonds, montant }) => ({
        type: 'place',
        montant,
        libelle: cible.libelle,
        // A piloted plan stands for its funds.
        fonds: this.getPilote(cible) ? undefined : fonds,
        detail: this.getProfil(cible),
      })),
      risque: this.getRisque(this.ventilation().flatMap(({ fonds }) => fonds)),
      blocage: this.getBlocage(dispositifs),
      seuil: source?.seuil,
      annulable: 'avant_vente',
    };
  });

  /** What the order does, with the days whose prices count: sales come first, purchases follow once they are settled. */
  getEffetDate(): Observable<EffetOrdre> {
    const effet = this.effet();
    // An order that waits for a price has no days yet.
    if (effet.seuil) return of(effet);
    const vendus = this.ligneSource()!.fonds.map(({ idFonds }) => idFonds);
    const achetes = this.ventilation().flatMap(({ fonds }) => fonds.map(({ idFonds }) => idFonds));
    return this.fondService.getDatesEchange(vendus, achetes).pipe(
      map((dates) => ({ ...effet, dates })),
      catchError(() => of(effet)),
    );
  }

  getOrdre(): OrdreArbitrage {
    const source = this.reponses().source!;
    const { idDispositif, idFonds, echeances, seuil } = source;
    const cibles: LigneCible[] = this.ventilation().flatMap(({ fonds }) => fonds);
    const sources = this.ligneSource()!.fonds.map((fond) => ({ ...fond, echeances: enJeu(fond, echeances) }));
    return {
      dispositifs: getInstructions(idDispositif, sources, cibles, {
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

  postArbitrage(proof: CredentialOrSMSCode, effet?: EffetOrdre): Observable<ArbitrageEnregistre> {
    return this.arbitrageService
      .postArbitragesEtendus(this.getOrdre(), proof)
      .pipe(map((synthese) => ({ ...synthese, effet })));
  }

  nomEntreprise(id: string) {
    return this.entreprises().find(({ idEntreprise }) => idEntreprise === id)?.nomEntreprise;
  }
}

/** The due dates of a fund that may give: all, unless some days were chosen. */
export const enJeu = ({ echeances }: FondsArbitrable, jours: readonly string[]) =>
  jours.length ? echeances.filter(({ dateEcheance }) => jours.includes(getJour(dateEcheance))) : echeances;

/** The parts that an amount of one fund stands for, cut as a hint is; a piloted plan has several prices. */
export function getParts(ligne: LigneSource, jours: readonly string[], montant = 0) {
  if (!ligne.idFonds) return undefined;
  const parts = getSomme(
    enJeu(ligne.fonds[0], jours).map(({ nbPartsArbitrable }) => nbPartsArbitrable),
    6,
  );
  return calculPartsWithPrecision(montant, parts, getMontantArbitrable(ligne, jours), ligne.fonds[0], getArrondisInf);
}

/** What can't be moved of a line, in euros, and until when at the latest. */
export function getRetenu({ fonds, montant }: LigneSource) {
  const retenu = getReste(
    montant,
    fonds.map(({ mntArbitrable }) => mntArbitrable),
  );
  const jusque = getLatest(fonds.flatMap(({ blocages }) => blocages.map(({ dtFinContrainte }) => dtFinContrainte)));
  return retenu > 0 ? { montant: retenu, jusque } : undefined;
}

export const getMontantArbitrable = ({ fonds }: LigneSource, jours: readonly string[]) =>
  getSomme(fonds.flatMap((fond) => enJeu(fond, jours).map(({ mntArbitrable }) => mntArbitrable)));
