import { type Tirer } from '../flux/prevision.testing';
import { getArrondis, getRepartition, getReste, getSomme } from '../utils/money';
import { type Frais, type Instruction, type Operation, type Reglement } from './operation.model';

/** An operation with only what a test is about. */
export const uneOperation = (changes: Partial<Operation> = {}): Operation => ({
  idOpeInd: '1',
  idEnt: '501',
  type: 'SOUS',
  statut: 'VALIDE',
  codeLibelleComm: 'VV',
  dateDeLaDemande: '2026-03-20',
  ...changes,
});

export const uneInstruction = (changes: Partial<Instruction> = {}): Instruction => ({
  idInstruction: '11',
  idOpeInd: '1',
  type: 'ARB',
  statut: 'VALIDE',
  idDispositif: '7',
  nomDispositif: 'PEE',
  libelleDispositifMetier: 'PEE',
  typeDispositif: 'PEE',
  modeDeGestion: 'Libre',
  idFonds: '101',
  nomFonds: 'Monétaire',
  ...changes,
});

const paye = (type: Reglement['type'], montant: number): Reglement => ({ type, montant, nomBeneficiaire: 'Camille' });
const frais = (montantTTC: number): Frais => ({ nomProduit: 'CHEQUE', type: 'FRAIS', montantTTC });
const taxes = (montantTTC: number): Frais => ({ nomProduit: 'PS', type: 'TAXES', montantTTC });
const cents = (tirer: Tirer, max: number) => tirer(max * 100) / 100;
/** Money in one to four funds of one or two plans. */
function lignes(tirer: Tirer, montant: number, changes: Partial<Instruction> = {}): Instruction[] {
  const parts = getRepartition(
    montant,
    Array.from({ length: 1 + tirer(4) }, () => 1 + tirer(9)),
  );
  return parts
    .filter((part) => part > 0)
    .map((montantNet, i) => {
      const idDispositif = String(1 + tirer(2));
      const nomDispositif = `Plan ${idDispositif}`;
      const plan = { idDispositif, nomDispositif, libelleDispositifMetier: nomDispositif };
      return uneInstruction({ ...plan, idFonds: String(i % 3), montantNet, nombreDeParts: montantNet / 7, ...changes });
    });
}

/** Each kind of operation, as it is recorded whatever its figures are. */
export const GENRES: Record<string, (tirer: Tirer, montant: number) => Partial<Operation>> = {
  'a payment': (tirer, montant) => {
    const cout = tirer(2) ? cents(tirer, 1) : 0;
    const [brut, net] = tirer(2) ? [300, getReste(300, [29.1])] : [0, 0];
    return {
      montantBrut: montant,
      montantNet: getReste(montant, [cout]),
      montantBrutAbondement: brut,
      montantNetAbondement: net,
      frais: [frais(cout), taxes(getReste(brut, [net]))],
      reglements: [paye((['PRELEV', 'CHQIN', 'CBQIN'] as const)[tirer(3)], montant)],
      instructions: [
        ...lignes(tirer, getReste(montant, [cout])),
        ...(net ? lignes(tirer, net, { origineAvoirs: 'ABD' }) : []),
      ],
    };
  },
  'a withdrawal': (tirer, montant) => {
    const [cout, levees] = [cents(tirer, 1), cents(tirer, 1)];
    const net = getReste(montant, [cout, levees]);
    const dette = Math.min(net, tirer(2) ? cents(tirer, 5) : 0);
    const employeur = tirer(3) ? 0 : getReste(net, [dette, 1]);
    const reste = getReste(net, [dette, employeur]);
    return {
      type: 'RACH_AE',
      typeAvoirs: 'DISPO',
      casDeGestion: 'PARTIEL',
      montantBrut: montant,
      ...(tirer(2) ? { montantNet: net } : { montantNetEstime: net }),
      frais: [frais(cout), taxes(levees)],
      reglements: [paye('CREANCE', dette), paye('ENTPAY', employeur), paye('VIROUT', reste)].filter(
        (reglement) => reglement.montant,
      ),
      instructions: lignes(tirer, montant),
    };
  },
  'a switch': (tirer, montant) => {
    const cout = tirer(2) ? cents(tirer, 1) : 0;
    // Once given by the employer.
    const part = tirer(2) ? cents(tirer, 3) : 0;
    return {
      type: 'ARB',
      montantBrut: getReste(montant, [part]),
      montantNet: getReste(montant, [part, cout]),
      montantBrutAbondement: part,
      montantNetAbondement: part,
      frais: cout ? [frais(cout)] : undefined,
      instructions: [
        ...lignes(tirer, getReste(montant, [part]), { indicateurArbitrage: 'Source' }),
        uneInstruction({ indicateurArbitrage: 'Source', montantAbondementNet: part }),
        ...lignes(tirer, getReste(montant, [cout]), { indicateurArbitrage: 'Cible' }),
      ],
    };
  },
  'a bonus': (tirer, montant) => {
    const recu = cents(tirer, 5);
    const [levees, ajout] = [cents(tirer, 9), 50];
    return {
      casDeGestion: 'INT',
      montantBrut: getSomme([montant, levees]),
      montantNet: montant,
      montantBrutAbondement: ajout,
      montantNetAbondement: getReste(ajout, [4.85]),
      frais: [taxes(getSomme([levees, 4.85]))],
      reglements: recu ? [paye('VIROUT', recu)] : [],
      instructions: [
        ...lignes(tirer, getReste(montant, [recu])),
        ...lignes(tirer, getReste(ajout, [4.85]), { origineAvoirs: 'ABD' }),
      ],
    };
  },
  'money that falls due': (tirer, montant) => {
    const [recu, garde] = [cents(tirer, 3), cents(tirer, 3)];
    const levees = tirer(2) ? getReste(recu, [getArrondis(recu * 0.9, 2)]) : 0;
    return {
      type: 'ECHLEG',
      casDeGestion: 'ECHLEG',
      specifiqueEcheanceLegale: {
        montantSource: montant,
        nbPartsSource: 3,
        asRachat: true,
        asReblocage: true,
        asArbitrage: true,
      },
      frais: [taxes(levees)],
      reglements: recu ? [paye('CHQOUT', getReste(recu, [levees]))] : [],
      instructions: [
        ...lignes(tirer, getReste(montant, [recu, garde]), { type: 'REINV', indicateurArbitrage: 'Cible' }),
        uneInstruction({ type: 'RACH_TIT', montantNet: recu }),
      ],
    };
  },
};
