import { type Routes } from '@angular/router';

const data = { displayNavbar: false, displayAct: false };
const loadComponent = async () => (await import('./en-cours/operations-en-cours.component')).OperationsEnCoursComponent;

export const operationsEnCoursRoutes: Routes = [
  { path: '', pathMatch: 'full', redirectTo: 'remboursement' },
  { path: 'remboursement', data: { ...data, genre: 'rachat' }, loadComponent },
  { path: 'modification-de-placement', data: { ...data, genre: 'arbitrage' }, loadComponent },
];
