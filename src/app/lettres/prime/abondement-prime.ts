import { computed, inject } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { getSomme } from '@app/core/utils/money';
import { type FondsOffert } from '@app/core/fonds';
import { isPrete } from '@app/core/fonds/fonds.model';
import { getAjout, type Operation } from '@app/core/operation';
import { getPrime } from '@app/core/operation/lettres';
import { getRetenues } from '@app/core/operation/reglements';
import { groupBy } from '@app/core/utils/lists';
import { RIEN_REPARTI } from '@app/core/utils/repartition';
import {
  type CadreAbondement,
  type SimulationAbondement,
  type SimulationQuery,
  type VersementPropose,
} from '@app/core/versement/abondement.model';
import {
  getAbondement,
  isAbondementChiffre,
  isAbondementDit,
  isCalculeAilleurs,
} from '@app/core/versement/regles-abondement';
import { AbondementService } from '@app/core/versement/abondement.service';
import { type ReglesDemandees } from '@app/shared/fonds/regles-abondement/regles-abondement.component';
import { ReglesAbondementService } from '@app/shared/fonds/regles-abondement/regles-abondement.service';
import { catchError, map, type Observable, of } from 'rxjs';
import { getOffres } from '../destinations';
import { type Lettre } from '../lettre';
import { type PlacementLettre } from '../reponse';

/** What the employer adds to payments that it proposes. */
export const getAjoutPropose = (versements: readonly VersementPropose[] = []) =>
  getSomme(versements.map(({ mtAbondementNet }) => mtAbondementNet));

type Ajout = SimulationAbondement['listeAbondementSimulationDetails'][number];

/** What the employer adds to the part of a bonus that is placed. */
export class AbondementPrime {
  private readonly service = inject(AbondementService);
  private readonly regles = inject(ReglesAbondementService);

  constructor(private readonly lettre: Lettre) {}

  private readonly oav = computed(() => getPrime(this.lettre.operation()));
  /** The employer may add something without telling how much. */
  readonly isChiffre = computed(() => {
    const entreprise = this.lettre.entreprise();
    return !!entreprise && isAbondementChiffre(entreprise);
  });
  readonly isDit = computed(
    () => this.isChiffre() || isAbondementDit(getAbondement({ entreprise: this.lettre.entreprise() })),
  );
  readonly isRegleDite = computed(() => this.isDit() && !isCalculeAilleurs(this.lettre.entreprise() ?? {}));

  /** Another letter waits, and what it places earns of the same top-up; absent where nobody knows. */
  readonly isAPartager = computed(() =>
    this.lettre.autres()?.some(({ idEnt }) => idEnt === this.lettre.operation()?.idEnt),
  );

  /** The payments that would earn most, of an amount, into plans that take this bonus. */
  getVersementsProposes(mtVersement: number, prime = this.lettre.operation()) {
    const { idEnt = '', idOpeInd, operationCollective } = prime ?? {};
    const cadre = operationCollective?.cadre as CadreAbondement | undefined;
    const isOuvert = (propose: VersementPropose) =>
      getOffres(this.lettre.dispositifs(), getPrime(prime)).some(
        ({ idDispositif, fonds }) => idDispositif === propose.idDispositif && fonds.length,
      );
    return this.service
      .getVersementsProposes(idEnt, { mtVersement, cadre, oav: getPrime(prime) }, idOpeInd)
      .pipe(map((proposes) => proposes?.filter(isOuvert)));
  }

  /** The payments that earn most where all is placed: no split earns more. An answer that holds already has taken its top-up. */
  readonly tout = rxResource({
    params: () => (this.isChiffre() && this.lettre.isOuverte() ? this.lettre.operation()?.montantNet : undefined),
    stream: ({ params }) => this.getVersementsProposes(params),
  });
  readonly maximum = computed(() => getAjoutPropose(this.tout.hasValue() ? this.tout.value() : []));

  /** What the employer adds could not be asked for. */
  readonly isInconnu = computed(() => this.lettre.isOuverte() && (!this.lettre.entreprise() || !!this.tout.error()));
  reessayer() {
    this.lettre.loadEntreprise().subscribe(() => this.tout.reload());
  }

  simuler(mtVersement: number, instructions: SimulationQuery['instructions']) {
    const { idEnt = '', operationCollective } = this.lettre.operation() ?? {};
    return this.service.simuler({
      idEnt,
      idInd: this.lettre.individu()?.id ?? '',
      mtVersement,
      casGestion: this.oav(),
      origineAvoirs: this.oav(),
      cadre: (operationCollective?.cadre ?? 'NORMAL') as CadreAbondement,
      valType: 'montant',
      instructions,
    });
  }
  /** For the last page: it can be signed also where nobody knows. */
  prevoir(mtVersement: number, instructions: SimulationQuery['instructions']) {
    if (!this.lettre.entreprise() && instructions.length) return of('inconnu' as const);
    const ajout$: Observable<SimulationAbondement | 'inconnu' | undefined> =
      this.isChiffre() && instructions.length ? this.simuler(mtVersement, instructions) : of(undefined);
    return ajout$.pipe(catchError(() => of('inconnu' as const)));
  }

