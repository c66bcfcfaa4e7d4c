import { Component, computed, type ElementRef, inject, signal, viewChild } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { MAT_DIALOG_DATA, MatDialogModule, MatDialogRef } from '@angular/material/dialog';
import { DemandesState, getDemandesParActivite } from '@app/core/demandes';
import { type ChangementIban, type CompteBancaire, type CompteVerifie } from '@app/core/individu/iban.service';
import { type IbanFlux, IndividuState } from '@app/core/individu';
import { masquerIban } from '@app/core/utils/iban';
import { Store } from '@ngxs/store';
import { EMPTY } from 'rxjs';
import { ContexteOperationService, SANS_RETENUE } from '../../operation/detail/contexte-operation.service';
import { LexivoDirective, TradComponent } from '../../texte';
import { type Reprise } from '../dossier.service';
import { RepriseComponent } from '../reprise.component';
import { SignMandatComponent } from '../mandat/sign-mandat.component';
import { IbanChangeComponent } from './iban-change.component';
import { type CompteSaisi } from './iban-form.component';

export interface DemandeChangement {
  type: `${IbanFlux}`;
  /** The account may also take the place of the other one. */
  isGeneralizationAllowed: boolean;
  /** It is on record for this use: nothing would change. */
  isEnregistre: (compte: CompteBancaire, flux: `${IbanFlux}`) => boolean;
  /** An account that the saver has already, for the other use: only the mandate may be missing. */
  compte?: CompteVerifie;
  reprise: Reprise<ReponseChangement>;
}

export interface ReponseChangement {
  change: ChangementIban;
  /** As it was typed. */
  compte: CompteSaisi & CompteVerifie;
}

type Etape = 'copie' | 'saisie' | 'generalisation' | 'mandat';

/** Takes all that a change of bank account needs but its proof: the account, what it is for, and the mandate to debit it. */
@Component({
  selector: 'app-changement-iban',
  imports: [
    LexivoDirective,
    IbanChangeComponent,
    MatDialogModule,
    RepriseComponent,
    SignMandatComponent,
    TradComponent,
  ],
  template: `<ng-container *lexivo="'profil'">
    <h2 mat-dialog-title #titre tabindex="-1">
      @let e = etape();
      <trad [key]="textes + (TITRES[e] ?? 'modal.copie_iban_titre_' + source)" />
    </h2>
    <mat-dialog-content>
      @if (isRepris()) {
        <app-reprise [reprise]="demande.reprise" />
      }
      @switch (etape()) {
        @case ('copie') {
          <form class="formulaire" (submit)="$event.preventDefault(); onGeneralization(false)">
            <p>
              <trad [key]="textes + 'modal.copie_iban_' + source" /><br />
              <strong>{{ masquerIban(compte()!.iban) }}</strong>
            </p>
            <div class="actions">
              <button type="button" class="bouton bouton--clair" mat-dialog-close>
                <trad key="ui.button.cancel" />
              </button>
              <button class="bouton bouton--fort"><trad key="ui.button.confirm" /></button>
            </div>
          </form>
        }
        @case ('saisie') {
          <app-iban-change
            [compte]="compte()"
            [pourquoi]="
              demande.type === 'VIR' ? textes + 'modal.papiers_vir' + (isNaissanceDue() ? '_naissance' : '') : ''
            "
            [isParti]="isRepris() && !!demande.reprise.isParti"
            [isInchange]="isInchange"
            (sendIbanValues)="onCompte($event)"
          >
            <button retour type="button" class="bouton bouton--clair" mat-dialog-close>
              <trad key="ui.button.cancel" />
            </button>
          </app-iban-change>
        }
        @case ('generalisation') {
          <form class="formulaire" (submit)="$event.preventDefault(); onGeneralization(isGeneralized())">
            <fieldset class="champ">
              <legend class="sr"><trad [key]="textes + 'modal.question'" /></legend>
              @for (choix of ['uniquement_', 'generalisation_']; track choix) {
                <label class="case">
                  <input
                    type="radio"
                    name="generalization"
                    [checked]="isGeneralized() === !$first"
                    (change)="isGeneralized.set(!$first)"
                  />
                  <trad [key]="textes + 'modal.' + choix + demande.type.toLowerCase()" />
                </label>
              }
            </fieldset>
            @let isSansEffet = !isGeneralized() && demande.isEnregistre(compte()!, demande.type);
            @if (isSansEffet) {
              <p id="raison-usage" class="petit doux"><trad key="ui.component.iban_change.raison.enregistre" /></p>
            }
            <div class="actions">
              <button type="button" class="bouton bouton--clair" data-retour (click)="show('saisie')">
                <trad key="ui.button.precedent" />
              </button>
              <button
                class="bouton bouton--fort"
                [disabled]="isSansEffet"
                [attr.aria-describedby]="isSansEffet ? 'raison-usage' : null"
              >
                <trad key="ui.button.continuer" />
              </button>
            </div>
          </form>
        }
        @case ('mandat') {
          <app-sign-mandat [organisationTCCP]="organisationTCCP" [ibanPrelevement]="compte()" (signMandat)="close()">
            <button retour type="button" class="bouton bouton--clair" data-retour (click)="retour()">
              <trad key="ui.button.precedent" />
            </button>
          </app-sign-mandat>
        }
      }
    </mat-dialog-content>
  </ng-container>`,
  styles: `
    .case {
      font-weight: 400;
    }
  `,
})
export class ChangementIbanComponent {
  private readonly dialog = inject<MatDialogRef<ChangementIbanComponent, ReponseChangement>>(MatDialogRef);
  protected readonly demande = inject<DemandeChangement>(MAT_DIALOG_DATA);
  private readonly avant = this.demande.reprise.saisie;
  private readonly store = inject(Store);
  protected readonly organisationTCCP = this.store.selectSnapshot(IndividuState.individu)?.organisationTCCPDto;
  private readonly contexte = inject(ContexteOperationService);
  private readonly retenues = toSignal(this.contexte.isOfacAttendu() ? this.contexte.loadRetenues() : EMPTY, {
    initialValue: SANS_RETENUE,
  });
  /** Payments wait for the birth data, which ask for an identity document of their own, whatever goes with the account. */
  protected readonly isNaissanceDue = computed(() => {
    const retenues = this.retenues();
    const { fiscalIndividu } = getDemandesParActivite(this.store.selectSnapshot(DemandesState.getDemandes) ?? []);
    return (!retenues || retenues.isAlertOfac) && fiscalIndividu?.state !== 2;
  });

