import { type Routes } from '@angular/router';
import { type GenreOrdre } from '@app/core/operation/genres';

const data = (ordre: GenreOrdre, titre: 'rachat' | 'arbitrage') => ({
  ordre,
  title: `ui.component.operation_timeline.${titre}_titre_page`,
});
const loadComponent = async () => (await import('./en-cours/operations-en-cours.component')).OperationsEnCoursComponent;

export const operationsEnCoursRoutes: Routes = [
  { path: '', pathMatch: 'full', redirectTo: 'remboursement' },
  { path: 'remboursement', data: data('retrait', 'rachat'), loadComponent },
  { path: 'modification-de-placement', data: data('arbitrage', 'arbitrage'), loadComponent },
];
