import type { FastifyInstance } from 'fastify';
import type { DispositifEligible } from '../../src/app/arbitrage/arbitrage.model.ts';
import type { Compartiment } from '../../src/app/core/arbitrage-per/arbitrage-per.model.ts';
import type { Dispositif, PositionFonds } from '../../src/app/core/dispositifs/dispositifs.model.ts';
import type { Entreprise } from '../../src/app/core/entreprise/entreprise.model.ts';
import type { SalarieDto } from '../../src/app/core/entreprise/salaries.state.ts';
import type { Fond, FondVl } from '../../src/app/core/fonds/fonds.model.ts';
import type {
  IbanDto,
  Individu,
  IndividuProfilDto,
  IndividuUserDto,
} from '../../src/app/core/individu/individu.model.ts';
import type { Pack } from '../../src/app/core/juridique/juridique.model.ts';
import type { Instruction, Operation, OperationPer } from '../../src/app/core/operation/operation.model.ts';
import type {
  DispositifRachat,
  FondsEligible,
  OptionsPaiement,
  PositionsProgramme,
} from '../../src/app/core/rachat/rachat.model.ts';

const membres = <T>(...noms: (keyof T)[]) => noms;

/**
 * Members that answers may leave out, or give as null. The few that lead to a first use, and those that are optional in
 * one record and needed in another, are not among them.
 */
// prettier-ignore
const OPTIONNELS = new Set<PropertyKey>([
  ...membres<Individu>('civilite', 'codeLangue', 'dtNaissance', 'villeNaissance', 'codePaysNaissance', 'nationalite',
    'estIndividuPER', 'estIndividuRentier', 'oppositionVVAutorise', 'oppositionRachatAutorise',
    'oppositionArbitrageAutorise', 'estSoumisOfac', 'flagOfacValide', 'estNPAIIndividu', 'flagRetraiteJustifiee',
    'rachatProgrammeAgeLegal', 'statutPcoMif', 'priseEnChargeNiv2', 'priseEnChargeNiv3', 'idEntDivEp',
    'idEntDivEpAcces', 'flagWesave', 'flagProfilage', 'estVisionAgregeeActiveeEnt', 'loginVisionAgregee',
    'dtDerNewsLue', 'idAdressePrincipale', 'adressePrincipaleDto', 'ibanDto', 'individuFiscaliteDto',
    'organisationTCCPDto'),
  ...membres<IndividuProfilDto>('telDomicile', 'telBureau', 'abonnementReleveElectronique', 'codeQuestionnaire',
    'dateQuestionnaire'),
  ...membres<IndividuUserDto>('dtAvantDerConnexionUtilisateur'),
  ...membres<IbanDto>('mandatDto', 'updated'),
  ...membres<Dispositif>('ordreAffichageDispositif', 'sousTypeLegal', 'typeGestionnaire', 'mtBrutDivEp', 'naturePoche',
    'flagDeployePacte', 'pacte', 'dureeBlocage', 'typePilotage', 'profilePilotageDto', 'grillesPilotageDto',
    'flagDispositifVVautoriseC', 'flagDispositifSousAutorise', 'flagDispositifActif', 'flagVVE', 'flagVVP',
    'dtAccessEntVV', 'seuilSouscriptionParFonds', 'flagForcageOrdreFond', 'dispositifArt83',
    'codePocheEpargneRetraite'),
  ...membres<PositionFonds>('nature', 'mtPMV', 'precisionParts', 'ordreAffichage', 'SRRI', 'vlGarantie',
    'montantGaranti', 'periodiciteVlFonds', 'horizonPlacement', 'urlFicheFonds', 'idVideo',
    'performanceDtoList', 'positionSalarieFondsEchDto', 'vvautoriseC', 'flagINT', 'flagRSP', 'fondsVerrouille',
    'flagAbondableVV', 'flagAbondableINT', 'flagAbondableRSP', 'pourcentageDefautINT', 'pourcentageDefautRSP',
    'flagAlerteFondsVLActive', 'flagAlerteFondsReportActive', 'modeTraitementII', 'dateDebutTrtII', 'dateFinTrtII',
    'instrumentsDeclenchement', 'modeAdhesionDivEp', 'pourcentageSupport'),
  ...membres<Entreprise>('flagVVEInternet', 'flagVVPInternet', 'parametreAbondement', 'datePactisation',
    'parametrageVvp', 'codeFormulaireRente', 'flagGroupeTova'),
  ...membres<SalarieDto>('dtAccessVV', 'etablissementDto', 'contributionsEntrepriseModel'),
  ...membres<Operation>('instructions', 'datePrevReglementFCP', 'datePrevReglementCCB', 'frais', 'reglements',
    'referenceDS'),
  ...membres<Instruction>('dateDenouement'),
  ...membres<OperationPer>('versement'),
  ...membres<Pack>('flagNoNeedWeb'),
  ...membres<DispositifRachat>('idDispositifMaitre'),
  ...membres<FondsEligible>('flagOrdreConditionnel'),
  ...membres<OptionsPaiement>('cheque'),
  ...membres<PositionsProgramme>('dateProchainRachat'),
  ...membres<Fond>('periodiciteVl'),
  ...membres<FondVl>('dateProchaineVL'),
  ...membres<DispositifEligible>('libelleNaturePoche'),
  ...membres<Compartiment>('arbitrageHorizon', 'arbitrageEnCours', 'flagChgModeGestion'),
  ...membres<PositionsProgramme['dispositifs'][number]>('naturePocheDispositif'),
  // Answers that are a list.
  'alertes', 'demandes', 'dette', 'instructionsAbondement', 'operationsIndividuelles',
]);

/** For a saver whose record says so, answers have a hole wherever they may. */
export function makeHoles(app: FastifyInstance) {
  app.addHook('preSerialization', async (request, _reply, payload) => {
    const trous = request.saver?.trous;
    if (!trous) return payload;
    const hole = trous === 'null' ? null : undefined;
    return JSON.parse(JSON.stringify(payload, (name: string, value: unknown) => (OPTIONNELS.has(name) ? hole : value)));
  });
}
