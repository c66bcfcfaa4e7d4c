import { Component, computed, effect, inject, untracked } from '@angular/core';
import { rxResource, takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router, RouterLink } from '@angular/router';
import { nomEmployeur } from '@app/core/entreprise/nom-employeur';
import {
  getMoyen,
  isAcceptee,
  isEnLigne,
  isPreleve,
  OperationPerService,
  OperationsChangees,
} from '@app/core/operation';
import { ConfirmationComponent } from '@app/shared/flux/confirmation.component';
import { getEtatRecu } from '@app/shared/flux/ordre-recu';
import { InconnusComponent } from '@app/shared/messages/inconnus.component';
import { MessagesComponent } from '@app/shared/messages/messages.component';
import { TelephoneComponent } from '@app/shared/messages/telephone.component';
import { AnciensReguliersComponent } from '@app/shared/operation/anciens-reguliers.component';
import { DetailsOperation } from '@app/shared/operation/detail/details-operation.service';
import { TelechargementService } from '@app/shared/operation/telechargement.service';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { Actions, ofActionDispatched, Store } from '@ngxs/store';
import { filter } from 'rxjs';
import { getSort, type SortCarte } from '../carte/paiement-carte.service';
import { PrevisionVersementService } from '../prevision.service';
import { JustificatifCompteComponent } from '@app/shared/operation/justificatif-compte.component';
import { EnvoiVersement } from '../envoi-versement.service';
import { VersementProvider } from '../versement.provider';

/** The payment is recorded: what happens now. One by card is paid only once its operation says so. */
@Component({
  selector: 'app-versement-synthese',
  imports: [
    AnciensReguliersComponent,
    ConfirmationComponent,
    FormatPipe,
    InconnusComponent,
    JustificatifCompteComponent,
    MessagesComponent,
    RouterLink,
    TelephoneComponent,
    TradComponent,
  ],
  templateUrl: './versement-synthese.component.html',
})
export class VersementSyntheseComponent {
  private readonly router = inject(Router);
  /** What the bank says of the card, on its way back. */
  private readonly status = inject(ActivatedRoute).snapshot.queryParamMap.get('status');
  /** The saver says that nothing was paid. */
  protected readonly isQuitte = this.status === 'left';
  private readonly previsions = inject(PrevisionVersementService);
  private readonly operationsPer = inject(OperationPerService);
  private readonly telechargement = inject(TelechargementService);
  protected readonly details = inject(DetailsOperation);
  protected readonly envoi = inject(EnvoiVersement);
  protected readonly provider = inject(VersementProvider);

  protected readonly relu = rxResource({ stream: () => this.previsions.relire() });
  /** As it was signed, until its operation tells what was recorded. */
  protected readonly recu = computed(() => {
    const recu = this.provider.recu();
    return recu && { ...recu, ...(this.relu.hasValue() ? this.relu.value() : undefined) };
  });
  protected readonly tag = {
    name: 'confirmation',
    chapter1: 'versement',
    level2: 2,
    customVars: { site: { 1: `[${this.provider.reponses().type?.toUpperCase()}]` } },
  };
  private readonly nomEmployeur = inject(Store).selectSignal(nomEmployeur);
  protected readonly employeur = computed(() => this.nomEmployeur()(this.recu()?.idEnt));
  protected readonly suivi = this.router.parseUrl(this.recu()?.contrat ? '/operations?filtreOp=per' : '/operations');
  /** Asked once here; a proof that is on its way keeps its place. */
  protected readonly avecJustificatif = this.recu()?.justificatif === 'attendu';

  protected readonly etat = computed((): SortCarte | 'attente' | 'echec' => {
    const { relu } = this;
    const sort = relu.hasValue() && !relu.isLoading() ? getSort(relu.value().statut) : undefined;
    if (!isEnLigne(this.provider.recu()?.mode)) return 'paye';
    return relu.error() ? 'echec' : (sort ?? 'attente');
  });

  /** A card has paid. Once another payment has come, no second one is asked for. */
  protected readonly suite = computed(() => {
    const mode = this.recu()?.mode;
    const { statut = '' } = this.relu.hasValue() ? this.relu.value() : {};
    if (!mode || isPreleve(mode) || (!isEnLigne(mode) && isAcceptee({ statut }))) return undefined;
    return `versement#ui.page.versement.synthese.suite_${mode}`;
  });
  protected readonly avecBordereau = getMoyen(this.recu()?.mode)?.avecBordereau;
  /** The slip of a cheque to a contract has to be known before the click that opens it. */
  protected readonly bordereau = rxResource({
    params: () => (this.avecBordereau ? this.recu()?.contrat : undefined),
    stream: ({ params }) => this.operationsPer.getBordereauCheque(params),
  });

  constructor() {
    // A saver who left the bank's page without paying cancels the payment in its operation, and can pay anew.
    inject(Actions)
      .pipe(
        ofActionDispatched(OperationsChangees),
        filter(() => this.etat() === 'inconnu'),
        takeUntilDestroyed(),
      )
      .subscribe(() => this.relu.reload());
    effect(() => {
      if (this.etat() === 'inconnu') untracked(() => this.provider.flux.accepter({ isSansReponse: true }));
      if (this.etat() === 'abandonne') untracked(() => this.quitter());
      if (this.etat() === 'paye' && this.provider.recu()?.isOuvert)
        untracked(() => this.provider.flux.accepter({ isOuvert: false }));
    });
  }

  protected readonly etatRecu = computed(() => {
    const { relu } = this;
    return getEtatRecu(relu.hasValue() ? relu.value().statut : undefined, !!relu.error());
  });

  /** Nobody paid by card, which only the bank can say, or the payment was cancelled: the answers serve again. */
  private quitter() {
    const isDit = !this.recu()?.isSansReponse && this.status && !['success', 'left'].includes(this.status);
    this.provider.offre.loadProposes().subscribe();
    this.provider.flux.rouvrir('perdu');
    const status = isDit ? (this.status === 'canceled' ? 'canceled' : 'failed') : 'stopped';
    this.router.navigate(['/versement/mode-reglement'], { queryParams: { status }, replaceUrl: true });
  }

  protected openBordereau() {
    const { idDS, reference } = this.recu()!;
    const nom = `BORDEREAU_CHQ_${reference}`;
    if (idDS) this.telechargement.ouvrirDemande(idDS, nom);
    else if (this.bordereau.hasValue()) this.telechargement.ouvrirDocument(this.bordereau.value(), nom);
  }
}
