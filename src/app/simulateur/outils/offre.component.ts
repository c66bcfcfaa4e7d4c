import { Component, inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { ConfigState } from '@app/core/config';
import { DocumentsService } from '@app/core/documents/documents.service';
import { IndividuState } from '@app/core/individu';
import { getAujourdhui } from '@app/core/utils/dates';
import { format } from '@app/core/utils/format';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { type Validation, ValidationDialogComponent } from '@app/shared/dialog/validation-dialog.component';
import { ContenuComponent } from '@app/shared/texte/contenu.component';
import { environment } from '@env';
import { Store } from '@ngxs/store';
import { LexivoState } from '@vek/texts';
import { API_CONFIG } from '@vek/calls';
import { type Adhesion, AdhesionDialogComponent } from './adhesion-dialog.component';
import { type Partenaire } from './partenaires.service';
import { AppProvider } from '@app/core/app/app.provider';

const DEPART_ZELB: Validation = {
  title: 'mes-outils#ui.page.mes_outils.modal_zelb.titre',
  text: 'mes-outils#ui.page.mes_outils.modal_zelb.label_partenaire',
  accent: 'mes-outils#ui.page.mes_outils.modal_zelb.label_simulation',
  confirm: 'mes-outils#ui.button.simulation_zelb',
};

/** The offer of a partner: a page that the account keeper writes, whose buttons act by their ids. */
@Component({
  selector: 'app-offre',
  imports: [ContenuComponent],
  template: `<app-contenu [nom]="'offre-' + partenaire" [donnees]="donnees" (click)="agir($event)" />`,
})
export class OffreComponent {
  private readonly app = inject(AppProvider);
  private readonly store = inject(Store);
  private readonly dialogs = inject(Dialogs);
  private readonly documents = inject(DocumentsService);
  protected readonly partenaire: Partenaire = inject(ActivatedRoute).snapshot.data['partenaire'];

  private readonly lng = this.store.selectSnapshot(LexivoState.activeLng);
  private readonly individu = this.store.selectSnapshot(IndividuState.individu);
  private readonly adhesion: Adhesion = {
    adhesion: !!this.individu?.flagAdhesionAdi,
    codeAdhesion: this.individu?.codeOptionAdi ?? '',
    dateAdhesion: this.individu?.dateAdhesionAdi ?? '',
  };
  protected readonly donnees =
    this.partenaire === 'zelb'
      ? { pathIcon: environment.path.icon, dateToday: format(getAujourdhui(), 'date', this.lng) }
      : {
          pathIcon: environment.path.icon,
          cleanBackEndUrl: inject(API_CONFIG).url,
          langue: this.lng,
          infosAdhesion: this.adhesion,
          sliderOptions: { slidesPerView: 'auto', spaceBetween: 0, centeredSlides: true },
        };

  constructor() {
    this.app.setTc_vars({ name: `offre_${this.partenaire}`, level2: 5, chapter1: 'offres_partenaires' });
    if (this.partenaire === 'valdoren' && this.adhesion.adhesion) this.ouvrirAdhesion();
  }

  protected agir({ target }: Event) {
    switch ((target as Element).closest('button, a')?.id) {
      case 'simulation-zelb':
        return this.partirChezZelb();
      case 'open-modal-valdoren':
        return this.ouvrirAdhesion();
      case 'download-attestation':
        return this.documents.openAttestationPret().subscribe({ error: () => this.app.showSnackBar({}) });
    }
    return undefined;
  }

  private async partirChezZelb() {
    this.app.setTc_vars({ name: 'affichage', level2: 5, chapter1: 'pop_in', chapter2: 'modal_zelb' });
    if (!(await this.dialogs.open<boolean, Validation>(ValidationDialogComponent, { data: DEPART_ZELB }))) return;
    this.app.tag.click({
      name: 'continuer_vers_la_simulation',
      chapter1: 'pop_in',
      chapter2: 'modal_zelb',
      level2: '5',
      type: 'navigation',
    });
    this.app.navigateExternal(this.store.selectSnapshot(ConfigState.config)!.credconsoSimUrl);
  }

  private async ouvrirAdhesion() {
    const dateAdhesion = format(this.adhesion.dateAdhesion, 'date', this.lng) ?? '';
    const data = { ...this.adhesion, dateAdhesion };
    const entree = await this.dialogs.open<string, Adhesion>(AdhesionDialogComponent, { data });
    // Who comes back from the insurer finds the offer.
    if (entree) location.assign(entree);
  }
}
