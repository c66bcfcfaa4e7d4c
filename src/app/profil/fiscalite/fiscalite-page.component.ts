import { Component, computed, inject, signal } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { IndividuState } from '@app/core/individu';
import { OperationService } from '@app/core/operation';
import { isOuvert, OrganisationEnum, OrganisationRequest, OrganisationState } from '@app/core/organisation';
import { TemplateService } from '@app/core/template';
import { getAujourdhui } from '@app/core/utils/dates';
import { HelpTabsComponent } from '@app/shared/messages/help-tabs.component';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { DonneesFiscalesImpotsComponent } from '@app/shared/identite/fiscalite/donnees-fiscales-impots.component';
import { DonneesFiscalesProvider } from '@app/shared/identite/fiscalite/donnees-fiscales.provider';
import { TelechargementService } from '@app/shared/operation/telechargement.service';
import { CloneurPermDirective } from '@app/shared/page/cloneur-perm.directive';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { Store } from '@ngxs/store';
import { tap } from 'rxjs';
import { AttenteComponent } from '@app/shared/page/attente.component';
import { ChargeComponent } from '@app/shared/page/charge.component';
import { ChangementsService } from '../dossier/changements.service';
import { PaysFiscalFormComponent } from './pays-fiscal-form.component';
import { getReleves } from './releves';

const OFAC = OrganisationEnum.ACTIVATION_OFAC;

/** Where the saver pays taxes, and what goes on the tax return. */
@Component({
  selector: 'app-profil-donnees-fiscales-page',
  imports: [
    AttenteComponent,
    HelpTabsComponent,
    ChargeComponent,
    CloneurPermDirective,
    DonneesFiscalesImpotsComponent,
    FormatPipe,
    TradComponent,
  ],
  providers: [ChangementsService],
  templateUrl: './fiscalite-page.component.html',
  host: { class: 'colonne' },
})
export class FiscalitePageComponent {
  private readonly store = inject(Store);
  private readonly dialogs = inject(Dialogs);
  private readonly template = inject(TemplateService);
  private readonly operations = inject(OperationService);
  private readonly provider = inject(DonneesFiscalesProvider);
  private readonly changements = inject(ChangementsService);
  protected readonly telechargement = inject(TelechargementService);

  protected readonly individu = this.store.selectSignal(IndividuState.individu);
  protected readonly isContratSeul = this.store.selectSignal(IndividuState.isMono83);
  private readonly ofac = this.store.selectSignal(OrganisationState.getParamOrga(OFAC));
  protected readonly hasPays = computed(() => isOuvert(this.ofac()));
  protected readonly pays = computed(() => this.individu()?.individuFiscaliteDto?.codePaysFiscalDeclare);
  protected readonly residence = computed(() => {
    switch (this.individu()?.individuFiscaliteDto?.residenceFiscale) {
      case 'NRES':
      case 'RESCEE':
        return 'hors_france';
      case 'RESNS':
        return 'france_sans_prelevements';
      default:
        return 'france';
    }
  });
  /** Retirement plans have a page of their own. */
  protected readonly notices = computed(() => [
    ...(this.isContratSeul()
      ? []
      : [{ cle: 'introduction_fiscalites', famille: 'vek', lien: this.template.getAddress('fiscalite_pdf') }]),
    ...(this.individu()?.estIndividuPER
      ? [{ cle: 'introduction_fiscalites_per', famille: 'per', lien: this.template.getAddress('fiscalite_per_pdf') }]
      : []),
  ]);

  protected readonly annee = getAujourdhui().getUTCFullYear();
  /** The year whose amounts and statements are shown. */
  protected readonly anneeDeclaree = signal(this.annee - 1);
  /** Statements about a year come in the next one. */
  protected readonly evenements = rxResource({
    params: this.anneeDeclaree,
    stream: ({ params: annee }) =>
      this.operations.getEvenements({
        offset: 0,
        categoriePortail: 'DOC_FISC',
        statuts: 'TRAITE',
        gammes: 'Relevé unitaire',
        dtDebut: `01/01/${annee + 1}`,
        dtFin: `31/12/${annee + 1}`,
      }),
  });
  protected readonly releves = computed(() => (this.evenements.hasValue() ? getReleves(this.evenements.value()) : []));
  /** Payments of this year that are deducted from the income. */
  protected readonly versements = signal(0);

  protected readonly loadPays = () => this.store.dispatch(new OrganisationRequest(OFAC));

  protected readonly loadVersements = () =>
    this.provider
      .getOperationByYear(this.annee)
      .pipe(tap((operations) => this.versements.set(this.provider.getAmountVVDF(operations))));

  constructor() {
    this.changements.tag('mes_donnees_fiscales');
  }

  protected async changerPays() {
    this.changements.tag('pays', 'formulaire_modification');
    if (await this.dialogs.open<boolean>(PaysFiscalFormComponent, { data: this.pays() })) {
      this.changements.tag('pays', 'validation_demande');
    }
  }
}
