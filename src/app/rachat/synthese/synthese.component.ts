import { Component, computed, inject } from '@angular/core';
import { rxResource, toSignal } from '@angular/core/rxjs-interop';
import { Router, RouterLink } from '@angular/router';
import { type Demande, DemandesService } from '@app/core/demandes';
import { type Texte, type Trace } from '@app/core/flux';
import { getSeul } from '@app/core/utils/dates';
import { ConfirmationComponent } from '@app/shared/flux/confirmation.component';
import { getEtatRecu } from '@app/shared/flux/ordre-recu';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { catchError, of } from 'rxjs';
import { PrevisionRachatService } from '../prevision.service';
import { BilanProgrammeComponent } from '../programme/bilan-programme.component';
import { type RachatSigne } from '../enregistre';
import { RachatProvider } from '../rachat.provider';
import { SeuilsAttendusComponent } from '../seuils-attendus.component';
import { tagRachat } from '../tag';

/** The withdrawal is recorded: what comes next, and what is still missing. */
@Component({
  selector: 'app-rachat-synthese',
  imports: [BilanProgrammeComponent, ConfirmationComponent, RouterLink, SeuilsAttendusComponent, TradComponent],
  template: `@if (synthese(); as synthese) {
    <app-confirmation
      [phrase]="phrase()"
      [effet]="prevision()?.effet"
      [etat]="etat()"
      [references]="references()"
      [entreprise]="entreprises()"
      [suivi]="suivi()"
      [tag]="tag"
    >
      @if (prevision()?.attente; as attente) {
        <p class="message message--info"><trad [key]="'rachat#ui.page.rachat.validation.attente_' + attente" /></p>
      }
      <app-seuils-attendus [seuils]="prevision()?.seuils ?? []" />
      @if (synthese.programme; as programme) {
        <section class="carte"><app-bilan-programme [compte]="programme.compte" [isComplet]="true" /></section>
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
  private readonly router = inject(Router);
  private readonly format = inject(FormatPipe);
  private readonly previsions = inject(PrevisionRachatService);
  protected readonly tag = tagRachat('confirmation');
  protected readonly synthese = this.provider.flux.resultat;
  private readonly operations = computed(() => this.synthese()?.traces ?? []);
  protected readonly references = this.provider.flux.references;
  protected readonly entreprises = computed(() =>
    [...new Set(this.operations().flatMap(({ idEnt }) => this.provider.situation.nomEntreprise(idEnt) ?? []))].join(
      ', ',
    ),
  );
  /** Where it shows from now on: a regular one among what comes back, where it can be stopped. */
  protected readonly suivi = computed(() =>
    this.router.parseUrl(
      this.synthese()?.programme
        ? `/profil/operations/${this.references()[0]}?type=retrait`
        : '/operation-en-cours/remboursement',
    ),
  );
  /** As it was foreseen, until it is read as it was recorded. */
  private readonly relue = rxResource({
    params: () => this.synthese()?.prevision,
    stream: ({ params }) => this.previsions.relire(params, this.references()),
  });
  private readonly lue = computed(() => (this.relue.hasValue() ? this.relue.value() : undefined));
  protected readonly prevision = computed(() => this.lue() ?? this.synthese()?.prevision);
  protected readonly etat = computed(() => {
    const statuts = (this.lue()?.suivis ?? []).map(({ operation }) => operation.statut);
    return getEtatRecu(getSeul(statuts), !!this.relue.error());
  });
  protected readonly phrase = computed(() => {
    const { programme } = this.synthese() ?? {};
    return programme ? this.getPhraseProgramme(programme) : this.getPhrase(this.prevision());
  });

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

  private getDossiers(isDe: (demande: Demande, operation: Trace) => boolean) {
    return this.operations().flatMap((operation) =>
      this.demandes()
        .filter((demande) => isDe(demande, operation))
        .map(({ id }) => ({
          id,
          nom: `${this.provider.situation.nomEntreprise(operation.idEnt)}, ${operation.idOpeInd}`,
        })),
    );
  }

  private readonly montantOf = (montant?: number) => this.format.transform(montant, 'amount');
  private readonly dateOf = (jour?: string) => this.format.transform(jour, 'date');

  private getPhraseProgramme({ montant, prochain, frequence }: NonNullable<RachatSigne['programme']>): Texte {
    return {
      key: `rachat#ui.page.rachat.synthese.programme_${frequence.toLowerCase()}`,
      interpolation: {
        montant: this.montantOf(montant),
        date: this.dateOf(prochain),
        iban: this.provider.paiement.masque(),
      },
    };
  }

  private getPhrase(prevision: RachatSigne['prevision']): Texte | undefined {
    if (!prevision) return undefined;
    const { recu, arrivees } = prevision;
    if (!recu) return { key: 'rachat#ui.page.rachat.recap.rien' };
    const jour = arrivees.at(0)?.jour;
    const isDette = arrivees.every(({ sansDate }) => sansDate === 'dette');
    const suffixe = jour ? (arrivees.length > 1 ? '_partie' : '_date') : isDette ? '_dette' : '';
    return {
      key: `rachat#ui.page.rachat.synthese.net${suffixe}`,
      interpolation: {
        montant: this.montantOf(recu),
        partie: this.montantOf(arrivees.at(0)?.montant),
        date: this.dateOf(jour),
      },
    };
  }
}
