import { computed, inject, Injectable } from '@angular/core';
import { Categorie } from '@app/core/alerte';
import { ConfigProvider } from '@app/core/config/config.provider';
import { getParFonds } from '@app/core/envoi';
import { getFamille } from '@app/core/dispositifs/types';
import { Flux, type OrdreSigne, type Texte } from '@app/core/flux';
import { DECLARATION_US } from '@app/core/individu';
import { type ChoixJours, JOURS_EXONERES } from '@app/core/operation/lettres';
import { getParametresPlans } from '@app/core/operation/sans-choix';
import { type CredentialOrSMSCode } from '@app/core/security';
import { getArrondis, getReste, getSomme } from '@app/core/utils/money';
import { type Interpolation } from '@vek/texts';
import { map } from 'rxjs';
import { getOffres } from '../destinations';
import { getImpotEstime } from '../impot';
import { Lettre } from '../lettre';
import { type LettreProvider } from '../lettre.provider';
import { LettreService } from '../lettre.service';
import { ParcoursLettre } from '../parcours';
import {
  executer,
  getArrivees,
  getMontantsFonds,
  getNoteArrondi,
  getFondsPlaces,
  getRisques,
  type PrevisionLettre,
} from '../prevision';
import { ReponseLettre, type ReponsesLettre } from '../reponse';
import { TextesLettre } from '../textes-lettre';
import {
  getCadre,
  getEnjeuJours,
  getMaximumJours,
  getMontantsJours,
  getOrdreJours,
  getTotalJours,
  getValeurs,
  type Jours,
} from './jours';

export interface ReponsesJours extends ReponsesLettre {
  jours?: Jours;
}

/** Days of a time-savings account, of leave or of reduced hours that become savings. */
@Injectable()
export class JoursProvider implements LettreProvider<ChoixJours> {
  private readonly service = inject(LettreService);
  private readonly config = inject(ConfigProvider);
  private readonly textes = inject(TextesLettre);

  readonly lettre: Lettre = new Lettre({
    page: 'transfert-cet',
    getEnjeu: (operation, exercice) =>
      getEnjeuJours(operation, exercice, !this.lettre.isOffreInconnue() && !this.destinations().length),
    getParametresPlans,
  });
  readonly reponse: ReponseLettre<ReponsesJours> = new ReponseLettre<ReponsesJours>(this.lettre, {
    flux: (nom) => new Flux<ReponsesJours, OrdreSigne>(nom, { jours: true, plans: true, proposee: false, fonds: true }),
    notices: Categorie.VERSEMENT_FONDS_POPIN,
    destinations: () => this.destinations(),
    aPlacer: () => getTotalJours(this.jours()),
    getMontant: (cle) => this.valeurs()[cle],
  });
  readonly parcours: ParcoursLettre = new ParcoursLettre(this.lettre, this.reponse, {
    questions: () => this.questions(),
    pagePlans: 'dispositifs',
    getPageFonds: ({ cle }) => this.lettre.adresse(`repartition/${cle}`),
    isPossible: () => this.jours().jours <= this.maximum() && this.jours().joursAbd <= this.maximumAbd(),
    getCommande: ({ cetNbJoursSaisi = 0, cetNbJoursAbdSaisi = 0, instructions = [] }) =>
      this.getCommande({ jours: cetNbJoursSaisi, joursAbd: cetNbJoursAbdSaisi }, instructions),
  });
  readonly load = () => this.parcours.load();
  readonly commencer = () => this.parcours.commencer();

  // How many days

  readonly cadre = computed(() => getCadre(this.lettre.operation()));
  /** Before it is answered, as in the answer that was erased. */
  readonly jours = computed(() => {
    const { jours, joursAbd } = this.reponse.efface();
    const avant = { jours: Math.min(jours, this.maximum()), joursAbd: Math.min(joursAbd, this.maximumAbd()) };
    return this.reponse.reponses().jours ?? avant;
  });
  readonly maximum = computed(() => {
    // A plan that takes nothing counts as well.
    const plans = new Set(this.lettre.dispositifs().map(({ codeDispositifMetier }) => codeDispositifMetier));
    return getMaximumJours(this.lettre.operation()?.cetNbJoursTransferables ?? 0, plans.size);
  });
  /** The letter offers more than the employer's single plan takes. */
  readonly propose = computed(() => {
    const propose = this.lettre.operation()?.cetNbJoursTransferables ?? 0;
    return propose > this.maximum() ? propose : undefined;
  });
  readonly maximumAbd = computed(() => this.lettre.operation()?.cetNbJoursTransferablesAbd ?? 0);
  readonly taux = computed(() => this.lettre.operation()?.cetTauxJournalier);

  // Where they can go

  private readonly destinations = computed(() =>
    // The least that a plan takes is told in euros.
    this.lettre.getDestinations(getOffres(this.lettre.dispositifs())).map((plan) => ({ ...plan, seuil: undefined })),
  );
  private readonly questions = computed(() => [
    [this.lettre.adresse('choix')],
    ...(this.destinations().length === 1 ? [] : [[this.lettre.adresse('dispositifs')]]),
    this.parcours.pagesFonds(),
    [this.lettre.adresse('recapitulatif')],
  ]);

