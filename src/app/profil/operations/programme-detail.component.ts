import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject, signal } from '@angular/core';
import { getCompte } from '@app/core/individu/comptes';
import { toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router, RouterLink } from '@angular/router';
import { DispositifsState } from '@app/core/dispositifs';
import { EntrepriseState, GetEntrepriseRequest } from '@app/core/entreprise';
import { isEntreprisePayeuse } from '@app/core/entreprise/entreprise.model';
import { siFait } from '@app/core/envoi';
import { IndividuState } from '@app/core/individu';
import { getMinimumTotal, LimitesProgrammeService } from '@app/core/rachat';
import { optionnel } from '@app/core/utils/optionnel';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { type Validation, ValidationDialogComponent } from '@app/shared/dialog/validation-dialog.component';
import { IbanComponent } from '@app/shared/identite/iban/iban.component';
import { CloneurPermDirective } from '@app/shared/page/cloneur-perm.directive';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { ThemeDispositifPipe } from '@app/shared/texte/theme-dispositif.pipe';
import { Store } from '@ngxs/store';
import { type Periodicite } from '@vek/common';
import { map, of, tap } from 'rxjs';
import { ChargeComponent } from '@app/shared/page/charge.component';
import { ChangementsService } from '../dossier/changements.service';
import { SuiteChangementComponent } from '../dossier/suite-changement.component';
import { InconnusComponent } from '@app/shared/messages/inconnus.component';
import { CarteProgrammeComponent } from './carte-programme.component';
import { nommerPage } from './nommer-page';
import { getPlansProgramme, isAttendue, type OperationProgrammee, type TypeProgramme } from './programmes';
import { ProgrammesService } from './programmes.service';

const QUESTION = 'profil#ui.page.profil.operations_programmes.question_suppr';

/** The page of a scheduled payment or withdrawal: where it goes, who pays, and how to stop it. */
@Component({
  selector: 'app-profil-operations-detail',
  imports: [
    CarteProgrammeComponent,
    ChargeComponent,
    CloneurPermDirective,
    FormatPipe,
    IbanComponent,
    InconnusComponent,
    NgTemplateOutlet,
    RouterLink,
    SuiteChangementComponent,
    ThemeDispositifPipe,
    TradComponent,
  ],
  providers: [ChangementsService],
  templateUrl: './programme-detail.component.html',
  host: { class: 'colonne' },
})
export class ProgrammeDetailComponent {
  private readonly store = inject(Store);
  private readonly router = inject(Router);
  private readonly dialogs = inject(Dialogs);
  protected readonly service = inject(ProgrammesService);
  private readonly limites = inject(LimitesProgrammeService);
  private readonly format = inject(FormatPipe);
  protected readonly changements = inject(ChangementsService);

  private readonly route = inject(ActivatedRoute);
  private readonly params = toSignal(this.route.params, { requireSync: true });
  private readonly query = toSignal(this.route.queryParams, { requireSync: true });
  protected readonly idOp = computed<string>(() => this.params()['idOp']);
  /** Anything else than withdrawals means payments. */
  protected readonly type = computed<TypeProgramme>(() =>
    this.query()['type'] === 'retrait' ? 'retrait' : 'versement',
  );
  private readonly lue = signal<OperationProgrammee | undefined>(undefined);
  /** One of them may have replaced it. */
  protected readonly hasAutres = signal(false);
  protected readonly operation = computed(() => {
    const lue = this.lue();
    return lue && this.service.nommer(lue);
  });
  protected readonly inconnus = computed(() => {
    const operation = this.operation();
    return operation ? this.service.getInconnus([operation]) : [];
  });
  protected readonly isAttendue = isAttendue;
  private readonly tenus = this.store.selectSignal(DispositifsState.allDispositifs);
  protected readonly plans = computed(() =>
    getPlansProgramme(this.operation()?.versement?.vvpInstruction, this.tenus()),
  );
  private readonly entreprises = this.store.selectSignal(EntrepriseState.getAllEntreprises);
  protected readonly entreprise = computed(() =>
    this.entreprises().find(({ idEntreprise }) => idEntreprise === this.operation()?.versement?.idEntreprise),
  );
  protected readonly isEntreprisePayeuse = computed(() => isEntreprisePayeuse(this.entreprise()));
  private readonly individu = this.store.selectSignal(IndividuState.individu);
  /** Nothing is debited from an account that is not in force. */
  protected readonly compte = computed(() => {
    const compte = getCompte(this.individu(), 'PREL');
    return compte?.statut === 'Actif' ? compte : undefined;
  });

  constructor() {
    nommerPage(this.type, 'programme');
  }

  protected readonly load = () =>
    this.service.getAll(this.type()).pipe(
      tap((operations) => this.hasAutres.set(operations.length > 1)),
      map((operations) => operations.find(({ idOperation }) => idOperation === this.idOp())),
      tap((operation) => this.lue.set(operation)),
    );
  protected reessayer() {
    optionnel(this.load()).subscribe();
  }
  /** The employer's record says who pays. */
  protected readonly loadEntreprise = () => {
    const id = this.operation()?.versement?.idEntreprise;
    return id ? this.store.dispatch(new GetEntrepriseRequest(id)) : of(undefined);
  };

  protected async arreter(operation: OperationProgrammee) {
    const isRetrait = operation.type === 'retrait';
    const suffixe = isRetrait ? '_retrait' : '';
    // Beside another one there is nothing to begin again.
    const isSeul = isRetrait && !operation.retrait?.isPartage;
    const limites = isSeul && this.service.isRetraitOffert() ? this.limites.limites() : undefined;
    const minimum = limites && getMinimumTotal(limites, operation.codeFrequence as Periodicite);
    const isOffert = isRetrait ? this.service.isRetraitOffert() : this.service.isRenouvelable(operation);
    const data: Validation = {
      title: QUESTION + suffixe,
      text: `${QUESTION}_text${minimum ? '_retrait_minimum' : suffixe}`,
      interpolation: { montant: this.format.transform(minimum, 'amount') },
      suites: isOffert ? [] : [{ key: `${QUESTION}_ferme` }],
      confirm: `profil#ui.page.profil.operations_programmes.supprimer_${operation.type}`,
    };
    if (!(await this.dialogs.open<boolean, Validation>(ValidationDialogComponent, { data }))) return;
    // A payment that is not there any more was stopped, whatever the answer said.
    const isArrete = await this.changements.appliquer({
      envoyer: () => this.service.delete(operation),
      chercher: siFait(() => this.load().pipe(map((encore) => !encore))),
      lieu: `/profil/operations?type=${operation.type}`,
    });
    if (!isArrete) return;
    const queryParams = { type: operation.type };
    await this.router.navigate(['/profil/operations'], { queryParams, replaceUrl: true, info: operation });
  }
}