  protected readonly masquerIban = masquerIban;
  protected readonly textes = 'profil#ui.page.profil.donnees_bancaires.';
  protected readonly TITRES: Partial<Record<Etape, string>> = {
    saisie: 'modal.renseigner_iban',
    generalisation: 'etape.generalisation',
    mandat: 'etape.mandat',
  };
  protected readonly source = this.demande.type === 'PREL' ? 'vir' : 'prel';
  private readonly titre = viewChild.required<ElementRef<HTMLElement>>('titre');
  protected readonly etape = signal<Etape>(this.demande.compte ? 'copie' : 'saisie');
  protected readonly compte = signal<ReponseChangement['compte'] | undefined>(
    this.avant?.compte ?? this.demande.compte,
  );
  /** Until something else is given. */
  protected readonly isRepris = computed(() => !!this.avant && this.compte() === this.avant.compte);
  protected readonly isGeneralized = signal(this.avant?.change.type === 'TOUS');

  /** For each use that it could have. */
  protected readonly isInchange = (compte: CompteBancaire) => {
    const usages = this.demande.isGeneralizationAllowed ? (['VIR', 'PREL'] as const) : [this.demande.type];
    return usages.every((flux) => this.demande.isEnregistre(compte, flux));
  };

  protected show(etape: Etape) {
    this.etape.set(etape);
    this.titre().nativeElement.focus();
  }

  protected retour() {
    if (this.demande.compte) this.show('copie');
    else this.show(this.demande.isGeneralizationAllowed ? 'generalisation' : 'saisie');
  }

  protected onCompte(compte: CompteVerifie) {
    this.compte.set(compte);
    if (this.demande.isGeneralizationAllowed) this.show('generalisation');
    else this.onGeneralization(false);
  }

  protected onGeneralization(isGeneralized: boolean) {
    this.isGeneralized.set(isGeneralized);
    if (isGeneralized || this.demande.type === 'PREL') this.show('mandat');
    else this.close();
  }

  protected close() {
    const compte = this.compte()!;
    const { iban, bic, idLotUpload } = compte;
    const type = this.isGeneralized() ? 'TOUS' : this.demande.type;
    this.dialog.close({ change: { iban, bic, idLotUpload, type }, compte });
  }
}
