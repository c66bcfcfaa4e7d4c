import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { API_CONFIG, path } from '@vek/calls';
import { type Abonnement } from '@app/core/individu/abonnements.service';

export interface SimulateurParams {
  niveau: number;
  renteSeul: number;
  renteCapital: number;
  eventId?: string;
  gdpr: { consent_type: string; date: string; status: boolean }[];
  montantCotisation: number;
  flagSimulateurBri: boolean;
  flagAccesNiv2: boolean;
  flagAccesNiv3: boolean;
  abonnements: Abonnement[];
  serviceRequested?: string;
}

interface Redirection {
  urlRedirection: string;
}

/** The retirement simulator of an outside partner: the way there, its events, its billing. */
@Injectable({ providedIn: 'root' })
export class SimulateurRetraiteService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);

  redirectSimulateurRetraite(params: SimulateurParams) {
    return this.http.post<Redirection>(`${this.api.url}/api/sapiendo`, params);
  }

  /** Answers the event's id as `message`. */
  createEventSimulation(produit: string) {
    return this.http.post<{ message: string }>(`${this.api.url}/api/simulateur/evtSimulateurRetraite`, { produit });
  }

  upgrade(service: string, returnUrl: string, token: string, params: SimulateurParams) {
    return this.http.post<Redirection>(`${this.api.url}/api/simulateur/upgrade`, {
      service,
      returnUrl,
      token,
      produit: 'EVT-BRI-VERIFICATION',
      ...params,
    });
  }

  postFacturationAbonnement(nomProduitAbonnement: string, typeFacturation = 'PREL') {
    return this.http.post<{ idCommission: string; idTransaction: string }>(
      this.api.url + path`/api/individu/abonnement/${nomProduitAbonnement}/facturation`,
      { nomProduitAbonnement },
      { params: { typeFacturation } },
    );
  }

  /** The card form for a commission, as a fragment of a page. */
  callPrestaCBSapiendo(idCommission: string, idTransaction: string, montant: number, langue: string, email: string) {
    const address = path`/api/cbbri/payment/call/${idCommission}/${idTransaction}/${montant}/${langue}`;
    const params = { email, web: this.api.web };
    return this.http.get(this.api.url + address, { params, responseType: 'text' });
  }
}
