import { HttpErrorResponse } from '@angular/common/http';
import { computed, inject, Injectable, signal } from '@angular/core';
import { toTrace, toTracePer } from '@app/core/envoi';
import { type Signe, type Trace } from '@app/core/flux';
import { getTypes, isEnLigne, isPreleve, OperationPerService, OperationService } from '@app/core/operation';
import { type CredentialOrSMSCode } from '@app/core/security';
import { type PieceJointePer } from '@app/shared/identite/iban/iban-change-pel.component';
import { TranslatePipe } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { PerServices } from '@app/core/versement/per.service';
import { VersementService } from '@app/core/versement/versement.service';
import { needed } from '@vek/calls';
import { catchError, map, type Observable, throwError } from 'rxjs';
import { type PrevisionVersement } from './prevision';
import { type VersementSigne } from './versement-recu';
import { VersementProvider } from './versement.provider';

/** Sends a payment, and what follows it. */
@Injectable()
export class EnvoiVersement {
  private readonly provider = inject(VersementProvider);
  private readonly versements = inject(VersementService);
  private readonly per = inject(PerServices);
  private readonly operations = inject(OperationService);
  private readonly operationsPer = inject(OperationPerService);
  private readonly translate = inject(TranslatePipe);
  private readonly format = inject(FormatPipe);

  /** The proof of a new account. It leaves after the payment, and is kept nowhere: after a reload it is asked for again. */
  readonly justificatif = signal<PieceJointePer[]>([]);
  readonly isJustificatifPerdu = computed(() => !!this.provider.compteSigne() && !this.justificatif().length);

  readonly signer = ({ montant, deja }: PrevisionVersement): Partial<VersementSigne & Signe> => {
    const { rythme, reglement } = this.provider.reponses();
    const { mode } = reglement!;
    const justificatif = isPreleve(mode) && this.provider.compteSigne() ? 'attendu' : undefined;
    const { compteReflet } = this.provider.contrat()?.init ?? {};
    return { mode, montant, rythme, deja, justificatif, compteReflet, isOuvert: isEnLigne(mode) };
  };

  /** Without its reference a payment can't be paid by card, nor found: nobody knows what became of it. */
  readonly envoyer = (prevision: PrevisionVersement, proof: CredentialOrSMSCode): Observable<Trace[]> =>
    (this.provider.contrat() ? this.verserPer(prevision, proof) : this.verser(prevision, proof)).pipe(
      catchError((failure: HttpErrorResponse) => throwError(() => this.expliquer(failure))),
    );

  private verser({ montant, instructions }: PrevisionVersement, proof: CredentialOrSMSCode): Observable<Trace[]> {
    const { rythme, reglement } = this.provider.reponses();
    const versement = { ...this.provider.getVersement(montant, instructions, reglement!.mode), ...proof };
    const cree$ =
      rythme?.frequence !== 'programme'
        ? this.versements.createVVE(versement)
        : this.versements.createVVP({ ...versement, codeFrequence: rythme.periodicite });
    return cree$.pipe(
      map(({ idOpeInd, idEnt, idDS, dateProchainInvestissement: prochain }) => [
        { idOpeInd: needed(idOpeInd), idEnt, idDS, prochain },
      ]),
    );
  }

  private verserPer({ montant }: PrevisionVersement, proof: CredentialOrSMSCode): Observable<Trace[]> {
    const { plan, deductible } = this.provider.contrat()!;
    const { rythme, reglement } = this.provider.reponses();
    const { mode, jour } = reglement!;
    const isDebite = isPreleve(mode);
    const debite = isDebite && this.provider.compteContrat();
    const isNouveau = isDebite && !!this.provider.compteSigne();
    const isProgramme = rythme?.frequence === 'programme';
    const body = {
      montantVersement: montant,
      codeTypeVersement: this.provider.codeTypeVersement,
      typeReglement: mode,
      ...(debite && { mandat: { iban: debite.iban, bic: debite.bic } }),
      ...(isProgramme && { echeancier: { codePeriodicite: rythme.periodicite!, jourPrelevement: jour } }),
      ...proof,
    };
    return this.per
      .postVersementPer(body, plan.idContratPER ?? '', plan.numeroAffilieRetraite ?? '', {
        statutRib: isDebite ? (isNouveau ? 'RIB_A_TRANSMETTRE' : 'RIB_DEJA_ENREGISTRE') : undefined,
        signe: isNouveau,
        deductible,
      })
      .pipe(
        map(
          ({ message: { referenceOperation, idEntreprise: idEnt, dateProchainInvestissement: prochain, ...cree } }) => [
            { ...cree, idOpeInd: needed(referenceOperation), idEnt, prochain },
          ],
        ),
      );
  }

  /** The payments that the back end knows. Contracts have operations of their own. */
  readonly chercher = (): Observable<Trace[]> =>
    this.provider.isVersContrat()
      ? this.operationsPer
          .getOperations(this.provider.individu()?.id ?? '', 0, this.provider.codeTypeVersement)
          .pipe(map((operations) => operations.map(toTracePer)))
      : this.operations
          .getOperations({ typeOI: getTypes('versement'), offset: 0, limit: 20 })
          .pipe(map((operations) => operations.map(toTrace)));

  /** A payment above the ceiling is refused with the most that may be paid. */
  private expliquer(failure: HttpErrorResponse): HttpErrorResponse {
    const montant = failure.error?.message?.montant;
    if (failure.status !== 412 || !montant) return failure;
    this.provider.offre.reloadPlafonds();
    const message = this.translate.transform('versement#ui.page.versement.dispositifs.montant_vv_max', {
      montantMax: this.format.transform(montant, 'amount'),
    });
    return new HttpErrorResponse({ status: 412, error: { message } });
  }
}
