import { Component, computed, inject, input, signal, type TemplateRef, viewChild } from '@angular/core';
import { masquerIban } from '@app/core/utils/iban';
import { getCompte } from '@app/core/individu/comptes';
import { MatDialogModule } from '@angular/material/dialog';
import { DemandesRequest, DemandesState, getDemandesParActivite } from '@app/core/demandes';
import { Envois } from '@app/core/envoi';
import { type ChangementIban, type CompteBancaire } from '@app/core/individu/iban.service';
import { type IbanFlux, IndividuRequest, IndividuState } from '@app/core/individu';
import { Store } from '@ngxs/store';
import { Dialogs } from '../../dialog/dialogs';
import { ChargeComponent } from '../../page/charge.component';
import { CloneurPermDirective } from '../../page/cloneur-perm.directive';
import { SpinnerComponent } from '../../page/spinner.component';
import { EnCoursProvider } from '../../operation/en-cours.provider';
import { LexivoDirective, TradComponent } from '../../texte';
import { type ChangementDossier, DossierService } from '../dossier.service';
import { isMandatSigne } from '@app/core/individu/mandat-signe';
import { SignMandatComponent } from '../mandat/sign-mandat.component';
import { VoirMandatComponent } from '../mandat/voir-mandat.component';
import { CompteAVerifierComponent } from './compte-a-verifier.component';
import { ChangementIbanComponent, type DemandeChangement, type ReponseChangement } from './changement-iban.component';
import { isEnregistre, isGeneralizationAllowed } from './generalisation';
import { IbanComponent } from './iban.component';
import { IbanPrelevementComponent } from './iban-prelevement.component';
import { VersAncienCompteComponent } from './vers-ancien-compte.component';
import { AppProvider } from '@app/core/app/app.provider';
import { IndividuProvider } from '@app/core/individu/individu.provider';

type Flux = `${IbanFlux}`;

const LIEU = '/profil/coordonnees-bancaires';
const SANS_REPONSE = 'ui.component.envoi.sans_reponse';

/**
 * An account of the saver, with all that can be done about it: enter, change, copy, sign, see and end its mandate,
 * cancel a change that is running.
 */
@Component({
  selector: 'app-compte-bancaire',
  imports: [
    ChargeComponent,
    CloneurPermDirective,
    CompteAVerifierComponent,
    IbanComponent,
    IbanPrelevementComponent,
    LexivoDirective,
    MatDialogModule,
    SignMandatComponent,
    SpinnerComponent,
    TradComponent,
    VersAncienCompteComponent,
    VoirMandatComponent,
  ],
  // Asked for with the first change, and told before its code and after it.
  providers: [EnCoursProvider],
  templateUrl: './compte-bancaire.component.html',
})
export class CompteBancaireComponent {
  private readonly app = inject(AppProvider);
  private readonly store = inject(Store);
  private readonly dialogs = inject(Dialogs);
  private readonly dossier = inject(DossierService);
  private readonly provider = inject(IndividuProvider);
  private readonly envois = inject(Envois);

  readonly flux = input.required<Flux>();
  /** What is paid from it, where that is no payment into a plan. */
  readonly pour = input<'analyse'>();
  /** The flow that asks for the account, in the figures of use. */
  readonly chapitre = input('');

  protected readonly individu = this.store.selectSignal(IndividuState.individu);
  private readonly hasComptePreleve = this.store.selectSignal(IndividuState.hasComptePreleve);
  private readonly demandes = this.store.selectSignal(DemandesState.getDemandes);
  protected readonly dsIban = computed(() => getDemandesParActivite(this.demandes() ?? []));
  protected readonly compte = computed(() => getCompte(this.individu(), this.flux()));

  protected readonly isASigner = computed(
    () => this.flux() === 'PREL' && !!this.compte()?.iban && !isMandatSigne(this.compte()),
  );

