import { inject, Injectable } from '@angular/core';
import { type Alerte, AlerteRequest, AlerteState, AlerteUtilService, type Categorie } from '@app/core/alerte';
import { Store } from '@ngxs/store';
import { firstValueFrom } from 'rxjs';
import { Dialogs } from '../dialog/dialogs';

/** What the account keeper says on a screen, by the place where it stands. */
@Injectable({ providedIn: 'root' })
export class MessagesService {
  private readonly store = inject(Store);
  private readonly dialogs = inject(Dialogs);
  private readonly alerteUtil = inject(AlerteUtilService);

  /** All places of a screen are asked for together: another request would replace the answer. */
  async load<Place extends string>(places: Record<Place, Categorie>): Promise<Record<Place, Alerte[]>> {
    await firstValueFrom(this.store.dispatch(new AlerteRequest(Object.values(places))));
    const entries = Object.entries<Categorie>(places).map(async ([place, categorie]) => {
      const alertes = this.store.selectSnapshot(AlerteState.getAlerteByCategorie(categorie));
      return [place, await this.alerteUtil.transformAlertes(alertes)];
    });
    return Object.fromEntries(await Promise.all(entries));
  }

  /** One at a visit. */
  async showPopin(alerte: Alerte) {
    const { AlertePopinComponent } = await import('./alerte-popin.component');
    await this.dialogs.open(AlertePopinComponent, { data: alerte });
  }
}