  private readonly valeurs = computed(() => {
    const { plans = {} } = this.reponse.reponses();
    const cles = this.reponse.actives().map(({ cle }) => cle);
    const valeurs = getValeurs(
      cles.map((cle) => plans[cle]),
      this.taux(),
    );
    return Object.fromEntries(cles.map((cle, i) => [cle, valeurs[i]]));
  });

  /** Retirement plans may take more days than the law lets through untaxed. */
  private getImposants(plans: Record<string, number>) {
    return this.destinations().filter((plan) => getFamille(plan) === 'er' && plans[plan.cle] > JOURS_EXONERES);
  }
  direJoursImposes(plans: Record<string, number> = {}): Texte[] {
    return this.getImposants(plans).map(({ nom: plan }) => ({
      key: `transfert-cet#ui.page.transfert.${this.config.edition.joursImposes}`,
      interpolation: { plan },
    }));
  }
  /** The tax on them. Days that have no price tell none. */
  getImpot(plans: Record<string, number> = {}): Texte | undefined {
    const jours = getSomme(this.getImposants(plans).map(({ cle }) => getReste(plans[cle], [JOURS_EXONERES])));
    if (!jours) return undefined;
    const impot = this.lettre.isImpotMontre() ? getImpotEstime(jours * (this.taux() ?? 0)) : 0;
    if (!impot) return { key: 'transfert-cet#transfert-cet.recap.impot' };
    return { key: 'prime#prime.partage.impot', interpolation: { montant: this.textes.format(impot, 'amount') } };
  }

  /** The employer's days that the saver does not ask for. */
  readonly conseils = computed((): Texte[] => {
    const reste = getReste(this.maximumAbd(), [this.jours().joursAbd]);
    if (!(reste > 0)) return [];
    const montant = getArrondis(reste * (this.taux() ?? 0), 2);
    return [
      {
        key: `transfert-cet#transfert-cet.recap.non_demandes${montant ? '' : '_sans_prix'}`,
        interpolation: { jours: this.textes.format(reste, 'jours'), montant: this.textes.format(montant, 'amount') },
      },
    ];
  });

  // The order

  readonly prevoir = () => this.parcours.relire().pipe(map(() => this.getPrevision()));

  private getPrevision(): PrevisionLettre<ChoixJours> {
    const placements = this.reponse.placements();
    const { plans = {} } = this.reponse.reponses();
    const ordre = getOrdreJours(
      this.jours(),
      placements.map(({ destination: { cle, fonds }, montant: valeur, repartition }) => ({
        jours: plans[cle] ?? 0,
        valeur,
        repartition,
        fonds,
      })),
    );
    const taux = this.taux();
    const montants = taux ? getMontantsJours(ordre, taux) : undefined;
    const montant = getSomme(montants ?? []);
    const format = (valeur: number, type: 'jours' | 'amount') => this.textes.format(valeur, type);
    const { jours, joursAbd } = this.jours();
    const origine: Texte = {
      key: `transfert-cet#transfert-cet.recap.${jours ? `jours${joursAbd ? '_abd' : ''}` : 'abd'}`,
      interpolation: {
        origine: this.textes.dire(`transfert-cet#ui.page.transfert.accueil.jours_transferes_${this.cadre()}`),
        jours: format(jours, 'jours'),
        joursAbd: format(joursAbd, 'jours'),
      },
    };
    const direJours = (valeurs: Interpolation) => this.textes.dire('bulletin#bulletin.jours', valeurs);
    const count = this.reponse.aPlacer();
    const phrase: Texte = {
      key: `transfert-cet#transfert-cet.recap.places${montants ? '' : '_sans_prix'}`,
      interpolation: { count, jours: format(count, 'jours'), montant: format(montant, 'amount') },
    };
    const arrivees = getArrivees(montants ? executer(placements, montants) : placements, {
      decrire: ({ destination: { cle, flagDeployePacte } }) => ({
        mention: flagDeployePacte ? this.textes.dire('transfert-cet#transfert-cet.recap.pacte') : undefined,
        detail: `${format(plans[cle], 'jours')}\u00a0${direJours({ count: plans[cle] })}`,
      }),
    });
    const impot = this.getImpot(plans);
    return {
      montant,
      effet: {
        phrase,
        impots: impot?.key,
        impotsValeurs: impot?.interpolation,
        annulable: this.lettre.limite(),
        depart: montants && {
          type: 'origine',
          montant,
          libelle: this.textes.dire(origine.key, origine.interpolation),
        },
        arrivees,
        risque: montants && getRisques(getFondsPlaces(arrivees)),
      },
      ordre,
      commande: [this.getCommande(this.jours(), ordre.instructions)],
      placements,
      inconnus: { jours: !this.lettre.jours() },
      alertes: this.direJoursImposes(plans),
      // Days that have no price are in no figure.
      note: montants ? getNoteArrondi(getMontantsFonds(placements), montants) : origine,
      consentements: this.reponse.isRetraiteCollective() ? [DECLARATION_US] : [],
    };
  }

  private getCommande({ jours, joursAbd }: Jours, fonds: readonly { idDispositif: string; idFonds?: string }[]) {
    const choisis = fonds.map(({ idDispositif, idFonds }) => ({ idDispositif, idFonds }));
    return [jours, joursAbd, ...getParFonds(choisis, this.reponse.pilotes())].join();
  }
  envoyer(ordre: ChoixJours, proof: CredentialOrSMSCode) {
    return this.service.repondre(this.lettre.id(), ordre, proof);
  }
}
