import { computed, inject, Injectable, signal } from '@angular/core';
import {
  type CadreAbondement,
  type OrigineAvoirs,
  type SimulationAbondement,
  type SimulationQuery,
  type VersementPropose,
} from '@app/core/versement/abondement.model';
import { AbondementService } from '@app/core/versement/abondement.service';
import { Categorie } from '@app/core/alerte';
import { BulletinService } from '../bulletin.service';
import { getDestinations, getFondsOuverts } from '../destinations';
import { getImpotEstime, getMinimumInvesti, getOrdrePrime, getPartage, type ModePaiement, type Partage } from './prime';
import { getParFonds } from '@app/core/envoi';
import { type EffetOrdre } from '@app/core/flux';
import { isDeclarationUsDemandee } from '@app/core/individu';
import { type Operation, OperationService } from '@app/core/operation';
import { type ChoixPrime } from '@app/core/operation/bulletin.model';
import { AuthState, type CredentialOrSMSCode } from '@app/core/security';
import { getReste, getSomme } from '@app/core/utils/money';
import { groupBy } from '@app/core/utils/lists';
import { type Repartition, RIEN_REPARTI } from '@app/core/utils/repartition';
import { type FondsOffert } from '@app/core/fonds';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { type PlacementLettre, type ReponsesBulletin } from '../textes-bulletin';
import { BulletinProvider, getFondsPlaces } from '../bulletin.provider';
import { MessagesService } from '@app/shared/messages/messages.service';
import { type Interpolation } from '@vek/texts';
import { catchError, forkJoin, from, type Observable, of, tap } from 'rxjs';

export interface ReponsesPrime extends ReponsesBulletin {
  partage?: Partage;
}

const PLACES = {
  bandeau: Categorie.PRIME_RED,
  haut: Categorie.PRIME_TOP,
  popin: Categorie.PRIME_POPIN,
  recap: Categorie.PRIME_RECAP,
};

type Ajout = SimulationAbondement['listeAbondementSimulationDetails'][number];

/** Profit-sharing or participation: paid out, invested, or both. */
@Injectable()
export class PrimeProvider extends BulletinProvider<ReponsesPrime, ChoixPrime> {
  private readonly operations = inject(OperationService);
  private readonly bulletins = inject(BulletinService);
  private readonly abondement = inject(AbondementService);
  private readonly messagesService = inject(MessagesService);
  private readonly dialogs = inject(Dialogs);

  readonly page = 'prime';
  protected readonly type = undefined;
  protected readonly etapes: (keyof ReponsesPrime)[] = ['partage', 'plans', 'fonds'];
  protected readonly pagePlans = 'dispositifs';
  readonly notices = Categorie.PRIME_FONDS_POPIN;
  override readonly isAccordDemande = false;

  readonly isInteressement = computed(() => this.operation()?.casDeGestion === 'INT');
  private readonly oav = computed<OrigineAvoirs>(() => (this.isInteressement() ? 'INT' : 'RSP'));
  readonly faq = computed(() => `ZARV_${this.oav()}`);
  protected override readonly parDefaut = () =>
    this.isInteressement() ? ('pourcentageDefautINT' as const) : ('pourcentageDefautRSP' as const);

  protected getParametresPlans({ casDeGestion, idOpeCol, idInd }: Operation) {
    return { statut: 'Actif', typeBO: casDeGestion, idOc: idOpeCol, idInd };
  }

  override load(): Observable<unknown> {
    return forkJoin([super.load(), this.loadMessages()]);
  }
  protected override loadOffre(operation: Operation): Observable<unknown> {
    return forkJoin([super.loadOffre(operation), this.loadMots(operation)]);
  }
  private async loadMessages() {
    const messages = await this.messagesService.load(PLACES).catch(() => undefined);
    this.messages.set(messages);
    if (messages?.popin[0]) this.messagesService.showPopin(messages.popin[0]);
  }
  /** An employer may have words of its own, for its own letters. */
  private loadMots({ codeEnt }: Operation): Observable<unknown> {
    return (codeEnt ? from(this.loadTextes('prime', codeEnt)) : of(false)).pipe(
      tap((isLoaded) => {
        this.fermer();
        if (isLoaded) this.rendreMots = this.lexivo.surcharger('prime', codeEnt!);
      }),
    );
  }

