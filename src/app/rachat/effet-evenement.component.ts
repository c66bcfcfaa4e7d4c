import { booleanAttribute, Component, computed, inject, input } from '@angular/core';
import { AppProvider } from '@app/core/app/app.provider';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { NomCasPipe } from '@app/shared/texte/nom-cas.pipe';
import { type OrdreRachat } from './ordre';
import { RachatProvider } from './rachat.provider';

/** An event frees money once: what this withdrawal takes of that, what it leaves, or that it needs no event. */
@Component({
  selector: 'app-effet-evenement',
  imports: [FormatPipe, NomCasPipe, TradComponent],
  template: `@if (pris() || texte()) {
    <p [class]="compact() ? 'petit' : 'message message--' + (texte() ? 'attention' : 'info')">
      <span>
        @if (pris(); as montant) {
          <trad
            key="rachat#ui.page.rachat.recap.debloque"
            [interpolation]="{
              montant: montant | format: 'amount',
              evenement: provider.deblocages.base() | nomCas,
              date: provider.deblocages.jour() | format: 'date',
            }"
          />&ngsp;
        }
        @if (texte(); as texte) {
          <trad
            [key]="'rachat#ui.page.rachat.' + texte"
            [interpolation]="{ montant: montant() | format: 'amount', bloque: ordre().resteBloque | format: 'amount' }"
          />
          @if (texte === 'recap.deja_dispo') {
            @let fin = provider.deblocages.fin();
            &ngsp;<trad
              [key]="'rachat#ui.page.rachat.recap.encore' + (fin ? '_jusque' : '')"
              [interpolation]="{ date: fin | format: 'date' }"
            />
          }
          @if (ordre().isSansBesoin) {
            &ngsp;<button type="button" class="bouton bouton--lien" (click)="partirSans()">
              <trad key="rachat#ui.page.rachat.choix_remboursement.sans_evenement" />
            </button>
          }
        }
      </span>
    </p>
  }`,
  host: { style: 'display: contents' },
})
export class EffetEvenementComponent {
  private readonly app = inject(AppProvider);
  protected readonly provider = inject(RachatProvider);
  /** `montant`: in whole parts, once it is foreseen. */
  readonly ordre = input.required<
    Pick<
      OrdreRachat,
      'blocs' | 'debloque' | 'isDebloque' | 'isSansBesoin' | 'resteBloque' | 'sansArrondi' | 'seuils'
    > & { montant?: number }
  >();
  /** Beside a sum that stays in view. */
  readonly compact = input(false, { transform: booleanAttribute });
  /** It has left: nothing is advised any more. */
  readonly isEnvoye = input(false);

  protected readonly montant = computed(() => this.ordre().montant ?? this.ordre().sansArrondi);
  protected readonly pris = computed(() => this.ordre().montant !== undefined && this.ordre().debloque);
  protected readonly texte = computed(() => {
    const { isDebloque, isSansBesoin, resteBloque, seuils } = this.ordre();
    if (resteBloque && !isDebloque && this.montant()) return 'recap.deja_dispo';
    if (this.isEnvoye()) return '';
    if (isSansBesoin) return 'choix_remboursement.sans_besoin';
    // A price that is never reached leaves its money locked.
    return resteBloque || (isDebloque && seuils.length) ? 'choix_remboursement.une_fois' : '';
  });

  protected async partirSans() {
    this.app.oublierEchec();
    const isParti = await this.provider.partirSansEvenement(this.ordre()).catch(() => false);
    if (!isParti) this.app.showSnackBar({});
  }
}
