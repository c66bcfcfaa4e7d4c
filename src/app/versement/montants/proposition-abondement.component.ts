import { Component, computed, inject, input, output } from '@angular/core';
import { AbondementService } from '@app/core/versement/abondement.service';
import { type VersementPropose } from '@app/core/versement/abondement.model';
import { ReglesAbondementService } from '@app/shared/fonds/regles-abondement/regles-abondement.service';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';

/** The payment that earns the most from the employer, to be taken over at one touch. */
@Component({
  selector: 'app-proposition-abondement',
  imports: [FormatPipe, TradComponent],
  template: `<section class="message message--info formulaire">
    <ul class="formulaire">
      @for (versement of proposes(); track versement.idDispositif) {
        <li>
          <trad
            [id]="'proposition-' + versement.idDispositif"
            [key]="'versement#ui.page.versement.abondement.proposition' + (isAutre() ? '_autre' : '')"
            [interpolation]="{
              versement: versement.mtVersement | format: 'amount',
              plan: nom(versement),
              abondement: versement.mtAbondementNet | format: 'amount',
            }"
          /><br />
          <button type="button" class="bouton bouton--lien petit" (click)="afficherRegles(versement)">
            <trad key="versement#ui.page.versement.abondement.regles" /><span class="sr"
              >&nbsp;: {{ nom(versement) }}</span
            >
          </button>
        </li>
      }
    </ul>
    @if (offersRemplir()) {
      <button
        type="button"
        class="bouton bouton--clair remplir"
        [attr.aria-describedby]="phrases()"
        (click)="remplir.emit()"
      >
        <trad key="versement#ui.page.versement.abondement.remplir" />
      </button>
    }
  </section>`,
  styles: `
    .remplir {
      justify-self: start;
    }
  `,
})
export class PropositionAbondementComponent {
  private readonly abondement = inject(AbondementService);
  private readonly regles = inject(ReglesAbondementService);

  readonly idEntreprise = input.required<string>();
  readonly proposes = input.required<readonly VersementPropose[]>();
  /** All the plans proposed are on the page. */
  readonly offersRemplir = input(false);
  /** The saver has chosen to pay regularly. */
  readonly isAutre = input(false);
  readonly remplir = output();
  protected readonly phrases = computed(() =>
    this.proposes()
      .map(({ idDispositif }) => `proposition-${idDispositif}`)
      .join(' '),
  );

  /** The plan, and those in which a payment earns as much. */
  protected nom({ libelleDispositifMetier: libelle, dispositifsMemeRatio = [] }: VersementPropose) {
    return [...new Set([libelle, ...dispositifsMemeRatio.map((autre) => autre.libelleDispositifMetier)])].join(', ');
  }

  protected afficherRegles({ idDispositif, idRegle, libelleDispositifMetier: titreDispositif }: VersementPropose) {
    const regles$ = this.abondement.getRegles(this.idEntreprise(), idDispositif, 'VV');
    this.regles.ouvrir(regles$, { titreDispositif, trigger: 'VV', idRegle });
  }
}
