import { AsyncPipe } from '@angular/common';
import { Component, computed, inject, input, signal } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { RouterLink } from '@angular/router';
import { type Actualite, ActualiteLue, ActualitesService, ActualitesState } from '@app/core/aide';
import { NavigationService } from '@app/core/app/navigation.service';
import { EntrepriseState } from '@app/core/entreprise';
import { TelephoneComponent } from '@app/shared/messages/telephone.component';
import { AttenteComponent } from '@app/shared/page/attente.component';
import { IconeComponent } from '@app/shared/page/icone.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { EventSSODirective } from '@app/shared/texte/event-sso.directive';
import { NewsDocumentDirective } from '@app/shared/texte/news-document.directive';
import { SanitizeHtmlPipe } from '@app/shared/texte/sanitize-html.pipe';
import { Store } from '@ngxs/store';
import { map, tap } from 'rxjs';
import { preparerActualite } from './preparer';
import { AppProvider } from '@app/core/app/app.provider';

/** A news item is loaded, and counts as read, once it is opened. */
@Component({
  selector: 'app-actualite',
  imports: [
    AsyncPipe,
    AttenteComponent,
    EventSSODirective,
    SanitizeHtmlPipe,
    FormatPipe,
    IconeComponent,
    NewsDocumentDirective,
    RouterLink,
    TelephoneComponent,
    TradComponent,
  ],
  template: `
    <details (toggle)="isOuverte.set(isOuverte() || $any($event.target).open)">
      <summary>
        <div>
          <span class="petit doux">{{ actualite().date | format: 'date' }}</span>
          <h2>
            {{ actualite().titre }}
            @if (isNonLue()) {
              <span class="etiquette nouveau"><trad key="actualites#ui.page.actualites.non_lu" /></span>
            }
          </h2>
        </div>
      </summary>
      @if (detail.hasValue()) {
        <div appEventSSO>
          <div appNewsDocument [innerHTML]="detail.value().content | sanitizeHtml | async"></div>
        </div>
        @for (piece of detail.value().attachments; track piece.id) {
          <div>
            <button type="button" class="bouton bouton--lien" (click)="ouvrirPiece(piece.id)">
              <app-icone nom="paperclip.svg" />{{ piece.name }}
            </button>
          </div>
        }
      } @else {
        <app-attente [de]="detail" [hauteur]="96" />
      }
      @if (actualite().type === 'smb') {
        @if (hasMessagerie()) {
          <a class="bouton bouton--clair" routerLink="/customerService/mailbox">
            <trad key="actualites#ui.page.actualites.repondre" />
          </a>
        } @else {
          <p><app-telephone /></p>
        }
      }
    </details>
  `,
  styleUrl: '../../shared/messages/questions-frequentes/questions-frequentes.component.css',
  styles: `
    .nouveau {
      background: var(--note-pale);
      color: var(--note);
    }
  `,
  host: { class: 'carte' },
})
export class ActualiteComponent {
  private readonly service = inject(ActualitesService);
  private readonly navigation = inject(NavigationService);
  private readonly app = inject(AppProvider);
  private readonly store = inject(Store);
  private readonly nonLues = this.store.selectSignal(ActualitesState.nonLues);
  protected readonly hasMessagerie = this.store.selectSignal(EntrepriseState.hasMessagerie);

  readonly actualite = input.required<Actualite>();
  protected readonly isNonLue = computed(() => this.nonLues().includes(this.actualite().id));
  protected readonly isOuverte = signal(false);

  protected readonly detail = rxResource({
    params: () => (this.isOuverte() ? this.actualite().id : undefined),
    stream: ({ params: id }) =>
      this.service.getDetail(id).pipe(
        map((detail) => ({ ...detail, content: preparerActualite(detail.content, id) })),
        tap(() => this.store.dispatch(new ActualiteLue(this.actualite()))),
      ),
  });

  protected ouvrirPiece(idPiece: string) {
    this.navigation
      .navigateExternalLater(this.service.getAdressePiece(this.actualite().id, idPiece))
      .subscribe({ error: () => this.app.showSnackBar({}) });
  }
}
