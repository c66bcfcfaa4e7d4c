import { Component, computed, inject, linkedSignal } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { AccordComponent } from '@app/shared/flux/accord.component';
import { EnvoiPapiersComponent } from '@app/shared/flux/envoi-papiers.component';
import { DemandesInconnuesComponent } from '@app/shared/messages/demandes-inconnues.component';
import { InconnusComponent } from '@app/shared/messages/inconnus.component';
import { EffetSortieComponent } from '@app/shared/operation/effet-sortie.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { AvantRenteComponent } from './avant-rente.component';
import { ContratRenteComponent } from './contrat-rente.component';
import { RenteProvider } from './rente.provider';
import { getLibellePeriodicite } from './reponses';
import { tagRente } from './tag';

/** Recap of the annuity, its documents, and the request itself. */
@Component({
  selector: 'app-demande-rente-documents',
  imports: [
    AccordComponent,
    AvantRenteComponent,
    ContratRenteComponent,
    DemandesInconnuesComponent,
    EffetSortieComponent,
    EnvoiPapiersComponent,
    FormatPipe,
    InconnusComponent,
    TradComponent,
  ],
  template: `<app-envoi-papiers
    suite="/demande-rente/synthese"
    [tag]="tag"
    [flux]="provider.flux"
    [base]="base()"
    [attente]="bases"
    [raison]="compris() ? '' : page + 'raison'"
    [action]="page + 'envoyer'"
    [envoyer]="provider.envoyer"
    [chercher]="provider.chercher"
  >
    <p sousTitre><trad [key]="page + 'phrase' + suffixe()" [interpolation]="{ montant: montant() }" /></p>
    <app-inconnus
      [textes]="provider.isEpargneInconnue() ? ['demande-rente#demande_rente.main_page.epargne_inconnue'] : []"
      (reessayer)="provider.loadEpargne().subscribe()"
    />
    <section class="carte formulaire">
      <app-contrat-rente>
        <li>
          <trad [key]="page + 'impots'" />
          <strong><trad [key]="getOuiNon(provider.fiscalite().flagResFisc)" /></strong>
        </li>
        @if (provider.fiscalite().flagResFisc) {
          <li>
            <trad [key]="page + 'cfe'" />
            <strong><trad [key]="getOuiNon(provider.fiscalite().flagAdherentCfe)" /></strong>
          </li>
        }
        @if (provider.formulaire() !== 'MERU') {
          <li>
            <trad [key]="page + 'reversion'" />
            <strong><trad [key]="getOuiNon(provider.choix().flagReversion)" /></strong>
            @if (provider.choix().flagReversion) {
              <p class="doux petit note">
                <trad key="demande-rente#demande_rente.form_page.choix_rente.form.flagReversion.notice" />
              </p>
            }
          </li>
        }
        @if (periodicites.error()) {
          <li><app-inconnus [textes]="[page + 'periodicite_inconnue']" (reessayer)="periodicites.reload()" /></li>
        }
        @if (periodicites.isLoading() ? provider.choix().periodicite : periodicite()) {
          <li>
            <trad [key]="page + 'periodicite'" />
            @if (periodicite(); as periodicite) {
              <strong><trad [key]="periodicite" /></strong>
            }
          </li>
        }
        @if (provider.choix().commentaire.trim(); as commentaire) {
          <li>
            <trad [key]="page + 'commentaire'" />
            <p class="note commentaire">{{ commentaire }}</p>
          </li>
        }
      </app-contrat-rente>
    </section>
    <app-avant-rente />
    <app-effet-sortie [plans]="provider.getPlans(provider.contrat())" />
    <section class="carte formulaire">
      <p><trad [key]="page + 'annulation'" /></p>
      @for (versement of provider.reguliers.value(); track $index) {
        <p class="message message--attention">
          <trad
            [key]="page + 'regulier'"
            [interpolation]="{ montant: versement.montant | format: 'amount', date: versement.jour | format: 'date' }"
          />
        </p>
      } @empty {
        <p><trad [key]="page + 'reguliers'" /></p>
      }
      <app-demandes-inconnues />
      <p><trad [key]="page + (provider.isTransfertDemande() ? 'transfert' : 'attente')" /></p>
      <app-accord [texte]="page + 'compris' + suffixe()" [valeurs]="{ montant: montant() }" [(donne)]="compris" />
    </section>
  </app-envoi-papiers>`,
  styles: `
    .note {
      flex: 1 1 100%;
    }
    .commentaire {
      white-space: pre-line;
      overflow-wrap: anywhere;
    }
  `,
})
export class RenteDocumentsComponent {
  protected readonly provider = inject(RenteProvider);
  protected readonly tag = tagRente('documents');

  protected readonly page = 'demande-rente#demande_rente.upload_page.';
  protected readonly getOuiNon = (reponse: boolean) => `demande-rente#demande_rente.${reponse ? 'yes' : 'no'}`;

  private readonly format = inject(FormatPipe);
  private readonly epargne = computed(() => this.provider.getEpargne(this.provider.contrat()));
  protected readonly montant = computed(() => this.format.transform(this.epargne(), 'amount'));
  protected readonly suffixe = computed(() => (this.epargne() ? '_montant' : ''));
  /** Given for one amount: another is agreed to anew. */
  protected readonly compris = linkedSignal({ source: this.montant, computation: () => false });

  protected readonly bases = rxResource({ stream: () => this.provider.loadBase() });
  protected readonly base = computed(() => (this.bases.hasValue() ? this.bases.value() : undefined));

  protected readonly periodicites = rxResource({ stream: () => this.provider.getPeriodicites() });
  protected readonly periodicite = computed(() => {
    const periodicites = this.periodicites.hasValue() ? this.periodicites.value() : [];
    const choisie = periodicites.find(({ nom }) => nom === this.provider.choix().periodicite);
    return choisie && getLibellePeriodicite(choisie);
  });
}
