import { type EffetOrdre, isJuste } from '../flux/effet';
import { getLatest } from '../utils/dates';

type Arrivee = NonNullable<EffetOrdre['arrivees']>[number];

const isPlace = ({ type }: Arrivee) => type === 'place' || type === 'garde';

/** Days that have no price are signed without an amount that leaves. */
const isSigne = ({ depart, arrivees }: EffetOrdre) => !!(depart ?? arrivees);

/**
 * The recorded effect, in the words in which it was signed: risk, locks, names and the amount of the income tax are told by no
 * operation. Where the record has a hole, all of it stays as it was signed.
 */
export function signer({ impots: _, ...lu }: EffetOrdre, signe: EffetOrdre): EffetOrdre {
  const { depart, arrivees = [] } = lu;
  if (signe.arrivees?.length && !arrivees.length) return signe;
  const dates = { ...signe.dates, ...lu.dates };
  if (!isSigne(signe)) return { ...signe, ...lu, dates };
  const { type, libelle = '', detail } = signe.depart ?? {};
  // The only fund was named once: so it is until its price has come.
  const [vente, autre] = depart?.ventes ?? [];
  const seule = !signe.depart?.ventes && vente && !autre && !vente.prix?.length ? vente : undefined;
  const effet = {
    ...signe,
    ...lu,
    depart: depart &&
      type && {
        ...depart,
        type,
        libelle,
        detail,
        echeances: signe.depart?.echeances,
        brut: undefined,
        notes: signe.depart?.notes,
        ...(seule && { ventes: undefined, parts: seule.parts, jour: seule.jour }),
      },
    detailFrais: undefined,
    arrivees: nommer(arrivees, signe.arrivees ?? []),
    dates,
  };
  return isJuste(effet) ? effet : signe;
}

/**
 * Each line under the name that was signed for its pocket; a contract names none, and keeps their order. Savings that fall due
 * can be locked again in the plan into which they also move: there the amount decides.
 */
function nommer(arrivees: readonly Arrivee[], signees: readonly Arrivee[]): Arrivee[] {
  const restantes = new Set(signees);
  return arrivees.map((arrivee) => {
    const isSienne = ({ type, idDispositif }: Arrivee) =>
      type === arrivee.type && (!arrivee.idDispositif || idDispositif === arrivee.idDispositif);
    const memes = signees.filter(isSienne);
    const possibles = memes.length || isPlace(arrivee) ? memes : signees.filter((signee) => !isPlace(signee));
    // A record may tell one line in two.
    const libres = possibles.filter((signee) => restantes.has(signee));
    const siennes = libres.length ? libres : possibles;
    const signee = siennes.find(({ montant }) => montant === arrivee.montant) ?? siennes.at(0);
    if (!signee) return arrivee;
    if (isPlace(signee)) restantes.delete(signee);
    const { montant, isEstime, fonds, type, libelle } = arrivee;
    // How it is paid was not known then.
    const paiement = signee.type === 'recu' && { type, libelle };
    // A piloted plan stands for its funds, which change by themselves: the last of their days is told.
    const jour = signee.jour && getLatest((fonds ?? []).map((fond) => fond.jour));
    // A record tells the euros of what was typed in percent.
    const getPart = (id: string) => signee.fonds?.find(({ idFonds }) => idFonds === id)?.part;
    const places = signee.fonds && fonds?.map((fond) => ({ ...fond, part: fond.part ?? getPart(fond.idFonds) }));
    return { ...signee, ...paiement, montant, isEstime, jour, fonds: places };
  });
}