  getRegles(idDispositif: string, cadre?: string) {
    const { idEnt = '', casDeGestion = '' } = this.lettre.operation() ?? {};
    return this.service.getRegles(idEnt, idDispositif, casDeGestion, cadre ?? casDeGestion);
  }

  /** How the employer tops up a plan: one of its rules, or that of a fund. */
  afficherRegles(
    {
      idDispositif,
      idRegle,
      idFond,
      titreDispositif,
    }: Pick<VersementPropose, 'idDispositif'> & Omit<ReglesDemandees, 'regle' | 'trigger'>,
    cadre?: string,
  ) {
    const { casDeGestion: trigger = '' } = this.lettre.operation() ?? {};
    this.regles.ouvrir(this.getRegles(idDispositif, cadre), { trigger, idRegle, idFond, titreDispositif });
  }

  /** Matches the top-ups of a fund, or of a piloted plan. */
  isPour({ idDispositif, idFonds }: FondsOffert) {
    const isPilote = this.lettre
      .tenus()
      .some((plan) => plan.idDispositif === idDispositif && plan.gestion === 'pilote');
    return (ligne: Partial<Pick<Ajout, 'idDispositif' | 'idFonds'>>) =>
      ligne.idDispositif === idDispositif && (isPilote || ligne.idFonds === idFonds);
  }

  /** What a bonus places in this fund earns the top-up: each kind of bonus has its own funds. */
  isAbonde(fonds: FondsOffert, prime = this.lettre.operation()): boolean {
    return this.isDit() && !!fonds[`flagAbondable${getPrime(prime)}`] && !isPrete(fonds);
  }

  /** Another bonus could earn more now, were it placed again as it is. */
  isPlusPossible(prime: Operation): Observable<boolean> {
    const abondes = getOffres(this.lettre.dispositifs(), getPrime(prime)).flatMap(({ idDispositif, fonds }) =>
      fonds.filter((fond) => this.isAbonde(fond, prime)).map((fond) => ({ ...fond, idDispositif })),
    );
    const places = getRetenues(prime).filter(
      (ligne) => ligne.origineAvoirs !== 'ABD' && abondes.some((fonds) => this.isPour(fonds)(ligne)),
    );
    const montant = getSomme(places.map(({ montantNet }) => montantNet));
    if (!montant) return of(false);
    return this.getVersementsProposes(montant, prime).pipe(
      map((proposes = []) => {
        const possible = getSomme(proposes.map(({ mtAbondement }) => mtAbondement));
        return possible > (getAjout(prime)?.montant ?? 0);
      }),
      catchError(() => of(false)),
    );
  }

  /** The employer may also add to funds, or plans, in which the saver places nothing. */
  ajouterPlacements(placements: readonly PlacementLettre[], ajouts: readonly Ajout[]): PlacementLettre[] {
    const choisis = placements.flatMap(({ fonds }) => fonds);
    const autres = ajouts.filter(
      (ajout) => ajout.mtAbondementNet && !choisis.some((fonds) => this.isPour(fonds)(ajout)),
    );
    const offres = Object.entries(groupBy(autres, 'idDispositif')).map(([idDispositif, siens]) => {
      const meme = (plan: { idDispositif: string }) => plan.idDispositif === idDispositif;
      const connus: FondsOffert[] = [
        ...(this.lettre.dispositifs().find(meme)?.fondsAutorises ?? []),
        ...(this.lettre.tenus().find(meme)?.positionsSalarieFondsDto ?? []),
      ];
      const fonds = [...new Set(siens.map(({ idFonds }) => idFonds))].map((idFonds) => ({
        libelleFonds: '',
        ...connus.find((connu) => connu.idFonds === idFonds),
        idFonds,
      }));
      return { idDispositif, fonds };
    });
    const ajoutes = this.lettre.getDestinations(offres).map((destination): PlacementLettre => ({
      destination,
      montant: 0,
      repartition: RIEN_REPARTI,
      fonds: destination.fonds.map((fonds) => ({ ...fonds, montant: 0 })),
    }));
    const isMeme = (a: PlacementLettre) => (b: PlacementLettre) => a.destination.cle === b.destination.cle;
    return [
      ...placements.map((placement) => ({
        ...placement,
        fonds: [...placement.fonds, ...(ajoutes.find(isMeme(placement))?.fonds ?? [])],
      })),
      ...ajoutes.filter((ajoute) => !placements.some(isMeme(ajoute))),
    ];
  }
}
