import { Component, inject, input, output } from '@angular/core';
import { type Demande } from '@app/core/demandes';
import { type GenreOrdre } from '@app/core/operation';
import { EnCoursComponent } from './en-cours.component';
import { EnCoursProvider } from './en-cours.provider';

/**
 * Orders under way, where another one can be given: who does not know whether the last one arrived finds it here. Takes no
 * room without any.
 */
@Component({
  selector: 'app-ordres-en-route',
  imports: [EnCoursComponent],
  providers: [EnCoursProvider],
  template: `<app-en-cours
    [genres]="genres()"
    [demande]="demande()"
    [titre]="titre()"
    [isSansReguliers]="isSansReguliers()"
    (reessayer)="reessayer.emit()"
  />`,
  host: { style: 'display: contents' },
})
export class OrdresEnRouteComponent {
  readonly genres = input.required<readonly GenreOrdre[]>();
  readonly demande = input<Demande>();
  readonly titre = input('');
  readonly isSansReguliers = input(false);
  readonly reessayer = output();
  readonly enCours = inject(EnCoursProvider).enCours;
}
