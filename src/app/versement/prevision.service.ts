import { type DejaRegulier, getDejaRegulier } from '@app/core/operation/deja-regulier';
import { isLent, isPreleve } from '@app/core/operation/reglements';
import { inject, Injectable } from '@angular/core';
import { type EffetOrdre } from '@app/core/flux';
import { FondService } from '@app/core/fonds';
import { masquerIban } from '@app/core/utils/iban';
import { optionnel } from '@app/core/utils/optionnel';
import { getPlansVerses, isSuspendu, VersementService } from '@app/core/versement/versement.service';
import { OrdresRecus } from '@app/shared/flux/ordre-recu';
import { TranslatePipe } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { catchError, forkJoin, map, type Observable, of, switchMap } from 'rxjs';
import { getTypeVersement } from './montants/montants';
import { type Donnees, getFondsAchetes, getPrevisionVersement, type PrevisionVersement } from './prevision';
import { getPhraseVersement, type VersementRecu } from './versement-recu';
import { VersementProvider } from './versement.provider';

const FERME = 'versement#ui.page.versement.recap.raison.ferme';

type Relu = Pick<VersementRecu, 'effet' | 'isAjoutInconnu'> & { statut?: string };

/** Asks what a payment comes to. */
@Injectable()
export class PrevisionVersementService {
  private readonly provider = inject(VersementProvider);
  private readonly fonds = inject(FondService);
  private readonly versements = inject(VersementService);
  private readonly ordres = inject(OrdresRecus);
  private readonly translate = inject(TranslatePipe);
  private readonly format = inject(FormatPipe);

  prevoir(): Observable<PrevisionVersement> {
    return this.provider.reload().pipe(
      switchMap(() =>
        forkJoin({ choisis: this.provider.getChoisisActuels(), ajout: this.simuler(), autres: this.getAutres() }),
      ),
      switchMap(({ choisis, ajout, autres }) =>
        this.calculer({ reponses: this.provider.reponses(), ...this.getSource(), choisis, ...ajout }).pipe(
          map((prevision) => ({
            ...prevision,
            deja: autres.deja,
            inconnus: { ...prevision.inconnus, anciens: autres.isInconnu },
          })),
        ),
      ),
      map((prevision) => {
        const raison = this.getRaison(prevision);
        const isReparti = prevision.isReparti && raison !== FERME;
        return {
          ...prevision,
          raison,
          isReparti,
          effet: raison ? prevision.effet : this.dire(prevision.effet, prevision.deja),
        };
      }),
    );
  }

  /** The day on which it would be placed, given today; nothing where nobody knows it. */
  getPlacement(): Observable<string | undefined> {
    const reponses = { ...this.provider.reponses(), reglement: undefined };
    return this.simuler().pipe(
      switchMap((ajout) => this.calculer({ reponses, source: '', choisis: this.provider.choisis(), ...ajout })),
      map(({ placement }) => placement),
    );
  }

  private calculer(connues: Omit<Donnees, 'dispositifs' | 'individu'>): Observable<PrevisionVersement> {
    const { offre, individu } = this.provider;
    const donnees = { ...connues, dispositifs: offre.dispositifs(), individu: individu() };
    return this.getJours(donnees).pipe(map((jours) => getPrevisionVersement({ ...donnees, ...jours })));
  }

  /** A plan or a fund takes no money any more, or no account can be debited. */
  private getRaison({ isReparti, choisis }: PrevisionVersement): string {
    const { montants = [], reglement, rythme } = this.provider.reponses();
    const isRefuse = this.provider
      .assures()
      .some(({ init }) => getTypeVersement(init, rythme!)?.autorisationTypeVersement === 'N');
    if (isRefuse || choisis.length < montants.length) return FERME;
    if (!isReparti) return 'versement#ui.page.versement.recap.raison.reparti';
    const manque = isPreleve(reglement!.mode) && this.provider.getManqueCompte();
    return manque ? `versement#ui.page.versement.raison.${manque}` : '';
  }

