import { Component, computed, inject } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { getMontantRecu, type Operation } from '@app/core/operation';
import { type CredentialOrSMSCode } from '@app/core/security';
import { EnvoiComponent } from '@app/shared/flux/envoi.component';
import { AttenteComponent } from '@app/shared/page/attente.component';
import { ChronologieOperationComponent } from '@app/shared/operation/detail/chronologie-operation.component';
import { DetailsOperation } from '@app/shared/operation/detail/details-operation.service';
import { LexivoComponent, TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { of } from 'rxjs';
import { AccordRetraitComponent } from '../accord-retrait.component';
import { getRaisonPrevision } from '../rachat.provider';
import { tagRachat } from '../tag';
import { RachatProvider } from '../rachat.provider';

/** The last step: what will happen and when, consent, proof, submission. */
@Component({
  selector: 'app-rachat-validation',
  imports: [
    AccordRetraitComponent,
    AttenteComponent,
    ChronologieOperationComponent,
    EnvoiComponent,
    FormatPipe,
    LexivoComponent,
    TradComponent,
  ],
  template: `<app-envoi
      [numero]="provider.numero('validation')"
      [total]="provider.chemin().length"
      titre="rachat#ui.page.rachat.validation.titre"
      retour="/rachat/recap"
      [tag]="tag"
      [raison]="raison() || accord.raison()"
      [flux]="provider.flux"
      code="REMBOURSEMENT"
      typeOI="RACH_AE,RACH_HE"
      suite="/rachat/synthese"
      action="rachat#ui.page.rachat.validation.envoyer"
      [envoyer]="envoyer"
      [apercu]="apercu"
    >
      @if (charge(); as charge) {
        <lexivo ns="journal"
          ><ng-template>
            @for (suivi of charge.suivis; track suivi.operation.idOpeInd) {
              <section class="carte formulaire">
                <div class="entete">
                  <h2>
                    <trad
                      [key]="
                        'rachat#ui.page.rachat.validation.' +
                        (charge.suivis.length > 1 ? 'avoirs.' + suivi.operation.typeAvoirs : 'suite')
                      "
                    />
                  </h2>
                  <span class="montant">{{ recuOf(suivi.operation) | format: 'amount' }}&nbsp;€</span>
                </div>
                @if (charge.suivis.length > 1 && provider.isMultiEntreprise()) {
                  <p class="doux petit">{{ provider.nomEntreprise(suivi.operation.idEnt) }}</p>
                }
                <app-chronologie-operation [etapes]="suivi.etapes" />
                <button type="button" class="bouton bouton--lien" (click)="openDetail(suivi.operation)">
                  <trad key="ui.button.voir_en_detail" />
                </button>
              </section>
            }
          </ng-template>
        </lexivo>
      } @else {
        <app-attente erreur="rachat#ui.page.rachat.echec_simulation" [de]="resultat" />
      }
      @if (provider.attente(); as attente) {
        <p class="message message--info"><trad [key]="'rachat#ui.page.rachat.validation.attente_' + attente" /></p>
      }
      <app-accord-retrait #accord>
        <p><trad key="rachat#ui.page.rachat.validation.annulable" /></p>
      </app-accord-retrait>
    </app-envoi>
    <ng-template #apercu>
      <trad
        key="rachat#ui.page.rachat.validation.apercu"
        [interpolation]="{ montant: charge()?.recu | format: 'amount' }"
      />
      @if (provider.attente(); as attente) {
        <trad [key]="'rachat#ui.page.rachat.validation.attente_' + attente" />
      }
    </ng-template>`,
  styles: `
    .entete {
      display: flex;
      justify-content: space-between;
      align-items: baseline;
      gap: var(--e3);
    }
  `,
})
export class RachatValidationComponent {
  private readonly details = inject(DetailsOperation);
  protected readonly provider = inject(RachatProvider);
  protected readonly tag = tagRachat('timeline');

  /** Nothing is simulated once the order has left. */
  protected readonly resultat = rxResource({
    stream: () => (this.provider.flux.isEnvoye() ? of(undefined) : this.provider.prevoir(false)),
  });
  protected readonly charge = computed(() => (this.resultat.hasValue() ? this.resultat.value() : undefined));
  protected readonly raison = computed(() => {
    const raison = getRaisonPrevision(this.resultat);
    return raison || this.charge()?.suivis.length ? raison : 'rachat#ui.page.rachat.raison.montant';
  });
  protected readonly envoyer = (proof: CredentialOrSMSCode) => this.provider.envoyer(proof, this.charge()!);

  protected readonly recuOf = getMontantRecu;

  protected openDetail(operation: Operation) {
    this.details.open({
      operation,
      fromSimulation: true,
      modeReglement: this.provider.isNotaire() ? 'NOTAIRE' : 'PRELEV',
    });
  }
}
