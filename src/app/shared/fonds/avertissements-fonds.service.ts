import { inject, Injectable, signal } from '@angular/core';
import { type Alerte, AlerteService, AlerteUtilService, type Categorie } from '@app/core/alerte';
import { type PositionFonds } from '@app/core/dispositifs';
import { type Flux } from '@app/core/flux';
import { isFondRecyclage } from '@app/core/dispositifs/familles';
import { type Observable, tap } from 'rxjs';
import { Dialogs } from '../dialog/dialogs';
import { FormatPipe } from '../texte/format.pipe';
import { type AvertissementFonds, type Avertissements } from './avertissement-fonds.component';
import { AppProvider } from '@app/core/app/app.provider';
import { Presence } from '@app/core/app/presence.service';

type Fonds = Pick<PositionFonds, 'idFonds' | 'libelleFonds' | 'modeTraitementII' | 'dateDebutTrtII' | 'dateFinTrtII'>;

/** A fund, or the first of a piloted plan, which places money in all of these. */
type Support = Fonds & { aLire?: readonly Fonds[] };

/** Keeps what the saver has accepted. */
type Accords = Pick<Flux, 'avertis' | 'avertir'>;

const detail = (donnee: string, valeurAvant = '') => ({ donnee, valeurAvant, valeurApres: '' });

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
    return isFondRecyclage(fonds) || !!this.getAlertes(fonds, categorie)?.length;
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
    { aLire, ...seul }: Support,
    categorie: Categorie,
    flux: Accords,
    isChoisi = () => true,
  ): Promise<boolean | undefined> {
    for (const fonds of aLire ?? [seul]) {
      const isAccepte = await this.accepterFonds(fonds, categorie, flux, isChoisi);
      if (!isAccepte) return isAccepte;
    }
    return true;
  }

  private async accepterFonds(
    fonds: Fonds,
    categorie: Categorie,
    flux: Accords,
    isChoisi: () => boolean,
  ): Promise<boolean | undefined> {
    if (flux.avertis().includes(fonds.idFonds)) return true;
    this.app.oublierEchec();
    try {
      if (!this.getAlertes(fonds, categorie)) await this.presence.attendre(this.load(categorie));
    } catch {
      if (isChoisi()) this.app.showSnackBar({ message: 'ui.component.fond_recyclage.erreur' });
      return undefined;
    }
    const { libelleFonds } = fonds;
    const avertissements = await this.presence.attendre(this.getAvertissements(fonds, categorie));
    const isAccepte = !avertissements.length || (await this.montrer({ libelleFonds, avertissements }, isChoisi));
    if (isAccepte) flux.avertir(fonds.idFonds);
    return isAccepte;
  }

  private async montrer(data: Avertissements, isChoisi: () => boolean): Promise<boolean> {
    const scripts = Promise.all([import('./avertissement-fonds.component'), this.dialogs.charger()]);
    const [{ AvertissementFondsComponent }] = await this.presence.attendre(scripts);
    return isChoisi() && !!(await this.dialogs.open<boolean>(AvertissementFondsComponent, { data }));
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
