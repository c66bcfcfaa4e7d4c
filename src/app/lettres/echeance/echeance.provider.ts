import { computed, inject, Injectable } from '@angular/core';
import { Categorie } from '@app/core/alerte';
import { BulletinService } from '../bulletin.service';
import { type ChoixEcheanceLegale } from './amed.service';
import { type Destination, getDestinations, getOffresEcheance } from '../destinations';
import { getMontantsEcheance, getOrdreEcheance, getSujet } from './echeance';
import { NewDispositifRequest } from '@app/core/dispositifs';
import { type EffetOrdre, type Texte, getRisque } from '@app/core/flux';
import { GraphePiloteService } from '@app/core/fonds/graphe-pilote.service';
import { type Operation } from '@app/core/operation';
import { type CredentialOrSMSCode } from '@app/core/security';
import { getReste, getSomme } from '@app/core/utils/money';
import { type LigneRepartition } from '@app/core/utils/repartition';
import { type ReponsesBulletin } from '../textes-bulletin';
import { BulletinProvider, getFondsPlaces } from '../bulletin.provider';
import { forkJoin, type Observable, of, switchMap } from 'rxjs';

export interface ReponsesEcheance extends ReponsesBulletin {
  /** The euros that are paid out, and those that are kept. */
  souhait?: { rembourse: number; garde: number };
}

/** Staying available in the plan is a use like the others, without funds to choose. */
export const MAINTIEN = 'maintien';

const USAGES = { reblocage: 'REINV', arbitrage: 'ARB' } as const;
type Usage = keyof typeof USAGES;

/** Savings that reach their legal maturity: kept available, paid out, locked again or moved. */
@Injectable()
export class EcheanceProvider extends BulletinProvider<ReponsesEcheance, ChoixEcheanceLegale> {
  private readonly bulletins = inject(BulletinService);
  private readonly pilotage = inject(GraphePiloteService);

  readonly page = 'amed';
  protected readonly type = 'AMED';
  protected readonly etapes: (keyof ReponsesEcheance)[] = ['souhait', 'plans', 'fonds'];
  protected readonly pagePlans = 'saisie';
  readonly notices = Categorie.ARBITRAGE_FONDS_POPIN;

  protected getParametresPlans() {
    return {};
  }

  // The money that falls due

  private readonly echeance = computed(() => this.operation()?.specifiqueEcheanceLegale);
  private readonly collective = computed(() => this.operation()?.operationCollective);
  private readonly instructions = computed(() => this.operation()?.instructions ?? []);
  readonly montant = computed(() => this.echeance()?.montantSource ?? 0);
  /** The plan in which the money is. */
  private readonly origine = computed(() =>
    this.tenus().find(({ idDispositif }) => idDispositif === this.collective()?.idDispositif1),
  );
  readonly nomOrigine = computed(
    () => this.origine()?.libelleDispositifMetier ?? this.collective()?.titreDispositif1 ?? '',
  );
  readonly faq = computed(() => getSujet(this.origine()?.typeDispositif ?? '', this.nomOrigine(), 'ARB'));
  /** Of what can be done with the kept money. */
  readonly faqUsages = computed(() => {
    const reblocage = this.destinations().find((plan) => usageOf(plan) === 'reblocage');
    const sujets = [
      ...(this.isMaintenable() ? [this.faq()] : []),
      ...(reblocage ? [getSujet(reblocage.typeDispositif, reblocage.libelle, 'VV')] : []),
    ];
    return [...new Set(sujets)].join();
  });
  readonly enjeu = computed(() => {
    const collective = this.collective();
    if (!this.operation()) return undefined;
    const { libelleFonds1 = '', dateAttente } = collective ?? {};
    return {
      montant: this.montant(),
      lignes: [
        { key: 'amed#amed.details.plan', valeur: this.nomOrigine() },
        { key: 'amed#amed.details.fonds', valeur: libelleFonds1 },
        {
          key: 'amed#amed.details.depuis',
          valeur: this.format.transform(dateAttente, 'date') ?? undefined,
        },
      ],
    };
  });

  // The part that is paid out

