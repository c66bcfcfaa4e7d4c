import { Component, computed, inject, signal } from '@angular/core';
import { RouterLink } from '@angular/router';
import { getDuree, RachatService } from '@app/core/rachat';
import { type CredentialOrSMSCode } from '@app/core/security';
import { labelTradMoisAnnee } from '@app/core/utils/dates';
import { EnvoiComponent } from '@app/shared/flux/envoi.component';
import { AccuseReceptionMailComponent } from '@app/shared/identite/email/accuse-reception-mail.component';
import { TradComponent, TranslatePipe } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { map } from 'rxjs';
import { type RachatEnregistre, RACHAT_PROVIDER } from '../rachat.provider';
import { tagRachat } from '../tag';

/** The last step of a regular withdrawal: what it comes to, consent, proof, submission. */
@Component({
  selector: 'app-rachat-recap-programme',
  imports: [AccuseReceptionMailComponent, EnvoiComponent, FormatPipe, RouterLink, TradComponent, TranslatePipe],
  template: `<app-envoi
      [numero]="provider.chemin().length"
      [total]="provider.chemin().length"
      titre="rachat#ui.page.rachat.titre_sous_page.recap"
      [retour]="provider.precedente('recap')"
      [tag]="tag"
      [raison]="raison()"
      [flux]="provider.flux"
      code="REMBOURSEMENT"
      [chercher]="chercher"
      suite="/rachat/synthese"
      action="rachat#ui.page.rachat.validation.envoyer"
      [envoyer]="envoyer"
      [apercu]="apercu"
    >
      <section class="carte formulaire">
        <p class="montant--total montant">{{ montant | format: 'amount' }}&nbsp;€</p>
        <p>
          <trad
            [key]="'rachat#ui.page.rachat.recap.programme_' + frequence.periodicite"
            [interpolation]="{ date: frequence.premiere | format: 'date' : 'longDate' }"
          /><br />
          <trad
            [key]="'rachat#ui.page.rachat.recap.destination.' + (provider.compte() ? 'compte' : 'aucun')"
            [interpolation]="{ iban: provider.compteMasque() }"
          />
        </p>
        <a class="bouton bouton--lien changer" routerLink="/rachat/coordonnees">
          <trad key="rachat#ui.page.rachat.recap.changer_destination" />
        </a>
        <ul class="lignes">
          <li>
            <trad key="rachat#ui.page.rachat.recap.duree" />
            <strong>{{ duree.label | translate: { annee: duree.annee, mois: duree.mois } }}</strong>
          </li>
          <li>
            <trad key="rachat#ui.page.rachat.recap.montant_total_brut" />
            <span class="montant">{{ programme.total | format: 'amount' }}&nbsp;€</span>
          </li>
          <li>
            <trad key="rachat#ui.page.rachat.montant-percu.reste" />
            <span class="montant">{{ programme.reste | format: 'amount' }}&nbsp;€</span>
          </li>
        </ul>
        <p class="doux petit"><trad key="rachat#ui.page.rachat.recap.programme_brut" /></p>
      </section>
      <app-accuse-reception-mail />
      <section class="carte formulaire">
        @if (provider.programme.existants().length) {
          <p class="message message--info"><trad key="rachat#ui.page.rachat.frequence.existants" /></p>
        }
        <p><trad key="rachat#ui.page.rachat.recap.programme_arret" /></p>
        <label class="case">
          <input type="checkbox" [checked]="accord()" (change)="accord.set($any($event.target).checked)" />
          <trad key="rachat#ui.page.rachat.validation.accord" />
        </label>
      </section>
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
  protected readonly provider = inject(RACHAT_PROVIDER);
  protected readonly tag = tagRachat('recapitulatif');
  protected readonly accord = signal(false);

  protected readonly frequence = this.provider.programme.frequence()!;
  protected readonly montant = this.provider.reponses().montant!;
  protected readonly programme = this.provider.programme.compter(this.montant)!;
  protected readonly duree = this.getDuree();

  protected readonly raison = computed(() => {
    const cle = (raison: string) => `rachat#ui.page.rachat.raison.${raison}`;
    if (this.provider.isNonAutorise) return cle('conseiller');
    if (!this.provider.compte()) return cle('compte');
    return this.accord() ? '' : cle('accord');
  });

  private getDuree() {
    const duree = getDuree(this.programme.echeances, this.frequence.periodicite);
    return { ...duree, label: labelTradMoisAnnee(duree) };
  }

  protected readonly chercher = () =>
    this.service.getProgrammes().pipe(
      map((programmes) =>
        programmes.map(({ id, montant, dateMiseEnPlace }) => ({
          idOpeInd: id,
          montantBrut: montant,
          dateDeLaDemande: dateMiseEnPlace,
        })),
      ),
    );

  protected readonly envoyer = (proof: CredentialOrSMSCode) =>
    this.service.postProgramme(this.provider.programme.getDemande(), proof).pipe(
      map(({ id, statut, idEnt, montant, frequence, dateProchaineExecution }): RachatEnregistre => ({
        operations: [{ idOpeInd: id, statut, idEnt }],
        montantNet: montant,
        isComplet: true,
        programme: { frequence, prochain: dateProchaineExecution },
      })),
    );
}
