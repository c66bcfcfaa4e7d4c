import { inject, Injectable, signal } from '@angular/core';
import { type Alerte, AlerteService, AlerteUtilService, type Categorie } from '@app/core/alerte';
import { type PositionFonds } from '@app/core/dispositifs';
import { type Flux } from '@app/core/flux';
import { type Acquittement } from '@app/core/individu';
import { isFondRecyclage } from '@app/core/dispositifs/familles';
import { type Observable, tap } from 'rxjs';
import { Dialogs } from '../dialog/dialogs';
import { FormatPipe } from '../texte/format.pipe';
import { type AvertissementFonds, type Avertissements } from './avertissement-fonds.component';
import { AppProvider } from '@app/core/app/app.provider';
import { Presence } from '@app/core/app/presence.service';

type Fonds = Pick<PositionFonds, 'idFonds' | 'libelleFonds' | 'modeTraitementII' | 'dateDebutTrtII' | 'dateFinTrtII'>;

interface Support extends Fonds {
  /** It stands for a piloted plan, which places money in all of these. */
  aLire?: readonly Fonds[];
  /** No other fund could be chosen in its place. */
  isSeul?: boolean;
}

/** Keeps what the saver has accepted. */
export type Accords = Pick<Flux, 'avertis' | 'avertir'>;

const detail = (donnee: string, valeurAvant = '') => ({ donnee, valeurAvant, valeurApres: '' });
const acquitter = (libelleFonds: string, ...details: Acquittement['listeBnEvtDetail']): Acquittement => ({
  listeBnEvtDetail: [detail('Libellé du fond', libelleFonds), ...details],
});

/**
 * Asks the saver to accept the notices of a fund: it is being replaced, or the account keeper has something to say
 * about it. What was accepted in a flow is not asked again there:
 * `if (!(await avertissements.accepter(fonds, Categorie.RACHAT_FONDS_POPIN, flux))) return;`
 */
@Injectable({ providedIn: 'root' })
export class AvertissementsFondsService {
  private readonly alertes = inject(AlerteService);
  private readonly dialogs = inject(Dialogs);
  private readonly alerteUtil = inject(AlerteUtilService);
  private readonly format = inject(FormatPipe);
  private readonly app = inject(AppProvider);
  private readonly presence = inject(Presence);

  /** By the place where funds are chosen; absent while it is not known. */
  private readonly connus = signal<Partial<Record<Categorie, Alerte[]>>>({});

  /** Fails when they can't be loaded: an order can't do without them. */
  load(categorie: Categorie): Observable<unknown> {
    return this.alertes
      .getAlertes(categorie)
      .pipe(tap((alertes) => this.connus.update((connus) => ({ ...connus, [categorie]: alertes }))));
  }

  has(fonds: Fonds, categorie: Categorie) {
    return isFondRecyclage(fonds) || this.getAlertes([fonds], categorie).length > 0;
  }

  /** It has a notice that the saver has not accepted yet. */
  isFerme({ aLire, ...seul }: Support, categorie: Categorie, flux: Accords) {
    return (aLire ?? [seul]).some((fonds) => !flux.avertis().includes(fonds.idFonds) && this.has(fonds, categorie));
  }

  /**
   * True when nothing stands against the fund, or the saver has accepted all of it, at once; false when refused. Where it
   * can't be known (undefined), the saver is told so, and the fund takes and gives nothing. A fund that is no longer chosen
   * by then (`isChoisi`) says nothing.
   */
  async accepter(
    { aLire, isSeul, ...seul }: Support,
    categorie: Categorie,
    flux: Accords,
    isChoisi = () => true,
  ): Promise<boolean | undefined> {
    const tous = aLire ?? [seul];
    const fonds = tous.filter(({ idFonds }) => !flux.avertis().includes(idFonds));
    if (!fonds.length) return true;
    this.app.oublierEchec();
    try {
      if (!this.connus()[categorie]) await this.presence.attendre(this.load(categorie));
    } catch {
      if (isChoisi()) this.app.showSnackBar({ message: 'ui.component.fond_recyclage.erreur' });
      return undefined;
    }
    const avertissements = await this.presence.attendre(this.getAvertissements(fonds, categorie));
    const data = { avertissements, isSansChoix: isSeul || tous.length > 1 };
    const isAccepte = !avertissements.length || (await this.montrer(data, isChoisi));
    if (isAccepte) for (const { idFonds } of fonds) flux.avertir(idFonds);
    return isAccepte;
  }

  private async montrer(data: Avertissements, isChoisi: () => boolean): Promise<boolean> {
    const scripts = Promise.all([import('./avertissement-fonds.component'), this.dialogs.charger()]);
    const [{ AvertissementFondsComponent }] = await this.presence.attendre(scripts);
    // That a fund is being replaced wants an answer: neither Escape nor a tap beside it gives one.
    const disableClose = data.avertissements.some(({ texte }) => 'key' in texte);
    const config = { data, disableClose, autoFocus: 'first-heading' };
    return isChoisi() && !!(await this.dialogs.open<boolean>(AvertissementFondsComponent, config));
  }

  private getAlertes(fonds: readonly Fonds[], categorie: Categorie): Alerte[] {
    const alertes = this.connus()[categorie] ?? [];
    return alertes.filter(({ listeFonds }) => fonds.some(({ idFonds }) => listeFonds?.includes(idFonds)));
  }

  /** What is said of several funds is read once, and recorded for each. */
  private async getAvertissements(fonds: readonly Fonds[], categorie: Categorie): Promise<AvertissementFonds[]> {
    const alertes = await this.alerteUtil.transformAlertes(this.getAlertes(fonds, categorie));
    return [
      ...fonds.filter(isFondRecyclage).map(({ libelleFonds, dateFinTrtII = '' }) => ({
        fonds: [libelleFonds],
        texte: {
          key: 'ui.component.fond_recyclage.warning_single',
          interpolation: { libelleFonds, dateFinTrtII: this.format.transform(dateFinTrtII, 'date') ?? '' },
        },
        acquittements: [acquitter(libelleFonds, detail('Date de fin de recyclage', dateFinTrtII))],
      })),
      ...alertes.map((alerte) => {
        const noms = fonds.filter(({ idFonds }) => alerte.listeFonds?.includes(idFonds)).map((un) => un.libelleFonds);
        const details = [detail('Zone de communication', alerte.categorie), detail("Id de l'alerte", alerte.id)];
        return { fonds: noms, texte: alerte, acquittements: noms.map((nom) => acquitter(nom, ...details)) };
      }),
    ];
  }
}
