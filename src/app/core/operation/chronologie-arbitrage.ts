import { type FondVl } from '../fonds/fonds.model';
import { getLatest } from '../utils/dates';
import { getSomme } from '../utils/money';
import { type EtapeOperation, getEtapeDemande, getOrdreSeuil, isComptabilisee, TIMELINE } from './chronologie';
import { type Instruction, type Operation } from './operation.model';

/** Where a switch stands. */
export interface ArbitrageTimelineInfo {
  idOperation: string;
  /** A piloted plan moves as a whole: its name stands in place of the parts. */
  libellePilote?: string;
  nbPartSource: number;
  montantInitial: number;
  isOneSource: boolean;
  isSeuil: boolean;
  isSeuilValidated: boolean;
  isRachatPartOk: boolean;
  dateRachatPart?: string;
  valeurPartRachat?: number;
  dateRachatPartEstimee?: string;
  isSouscriptionCibleOk: boolean;
  dateSouscription?: string;
  dateSouscriptionEstimee?: string;
  oiCompta: boolean;
  dateCompta?: string;
  montantFinal?: number;
}

const isExecutee = (instructions: Instruction[]) =>
  !!instructions.length && instructions.every(({ dateVlReel }) => !!dateVlReel);

/** Parts are sold first; once that is settled, the new funds are bought. */
export function opArbitrageToTimeline(fondsVl: FondVl[] | undefined, operation: Operation): ArbitrageTimelineInfo {
  const instructions = operation.instructions ?? [];
  const sources = instructions.filter(({ indicateurArbitrage }) => indicateurArbitrage === 'Source');
  const cibles = instructions.filter(({ indicateurArbitrage }) => indicateurArbitrage === 'Cible');
  const vlOf = ({ idFonds }: Instruction) => fondsVl?.find(({ fondsDto }) => fondsDto.id === idFonds);
  const seuil = getOrdreSeuil(operation);
  const oiCompta = isComptabilisee(operation);
  const pilote = sources.find(({ modeDeGestion }) => modeDeGestion === 'Piloté');
  const isOneSource = new Set(sources.map(({ idDispositif, idFonds }) => `${idDispositif}/${idFonds}`)).size === 1;
  return {
    idOperation: operation.idOpeInd,
    libellePilote: pilote?.libelleDispositifMetier,
    nbPartSource: getSomme(
      sources.map(({ nombreDeParts }) => nombreDeParts),
      6,
    ),
    montantInitial: getSomme(
      sources.map(({ nombreDeParts = 0, derniereVl = 0 }) => getSomme([nombreDeParts * derniereVl])),
    ),
    isOneSource,
    isSeuil: !!seuil,
    isSeuilValidated: !!seuil?.dateVlExecution,
    isRachatPartOk: oiCompta || isExecutee(sources),
    dateRachatPart: getLatest(sources.map(({ dateVlReel }) => dateVlReel)),
    valeurPartRachat: isOneSource ? sources[0].vlReel : undefined,
    dateRachatPartEstimee: getLatest(sources.map((source) => source.dateVlExecution ?? vlOf(source)?.dateProchaineVL)),
    isSouscriptionCibleOk: oiCompta || isExecutee(cibles),
    dateSouscription: getLatest(cibles.map(({ dateVlReel }) => dateVlReel)),
    // The new funds have their own price day, once the money is there.
    dateSouscriptionEstimee: getLatest([
      ...sources.map((source) => source.dateDenouement ?? vlOf(source)?.dateDenouement),
      ...cibles.map(({ dateVlExecution }) => dateVlExecution),
    ]),
    oiCompta,
    dateCompta: operation.dateComptabilisation,
    montantFinal: operation.montantBrut,
  };
}

export function getEtapesArbitrage(operation: Operation, statut: ArbitrageTimelineInfo): EtapeOperation[] {
  /** The price that the saver waits for has not been seen: no day can be told. */
  const attendPrix = statut.isSeuil && !statut.isSeuilValidated;
  return [
    getEtapeDemande(operation),
    { ...getVente(statut, attendPrix), seuil: statut.isSeuil, seuilPasse: statut.isSeuilValidated },
    getAchat(statut, attendPrix),
    {
      titre: { key: `${TIMELINE}comptabilisation` },
      lignes: statut.oiCompta
        ? [
            ...(statut.dateCompta ? [{ key: `${TIMELINE}date`, date: statut.dateCompta }] : []),
            ...(statut.montantFinal ? [{ key: `${TIMELINE}mtbruteffectif_arb`, montant: statut.montantFinal }] : []),
          ]
        : [],
      atteinte: statut.oiCompta,
    },
  ];
}

function getVente(statut: ArbitrageTimelineInfo, attendPrix: boolean): EtapeOperation {
  const { isRachatPartOk: atteinte, dateRachatPart, valeurPartRachat, dateRachatPartEstimee } = statut;
  if (atteinte && dateRachatPart) {
    const source = statut.isOneSource && valeurPartRachat ? 'mono' : 'multi';
    const key = `${TIMELINE}rachat_part_ok_${source}_source`;
    return { titre: { key, date: dateRachatPart, montant: valeurPartRachat }, lignes: [], atteinte };
  }
  const isEstimee = !atteinte && !attendPrix && dateRachatPartEstimee;
  const titre = isEstimee
    ? { key: `${TIMELINE}rachat_part_estimee`, date: dateRachatPartEstimee }
    : { key: `${TIMELINE}rachat_part` };
  return { titre, lignes: [], atteinte };
}

function getAchat(statut: ArbitrageTimelineInfo, attendPrix: boolean): EtapeOperation {
  const { isSouscriptionCibleOk: atteinte, dateSouscription, dateSouscriptionEstimee } = statut;
  if (atteinte && dateSouscription) {
    return { titre: { key: `${TIMELINE}souscription_cible_ok`, date: dateSouscription }, lignes: [], atteinte };
  }
  const isEstimee = !atteinte && !attendPrix && dateSouscriptionEstimee;
  if (isEstimee && statut.isRachatPartOk) {
    const titre = { key: `${TIMELINE}souscription_cible_estimee`, date: dateSouscriptionEstimee };
    return { titre, lignes: [], atteinte };
  }
  const lignes = isEstimee ? [{ key: `${TIMELINE}date_estimee`, date: dateSouscriptionEstimee }] : [];
  return { titre: { key: `${TIMELINE}souscription_cible` }, lignes, atteinte };
}
