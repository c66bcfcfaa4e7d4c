import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { FluxState } from '@app/core/flux';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { Store } from '@ngxs/store';
import { type Tirage } from '../../demo-backend/savers/tirage.ts';
import { type Application } from './application.ts';
import { changer, getChamps, getDessus, lireChoix, toucher } from './gestes.ts';
import { type Faute, getNeuves } from './lectures.ts';

/** The application's own, without the browser's history. */
export class DialoguesOuverts extends Dialogs {
  override tenirPlace() {
    return Promise.resolve();
  }
}

/** The saver has not waited for what was pressed, and may be elsewhere. */
export class Impatience extends Error {}

const getAdresse = () => TestBed.inject(Router).url;
const getLieu = () => getAdresse() + (getDessus() ? ' (dialog)' : '');
const lireReponses = () => JSON.stringify(TestBed.inject(Store).selectSnapshot(FluxState.tous));

/**
 * Holds back what a press waits for. Meanwhile the saver leaves, or chooses something else: then the answer comes, and must
 * not move him, nor bring back what he has dropped.
 */
export class Retards {
  readonly fautes: Faute[] = [];
  /** Where something was pressed. What the next page asks for is no answer to that. */
  private page = '';
  private retenues: { appel: string; venir: () => void }[] = [];
  /** Each comes late once: the next time, the saver gets further. */
  private readonly connues = new Set<string>();

  constructor(private readonly r: Tirage) {}

  get isRetenu() {
    return this.retenues.length > 0;
  }

  async retenir<T>(appel: string, reponse: Promise<T>): Promise<T> {
    const quoi = `${this.page} ${appel}`;
    if (this.page !== getAdresse() || this.connues.has(quoi)) return reponse;
    this.connues.add(quoi);
    await Promise.allSettled([reponse, new Promise<void>((venir) => this.retenues.push({ appel, venir }))]);
    return reponse;
  }

  presser<T>(agir: () => T): T {
    this.page = getAdresse();
    return agir();
  }

  /** Once all else is calm: true where what is open over the page was touched. */
  async poursuivre(application: Application): Promise<boolean> {
    this.page = '';
    if (this.isRetenu) {
      const [{ appel }] = this.retenues;
      // Some questions are sent.
      const isEnvoi = !/^GET|simul|verif/i.test(appel);
      const page = getLieu();
      const lignes = await (this.r.parfois(40)
        ? this.changer(application, isEnvoi)
        : this.partir(application, isEnvoi));
      if (lignes.length) this.fautes.push({ page, lecture: appel, lignes });
      throw new Impatience();
    }
    if (!getDessus()) return false;
    if (this.r.parfois(10)) void TestBed.inject(Dialogs).closeAll();
    else this.presser(() => toucher(this.r, application.code));
    return true;
  }

  private async laisserVenir(application: Application) {
    for (const { venir } of this.retenues.splice(0)) venir();
    await application.attendreScripts();
  }

  /** Home, or back: that closes what is open over the page. */
  private async partir(application: Application, isEnvoi: boolean): Promise<string[]> {
    // What is sent may hold him, or lead on the page that he stays on.
    const getPlace = isEnvoi ? getAdresse : getLieu;
    const depart = getPlace();
    const retours = document.querySelectorAll<HTMLElement>('app-etape .boutons > a, .cdk-overlay-backdrop');
    if (retours.length && this.r.parfois(50)) [...retours].at(-1)!.click();
    else void TestBed.inject(Router).navigateByUrl('/dashboard');
    await application.attendreScripts();
    // What was typed there is given up.
    document.querySelector<HTMLElement>('app-validation-dialog .bouton--fort')?.click();
    await application.attendreScripts();
    // What he sends ends what he had answered.
    const lire = () => new Set([getLieu(), isEnvoi ? '' : lireReponses()]);
    const [isParti, avant] = [getPlace() !== depart, lire()];
    await this.laisserVenir(application);
    const apres = lire();
    if (!isParti) return [];
    return [
      ...getNeuves(avant, apres).map((ligne) => `- ${ligne}`),
      ...getNeuves(apres, avant).map((ligne) => `+ ${ligne}`),
    ];
  }

  private async changer(application: Application, isEnvoi: boolean): Promise<string[]> {
    const [adresse, isDessus, avant, champs] = [getAdresse(), !!getDessus(), lireChoix(), getChamps()];
    if (champs.length) changer(this.r.un(champs), this.r);
    await application.calme();
    const laisses = getNeuves(avant, lireChoix());
    await this.laisserVenir(application);
    if (getAdresse() !== adresse) await application.aller(adresse);
    await application.attendreScripts();
    // A dialog closes with what it has sent.
    const revenus = isEnvoi && isDessus ? laisses : laisses.filter((choix) => lireChoix().has(choix));
    return revenus.map((choix) => `+ ${choix}`);
  }
}
