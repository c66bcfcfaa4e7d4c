import { Component, computed, inject, input, signal } from '@angular/core';
import { type DocumentEntreprise, DocumentsService } from '@app/core/documents/documents.service';
import { type ContratPer } from '@app/core/individu';
import { TradComponent } from '@app/shared/texte';
import { tap } from 'rxjs';
import { TelechargementService } from '@app/shared/operation/telechargement.service';
import { ChargeComponent } from '@app/shared/page/charge.component';
import { getCategories } from './categories';

/** The papers of one retirement contract. */
@Component({
  selector: 'app-documents-contrat',
  imports: [ChargeComponent, TradComponent],
  template: `
    <h2>
      <trad
        key="profil#ui.page.profil.document.contrat"
        [interpolation]="{ entreprise: contrat().nomEntreprise, numero: contrat().numeroContrat }"
      />
    </h2>
    <app-charge [load]="load" [hauteur]="96"
      ><ng-template>
        @for (groupe of categories(); track groupe.categorie) {
          <h3><trad [key]="cle('categorie', groupe.categorie)" [fallback]="cle('categorie', 'autre')" /></h3>
          @for (document of groupe.documents; track document.idDocument) {
            <button
              type="button"
              class="bouton bouton--clair"
              (click)="telechargement.ouvrirDocumentAttache(document.idDocument, document.nomFichier)"
            >
              <trad
                [key]="document.type ? cle('type', document.type) : document.titre"
                [fallback]="document.titre || cle('type')"
              /><span class="sr">&nbsp;: {{ contrat().nomEntreprise }}, {{ contrat().numeroContrat }}</span>
            </button>
          }
        } @empty {
          <p class="doux"><trad key="profil#ui.page.profil.document.aucun" /></p>
        }
      </ng-template>
    </app-charge>
  `,
  host: { class: 'carte formulaire' },
})
export class DocumentsContratComponent {
  private readonly service = inject(DocumentsService);
  protected readonly telechargement = inject(TelechargementService);

  readonly contrat = input.required<ContratPer>();
  private readonly documents = signal<DocumentEntreprise[]>([]);
  protected readonly categories = computed(() => getCategories(this.documents(), this.contrat().idContrat));

  protected readonly load = () => {
    const { idEntreprise, idContrat } = this.contrat();
    return this.service
      .getDocumentsContractuels(idEntreprise, { type: '', idContrat, metier: 'ERE' })
      .pipe(tap((documents) => this.documents.set(documents)));
  };

  protected cle = (liste: string, code = 'autre') => `profil#ui.page.profil.document.${liste}.${code}`;
}
