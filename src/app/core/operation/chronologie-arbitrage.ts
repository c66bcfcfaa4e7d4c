import { getGestion } from '../dispositifs/plan';
import { type FondVl } from '../fonds/fonds.model';
import { getAVenir, getLatest, getPrixAttendu } from '../utils/dates';
import { getSomme } from '../utils/money';
import { type EtapeOperation, getEtapeDemande, getOrdreSeuil, isSeuilAttendu, TIMELINE } from './chronologie';
import { getGenre, isDejaSuivi } from './genres';
import { type Instruction, type Operation } from './operation.model';
import { isComptabilisee } from './etat';
import { getCotes, getPartsInstruction } from './reglements';

/** The timeline of a switch, or of a transfer between plans: parts are sold first; once that is settled, the new funds are bought. */
export function getEtapesArbitrage(operation: Operation, fondsVl: readonly FondVl[] = []): EtapeOperation[] {
  const { instructions = [], dateComptabilisation } = operation;
  const seuil = getOrdreSeuil(operation);
  const isFini = isComptabilisee(operation);
  const { ventes: sources, achats: cibles } = getCotes(instructions);
  const isExecute = (lignes: Instruction[]) =>
    isFini || (lignes.length > 0 && lignes.every(({ dateVlReel }) => !!dateVlReel));
  const vlOf = ({ idFonds }: Instruction) => fondsVl.find(({ fondsDto }) => fondsDto.id === idFonds);
  /** The price that the saver waits for has not been seen: no day can be told. */
  const isSansJour = isSeuilAttendu(operation);

  const [isVendu, isAchete] = [sources, cibles].map(isExecute);
  const [vendu, achete] = [sources, cibles].map((lignes) => getLatest(lignes.map(({ dateVlReel }) => dateVlReel)));
  const vente =
    isVendu || isSansJour
      ? undefined
      : getPrixAttendu(getLatest(sources.map((source) => source.dateVlExecution ?? vlOf(source)?.dateProchaineVL)));
  // The new funds have their own price day, once the money is there.
  const jourPrix = isSansJour
    ? undefined
    : getPrixAttendu(getLatest(cibles.map(({ dateVlExecution }) => dateVlExecution)));
  const reglement = sources.map(
    (source) => source.dateDenouement ?? (isVendu ? undefined : vlOf(source)?.dateDenouement),
  );
  const achat = isAchete || isSansJour ? undefined : getLatest([getAVenir(getLatest(reglement)), jourPrix]);
  const isUnSeul = new Set(sources.map(({ idDispositif, idFonds }) => `${idDispositif}/${idFonds}`)).size === 1;
  const prix = isUnSeul ? sources[0].vlReel : undefined;
  const cible = `${TIMELINE}souscription_cible`;
  const sorte = isDejaSuivi(operation) ? '_conseil' : getGenre(operation).isTransfert ? '_transfert' : '';
  const etapes: EtapeOperation[] = [
    getEtapeDemande(operation),
    {
      titre:
        isVendu && vendu
          ? { key: `${TIMELINE}rachat_part_ok_${prix ? 'mono' : 'multi'}_source`, date: vendu, prix }
          : { key: `${TIMELINE}rachat_part${vente ? '_estimee' : ''}`, date: vente },
      lignes: isVendu ? [] : getParts(sources),
      atteinte: isVendu,
      seuil: !!seuil,
      seuilPasse: !!seuil?.dateVlExecution,
    },
    {
      titre:
        isAchete && achete
          ? { key: `${cible}_ok`, date: achete }
          : isVendu && achat
            ? { key: `${cible}_${achat === jourPrix ? 'prix' : 'estimee'}`, date: achat }
            : { key: cible },
      lignes: !isVendu && achat ? [{ key: `${TIMELINE}date_estimee`, date: achat }] : [],
      atteinte: isAchete,
    },
    {
      titre: { key: `${TIMELINE}comptabilisation${sorte}` },
      lignes: isFini && dateComptabilisation ? [{ key: `${TIMELINE}date`, date: dateComptabilisation }] : [],
      atteinte: isFini,
    },
  ];
  return isDejaSuivi(operation) ? [etapes[0], etapes[3]] : etapes;
}

/** The parts that are sold. Of a piloted plan, its name stands in their place. */
function getParts(sources: Instruction[]) {
  const pilote = sources.find(({ modeDeGestion }) => getGestion(modeDeGestion) === 'pilote');
  if (pilote) return [{ key: `${TIMELINE}pilote`, reference: pilote.libelleDispositifMetier }];
  const parts = getSomme(sources.map(getPartsInstruction), 6);
  return parts ? [{ key: `${TIMELINE}nb_part`, parts }] : [];
}
