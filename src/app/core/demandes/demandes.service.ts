import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { API_CONFIG, path, runsOn, toList, withLists } from '@vek/calls';
import { map, type Observable } from 'rxjs';
import { type Envoi, siFait } from '../envoi/envoi';
import { type Trace } from '../flux';
import { chacunSonTour } from '../individu/chacun-son-tour';
import { type Demande } from './demandes.model';

type Critere = (demande: Demande) => boolean;

@Injectable({ providedIn: 'root' })
export class DemandesService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);

  getDemandes() {
    return this.http.get<{ demandes?: Demande[] }>(`${this.api.url}/api/demandes`, { context: runsOn() }).pipe(
      toList('demandes'),
      map((demandes) => demandes.map((demande) => withLists(demande, 'activites'))),
    );
  }

  /** The open requests that fit, as `Envois` looks for one that was sent. */
  chercher(isConcernee: Critere): Observable<Trace[]> {
    return this.getDemandes().pipe(
      map((demandes) => demandes.filter(isConcernee).map(({ id, referenceDS }) => ({ idOpeInd: referenceDS ?? id }))),
    );
  }

  /** The one that was sent: it was not there before. None where that is not known. */
  trouver(isConcernee: Critere, connues?: readonly string[]): Observable<Demande | undefined> {
    const isNouvelle = ({ id, referenceDS }: Demande) =>
      !!connues && ![id, referenceDS ?? id].some((un) => connues.includes(un));
    return this.getDemandes().pipe(map((demandes) => demandes.filter(isConcernee).find(isNouvelle)));
  }

  /** How a request is taken back: `envois.envoyer(demandes.annulation(id))`. One that is gone is cancelled. */
  annulation(idDs: string): Envoi<unknown> {
    return {
      envoyer: () => this.http.delete(this.api.url + path`/api/demande/${idDs}`),
      chercher: siFait(() =>
        this.getDemandes().pipe(map((demandes) => !demandes.some(({ id }) => String(id) === idDs))),
      ),
      refus: [409],
      change: 'dossier',
      fait: { key: 'ui.component.envoi.tard.annule' },
    };
  }

  /** Gives a request the documents of an upload bundle. */
  attachLotUpload({ idDs, idLotUpload }: { idDs: string; idLotUpload: string }): Observable<unknown> {
    return this.http.put(this.api.url + path`/api/demande/${idDs}/attacherLotUpload`, null, {
      params: { idLotUpload },
    });
  }

  deletePjInDs(idOp: string, flagAttestationSimplifiee: boolean): Observable<unknown> {
    return this.http.delete(this.api.url + path`/api/demande/${idOp}/deletePj`, {
      params: { flagAttestationSimplifiee },
    });
  }

  /** A token for the request's own document. */
  getJeton(idDs: string) {
    return this.http.get<{ token: string }>(this.api.url + path`/api/demande/${idDs}/jetonDownload`);
  }

  /** Look first whether one is open: it would be there twice. */
  declarerRetraite(change: { dateRetraite: string; idLotUpload?: string }, codeEntreprise: string) {
    const { dateRetraite, idLotUpload = null } = change;
    const body = { dateRetraite, idLotUpload, equipeQRD: 'QRD FRANCE', canalDAFI: 'INTERNET', codeEntreprise };
    return {
      envoyer: () => chacunSonTour('dateRetraite', this.http.post(`${this.api.url}/api/demande/dateRetraite`, body)),
      chercher: () => this.chercher(({ activites }) => activites.some((activite) => activite.dateRetraite)),
      change: 'dossier',
      lieu: '/profil/entreprises',
    } satisfies Envoi<unknown>;
  }
}
