import { computed, inject, Injectable, signal } from '@angular/core';
import { isConseilOuvert } from '@app/core/operation/ordres-ouverts';
import { rxResource } from '@angular/core/rxjs-interop';
import {
  type Carte,
  DispositifsService,
  DispositifsState,
  GetProjetsDivepRequest,
  type HistoriquePositions,
  NewDispositifRequest,
} from '@app/core/dispositifs';
import { EntrepriseService, EntrepriseState, GetEntrepriseRequest } from '@app/core/entreprise';
import { isParti, SalarieContributionRequest, SalarieState } from '@app/core/entreprise/salaries.state';
import { IndividuState } from '@app/core/individu';
import { getFamilleAffichee } from '@app/core/dispositifs/types';
import { getAbondement } from '@app/core/versement/regles-abondement';
import { optionnels } from '@app/core/utils/optionnel';
import { Store } from '@ngxs/store';
import { map, type Observable, of, tap } from 'rxjs';

const getIdEntreprise = (carte?: Pick<Carte, 'listeDispositifsDto'>) =>
  carte?.listeDispositifsDto.find(({ idEntreprise }) => idEntreprise)?.idEntreprise;

/** The plan that is open, and what its screens ask for. */
@Injectable()
export class DispositifsProvider {
  private readonly store = inject(Store);
  private readonly dispositifs = inject(DispositifsService);
  private readonly entreprises = inject(EntrepriseService);

  /** The business code in the address. */
  readonly code = signal('');
  /** As the frame knows them, with the orders. Absent while no plans are loaded. */
  readonly cartes = signal<Carte[] | undefined>(undefined);
  readonly carte = computed(() => this.cartes()?.find((carte) => carte.codeDispositifMetier === this.code()));
  /** What stands beneath the name of one of its funds, or parts: the plan, unless that name says it, and its employer. */
  situer(nom = ''): string {
    const { libelleCarte, nomEntreprise } = this.carte()!;
    return nom.includes(libelleCarte) ? nomEntreprise : `${libelleCarte}, ${nomEntreprise}`;
  }
  readonly famille = computed(() => getFamilleAffichee(this.carte()));
  /** The saver's employer, whose switches hold for all plans. */
  private readonly entreprise = this.store.selectSignal(EntrepriseState.getEntrepriseIndividu);
  readonly habilitations = computed(() => this.entreprise()?.habilitationEntreprise ?? {});
  private readonly plans = this.store.selectSignal(DispositifsState.allDispositifs);
  /** Balance histories by card and duration: none is known of plans that were loaded anew, or of another saver's. */
  private readonly historiques = computed(() => {
    this.plans();
    return new Map<string, HistoriquePositions>();
  });
  readonly individu = this.store.selectSignal(IndividuState.individu);
  private readonly employeurs = this.store.selectSignal(EntrepriseState.getAllEntreprises);
  /** The employer of this plan, who may add to payments. */
  readonly employeur = computed(() => {
    const id = getIdEntreprise(this.carte());
    return this.employeurs().find(({ idEntreprise }) => idEntreprise === id);
  });
  /** Advice can begin here: none runs yet. */
  readonly isConseillable = computed(() => {
    const carte = this.carte();
    const isOffert = !!carte?.statutDivep && !carte.statutProjet;
    return isOffert && isConseilOuvert(false, this.individu(), this.entreprise());
  });
  /** Funds are listed with their gains, but not those of a contract. */
  readonly isGainMontre = computed(() => !!this.habilitations().flagInternetPval && !this.carte()?.isContrat);
  private readonly emplois = this.store.selectSignal(SalarieState.salarieDto);
  /** Advice, employers, and the work there: the pages stand without them, and say so. */
  private readonly autour = rxResource({
    params: () => [...new Set([this.individu()?.idEntreprise, getIdEntreprise(this.carte())])].join(),
    stream: ({ params }) => {
      const employeurs = params.split(',').filter(Boolean);
      const demandes = [
        new GetProjetsDivepRequest(),
        new SalarieContributionRequest(),
        ...employeurs.map((id) => new GetEntrepriseRequest(id)),
      ];
      return optionnels(demandes.map((une) => this.store.dispatch(une)));
    },
  });
  readonly inconnus = computed(() =>
    this.autour.hasValue() && !this.autour.value() ? ['ui.component.inconnus.partie'] : [],
  );
  reessayer() {
    this.autour.reload();
  }
  readonly flagGroupeTova = computed(() => !!this.entreprise()?.flagGroupeTova);

  load(): Observable<unknown> {
    return this.store.dispatch(new NewDispositifRequest());
  }

  /** The balance over some months, asked for once. */
  getHistorique({ codeDispositifMetier, listeDispositifsDto }: Carte, duree: number): Observable<HistoriquePositions> {
    const historiques = this.historiques();
    const cle = `${codeDispositifMetier}-${duree}`;
    const connu = historiques.get(cle);
    if (connu) return of(connu);
    const ids = listeDispositifsDto.map(({ idDispositif }) => idDispositif);
    return this.dispositifs
      .getHistoriquePositionsParDispositif(ids, duree)
      .pipe(tap((historique) => historiques.set(cle, historique)));
  }

  /** The card as it was on a day (yyyy-MM-dd): empty when the saver had nothing there yet. */
  getCarteAu(carte: Carte, date: string): Observable<Carte> {
    const individu = this.store.selectSnapshot(IndividuState.individu);
    const idEntDivEp = individu?.idEntDivEp || individu?.idEntDivEpAcces;
    const vide = { ...carte, listeDispositifsDto: [], mtBrut: 0, mtBrutDispo: 0, mtBrutDivep: 0 };
    return this.dispositifs
      .getCartesByDate({ idEntDivEp, date })
      .pipe(map((cartes) => cartes.find((c) => c.codeDispositifMetier === carte.codeDispositifMetier) ?? vide));
  }

  private readonly emploi = computed(() => {
    const id = getIdEntreprise(this.carte());
    return this.emplois()?.find(({ idEntreprise }) => idEntreprise === id);
  });
  /** The saver has left the employer of this plan, who paid its fees until then. */
  readonly isParti = computed(() => {
    const emploi = this.emploi();
    return !!emploi && isParti(emploi) && !this.carte()?.isContrat;
  });

  /** What the employer adds where something can be earned: nothing as long as it can't be told. */
  getAbondement(isAbondable: boolean) {
    const entreprise = this.emplois() ? this.employeur() : undefined;
    return getAbondement({ entreprise, emploi: entreprise && this.emploi(), isAbondable });
  }

  /** The funds that the plan offers, held or not. */
  getFondsOfferts({ codeDispositifMetier, listeDispositifsDto }: Carte) {
    const idEntreprise = getIdEntreprise({ listeDispositifsDto });
    if (!idEntreprise) return of([]);
    return this.entreprises
      .getFondsOfferts(idEntreprise, codeDispositifMetier, { statut: 'Actif', typeBO: 'VV' })
      .pipe(map((fonds) => [...new Map(fonds.map((fond) => [fond.idFonds, fond])).values()]));
  }
}