  /** An advisor who looks at it has not begun for the saver. */
  override async commencer() {
    if (!this.store.selectSnapshot(AuthState.isAgentCloneur)) {
      this.operations.putDebutSaisie(this.id()).subscribe({ error: () => undefined });
    }
    if (!this.destinations().length)
      this.flux.repondre({ partage: getPartage(this.montant(), this.operation() ?? {}) });
    await super.commencer();
  }

  // The bonus

  readonly montant = computed(() => this.operation()?.montantNet ?? 0);
  readonly minimum = computed(() => getMinimumInvesti(this.operation() ?? {}));
  readonly enjeu = computed(() => {
    const operation = this.operation();
    if (!operation) return undefined;
    const { montantBrut, prelevementSociaux, montantNetLegal, operationCollective } = operation;
    const { nomEtablissement, enveloppeGlobale, montantMoyen, dateDebutExercice, dateFinExercice } =
      operationCollective ?? {};
    const exercice = [dateDebutExercice, dateFinExercice].map((jour) => this.format.transform(jour, 'date'));
    const cle = 'prime#prime.details.';
    return {
      montant: operation.montantNet,
      lignes: [
        { key: `${cle}etablissement`, valeur: nomEtablissement },
        { key: `${cle}exercice`, valeur: dateDebutExercice && exercice.join(' – ') },
        { key: `${cle}enveloppe`, valeur: enveloppeGlobale, format: 'amount' as const },
        { key: `${cle}moyenne`, valeur: montantMoyen, format: 'amount' as const },
        { key: `${cle}brut`, valeur: montantBrut, format: 'amount' as const },
        { key: `${cle}prelevements`, valeur: prelevementSociaux, format: 'amount' as const },
        { key: `${cle}net_legal`, valeur: montantNetLegal, format: 'amount' as const },
      ],
    };
  });

  // The way through

  readonly partage = computed(() => this.reponses().partage ?? { recu: 0, investi: this.montant() });
  readonly aPlacer = computed(() => getReste(this.montant(), [this.partage().recu]));
  protected isPossible() {
    const { recu, investi } = this.partage();
    const possible = getPartage(recu, this.operation() ?? {});
    return possible.recu === recu && possible.investi === investi;
  }
  readonly isPayeParEmployeur = computed(() => !!this.options()?.entreprisePayeuse);
  override readonly isPaye = computed(() => this.partage().recu > 0 && !this.isPayeParEmployeur());

  readonly destinations = computed(() => {
    const flag = this.isInteressement() ? 'flagINT' : 'flagRSP';
    const offres = this.dispositifs().map((plan) => ({
      idDispositif: plan.idDispositif,
      fonds: getFondsOuverts(plan, flag),
    }));
    return getDestinations(offres, this.dispositifs(), this.tenus());
  });
  /** Where all goes before the saver has shared it out: to the plan that gets a bonus without a choice, else the first. */
  planParDefaut(): Record<string, number> {
    const plans = this.destinations();
    const plan = plans.find(({ fonds }) => fonds.some((fond) => fond[this.parDefaut()])) ?? plans.at(0);
    return plan ? { [plan.cle]: this.aPlacer() } : {};
  }
  /** The part that must be placed has no plan then. */
  override canRecevoir() {
    return !this.minimum();
  }
  protected readonly questions = computed(() => {
    const reglement = this.pagesReglement();
    const [seul, autre] = this.destinations();
    if (!seul) return [...(reglement.length ? [reglement] : []), [this.adresse('recapitulatif')]];
    return [
      [this.adresse('repartition'), ...reglement],
      ...(autre ? [this.aPlacer() ? [this.adresse('dispositifs')] : []] : []),
      this.pagesFonds(),
      [this.adresse('recapitulatif')],
    ];
  });
  protected getPageFonds({ cle }: { cle: string }) {
    return this.adresse(`supports/${cle}`);
  }

  // The employer's top-up

