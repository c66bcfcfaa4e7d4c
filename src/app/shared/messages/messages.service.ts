import { inject, Injectable } from '@angular/core';
import { type Alerte, AlerteService, AlerteUtilService, type Categorie } from '@app/core/alerte';
import { UploadService } from '@app/core/documents/upload.service';
import { AuthState } from '@app/core/security';
import { Store } from '@ngxs/store';
import { first, lastValueFrom, type Observable, switchMap } from 'rxjs';
import { Dialogs } from '../dialog/dialogs';

/** Messages of the account keeper on a screen, by the place where they stand. */
@Injectable({ providedIn: 'root' })
export class MessagesService {
  private readonly store = inject(Store);
  private readonly dialogs = inject(Dialogs);
  private readonly alertes = inject(AlerteService);
  private readonly alerteUtil = inject(AlerteUtilService);
  private readonly uploads = inject(UploadService);
  /** Messages that were read in front of a page: they don't come back during this session. */
  private readonly popinsVues: string[] = [];

  /** While papers are on their way, alerts would tell of what is just being changed: none is asked for. */
  getAlertes(...categories: Categorie[]): Observable<Alerte[]> {
    return this.uploads.enCours$.pipe(
      first((enCours) => !enCours),
      switchMap(() => this.alertes.getAlertes(...categories)),
    );
  }

  async load<Place extends string>(places: Record<Place, Categorie>): Promise<Record<Place, Alerte[]>> {
    const toutes = await lastValueFrom(this.getAlertes(...Object.values<Categorie>(places)), { defaultValue: [] });
    const alertes = toutes.filter(({ id = '' }) => !this.popinsVues.includes(id));
    const entries = Object.entries<Categorie>(places).map(async ([place, wanted]) => [
      place,
      await this.alerteUtil.transformAlertes(alertes.filter(({ categorie }) => categorie === wanted)),
    ]);
    return Object.fromEntries(await Promise.all(entries));
  }

  /** Shows one alert a visit, until the saver has read it. */
  async showPopin(alerte: Alerte) {
    if (this.popinsVues.includes(alerte.id ?? '')) return;
    const popin = import('./alerte-popin.component').then((m) => m.AlertePopinComponent);
    if (await this.dialogs.montrer(popin, { data: alerte })) this.lire(alerte);
  }

  /** The saver has closed it, or followed its link: it never comes back. One that an advisor has read stays new for the saver. */
  lire({ id = '' }: Alerte) {
    if (this.popinsVues.includes(id)) return;
    this.popinsVues.push(id);
    if (!this.store.selectSnapshot(AuthState.isAgentCloneur)) {
      this.alertes.eteindreAlerte([id]).subscribe({ error: () => undefined });
    }
  }
}
