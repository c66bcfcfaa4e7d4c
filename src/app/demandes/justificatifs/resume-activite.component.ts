import { Component, computed, input } from '@angular/core';
import { getCompte } from '@app/core/individu/comptes';
import { type Activite } from '@app/core/demandes';
import { type Individu } from '@app/core/individu';
import { type BaseJuridique } from '@app/core/juridique';
import { AddressComponent } from '@app/shared/identite/address.component';
import { DonneesPersoComponent } from '@app/shared/identite/donnees-perso.component';
import { EtatCivilComponent } from '@app/shared/identite/etat-civil.component';
import { IbanComponent } from '@app/shared/identite/iban/iban.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { NomCasPipe } from '@app/shared/texte/nom-cas.pipe';

/** The change or withdrawal that the saver asked for, as it will be once the documents are accepted. */
@Component({
  selector: 'app-resume-activite',
  imports: [
    AddressComponent,
    DonneesPersoComponent,
    EtatCivilComponent,
    FormatPipe,
    IbanComponent,
    NomCasPipe,
    TradComponent,
  ],
  template: `@switch (genre()) {
    @case ('etatCivil') {
      <app-etat-civil [individu]="individu()" />
    }
    @case ('fiscalIndividu') {
      <app-donnees-perso [individu]="individu()" />
    }
    @case ('adresseIndividu') {
      <app-address [address]="individu().adressePrincipaleDto" />
    }
    @case ('ibanVirement') {
      <app-iban ibanType="VIR" [ibanDto]="compte()" />
    }
    @case ('ibanPrelevement') {
      <app-iban ibanType="PREL" [ibanDto]="compte()" />
    }
    @default {
      @if (genre() !== 'rachat') {
        <p>
          <trad [key]="'upload#ui.page.upload.content.' + genre()" fallback="upload#ui.page.upload.content.autre" />
        </p>
      }
      <ul class="lignes">
        @if (activite().rachat; as rachat) {
          <li>
            <span class="doux"><trad key="upload#ui.page.upload.date_demande" /></span>
            <span>{{ rachat.dateDemande | format: 'date' }}</span>
          </li>
        }
        @if (reference()) {
          <li>
            <span class="doux"><trad key="upload#ui.page.upload.reference_ds" /></span>
            <span>{{ reference() }}</span>
          </li>
        }
        @if (activite().rachat && (base() | nomCas); as motif) {
          <li>
            <span class="doux"><trad key="upload#ui.page.upload.motif" /></span>
            <span>{{ motif }}</span>
          </li>
        }
      </ul>
    }
  }`,
})
export class ResumeActiviteComponent {
  readonly genre = input.required<string>();
  readonly activite = input.required<Activite>();
  /** The case of early release. */
  readonly base = input<BaseJuridique>();
  readonly individu = input.required<Individu>();
  /** As its confirmation has told it: that of the withdrawal, or of the request. */
  readonly reference = input<string>();

  /** A saver with one account uses it for both. */
  protected readonly compte = computed(() => {
    const flux = this.genre() === 'ibanPrelevement' ? 'PREL' : 'VIR';
    return getCompte(this.individu(), flux) ?? this.individu().ibanDto?.at(0);
  });
}