  protected readonly isEnSaisie = this.app.isEnSaisie;
  protected readonly pending = signal(false);
  /** The outcome of the last change, as the end of a key. */
  protected readonly suite = signal<'' | 'accepte' | 'annule' | 'inconnu' | 'trop_tard' | 'preleve'>('');
  protected readonly isFait = (suite: string) => suite === 'accepte' || suite === 'annule';
  /** The change that is being confirmed. */
  protected readonly propose = signal<ChangementIban | undefined>(undefined);
  /** The other account, which such a change leaves as it was: savers may have meant both. */
  protected readonly reste = computed(() => {
    const change = this.propose();
    if (this.suite() !== 'accepte' || !change || change.type === 'TOUS') return undefined;
    const flux: Flux = change.type === 'VIR' ? 'PREL' : 'VIR';
    const iban = getCompte(this.individu(), flux)?.iban;
    if (!iban || iban === change.iban || (flux === 'PREL' && !this.hasComptePreleve())) return undefined;
    const { ibanVirement, ibanPrelevement } = this.dsIban();
    const demande = flux === 'VIR' ? ibanVirement : ibanPrelevement;
    return { flux, compte: masquerIban(iban), isChange: !!demande };
  });
  /** The account that holds after the last change, or once one is given up. */
  protected readonly actuel = computed(() => {
    if (this.suite() === 'accepte') return this.propose();
    return this.suite() === 'annule' ? { iban: this.compte()?.iban ?? '', type: this.flux() } : undefined;
  });
  private readonly apercu = viewChild.required<TemplateRef<unknown>>('apercu');
  private readonly mandatModal = viewChild.required<TemplateRef<unknown>>('mandatModal');

  /** Changes rest on those that are running. The record as it is now goes with them: one may have been carried out. */
  protected readonly load = () => this.store.dispatch([new IndividuRequest(true), new DemandesRequest()]);

  /** `compte` is one that the saver has already, for the other use. */
  protected async change(compte?: CompteBancaire, type: Flux = this.flux()) {
    const nom = type === 'VIR' ? 'compte_de_virement' : 'compte_de_prelevement';
    this.suite.set('');
    this.compter('modifier');
    const changement: ChangementDossier<ReponseChangement> = {
      nom,
      code: 'MAJ_COORD_BANCAIRE',
      saisir: (reprise) => {
        if (!compte || type === 'PREL') this.tag(compte ? 'mandat' : nom, 'formulaire_modification');
        const [comptes, demandes] = [this.individu()?.ibanDto, this.dsIban()];
        const isAllowed = this.hasComptePreleve() && isGeneralizationAllowed(comptes, demandes);
        return this.dialogs.open<ReponseChangement, DemandeChangement>(ChangementIbanComponent, {
          data: {
            type,
            isGeneralizationAllowed: isAllowed,
            isEnregistre: (saisi, flux) => isEnregistre(saisi, flux, comptes, demandes),
            compte,
            reprise,
          },
          isRempli: !!reprise.saisie,
          // What there is to know, and why it came back, stands above the fields.
          autoFocus: 'first-heading',
        });
      },
      preparer: ({ change }) => {
        this.tag('signer_mandat');
        const envoi = this.provider.updateIban(change);
        const envoyer: typeof envoi.envoyer = (preuve) => {
          this.compter('valider');
          return envoi.envoyer(preuve);
        };
        return { ...envoi, envoyer };
      },
      apercu: ({ change }) => {
        this.propose.set(change);
        return this.apercu();
      },
    };
    const issue = await this.dossier.changer(changement, this.pending);
    // Why it was refused stood in the form.
    if (issue && issue.etat !== 'refuse') this.suite.set(issue.etat);
  }

  protected async cancelDemande(id: string) {
    this.suite.set('');
    this.suite.set(await this.dossier.annuler(id, LIEU, this.pending));
  }

  protected openMandat() {
    this.suite.set('');
    this.propose.set(undefined);
    this.tag('mandat', 'formulaire_modification');
    this.dialogs.open(this.mandatModal());
  }

  protected async signMandat() {
    if (this.pending()) return;
    this.tag('signer_mandat');
    this.pending.set(true);
    const issue = await this.envois.envoyer({ ...this.provider.createMandat(), lieu: LIEU });
    this.pending.set(false);
    if (issue?.etat === 'accepte') {
      this.tag('mandat', 'validation_demande');
      this.dialogs.closeAll();
      this.suite.set('accepte');
    } else if (issue)
      this.app.showSnackBar(issue.etat === 'inconnu' ? { message: SANS_REPONSE, opts: { isSort: true } } : {});
  }

  private compter(name: string) {
    const chapter1 = this.chapitre();
    if (chapter1) this.app.tag.click({ name, chapter1, level2: '2', type: 'action' });
  }

  private tag(name: string, chapter2?: string) {
    this.app.setTc_vars({ name, chapter1: 'modifier', chapter2, level2: 3 });
  }
}
