import { Component, computed, inject, signal, type TemplateRef, viewChild } from '@angular/core';
import { DemandesRequest, DemandesState, getDemandesParActivite } from '@app/core/demandes';
import { EntrepriseState, GetEntrepriseRequest } from '@app/core/entreprise';
import { type AdressePostale, IndividuRequest, IndividuState, lireCoordonnee } from '@app/core/individu';
import { PaysState } from '@app/core/parametre/pays.state';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { type Validation, ValidationDialogComponent } from '@app/shared/dialog/validation-dialog.component';
import { AddressComponent } from '@app/shared/identite/address.component';
import {
  ChangementCoordonneeComponent,
  type DemandeCoordonnee,
  type SuiteCoordonnee,
} from '@app/shared/identite/changement-coordonnee.component';
import { DemandeEnCoursComponent } from '@app/shared/identite/demande-en-cours.component';
import { TelephoneComponent } from '@app/shared/messages/telephone.component';
import { EnCoursProvider } from '@app/shared/operation/en-cours.provider';
import { CloneurPermDirective } from '@app/shared/page/cloneur-perm.directive';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { optionnel } from '@app/core/utils/optionnel';
import { Store } from '@ngxs/store';
import { forkJoin } from 'rxjs';
import { ChargeComponent } from '@app/shared/page/charge.component';
import { ChangementsService } from '../dossier/changements.service';
import { SuiteChangementComponent } from '../dossier/suite-changement.component';
import { getActions, toAdresse } from './adresse';
import { AdresseFormComponent, type SaisieAdresse } from './adresse-form.component';
import { ChequesEnRouteComponent } from './cheques-en-route.component';
import { type TelephoneFixe, TelephoneFixeComponent } from './telephone-fixe.component';
import { IndividuProvider } from '@app/core/individu/individu.provider';

const RENONCER: Validation = {
  title: 'ui.component.annulation_changement.titre',
  text: 'ui.component.annulation_operation.texte',
  confirm: 'ui.button.confirm',
};

/** Where the saver lives and can be reached, and every change of it. */
@Component({
  selector: 'app-profil-coordonnees-page',
  imports: [
    AddressComponent,
    ChargeComponent,
    ChequesEnRouteComponent,
    CloneurPermDirective,
    DemandeEnCoursComponent,
    FormatPipe,
    SuiteChangementComponent,
    TelephoneComponent,
    TradComponent,
  ],
  // The orders are asked for with the first new address.
  providers: [ChangementsService, EnCoursProvider],
  templateUrl: './coordonnees-page.component.html',
  styles: `
    section {
      align-content: start;
    }
    .valeur {
      overflow-wrap: anywhere;
      font-weight: 600;
    }
    .fixes li {
      align-items: center;
    }
  `,
  host: { class: 'colonne' },
})
export class CoordonneesPageComponent {
  private readonly store = inject(Store);
  private readonly dialogs = inject(Dialogs);
  protected readonly provider = inject(IndividuProvider);
  protected readonly changements = inject(ChangementsService);

  protected readonly individu = this.store.selectSignal(IndividuState.individu);
  private readonly entreprise = this.store.selectSignal(EntrepriseState.getEntrepriseIndividu);
  private readonly pays = this.store.selectSignal(PaysState.listPays);
  private readonly demandes = this.store.selectSignal(DemandesState.getDemandes);
  protected readonly demande = computed(() => getDemandesParActivite(this.demandes() ?? []).adresseIndividu);
  /** An employer that is not known closes nothing. */
  protected readonly actions = computed(() => {
    const entreprise = this.entreprise();
    const peutModifierAilleurs = !entreprise || !!entreprise.habilitationEntreprise.flagInternetModifAdr;
    return getActions(this.individu()?.adressePrincipaleDto, peutModifierAilleurs);
  });
  protected readonly peutChanger = computed(
    () => !this.demande() && (this.actions().modifier || this.actions().ajouter),
  );
  /** While a new one is being checked, nobody is asked about the old one. */
  protected readonly peutConfirmer = computed(() => !this.demande() && this.actions().confirmer);
  protected readonly coordonnees = computed(() =>
    (['email', 'mobile'] as const).map((quoi) => ({ quoi, ...lireCoordonnee(this.individu(), quoi) })),
  );
  /** Letters and codes go on to the former one. */
  protected readonly isUneEnAttente = computed(() => this.coordonnees().some(({ isEnAttente }) => isEnAttente));
  protected readonly fixes = computed(() => {
    const { telDomicile, telBureau } = this.individu()!.individuProfilDto;
    return [
      { type: 'domicile' as const, tel: telDomicile },
      { type: 'bureau' as const, tel: telBureau },
    ];
  });

  protected readonly saisie = signal<AdressePostale | undefined>(undefined);
  private readonly apercu = viewChild.required<TemplateRef<unknown>>('apercu');

  protected readonly load = () => this.store.dispatch(new IndividuRequest(true));
  /** An address can be changed while no other change of it is pending, and abroad where the employer allows it. */
  protected readonly loadAdresse = () =>
    forkJoin([
      this.store.dispatch(new DemandesRequest()),
      optionnel(this.store.dispatch(new GetEntrepriseRequest(this.individu()!.idEntreprise))),
    ]);

  constructor() {
    this.changements.tag('mes_coordonnees');
  }

  protected changerAdresse() {
    return this.changements.changer<SaisieAdresse>({
      nom: 'adresse_postale',
      formulaire: AdresseFormComponent,
      code: 'MAJ_COORD_POSTALE',
      preparer: ({ adresse, papiers: { idLotUpload } }) => this.provider.updateAdresse(toAdresse(adresse), idLotUpload),
      apercu: ({ adresse }) => {
        const paysIso3 = this.pays().find(({ country }) => country === adresse.pays)?.codeIso3;
        this.saisie.set({ ...toAdresse(adresse), paysIso3 });
        return this.apercu();
      },
    });
  }

  protected async changerCoordonnee(quoi: DemandeCoordonnee['quoi'], etape?: 'code') {
    this.changements.suite.set('');
    const data: DemandeCoordonnee = { quoi, etape };
    const suite = await this.dialogs.open<SuiteCoordonnee>(ChangementCoordonneeComponent, { data });
    if (suite) this.changements.suite.set(suite);
  }

  protected async renoncer(quoi: DemandeCoordonnee['quoi']) {
    const isSur = await this.dialogs.open<boolean, Validation>(ValidationDialogComponent, { data: RENONCER });
    if (!isSur) return;
    const abandon = this.provider.cancelOperation(quoi);
    if (await this.changements.appliquer(abandon, 'ui.component.mobile_confirm.garde'))
      this.changements.suite.set('annule');
  }

  protected async changerFixe(type: TelephoneFixe) {
    this.changements.suite.set('');
    this.changements.tag(`numero_${type}`, 'formulaire_modification');
    if (!(await this.dialogs.open<boolean, TelephoneFixe>(TelephoneFixeComponent, { data: type }))) return;
    this.changements.tag(`numero_${type}`, 'validation_demande');
    this.changements.suite.set('accepte');
  }
}
