import { type Routes } from '@angular/router';

const data = (genre: string) => ({ genre, title: `ui.component.operation_timeline.${genre}_titre_page` });
const loadComponent = async () => (await import('./en-cours/operations-en-cours.component')).OperationsEnCoursComponent;

export const operationsEnCoursRoutes: Routes = [
  { path: '', pathMatch: 'full', redirectTo: 'remboursement' },
  { path: 'remboursement', data: data('rachat'), loadComponent },
  { path: 'modification-de-placement', data: data('arbitrage'), loadComponent },
];