  /** The employer may add something without telling how much. */
  readonly isAbonde = computed(() => {
    const { flagSimulateurAbd, flagCommunicationAbd } = this.entreprise()?.habilitationEntreprise ?? {};
    return !!flagSimulateurAbd && !!flagCommunicationAbd;
  });

  override readonly faqFonds = () => (this.isAbonde() ? 'ZARV_VV_REPART,ZARV_ABO' : 'ZARV_VV_REPART');

  /** The payments that would earn most, of an amount. */
  getVersementsProposes(mtVersement: number) {
    const { idEnt = '', operationCollective } = this.operation() ?? {};
    const cadre = operationCollective?.cadre as CadreAbondement | undefined;
    return this.abondement.getVersementsProposes(idEnt, { mtVersement, cadre, oav: this.oav() }, this.id());
  }

  /** The placements, plan after plan; the one that is being shared out counts as it stands. */
  getInstructions(enCours?: Repartition): SimulationQuery['instructions'] {
    const ouverte = this.ouverte();
    return this.placements().flatMap(({ destination, fonds }) => {
      const choisis = enCours && destination === ouverte ? this.getFonds(destination, enCours) : fonds;
      return choisis.map(({ idDispositif, idFonds, montant }) => ({ idDispositif, idFonds, valeur: montant }));
    });
  }
  simuler(instructions: SimulationQuery['instructions']) {
    const { idEnt = '', operationCollective } = this.operation() ?? {};
    return this.abondement.simuler({
      idEnt,
      idInd: this.individu()?.id ?? '',
      mtVersement: this.aPlacer(),
      casGestion: this.oav() as 'INT' | 'RSP',
      origineAvoirs: this.oav(),
      cadre: (operationCollective?.cadre ?? 'NORMAL') as CadreAbondement,
      valType: 'montant',
      instructions,
    });
  }
  /** How the employer tops up a plan, or one of its rules. */
  afficherRegles({
    idDispositif,
    idRegle,
    titreDispositif,
  }: Pick<VersementPropose, 'idDispositif' | 'titreDispositif'> & { idRegle?: string }) {
    const { idEnt = '', casDeGestion = '' } = this.operation() ?? {};
    this.abondement.getRegles(idEnt, idDispositif, casDeGestion, casDeGestion).subscribe({
      next: async (regle) => {
        await this.dialogs.open(
          import('@app/shared/fonds/regles-abondement/regles-abondement.component').then(
            (m) => m.ReglesAbondementComponent,
          ),
          {
            data: { regle, trigger: casDeGestion, idRegle, titreDispositif },
          },
        );
      },
      error: () => this.app.showSnackBar({}),
    });
  }
  private readonly ajout = signal<SimulationAbondement | 'inconnu' | undefined>(undefined);
  protected override chiffrer() {
    const instructions = this.isAbonde() ? this.getInstructions() : [];
    const ajout$: Observable<SimulationAbondement | undefined> = instructions.length
      ? this.simuler(instructions)
      : of(undefined);
    return ajout$.pipe(
      catchError(() => of('inconnu' as const)),
      tap((ajout) => this.ajout.set(ajout)),
    );
  }

  // The order

  readonly isImpotMontre = computed(() => !this.entreprise()?.habilitationEntreprise.flagMasquerOptimiseurFiscal);
  getImpot(recu: number): Interpolation {
    return { montant: this.format.transform(getImpotEstime(recu, this.operation() ?? {}), 'amount') };
  }