  private readonly remboursement = computed(() =>
    this.collective()?.optionDefautEcheanceLegale === 'REMB' || this.echeance()?.asRachat
      ? this.instructions().find(({ type }) => type === 'RACH_TIT')
      : undefined,
  );
  override canRecevoir() {
    return !!this.remboursement();
  }
  readonly rembourse = computed(() => this.reponses().souhait?.rembourse ?? 0);
  readonly aPlacer = computed(() => getReste(this.montant(), [this.rembourse()]));
  souhaiter(rembourse: number) {
    this.flux.repondre({ souhait: { rembourse, garde: getReste(this.montant(), [rembourse]) } });
  }
  protected isPossible() {
    const { rembourse = 0, garde = this.montant() } = this.reponses().souhait ?? {};
    return getSomme([rembourse, garde]) === this.montant() && (!rembourse || !!this.remboursement());
  }
  /** Asked where both can be had: some letters offer no payment, some no way to keep the money. */
  private readonly isSouhaitDemande = computed(() => !!this.remboursement() && this.lignesPlans().length > 0);
  override async commencer() {
    if (!this.isSouhaitDemande()) this.souhaiter(this.remboursement() ? this.montant() : 0);
    await super.commencer();
  }
  override readonly isPaye = computed(() => this.rembourse() > 0);

  // The way through

  readonly destinations = computed(() => {
    const { asReblocage, asArbitrage } = this.echeance() ?? {};
    // Money is locked again in one plan only.
    const reblocage = asReblocage ? this.getCibles('reblocage').slice(0, 1) : [];
    return [...reblocage, ...(asArbitrage ? this.getCibles('arbitrage') : [])];
  });
  private getCibles(usage: Usage): Destination[] {
    const offres = getOffresEcheance(this.instructions(), USAGES[usage], this.dispositifs());
    const isRetraite = this.individu()?.flagRetraiteJustifiee;
    return getDestinations(offres, this.dispositifs(), this.tenus()).map((plan) => ({
      ...plan,
      cle: `${usage}-${plan.cle}`,
      seuil: undefined,
      // Money that moves within savings stays available, and so does that of a retired saver.
      blocage: usage === 'reblocage' || (plan.blocage === 'retraite' && !isRetraite) ? plan.blocage : undefined,
    }));
  }
  private direMaintien() {
    return this.dire({ key: 'amed#amed.usage.maintien', interpolation: { plan: this.nomOrigine() } });
  }
  /** Kept money stays in its fund. */
  private direReste() {
    return [this.collective()?.libelleFonds1, this.direDisponible()].filter(Boolean).join(' · ');
  }
  private direDisponible() {
    return this.dire({ key: 'amed#amed.usage.disponible' });
  }
  private readonly isMaintenable = computed(() => this.collective()?.optionDefautEcheanceLegale === 'MAINT_DISPO');
  override readonly lignesPlans = computed((): LigneRepartition[] => {
    const maintien = {
      cle: MAINTIEN,
      libelle: this.direMaintien(),
      detail: this.direDisponible(),
    };
    const autres = this.destinations().map((plan) => ({
      ...this.toLigne(plan),
      libelle: this.dire({ key: `amed#amed.usage.${usageOf(plan)}`, interpolation: { plan: plan.libelle } }),
      detail: this.direBlocage(plan.blocage) ?? this.direDisponible(),
    }));
    return [...(this.isMaintenable() ? [maintien] : []), ...autres];
  });

  protected readonly questions = computed(() => {
    const souhait = [...(this.isSouhaitDemande() ? [this.adresse('souhait')] : []), ...this.pagesReglement()];
    const plans = this.aPlacer() && this.lignesPlans().length !== 1 ? [this.adresse('saisie')] : [];
    return [
      ...(souhait.length ? [souhait] : []),
      ...(this.lignesPlans().length > 1 || plans.length ? [plans] : []),
      ...(this.destinations().length ? [this.pagesFonds()] : []),
      [this.adresse('validation')],
    ];
  });
  protected getPageFonds(plan: Destination) {
    const operation = usageOf(plan);
    return this.adresse(`saisie/${plan.cle.slice(operation.length + 1)}`, { operation });
  }
  /** A piloted plan is always shown: its profile is sent again with the money. */
  override isSeul(plan: Destination) {
    return !plan.pilotes.length && super.isSeul(plan);
  }
  override avantSuite({ pilotes }: Destination): Observable<unknown> {
    if (!pilotes.length) return of(undefined);
    const envois = pilotes.map(({ idDispositif, profilePilotageDto }) => {
      const { profilDeRisque = '', dateHorizonPlacement } = profilePilotageDto ?? {};
      const horizon = this.format.transform(dateHorizonPlacement, 'date', 'MM/yyyy') ?? undefined;
      return this.pilotage.putOptionsPilotage(idDispositif, { profil: profilDeRisque, horizon });
    });
    return forkJoin(envois).pipe(switchMap(() => this.store.dispatch(new NewDispositifRequest(true))));
  }

