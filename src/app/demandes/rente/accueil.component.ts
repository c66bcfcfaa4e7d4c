import { Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { type DocumentEntreprise, DocumentsService } from '@app/core/documents/documents.service';
import { CartesChoixComponent } from '@app/shared/champs/cartes-choix.component';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { DemandesInconnuesComponent } from '@app/shared/messages/demandes-inconnues.component';
import { InconnusComponent } from '@app/shared/messages/inconnus.component';
import { EmpechementComponent } from '@app/shared/operation/empechement.component';
import { SortieDemandeeComponent } from '@app/shared/operation/sortie-demandee.component';
import { TelechargementService } from '@app/shared/operation/telechargement.service';
import { TradComponent } from '@app/shared/texte';
import { type Subscription } from 'rxjs';
import { AvantRenteComponent } from './avant-rente.component';
import { ContratRenteComponent } from './contrat-rente.component';
import { RenteProvider } from './rente.provider';
import { tagRente } from './tag';

/** Which contract to turn into an income, and what that means. */
@Component({
  selector: 'app-demande-rente-accueil',
  imports: [
    AvantRenteComponent,
    EmpechementComponent,
    CartesChoixComponent,
    ContratRenteComponent,
    DemandesInconnuesComponent,
    EtapeComponent,
    InconnusComponent,
    SortieDemandeeComponent,
    TradComponent,
  ],
  templateUrl: './accueil.component.html',
})
export class RenteAccueilComponent {
  private readonly documents = inject(DocumentsService);
  private readonly telechargement = inject(TelechargementService);
  protected readonly provider = inject(RenteProvider);
  protected readonly tag = tagRente('accueil');

  protected readonly choix = computed(() =>
    this.provider.contrats().map((contrat) => ({
      valeur: contrat.idContrat,
      text: contrat.nomEntreprise,
      detail: contrat.numeroContrat,
      montant: this.provider.getEpargne(contrat),
    })),
  );
  protected readonly isSeul = computed(() => this.choix().length === 1);
  /** Chosen on this visit: one among several is never taken for granted. */
  protected readonly idContrat = signal('');
  /** One contract is paid once. */
  protected readonly raison = computed(() => {
    if (!this.idContrat()) return 'raison';
    if (this.provider.getEpargne(this.provider.contrat()) === 0) return 'raison_vide';
    return this.isSeul() && this.provider.enCours() ? 'raison_en_cours' : '';
  });
  protected readonly document = linkedSignal<string, DocumentEntreprise | undefined>({
    source: this.idContrat,
    computation: () => undefined,
  });
  private recherche?: Subscription;

  constructor() {
    if (this.isSeul()) this.choisir(this.choix()[0].valeur);
  }

  protected choisir(idContrat: string) {
    this.idContrat.set(idContrat);
    this.provider.flux.repondre({ idContrat });
    this.recherche?.unsubscribe();
    this.recherche = this.documents
      .getDocumentsContractuels(this.provider.individu()!.idEntreprise, {
        type: 'DOC_FUTUR_RETRAITE',
        idContrat,
        metier: 'ERE',
      })
      // Without the guide the page is whole.
      .subscribe({ next: ([document]) => this.document.set(document), error: () => undefined });
  }

  protected ouvrir({ idDocument, nomFichier }: DocumentEntreprise) {
    this.telechargement.ouvrirDocumentAttache(idDocument, nomFichier);
  }
}
