import { isDeepStrictEqual } from 'node:util';
import type { ProfilPilotage } from '../../src/app/core/dispositifs/dispositifs.model.ts';
import type { Operation } from '../../src/app/core/operation/operation.model.ts';
import { fondsOf } from '../argent/fonds.ts';
import { type Cible, getCibles } from '../argent/pilotage.ts';
import { fondsOuverts, partager, round, somme, valeurOf } from '../argent/portefeuille.ts';
import type { Plan, Saver } from '../commun/saver.ts';
import { annuler, avoirsLibres, changerPilotage, isEnMouvement, Ordre, planOf } from './ordres.ts';

/**
 * Sells what a plan holds too much of, and buys what it lacks, less a price that is taken from the sales. Money keeps its due
 * date. What stands in a fund that is closed stays there. Nothing moves where no more than the price would be bought.
 */
export function reequilibrer(saver: Saver, idDispositif: string, cibles: readonly Cible[], prix = 0): Ordre {
  const ordre = new Ordre(saver);
  const ouverts = fondsOuverts(planOf(saver, idDispositif));
  const avoirs = avoirsLibres(saver, idDispositif).filter(({ idFonds }) => ouverts.includes(idFonds));
  const total = somme([valeurOf(avoirs), -prix]);
  const ids = [...new Set([...cibles, ...avoirs].map(({ idFonds }) => idFonds))];
  const voulus = partager(
    total,
    ids.map((idFonds) => cibles.find((cible) => cible.idFonds === idFonds)?.pourcentage ?? 0),
  );
  const ecarts = ids.map((idFonds, i) => {
    const tenus = avoirs.filter((avoir) => avoir.idFonds === idFonds);
    const decimals = fondsOf(idFonds).precisionParts || 4;
    const nbParts = somme(
      tenus.map((avoir) => avoir.nbParts),
      decimals,
    );
    const montant = valeurOf(tenus);
    const reste = somme([voulus[i], -montant]);
    return { idFonds, reste, nbParts: reste < 0 ? round((nbParts * -reste) / montant, decimals) : 0 };
  });
  const manques = ecarts.filter(({ reste }) => reste > 0);
  if (somme(manques.map(({ reste }) => reste)) <= prix) return ordre;
  const vendus = ecarts
    .filter(({ nbParts }) => nbParts)
    .flatMap(({ idFonds, nbParts }) => ordre.vendre({ idDispositif, idFonds, nbParts }));
  if (!vendus.length) return ordre;
  const poids = Object.fromEntries(manques.map(({ idFonds, reste }) => [idFonds, reste]));
  ordre.replacer(idDispositif, vendus, poids, prix);
  return ordre;
}

/**
 * The funds of a piloted plan follow its risk and its date, by a switch that takes the place of the last one; where that can't
 * be cancelled any more, it comes once that is done.
 */
export function piloter(saver: Saver, plan: Plan, apres: ProfilPilotage) {
  const { idDispositif } = plan;
  if (isDeepStrictEqual(plan.profilePilotageDto, apres)) return;
  const enCours = saver.operations?.find(
    ({ idOpeInd }) => saver.ordres?.[idOpeInd]?.pilotage?.idDispositif === idDispositif,
  );
  if (enCours?.operationAnnulable) annuler(saver, enCours);
  const avant = plan.profilePilotageDto;
  changerPilotage(saver, plan, apres);
  if (saver.ordres?.[enCours?.idOpeInd ?? '']) return;
  suivrePilotage(saver, plan, avant);
}

/** A switch brings the plan to the shares of its risk and its date. */
function suivrePilotage(saver: Saver, plan: Plan, avant?: ProfilPilotage, details: Partial<Operation> = {}) {
  const { idDispositif } = plan;
  const ordre = reequilibrer(saver, idDispositif, getCibles(plan));
  // Next to nothing stays where it is.
  if (!ordre.mouvements.length || ordre.mouvements.some(({ nbParts }) => !nbParts)) return;
  const { idOpeInd } = ordre.enregistrer({ type: 'ARB', codeLibelleComm: 'ARB', ...details });
  saver.ordres![idOpeInd].pilotage = { idDispositif, avant };
}

/** It comes by itself. To cancel it would give up, for a part of the money, a risk that all else follows already. */
const SEUL = { canalValidation: undefined, operationAnnulable: false };

/** What was under way when the risk or the date was chosen follows once it is there, or back. */
export function finirPilotages(saver: Saver) {
  for (const plan of saver.plans) {
    const { pilotageSuivi: avant, profilePilotageDto: apres } = plan;
    if (!avant || isEnMouvement(saver, [plan])) continue;
    plan.pilotageSuivi = undefined;
    if (!isDeepStrictEqual(avant, apres)) suivrePilotage(saver, plan, avant, SEUL);
  }
}
