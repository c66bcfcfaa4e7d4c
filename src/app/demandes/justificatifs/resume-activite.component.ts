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
    @case ('rachat') {
      <ul class="lignes">
        <li>
          <span class="doux"><trad key="upload#ui.page.upload.date_demande" /></span>
          <span>{{ activite().rachat?.dateDemande | format: 'date' }}</span>
        </li>
        @if (reference()) {
          <li>
            <span class="doux"><trad key="upload#ui.page.upload.reference_ds" /></span>
            <span>{{ reference() }}</span>
          </li>
        }
        @if (base() | nomCas; as motif) {
          <li>
            <span class="doux"><trad key="upload#ui.page.upload.motif" /></span>
            <span>{{ motif }}</span>
          </li>
        }
      </ul>
    }
    @case ('dateRetraite') {
      <p><trad key="upload#ui.page.upload.content.dateRetraite" /></p>
    }
    @case ('GED_PER_RENTE') {
      <p><trad key="upload#ui.page.upload.content.GED_PER_RENTE" /></p>
    }
    @case ('transfert') {
      <p><trad key="upload#ui.page.upload.content.transfert" /></p>
    }
    @case ('RETENTION_DISPO') {
      <p><trad key="upload#ui.page.upload.content.RETENTION_DISPO" /></p>
    }
    @default {
      <p><trad key="upload#ui.page.upload.content.autre" /></p>
    }
  }`,
})
export class ResumeActiviteComponent {
  readonly genre = input.required<string>();
  readonly activite = input.required<Activite>();
  /** The case of early release. */
  readonly base = input<BaseJuridique>();
  readonly individu = input.required<Individu>();
  /** As its confirmation has told it: that of the withdrawal, or of the request about a contract. */
  readonly reference = input<string>();

  /** A saver with one account uses it for both. */
  protected readonly compte = computed(() => {
    const flux = this.genre() === 'ibanPrelevement' ? 'PREL' : 'VIR';
    return getCompte(this.individu(), flux) ?? this.individu().ibanDto?.at(0);
  });
}
