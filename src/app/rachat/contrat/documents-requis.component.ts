import { Component, computed, inject } from '@angular/core';
import { getImpot } from '@app/core/rachat/impot';
import { TemplateService } from '@app/core/template';
import { ASignerDirective, isFormulaireAOuvrir } from '@app/shared/champs/documents/a-signer.directive';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { DemandesInconnuesComponent } from '@app/shared/messages/demandes-inconnues.component';
import { InconnusComponent } from '@app/shared/messages/inconnus.component';
import { SortieDemandeeComponent } from '@app/shared/operation/sortie-demandee.component';
import { TradComponent } from '@app/shared/texte';
import { IMPOT_GAINS } from '../avoirs';
import { tagRachat } from '../tag';
import { NomCasPipe } from '@app/shared/texte/nom-cas.pipe';
import { RachatProvider } from '../rachat.provider';

/** The form to sign and the papers for the early release of a retirement contract. */
@Component({
  selector: 'app-documents-requis',
  imports: [
    ASignerDirective,
    DemandesInconnuesComponent,
    EtapeComponent,
    InconnusComponent,
    NomCasPipe,
    SortieDemandeeComponent,
    TradComponent,
  ],
  template: `<app-etape
    titre="rachat#ui.page.art83.doc_requis.titre"
    [tag]="tag"
    [isDiscret]="isFormulaireAOuvrir()"
    (suivant)="provider.chemin.avancer()"
  >
    <p sousTitre class="doux">
      {{ provider.deblocages.base() | nomCas }}
      @if (provider.demandeContrat.contrat(); as contrat) {
        <br />
        <trad
          key="rachat#ui.page.art83.contrat"
          [interpolation]="{ entreprise: contrat.nomEntreprise, contrat: contrat.numeroContrat }"
        />
      }
    </p>
    @if (isEnRoute()) {
      <p class="message message--attention"><trad key="rachat#ui.page.art83.doc_requis.en_route" /></p>
    }
    <app-inconnus
      [textes]="isEnRoute() === undefined ? ['ui.component.inconnus.partie'] : []"
      (reessayer)="provider.situation.loadContrats().subscribe()"
    />
    <app-demandes-inconnues />
    @if (provider.demandeContrat.dejaOuverte(); as demande) {
      <app-sortie-demandee [demande]="demande" [isSeul]="provider.demandeContrat.isSeul()" />
    }
    @if (impot(); as impot) {
      <p class="message message--attention"><trad [key]="impot" /></p>
    }
    <p><trad key="rachat#ui.page.rachat.doc_requis.apres" /></p>
    <section class="carte formulaire">
      <p><trad key="rachat#ui.page.art83.doc_requis.intro" /></p>
      <ul class="lignes">
        @for (pack of provider.deblocages.base()?.listePacks; track pack.id) {
          <li>
            <span>
              @for (piece of pack.listePiecesJointes; track piece.id) {
                @if (!$first) {
                  <trad key="ui.label.or" />&ngsp;
                }
                <trad
                  [key]="'quor-core:base-juridique#piecesJustif.name.' + piece.code"
                  fallback="quor-core:base-juridique#piecesJustif.autre"
                />&ngsp;
              }
            </span>
          </li>
        }
      </ul>
      <a class="bouton" target="_blank" rel="noopener noreferrer" [appASigner]="formulaire" [href]="formulaire">
        <trad key="rachat#ui.page.rachat.doc_requis.attestation_simpl_download" />
      </a>
    </section>
  </app-etape>`,
})
export class DocumentsRequisComponent {
  protected readonly provider = inject(RachatProvider);
  protected readonly tag = tagRachat('contrat_documents');
  protected readonly isFormulaireAOuvrir = isFormulaireAOuvrir;
  private readonly idContrat = computed(() => this.provider.demandeContrat.contrat()?.idContrat);
  /** Some of its money changes funds. */
  protected readonly isEnRoute = computed(() =>
    this.provider.situation.contratsEnRoute()?.some((id) => id === this.idContrat()),
  );
  /** The income tax on what the event frees, as a text's key. A pocket may be empty only because its money changes funds. */
  protected readonly impot = computed(() => {
    const impots = (this.provider.situation.plans() ?? [])
      .filter(({ idContratPER, mtBrut }) => idContratPER === this.idContrat() && (mtBrut || this.isEnRoute() !== false))
      .map((poche) => getImpot(poche, this.provider.deblocages.base()?.codeSousMotif));
    if (impots.includes('tout')) return 'rachat#ui.page.art83.doc_requis.impot';
    return impots.includes('gains') ? IMPOT_GAINS : undefined;
  });
  protected readonly formulaire = inject(TemplateService).getAddress('attestation_demande_deblocage_anticipe_pdf');
}