  /** The recorded payment, and where it stands: its operation tells. */
  relire(): Observable<Relu> {
    const { traces = [], effet: signe, inconnus, deja } = this.provider.flux.resultat()!;
    return this.ordres.lire(traces[0], signe).pipe(
      map((relu) => ({
        ...relu,
        effet: this.dire(relu.effet, deja),
        isAjoutInconnu: !!inconnus?.includes('ajout') && relu.effet === signe,
      })),
    );
  }

  private dire(effet: EffetOrdre, deja?: DejaRegulier): EffetOrdre {
    const { rythme, reglement } = this.provider.reponses();
    const versement = { mode: reglement!.mode, rythme: rythme!, deja, effet };
    const phrase = getPhraseVersement(versement, this.format, this.translate);
    return { ...effet, phrase, isPremier: rythme!.frequence === 'programme' };
  }

  /** The regular payments that go on beside a new one. A contract tells of its own. */
  private getAutres(): Observable<Pick<PrevisionVersement, 'deja'> & { isInconnu?: boolean }> {
    const { rythme } = this.provider.reponses();
    if (rythme?.frequence !== 'programme' || this.provider.isVersContrat()) return of({});
    const plans = this.provider.offre.dispositifs();
    const lire = (ids: readonly string[]) =>
      plans.flatMap((plan) => (ids.includes(plan.idDispositif) ? plan.codeDispositifMetier : []));
    const verses = lire(this.provider.choisis().flatMap(({ plan }) => plan.listDispos.map((un) => un.idDispositif)));
    return optionnel(this.versements.getVVP()).pipe(
      map((tous) => {
        const anciens = tous?.filter((un) => lire(getPlansVerses(un)).some((code) => verses.includes(code)));
        if (!anciens?.length) return { isInconnu: !anciens };
        const reguliers = anciens.map((un) => ({
          id: un.idOperation,
          montant: un.montantNet,
          frequence: un.codeFrequence,
          isFerme: isSuspendu(un, plans),
        }));
        return { deja: getDejaRegulier(reguliers, rythme.periodicite) };
      }),
    );
  }

  /** The employer adds to payments that are made once. */
  private simuler(): Observable<Pick<Donnees, 'abondement' | 'isAjoutInconnu'>> {
    const { reponses, isReparti, contrat, choisis } = this.provider;
    if (reponses().rythme?.frequence !== 'unique' || contrat() || !isReparti()) return of({});
    return this.provider.simuler(choisis().flatMap(({ parts }) => parts)).pipe(
      map((abondement) => ({ abondement })),
      catchError(() => of({ isAjoutInconnu: true })),
    );
  }

  /**
   * The day of the debit is the bank's; those of the prices are known. Of a cheque, which comes on any day, they tell no more
   * than the year of its top-up. A contract takes regular payments on its own day.
   */
  private getJours(donnees: Donnees): Observable<Pick<Donnees, 'jours' | 'isJourInconnu'>> {
    const { reponses, choisis, abondement } = donnees;
    const isContratRegulier = reponses.rythme?.frequence === 'programme' && choisis.some(({ plan }) => plan.isContrat);
    const lignes = [...choisis.flatMap(({ parts }) => parts), ...(abondement?.listeAbondementSimulationDetails ?? [])];
    const ids = [...new Set(lignes.flatMap((ligne) => getFondsAchetes(ligne, donnees)))];
    if (!ids.length || isContratRegulier) return of({});
    return optionnel(this.fonds.getFondsVl(ids)).pipe(
      map((prix) =>
        prix
          ? { jours: new Map(prix.map(({ fondsDto, dateProchaineVL }) => [fondsDto.id, dateProchaineVL])) }
          : { isJourInconnu: !isLent(reponses.reglement?.mode) },
      ),
    );
  }

  private getSource(): Pick<Donnees, 'source' | 'isParEntreprise'> {
    const { mode } = this.provider.reponses().reglement!;
    if (!isPreleve(mode)) {
      return { source: this.translate.transform(`versement#ui.page.versement.recap.source_${mode}`) };
    }
    const payeur = this.provider.payeur();
    if (payeur) return { source: payeur.nomEntreprise ?? '', isParEntreprise: true };
    const debite = this.provider.contrat() ? this.provider.compteContrat() : this.provider.compteDebite();
    return { source: masquerIban(debite?.iban ?? '') };
  }
}
