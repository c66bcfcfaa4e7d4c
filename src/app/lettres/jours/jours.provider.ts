import { computed, inject, Injectable } from '@angular/core';
import { Categorie } from '@app/core/alerte';
import { BulletinService } from '../bulletin.service';
import { type Destination, getDestinations, getFondsOuverts } from '../destinations';
import { getMaximumJours, getMontantsJours, getOrdreJours, getTotalJours, getValeurs, type Jours } from './jours';
import { ConfigProvider } from '@app/core/config/config.provider';
import { getParFonds } from '@app/core/envoi';
import { type EffetOrdre, type Texte } from '@app/core/flux';
import { type ChoixJours } from '@app/core/operation/bulletin.model';
import { type Operation } from '@app/core/operation';
import { type CredentialOrSMSCode } from '@app/core/security';
import { cadreTransfert } from './transfert-cadre';
import { getSomme } from '@app/core/utils/money';
import { type ReponsesBulletin } from '../textes-bulletin';
import { BulletinProvider, getFondsPlaces } from '../bulletin.provider';

export interface ReponsesJours extends ReponsesBulletin {
  jours?: Jours;
}

/** Beyond these, days that go to retirement count as income. */
const JOURS_EXONERES = 10;

/** Days of a time-savings account, of leave or of reduced hours that become savings. */
@Injectable()
export class JoursProvider extends BulletinProvider<ReponsesJours, ChoixJours> {
  private readonly bulletins = inject(BulletinService);
  private readonly config = inject(ConfigProvider);

  readonly page = 'transfert-cet';
  protected readonly type = 'CET';
  protected readonly etapes: (keyof ReponsesJours)[] = ['jours', 'plans', 'fonds'];
  protected readonly pagePlans = 'dispositifs';
  readonly notices = Categorie.VERSEMENT_FONDS_POPIN;
  readonly faq = () => 'ZARV_CET';

  protected getParametresPlans() {
    return { statut: 'Actif', typeBO: 'CET' };
  }

  // The days of the letter

  readonly cadre = computed(() => cadreTransfert(this.operation()?.operationCollective?.cadre ?? '') ?? 'autre');
  readonly enjeu = computed(() => {
    const operation = this.operation();
    if (!operation) return undefined;
    const cle = 'transfert-cet#transfert-cet.details.';
    const { dateDebutExercice, dateFinExercice } = operation.operationCollective ?? {};
    const exercice = [dateDebutExercice, dateFinExercice].map((jour) => this.format.transform(jour, 'date'));
    return {
      jours:
        operation.statut === 'EN_COURS'
          ? operation.cetNbJoursTransferables
          : getTotalJours({ jours: operation.cetNbJoursSaisi ?? 0, joursAbd: operation.cetNbJoursAbdSaisi ?? 0 }),
      lignes: [
        {
          key: `${cle}abondement`,
          valeur: operation.cetNbJoursTransferablesAbd || undefined,
          format: 'jours' as const,
        },
        { key: `${cle}detenus`, valeur: operation.cetNbJoursCumules, format: 'jours' as const },
        { key: `${cle}valeur`, valeur: operation.cetMontantGlobalValorise, format: 'amount' as const },
        { key: `${cle}exercice`, valeur: dateDebutExercice && exercice.join(' – ') },
      ],
    };
  });

  // How many days

  readonly jours = computed(() => this.reponses().jours ?? { jours: 0, joursAbd: 0 });
  readonly maximum = computed(() =>
    getMaximumJours(this.operation()?.cetNbJoursTransferables ?? 0, this.destinations().length),
  );
  readonly maximumAbd = computed(() => this.operation()?.cetNbJoursTransferablesAbd ?? 0);
  readonly aPlacer = computed(() => getTotalJours(this.jours()));
  protected isPossible() {
    return this.jours().jours <= this.maximum() && this.jours().joursAbd <= this.maximumAbd();
  }
  readonly taux = computed(() => this.operation()?.cetTauxJournalier);

  // The way through

  readonly destinations = computed(() => {
    const offres = this.dispositifs().map((plan) => ({
      idDispositif: plan.idDispositif,
      fonds: getFondsOuverts(plan),
    }));
    // The least that a plan takes is told in euros.
    return getDestinations(offres, this.dispositifs(), this.tenus()).map((plan) => ({ ...plan, seuil: undefined }));
  });
  protected readonly questions = computed(() => [
    [this.adresse('choix')],
    ...(this.destinations().length === 1 ? [] : [[this.adresse('dispositifs')]]),
    this.pagesFonds(),
    [this.adresse('recapitulatif')],
  ]);
  protected getPageFonds({ cle }: Destination) {
    return this.adresse(`repartition/${cle}`);
  }

