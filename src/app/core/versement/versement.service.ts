import { HttpClient } from '@angular/common/http';
import { type Periodicite } from '@vek/common';
import { inject, Injectable } from '@angular/core';
import { type Observable } from 'rxjs';
import { API_CONFIG, path, toList } from '@vek/calls';
import { type Plan, type PositionFonds } from '../dispositifs/dispositifs.model';
import { prendArgent } from '../fonds/fonds-offerts';
import { type Operation } from '../operation/operation.model';

export type ModeReglement = 'CBQIN' | 'CHQIN' | 'PRELEV';

/** A payment into savings plans, asked for its fees, then sent. */
export interface Versement {
  /** The saver's id, twice. */
  idInd: string;
  idUser: string;
  idEnt: string;
  valType: 'montant';
  /** Empty when the fees are asked for. */
  typeReglement: '' | ModeReglement;
  /** Debited amount, before fees. The lines add up to it. */
  montant: number;
  instructions: LigneVersement[];
  /** For one that comes back. */
  codeFrequence?: Periodicite;
}

export interface LigneVersement {
  idDispositif: string;
  idFonds: string;
  valeur: number;
}

/** The created payment; its id opens the card form. */
export interface VersementCree {
  idOpeInd: string;
  statut: string;
  idEnt: string;
  /** The request that holds the slip of a cheque. */
  idDS?: string;
  dateProchainInvestissement?: string;
  instructions?: { dateVlExecution?: string }[];
}

export interface VersementProgramme {
  /** The reference of the payment that started it. */
  idOperation: string;
  idDispositif: string;
  idEntreprise?: string;
  /** Debited each time. */
  montantNet: number;
  codeFrequence?: string;
  dateProchainInvestissement: string;
  vvpInstruction?: {
    idDispositif: string;
    titreDuDispositif: string;
    libelleDispositifMetier: string;
    typeDeDispositif: string;
    modeGestionDispositif: string;
    naturePoche?: string;
    nomFonds: string;
    /** Invested each time. */
    montantNet: number;
  }[];
}

/** The plans that each one goes into. */
export const getPlansVerses = ({ idDispositif, vvpInstruction }: VersementProgramme) => [
  idDispositif,
  ...(vvpInstruction ?? []).map((ligne) => ligne.idDispositif),
];

/** One that doesn't name its employer has that of its plan. */
export const getEmployeurVerse = ({ idDispositif, idEntreprise }: VersementProgramme, plans: readonly Plan[] = []) =>
  idEntreprise ?? plans.find((plan) => plan.idDispositif === idDispositif)?.idEntreprise;

/** What one of its plans, or a fund there, takes no more is not debited, until all of them are open again. */
export const isSuspendu = (programme: VersementProgramme, plans: readonly Plan[]) =>
  plans.some(({ idDispositif, flagDispositifSousAutorise, positionsSalarieFondsDto: tenus }) => {
    if (!getPlansVerses(programme).includes(idDispositif)) return false;
    const noms = (programme.vvpInstruction ?? []).flatMap((ligne) =>
      ligne.idDispositif === idDispositif ? ligne.nomFonds : [],
    );
    const isFerme = (fonds: PositionFonds) => !prendArgent({ ...fonds, vvautoriseC: fonds.vvautoriseC ?? true }, 'VV');
    return (
      flagDispositifSousAutorise === false || tenus.some((fonds) => noms.includes(fonds.libelleFonds) && isFerme(fonds))
    );
  });

/** One of these regular payments: the first has the name of them all, those after it have their amount and plans. */
export function isUnDe(
  programme: VersementProgramme,
  { idOpeInd, codeLibelleComm, montantBrut, instructions = [] }: Operation,
): boolean {
  if (idOpeInd === String(programme.idOperation)) return true;
  const plans = getPlansVerses(programme);
  return (
    codeLibelleComm === 'VV_PROG' &&
    montantBrut === programme.montantNet &&
    instructions.every(({ idDispositif }) => plans.includes(idDispositif))
  );
}

/** Voluntary payments, once or regularly. */
@Injectable({ providedIn: 'root' })
export class VersementService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);

  createVVE(versement: object) {
    return this.http.post<VersementCree>(this.address('versementVolontaireExceptionnel'), versement);
  }

  createVVP(versement: object) {
    return this.http.post<VersementCree>(this.address('versementVolontaireProgramme'), versement);
  }

  postSimulationTarification(versement: Versement) {
    return this.http.post<{ fraisDtoListe: { nomProduit: string; montantTTC: number }[] }>(
      this.address('versementVolontaireExceptionnel/simulationTarification'),
      versement,
    );
  }

  getVVP() {
    return this.http
      .get<{ vvpOperation?: VersementProgramme[] }>(this.address('versementsVolontairesProgrammes'))
      .pipe(toList('vvpOperation'));
  }

  deleteVVP(idOperation: string): Observable<unknown> {
    return this.http.delete(this.address(path`deleteVVP/${idOperation}`));
  }

  private address(call: string) {
    return `${this.api.url}/api/individu/versements/${call}`;
  }
}
