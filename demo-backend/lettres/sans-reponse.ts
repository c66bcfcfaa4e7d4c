import type { ChoixPrime } from '../../src/app/core/operation/lettres.ts';
import type { Operation } from '../../src/app/core/operation/operation.model.ts';
import { choisirRisque } from '../argent/pilotage.ts';
import { defautOf } from '../argent/portefeuille.ts';
import { modifier } from '../commun/modifier.ts';
import type { Saver } from '../commun/saver.ts';
import { noter } from '../courrier/journal.ts';
import { partir } from '../ordres/jours-ordre.ts';
import { planOf } from '../ordres/ordres.ts';
import { compteOf } from '../ordres/rachats.ts';
import { lireBulletin, placerEcheance, placerPrime } from './reponses-bulletins.ts';

/** What holds for a letter whose deadline has passed without an answer. */
export function appliquerDefaut(saver: Saver, bulletin: Operation) {
  const { casDeGestion, montantNet = 0, idEnt, instructions = [], operationCollective } = bulletin;
  modifier(bulletin, lireBulletin(saver, bulletin));
  // All of the money has left meanwhile.
  if (bulletin.statut === 'ANNULE') return;
  // Nobody has asked for it.
  bulletin.canalValidation = 'DEFAUT';
  if (casDeGestion === 'VVENT') {
    // The days stay where they are.
    bulletin.statut = 'ANNULE';
    noter(saver, bulletin, 'DEMANDE');
    return;
  }
  if (casDeGestion === 'ECHLEG') {
    if (operationCollective?.optionDefautEcheanceLegale !== 'REMB') {
      bulletin.statut = 'OK';
      noter(saver, bulletin, 'DEMANDE');
      return;
    }
    const paye = instructions.find(({ type }) => type === 'RACH_TIT')?.idInstruction ?? '';
    placerEcheance(saver, bulletin, {
      instructions: [{ idInstruction: paye, pourcentage: 100 }],
      pourcentageDefaut: 0,
    });
  } else {
    const defaut = defautOf(saver.plans, idEnt, casDeGestion === 'RSP' ? 'RSP' : 'INT');
    if (defaut) choisirRisque(planOf(saver, defaut.idDispositif));
    // An annuity may have closed the only plan that took it.
    const choix: ChoixPrime = defaut
      ? { instructions: [{ ...defaut, valeur: montantNet }] }
      : { instructions: [], reglement: { type: compteOf(saver) ? 'VIROUT' : 'CHQOUT', montant: montantNet } };
    placerPrime(saver, bulletin, choix);
  }
  partir(saver, bulletin);
}
