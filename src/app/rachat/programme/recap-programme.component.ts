import { Component, computed, inject, viewChild } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { RouterLink } from '@angular/router';
import { RachatService } from '@app/core/rachat';
import { type CredentialOrSMSCode } from '@app/core/security';
import { EnvoiComponent } from '@app/shared/flux/envoi.component';
import { AccuseReceptionMailComponent } from '@app/shared/identite/email/accuse-reception-mail.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { map, of } from 'rxjs';
import { AccordRetraitComponent } from '../accord-retrait.component';
import { type RachatEnregistre } from '../enregistre';
import { tagRachat } from '../tag';
import { BilanProgrammeComponent } from './bilan-programme.component';
import { RachatProvider } from '../rachat.provider';

/** The last step of a regular withdrawal: what it comes to, consent, proof, submission. */
@Component({
  selector: 'app-rachat-recap-programme',
  imports: [
    AccordRetraitComponent,
    AccuseReceptionMailComponent,
    BilanProgrammeComponent,
    EnvoiComponent,
    FormatPipe,
    RouterLink,
    TradComponent,
  ],
  template: `<app-envoi
      [chemin]="provider.chemin"
      [tag]="tag"
      [prevision]="resultat"
      [raison]="raison()"
      [flux]="provider.flux"
      code="REMBOURSEMENT"
      [chercher]="chercher"
      suite="/rachat/synthese"
      [envoyer]="envoyer"
      [apercu]="apercu"
    >
      @if (resultat.hasValue()) {
        <section class="carte formulaire">
          <h2 class="doux petit"><trad key="rachat#ui.page.rachat.recap.vous_retirez" /></h2>
          <p class="montant--total montant">{{ montant | format: 'amount' }}&nbsp;€</p>
          <p>
            <trad
              [key]="'rachat#ui.page.rachat.recap.programme_' + frequence.periodicite"
              [interpolation]="{ date: frequence.premiere | format: 'date' }"
            /><br />
            <trad
              [key]="'rachat#ui.page.rachat.recap.destination.' + (provider.paiement.compte() ? 'compte' : 'aucun')"
              [interpolation]="{ iban: provider.paiement.masque() }"
            />
          </p>
          <a class="bouton bouton--lien changer" routerLink="/rachat/coordonnees">
            <trad key="rachat#ui.page.rachat.recap.changer_destination" />
          </a>
          <app-bilan-programme [compte]="compte()" [isComplet]="true" />
          <p class="doux petit"><trad key="rachat#ui.page.rachat.recap.programme_brut" /></p>
        </section>
        <app-accuse-reception-mail class="carte" />
        <app-accord-retrait>
          @if (provider.programme.existants().length) {
            <p class="message message--info"><trad key="rachat#ui.page.rachat.frequence.existants" /></p>
          }
          <p><trad key="rachat#ui.page.rachat.recap.programme_arret" /></p>
        </app-accord-retrait>
      }
    </app-envoi>
    <ng-template #apercu>
      <trad
        [key]="'rachat#ui.page.rachat.validation.apercu_' + frequence.periodicite"
        [interpolation]="{ montant: montant | format: 'amount' }"
      />
    </ng-template>`,
  styles: `
    .changer {
      justify-self: start;
    }
  `,
})
export class RachatRecapProgrammeComponent {
  private readonly service = inject(RachatService);
  protected readonly provider = inject(RachatProvider);
  protected readonly tag = tagRachat('recapitulatif');

  protected readonly frequence = this.provider.programme.frequence()!;
  protected readonly montant = this.provider.reponses().montant!;
  /** From what is held now. Nothing is asked once the order has left. */
  protected readonly resultat = rxResource({
    stream: () =>
      this.provider.flux.isEnvoye()
        ? of(undefined)
        : this.provider.programme.load().pipe(map(() => ({ montant: this.montant, effet: {} }))),
  });
  private readonly accord = viewChild(AccordRetraitComponent);
  protected readonly compte = computed(() => this.provider.programme.compter(this.montant));
  protected readonly raison = computed(() => {
    if ((this.compte()?.reste ?? -1) < 0) return 'rachat#ui.page.rachat.epargne_changee';
    if (!this.provider.paiement.compte()) return 'rachat#ui.page.rachat.raison.compte';
    return this.accord()?.raison() ?? '';
  });

  protected readonly chercher = () =>
    this.service
      .getProgrammes()
      .pipe(map((programmes) => programmes.map(({ id, montant }) => ({ idOpeInd: id, montantBrut: montant }))));

  protected readonly envoyer = (proof: CredentialOrSMSCode) =>
    this.service.postProgramme(this.provider.programme.getDemande(), proof).pipe(
      map(({ id, statut, idEnt, montant, frequence, dateProchaineExecution }): RachatEnregistre => ({
        operations: [{ idOpeInd: id, statut, idEnt }],
        isComplet: true,
        programme: { montant, frequence, prochain: dateProchaineExecution, compte: this.compte() },
      })),
    );
}
