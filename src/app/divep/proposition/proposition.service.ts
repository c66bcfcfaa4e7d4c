import { inject, Injectable } from '@angular/core';
import { type Plan, type PositionFonds } from '@app/core/dispositifs';
import { type CarteConseil, type DemandeRepartition, DivepService, type Projection } from '@app/core/divep';
import { EntrepriseService } from '@app/core/entreprise';
import { IndividuState } from '@app/core/individu';
import { getArrondis, getSomme } from '@app/core/utils/money';
import { optionnel } from '@app/core/utils/optionnel';
import { Store } from '@ngxs/store';
import { LexivoState } from '@vek/texts';
import { forkJoin, map, type Observable, of, switchMap } from 'rxjs';
import { getFondsConcernes, getFrais, getPlacementsConseil, getPositions, type Proposition } from './proposition';

const moyenne = (valeurs: number[]) => getArrondis(valeurs.reduce((a, b) => a + b, 0) / valeurs.length, 6);

/** Works out the proposal for a project, from the present holdings. */
@Injectable({ providedIn: 'root' })
export class PropositionService {
  private readonly store = inject(Store);
  private readonly service = inject(DivepService);
  private readonly entreprises = inject(EntrepriseService);

  load(carte: CarteConseil, plans: readonly Plan[], demande: DemandeRepartition): Observable<Proposition> {
    const { id } = this.store.selectSnapshot(IndividuState.individu)!;
    return forkJoin({
      positions: this.loadPositions(carte, plans),
      cible: this.service.getRepartitionCible(demande),
      // Advice goes on without them.
      facture: optionnel(this.service.getFraisTenue(id, carte.idEntreprise)),
    }).pipe(
      switchMap(({ positions, cible: { repartitionCible: cibles, fraisGestionProrate }, facture }) => {
        const { offerts, conseillees, restantes, montant } = positions;
        return this.service.getFondsDetailles(getFondsConcernes(conseillees, cibles)).pipe(
          map((details): Proposition => ({
            montant,
            cibles,
            details,
            restantes,
            placements: getPlacementsConseil(conseillees, cibles, [...details, ...offerts]).map((placement) => ({
              ...offerts.find(({ idFonds }) => String(idFonds) === placement.idFonds),
              ...placement,
              idDispositif: carte.idDispositif,
            })),
            frais: getFrais(montant, getTotalEmployeur(carte, plans), facture, fraisGestionProrate),
          })),
        );
      }),
    );
  }

  /** The holdings of a card: those that advice may move, in euros as well, and those that stay. */
  loadPositions(carte: CarteConseil, plans: readonly Plan[]) {
    const tenues = plans
      .filter((plan) => plan.codeDispositifMetier === carte.codeDispositifMetier)
      .flatMap(({ positionsSalarieFondsDto }) => positionsSalarieFondsDto);
    return this.loadOfferts(carte).pipe(
      map((offerts) => {
        const positions = getPositions(tenues, offerts);
        return { ...positions, offerts, montant: getSomme(positions.conseillees.map(({ mtBrut }) => mtBrut)) };
      }),
    );
  }

  /** The funds that the employer has in this plan: money also moves inside one that is closed. */
  private loadOfferts({ idEntreprise, codeDispositifMetier }: CarteConseil): Observable<PositionFonds[]> {
    const codeLangueIso2 = this.store.selectSnapshot(LexivoState.languageCode);
    return this.entreprises.getFondsOfferts(idEntreprise, codeDispositifMetier, { codeLangueIso2 });
  }

  /** The possible value of the money, month by month; nothing when that can't be told. */
  loadProjection({ cibles, montant }: Proposition, horizon: number): Observable<Projection['serie']> {
    const hypotheses = {
      rendement: moyenne(cibles.map(({ rendement }) => rendement)),
      volatilite: moyenne(cibles.map(({ volatilite }) => volatilite)),
    };
    if (!Object.values(hypotheses).every(Number.isFinite)) return of([]);
    return this.service.getProjection(hypotheses, montant, Math.round(horizon * 12));
  }
}

const getTotalEmployeur = ({ idEntreprise }: CarteConseil, plans: readonly Plan[]) =>
  getSomme(plans.filter((plan) => plan.idEntreprise === idEntreprise && !plan.isContrat).map(({ mtBrut }) => mtBrut));
