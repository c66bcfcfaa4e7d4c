import { Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { isPourTransfertIci } from '@app/core/demandes';
import { CartesChoixComponent } from '@app/shared/champs/cartes-choix.component';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { InconnusComponent } from '@app/shared/messages/inconnus.component';
import { HelpTabsComponent } from '@app/shared/messages/help-tabs.component';
import { EmpechementComponent } from '@app/shared/operation/empechement.component';
import { SortieDemandeeComponent } from '@app/shared/operation/sortie-demandee.component';
import { AttenteComponent } from '@app/shared/page/attente.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { VERS_CONTRAT } from './motifs';
import { ConfigProvider } from '@app/core/config/config.provider';
import { TransfertEntrantProvider } from './transfert-entrant.provider';

const MOTIF = 'demande-transfert-entrant#ui.page.first_page.sous_motif_base_juridique.transfert_vek_';

const VERS = 'demande-transfert-entrant#ui.page.first_page.vers.';
/** Savings go into the plans, or into a retirement contract, for good. */
const DESTINATIONS = (['plans', 'contrat'] as const).map((valeur) => ({
  valeur,
  text: VERS + valeur,
  detail: `${VERS}${valeur}_detail`,
}));

/** Where the savings go, and where they are today. */
@Component({
  selector: 'app-demande-transfert-accueil',
  imports: [
    AttenteComponent,
    EmpechementComponent,
    CartesChoixComponent,
    EtapeComponent,
    FormatPipe,
    HelpTabsComponent,
    InconnusComponent,
    SortieDemandeeComponent,
    TradComponent,
  ],
  templateUrl: './choix.component.html',
})
export class TransfertChoixComponent {
  private readonly idTc = inject(ConfigProvider).idTc;
  protected readonly provider = inject(TransfertEntrantProvider);
  protected readonly tag = { name: 'accueil_transfert', chapter1: 'transfert', level2: 2 };

  protected readonly demandes = rxResource({ stream: () => this.provider.getDemandes() });

  protected readonly destinations = computed(() => {
    const ouvertes = { plans: this.provider.motifs(), contrat: this.provider.contrats() };
    return DESTINATIONS.filter(({ valeur }) => ouvertes[valeur].length);
  });
  /** A single choice is made for the saver. */
  protected readonly vers = linkedSignal(() => {
    const [seule, autre] = this.destinations();
    const { code } = this.provider.reponses().choix ?? {};
    if (autre) return code && (code === VERS_CONTRAT ? 'contrat' : 'plans');
    return seule?.valeur;
  });
  protected readonly isVersContrat = computed(() => this.vers() === 'contrat');

  protected readonly motifs = computed(() =>
    this.provider.motifs().map(({ code, aide }) => ({
      valeur: code as string,
      // Each account keeper has a name.
      text: MOTIF + aide + (aide === 'intra_tc' ? `.id_${this.idTc}` : ''),
      detail: `${MOTIF}${aide}_help_description`,
    })),
  );
  protected readonly motif = linkedSignal(() => {
    const [seul, autre] = this.motifs();
    return autre ? this.provider.reponses().choix?.code : seul?.valeur;
  });
  /** What is not asked is told. */
  protected readonly seul = computed(() => {
    const [seul, autre] = this.isVersContrat() ? this.destinations() : this.vers() ? this.motifs() : [];
    return autre ? undefined : seul;
  });
  protected readonly titre = computed(() => {
    const page = 'demande-transfert-entrant#ui.page.';
    if (this.destinations().length > 1) return `${page}first_page.vers.question`;
    return page + (this.seul() ? 'main_page.title' : 'first_page.question');
  });

  protected readonly contrats = computed(() =>
    this.provider.contrats().map(({ idContrat, nomEntreprise, numeroContrat }) => ({
      valeur: String(idContrat),
      text: nomEntreprise,
      detail: numeroContrat,
    })),
  );
  /** Among several, the one chosen on this visit of the page. */
  protected readonly idContrat = signal('');
  protected readonly contrat = computed(() => {
    const contrats = this.provider.contrats();
    return contrats.length === 1
      ? contrats[0]
      : contrats.find(({ idContrat }) => String(idContrat) === this.idContrat());
  });

  /** A contract that becomes an annuity takes nothing more. */
  protected readonly rente = computed(() =>
    this.isVersContrat() && this.demandes.hasValue() ? this.demandes.value().rente : undefined,
  );
  protected readonly isSeul = computed(() => this.contrats().length === 1);
  private readonly isFerme = computed(() => this.isSeul() && !!this.rente());

  /** Where the savings will go, once that is known. */
  protected readonly destination = computed(() => {
    const contrat = this.isVersContrat() && !this.isFerme() ? this.contrat() : undefined;
    const motif =
      this.vers() === 'plans' ? this.provider.motifs().find(({ code }) => code === this.motif()) : undefined;
    return contrat || motif ? this.provider.direDestination('first_page.notice', contrat, motif) : undefined;
  });

  /** What former employers still keep here moves all at once. */
  protected readonly isIci = computed(() => !this.isVersContrat() && isPourTransfertIci({ type: this.motif() }));

  protected readonly raison = computed(() => {
    const raison = 'demande-transfert-entrant#ui.page.first_page.raison.';
    if (!this.vers()) return `${raison}vers`;
    if (this.isFerme()) return `${raison}rente`;
    if (this.isVersContrat()) return this.contrat() ? '' : `${raison}contrat`;
    if (this.isIci() && this.demandes.hasValue() && this.demandes.value().isIciDemande) return `${raison}deja_demande`;
    return this.motifs().some(({ valeur }) => valeur === this.motif()) ? '' : `${raison}motif`;
  });

  protected next() {
    this.provider.flux.repondre({
      choix: this.isVersContrat()
        ? { code: VERS_CONTRAT, idContrat: this.contrat()!.idContrat }
        : { code: this.motif()! },
    });
    this.provider.chemin.avancer();
  }
}