  private readonly valeurs = computed(() => {
    const { plans = {} } = this.reponses();
    const actives = this.destinations().filter(({ cle }) => plans[cle] > 0);
    const valeurs = getValeurs(
      actives.map(({ cle }) => plans[cle]),
      this.taux(),
    );
    return Object.fromEntries(actives.map(({ cle }, i) => [cle, valeurs[i]]));
  });
  override getMontant(cle: string): number | undefined {
    return this.valeurs()[cle];
  }

  /** Retirement plans may take more days than the law lets through untaxed. */
  direJoursImposes(plans: Record<string, number> = {}): Texte[] {
    return this.destinations()
      .filter(({ cle, blocage }) => blocage === 'retraite' && plans[cle] > JOURS_EXONERES)
      .map(({ libelle: plan }) => ({
        key: `transfert-cet#ui.page.transfert.${this.config.edition.joursImposes}`,
        interpolation: { plan },
      }));
  }

  // The order

  override direMention({ flagDeployePacte }: Destination) {
    return flagDeployePacte ? this.dire({ key: 'transfert-cet#transfert-cet.recap.pacte' }) : undefined;
  }

  protected readonly ordre = computed(() => {
    const plans = this.placements().map(({ destination, montant, repartition }) => ({
      jours: this.reponses().plans?.[destination.cle] ?? 0,
      valeur: montant,
      repartition,
      fonds: destination.fonds,
    }));
    return getOrdreJours(this.jours(), plans);
  });
  protected override readonly montantsExecutes = computed(() => {
    const taux = this.taux();
    return taux ? getMontantsJours(this.ordre(), taux) : undefined;
  });
  private readonly origine = computed((): Texte => {
    const { jours, joursAbd } = this.jours();
    return {
      key: `transfert-cet#transfert-cet.recap.jours${joursAbd ? '_abd' : ''}`,
      interpolation: {
        jours: this.format.transform(jours, 'jours'),
        joursAbd: this.format.transform(joursAbd, 'jours'),
      },
    };
  });
  protected readonly effet = computed((): EffetOrdre => {
    const libelle = this.dire(this.origine());
    const total = getSomme(this.execution().map(({ montant }) => montant));
    const arrivees = this.getArrivees();
    return this.taux()
      ? {
          depart: { type: 'origine', montant: total, libelle },
          arrivees,
          risque: this.getRisque(getFondsPlaces(arrivees)),
          annulable: this.jourLimite(),
        }
      : { annulable: this.jourLimite() };
  });
  /** Days that have no price are in no figure. */
  protected override readonly note = computed(() => (this.taux() ? this.arrondi() : this.origine()));
  protected override getPhrase({ depart }: EffetOrdre): Texte {
    return {
      key: `transfert-cet#transfert-cet.recap.places${depart ? '' : '_sans_prix'}`,
      interpolation: {
        count: this.aPlacer(),
        jours: this.format.transform(this.aPlacer(), 'jours'),
        montant: this.format.transform(depart?.montant, 'amount'),
      },
    };
  }
  protected override readonly alertes = computed(() => this.direJoursImposes(this.reponses().plans));
  protected readonly consentements = computed(() =>
    this.isRetraiteCollective() ? ['bulletin#bulletin.recap.us_person'] : [],
  );

  protected poster(ordre: ChoixJours, proof: CredentialOrSMSCode) {
    return this.bulletins.postBulletin(this.id(), ordre, proof);
  }
  protected isEnvoyee({ cetNbJoursSaisi, cetNbJoursAbdSaisi = 0, instructions = [] }: Operation) {
    const ordre = this.ordre();
    const fondsOf = (lignes: readonly { idDispositif: string; idFonds?: string }[]) =>
      getParFonds(
        lignes.map(({ idDispositif, idFonds }) => ({ idDispositif, idFonds })),
        this.pilotes(),
      ).join();
    return (
      cetNbJoursSaisi === ordre.nombreJours &&
      cetNbJoursAbdSaisi === ordre.nombreJoursAbd &&
      fondsOf(instructions) === fondsOf(ordre.instructions)
    );
  }
}
