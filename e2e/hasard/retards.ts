import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { FluxState } from '@app/core/flux';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { Store } from '@ngxs/store';
import { firstValueFrom } from 'rxjs';
import type { MatDialogRef } from '@angular/material/dialog';
import { type Tirage } from '../../demo-backend/savers/tirage.ts';
import { type Application } from './application.ts';
import { changer, getChamps, getDevant, lireChamp, presser, remplir } from './gestes.ts';

/** What a saver does while a press waits for its answer: he leaves by a link, or goes back, or chooses something else. */
export const GESTES = ['accueil', 'retour', 'choix'] as const;
export type Geste = (typeof GESTES)[number];

export interface FauteTard {
  page: string;
  appel: string;
  lignes: string[];
}

/** The saver has not waited, and is somewhere else by now. */
export class Interruption extends Error {}

/** The application's own, without the browser's history. */
export class DialoguesOuverts extends Dialogs {
  private retours: (() => void)[] = [];

  override tenirPlace(dialogue: MatDialogRef<unknown>, revenir: () => void): Promise<void> {
    this.retours.push(revenir);
    return firstValueFrom(dialogue.afterClosed(), { defaultValue: undefined }).then(() => {
      this.retours = this.retours.filter((un) => un !== revenir);
    });
  }

  /** As the browser's Back. False where nothing is open. */
  reculer(): boolean {
    this.retours.at(-1)?.();
    return this.retours.length > 0;
  }
}

const isDessus = () => getDevant().matches('mat-dialog-container');
const lireReponses = () => JSON.stringify(TestBed.inject(Store).selectSnapshot(FluxState.tous));
const getEcart = (avant: string[], apres: string[]) => [
  ...avant.filter((ligne) => !apres.includes(ligne)).map((ligne) => `- ${ligne}`),
  ...apres.filter((ligne) => !avant.includes(ligne)).map((ligne) => `+ ${ligne}`),
];

/** Holds back the answers that a press waits for, while the saver does something else. */
export class Retards {
  readonly fautes: FauteTard[] = [];
  private retenues: { appel: string; venir: () => void }[] = [];
  private readonly faits = new Set<string>();
  private isAttentif = false;

  /** Answers what opens over the page, while the page is. */
  isRepondeur = false;
  private reponses = 0;

  constructor(
    private readonly geste: Geste,
    private readonly r: Tirage,
    private readonly getCode: () => string | undefined,
  ) {}

  remplir() {
    remplir(getDevant(), this.r, this.getCode());
  }

  repondre(): boolean {
    if (!this.isRepondeur || !isDessus()) return !!(this.reponses = 0);
    if (this.reponses++ > 5) void TestBed.inject(Dialogs).closeAll();
    this.remplir();
    presser(getDevant(), this.r);
    return true;
  }

  suivre<T>(appel: string, reponse: Promise<T>): Promise<T> {
    if (!this.isAttentif) return reponse;
    reponse.catch(() => undefined);
    return new Promise<void>((venir) => this.retenues.push({ appel, venir })).then(() => reponse);
  }

  get isRetenu() {
    return this.retenues.length > 0;
  }

  /** Something is pressed. */
  commencer() {
    this.isAttentif = true;
  }

  /** Whether something was still to come. */
  async attendre(application: Application, page: string): Promise<boolean> {
    // What the next page asks for is no answer to the press.
    if (application.adresse !== page) this.isAttentif = false;
    const [retenue] = this.retenues;
    if (!retenue) return (this.isAttentif = false);
    const { appel } = retenue;
    if (!this.isAttentif || this.faits.has(page + appel)) {
      for (const { venir } of this.retenues.splice(0, this.isAttentif ? 1 : Infinity)) venir();
      return true;
    }
    this.isAttentif = false;
    this.faits.add(page + appel);
    const isLu = appel.startsWith('GET');
    const lignes = await (this.geste === 'choix'
      ? this.changer(application, page, isLu)
      : this.partir(application, page, isLu));
    if (lignes.length) this.fautes.push({ page, appel, lignes });
    throw new Interruption();
  }

  private async laisserVenir(application: Application) {
    for (const { venir } of this.retenues.splice(0)) venir();
    await application.attendreScripts();
  }

  private async partir(application: Application, page: string, isLu: boolean): Promise<string[]> {
    const isOuvert = isDessus();
    const lien = document.querySelector<HTMLAnchorElement>('app-etape .pied > a');
    if (this.geste === 'retour' && isOuvert) (TestBed.inject(Dialogs) as DialoguesOuverts).reculer();
    else if (this.geste === 'retour' && lien) lien.click();
    else void TestBed.inject(Router).navigateByUrl('/dashboard');
    await application.attendreScripts();
    // What was typed there is given up.
    if (document.querySelector('app-validation-dialog')) presser(getDevant(), this.r);
    await application.attendreScripts();
    const { adresse } = application;
    // What is on its way there may hold him.
    const isReste = isOuvert ? isDessus() : adresse === page;
    application.dits.length = 0;
    const [avant, reponses] = [application.lire(), lireReponses()];
    await this.laisserVenir(application);
    if (isReste) return [];
    const apres = application.lire();
    return [
      ...(application.adresse === adresse ? [] : [`- ${adresse}`, `+ ${application.adresse}`]),
      ...(isLu || isDessus() ? getEcart(avant, apres) : []),
      ...(isLu && lireReponses() !== reponses ? [`- ${reponses}`, `+ ${lireReponses()}`] : []),
    ];
  }

  private async changer(application: Application, page: string, isLu: boolean): Promise<string[]> {
    const champs = getChamps().filter((un) => un.type !== 'radio' || !(un as HTMLInputElement).checked);
    if (!champs.length) return this.laisserVenir(application).then(() => []);
    const champ = this.r.un(champs);
    // What is sent from a dialog rests there.
    const ouvert = isDessus() && !isLu ? [`+ can still be changed: ${lireChamp(champ)}`] : [];
    const coche = getChamps().find((un) => un.type === 'radio' && un.name === champ.name && (un as HTMLInputElement).checked);
    const avant = lireChamp(coche ?? champ);
    changer(champ, this.r);
    await application.calme();
    const choisi = lireChamp(champ);
    await this.laisserVenir(application);
    const lien = document.querySelector<HTMLAnchorElement>('app-etape .pied > a');
    if (application.adresse !== page) {
      if (lien) lien.click();
      else await application.aller(page);
      await application.attendreScripts();
    }
    const lus = getChamps().map(lireChamp);
    return lus.includes(avant) && !lus.includes(choisi) ? [`- ${choisi}`, `+ ${avant}`, ...ouvert] : ouvert;
  }
}
