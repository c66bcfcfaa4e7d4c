import { inject } from '@angular/core';
import { type CanActivateFn, Router, type Routes } from '@angular/router';
import { DERNIERE, ETAPES, type EtapeQuestionnaire } from './questions';
import { isArrive, reprendre } from '../flux/gardes';
import { MONTAGE } from './montage';
import { QuestionnaireProvider } from './questionnaire.provider';

/**
 * A step opens once the questions are loaded, which takes the saver's consent, and those before it are answered. What
 * became of the answers tells the last one.
 */
const garde =
  ({ path }: EtapeQuestionnaire): CanActivateFn =>
  () => {
    const provider = inject(QuestionnaireProvider);
    const { depart, racine, fin } = inject(MONTAGE);
    const aller = (adresse: string) => inject(Router).parseUrl(adresse);
    if (provider.isEnregistre()) return aller(fin);
    if (provider.flux.isEnvoye()) return path === DERNIERE || aller(`${racine}/${DERNIERE}`);
    if (!provider.reponses().survey) return reprendre(provider.flux) ?? aller(depart);
    const manquante = provider.getManquante(path);
    return !manquante || aller(`${racine}/${manquante.path}`);
  };

/** The steps of the questionnaire. Who mounts them provides `MONTAGE`. */
export const etapesQuestionnaire: Routes = ETAPES.map((etape) => ({
  path: etape.path,
  canActivate: [garde(etape)],
  canDeactivate: [isArrive],
  data: { etape, title: 'ui.page.pagetitle.profil_epargnant' },
  loadComponent: async () => (await import('./etape-questionnaire.component')).EtapeQuestionnaireComponent,
}));
