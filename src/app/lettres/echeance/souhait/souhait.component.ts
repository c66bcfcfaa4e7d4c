import { Component, computed, inject, signal } from '@angular/core';
import { getActionPartage, getRaisonPartage, PartageComponent } from '../../partage.component';
import { getReste } from '@app/core/utils/money';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { InconnusComponent } from '@app/shared/messages/inconnus.component';
import { QuestionsFrequentesComponent } from '@app/shared/messages/questions-frequentes/questions-frequentes.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { EcheanceProvider } from '../echeance.provider';

/** How much is paid out, and how much stays in the plans? */
@Component({
  selector: 'app-amed-souhait',
  imports: [
    EtapeComponent,
    FormatPipe,
    InconnusComponent,
    PartageComponent,
    QuestionsFrequentesComponent,
    TradComponent,
  ],
  template: `<app-etape
    titre="amed#ui.page.amed.souhait.je_souhaite"
    [tag]="{ name: 'choix_epargne', chapter1: 'amed', level2: 2 }"
    [raison]="raison()"
    [action]="getActionPartage(recu())"
    (suivant)="next()"
  >
    <p sousTitre class="doux">
      <trad
        key="amed#amed.souhait.explication"
        [interpolation]="{ montant: provider.montant() | format: 'amount', plan: provider.nomOrigine() }"
      />
    </p>
    <app-inconnus
      [textes]="provider.isUsagesInconnus() ? ['amed#amed.souhait.plans_inconnus'] : []"
      (reessayer)="provider.lettre.loadDispositifs().subscribe()"
    />
    <app-partage [total]="provider.montant()" [moindres]="provider.moindres()" [(recu)]="recu" />
    @for (perte of pertes(); track $index) {
      <p class="message message--attention" role="status">
        <trad [key]="perte.key" [interpolation]="perte.interpolation" />
      </p>
    }
    @if (recu() && provider.lettre.limite() && provider.paiement.dates(); as dates) {
      <p class="petit doux">
        <trad
          [key]="
            dates.arrivee
              ? 'amed#amed.souhait.dates'
              : dates.envoi
                ? 'amed#amed.souhait.dates_cheque'
                : 'bulletin#bulletin.synthese.jour.paye'
          "
          [interpolation]="{
            date: dates.paiement | format: 'date' : 'limite',
            limite: dates.paiement | format: 'date' : 'limite',
            arrivee: dates.arrivee | format: 'date',
            envoi: dates.envoi | format: 'date',
          }"
        />
        @if (provider.plusTot(); as plusTot) {
          &ngsp;<trad [key]="plusTot" />
        }
      </p>
    }
    <app-questions-frequentes [type]="provider.faq()" />
  </app-etape>`,
})
export class SouhaitComponent {
  protected readonly provider = inject(EcheanceProvider);
  protected readonly recu = signal(this.provider.rembourse());
  protected readonly getActionPartage = getActionPartage;
  protected readonly raison = computed(() =>
    this.provider.isUsagesInconnus() && this.recu() < this.provider.montant()
      ? 'ui.component.inconnus.raison'
      : getRaisonPartage(this.provider.montant(), this.recu(), this.provider.moindres()),
  );

  /** Where what is kept has one use, no other page asks for it. */
  protected readonly pertes = computed(() => {
    const [seul, autre] = this.provider.reponse.lignes();
    return seul && !autre
      ? this.provider.getPertes({ [seul.cle]: getReste(this.provider.montant(), [this.recu()]) })
      : [];
  });

  constructor() {
    this.provider.reponse.flux.retenir('souhait', this.recu);
  }

  protected next() {
    this.provider.souhaiter(this.recu());
    this.provider.parcours.avancer();
  }
}
