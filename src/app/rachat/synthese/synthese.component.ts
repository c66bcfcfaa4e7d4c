import { Component, computed, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { RouterLink } from '@angular/router';
import { type Demande, DemandesService } from '@app/core/demandes';
import { type Texte } from '@app/core/flux';
import { type OperationRachat } from '@app/core/rachat';
import { ConfirmationComponent } from '@app/shared/flux/confirmation.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { catchError, of } from 'rxjs';
import { type RachatEnregistre, RachatProvider } from '../rachat.provider';
import { tagRachat } from '../tag';

/** The withdrawal is recorded: what comes next, and what is still missing. */
@Component({
  selector: 'app-rachat-synthese',
  imports: [ConfirmationComponent, RouterLink, TradComponent],
  template: `@if (synthese(); as synthese) {
    <app-confirmation
      [phrase]="phrase()"
      [effet]="synthese.prevision?.effet"
      [references]="references()"
      [entreprise]="entreprises()"
      [suivi]="synthese.programme ? '/operations' : '/operation-en-cours/remboursement'"
      [tag]="tag"
    >
      @if (synthese.prevision?.attente; as attente) {
        <p class="message message--info"><trad [key]="'rachat#ui.page.rachat.validation.attente_' + attente" /></p>
      }
      @for (manque of manques(); track manque.texte) {
        <div class="message message--attention formulaire" role="alert">
          <p>
            <trad [key]="'rachat#ui.page.rachat.synthese.' + manque.texte" />
            @if (manque.dossiers.length > 1) {
              <trad key="rachat#ui.page.rachat.synthese.pieces_chacune" />
            }
          </p>
          @for (dossier of manque.dossiers; track dossier.id) {
            <a class="bouton bouton--clair" routerLink="/upload" [queryParams]="{ reference: dossier.id }">
              <span>
                <trad key="rachat#ui.page.rachat.synthese.send_justif" />
                @if (manque.dossiers.length > 1) {
                  ({{ dossier.nom }})
                }
              </span>
            </a>
          }
        </div>
      }
    </app-confirmation>
  }`,
})
export class RachatSyntheseComponent {
  private readonly provider = inject(RachatProvider);
  private readonly format = inject(FormatPipe);
  protected readonly tag = tagRachat('confirmation');
  protected readonly synthese = this.provider.flux.resultat;
  private readonly operations = computed(() => this.synthese()?.operations ?? []);
  protected readonly references = computed(() => this.operations().map(({ idOpeInd }) => idOpeInd));
  protected readonly entreprises = computed(() =>
    [...new Set(this.operations().flatMap(({ idEnt }) => this.provider.nomEntreprise(idEnt) ?? []))].join(', '),
  );
  protected readonly phrase = computed(() => this.getPhrase(this.synthese() ?? { operations: [], isComplet: true }));

  private readonly demandes = toSignal(
    inject(DemandesService)
      .getDemandes()
      .pipe(catchError(() => of([]))),
    { initialValue: [] },
  );
  /** The papers of an event, in a file for each employer, and the explanation of a large withdrawal. */
  protected readonly manques = computed(() => {
    const retentions = this.getDossiers(
      ({ type, referenceDS }, operation) =>
        type === 'RETENTION_DISPO' && !!referenceDS && referenceDS === operation.referenceDS,
    );
    const papiers = this.getDossiers(({ activites }, { idOpeInd }) =>
      activites.some(({ rachat }) => rachat?.idOi === idOpeInd),
    );
    return [
      ...(this.synthese()?.isComplet ? [] : [{ texte: 'warning_pieces', dossiers: papiers }]),
      ...(retentions.length ? [{ texte: 'retention', dossiers: retentions }] : []),
    ];
  });

  private getDossiers(isDe: (demande: Demande, operation: OperationRachat) => boolean) {
    return this.operations().flatMap((operation) =>
      this.demandes()
        .filter((demande) => isDe(demande, operation))
        .map(({ id }) => ({ id, nom: `${this.provider.nomEntreprise(operation.idEnt)}, ${operation.idOpeInd}` })),
    );
  }

  private getPhrase({ programme, prevision }: RachatEnregistre): Texte | undefined {
    const montantOf = (montant?: number) => this.format.transform(montant, 'amount');
    const dateOf = (jour?: string) => this.format.transform(jour, 'date', 'longDate');
    const key = (nom: string) => `rachat#ui.page.rachat.synthese.${nom}`;
    if (programme) {
      const { montant, prochain, frequence } = programme;
      return {
        key: key(`programme_${frequence.toLowerCase()}`),
        interpolation: { montant: montantOf(montant), date: dateOf(prochain) },
      };
    }
    if (!prevision) return undefined;
    const [premiere] = prevision.arrivees;
    return {
      key: key(`net${premiere?.jour ? (prevision.arrivees.length > 1 ? '_partie' : '_date') : ''}`),
      interpolation: {
        montant: montantOf(prevision.recu),
        partie: montantOf(premiere?.montant),
        date: dateOf(premiere?.jour),
      },
    };
  }
}
