import { Component, computed, effect, inject, signal } from '@angular/core';
import { rxResource, takeUntilDestroyed, toObservable } from '@angular/core/rxjs-interop';
import { RouterLink } from '@angular/router';
import { getFondsActifs, getGain } from '../fonds-actifs';
import { apresPression } from '@app/core/app/en-place';
import { getTypePlan } from '@app/core/dispositifs/types';
import { getAujourdhui, getJour } from '@app/core/utils/dates';
import { isRetraitBloque } from '@app/core/operation/ordres-ouverts';
import { getMontantEnRoute } from '@app/core/operation/parts-demandees';
import { getSommeEntiere } from '@app/core/utils/money';
import { ChampDateDirective } from '@app/shared/champs/champ-date.directive';
import { DejaDemandeComponent } from '@app/shared/fonds/deja-demande.component';
import { PhraseRenteComponent } from '@app/shared/fonds/phrase-rente.component';
import { ArgentEnRouteProvider } from '@app/shared/operation/argent-en-route.provider';
import { EnCoursProvider } from '@app/shared/operation/en-cours.provider';
import { DejaVenduComponent } from '@app/shared/operation/deja-vendu.component';
import { MontantComponent } from '../montant.component';
import { OppositionComponent } from '@app/shared/messages/opposition.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { QuestionsFrequentesComponent } from '@app/shared/messages/questions-frequentes/questions-frequentes.component';
import { InconnusComponent } from '@app/shared/messages/inconnus.component';
import { SubnavComponent } from '@app/shared/page/subnav.component';
import { getDisponibilites } from '@app/core/dispositifs';
import { Store } from '@ngxs/store';
import { debounceTime } from 'rxjs';
import { HistoriqueComponent } from '../historique/historique.component';
import { SupportListComponent } from '../support-list/support-list.component';
import { getNature } from './nature';
import { getPartsDispositif, type PartDispositif } from './parts';
import { getTitreOrigines } from '../origines/origines';
import { AppProvider } from '@app/core/app/app.provider';
import { DispositifsProvider } from '../dispositif.provider';
import { isRegleDite } from '@app/core/versement/regles-abondement';
import { ProfilRisquePipe } from '@app/shared/fonds/profil-risque.pipe';

/** How long typing rests, in milliseconds, before the amounts of a day are asked for. */
const PAUSE = 700;

/** The page of a plan: its holdings, now or on an earlier day, and their history. */
@Component({
  selector: 'app-detail-dispositif',
  imports: [
    OppositionComponent,
    ProfilRisquePipe,
    ChampDateDirective,
    DejaDemandeComponent,
    DejaVenduComponent,
    FormatPipe,
    HistoriqueComponent,
    InconnusComponent,
    MontantComponent,
    PhraseRenteComponent,
    QuestionsFrequentesComponent,
    RouterLink,
    SubnavComponent,
    SupportListComponent,
    TradComponent,
  ],
  templateUrl: './detail-dispositif.component.html',
  styleUrl: './detail-dispositif.component.css',
  host: { class: 'colonne' },
})
export class DetailDispositifComponent {
  protected readonly provider = inject(DispositifsProvider);
  protected readonly carte = computed(() => this.provider.carte()!);
  protected readonly getTypePlan = getTypePlan;
  protected readonly getTitreOrigines = getTitreOrigines;
  protected readonly today = getJour(getAujourdhui());

  /** What stands in the field of the day. */
  protected readonly saisie = signal<string>(this.today);
  /** The day on which the plan is looked at. */
  protected readonly date = signal<string>(this.today);
  protected readonly dateInPresent = computed(() => this.date() === this.today);
  /** The plan as it was on an earlier day. */
  protected readonly carteAu = rxResource({
    params: () => (this.dateInPresent() ? undefined : { carte: this.carte(), date: this.date() }),
    stream: ({ params: { carte, date } }) => this.provider.getCarteAu(carte, date),
  });
  protected readonly detail = computed(() => {
    if (this.dateInPresent()) return this.carte();
    return this.carteAu.hasValue() ? this.carteAu.value() : undefined;
  });
  protected readonly parts = computed(() => getPartsDispositif(this.detail()?.listeDispositifsDto ?? []));
  protected readonly fondsActifs = computed(() => getFondsActifs(this.detail()?.listeDispositifsDto ?? []));
  protected readonly mtPmvGlobale = computed(() => getGain(this.fondsActifs()));
  protected readonly nature = computed(() => getNature(this.carte(), this.provider.individu()));
  protected readonly contrat = computed(() => this.carte().listeDispositifsDto.at(0));

  protected readonly ordres = inject(EnCoursProvider);
  private readonly argent = inject(ArgentEnRouteProvider);
  protected readonly demande = computed(() => this.argent.getDemande([this.carte()]));
  protected readonly disponible = computed(() =>
    getDisponibilites([this.carte()]).find(({ quand }) => quand === 'maintenant'),
  );
  protected readonly isOppose = inject(Store).selectSignal(isRetraitBloque);
  protected readonly enRoute = computed(() => this.argent.getVers([this.carte()]));
  protected readonly montantEnRoute = computed(() => getMontantEnRoute(this.enRoute()));
  protected readonly isContratEnRoute = computed(() => this.argent.isContratEnRoute([this.carte()]));
  protected readonly conseille = computed(() => this.argent.getConseille(this.carte()));
  /** Today with what is on its way here. */
  protected readonly montant = computed(() =>
    getSommeEntiere([this.detail()?.mtBrut, this.dateInPresent() ? this.montantEnRoute() : 0]),
  );

  /** Another plan may take its place under the same page. The card of one plan is made anew with each call that tells of it. */
  protected readonly offre = rxResource({
    params: () => this.carte().codeDispositifMetier,
    stream: () => this.provider.getFondsOfferts(this.carte()),
  });
  private readonly fondsOfferts = computed(() => (this.offre.hasValue() ? this.offre.value() : []));
  protected readonly isRegleDite = isRegleDite;
  /** Payments into one of its funds earn something from the employer. */
  protected readonly abondement = computed(() =>
    this.provider.getAbondement(this.fondsOfferts().some(({ flagAbondableVV }) => flagAbondableVV)),
  );
  /** On an earlier day the saver may have held one of them. */
  protected readonly fondsAutorisees = computed(() => {
    const held = new Set(this.fondsActifs().map(({ idFonds }) => idFonds));
    return this.detail() ? this.fondsOfferts().filter(({ idFonds }) => !held.has(idFonds)) : [];
  });

  constructor() {
    const app = inject(AppProvider);
    app.setTc_vars({ name: 'consultation_dispositif', chapter1: '', level2: 1 });
    effect(() => {
      // The last money of a plan can leave it while its page is open.
      const carte = this.provider.carte();
      if (carte) app.titre.set([carte.libelleCarte, carte.nomEntreprise].filter(Boolean).join(', '));
    });
    toObservable(this.saisie)
      .pipe(debounceTime(PAUSE), takeUntilDestroyed())
      .subscribe(() => this.showDate());
  }

  protected getIds = ({ plans }: PartDispositif) => plans.map(({ idDispositif }) => idDispositif).join();

  /** The year is typed digit by digit. */
  private showDate() {
    if (this.saisie() > '1900' && this.saisie() <= this.today) this.date.set(this.saisie());
  }

  /** A day that can't be shown gives way to the one whose amounts stand there. */
  protected leaveDate() {
    apresPression(() => {
      this.showDate();
      this.saisie.set(this.date());
    });
  }
}
