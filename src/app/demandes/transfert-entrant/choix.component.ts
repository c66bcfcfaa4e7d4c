import { Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { CartesChoixComponent } from '@app/shared/champs/cartes-choix.component';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { HelpTabsComponent } from '@app/shared/messages/help-tabs.component';
import { BlocageOperationComponent } from '@app/shared/operation/blocage-operation.component';
import { AttenteComponent } from '@app/shared/page/attente.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { VERS_CONTRAT } from './motifs';
import { ConfigProvider } from '@app/core/config/config.provider';
import { TransfertEntrantProvider } from './transfert-entrant.provider';

const MOTIF = 'demande-transfert-entrant#ui.page.first_page.sous_motif_base_juridique.transfert_vek_';

/** Where the savings are today, and which retirement contract they go into. */
@Component({
  selector: 'app-demande-transfert-accueil',
  imports: [
    AttenteComponent,
    BlocageOperationComponent,
    CartesChoixComponent,
    EtapeComponent,
    FormatPipe,
    HelpTabsComponent,
    TradComponent,
  ],
  templateUrl: './choix.component.html',
})
export class TransfertChoixComponent {
  private readonly idTc = inject(ConfigProvider).idTc;
  protected readonly provider = inject(TransfertEntrantProvider);
  protected readonly tag = { name: 'accueil_transfert', chapter1: 'transfert', level2: 2 };

  protected readonly transferts = rxResource({ stream: () => this.provider.getTransferts() });

  protected readonly choix = computed(() => [
    ...this.provider.motifs().map(({ code, aide }) => ({
      valeur: code as string,
      // Each account keeper has a name.
      text: MOTIF + aide + (aide === 'intra_tc' ? `.id_${this.idTc}` : ''),
      detail: `${MOTIF}${aide}_help_description`,
    })),
    ...(this.provider.contrats().length
      ? [{ valeur: VERS_CONTRAT, text: `${MOTIF}art83`, detail: `${MOTIF}art83_help_description` }]
      : []),
  ]);
  /** A single choice is made for the saver. */
  protected readonly isSeul = computed(() => this.choix().length === 1);
  protected readonly titre = computed(
    () => `demande-transfert-entrant#ui.page.${this.isSeul() ? 'main_page.title' : 'first_page.question'}`,
  );
  protected readonly code = linkedSignal(() =>
    this.isSeul() ? this.choix()[0].valeur : (this.provider.reponses().choix?.code ?? ''),
  );
  protected readonly isVersContrat = computed(() => this.code() === VERS_CONTRAT);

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

  protected readonly raison = computed(() => {
    if (!this.choix().some(({ valeur }) => valeur === this.code()))
      return 'demande-transfert-entrant#ui.page.first_page.raison.motif';
    return this.isVersContrat() && !this.contrat() ? 'demande-transfert-entrant#ui.page.first_page.raison.contrat' : '';
  });

  protected next() {
    this.provider.flux.repondre({
      choix: { code: this.code(), ...(this.isVersContrat() && { idContrat: this.contrat()!.idContrat }) },
    });
    this.provider.chemin.avancer();
  }
}
