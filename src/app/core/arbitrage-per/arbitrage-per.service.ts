import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { Store } from '@ngxs/store';
import { LexivoState } from '@vek/texts';
import { API_CONFIG, needed, path, runsOn, toList, withLists } from '@vek/calls';
import { map, type Observable } from 'rxjs';
import { type ContratPer } from '../individu/individu.model';
import { type CredentialOrSMSCode } from '../security/auth.model';
import {
  type Compartiment,
  type GestionFinanciere,
  type GrilleCompartiment,
  type OrdreArbitragePer,
  type SupportContrat,
  type SyntheseArbitragePer,
} from './arbitrage-per.model';

type Contrat = Pick<ContratPer, 'idContrat' | 'numeroAffilieRetraite'>;
/** A compartment, with the mode and the profile that are asked about. */
export type CleCompartiment = Pick<
  Compartiment,
  'codeCompartiment' | 'codeInvestissement' | 'codeProfilInvestissement'
>;

/** A fund without a name is known by its code. */
const nommer = (support: SupportContrat) => ({ ...support, nomSupport: support.nomSupport || support.codeSupport });

/** Switches inside the compartments of a retirement contract. What one step asks for, the next ones wait for. */
@Injectable({ providedIn: 'root' })
export class ArbitragePerService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);
  private readonly langue = inject(Store).selectSignal(LexivoState.languageCode);

  getCompartiments({ idContrat, numeroAffilieRetraite }: Contrat): Observable<Compartiment[]> {
    return this.http
      .get<{
        compartiments?: Compartiment[];
      } | null>(this.api.url + path`/api/individu/per/${idContrat}/${numeroAffilieRetraite}/compartiments`, {
        params: { codeLangue: this.langue() },
        context: runsOn(),
      })
      .pipe(toList('compartiments'));
  }

  /** The ways in which the compartment can be managed. */
  getGestions({ idContrat, numeroAffilieRetraite }: Contrat, cle: CleCompartiment): Observable<GestionFinanciere[]> {
    return this.http
      .get<GestionFinanciere[] | null>(
        this.api.url +
          path`/api/individu/per/${idContrat}/${numeroAffilieRetraite}` +
          toPath(cle, 'gestionsFinancieres'),
        { params: { codeLangueIso2: this.langue() }, context: runsOn() },
      )
      .pipe(toList());
  }

  getGrille({ idContrat, numeroAffilieRetraite }: Contrat, cle: CleCompartiment): Observable<GrilleCompartiment> {
    return this.http
      .get<GrilleCompartiment | null>(
        this.api.url + path`/api/individu/per/${idContrat}/${numeroAffilieRetraite}` + toPath(cle, 'grillePilotee'),
        { params: { codeLangueIso2: this.langue() }, context: runsOn() },
      )
      .pipe(
        map(needed),
        map(({ arbitrageHorizon, ...grille }) => ({
          ...grille,
          arbitrageHorizon: arbitrageHorizon && withLists(arbitrageHorizon, 'series', 'dates'),
        })),
      );
  }

  /** The funds that the compartment holds. */
  getStocks(contrat: Contrat, cle: CleCompartiment): Observable<SupportContrat[]> {
    return this.http
      .get<{ arbitrageLibre?: { supports?: SupportContrat[] } } | null>(this.urlOf(contrat) + toPath(cle, 'stocks'), {
        params: { codeLangue: this.langue() },
        context: runsOn(),
      })
      .pipe(map((answer) => (answer?.arbitrageLibre?.supports ?? []).map(nommer)));
  }

  /** Where money can go, from one support or from all of them. */
  getSupportsEligibles(contrat: Contrat, cle: CleCompartiment, source?: string): Observable<SupportContrat[]> {
    const body = { supports: source ? [{ codeIsin: source, checked: true }] : [] };
    return this.http
      .post<{ supports?: SupportContrat[] } | null>(this.urlOf(contrat) + toPath(cle, 'supportsEligibles'), body, {
        params: { codeLangue: this.langue() },
        context: runsOn(),
      })
      .pipe(
        toList('supports'),
        map((supports) => supports.map(nommer)),
      );
  }

  /** The answer to it is mailed to the address given. */
  postArbitrage(contrat: Contrat, ordre: OrdreArbitragePer, email: string, proof: CredentialOrSMSCode) {
    return this.http
      .post<SyntheseArbitragePer | null>(this.urlOf(contrat), { ...proof, ...ordre, email })
      .pipe(map((synthese) => ({ ...needed(synthese), referenceOperation: needed(synthese?.referenceOperation) })));
  }

  private urlOf({ idContrat, numeroAffilieRetraite }: Contrat) {
    return this.api.url + path`/api/individu/per/arbitrage/${idContrat}/${numeroAffilieRetraite}`;
  }
}

const toPath = ({ codeCompartiment, codeInvestissement, codeProfilInvestissement }: CleCompartiment, quoi: string) =>
  path`/compartiment/${codeCompartiment}/${codeInvestissement}/${codeProfilInvestissement}/${quoi}`;
