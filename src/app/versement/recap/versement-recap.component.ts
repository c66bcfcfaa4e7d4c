import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject, signal } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { FondService } from '@app/core/fonds';
import { type CredentialOrSMSCode } from '@app/core/security';
import { getAujourdhui } from '@app/core/utils/dates';
import { EffetOrdreComponent } from '@app/shared/flux/effet/effet-ordre.component';
import { EnvoiComponent } from '@app/shared/flux/envoi.component';
import { getNoticePacte } from '@app/shared/fonds/pacte/notice';
import { TelephoneComponent } from '@app/shared/messages/telephone.component';
import { TradComponent, TranslatePipe } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { map, of } from 'rxjs';
import { EnvoiVersement } from '../envoi-versement.service';
import { getAutresPlans, getEffetVersement } from './effet-versement';
import { VersementProvider } from '../versement.provider';

type Accord = 'us_person' | 'pacte' | 'montant' | 'origine';

const TEXTE = 'versement#ui.page.versement.recap.';

/** The last step: what the payment does, what the saver declares, and its proof. */
@Component({
  selector: 'app-versement-recap',
  imports: [EffetOrdreComponent, EnvoiComponent, FormatPipe, NgTemplateOutlet, TelephoneComponent, TradComponent],
  templateUrl: './versement-recap.component.html',
})
export class VersementRecapComponent {
  protected readonly provider = inject(VersementProvider);
  private readonly envoi = inject(EnvoiVersement);
  private readonly fondService = inject(FondService);
  private readonly translate = inject(TranslatePipe);
  private readonly offre = this.provider.offre;
  protected readonly teneurCompte = this.provider.individu()?.organisationTCCPDto?.libelle;

  protected readonly tag = {
    name: 'recapitulatif',
    chapter1: 'versement',
    level2: 2,
    customVars: { site: { 1: `[${this.provider.reponses().type?.toUpperCase()}]` } },
  };
  protected readonly rythme = this.provider.reponses().rythme;
  protected readonly reglement = this.provider.reponses().reglement;
  protected readonly choisis = this.provider.choisis;
  private readonly parts = computed(() => this.choisis().flatMap(({ parts }) => parts));

  /** The last digits are enough to know an account. */
  protected readonly source = computed(() => {
    const { mode, compte } = this.reglement ?? {};
    if (mode !== 'PRELEV') return this.translate.transform(`${TEXTE}source_${mode}`);
    const debite = this.provider.contrat()
      ? (compte ?? this.provider.contrat()?.init.mandat)
      : this.provider.compteDebite();
    return `${debite?.iban.slice(0, 4)} •••• ${debite?.iban.slice(-4)}`;
  });

  // What the employer adds, and when

  protected readonly isAbonde = this.rythme?.frequence === 'unique' && !this.provider.contrat();
  private readonly abondement = rxResource({
    params: () => (this.isAbonde ? this.parts() : undefined),
    stream: ({ params }) => this.provider.simuler(params),
  });
  /** The day of the debit is the bank's; those of the prices are known. */
  private readonly jours = rxResource({
    params: () => (this.reglement?.mode === 'PRELEV' && !this.reglement.jour ? this.parts() : undefined),
    stream: ({ params }) => {
      const ids = [...new Set(params.map(({ idFonds }) => idFonds))];
      if (!ids.length) return of(undefined);
      return this.fondService
        .getFondsVl(ids)
        .pipe(map((prix) => new Map(prix.map(({ fondsDto, dateProchaineVL }) => [fondsDto.id, dateProchaineVL]))));
    },
  });
  /** What could not be found out. The payment goes on without it. */
  protected readonly echecs = computed(() =>
    [
      { source: this.abondement, texte: 'versement#ui.page.versement.abondement.inconnu' },
      { source: this.jours, texte: `${TEXTE}jour_inconnu` },
    ].filter(({ source }) => source.error()),
  );
  private readonly autres = computed(() => {
    const abondement = this.abondement.hasValue() ? this.abondement.value() : undefined;
    return getAutresPlans(this.choisis(), abondement, this.offre.dispositifs());
  });
  protected readonly effet = computed(() =>
    getEffetVersement({
      choisis: this.choisis(),
      autres: this.autres(),
      montant: this.provider.montant(),
      frais: this.provider.frais(),
      source: this.source(),
      isDebite: this.reglement?.mode === 'PRELEV',
      abondement: this.abondement.hasValue() ? this.abondement.value() : undefined,
      jours: this.jours.hasValue() ? this.jours.value() : undefined,
      aujourdhui: getAujourdhui(),
    }),
  );

  // What the saver declares

  protected readonly notices = computed(() =>
    this.choisis()
      .filter(({ plan: { typeDispositif } }) => typeDispositif === 'PERCO' || typeDispositif === 'ART 83')
      .flatMap(({ plan, deductible, parts }) => {
        const poche = plan.listDispos.find(({ idDispositif }) => idDispositif === parts.at(0)?.idDispositif);
        const texte = getNoticePacte(poche ?? plan.listDispos[0], deductible === false ? 'N' : 'O');
        return texte ? [{ texte, plan: plan.libelleDispositifMetier }] : [];
      }),
  );
  protected readonly accords = computed((): Accord[] => {
    const depasse = (plafond: number) =>
      this.reglement?.mode === 'PRELEV' && plafond > 0 && this.provider.montant() > plafond;
    const demandes: Record<Accord, boolean> = {
      pacte: this.notices().length > 0,
      us_person: this.offre.isDeclarationUsDemandee(),
      montant: depasse(this.offre.plafond('ERREUR_SAISIE')),
      origine: depasse(this.offre.plafond('BLANCHIMENT')),
    };
    return (Object.keys(demandes) as Accord[]).filter((accord) => demandes[accord]);
  });
  protected readonly donnes = signal<readonly Accord[]>([]);
  protected donner(accord: Accord, isDonne: boolean) {
    this.donnes.update((donnes) => [...donnes.filter((autre) => autre !== accord), ...(isDonne ? [accord] : [])]);
  }

  protected readonly raison = computed(() => {
    // The proof of a new account is kept nowhere: a reload loses it.
    if (this.reglement?.compte && !this.envoi.justificatif().length) return `${TEXTE}raison.justificatif`;
    if (!this.provider.isPlace()) return `${TEXTE}raison.reparti`;
    if (this.abondement.isLoading()) return `${TEXTE}raison.abondement`;
    return this.accords().every((accord) => this.donnes().includes(accord)) ? '' : `${TEXTE}raison.accord`;
  });

  protected readonly suite =
    this.reglement?.mode === 'CBQIN' ? '/versement/paiement-cb' : '/versement/versement-synthese';
  /** The card is debited later, on the bank's page. */
  protected readonly inconnu =
    this.reglement?.mode === 'CBQIN' ? `${TEXTE}inconnu_carte${this.provider.contrat() ? '_contrat' : ''}` : '';
  protected readonly chercher = () => this.envoi.chercher();
  protected readonly envoyer = (proof: CredentialOrSMSCode) =>
    this.envoi.envoyer(proof, { effet: this.effet(), isAjoutInconnu: !!this.abondement.error() });
}
