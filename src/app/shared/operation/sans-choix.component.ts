import { Component, computed, inject, input } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { DemandesRequest, employeurRejoint } from '@app/core/demandes';
import { plansTransferables } from '@app/core/demandes/plans-transferables';
import { DispositifsState, NewDispositifRequest } from '@app/core/dispositifs';
import { SalarieContributionRequest } from '@app/core/entreprise/salaries.state';
import { IndividuState } from '@app/core/individu';
import { type Operation } from '@app/core/operation';
import { isPayeSansReponse } from '@app/core/operation/lettres';
import { OffreLettreService } from '@app/core/operation/offre-lettre.service';
import { isRetraitBloque } from '@app/core/operation/ordres-ouverts';
import { getSansChoix, type SansChoix } from '@app/core/operation/sans-choix';
import { Store } from '@ngxs/store';
import { of, switchMap } from 'rxjs';
import { ProfilRisquePipe } from '../fonds/profil-risque.pipe';
import { TelephoneComponent } from '../messages/telephone.component';
import { AttenteComponent } from '../page/attente.component';
import { LexivoDirective, TradComponent } from '../texte';
import { BlocagePipe } from '../texte/blocage.pipe';

/** The default choice for a letter that is not answered: `<app-sans-choix [operation]="operation" />`. */
@Component({
  selector: 'app-sans-choix',
  imports: [AttenteComponent, BlocagePipe, LexivoDirective, TelephoneComponent, TradComponent],
  template: `<ng-container *lexivo="'bulletin,prime,amed,transfert-cet'">
    @for (texte of textes(); track $index) {
      <p>
        <trad [key]="texte.key" [interpolation]="texte.interpolation" />
        @if (texte.blocage; as jusque) {
          &ngsp;{{ jusque | blocage }}.
        }
        @if (isTransferable()) {
          &ngsp;<trad key="amed#amed.sans_choix.transfert" />
        }
      </p>
    } @empty {
      @if (offre.hasValue()) {
        <p><trad key="bulletin#bulletin.accueil.sans_choix_inconnu" /></p>
        <p><app-telephone /></p>
      } @else {
        <app-attente [de]="offre" erreur="bulletin#bulletin.accueil.sans_choix_erreur" [hauteur]="24" />
      }
    }
  </ng-container>`,
})
export class SansChoixComponent {
  private readonly store = inject(Store);
  private readonly offres = inject(OffreLettreService);
  private readonly profils = inject(ProfilRisquePipe);
  private readonly plans = this.store.selectSignal(DispositifsState.allDispositifs);
  private readonly individu = this.store.selectSignal(IndividuState.individu);
  private readonly rejoint = this.store.selectSignal(employeurRejoint);
  private readonly isOppose = this.store.selectSignal(isRetraitBloque);
  private readonly transferables = this.store.selectSignal(plansTransferables);

  readonly operation = input.required<Operation>();
  /** Nobody has asked yet for these savings of another employer, which a transfer may take. */
  private readonly isQuittable = computed(
    () => isPayeSansReponse(this.operation()) && this.operation().idEnt !== this.individu()?.idEntreprise,
  );
  protected readonly isTransferable = computed(
    () =>
      !!this.rejoint() &&
      this.isQuittable() &&
      this.transferables().some(({ idEntreprise }) => idEntreprise === this.operation().idEnt),
  );
  protected readonly offre = rxResource({
    params: () => this.operation(),
    stream: ({ params: operation }) => {
      const transfert = [new NewDispositifRequest(), new DemandesRequest(), new SalarieContributionRequest()];
      const transfert$ = this.isQuittable() ? this.store.dispatch(transfert) : of(undefined);
      return transfert$.pipe(switchMap(() => this.offres.getOffre(operation)));
    },
  });
  protected readonly textes = computed((): SansChoix[] => {
    if (!this.offre.hasValue()) return [];
    if (this.isOppose() && isPayeSansReponse(this.operation())) {
      return [{ key: 'ui.component.operation_timeline.opposition' }];
    }
    return getSansChoix(this.operation(), this.offre.value(), this.plans() ?? [], this.individu(), (profil) =>
      this.profils.transform(profil),
    );
  });
}
