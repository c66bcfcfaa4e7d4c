import { inject, Injectable, type WritableSignal } from '@angular/core';
import { type Alerte, AlerteService, AlerteUtilService, type Categorie } from '@app/core/alerte';
import { UploadService } from '@app/core/documents/upload.service';
import { AuthState } from '@app/core/security';
import { optionnel } from '@app/core/utils/optionnel';
import { Store } from '@ngxs/store';
import { first, lastValueFrom, type Observable, switchMap } from 'rxjs';
import { Dialogs } from '../dialog/dialogs';

const loadPopin = async () => (await import('./alerte-popin.component')).AlertePopinComponent;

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
    const messages = Object.fromEntries(await Promise.all(entries));
    // One in front of the page opens with it, and not over what is typed there meanwhile.
    if (messages['popin']?.length) await Promise.all([this.dialogs.charger(), loadPopin()]).catch(() => 0);
    return messages;
  }

  /** For a flow, which opens without those that are late: they come all the same. */
  loadPour<Place extends string>(
    places: Record<Place, Categorie>,
    messages: WritableSignal<Record<Place, Alerte[]> | undefined>,
  ): Observable<unknown> {
    return optionnel(this.load(places).then((venus) => messages.set(venus)));
  }

  /** Shows one alert a visit, until the saver has read it. */
  async showPopin(alerte: Alerte) {
    if (this.popinsVues.includes(alerte.id ?? '')) return;
    // It is read from its title on, and a late one is not closed by what is typed on the page.
    const config = { data: alerte, autoFocus: 'first-heading' };
    if (await this.dialogs.montrer(loadPopin(), config)) this.lire(alerte);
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
