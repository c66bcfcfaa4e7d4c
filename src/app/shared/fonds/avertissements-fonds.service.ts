import { inject, Injectable } from '@angular/core';
import { AlerteState, AlerteUtilService, type Categorie } from '@app/core/alerte';
import { type PositionFonds } from '@app/core/dispositifs';
import { isFondRecyclage } from '@app/core/utils/dispositifs';
import { Store } from '@ngxs/store';
import { Dialogs } from '../dialog/dialogs';
import { FormatPipe } from '../texte/format.pipe';
import { type AvertissementFonds } from './avertissement-fonds.component';

type Fonds = Pick<PositionFonds, 'idFonds' | 'libelleFonds' | 'modeTraitementII' | 'dateDebutTrtII' | 'dateFinTrtII'>;

const detail = (donnee: string, valeurAvant = '') => ({ donnee, valeurAvant, valeurApres: '' });

/** What stands against a fund: it is being replaced, or the account keeper has something to say about it. */
@Injectable({ providedIn: 'root' })
export class AvertissementsFondsService {
  private readonly store = inject(Store);
  private readonly dialogs = inject(Dialogs);
  private readonly alerteUtil = inject(AlerteUtilService);
  private readonly format = inject(FormatPipe);

  /** True when nothing stands against the fund, or the saver has accepted it. */
  async accepter(fonds: Fonds, categorie: Categorie): Promise<boolean> {
    for (const data of await this.getAvertissements(fonds, categorie)) {
      const { AvertissementFondsComponent } = await import('./avertissement-fonds.component');
      if (!(await this.dialogs.open<boolean>(AvertissementFondsComponent, { data, disableClose: true }))) return false;
    }
    return true;
  }

  private async getAvertissements(fonds: Fonds, categorie: Categorie): Promise<AvertissementFonds[]> {
    const { idFonds, libelleFonds, dateFinTrtII = '' } = fonds;
    const alertes = this.store
      .selectSnapshot(AlerteState.getAlerteByCategorie(categorie))
      .filter(({ listeFonds }) => listeFonds?.includes(idFonds));
    const [alerte] = await this.alerteUtil.transformAlertes(alertes);
    const nom = detail('Libellé du fond', libelleFonds);
    const date = this.format.transform(dateFinTrtII, 'date', 'longDate') ?? '';
    return [
      ...(isFondRecyclage(fonds)
        ? [
            {
              texte: {
                key: 'ui.component.fond_recyclage.warning_single',
                interpolation: { libelleFonds, dateFinTrtII: date },
              },
              acquittement: { listeBnEvtDetail: [nom, detail('Date de fin de recyclage', dateFinTrtII)] },
            },
          ]
        : []),
      ...(alerte
        ? [
            {
              texte: alerte,
              acquittement: {
                listeBnEvtDetail: [
                  nom,
                  detail('Zone de communication', alerte.categorie),
                  detail("Id de l'alerte", alerte.id),
                ],
              },
            },
          ]
        : []),
    ];
  }
}
