import type { FastifyInstance } from 'fastify';

/**
 * Members that answers may leave out, or give as null. The few that lead to a first use, and those that are optional in
 * one record and needed in another, are not among them.
 */
const OPTIONNELS = new Set(
  `
  civilite codeLangue dtNaissance villeNaissance codePaysNaissance nationalite estIndividuPER estIndividuRentier
  oppositionVVAutorise oppositionRachatAutorise oppositionArbitrageAutorise estSoumisOfac flagOfacValide
  estNPAIIndividu flagRetraiteJustifiee rachatProgrammeAgeLegal statutPcoMif priseEnChargeNiv2 priseEnChargeNiv3
  idEntDivEp idEntDivEpAcces flagWesave flagProfilage estVisionAgregeeActiveeEnt loginVisionAgregee dtDerNewsLue
  idAdressePrincipale adressePrincipaleDto ibanDto individuFiscaliteDto organisationTCCPDto mandatDto updated
  telDomicile telBureau abonnementReleveElectronique codeQuestionnaire dateQuestionnaire dtAvantDerConnexionUtilisateur

  ordreAffichageDispositif sousTypeLegal typeGestionnaire mtBrutDivEp naturePoche flagDeployePacte pacte dureeBlocage
  typePilotage profilePilotageDto grillesPilotageDto flagDispositifVVautoriseC flagDispositifSousAutorise
  flagDispositifActif flagVVE flagVVP dtAccessEntVV seuilSouscriptionParFonds flagForcageOrdreFond dispositifArt83
  nature mtPMV precisionParts ordreAffichage SRRI vlGarantie montantGaranti periodiciteVlFonds horizonPlacement
  urlFicheFonds idVideo flagFondDomicilie performanceUnAn performanceCinqAns performanceCinqAnsCumul performanceDtoList
  positionSalarieFondsEchDto vvautoriseC flagINT flagRSP fondsVerrouille flagAbondableVV flagAbondableINT
  flagAbondableRSP pourcentageDefautINT pourcentageDefautRSP flagAlerteFondsVLActive flagAlerteFondsReportActive
  modeTraitementII dateDebutTrtII dateFinTrtII instrumentsDeclenchement modeAdhesionDivEp

  flagVVEInternet flagVVPInternet parametreAbondement datePactisation parametrageVvp codeFormulaireRente flagGroupeTova
  dtAccessVV etablissementDto contributionsEntrepriseModel

  instructionsAbondement versement instructions alertes demandes operationsIndividuelles flagNoNeedWeb
  ordreAffichage idDispositifMaitre flagOrdreConditionnel dette datePrevReglementFCP datePrevReglementCCB frais
  reglements referenceDS dateProchainRachat naturePocheDispositif cheque

  dateProchaineVL dateDenouement periodiciteVl libelleNaturePoche idFondsMaitre

  codePocheEpargneRetraite pourcentageSupport arbitrageHorizon arbitrageEnCours flagChgModeGestion
  `
    .trim()
    .split(/\s+/),
);

/** For a saver whose record says so, answers have a hole wherever they may. */
export function makeHoles(app: FastifyInstance) {
  app.addHook('preSerialization', async (request, _reply, payload) => {
    const trous = request.saver?.trous;
    if (!trous) return payload;
    const hole = trous === 'null' ? null : undefined;
    return JSON.parse(JSON.stringify(payload, (name: string, value: unknown) => (OPTIONNELS.has(name) ? hole : value)));
  });
}
