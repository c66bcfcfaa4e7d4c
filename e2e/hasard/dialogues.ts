import { type ComponentType } from '@angular/cdk/portal';
import { TestBed } from '@angular/core/testing';
import { MatDialog, type MatDialogConfig, type MatDialogRef } from '@angular/material/dialog';
import { type Confirmation } from '@app/core/individu';
import { type CredentialOrSMSCode } from '@app/core/security';
import { type Dialogs } from '@app/shared/dialog/dialogs';
import { type Securisation } from '@app/shared/flux/securisation/securisation-operation.component';
import { firstValueFrom } from 'rxjs';
import { vi } from 'vitest';
import { lireStyles, lireVu } from '../jsdom/style.ts';

type Contenu = ComponentType<unknown>;

/** In place of the application's own: what opens over a page is drawn, read, and answered once it is calm. */
export class Dialogues implements Record<keyof Dialogs, unknown> {
  private ouverts: { dialogue: MatDialogRef<unknown>; data?: unknown; vu?: string }[] = [];
  /** One is on its way. */
  isAttendu = false;
  /** The saver only reads. */
  isLecteur = false;
  readonly demandes = 0;

  constructor(
    private readonly lire: (lignes: string[]) => void,
    private readonly prouver: (confirmation: Confirmation) => CredentialOrSMSCode,
  ) {}

  readonly open = async (contenu: Contenu | Promise<Contenu>, config?: MatDialogConfig): Promise<unknown> => {
    this.isAttendu = true;
    const page = await Promise.resolve(contenu).finally(() => (this.isAttendu = false));
    const dialogue = TestBed.inject(MatDialog).open(page, config);
    this.ouverts.push({ dialogue, data: config?.data });
    return firstValueFrom(dialogue.afterClosed());
  };
  readonly montrer = (contenu: Contenu | Promise<Contenu>, config?: MatDialogConfig) =>
    this.open(contenu, config).then(() => true);
  readonly charger = () => Promise.resolve();
  readonly tenirPlace = () => Promise.resolve();
  readonly isEnRoute = () => false;
  readonly isOpen = () => this.ouverts.length > 0;
  readonly oublierSaisie = () => undefined;
  readonly closeAll = async () => {
    for (const { dialogue } of this.ouverts.splice(0)) dialogue.close();
  };

  /** Who is asked again says yes, and proves what is sent. False where nothing is open. */
  async repondre(): Promise<boolean> {
    const ouvert = this.ouverts.at(-1);
    if (!ouvert) return false;
    const { dialogue, data, vu } = ouvert;
    // What it shows may have scripts of its own.
    await vi.dynamicImportSettled();
    TestBed.tick();
    lireStyles();
    ouvert.vu = lireVu(document.getElementById(dialogue.id)!);
    if (ouvert.vu !== vu) return true;
    this.ouverts.pop();
    this.lire(vu.split('\n'));
    const { submit, confirmation } = Object(data) as Partial<Securisation>;
    if (submit) void submit(this.prouver(confirmation!)).then((issue) => dialogue.close(issue));
    else dialogue.close(this.isLecteur ? undefined : true);
    return true;
  }
}
