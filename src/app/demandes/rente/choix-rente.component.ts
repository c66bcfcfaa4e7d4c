import { Component, computed, inject } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { CardInfoComponent } from '@app/shared/messages/card-info.component';
import { QuestionsFrequentesComponent } from '@app/shared/messages/questions-frequentes/questions-frequentes.component';
import { TelephoneComponent } from '@app/shared/messages/telephone.component';
import { AttenteComponent } from '@app/shared/page/attente.component';
import { TradComponent, TranslatePipe } from '@app/shared/texte';
import { QuestionComponent } from './question.component';
import { type ChoixRente, getLibellePeriodicite } from './reponses';
import { tagRente } from './tag';
import { RenteProvider } from './rente.provider';

/** How the income is paid, and to whom afterwards. Some employers leave nothing to choose. */
@Component({
  selector: 'app-choix-rente',
  imports: [
    AttenteComponent,
    CardInfoComponent,
    EtapeComponent,
    QuestionComponent,
    QuestionsFrequentesComponent,
    TelephoneComponent,
    TradComponent,
    TranslatePipe,
  ],
  templateUrl: './choix-rente.component.html',
})
export class ChoixRenteComponent {
  protected readonly provider = inject(RenteProvider);
  protected readonly tag = tagRente('choix_rente');
  protected readonly form = 'demande-rente#demande_rente.form_page.choix_rente.form.';
  protected readonly notice = 'demande-rente#demande_rente.main_page.choix_rente.meru.rente_viagere_reversible';

  protected readonly periodicites = rxResource({ stream: () => this.provider.getPeriodicites() });
  protected readonly raison = computed(() => {
    switch (this.provider.formulaire()) {
      case 'STANDARD': {
        if (!this.periodicites.hasValue()) return 'demande-rente#demande_rente.raison.chargement';
        const { periodicite } = this.provider.choix();
        const offertes = this.periodicites.value();
        const isChoisie = !offertes.length || offertes.some(({ nom }) => nom === periodicite);
        return isChoisie ? '' : 'demande-rente#demande_rente.raison.periodicite';
      }
      case 'TOVA':
      case 'MERU':
        return '';
      default:
        return 'demande-rente#demande_rente.raison.formulaire';
    }
  });

  protected readonly getLibelle = getLibellePeriodicite;

  protected repondre(choix: Partial<ChoixRente>) {
    this.provider.flux.repondre({ choix: { ...this.provider.choix(), ...choix } });
  }

  protected next() {
    this.provider.flux.repondre({ choix: this.provider.choix(), isChoisi: true });
    this.provider.chemin.avancer();
  }
}