  // The order

  protected readonly ordre = computed(() => {
    const lignes = this.placements().flatMap(({ destination, fonds }) =>
      fonds.map(({ idDispositif, idFonds, montant }) => {
        const ligne = this.instructions().find(
          (instruction) =>
            instruction.type === USAGES[usageOf(destination)] &&
            instruction.indicateurArbitrage === 'Cible' &&
            instruction.idDispositif === idDispositif &&
            instruction.idFonds === idFonds,
        );
        return { idInstruction: ligne!.idInstruction, montant };
      }),
    );
    const usages = { rembourse: this.rembourse(), garde: this.reponses().plans?.[MAINTIEN] ?? 0, lignes };
    return getOrdreEcheance(usages, this.remboursement()?.idInstruction);
  });
  private readonly montants = computed(() => getMontantsEcheance(this.montant(), this.ordre()));
  protected override readonly montantsExecutes = computed(() => this.montants().lignes);
  protected readonly effet = computed((): EffetOrdre => {
    const { garde, lignes } = this.montants();
    const rembourse = this.rembourse() ? lignes.at(-1)! : 0;
    const arrivees = this.getArrivees();
    return {
      depart: {
        type: 'origine',
        montant: this.montant(),
        libelle: this.nomOrigine(),
        detail: this.collective()?.libelleFonds1,
      },
      arrivees: [
        ...(rembourse ? [{ ...this.paiementRecu(), montant: rembourse }] : []),
        ...(garde
          ? [{ type: 'garde' as const, libelle: this.nomOrigine(), detail: this.direReste(), montant: garde }]
          : []),
        ...arrivees,
      ],
      // Of all that is kept, where something changes.
      risque: arrivees.length
        ? this.getRisque([{ montant: garde, SRRI: this.risqueActuel() }, ...getFondsPlaces(arrivees)])
        : undefined,
      annulable: this.jourLimite(),
    };
  });
  protected override readonly risqueActuel = computed(() => {
    const positions = this.origine()?.positionsSalarieFondsDto ?? [];
    const fonds = positions.find(({ libelleFonds }) => libelleFonds === this.collective()?.libelleFonds1);
    return getRisque([{ montant: this.montant(), SRRI: fonds?.SRRI }]);
  });
  /** All of it is available today. */
  private readonly bloques = computed(() => this.placements().filter(({ destination }) => destination.blocage));
  getPertes(plans: Record<string, number>): Texte[] {
    return this.destinations().flatMap(({ cle, blocage }) => {
      if (!blocage || !(plans[cle] > 0)) return [];
      const montant = this.format.transform(plans[cle], 'amount');
      const date = blocage === 'retraite' ? '' : this.format.transform(blocage, 'date');
      const fin = blocage === 'retraite' ? 'retraite' : 'date';
      return [{ key: `ui.component.effet.pire_${fin}`, interpolation: { montant, date } }];
    });
  }
  protected override readonly montantsDemandes = computed(() => [
    ...this.placements().flatMap(({ fonds }) => fonds.map(({ montant }) => montant)),
    this.rembourse(),
  ]);
  protected override readonly alertes = computed(() =>
    this.getPertes(
      Object.fromEntries(this.execution().map(({ destination, montant = 0 }) => [destination.cle, montant])),
    ),
  );
  protected readonly consentements = computed(() => [
    ...(this.placements().length ? [] : ['amed#amed.accord.choix']),
    ...(this.rembourse() ? ['amed#amed.accord.paiement'] : []),
    ...(this.bloques().length ? ['amed#amed.accord.blocage'] : []),
    ...(this.isRetraiteCollective() ? ['bulletin#bulletin.recap.us_person'] : []),
  ]);

  protected poster(ordre: ChoixEcheanceLegale, proof: CredentialOrSMSCode) {
    return this.bulletins.postEcheance(this.id(), ordre, proof);
  }
  protected isEnvoyee({ instructions = [] }: Operation) {
    const choisies = instructions.filter(({ statut }) => statut !== 'ANNULE');
    const { instructions: envoyees } = this.ordre();
    return (
      choisies.length === envoyees.length &&
      envoyees.every(({ idInstruction, pourcentage }) =>
        choisies.some((ligne) => ligne.idInstruction === idInstruction && Number(ligne.pourcentage) === pourcentage),
      )
    );
  }
}

const usageOf = ({ cle }: Pick<Destination, 'cle'>) => cle.split('-')[0] as Usage;
