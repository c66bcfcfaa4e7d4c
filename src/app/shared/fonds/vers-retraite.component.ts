import { Component, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { RouterLink } from '@angular/router';
import { IndividuContratsPerRequest, IndividuState } from '@app/core/individu';
import { filterContratsPer } from '@app/core/individu/contrats-per';
import { ActivationsService, OrganisationEnum } from '@app/core/organisation';
import { optionnel } from '@app/core/utils/optionnel';
import { Store } from '@ngxs/store';
import { forkJoin, map } from 'rxjs';
import { TradComponent } from '../texte';
import { demanderRetraite, peutDeclarerRetraite } from './retraite';

/** How money that is locked until retirement comes free, for those to whom a way is open. */
@Component({
  selector: 'app-vers-retraite',
  imports: [RouterLink, TradComponent],
  template: `
    @if (canDeclarer()) {
      <a class="bouton bouton--lien" routerLink="/profil/entreprises">
        <trad key="ui.component.vers_retraite.declarer" />
      </a>
    }
    @if (hasRente()) {
      <a class="bouton bouton--lien" routerLink="/demande-rente"><trad key="ui.component.vers_retraite.rente" /></a>
    }
  `,
  host: { class: 'colonne colonne--serree' },
})
export class VersRetraiteComponent {
  private readonly store = inject(Store);
  protected readonly canDeclarer = this.store.selectSignal(peutDeclarerRetraite);
  /** A retirement contract is paid out as an income. */
  protected readonly hasRente = toSignal(
    optionnel(
      forkJoin([
        inject(ActivationsService).forRetraite(OrganisationEnum.ACTIVATION_RENTE_PER),
        this.store.dispatch(new IndividuContratsPerRequest()),
      ]),
    ).pipe(
      map((connus) => {
        const contrats = this.store.selectSnapshot(IndividuState.contratsPer);
        return !!connus?.[0] && !!contrats && filterContratsPer(false, contrats).length > 0;
      }),
    ),
  );

  constructor() {
    optionnel(this.store.dispatch(demanderRetraite())).subscribe();
  }
}
