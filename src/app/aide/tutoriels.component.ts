import { Component, inject } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { AideService } from '@app/core/aide/aide.service';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { AttenteComponent } from '@app/shared/page/attente.component';
import { IconeComponent } from '@app/shared/page/icone.component';
import { VideoDialogComponent } from '@app/shared/messages/video-dialog.component';
import { TradComponent } from '@app/shared/texte';

/** Videos, guides and files, by subject. */
@Component({
  selector: 'app-tutoriels',
  imports: [AttenteComponent, IconeComponent, TradComponent],
  template: `
    <p><trad key="customer-service#ui.page.customer-service.tuto.intro" /></p>
    @if (tutoriels.hasValue()) {
      @for (tutoriel of tutoriels.value(); track tutoriel.labelCode) {
        <section class="carte formulaire">
          @let sujet = 'customer-service#ui.page.customer-service.tuto.label_' + tutoriel.labelCode;
          <h2><trad [key]="sujet" /></h2>
          <div class="boites">
            @if (tutoriel.video; as video) {
              <button type="button" class="bouton bouton--lien" (click)="ouvrirVideo(video, tutoriel.labelCode)">
                <app-icone nom="online-video.svg" /><trad
                  key="customer-service#ui.page.customer-service.tuto.a11y_button_video"
                /><span class="sr">&nbsp;: <trad [key]="sujet" /></span>
              </button>
            }
            @if (tutoriel.fiches; as fiche) {
              <a class="bouton bouton--lien" target="_blank" rel="noreferrer" [href]="aide.getAdresseFiche(fiche)">
                <app-icone nom="files.svg" /><trad key="customer-service#ui.page.customer-service.tuto.fiche" /><span
                  class="sr"
                  >&nbsp;: <trad [key]="sujet"
                /></span>
              </a>
            }
            @if (tutoriel.dossier; as dossier) {
              <a class="bouton bouton--lien" target="_blank" rel="noreferrer" [href]="dossier">
                <app-icone nom="folder.svg" /><trad key="customer-service#ui.page.customer-service.tuto.dossier" /><span
                  class="sr"
                  >&nbsp;: <trad [key]="sujet"
                /></span>
              </a>
            }
          </div>
        </section>
      } @empty {
        <p><trad key="customer-service#ui.page.customer-service.tuto.none" /></p>
      }
    } @else {
      <app-attente [de]="tutoriels" />
    }
  `,
  host: { class: 'colonne' },
})
export class TutorielsComponent {
  protected readonly aide = inject(AideService);
  private readonly dialogs = inject(Dialogs);

  protected readonly tutoriels = rxResource({ stream: () => this.aide.getTutoriels() });

  protected ouvrirVideo(video: string, labelCode: string) {
    this.dialogs.open(VideoDialogComponent, {
      data: { video, titre: `customer-service#ui.page.customer-service.tuto.label_${labelCode}` },
    });
  }
}
