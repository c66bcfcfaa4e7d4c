import { inject, Injectable } from '@angular/core';
import { DispositifsState, type Plan, type PositionFonds } from '@app/core/dispositifs';
import { isTenuAilleurs } from '@app/core/dispositifs/noms';
import { EntrepriseService } from '@app/core/entreprise';
import { type FondsOffert } from '@app/core/fonds';
import { Store } from '@ngxs/store';
import { firstValueFrom } from 'rxjs';
import { Dialogs } from '../../dialog/dialogs';
import { AppProvider } from '@app/core/app/app.provider';
import { Presence } from '@app/core/app/presence.service';

export interface FicheDemandee {
  fond: PositionFonds;
  isAbonde: boolean;
  /** The one that holds it, where it is known. */
  plans: readonly Plan[];
  /** Its name, where another one holds the fund too. */
  nomPlan?: string;
}

/** Opens the sheet of a fund in front of a flow: `fiches.ouvrir({ idFonds, libelleFonds, idDispositif })`. */
@Injectable({ providedIn: 'root' })
export class FichesFondsService {
  private readonly store = inject(Store);
  private readonly entreprises = inject(EntrepriseService);
  private readonly dialogs = inject(Dialogs);
  private readonly app = inject(AppProvider);
  private readonly presence = inject(Presence);

  async ouvrir(fonds: FondsOffert): Promise<void> {
    this.compter(fonds);
    this.app.oublierEchec();
    try {
      const fond = await this.presence.attendre(this.trouver(fonds));
      const plan = this.getPlan(fonds.idDispositif);
      const data: FicheDemandee = {
        fond: { ...fond, urlFicheFonds: fond.urlFicheFonds ?? fonds.urlFicheFonds },
        isAbonde: !!fonds.isAbonde,
        plans: plan ? [plan] : [],
        nomPlan: isTenuAilleurs(fonds.idFonds, plan?.idDispositif, this.plans) ? plan?.nomExact : undefined,
      };
      await this.dialogs.open(
        import('./modal-fond.component').then((m) => m.ModalFondComponent),
        // It begins at its title, not at its only button.
        { data, autoFocus: 'first-heading' },
      );
    } catch {
      this.app.showSnackBar({});
    }
  }

  private compter({ typeParcours, idDispositif }: FondsOffert) {
    const page = { name: 'consultation_placements', level2: 2 };
    if (typeParcours === 'prime') this.app.setTc_vars({ ...page, chapter1: 'prime' });
    if (typeParcours === 'VV') {
      const famille = `[${this.getPlan(idDispositif)?.codeRegroupement ?? ''}]`;
      this.app.setTc_vars({ ...page, chapter1: 'versement', customVars: { site: { 1: famille } } });
    }
  }

  private getPlan(id?: string) {
    return this.plans.find(({ idDispositif }) => idDispositif === id);
  }
  private get plans() {
    return this.store.selectSnapshot(DispositifsState.allDispositifs) ?? [];
  }

  /** The saver's holding of the fund in this plan, or the fund as the employer offers it. */
  private async trouver(fonds: FondsOffert): Promise<PositionFonds> {
    const isAsked = ({ idFonds }: PositionFonds) => idFonds === fonds.idFonds;
    const plan = this.getPlan(fonds.idDispositif);
    const known = plan?.positionsSalarieFondsDto.find(isAsked) ?? (isPosition(fonds) ? fonds : undefined);
    if (known) return known;
    const offerts = await firstValueFrom(
      this.entreprises.getFondsOfferts(plan?.idEntreprise ?? this.plans[0].idEntreprise),
    );
    const offert = offerts.find(isAsked);
    if (!offert) throw new Error(`The fund ${fonds.idFonds} is not offered`);
    return offert;
  }
}

const isPosition = (fonds: FondsOffert): fonds is FondsOffert & PositionFonds =>
  fonds.vl !== undefined && !!fonds.positionSalarieFondsEchDto;
