import { Component, inject } from '@angular/core';
import { Router } from '@angular/router';
import { EffetOrdreComponent } from '@app/shared/flux/effet/effet-ordre.component';
import { EnvoiComponent } from '@app/shared/flux/envoi.component';
import { prevue } from '@app/shared/flux/prevue';
import { CompteBancaireComponent } from '@app/shared/identite/iban/compte-bancaire.component';
import { isMandatSigne } from '@app/core/individu/mandat-signe';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { ConditionsVenteComponent } from './conditions-vente.component';
import { SimulateurProvider } from './simulateur.provider';

/** The saver subscribes to the analysis: its price, the account that is debited, the terms, the proof. */
@Component({
  selector: 'app-abonnement-analyse',
  imports: [
    CompteBancaireComponent,
    ConditionsVenteComponent,
    EffetOrdreComponent,
    EnvoiComponent,
    FormatPipe,
    TradComponent,
  ],
  templateUrl: './abonnement-analyse.component.html',
})
export class AbonnementAnalyseComponent {
  protected readonly simulateur = inject(SimulateurProvider);
  protected readonly tag = { name: 'abonnement', chapter1: 'simuler_retraite', level2: 5 };

  protected readonly compte = this.simulateur.compteDebite;
  protected readonly prevision = prevue(
    () => this.simulateur.prevoir(),
    () => `${this.compte()?.iban} ${isMandatSigne(this.compte())}`,
  );

  constructor() {
    // The address is known to who can't subscribe, or has not agreed yet.
    const { flux, acces, chemin } = this.simulateur;
    if (flux.isEnvoye()) return;
    const [[consentement]] = chemin.questions();
    const ailleurs = acces() === 'payant' ? consentement : '/simuler-retraite';
    if (ailleurs) inject(Router).navigateByUrl(ailleurs, { replaceUrl: true });
  }
}
