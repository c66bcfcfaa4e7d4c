import { HttpClient } from '@angular/common/http';
import { type Periodicite } from '@vek/common';
import { inject, Injectable } from '@angular/core';
import { type Observable } from 'rxjs';
import { API_CONFIG, path, query } from '@vek/calls';
import { type ModeReglement } from './versement.service';

export type OuiNon = 'O' | 'N';

export interface InitVersementPer {
  /** Absent where no direct debit was ever signed. */
  mandat?: {
    iban: string;
    bic: string;
    dateSignature?: string;
    rum: string;
    infoCreancier?: { ics: string };
    libelleStatutMandat: string;
    codeStatutMandat: string;
  };
  compteReflet: string;
  listeTypeVersement?: { typeVersements?: TypeVersementPer[] };
  /** Days of the month on which a contract debits. */
  jourPrelevements?: { jourPrelevements?: number[] };
  /** How the contract splits a payment; it adds up to 100. */
  listeSupport?: { supports?: SupportVersementPer[] };
}

/** The direct debit of a contract. */
export type MandatContrat = NonNullable<InitVersementPer['mandat']>;

/** Whether the contract takes a payment once ("VVL") or regularly ("VVP"), and between which amounts. */
export interface TypeVersementPer {
  codeTypeVersement: 'VVL' | 'VVP';
  autorisationTypeVersement: OuiNon;
  codeMotifRejet?: string;
  montantVersementMin: number;
  montantVersementMax: number;
  listePeriodicite?: { periodicites?: { libellePeriodicite: Periodicite; montantMin: number; montantMax: number }[] };
}

export interface SupportVersementPer {
  idFonds: string;
  nomSupport: string;
  pourcentageSupport: number;
}

export interface DemandeVersementPer {
  /** Debited amount, before fees. */
  montantVersement: number;
  codeTypeVersement: 'VVL' | 'VVP';
  typeReglement: ModeReglement;
  /** The account to debit. */
  mandat?: { iban: string; bic: string };
  echeancier?: { codePeriodicite: Periodicite; jourPrelevement?: number };
}

export interface VersementPerCree {
  referenceOperation: string;
  typeReferenceOperation?: string;
  idContrat: string;
  numAffilie: string;
  statut: string;
  idEntreprise: string;
  dateProchainInvestissement?: string;
}

export interface FraisPer {
  montantFraisVersement: number;
  tauxFraisVersement: number;
  montantNetVersement: number;
}

/** Payments are deducted from the income unless the saver says otherwise. */
const toLettre = (deductible = true): OuiNon => (deductible ? 'O' : 'N');

/** Voluntary payments into a retirement contract. */
@Injectable({ providedIn: 'root' })
export class PerServices {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);

  getInitVersement(idContrat: string, numAffilie: string, deductible?: boolean) {
    const address = path`/api/individu/per/versement/${idContrat}/${numAffilie}/initVersement`;
    return this.http.get<InitVersementPer>(this.api.url + address, {
      params: { codeLangue: 'fr', deductible: toLettre(deductible) },
    });
  }

  getTauxfrais(idContrat: string, numAffilie: string, typeVersement?: string, montantBrut?: number) {
    const address = path`/api/individu/per/versement/${idContrat}/${numAffilie}/frais`;
    const params = query({ typeVersement, montantBrut: montantBrut || undefined });
    return this.http.get<FraisPer>(this.api.url + address, { params });
  }

  /** `signe` dates the signature of the mandate: now. */
  postVersementPer(
    body: DemandeVersementPer,
    idContrat: string,
    numAffilie: string,
    { statutRib, signe, deductible }: { statutRib?: string; signe?: boolean; deductible?: boolean } = {},
  ) {
    const params = query({
      deductible: toLettre(deductible),
      dateSignature: signe ? new Date().toISOString() : undefined,
      statutRib,
    });
    return this.http.post<{ message: VersementPerCree }>(
      this.api.url + path`/api/individu/per/versement/${idContrat}/${numAffilie}`,
      body,
      { params },
    );
  }

  postUploadRib(documents: object[], idContrat: string, numAffilie: string, refOpe: string): Observable<unknown> {
    return this.http.post(
      this.api.url + path`/api/individu/per/${idContrat}/${numAffilie}/uploadRib/${refOpe}`,
      documents,
    );
  }
}
