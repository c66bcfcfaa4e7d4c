import { Component, computed, inject, input, output } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { StatutCoord } from '@app/core/config';
import { type IbanDto, type Mandat } from '@app/core/individu';
import { PcoService } from '@app/core/individu/pco.service';
import { catchError, map, of } from 'rxjs';
import { CloneurPermDirective } from '../../page/cloneur-perm.directive';
import { LexivoComponent, TradComponent } from '../../texte';
import { FormatPipe } from '../../texte/format.pipe';
import { isEnVigueur } from './mandat-signe';

/** A signed direct-debit mandate: the saver's own, which can be revoked, or that of a retirement contract. */
@Component({
  selector: 'app-mandat',
  imports: [LexivoComponent, CloneurPermDirective, FormatPipe, TradComponent],
  template: `<lexivo ns="profil"
    ><ng-template>
      <ul class="lignes">
        <li>
          <trad key="profil#ui.page.profil.donnees_bancaires.mandat.statut" />
          @if (isEnVigueur(mandat())) {
            <trad key="profil#ui.page.profil.donnees_bancaires.mandat.en_vigueur" />
          } @else {
            <span>{{ mandat()?.statut }}</span>
          }
        </li>
        @if (mandat()?.dtSignature ?? debite()?.updated; as date) {
          <li>
            <trad key="profil#ui.page.profil.donnees_bancaires.mandat.date" />
            <span>{{ date | format: 'date' }}</span>
          </li>
        }
        <li>
          <trad key="profil#ui.page.profil.donnees_bancaires.mandat.rum" />
          <span>{{ mandat()?.rum }}</span>
        </li>
        <li>
          <trad key="profil#ui.page.profil.donnees_bancaires.mandat.ics" />
          <span>{{ mandat()?.ics }}</span>
        </li>
      </ul>
      @if (displayAvertiss()) {
        <p class="message message--attention" role="alert">
          <trad key="profil#ui.page.profil.donnees_bancaires.mandat.avertissement" />
        </p>
      }
      @if (!mandatPer() && idPco()) {
        <button
          type="button"
          class="bouton bouton--clair"
          [appCloneurPerm]="['mandat.annuler']"
          [disabled]="displayAvertiss() || pending()"
          (click)="cancelMandat.emit(idPco()!)"
        >
          @if (pending()) {
            <span class="roue" aria-hidden="true"></span>
          }
          <trad key="profil#ui.page.profil.donnees_bancaires.mandat.revoquer" />
        </button>
      }</ng-template
  ></lexivo>`,
  host: { class: 'formulaire' },
})
export class MandatComponent {
  /** The saver's accounts: the mandate is that of the one that is debited. */
  readonly ibanDto = input<readonly IbanDto[]>();
  readonly mandatPer = input<Mandat>();
  /** Payments are still planned, so that the mandate can't be revoked yet. */
  readonly displayAvertiss = input(false);
  readonly pending = input(false);
  /** The change of bank details through which the mandate is revoked. */
  readonly cancelMandat = output<string>();

  protected readonly isEnVigueur = isEnVigueur;
  protected readonly debite = computed(() => this.ibanDto()?.find(({ flux }) => flux === 'PREL'));
  protected readonly mandat = computed(() => this.mandatPer() ?? this.debite()?.mandatDto);
  protected readonly idPco = toSignal(
    inject(PcoService)
      .getPco('ibanPrelevement')
      .pipe(
        map((changes) => changes.find(({ statut }) => statut === StatutCoord.INTEG)?.id),
        catchError(() => of(undefined)),
      ),
  );
}
