import { isEnLigne, isPreleve } from '@app/core/operation/reglements';
import { Component, computed, inject } from '@angular/core';
import { getSortie, isDeduite, isVolontaire } from '@app/core/dispositifs';
import { getTypePlan } from '@app/core/dispositifs/types';
import { DECLARATION_US } from '@app/core/individu';
import { ConfigState } from '@app/core/config';
import { getSomme } from '@app/core/utils/money';
import { EffetOrdreComponent } from '@app/shared/flux/effet/effet-ordre.component';
import { AccordComponent } from '@app/shared/flux/accord.component';
import { EnvoiComponent } from '@app/shared/flux/envoi.component';
import { prevue } from '@app/shared/flux/prevue';
import { getNoticePacte } from '@app/shared/fonds/pacte/notice';
import { PartDeSortieComponent } from '@app/shared/operation/part-de-sortie.component';
import { TelephoneComponent } from '@app/shared/messages/telephone.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { OppositionComponent } from '@app/shared/messages/opposition.component';
import { Store } from '@ngxs/store';
import { EnvoiVersement } from '../envoi-versement.service';
import { PrevisionVersementService } from '../prevision.service';
import { getAvisAnnee, getSuiteReglement } from '../versement-recu';
import { RepartitionContratComponent } from '../repartition-contrat.component';
import { VersementProvider } from '../versement.provider';

type Accord = 'us_person' | 'pacte' | 'montant' | 'origine';

const TEXTE = 'versement#ui.page.versement.recap.';

/** The last step: what the payment does, what the saver declares, and its proof. */
@Component({
  selector: 'app-versement-recap',
  imports: [
    OppositionComponent,
    AccordComponent,
    EffetOrdreComponent,
    EnvoiComponent,
    FormatPipe,
    PartDeSortieComponent,
    RepartitionContratComponent,
    TelephoneComponent,
    TradComponent,
  ],
  templateUrl: './versement-recap.component.html',
})
export class VersementRecapComponent {
  protected readonly provider = inject(VersementProvider);
  protected readonly envoi = inject(EnvoiVersement);
  private readonly previsions = inject(PrevisionVersementService);
  private readonly format = inject(FormatPipe);
  private readonly offre = this.provider.offre;
  protected readonly teneurCompte = this.provider.individu()?.organisationTCCPDto?.libelle;

  protected readonly site = inject(Store).selectSnapshot(ConfigState.config)?.siteTeneurCompte;

  protected readonly tag = {
    name: 'recapitulatif',
    chapter1: 'versement',
    level2: 2,
    customVars: { site: { 1: `[${this.provider.reponses().type?.toUpperCase()}]` } },
  };
  protected readonly rythme = this.provider.reponses().rythme;
  protected readonly reglement = this.provider.reponses().reglement;
  /** Those that tell how they share a payment out. */
  protected readonly assures = computed(() =>
    this.provider.assures().filter(({ init }) => init.listeSupport?.supports?.length),
  );
  /** The contract takes them on a day of the month, and ends them. */
  protected readonly isContratRegulier = computed(
    () => this.rythme?.frequence === 'programme' && this.provider.isVersContrat(),
  );
  private readonly isDebite = isPreleve(this.reglement?.mode);
  protected readonly suiteReglement = getSuiteReglement(this.reglement?.mode);

  protected readonly prevision = prevue(() => this.previsions.prevoir());
  /** The year for which it counts, where that may be another one. */
  protected readonly avisAnnee = computed(() => {
    const mode = this.rythme?.frequence === 'programme' ? 'programme' : this.reglement?.mode;
    return mode && getAvisAnnee(mode, this.prevision()?.placement, this.provider.enjeuAnnee(), this.format);
  });
  /** The fees that the saver has read, where they have changed since. */
  protected readonly fraisLus = computed(() => {
    const lus = getSomme((this.provider.reponses().montants ?? []).map(({ frais }) => frais));
    const { isReparti, effet } = this.prevision() ?? {};
    const actuels = (isReparti ? effet?.frais : undefined) ?? lus;
    return actuels === lus ? undefined : { lus, actuels };
  });

  // The saver's declarations

  protected readonly notices = computed(() =>
    (this.prevision()?.choisis ?? [])
      .filter(({ plan }) => plan.isContrat || getTypePlan(plan.typeDispositif).isPerco)
      .flatMap(({ plan, deductible, parts }) => {
        const [premiere] = plan.listDispos;
        const versee = deductible ? 'VVDF' : 'VVNDF';
        const poche = plan.isContrat
          ? { ...premiere, naturePoche: premiere.naturePoche && versee }
          : (plan.listDispos.find(({ idDispositif }) => idDispositif === parts.at(0)?.idDispositif) ??
            plan.listDispos.find((une) => isVolontaire(une) && isDeduite(une) === !!deductible) ??
            premiere);
        const texte = getNoticePacte(poche, deductible);
        return texte ? [{ texte, plan: plan.nom, sortie: getSortie(poche) }] : [];
      }),
  );
  protected readonly declarationUs = DECLARATION_US;
  protected readonly accords = computed((): Accord[] => {
    const depasse = (plafond: number) => this.isDebite && plafond > 0 && this.provider.montant() > plafond;
    const demandes: Record<Accord, boolean> = {
      pacte: this.notices().length > 0,
      us_person: this.offre.isDeclarationUsDemandee(),
      montant: depasse(this.offre.plafond('ERREUR_SAISIE')),
      origine: depasse(this.offre.plafond('BLANCHIMENT')),
    };
    return (Object.keys(demandes) as Accord[]).filter((accord) => demandes[accord]);
  });
  /** The proof of a new account is kept nowhere: a reload loses it. */
  protected readonly raison = computed(() =>
    this.isDebite && this.envoi.isJustificatifPerdu() ? `${TEXTE}raison.justificatif` : '',
  );

  private readonly isEnLigne = isEnLigne(this.reglement?.mode);
  protected readonly suite = this.isEnLigne ? '/versement/paiement-cb' : '/versement/versement-synthese';
  /** The card is debited later, on the bank's page: another tab may be there. */
  protected readonly inconnu = computed(() => {
    if (!this.isEnLigne || this.provider.flux.isAilleurs()) return '';
    return `${TEXTE}inconnu_carte${this.provider.isVersContrat() ? '_contrat' : ''}`;
  });
}
