import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { API_CONFIG, path, runsOn, toList, withLists } from '@vek/calls';
import { Store } from '@ngxs/store';
import { forkJoin, map, type Observable, of } from 'rxjs';
import { type Envoi, siFait } from '../envoi/envoi';
import { type Trace } from '../flux';
import { chacunSonTour } from '../individu/chacun-son-tour';
import { getCompte } from '../individu/comptes';
import { IndividuRequest } from '../individu/individu.actions';
import { type Individu } from '../individu/individu.model';
import { IndividuState } from '../individu/individu.state';
import { type Demande } from './demandes.model';

type Critere = (demande: Demande) => boolean;

/** What the record shows at once of a change. The newest one holds, and what was there before comes back with its end. */
const CHANGEMENTS = {
  adresseIndividu: ({ adressePrincipaleDto }: Individu) => adressePrincipaleDto,
  etatCivil: ({ civilite, nom, prenom }: Individu) => [civilite, nom, prenom],
  fiscalIndividu: (individu: Individu) => [
    individu.dtNaissance,
    individu.villeNaissance,
    individu.codePaysNaissance,
    individu.nationalite,
  ],
  ibanVirement: (individu: Individu) => getCompte(individu, 'VIR')?.iban,
  ibanPrelevement: (individu: Individu) => getCompte(individu, 'PREL')?.iban,
};
const GENRES = Object.keys(CHANGEMENTS) as (keyof typeof CHANGEMENTS)[];

@Injectable({ providedIn: 'root' })
export class DemandesService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);
  private readonly store = inject(Store);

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

  /** The one that was sent: it was not there before, or there is no other. None where that is not known. */
  trouver(isConcernee: Critere, connues?: readonly string[]): Observable<Demande | undefined> {
    const isNouvelle = ({ id, referenceDS }: Demande, _: number, siennes: readonly Demande[]) =>
      connues ? ![id, referenceDS ?? id].some((un) => connues.includes(un)) : siennes.length === 1;
    return this.getDemandes().pipe(map((demandes) => demandes.filter(isConcernee).find(isNouvelle)));
  }

  /**
   * How a request is taken back: `envois.envoyer(demandes.annulation(demande))`. One that is gone may also have been carried
   * out, or replaced by a newer one: the record tells.
   */
  annulation({ id, activites }: Pick<Demande, 'id' | 'activites'>): Envoi<unknown> {
    const genres = GENRES.filter((genre) => activites.some((activite) => activite[genre]));
    const isRetraite = activites.some(({ dateRetraite }) => dateRetraite);
    const getIndividu = () => this.store.selectSnapshot(IndividuState.individu);
    const lire = () => {
      const individu = getIndividu();
      return JSON.stringify(individu && genres.map((genre) => CHANGEMENTS[genre](individu)));
    };
    const avant = lire();
    const isRevenu = () =>
      (!genres.length || lire() !== avant) && !(isRetraite && getIndividu()?.flagRetraiteJustifiee);
    const isOuverte = (autre: Demande) =>
      autre.id === id || autre.activites.some((activite) => genres.some((genre) => activite[genre]));
    return {
      envoyer: () => this.http.delete(this.api.url + path`/api/demande/${id}`),
      chercher: siFait(() =>
        forkJoin([
          this.getDemandes(),
          genres.length || isRetraite ? this.store.dispatch(new IndividuRequest(true)) : of(0),
        ]).pipe(map(([demandes]) => !demandes.some(isOuverte) && isRevenu())),
      ),
      refus: [404, 409],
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
