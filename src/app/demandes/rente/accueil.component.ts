import { Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { Router, RouterLink } from '@angular/router';
import { type DocumentEntreprise, DocumentsService } from '@app/core/documents/documents.service';
import { RetourSyntheseComponent } from '@app/shared/flux/retour-synthese.component';
import { TelechargementService } from '@app/shared/operation/telechargement.service';
import { SubnavComponent } from '@app/shared/page/subnav.component';
import { TradComponent, TranslatePipe } from '@app/shared/texte';
import { PriceDirective } from '@app/shared/texte/price.directive';
import { type Subscription } from 'rxjs';
import { tagRente } from './tag';
import { AppProvider } from '@app/core/app/app.provider';
import { RenteProvider } from './rente.provider';

/** Which contract to turn into an income, and what that means. */
@Component({
  selector: 'app-demande-rente-accueil',
  imports: [PriceDirective, RetourSyntheseComponent, RouterLink, SubnavComponent, TradComponent, TranslatePipe],
  templateUrl: './accueil.component.html',
})
export class RenteAccueilComponent {
  private readonly router = inject(Router);
  private readonly documents = inject(DocumentsService);
  private readonly telechargement = inject(TelechargementService);
  protected readonly app = inject(AppProvider);
  protected readonly provider = inject(RenteProvider);

  /** Chosen on this visit: one among several is never taken for granted. */
  protected readonly idContrat = signal('');
  protected readonly document = linkedSignal<string, DocumentEntreprise | undefined>({
    source: this.idContrat,
    computation: () => undefined,
  });
  /** Only a web page opens outside. */
  protected readonly simulateur = computed(() => {
    const adresse = this.provider.entreprise()?.urlSimulateurRente ?? '';
    return /^https?:\/\//i.test(adresse) ? adresse : '';
  });
  private recherche?: Subscription;

  constructor() {
    this.app.setTc_vars(tagRente('accueil'));
    const [contrat, autre] = this.provider.contrats();
    if (contrat && !autre) this.choisir(contrat.idContrat);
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

  protected commencer() {
    this.router.navigateByUrl('/demande-rente/infos');
  }
}
