import type { Operation } from '../../src/app/core/operation/operation.model.ts';
import { rendreAbondement } from '../argent/abondement.ts';
import { jour } from '../commun/jours.ts';
import { modifier } from '../commun/modifier.ts';
import { Refus } from '../commun/refus.ts';
import type { Saver } from '../commun/saver.ts';
import { noter } from '../courrier/journal.ts';
import { getLimite } from '../ordres/jours-ordre.ts';
import { liberer, operationOf } from '../ordres/ordres.ts';

const PRIMES: Operation['casDeGestion'][] = ['INT', 'RSP'];

export const isPrime = ({ casDeGestion }: Operation) => PRIMES.includes(casDeGestion);

/** A form in which the employer asks where money shall go. */
export const isBulletin = ({ casDeGestion }: Operation) => [...PRIMES, 'VVENT', 'ECHLEG'].includes(casDeGestion);

export const isOuvert = (bulletin: Operation) => (getLimite(bulletin) ?? '').slice(0, 10) >= jour();
/** What was answered holds from then on, or what holds without an answer. */
export const isEchu = (bulletin: Operation) => isBulletin(bulletin) && !!getLimite(bulletin) && !isOuvert(bulletin);

/** The form that an answer is for: refused too late, or once it was answered. Then `Ordre.repondre` records the answer. */
export function bulletinARemplir(saver: Saver, id: string): Operation {
  const bulletin = operationOf(saver, id);
  if (isBulletin(bulletin) && !isOuvert(bulletin))
    throw new Refus(422, 'La date limite est passée.', 'The deadline has passed.');
  if (!isBulletin(bulletin) || bulletin.statut !== 'EN_COURS')
    throw new Refus(422, 'Ce choix a déjà été fait.', 'This choice has already been made.');
  return bulletin;
}

/** Drops the answer given: the form waits for another. */
export function rouvrir(saver: Saver, bulletin: Operation) {
  if (!isBulletin(bulletin))
    throw new Refus(422, 'Ce choix ne peut pas être modifié.', 'This choice can no longer be changed.');
  if (!isOuvert(bulletin)) throw new Refus(422, 'La date limite est passée.', 'The deadline has passed.');
  if (['CPTA', 'OK'].includes(bulletin.statut))
    throw new Refus(409, 'Il est trop tard pour changer ce choix.', 'It is too late to change this choice.');
  liberer(saver, bulletin);
  rendreAbondement(saver, bulletin);
  if (bulletin.statut !== 'EN_COURS') noter(saver, bulletin, 'ANNULATION');
  const isEcheance = bulletin.casDeGestion === 'ECHLEG';
  modifier(bulletin, {
    statut: 'EN_COURS',
    operationAnnulable: false,
    datePrevReglementFCP: undefined,
    datePrevReglementCCB: undefined,
    montantBrutAbondement: undefined,
    montantNetAbondement: undefined,
    montantBrutReinvesti: undefined,
    montantBrutArbitre: undefined,
    montantBrutRegle: undefined,
    // The letter itself tells the amount of a bonus, and its day; others have those of their answer.
    ...(!isPrime(bulletin) && {
      datePrevComptaFCP: undefined,
      montantNet: undefined,
      cetNbJoursSaisi: undefined,
      cetNbJoursAbdSaisi: undefined,
    }),
    frais: [],
    reglements: [],
    // A maturity keeps what it offers.
    instructions: isEcheance
      ? bulletin.instructions?.map((offre) => ({
          ...offre,
          statut: 'EN_COURS',
          pourcentage: undefined,
          montantNet: undefined,
          dateVlExecution: undefined,
          dateDenouement: undefined,
        }))
      : [],
  });
}
