import { type Plan } from '../dispositifs/dispositifs.model';
import { type EffetOrdre } from '../flux/effet';
import { masquerIban } from '../utils/iban';
import { getReste, getSomme } from '../utils/money';
import { type Depart, JOURNAL, payerPar } from './effet';
import { getOrdrePer } from './genres';
import { isComptabilisee } from './etat';
import { type OperationPer, type SupportPer } from './operation.model';

/** The effect of an operation of a retirement contract, which names its funds only. */
export function getEffetPer(
  { infoContrat, versement, repartitionVersement, arbitrage }: OperationPer,
  plans: readonly Plan[] = [],
): EffetOrdre {
  const vendus = getFonds(arbitrage?.listeSupportDesinvestissement?.supports);
  const places = getFonds(
    arbitrage?.listeSupportInvestissement?.supports ??
      repartitionVersement?.listeSupport.supports.map(({ montantNetSupport, ...support }) => ({
        ...support,
        montantSupport: montantNetSupport,
      })),
  );
  // Of a switch that later payments follow.
  const parts = (arbitrage?.listeSupportInvestissement?.supports ?? []).flatMap(
    ({ nomSupport, pourcentageSupport: part }) =>
      part ? { idFonds: nomSupport, libelleFonds: nomSupport, montant: 0, part } : [],
  );
  const {
    montantVersementBrut,
    montantVersementNet: net,
    codeTypeVersement,
    codeModePaiement,
    mandat,
  } = versement ?? {};
  const isConnu = vendus.every((fonds) => fonds.montant);
  const montant = montantVersementBrut ?? (isConnu ? getSomme(vendus.map((fonds) => fonds.montant)) : 0);
  const type = arbitrage?.gestionFinanciere?.codeTypeArbitrage;
  const prochains = [`${JOURNAL}ins.prochains_versements`];
  const notes = type === 'PAR' ? prochains : undefined;
  const siens = plans.filter(({ numeroContratPER: numero }) => numero && numero === infoContrat?.numeroContrat);
  // What is paid in goes to the contract, as it was signed.
  const partie = arbitrage?.gestionFinanciere?.libelleCompartiment;
  const poche = siens.find(({ libelleDispositif }) => libelleDispositif === partie);
  const libelle = poche?.nomExact ?? siens.at(0)?.nom ?? infoContrat?.libelleProduit ?? '';
  const isDemande = !!getOrdrePer(codeTypeVersement ?? type);
  const depart: Depart = versement
    ? {
        // Only the saver's own payments are known to be so.
        type: getOrdrePer(codeTypeVersement) ? payerPar(codeModePaiement).type : 'apport',
        montant,
        libelle: masquerIban(mandat?.iban ?? ''),
      }
    : { type: 'vente', montant, libelle, ventes: vendus.map((fonds) => ({ ...fonds, libelle: fonds.libelleFonds })) };
  return {
    isFait: isComptabilisee({ statut: (versement ?? arbitrage)?.codeStatutDemande ?? '' }),
    depart: montant || vendus.length ? depart : undefined,
    frais: net === undefined ? undefined : getReste(montant, [net]),
    tauxFrais: versement?.tauxFraisVersement,
    arrivees:
      places.length || versement
        ? [
            { type: 'place', libelle, notes, montant: net ?? montant, fonds: places },
            ...(type === 'GES' && montant && parts.length
              ? [{ type: 'place' as const, libelle, notes: prochains, montant: 0, fonds: parts }]
              : []),
          ]
        : [],
    // Regular payments are stopped by phone: their page says so.
    ...(isDemande && !versement?.echeancier && { annulable: 'non' }),
  };
}

const getFonds = (supports: readonly SupportPer[] = []) =>
  supports.map(({ nomSupport, montantSupport = 0, nbPartsSupport = 0, pourcentageSupport: part }) => ({
    idFonds: nomSupport,
    libelleFonds: nomSupport,
    montant: montantSupport,
    parts: nbPartsSupport,
    part: montantSupport || nbPartsSupport ? undefined : part,
  }));