  /** Matches the top-ups of a fund, or of a piloted plan. */
  private isPour({ idDispositif, idFonds }: FondsOffert) {
    const isPilote = this.tenus().some(
      (plan) => plan.idDispositif === idDispositif && plan.modeGestionDispositif === 'PILOTE',
    );
    return (ajout: Ajout) => ajout.idDispositif === idDispositif && (isPilote || ajout.idFonds === idFonds);
  }
  /** The employer may also add to funds, or plans, in which the saver places nothing. */
  private ajouterPlacements(ajouts: Ajout[]): PlacementLettre[] {
    const placements = this.execution();
    const choisis = placements.flatMap(({ fonds }) => fonds);
    const autres = ajouts.filter(
      (ajout) => ajout.mtAbondementNet && !choisis.some((fonds) => this.isPour(fonds)(ajout)),
    );
    const offres = Object.entries(groupBy(autres, 'idDispositif')).map(([idDispositif, siens]) => {
      const tenus = this.tenus().find((plan) => plan.idDispositif === idDispositif)?.positionsSalarieFondsDto ?? [];
      const offerts = this.dispositifs().find((plan) => plan.idDispositif === idDispositif)?.fondsAutorises ?? [];
      const connus: FondsOffert[] = [...offerts, ...tenus];
      return {
        idDispositif,
        fonds: [...new Set(siens.map(({ idFonds }) => idFonds))].map((idFonds) => ({
          libelleFonds: '',
          ...connus.find((fonds) => fonds.idFonds === idFonds),
          idFonds,
        })),
      };
    });
    const ajoutes = getDestinations(offres, this.dispositifs(), this.tenus()).map((destination): PlacementLettre => ({
      destination,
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

  protected readonly effet = computed((): EffetOrdre => {
    const { recu } = this.partage();
    const simulation = this.ajout();
    const ajout = simulation === 'inconnu' ? undefined : simulation;
    const details = ajout?.listeAbondementSimulationDetails ?? [];
    const arrivees = this.getArrivees(this.ajouterPlacements(details), (fonds) =>
      getSomme(details.filter(this.isPour(fonds)).map(({ mtAbondementNet }) => mtAbondementNet)),
    );
    const versement = this.isPayeParEmployeur()
      ? {
          type: 'employeur' as const,
          libelle: this.nomEntreprise(),
          detail: this.dire({ key: 'bulletin#bulletin.paiement.employeur' }),
        }
      : this.paiementRecu();
    return {
      depart: {
        type: 'origine',
        montant: this.montant(),
        libelle: this.dire({ key: this.nom() }),
      },
      ajout: ajout?.mtAbondementBrut ? { montant: ajout.mtAbondementBrut, net: ajout.mtAbondementNet } : undefined,
      frais: 0,
      arrivees: [...(recu ? [{ ...versement, montant: recu }] : []), ...arrivees],
      risque: this.getRisque(getFondsPlaces(arrivees)),
      impots: recu ? `prime#prime.recap.impot${this.isImpotMontre() ? '_estime' : ''}` : 'prime#prime.recap.sans_impot',
      impotsValeurs: this.getImpot(recu),
      annulable: this.jourLimite(),
    };
  });

  protected override readonly alertes = computed(() =>
    this.ajout() === 'inconnu' ? [{ key: 'prime#prime.abondement.inconnu' }] : [],
  );
  protected readonly consentements = computed(() =>
    this.aPlacer() && isDeclarationUsDemandee(this.entreprise()) ? ['bulletin#bulletin.recap.us_person'] : [],
  );

  protected readonly ordre = computed(() => {
    const paiement: ModePaiement = this.paiement.compte() ? 'VIROUT' : 'CHQOUT';
    const mode = this.isPayeParEmployeur() ? 'ENTPAY' : paiement;
    const lignes = this.placements().flatMap(({ fonds }) => fonds);
    return getOrdrePrime(this.partage(), mode, lignes);
  });
  protected poster(ordre: ChoixPrime, proof: CredentialOrSMSCode) {
    return this.bulletins.postBulletin(this.id(), ordre, proof);
  }
  protected isEnvoyee({ instructions = [], reglements = [] }: Operation) {
    const { reglement, instructions: envoyees } = this.ordre();
    const propres = instructions.filter(({ origineAvoirs }) => origineAvoirs !== 'ABD');
    const recues = propres.map(({ montantNet: montant, ...ligne }) => ({ ...ligne, montant }));
    const voulues = envoyees.map(({ valeur: montant, ...ligne }) => ({ ...ligne, montant }));
    return (
      getSomme(reglements.map(({ montant }) => montant)) === (reglement?.montant ?? 0) &&
      getParFonds(recues, this.pilotes()).join() === getParFonds(voulues, this.pilotes()).join()
    );
  }
}
