import { inject, Injectable, signal } from '@angular/core';
import { type Alerte, AlerteService, AlerteUtilService, type Categorie } from '@app/core/alerte';
import { type PositionFonds } from '@app/core/dispositifs';
import { isFondRecyclage } from '@app/core/dispositifs/familles';
import { firstValueFrom, type Observable, tap } from 'rxjs';
import { Dialogs } from '../dialog/dialogs';
import { FormatPipe } from '../texte/format.pipe';
import { type AvertissementFonds } from './avertissement-fonds.component';
import { AppProvider } from '@app/core/app/app.provider';

type Fonds = Pick<PositionFonds, 'idFonds' | 'libelleFonds' | 'modeTraitementII' | 'dateDebutTrtII' | 'dateFinTrtII'>;

const detail = (donnee: string, valeurAvant = '') => ({ donnee, valeurAvant, valeurApres: '' });

/**
 * Asks the saver to accept the notices of a fund: it is being replaced, or the account keeper has something to say
 * about it. `if (!(await avertissements.accepter(fonds, Categorie.RACHAT_FONDS_POPIN))) return;`
 */
@Injectable({ providedIn: 'root' })
export class AvertissementsFondsService {
  private readonly alertes = inject(AlerteService);
  private readonly dialogs = inject(Dialogs);
  private readonly alerteUtil = inject(AlerteUtilService);
  private readonly format = inject(FormatPipe);
  private readonly app = inject(AppProvider);

  /** By the place where funds are chosen; absent while it is not known. */
  private readonly connus = signal<Partial<Record<Categorie, Alerte[]>>>({});

  /** Fails when they can't be loaded: an order can't do without them. */
  load(categorie: Categorie): Observable<unknown> {
    return this.alertes
      .getAlertes(categorie)
      .pipe(tap((alertes) => this.connus.update((connus) => ({ ...connus, [categorie]: alertes }))));
  }

  has(fonds: Fonds, categorie: Categorie) {
    return isFondRecyclage(fonds) || !!this.getAlertes(fonds, categorie)?.length;
  }

  /**
   * True when nothing stands against the fund, or the saver has accepted all of it, at once. Where it can't be known, the
   * saver is told so, and the fund takes and gives nothing.
   */
  async accepter(fonds: Fonds, categorie: Categorie): Promise<boolean> {
    try {
      if (!this.getAlertes(fonds, categorie)) await firstValueFrom(this.load(categorie));
    } catch {
      this.app.showSnackBar({ message: 'ui.component.fond_recyclage.erreur' });
      return false;
    }
    const data = await this.getAvertissements(fonds, categorie);
    if (!data.length) return true;
    return !!(await this.dialogs.open<boolean>(
      import('./avertissement-fonds.component').then((m) => m.AvertissementFondsComponent),
      { data },
    ));
  }

  private getAlertes({ idFonds }: Fonds, categorie: Categorie): Alerte[] | undefined {
    return this.connus()[categorie]?.filter(({ listeFonds }) => listeFonds?.includes(idFonds));
  }

  private async getAvertissements(fonds: Fonds, categorie: Categorie): Promise<AvertissementFonds[]> {
    const { libelleFonds, dateFinTrtII = '' } = fonds;
    const alertes = await this.alerteUtil.transformAlertes(this.getAlertes(fonds, categorie) ?? []);
    const nom = detail('Libellé du fond', libelleFonds);
    const date = this.format.transform(dateFinTrtII, 'date') ?? '';
    const recyclage: AvertissementFonds = {
      texte: { key: 'ui.component.fond_recyclage.warning_single', interpolation: { libelleFonds, dateFinTrtII: date } },
      acquittement: { listeBnEvtDetail: [nom, detail('Date de fin de recyclage', dateFinTrtII)] },
    };
    return [
      ...(isFondRecyclage(fonds) ? [recyclage] : []),
      ...alertes.map((alerte) => ({
        texte: alerte,
        acquittement: {
          listeBnEvtDetail: [
            nom,
            detail('Zone de communication', alerte.categorie),
            detail("Id de l'alerte", alerte.id),
          ],
        },
      })),
    ];
  }
}
