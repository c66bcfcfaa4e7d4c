import { isPreleve } from '@app/core/operation/reglements';
import { Component, computed, inject } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { type ReglementVersement } from '@app/core/versement/versement.model';
import { CartesChoixComponent, type Choix } from '@app/shared/champs/cartes-choix.component';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { CompteBancaireComponent } from '@app/shared/identite/iban/compte-bancaire.component';
import { type ComptePer } from '@app/shared/identite/iban/iban-change-pel.component';
import { IbanComponent } from '@app/shared/identite/iban/iban.component';
import { VoirMandatComponent } from '@app/shared/identite/mandat/voir-mandat.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { type ModeReglement } from '@app/core/versement/versement.service';
import { of } from 'rxjs';
import { EnvoiVersement } from '../envoi-versement.service';
import { PrevisionVersementService } from '../prevision.service';
import { getAvisAnnee, getSuiteReglement, REGLEMENT } from '../versement-recu';
import { VersementProvider } from '../versement.provider';

const CHOIX: Record<ModeReglement, { text: string; imageLink: string }> = {
  PRELEV: { text: `${REGLEMENT}prelev`, imageLink: 'rib_grey.svg' },
  CHQIN: { text: `${REGLEMENT}chq`, imageLink: 'check_grey.svg' },
  CBQIN: { text: `${REGLEMENT}cb`, imageLink: 'CB_grey.svg' },
};
/** What is said of a card that has not paid. */
const CARTE: Record<string, string> = { canceled: 'annule', stopped: 'arrete' };
const RAISON = 'versement#ui.page.versement.raison.';

/** The fifth step: by debit, cheque or card? From which account? */
@Component({
  selector: 'app-versement-mode-reglement',
  imports: [
    CartesChoixComponent,
    CompteBancaireComponent,
    EtapeComponent,
    IbanComponent,
    TradComponent,
    VoirMandatComponent,
  ],
  templateUrl: './versement-reglement.component.html',
})
export class VersementReglementComponent {
  private readonly dialogs = inject(Dialogs);
  private readonly format = inject(FormatPipe);
  protected readonly envoi = inject(EnvoiVersement);
  private readonly previsions = inject(PrevisionVersementService);
  protected readonly provider = inject(VersementProvider);
  private readonly isProgramme = this.provider.reponses().rythme?.frequence === 'programme';

  private readonly chemin = this.provider.chemin;
  protected readonly tag = {
    name: 'choix_reglement',
    chapter1: 'versement',
    level2: 2,
    customVars: { site: { 1: `[${this.provider.reponses().type?.toUpperCase()}]` } },
  };
  /** How a payment by card ended; the operation has told it. */
  private readonly status = inject(ActivatedRoute).snapshot.queryParamMap.get('status');
  protected readonly sortCarte = this.status === null ? undefined : REGLEMENT + (CARTE[this.status] ?? 'echec');

  protected readonly contrat = this.provider.contrat;
  private readonly modes = computed((): ModeReglement[] => {
    if (this.isProgramme) return ['PRELEV'];
    const { idEntreprise } = this.provider.reponses().rythme!;
    const droits = this.provider.offre.entreprise(idEntreprise)?.habilitationEntreprise;
    const ouverts: Record<ModeReglement, unknown> = {
      PRELEV: true,
      CHQIN: this.contrat() || droits?.flagInternetVVCHEQUE,
      CBQIN: this.contrat() || (droits?.flagInternetVVCB && this.provider.offre.parametre('PRESTA_CB')?.valeur),
    };
    return (Object.keys(ouverts) as ModeReglement[]).filter((mode) => ouverts[mode]);
  });
  /** A regular payment has a year each time. */
  private readonly placement = rxResource({
    stream: () => (this.isProgramme ? of(undefined) : this.previsions.getPlacement()),
  });
  protected readonly choix = computed(() =>
    this.modes().map((mode): Choix => {
      const payeur = this.provider.payeur();
      if (payeur) {
        const valeurs = { entreprise: payeur.nomEntreprise };
        return { valeur: mode, text: `${REGLEMENT}employeur`, detail: `${REGLEMENT}employeur_detail`, valeurs };
      }
      const placement = this.placement.hasValue() ? this.placement.value() : undefined;
      const avis = this.isProgramme
        ? undefined
        : getAvisAnnee(mode, placement, this.provider.enjeuAnnee(), this.format);
      return { valeur: mode, ...CHOIX[mode], detail: avis?.key, valeurs: avis?.interpolation };
    }),
  );
  protected readonly mode = computed(() => {
    const [seul, autre] = this.modes();
    const choisi = this.provider.reponses().reglement?.mode;
    return this.modes().find((mode) => mode === choisi) ?? (autre ? undefined : seul);
  });

  protected readonly suite = computed(() => getSuiteReglement(this.mode()));

  protected readonly compteContrat = computed(() => {
    const compte = this.provider.compteContrat();
    const aVerifier = !!this.provider.compteSigne() || this.contrat()?.init.mandat?.codeStatutMandat === 'ATT';
    return compte && { iban: compte.iban, codeBic: compte.bic, aVerifier };
  });
  protected readonly jours = computed(() =>
    this.isProgramme ? (this.contrat()?.init.jourPrelevements?.jourPrelevements ?? []) : [],
  );
  protected readonly jour = computed(() => this.provider.reponses().reglement?.jour);
  /** Kept at once, as the account is. */
  protected choisirJour(jour: number) {
    this.provider.flux.repondre({ reglement: { mode: 'PRELEV', jour } });
  }

  /** An account is debited. */
  protected readonly isDebite = computed(() => isPreleve(this.mode()));
  protected readonly raison = computed(() => {
    if (!this.mode()) return `${RAISON}reglement`;
    if (!this.isDebite()) return '';
    const manque = this.provider.getManqueCompte();
    if (manque) return RAISON + manque;
    if (this.envoi.isJustificatifPerdu()) return `${RAISON}justificatif`;
    return this.jours().length && !this.jour() ? `${RAISON}jour` : '';
  });

  protected choisir(mode?: string) {
    this.provider.flux.repondre({ reglement: { mode: mode as ModeReglement } });
  }

  protected async changerCompte() {
    const { plan } = this.contrat()!;
    const compte = await this.dialogs.open<ComptePer>(
      import('./compte-contrat-dialog.component').then((m) => m.CompteContratDialogComponent),
      { data: this.provider.compteConnu() },
    );
    if (!compte) return;
    const { piecesJointes, iban, bic } = compte;
    this.envoi.justificatif.set(piecesJointes);
    this.provider.flux.repondre({ compte: { iban, bic, idContrat: plan.idContratPER ?? '' } });
  }

  protected next() {
    const mode = this.mode();
    if (!mode || this.raison()) return;
    const reglement: ReglementVersement = { mode };
    if (this.isDebite() && this.jours().length) reglement.jour = this.jour();
    this.provider.flux.repondre({ reglement });
    this.chemin.avancer();
  }
}
